/*
 * Shows and sounds what accompanies a unit: still copies, a lying figure, coins, screen lines and
 * sound requests. Copies, figures and coins are separate objects that take the unit's state or the
 * given values once, at creation, and do not follow it afterwards. The line effects go to shared
 * screen managers and are skipped while those do not exist.
 */
#include "battle/unit/UnitEffects.h"

#include "battle/shot/ExpEffect.h"
#include "battle/shot/Parts.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleSounds.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "engine/graphics/DrawMode.h"
#include "ui/ObjectManager.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/SpeedLineManager.h"
#include "waza/move/Val.h"

namespace
{
constexpr int kWhite = 0xFFFFFF;
constexpr int kSpeedLineFade = 100;
constexpr int kGhostPriority = -16;
constexpr int kCoinShadow = 128;
constexpr int kLeftDegrees = 90; // from where the elevation of a coin counts, over the top to the right

// A unit's model in its last pose, with outline and shadow.
class CFallenFigure final : public CParts
{
public:
    CFallenFigure(const CBattleObjectParam& param, const CMeka& unit) : CParts(param, nullptr)
    {
        m_model.unit = unit.m_model.unit;
        m_contact.bodyShapes = unit.m_contact.bodyShapes;
    }

    // Left empty so that the step of CParts does not run and the figure keeps its pose.
    void Update() override {}
    // Goes straight to CBattleObject, past the drawing of CParts, as DrawModel below does too.
    void Draw(CSurface& target, int x, int y) override { CBattleObject::Draw(target, x, y); }

protected:
    void DrawModel(CSurface& target, int x, int y) override { CBattleObject::DrawModel(target, x, y); }
};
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

void SpawnGhost(CMeka& unit, int frames, std::uint32_t fromColor, std::uint32_t toColor)
{
    CParts* ghost = CBattleCommon::CreateUnitParts(unit, unit.m_nX, unit.m_nY, unit.m_nZ);
    if (ghost == nullptr)
        return;
    // Each colour is split into red, green and blue: 0x0080FF becomes 0, 128 and 255.
    ghost->AddSpriteAttrEvent(0, frames, DrawMode::AddTint, fromColor >> 16 & 0xFF, fromColor >> 8 & 0xFF,
                              fromColor & 0xFF, toColor >> 16 & 0xFF, toColor >> 8 & 0xFF, toColor & 0xFF);
    ghost->AddChangeEvent(frames);
    ghost->m_place.priorityBase = kGhostPriority;
    // Called after the new base is set, so that the draw priority is worked out from it.
    ghost->UpdateDrawPriority();
}

void SpawnFadingCopy(CMeka& unit, int frames, std::uint32_t drawMode, int from, int to)
{
    CParts* copy = CBattleCommon::CreateUnitParts(unit, unit.m_nX, unit.m_nY, unit.m_nZ);
    if (copy == nullptr)
        return;
    copy->AddSpriteAttrStrengthEvent(0, frames, drawMode, ValueBase::Zero, from, ValueBase::Zero, to);
    copy->AddChangeEvent(frames);
}

void LeaveLying(CMeka& unit)
{
    CBattleObjectParam param;
    param.position = {unit.m_nX, unit.m_nY, unit.m_nZ};
    param.touchRules = {};
    param.scale = unit.m_look.drawScale;
    param.direction = unit.GetDirection();
    param.shadowDensity = unit.m_look.shadowDensity;
    // The record holds the figure because the live unit may be gone by the time ReleaseLiveUnit
    // has to remove it.
    unit.GetRecord().m_opFallen.Set(RegisterObject(std::make_unique<CFallenFigure>(param, unit)));
}

void SpawnCoin(CMeka& player, int size, const Vector3& position, int direction, int elevation, int speed)
{
    CBattleObjectParam param;
    param.moveGroup = 0;
    // The size picks the move, so the coin moves must follow each other in order of size: size 2
    // uses the third.
    param.move = CExpEffect::kFirstMove + size;
    param.position = position;
    param.shadowDensity = kCoinShadow;
    param.direction = ToFixed(direction);
    // An elevation of 45 gives 135 degrees.
    param.vectorDegrees = kLeftDegrees + elevation;
    param.speed = ToFixed(speed);
    auto coin = std::make_unique<CExpEffect>(param);
    coin->SetCoin(true, size);
    // The link is set while the coin is still held here; the next line moves the pointer away.
    coin->SetLink(Link::Owner, &player);
    CBattleCommon::RegisterBattleObject(std::move(coin), param, false);
}

Point GetScreenPosition(const CMeka& unit)
{
    // Heights count upwards and screen rows downwards, hence the minus sign. A middle at 100 with
    // depth 0 and a scroll of 20 gives -120.
    return {unit.m_nX - GetScrollXClamped(true), -(unit.GetCenterY() + unit.m_nZ + GetScrollYClamped(true))};
}

void FlashRadialLines(const CMeka& unit, int frames)
{
    if (!m_opRadialLineManager)
        return;
    const Point center = GetScreenPosition(unit);
    // Zero frames put the strong lines up at once, and the second call then runs from them to the
    // faded values. Both use the position at the time of the call, so the lines do not follow a
    // moving unit.
    m_opRadialLineManager->Start(0, CounterMode::Linear, {100, center.x, center.y, 300, 1000, 10, 196, 60, kWhite});
    m_opRadialLineManager->Start(frames, CounterMode::Linear, {0, center.x, center.y, 50, 1000, 10, 64, 60, kWhite});
}

void FadeSpeedLines()
{
    // The present angle is passed on so that the lines do not turn while they fade. Fields not
    // named here take their defaults.
    if (m_opSpeedLineManager)
        m_opSpeedLineManager->Start(kSpeedLineFade, CounterMode::Linear,
                                    {.angle = m_opSpeedLineManager->GetAngle().GetValue(), .color = kWhite});
}
