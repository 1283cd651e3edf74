/*
 * Runs the timed light, blink, pulse, see-through and fade effects of one battle object. SetPhase
 * stores the request and steps at once; Step sets up a fresh phase through Enter, advances two
 * shared counters and lets the Run method of that phase work out colour, draw mode, shadow and
 * spawned objects. GetLook then turns the stored mode, colour and second counter into what is
 * drawn. A phase with two stages restarts the same counters halfway, and m_nSubStep tells the
 * stages apart. Appearing, vanishing, blinking and pulsing end in BackToNormal, which may lead
 * straight on to Translucent.
 */
#include "battle/object/Phase.h"

#include "base/Random.h"
#include "battle/object/BattleObject.h"
#include "battle/shot/Laser.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleSounds.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"

#include <algorithm>

namespace
{

// The stages of a phase.
enum SubStep
{
    kEntering = 0,
    kFirstHalf = 1,
    kSecondHalf = 2,
    // Reached by FadeAway alone, which counts up to it, so the order of these numbers matters.
    kThrough = 3,
};

struct Sound
{
    int group;
    int number;
};

constexpr Sound kLightRises{36, 22};
constexpr Sound kLightTurns{36, 23};
constexpr Sound kTurnsTranslucent{36, 24};
constexpr Sound kSparksFly{19, 60};

constexpr int kStreakGroup = 6;
constexpr int kStreakMove = 62;
constexpr int kFragmentGroup = 0;
constexpr int kFragmentMove = 201;
constexpr int kFragmentsInStep = 8;

constexpr int kFullLight = 255;
// Red and green at 192 each without blue: a dark yellow.
constexpr int kBlinkColor = 0xC0C000;

// Relies on the numbers of Phase running without a gap from Normal to AppearInSparks. A phase
// added beyond either end would be turned down here.
bool IsPhase(int number)
{
    return number >= static_cast<int>(Phase::Normal) && number <= static_cast<int>(Phase::AppearInSparks);
}

void Play(CBattleObject& source, Sound sound)
{
    RequestSe(&source, sound.group, sound.number, true);
}

void Run(CCounter& counter, int frames, int from, int to)
{
    counter.Start(CounterMode::Linear, frames, from, to);
}

// Between two values, one on each frame.
void Flicker(CCounter& counter, int from, int to)
{
    counter.Start(CounterMode::Cycle, 2, from, to);
}

// Both ends are included: spread 3 takes the remainder of 7, so a Rand() of 6 gives 3 and a Rand()
// of 7 gives -3. Spread 0 gives 0.
int DrawSpread(int spread)
{
    return Rand() % (2 * spread + 1) - spread;
}

// One rate serves both axes, which keeps the owner's proportions. With `least` 32, a Rand() of 130
// gives a rate of 34 out of kFullScale.
Point DrawScale(const CBattleObject& owner, int least)
{
    const int rate = least + Rand() % 128;
    return {MulDiv(owner.m_look.scale.x, rate, kFullScale), MulDiv(owner.m_look.scale.y, rate, kFullScale)};
}

int DrawDirection()
{
    return ToFixed(Rand() % 360);
}

// The streak has the owner as its parent. It is strewn over x and z, while its height is the
// owner's centre.
void SpawnStreak(CBattleObject& owner, int spread)
{
    if (!g_battleSpawnEnabled)
        return;
    CBattleObjectParam param;
    param.parent = &owner;
    param.moveGroup = kStreakGroup;
    param.move = kStreakMove;
    param.position.x = owner.m_nX + DrawSpread(spread);
    param.position.y = owner.GetCenterY();
    param.position.z = owner.m_nZ + DrawSpread(spread);
    param.scale = DrawScale(owner, 128);
    param.direction = DrawDirection();
    CBattleCommon::RegisterBattleObject(std::make_unique<CLaser>(param, owner.m_nTeamSlot), param, false);
}

// Place, scale and direction are drawn once for the whole burst, so its fragments start from one
// spot; the flight direction and speed are drawn anew for each.
void SpawnFragments(const CBattleObject& owner, int spread)
{
    if (!g_battleSpawnEnabled)
        return;
    CBattleObjectParam param;
    param.moveGroup = kFragmentGroup;
    param.move = kFragmentMove;
    param.position.x = owner.m_nX + DrawSpread(spread);
    param.position.y = owner.GetCenterY() + DrawSpread(spread);
    param.position.z = owner.m_nZ;
    param.scale = DrawScale(owner, 32);
    param.direction = DrawDirection();
    for (int i = 0; i < kFragmentsInStep; ++i)
    {
        param.vectorDirection = DrawDirection();
        param.speed = ToFixed(8 + Rand() % 12);
        CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
    }
}

} // namespace

