/*
 * Keeps a unit's gauge between zero and its maximum and lets it drift to its resting level. Add
 * and Set change the value, and Add also restarts one of two delays. Tick counts both delays down
 * by 100 a call, then raises a gauge below the resting level or lowers one above it once the
 * matching delay has run out.
 */
#include "battle/unit/ExciteGaugeData.h"

#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "game/party/SkillEffect.h"

#include <algorithm>

namespace
{
constexpr int kFrame = 100; // in the units of the delays
constexpr int kDecay = 10;
constexpr int kPlainRegeneration = 20; // percent of the elation, for units that are no heroines
constexpr int kRestFrames = 120;       // after a decay, less the unit's excite base
} // namespace

CExciteGaugeData::CExciteGaugeData(CMeka* owner) : m_opOwner(owner) {}

void CExciteGaugeData::Add(int amount)
{
    if (amount == 0)
        return;
    // The sum is made in 64 bits, so a huge amount is clamped instead of wrapping round.
    Set(Saturate(std::int64_t{m_nCurrent} + amount));
    if (amount < 0)
        m_nRegenerationDelay = kRegenerationDelay;
    else
        Hold();
}

void CExciteGaugeData::Set(int value)
{
    m_nCurrent = std::min(std::max(value, 0), m_nMaximum);
}

void CExciteGaugeData::ResetTimers()
{
    m_nRegenerationDelay = kRegenerationDelay;
    m_nDecayDelay = kDecayDelay;
}

void CExciteGaugeData::Reset()
{
    *this = CExciteGaugeData(m_opOwner.Get());
}

void CExciteGaugeData::Tick()
{
    const CMeka* owner = m_opOwner.Get();
    if (owner == nullptr)
        return;
    const int exciteBase = owner->GetRecord().m_nExciteBase;
    m_nRegenerationDelay = Saturate(std::int64_t{m_nRegenerationDelay} - kFrame);
    m_nDecayDelay = Saturate(std::int64_t{m_nDecayDelay} - kFrame);

    if (m_nRegenerationDelay < 1 && m_nCurrent < m_nRestingLevel)
    {
        const int elation = owner->GetStatusParam(StatusParam::Elation);
        // For a heroine with elation 50, skill 10 and excite base 100 the gain is 60 * 100 / 200 =
        // 30.
        const int gain = owner->IsHeroine()
                             ? MulDiv(elation + owner->GetSkill(SkillEffect::ExciteRegeneration), exciteBase, 200)
                             : Percent(elation, kPlainRegeneration);
        m_nCurrent = std::clamp(Saturate(std::int64_t{m_nCurrent} + gain), 0, m_nRestingLevel);
        m_nDecayDelay = kDecayDelay;
        m_nRegenerationDelay = 0;
    }
    else if (m_nCurrent > m_nRestingLevel &&
             m_nDecayDelay + std::int64_t{owner->GetSkill(SkillEffect::ExciteHold)} * kFrame < 1)
    {
        m_nCurrent = std::min(std::max(m_nCurrent - kDecay, m_nRestingLevel), m_nMaximum);
        // With an excite base of 50 this is 7000, or 70 ticks before the gauge may rise.
        m_nRegenerationDelay = std::max(MulDiv(kRestFrames - exciteBase, kFrame, 1), 0);
        // From zero, a hold skill of 3 lets the gauge sink on every third tick, when the delay
        // reaches -300.
        m_nDecayDelay = 0;
    }
}
