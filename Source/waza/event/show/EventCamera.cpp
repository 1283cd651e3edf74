/*
 * Sets up the slots, field lists and summary texts of four events: one that moves the camera and
 * three that draw over the whole screen. Each constructor ties the event's sub-events to a
 * constant slot table, Fields passes the plain values and then those slots to a ToolFields, and
 * GetDescription builds its text from both. The two line events share LineLook and the helpers
 * that list its fields.
 */
#include "waza/event/show/EventCamera.h"

#include "base/Format.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr unsigned kAlways = SlotRow::kDefault | SlotRow::kKeeps;

constexpr SlotRow kCameraRows[] = {
    {CEventCamera::kPosition, EventType::Pos, "位置", kAlways},
    {CEventCamera::kDirection, EventType::Angle, "方向", SlotRow::kKeeps},
    {CEventCamera::kDistance, EventType::Val, "距離", SlotRow::kKeeps},
    {CEventCamera::kHeight, EventType::Val, "高さ", SlotRow::kKeeps},
};
constexpr SlotTable kCameraSlots{5, kCameraRows};

constexpr SlotRow kRadialRows[] = {{CEventRadialLine::kCenter, EventType::Pos, "座標", kAlways}};
constexpr SlotTable kRadialSlots{13, kRadialRows, SlotTable::AllBut(CEventRadialLine::kCenter)};

constexpr SlotRow kLineRows[] = {{CEventScreenLine::kDirection, EventType::Angle, "角度", kAlways}};
constexpr SlotTable kLineSlots{12, kLineRows, SlotTable::AllBut(CEventScreenLine::kDirection)};

constexpr SlotRow kEffectRows[] = {{CEventScreenEffect::kDirection, EventType::Angle, "方向", kAlways}};
constexpr SlotTable kEffectSlots{5, kEffectRows, SlotTable::AllBut(CEventScreenEffect::kDirection)};

// Separate from ColorFields because CEventRadialLine has its fade time between shape and colour,
// while CEventScreenLine has the two groups back to back. Merging the helpers would change the
// field order of one of them.
void ShapeFields(ToolFields& f, LineLook& look)
{
    f("長さ", look.length);
    f("太さ", look.thickness);
    f("輝度", look.brightness);
}

void ColorFields(ToolFields& f, LineLook& look)
{
    f("色R", look.red);
    f("色G", look.green);
    f("色B", look.blue);
}

} // namespace

CEventCamera::CEventCamera() : sub(kCameraSlots) {}

void CEventCamera::Fields(ToolFields& f)
{
    f("フラグ", flags);
    f.Slots(sub);
}

void CEventCamera::AdjustFrames()
{
    // The call for all sub-events comes first and the two single slots after it, so that distance
    // and height end with the event's inner window while position and direction stay at {0, 0}.
    sub.FitWindows({0, 0});
    sub.SetWindow(kDistance, GetInnerWindow());
    sub.SetWindow(kHeight, GetInnerWindow());
}

std::string CEventCamera::GetDescription() const
{
    // An empty slot adds neither its lead nor a text. With only position P and height H set, the
    // result is "P:(高度)H".
    const auto describe = [this](const char* lead, Slot slot) {
        return sub.Get(slot) ? lead + sub.GetDescription(slot) : "";
    };
    return describe("", kPosition) + describe(":", kDirection) + describe(":(距離)", kDistance) +
           describe(":(高度)", kHeight);
}

CEventRadialLine::CEventRadialLine() : sub(kRadialSlots) {}

void CEventRadialLine::Fields(ToolFields& f)
{
    f("持続カウンタ", holdFrames);
    f("フレーム数", changeFrames);
    f("フレーム速度", easing);
    f("数", count);
    f("距離", distance);
    ShapeFields(f, look);
    f("フェード時間", fadeFrames);
    ColorFields(f, look);
    f.Slots(sub);
}

std::string CEventRadialLine::GetDescription() const
{
    // The string behind c_str() is a temporary that lives until the end of this full expression,
    // so the pointer must not be kept beyond the call.
    return Format("時間 %d 座標 %s", changeFrames, sub.GetDescription(kCenter).c_str());
}

CEventScreenLine::CEventScreenLine() : sub(kLineSlots) {}

void CEventScreenLine::Fields(ToolFields& f)
{
    f("持続カウンタ", holdFrames);
    f("変化フレーム数", changeFrames);
    f("数", count);
    f("角度補正(仰角)", elevation);
    f("速度", speed);
    ShapeFields(f, look);
    ColorFields(f, look);
    f.Slots(sub);
}

std::string CEventScreenLine::GetDescription() const
{
    return Format("  角度:%s 補正(%d) 速度:%d", sub.GetDescription(kDirection).c_str(), elevation, speed);
}

CEventScreenEffect::CEventScreenEffect() : sub(kEffectSlots) {}

void CEventScreenEffect::Fields(ToolFields& f)
{
    f("持続カウンタ", holdFrames);
    f.Lenient("タイプ", type);
    f("速度1", speed1);
    f("速度2", speed2);
    f.Slots(sub);
}

std::string CEventScreenEffect::GetDescription() const
{
    const std::string direction = sub.GetDescription(kDirection);
    // Each type shows only some of the values: the flame both speeds, the explosion no direction.
    switch (type)
    {
    case Type::Speed:
        return Format("スピード  角度:%s  速度:%d", direction.c_str(), speed1);
    case Type::Flame:
        return Format("炎  角度:%s  速度1:%d  速度2:%d", direction.c_str(), speed1, speed2);
    case Type::Explosion:
        return Format("爆発  速度:%d", speed1);
    }
    // Reached when type holds a number without an enumerator, which an enum based on int can do;
    // the text is then empty.
    return {};
}
