/*
 * Decides on each frame how fast the battle and its single objects run. Update first settles
 * hit-stop and pause, because the channels check IsStopped before they advance; it then derives
 * the divisor from the strongest channel and passes it to the clock. Pause, Resume, SetHitStop and
 * SetChannel only store a request, which the next Update turns into state. Objects then ask for
 * their own state and divisor, which may differ from the common ones.
 */
#include "battle/object/ScreenSpeed.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "state/GlobalState.h"

#include <algorithm>
#include <utility>

namespace
{

const GlobalState kClock(g_battleClock);
const GlobalState kSpeed([] { m_lpScreenSpeed.reset(); });

constexpr int kMaxReactionDelay = 10;
constexpr int kMaxSoundFactor = 5;

// These go on while the battle stands still.
bool RunsWhileStopped(int channel)
{
    return channel == 7 || channel == 9;
}

// The two channels that spare the side of the unit which has started them.
struct SparingChannel
{
    int channel;
    std::uint32_t unitFlag;
};

constexpr SparingChannel kSparingChannels[] = {{SlowChannel::UnitEffect, ObjectFlag::ScreenEffectOn},
                                               {SlowChannel::Burst, ObjectFlag::BurstMode}};

// A new divisor is taken up only when the running step is over. With 3 the countdown goes 2, 1, 0,
// and the third frame completes the step.
void StepClock(int divisor)
{
    BattleClock& clock = g_battleClock;
    if (clock.countdown <= 0)
        clock.countdown = clock.divisor = divisor;
    ++clock.frames;
    if (--clock.countdown <= 0)
        ++clock.steps;
}

} // namespace

void CScreenSpeed::Update()
{
    UpdateHitStop();
    UpdateChannels();
    StepClock(m_nDivisor);
}

void CScreenSpeed::Reset()
{
    *this = {};
}

// Hit reactions wait for half the hit-stop, at most 10 frames: 12 gives 6, 30 gives 10.
void CScreenSpeed::SetHitStop(int frames)
{
    m_nHitStopFrames = frames;
    m_nReactionDelay = std::clamp(frames / 2, 0, kMaxReactionDelay);
}

void CScreenSpeed::Pause()
{
    m_isPaused = true;
    // Cancels a resume that has not been handled yet, which would otherwise clear the StopsScreen
    // flags once this pause is over.
    m_isResuming = false;
}

void CScreenSpeed::Resume()
{
    m_isPaused = false;
    m_isResuming = true;
}

void CScreenSpeed::SetSlowFrames(int frames)
{
    m_nRampElapsed = 0;
    m_nRampLength = frames;
}

void CScreenSpeed::SetChannel(int channel, int frames, int from, int to, CBattleObject* object)
{
    if (channel < 0 || channel >= SlowChannel::Count)
        return;
    m_channels[channel].value.Start(CounterMode::Linear, frames, from, to);
    m_channels[channel].object = object;
}

int CScreenSpeed::GetChannelValue(int channel) const
{
    return channel >= 0 && channel < SlowChannel::Count ? m_channels[channel].value.GetValue() : 0;
}

CBattleObject* CScreenSpeed::GetFocusObject() const
{
    return static_cast<CBattleObject*>(m_focus.Get());
}

void CScreenSpeed::UpdateHitStop()
{
    m_state = SpeedState::Running;
    if (m_nHitStopFrames > 0)
    {
        if (m_nReactionDelay > 0)
            --m_nReactionDelay;
        // SetHitStop(3) gives two frames of HitStop and one of HitStopEnds, which no longer counts
        // as stopped.
        m_state = --m_nHitStopFrames > 0 ? SpeedState::HitStop : SpeedState::HitStopEnds;
    }
    // Pause and resume wait until the hit-stop is over; their flags stay set meanwhile.
    if (m_state == SpeedState::HitStop)
        return;

    if (m_isPaused)
        m_state = SpeedState::Paused;
    else if (std::exchange(m_isResuming, false))
        for (CBattleObject& object : GetAllBattleObjects())
            object.SetFlag(ObjectFlag::StopsScreen, false);
}

void CScreenSpeed::UpdateChannels()
{
    int strongestValue = 0;
    m_nStrongest = -1;
    for (int channel = 0; channel < SlowChannel::Count; ++channel)
    {
        // Only a value above 0 counts, and on a tie the lower channel wins.
        if (const int value = GetChannelValue(channel); value > strongestValue)
        {
            strongestValue = value;
            m_nStrongest = channel;
        }
    }
    m_focus = m_nStrongest >= 0 ? m_channels[m_nStrongest].object : CObjectPointer{};

    // A value of 250 gives a factor of 3.
    const int factor = strongestValue / 100 + 1;
    const bool slowsSounds = GetChannelValue(SlowChannel::UnitEffect) > 0 || GetChannelValue(SlowChannel::Burst) > 0 ||
                             GetChannelValue(SlowChannel::PartnerAttack) > 0;
    m_nCappedFactor = slowsSounds ? std::min(factor, kMaxSoundFactor) : 1;

    if (m_nRampElapsed < m_nRampLength)
    {
        // Factor 4 halfway through the ramp gives 2; at its start the quotient is 0 and is raised
        // to 1.
        m_nDivisor = std::max(1, MulDiv(factor, m_nRampElapsed, m_nRampLength));
        if (!IsStopped())
            ++m_nRampElapsed;
        // Leaving here holds the channel counters, so their slow motion does not run down while it
        // is still setting in.
        return;
    }
    SetSlowFrames(0);
    m_nDivisor = factor;
    for (int channel = 0; channel < SlowChannel::Count; ++channel)
        if (!IsStopped() || RunsWhileStopped(channel))
            m_channels[channel].value.Increment();
}

SpeedState CScreenSpeed::GetObjectSpeedState(const CBattleObject& object) const
{
    if (m_state == SpeedState::Running)
        return m_state;
    if (object.HasFlag(ObjectFlag::IgnoresHitStop) && m_state != SpeedState::HitStopEnds)
        return SpeedState::Running;
    // A slash follows its parent, so that both stop and go together.
    if (const CBattleObject* parent = object.GetParent(); parent && object.m_look.isSlash)
        return GetObjectSpeedState(*parent);
    return m_state == SpeedState::Paused && object.HasFlag(ObjectFlag::StopsScreen) ? SpeedState::Running : m_state;
}

int CScreenSpeed::GetObjectDivisor(const CBattleObject& object) const
{
    const int rate = object.m_move.slowRate;
    int divisor = m_nDivisor;
    if (m_focus == &object)
        divisor = 1;
    else if (rate <= 100 || divisor > 1)
        divisor = Percent(divisor, rate);

    const CBattleObject* const owner = object.GetLink(Link::Owner);
    for (const SparingChannel& sparing : kSparingChannels)
    {
        if (GetChannelValue(sparing.channel) <= 0)
            continue;
        // While such a channel is active, objects outside the spared side are slowed by one more.
        // UnitEffect at 200 as the only channel and a rate of 100 give them 3 + 1 = 4, and the
        // spared side 1.
        if (!owner || !owner->HasFlag(sparing.unitFlag))
            divisor = Saturate(std::int64_t{divisor} + 1);
        else if (m_nStrongest == sparing.channel)
            divisor = 1;
    }
    return std::max(divisor, 1);
}

bool IsStoppedBySpeed(const CBattleObject& object)
{
    if (!m_lpScreenSpeed || !m_lpScreenSpeed->IsStopped())
        return false;
    return m_lpScreenSpeed->GetObjectSpeedState(object) != SpeedState::Running;
}
