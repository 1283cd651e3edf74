#include "battle/unit/UnitEffects.h"

#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleSounds.h"
#include "battle/unit/Meka.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/SpeedLineManager.h"

namespace
{
constexpr int kWhite = 0xFFFFFF;
constexpr int kSpeedLineFade = 100;
} // namespace

const UnitSound UnitSound::kLanding{36, 4};
const UnitSound UnitSound::kHeavyLanding{29, 96};
const UnitSound UnitSound::kDown{36, 5};
const UnitSound UnitSound::kHeavyDown{29, 71};
const UnitSound UnitSound::kFirstGuard{36, 8};
const UnitSound UnitSound::kSpecialGuard{32, 377};
const UnitSound UnitSound::kWallBounce{36, 11};
const UnitSound UnitSound::kDefeatingHit{36, 12};
const UnitSound UnitSound::kFinishingBlow{36, 21};

void RequestUnitSound(CBattleObject& source, const UnitSound& sound)
{
    RequestSe(&source, sound.group, sound.number, true);
}

Point GetScreenPosition(const CMeka& unit)
{
    return {unit.m_nX - GetScrollXClamped(true), -(unit.GetCenterY() + unit.m_nZ + GetScrollYClamped(true))};
}

void FlashRadialLines(const CMeka& unit, int frames)
{
    if (!m_opRadialLineManager)
        return;
    const Point centre = GetScreenPosition(unit);
    m_opRadialLineManager->Start(0, CounterMode::Linear, {100, centre.x, centre.y, 300, 1000, 10, 196, 60, kWhite});
    m_opRadialLineManager->Start(frames, CounterMode::Linear, {0, centre.x, centre.y, 50, 1000, 10, 64, 60, kWhite});
}

void FadeSpeedLines()
{
    if (m_opSpeedLineManager)
        m_opSpeedLineManager->Start(kSpeedLineFade, CounterMode::Linear,
                                    {.angle = m_opSpeedLineManager->GetAngle().GetValue(), .color = kWhite});
}
