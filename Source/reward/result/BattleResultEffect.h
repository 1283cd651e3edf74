#pragma once

#include "menu/common/popup/PopupKit.h"
#include "reward/Drops.h"
#include "ui/Object.h"

#include <array>

class CBattleResultCharWindow;
class CBattleResultGetItemWindow;
class CBattleResultTrust;
struct BattleGains;

// The screen after a won battle: it counts experience, libido and trust into the party, announces what comes of them,
// lists the items and waits for the player.
//
// Items are stored when it is made. The rest is written as it is counted, so the windows always show what the party
// has; Release hands over what is left, without sounds or notices.
class CBattleResultEffect final : public CObject
{
public:
    // For the leader and the partner of the running battle.
    explicit CBattleResultEffect(const BattleGains& gains);

    bool IsCounting() const { return m_pfnStep == &CBattleResultEffect::SeqCountUp; }
    // More to count; only while it is counting.
    void AddGains(const BattleGains& gains);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;
    // The player leaves the game: what it would still have told him stands in the help.
    void Leave();

private:
    enum Role
    {
        Leader,
        Partner,
    };

    // An amount that is counted in chunks, each of which ends at the next level at the latest.
    struct Count
    {
        bool IsDone() const { return chunk.IsAtEnd() && remaining < 1; }
        void Add(int amount);
        // One frame, or the rest of the chunk. The answer is how much that has added.
        int Advance(bool isSkipped);
        // The pause before a new level; true when it is over.
        bool HasPaused(bool isSkipped);
        // `room` is what is missing to the next level.
        void StartNextChunk(long long room);

        int remaining = 0; // with the running chunk
        int pausedFrames = 0;
        CCounter chunk;
    };

    struct HeroineGain
    {
        TObjectPointer<CBattleResultCharWindow> window;
        int heroine = -1;
        int shownLevel = 0;
        int boostsAtStart = 0;
        Count experience;
        Count libido;
    };

    enum class VoiceKind
    {
        None,
        LevelUp,
        Trust, // is not cut short by the other
    };

    struct VoiceSlot
    {
        std::shared_ptr<CWave> sound;
        int delay = -1; // frames until it plays; below 0 it has
        VoiceKind kind = VoiceKind::None;
    };

    void CreateWindows();
    void RollItems(const BattleGains& gains);
    void RefreshTrust();
    bool HasPair() const;

    void SeqCountUp();
    void SeqWaitItems();
    void StartWaiting();
    void SeqWaitClose();
    void SeqWaitChildren();
    void ListItems();

    // True when there is nothing left to count. Skipping ends the chunk at once, and its pause.
    bool StepHeroine(Role role, bool isSkipped);
    bool StepExperience(Role role, bool isSkipped);
    bool StepLibido(HeroineGain& gain, bool isSkipped);
    bool StepTrust(bool isSkipped);
    void FinishCounts();

    void OnLevelUp(Role role);
    void OnLibidoFull(HeroineGain& gain);
    void OnTrustLevelUp();
    void PlayVoice(Role role, VoiceKind kind);
    void UpdateVoices();

    void (CBattleResultEffect::*m_pfnStep)() = &CBattleResultEffect::SeqCountUp;
    std::array<HeroineGain, 2> m_gains; // by Role
    Count m_trust;
    Drops m_drops;
    TObjectPointer<CBattleResultTrust> m_trustWindow;
    TObjectPointer<CBattleResultGetItemWindow> m_itemWindow;

    popup::Sound m_startSound{"Result_Start"};
    popup::Sound m_levelSounds[2] = {popup::Sound("Pickup_HolyCross"), popup::Sound("Menu_Enter03")};
    popup::Sound m_libidoSound{"ResultLibidoUp"};
    popup::Sound m_trustSound{"ResultTrust_Levelup"};
    std::array<VoiceSlot, 2> m_voices; // by Role

    int m_nHelpPage = -1; // to be shown when the notice has gone
    int m_nSkipLock;
    bool m_bSilent = false; // it is being released
};