void CBattleObjectPhase::SetPhase(Phase phase, int duration, int parameter)
{
    m_phase = IsPhase(static_cast<int>(phase)) ? phase : Phase::Normal;
    m_nDuration = duration;
    m_nParameter = parameter;
    m_nSubStep = kEntering;
    m_main = m_second = CCounter();
    // Stepping here gives GetLook the mode and colour of the new phase at once, without waiting
    // for the next tick.
    Step();
}

void CBattleObjectPhase::Step()
{
    if (!IsNormal())
    {
        // Enter has to come before the increments, because it starts the counters that they
        // advance.
        if (m_nSubStep == kEntering)
            Enter();
        m_main.Increment();
        m_second.Increment();
        RunPhase();
    }
    // Counts in Normal too and is not reset by SetPhase; the rhythm of YellowBlink hangs on it.
    ++m_nFrames;
}

void CBattleObjectPhase::Enter()
{
    m_nSubStep = kFirstHalf;
    switch (m_phase)
    {
    case Phase::Appear:
    case Phase::AppearInSparks:
        // The light rises for a fifth of the duration and falls for all of it in RunAppear: a
        // duration of 50 means 10 frames, then 50.
        Run(m_main, m_nDuration / 5, 20, kFullLight);
        Run(m_second, m_nDuration / 5, 50, 40);
        m_owner.Show();
        m_nDrawMode = DrawMode::AddTint;
        Play(m_owner, m_phase == Phase::Appear ? kLightRises : kSparksFly);
        break;
    case Phase::Vanish:
        // Here the rise takes half the duration: 50 means 25 frames, then 50 more in RunVanish.
        Run(m_main, m_nDuration / 2, 0, kFullLight);
        Run(m_second, m_nDuration / 2, 0, 10);
        m_nDrawMode = DrawMode::AddColor;
        m_owner.m_combat.protection |= Protection::Vanishing;
        Play(m_owner, kLightRises);
        break;
    case Phase::Translucent:
        // A duration of 50 leaves an opacity of 50, so m_main swaps between 64 and 128 and the
        // jitter between 0 and 5.
        Flicker(m_main, MulDiv(GetOpacity(), 256, 200), MulDiv(GetOpacity(), 256, 100));
        Flicker(m_second, 0, GetOpacity() / 10);
        // The sound has to be asked for with a parameter of 1. BackToNormal and Load pass none, so
        // they bring the phase back silently.
        if (m_nDuration > 0 && m_nParameter == 1)
            Play(m_owner, kTurnsTranslucent);
        break;
    case Phase::YellowBlink:
        Flicker(m_main, 32, 128);
        // In blinks and pulses m_second is the clock that ends the phase in RunBlink. Its value
        // shows as jitter in YellowBlink, but not in the pulses.
        Run(m_second, m_nDuration, 2, 1);
        break;
    case Phase::RedPulse:
    case Phase::BluePulse:
        m_phase == Phase::RedPulse ? Flicker(m_main, 0, 160) : Flicker(m_main, 80, 255);
        Run(m_second, m_nDuration, 2, 1);
        m_nDrawMode = DrawMode::Tint;
        break;
    case Phase::FadeAway:
        Run(m_main, m_nDuration, 0, 128);
        Run(m_second, m_nDuration, 256, 0);
        m_nDrawMode = DrawMode::Gray;
        break;
    case Phase::Normal:
        break;
    }
}

