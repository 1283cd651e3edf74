/*
 * Turns script commands into actions, notes their values in a record, and brings an object back to
 * the state in such a record. RecordAction and ApplyRecord both go through ForEachValue, so a
 * value gets the same argument place whether it comes from a script or from the record.
 * StartAction passes an order to the live object. ApplyRecord starts the recorded actions first
 * and then applies the plain settings.
 */
#include "adv/scene/action/ActionRecord.h"

#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionObject.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "ui/Units.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

namespace
{

// Calls visit(value, argument) for every value of a command with its place among the action's arguments.
template <class Visit>
void ForEachValue(const ActionCommand& command, Visit visit)
{
    // The time takes the first places: frames and ease word for Eased, frames alone for Even. Two
    // values of an Eased command without places of their own thus become arguments 2 and 3. A
    // value with its own place does not move the count on.
    int next = command.time == ActionTime::Eased ? 2 : command.time == ActionTime::Even ? 1 : 0;
    for (const ActionValue& value : command.values)
        if (value.key)
            visit(value, value.argument >= 0 ? value.argument : next++);
}

using Values = std::array<int, 4>;

// What is set without an action: all keys of a row stand in the record together.
struct Setting
{
    // The first key decides whether the row applies, and an empty key ends it.
    std::array<key::Key, 4> keys;
    void (*apply)(CActionObject& object, const Values& values);
};

const Setting kSettings[] = {
    {{key::ScrollRateX, key::ScrollRateY, key::MaxScrollRateX, key::MaxScrollRateY},
     [](CActionObject& object, const Values& v) { object.SetScrollRate(v[0], v[1], v[2], v[3]); }},
    {{key::OriginX, key::OriginY},
     [](CActionObject& object, const Values& v) {
         object.m_planeOffset = {v[0], v[1]};
     }},
    {{key::CenterX, key::CenterY},
     [](CActionObject& object, const Values& v) {
         object.SetCenterX(v[0]);
         object.SetCenterY(v[1]);
     }},
    {{key::PivotX, key::PivotY},
     [](CActionObject& object, const Values& v) {
         object.SetRotationCenterX(v[0]);
         object.SetRotationCenterY(v[1]);
     }},
    {{key::BgmLinkStart, key::BgmLinkEnd, key::BgmLinkMoveX, key::BgmLinkMoveY},
     [](CActionObject& object, const Values& v) { object.SetBgmSyncMove(v[0], v[1], v[2], v[3]); }},
    {{key::AngleLinked}, [](CActionObject& object, const Values& v) { object.m_bAngleLinked = v[0]; }},
    {{key::Mirrored}, [](CActionObject& object, const Values& v) { object.m_nMirror = v[0] & DrawMode::MirrorMask; }},
    {{key::TileX, key::TileY},
     [](CActionObject& object, const Values& v) {
         object.m_bTileX = v[0];
         object.m_bTileY = v[1];
     }},
    {{key::Button, key::Enabled, key::HitsDrawnPixels},
     [](CActionObject& object, const Values& v) {
         object.m_bButton = v[0];
         object.m_bEnabled = v[1];
         object.m_bHitsDrawnPixels = v[2];
     }},
    {{key::Stopped}, [](CActionObject& object, const Values& v) { object.m_bStopped = v[0]; }},
};

} // namespace

int ConvertActionValue(ActionUnit unit, int value)
{
    switch (unit)
    {
    case ActionUnit::Percent:
        return FromPercent(value);
    case ActionUnit::Degrees:
        return FromDegrees(value);
    case ActionUnit::CentiDegrees:
        // 65536 is a full turn, so 9000 gives 16384, a quarter. The product needs 64 bits: from
        // 32768 hundredths of a degree on it no longer fits an int.
        return static_cast<int>(std::int64_t{value} * 65536 / 36000);
    case ActionUnit::Hundredths:
        // A negative time counts as 0.
        return HundredthsToFrames(std::max(value, 0));
    case ActionUnit::ModeNumber:
        return ToDrawMode(value);
    default:
        return value;
    }
}

// The values must hold the time first, if the command has one, and then one number for each value
// with a key whose unit is not Axis.
ActionOrder RecordAction(CMapData& record, int id, std::span<const int> values)
{
    const ActionCommand& command = FindActionCommand(id);
    const bool isForStand = command.IsForStands(id);
    ActionOrder order{command.group, {}};
    auto next = values.begin();
    if (command.time != ActionTime::Without)
    {
        const int time = *next++;
        const bool isEased = command.time == ActionTime::Eased;
        const int frames = HundredthsToFrames(time);
        // Only eased times of stands are scaled by the effect speed; Even times stay as given.
        order.arguments[0] = isEased && isForStand ? ScaleEffectDuration(frames) : frames;
        // The upper 16 bits choose the kind of ease: a time of 0x00020064 leaves 0x00020000 here.
        if (isEased)
            order.arguments[1] = time & ~0xFFFF;
    }

    ForEachValue(command, [&](const ActionValue& value, int argument) {
        // An Axis value uses up no script argument. It is the distance of the id from the
        // command's first number: if that is 300, id 301 gives 1.
        const int given = value.unit == ActionUnit::Axis ? id - (isForStand ? command.stand : command.object) : *next++;
        // The record takes the converted value, so ApplyRecord must not convert it again.
        order.arguments[argument] = record.m_mapInt[value.key] = ConvertActionValue(value.unit, given);
    });
    // Only an endless shake is there again after a load.
    if (command.group == ActionGroup::Shake && order.arguments[0] > 0)
        record.m_mapInt[key::ShakeValue] = 0;
    // What this command ends must leave the record, or ApplyRecord would start it again. This
    // comes after the writing, so a key in both lists ends up erased.
    for (const key::Key ended : command.ended)
        if (ended)
            record.m_mapInt.erase(ended);
    return order;
}

void StartAction(CActionObject& object, const ActionOrder& order, bool isQueued)
{
    if (isQueued)
    {
        object.Request(order.group, order.arguments);
        return;
    }
    object.FlushActionQueue();
    object.Start(order.group, order.arguments);
}

void ApplyRecord(CActionObject& object, const CMapData& record)
{
    const auto has = [&](key::Key key) { return record.m_mapInt.contains(std::string_view(key)); };
    for (const ActionCommand& command : kActionCommands)
    {
        // For a pair the second value's key decides whether the command is in the record,
        // otherwise the first one's.
        if (!has(command.values[command.IsPair()].key))
            continue;
        // The places of the time and ease word stay 0 unless a value names them, so eased actions
        // are started with no duration.
        ActionArguments arguments{};
        ForEachValue(command,
                     [&](const ActionValue& value, int argument) { arguments[argument] = record.GetInt(value.key); });
        // Older saves hold the end of a blink in the place of its time.
        if (command.group == ActionGroup::Blink && !has(key::BlinkEnd))
            arguments[2] = arguments[0];
        object.Start(command.group, arguments);
    }
    for (const Setting& setting : kSettings)
    {
        if (!has(setting.keys[0]))
            continue;
        Values values{};
        // Places after the last key of the row stay 0.
        for (std::size_t i = 0; i < values.size() && setting.keys[i]; ++i)
            values[i] = record.GetInt(setting.keys[i]);
        setting.apply(object, values);
    }
}

bool HoldsWait(const CActionObject& object, std::span<const ActionGroup> waits, int kind)
{
    // The range is tested first, because waits may be indexed only with a kind inside it.
    return kind >= 0 && kind < static_cast<int>(waits.size()) && object.IsActive(waits[kind]);
}
