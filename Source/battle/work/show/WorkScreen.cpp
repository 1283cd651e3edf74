/*
 * Turns timed events into screen shake, colour changes and afterimage blur. The Update methods
 * interpolate between the event's start and end values for the current frame and write the result
 * to shared screen settings or to the map. Shake and blur first compare themselves with the level
 * already set, so the strongest of several running together wins, whatever their order; colour
 * changes overwrite what was there. StartShake takes another way: it hands one shake with its
 * length to CBattleCommon and needs no further updates.
 */
#include "battle/work/show/WorkScreen.h"

#include "battle/object/BattleObject.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "engine/graphics/DrawMode.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"

namespace
{

using Row = CEventScreenAttr::Row;

constexpr int kWhite = 0xFFFFFF;
// A blur's speed runs in these parts of a pixel.
constexpr int kSpeedUnit = 256;

// As the screen counts it: 65536 to a turn, from the right.
int GetScreenAngle(const CTerm& direction, CBattleObject& subject)
{
    // The 450 is a quarter turn plus a whole one: direction 0 becomes 90 degrees past a full turn,
    // and directions down to -450 still give no negative angle.
    return DegreesToTableAngle(ToWhole(GetDirection(direction, subject)) + 450);
}

void ColorMap(CMap& map, Row row, const AttrValues& values)
{
    // A neutral value puts the map back to normal drawing at 256, so an event that ends on one
    // leaves no tint behind.
    const auto draw = [&](bool hasEffect, std::uint32_t mode, int param) {
        map.m_nDrawMode = hasEffect ? mode : DrawMode::Normal;
        map.m_nAlpha = hasEffect ? param : 256;
    };
    const int strength = values.strength;
    const int color = values.GetColor();
    // Fills live in a field of their own, so one can lie over a map that a fade or flash is also
    // changing; strength 0 removes it.
    const auto fill = [&](std::uint32_t mode) {
        map.m_fill = strength > 0 ? CMap::Fill{static_cast<std::uint32_t>(color), mode, strength} : CMap::Fill{};
    };
    switch (row)
    {
    case Row::Fade:
        // Neutral differs by row: a fade does nothing at 256 and a flash at 0, just as white
        // leaves a tint without effect and black an added colour.
        return draw(strength < 256, DrawMode::Dark, strength);
    case Row::Flash:
        return draw(strength > 0, DrawMode::Light, strength);
    case Row::FadeColor:
        return draw(color != kWhite, DrawMode::Tint, color);
    case Row::FlashColor:
        return draw(color != 0, DrawMode::AddColor, color);
    case Row::Negative:
        return draw(strength > 0, DrawMode::Negative, strength);
    case Row::AlphaFill:
        return fill(DrawMode::Alpha);
    case Row::AddFill:
        return fill(DrawMode::Add);
    case Row::SubtractFill:
        return fill(DrawMode::Dec);
    }
}

void ColorScreen(Row row, const AttrValues& values)
{
    // The screen knows just these four rows; negative and the fills change nothing here.
    if (row == Row::Fade || row == Row::Flash)
    {
        SetFilterType(row == Row::Fade ? FilterType::Dark : FilterType::Light);
        SetFilterParam1(values.strength);
    }
    else if (row == Row::FadeColor || row == Row::FlashColor)
    {
        SetFilterType(row == Row::FadeColor ? FilterType::Tint : FilterType::AddColor);
        SetFilterParam1(values.red);
        SetFilterParam2(values.green);
        SetFilterParam3(values.blue);
    }
}

} // namespace

bool CWorkScreenYure::Update(int frame, int total, int remaining)
{
    const int level = Interpolate(m_event->startLevel, m_event->endLevel, frame, total, remaining);
    // An equal level is turned away too, so of two equal shakes the first keeps its type, period
    // and angle.
    if (level <= GetShakeLevel() || !IsBattleSceneLive())
        return true;
    SetShakeLevel(level);
    SetShakeParam2(GetYureBit(m_event->type) | ShakeType::Scene);
    SetShakeParam1(m_event->period);
    if (m_event->type == YureType::Angle)
        SetScreenEffectFlag(GetScreenAngle(m_event->direction, GetOwner()));
    return true;
}

void StartShake(const CEventScreenYure& event, int frames, CBattleObject& attacker)
{
    const int direction = event.type == YureType::Angle ? GetDirection(event.direction, attacker) : 0;
    // The screen is busy enough while a unit shows off.
    const CBattleObject* const unit = attacker.GetOwnerUnit();
    // Halving drops the fraction, so level 5 becomes 2; an attacker without an owner unit shakes
    // at the full level.
    const bool isHalved = unit && unit->HasFlag(ObjectFlag::ScreenEffectOn | ObjectFlag::BurstMode);
    CBattleCommon::StartScreenShake(frames, GetYureBit(event.type), isHalved ? event.endLevel / 2 : event.endLevel,
                                    static_cast<double>(direction) / kFixedOne);
}

bool CWorkScreenAttr::Update(int frame, int total, int remaining)
{
    const auto now = [&](int AttrValues::*value) {
        return Interpolate(m_event->start.*value, m_event->end.*value, frame, total, remaining);
    };
    const AttrValues values{now(&AttrValues::strength), now(&AttrValues::red), now(&AttrValues::green),
                            now(&AttrValues::blue)};
    // An event meant for the map does nothing when there is no map, rather than falling back to
    // the screen.
    if (!m_event->IsOnMap())
        ColorScreen(m_event->GetRow(), values);
    else if (m_opMap)
        ColorMap(*m_opMap, m_event->GetRow(), values);
    return true;
}

bool CWorkBlur::Update(int frame, int total, int remaining)
{
    const CEventBlur::Values& start = m_event->start;
    const CEventBlur::Values& end = m_event->end;
    // The level is 256 / blur in whole numbers: 64 gives 4, and so does 52. The test for zero must
    // come before that division.
    const int blur = Interpolate(start.blur, end.blur, frame, total, remaining);
    // Of the screen's levels the lower is the stronger.
    if (blur <= 0 || 256 / blur >= GetBattleAfterimageLevel())
        return true;

    // Interpolating in 256ths keeps slow movement alive: halfway from 0 to 1 the speed is 128,
    // which is written as 0 whole pixels but still sets the angle below.
    const int speed = Interpolate(start.speed * kSpeedUnit, end.speed * kSpeedUnit, frame, total, remaining);
    SetBattleAfterimageLevel(256 / blur);
    // The screen has these two names the other way round.
    SetBattleAfterimageZoom(speed / kSpeedUnit);
    SetBattleAfterimageSpeed(Interpolate(start.zoom, end.zoom, frame, total, remaining));
    if (speed != 0)
        SetBattleAfterimageAngle(GetScreenAngle(m_event->direction, GetOwner()));
    return true;
}
