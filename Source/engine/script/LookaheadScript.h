#pragma once

#include "engine/script/Preloads.h"
#include "engine/script/Script.h"

#include <atomic>
#include <map>
#include <mutex>
#include <string>

// Rows of the character table, by plane and stand position; -1 nobody.
using StandTable = std::map<int, std::map<int, int>>;

// A shadow of the main script. It walks through every branch of the same file, and instead of carrying commands out it
// asks the caches for what they will need (ScriptCommand::preload). All other commands give 0, so its variables and
// with them its arguments may be any numbers.
//
// It runs on the thread of CLookaheadThread, and the Preload operations belong there. The rest is for the main thread.
class CLookaheadScript final : public CScript
{
public:
    static constexpr std::int64_t kBudget = 16 << 20; // bytes

    CLookaheadScript() { m_bFollowJumps = false; }

    // Only while its thread is parked. It gives everything back, and ends when there is no such place.
    void RestartAtMarker(int marker);
    void RestartAtLabel(int label);

    // The main script is there now: what was held for places before it is given back.
    void SetMainLabel(int label);
    // While the player skips, messages have no voices.
    void SetVoicesWanted(bool areWanted) { m_bVoicesWanted = areWanted; }
    bool AreVoicesWanted() const { return m_bVoicesWanted; } // any thread
    void CopyStands(StandTable stands);

    // The budget is for what is still to come. `lastUsed`: the last label whose things the main script uses already,
    // or waits for.
    bool IsBelowLimit(int lastUsed);
    bool IsBelowLimit() { return IsBelowLimit(m_nMainLabel); }
    std::int64_t GetBytes() const { return m_preloads.GetBytes(); }
    bool IsLoading(int label) { return m_preloads.IsLoading(label); }
    void ClearPreloads() { m_preloads.Clear(); }
    // The running command reads no further files.
    void SetGivingUp(bool isGivingUp) { m_preloads.SetGivingUp(isGivingUp); }
    // Empties the sound cache too, and takes the player's voice speed.
    void ClearSoundPreloads();
    // The same, when that speed has changed.
    void FollowVoiceSpeed();

    void PreloadImage(const std::string& name);
    void PreloadSound(const std::string& name);
    void PreloadVoice(const std::string& name);
    void PreloadMovie(const std::string& name);
    // Below 0: all patterns, or all frames.
    void PreloadSpritePattern(const std::string& name, int pattern);
    void PreloadSpriteAnime(const std::string& name, int anime, int frame = -1);
    void PreloadSpriteAnimes(const std::string& name, int first, int last);

    // By rows of the visual table and of the character table.
    void PreloadVisual(int row);
    void PreloadFace(int row);
    void PreloadStandPicture(int row);
    void PreloadExpression(int row); // her face, and her stand if she has one

    // Who will stand where. A position below 0 in RemoveStand: everybody.
    void SetStand(int position, int row);
    void RemoveStand(int position);
    void ExchangeStands(int from, int to);

protected:
    ScriptValue CallBuiltin(int id, const ScriptArgs& args) override;

private:
    void Restart(bool isPlaced);
    void PreloadExpressionChange(int row);

    Preloads m_preloads;
    std::atomic<int> m_nMainLabel = 0;
    std::atomic<bool> m_bVoicesWanted = true;
    std::mutex m_standLock;
    StandTable m_stands;
};