void CBattleObjectPhase::RunPhase()
{
    switch (m_phase)
    {
    case Phase::Appear:
    case Phase::AppearInSparks:
        return RunAppear();
    case Phase::Vanish:
        return RunVanish();
    case Phase::Translucent:
        return RunTranslucent();
    case Phase::FadeAway:
        return RunFadeAway();
    default:
        return RunBlink();
    }
}

// A bluish white.
void CBattleObjectPhase::SetLightColor()
{
    const int light = m_main.GetValue();
    // Full light, 255, gives 0x7F7FFF. The light has to stay within 0 to 255, or it would spill
    // into the green byte.
    m_nColor = light / 2 << 16 | light / 2 << 8 | light;
}

void CBattleObjectPhase::RunAppear()
{
    const int light = m_main.GetValue();
    SetLightColor();
    if (m_nSubStep == kSecondHalf)
    {
        // The shadow comes back as the light fades: a light of 100 gives 155.
        m_owner.m_look.shadowDensity = kFullLight - light;
        if (m_main.IsAtEnd())
            BackToNormal();
        return;
    }

    m_owner.m_look.shadowDensity = 0;
    // The spread widens with the light, from 4 at a light of 20 to 51 at 255.
    m_phase == Phase::Appear ? SpawnStreak(m_owner, light / 5) : SpawnFragments(m_owner, light / 5);
    if (!m_main.IsAtEnd())
        return;
    if (m_phase == Phase::Appear)
        Play(m_owner, kLightTurns);
    // Starts from 255, where the rise ended, so the light does not jump when the draw mode
    // changes.
    Run(m_main, m_nDuration, kFullLight, 0);
    Run(m_second, m_nDuration, 10, 0);
    m_nDrawMode = DrawMode::AddColor;
    m_nSubStep = kSecondHalf;
}

void CBattleObjectPhase::RunVanish()
{
    const int light = m_main.GetValue();
    SetLightColor();
    if (m_nSubStep == kSecondHalf)
    {
        m_owner.m_look.shadowDensity = 0;
        if (!m_main.IsAtEnd())
            return;
        m_owner.Hide();
        if (IsHudBattle())
            m_owner.OnVanished();
        BackToNormal();
        return;
    }

    // Streaks come only while the light is in the first quarter of its rise.
    if (light < 64)
        SpawnStreak(m_owner, 0);
    // The shadow goes twice as fast as the light comes: a light of 100 leaves 55, and from 128 on
    // nothing is left.
    m_owner.m_look.shadowDensity = std::max(0, kFullLight - 2 * light);
    if (!m_main.IsAtEnd())
        return;
    Play(m_owner, kLightTurns);
    Run(m_main, m_nDuration, kFullLight, 0);
    Run(m_second, m_nDuration, 20, 40);
    m_nDrawMode = DrawMode::AddTint;
    m_nSubStep = kSecondHalf;
}

int CBattleObjectPhase::GetOpacity() const
{
    return 100 - std::clamp(m_nDuration, 0, 100);
}

void CBattleObjectPhase::RunTranslucent()
{
    if (m_nDuration < 1)
    {
        // Set directly, because BackToNormal could choose Translucent again and lead back here.
        m_phase = Phase::Normal;
        return;
    }
    m_owner.m_look.shadowDensity = Percent(192, GetOpacity());
    m_nDrawMode = DrawMode::Alpha;
    m_nColor = m_main.GetValue();
}

