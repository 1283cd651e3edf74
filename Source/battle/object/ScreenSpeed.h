#pragma once

#include "ui/Counter.h"
#include "ui/ObjectPointer.h"

#include <array>
#include <memory>

class CBattleObject;

enum class SpeedState
{
    Running = 0,
    HitStop = 1,
    Paused = 2,
    HitStopEnds = 3, // its last frame
};

// Who slows the battle down. The strongest channel counts.
namespace SlowChannel
{
enum : int
{
    Hit = 0,
    MoveEvent = 1,
    Focus = 2,      // on a unit that dodges or shows off
    UnitEffect = 4, // with ObjectFlag::ScreenEffectOn
    Burst = 5,      // with ObjectFlag::BurstMode
    PartnerAttack = 6,
    Script = 8,
    Count = 10,
};
}

// In slow motion the battle takes a step only every few frames.
struct BattleClock
{
    int countdown = 0; // frames until the next step
    int divisor = 1;   // frames that the running step takes
    int frames = 0;
    int steps = 0;
};

inline BattleClock g_battleClock;

// For what happens once in a step; after the frame's CScreenSpeed::Update.
inline bool IsBattleStep()
{
    return g_battleClock.countdown <= 0;
}

// How fast the battle runs: the hit-stop when a blow lands, the pause that spares chosen objects, and slow motion.
// What the rest of the battle counts on its steps is in battle/rule/BattleStep.h.
class CScreenSpeed
{
public:
    // Once a frame, before the objects: hit-stop, channels and g_battleClock.
    void Update();
    // Full speed. The clock is left alone.
    void Reset();

    void SetHitStop(int frames);
    // All but the objects with ObjectFlag::StopsScreen stand still until Resume.
    void Pause();
    void Resume();
    // Slow motion sets in gradually over so many frames.
    void SetSlowFrames(int frames);
    // Each 100 of a channel's value adds one frame to a step. `object` stays at full speed while the channel is the
    // strongest. A channel that does not exist takes nothing.
    void SetChannel(int channel, int frames, int from, int to, CBattleObject* object = nullptr);

    SpeedState GetState() const { return m_state; }
    bool IsStopped() const { return m_state == SpeedState::HitStop || m_state == SpeedState::Paused; }
    SpeedState GetObjectSpeedState(const CBattleObject& object) const;
    // The ticks of a move frame of that object.
    int GetObjectDivisor(const CBattleObject& object) const;

    int GetHitStopFrames() const { return m_nHitStopFrames; }
    // The first frames of a hit-stop, in which hit reactions wait.
    int GetReactionDelay() const { return m_nReactionDelay; }
    int GetDivisor() const { return m_nDivisor; }
    // What sounds are slowed by.
    int GetCappedFactor() const { return m_nCappedFactor; }
    int GetSlowFrames() const { return m_nRampLength; }
    int GetChannelValue(int channel) const;
    // -1 and null while none has a value.
    int GetStrongestChannel() const { return m_nStrongest; }
    CBattleObject* GetFocusObject() const;

private:
    struct Channel
    {
        CCounter value;
        CObjectPointer object;
    };

    void UpdateHitStop();
    void UpdateChannels();

    SpeedState m_state = SpeedState::Running;
    int m_nHitStopFrames = 0;
    int m_nReactionDelay = 0;
    bool m_isPaused = false;
    bool m_isResuming = false;

    std::array<Channel, SlowChannel::Count> m_channels;
    int m_nStrongest = -1;
    CObjectPointer m_focus;
    int m_nDivisor = 1;
    int m_nCappedFactor = 1;
    int m_nRampElapsed = 0;
    int m_nRampLength = 0;
};

// There while battles are played (InitBattleMode). Without it everything runs at full speed.
inline std::unique_ptr<CScreenSpeed> m_lpScreenSpeed;

// A hit-stop or a pause holds this object in this frame.
bool IsStoppedBySpeed(const CBattleObject& object);