void CBattleObjectPhase::RunBlink()
{
    const int level = m_main.GetValue();
    if (m_phase == Phase::YellowBlink)
    {
        // Two bright frames are followed by a dark one.
        const bool isDark = m_nFrames % 3 == 2;
        m_nDrawMode = isDark ? DrawMode::Tint : DrawMode::AddColor;
        m_nColor = isDark ? kBlinkColor : level << 16 | level << 8;
    }
    else
    {
        m_nColor = m_phase == Phase::RedPulse ? level << 16 : level;
    }

    // The flicker stands at its upper value, 255, when the copy is kept.
    if (m_phase == Phase::BluePulse && level == m_main.GetTo())
        m_owner.KeepMotionCopy();
    if (!m_second.IsAtEnd())
        return;
    // Has to be asked before BackToNormal, which overwrites m_phase.
    if (m_phase == Phase::BluePulse)
        m_owner.DropMotionCopy();
    BackToNormal();
}

void CBattleObjectPhase::RunFadeAway()
{
    // Written before the end is tested, so the last value, 128, stays as the colour for the rest
    // of the phase.
    if (m_nSubStep == kFirstHalf)
        m_nColor = m_main.GetValue();
    if (m_nSubStep == kThrough || !m_main.IsAtEnd())
        return;
    if (++m_nSubStep == kSecondHalf)
    {
        // From here on m_main only measures a wait of m_nParameter frames, after which IsFinished
        // turns true.
        Run(m_main, m_nParameter, 0, m_nParameter);
        m_owner.KeepMotionCopy();
    }
}

// With a lock-on penalty, the first Translucent step runs inside this call. Callers return right
// afterwards, since anything they still set would overwrite the new phase.
void CBattleObjectPhase::BackToNormal()
{
    m_phase = Phase::Normal;
    if (!m_owner.HasLockOnPenalty())
        return;
    SetPhase(Phase::Translucent, m_owner.GetLockOnPenalty());
    m_owner.RestartLockOnPenalty();
}

// m_second advances once per step and so tells the age of the phase. With a minimum of 10 the
// answer is true up to step 9, false from step 10, and true again once the phase has changed.
bool CBattleObjectPhase::IsDone(Phase phase, int minimum) const
{
    const bool isBlinking = m_phase == Phase::YellowBlink || m_phase == Phase::BluePulse;
    return !(m_phase == phase && isBlinking && m_second.GetStep() >= minimum);
}

bool CBattleObjectPhase::IsFinished() const
{
    return m_phase != Phase::FadeAway || m_nSubStep >= kThrough;
}

CBattleObjectPhase::Look CBattleObjectPhase::GetLook() const
{
    if (IsNormal())
        return {};
    Look look{m_nDrawMode, m_nColor};
    // Chosen by number, phases 2 to 5, so renumbering Phase would change which effects jitter.
    if (m_phase <= Phase::YellowBlink)
        look.jitter = m_second.GetValue();
    else if (m_phase == Phase::FadeAway && !m_second.IsAtEnd())
        look.secondAlpha = m_second.GetValue();
    return look;
}

// Stage and counters are not written, so a loaded phase starts over. Load has to read in this same
// order.
void CBattleObjectPhase::Save(CFile& file) const
{
    file.WriteInt(static_cast<int>(m_phase));
    file.WriteInt(m_nDuration);
    file.WriteInt(m_nParameter);
}

void CBattleObjectPhase::Load(CFile& file)
{
    const int phase = file.ReadInt();
    m_nDuration = file.ReadInt();
    m_nParameter = file.ReadInt();
    // Tested only after all three values are read. On failure m_phase keeps its old value, while
    // duration and parameter are already replaced.
    if (!IsPhase(phase))
    {
        file.SetFailed();
        return;
    }
    // The others begin anew with their next step.
    m_phase = static_cast<Phase>(phase);
    m_nSubStep = kEntering;
    if (m_phase == Phase::Translucent)
    {
        SetPhase(m_phase, m_nDuration);
        Step();
    }
}
