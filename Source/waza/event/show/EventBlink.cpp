/*
 * Gives the event its two sub-event slots, lists its values and then the slots for a ToolFields,
 * and sums up type, period and lifetime in one line of text.
 */
#include "waza/event/show/EventBlink.h"

#include "base/Format.h"
#include "waza/event/NameOf.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr SlotRow kRows[] = {
    {CEventBlink::kStartAttr, EventType::SpriteAttr, "属性設定（開始値）"},
    {CEventBlink::kEndAttr, EventType::SpriteAttr, "属性設定（終了値）"},
};
constexpr SlotTable BlinkSubEventTable{6, kRows};

// In the order of CEventBlink::Type, whose values 0 to 2 pick the name.
constexpr const char* kTypeNames[] = {"ノーマル", "加算属性", "属性設定を反映させる"};

} // namespace

CEventBlink::CEventBlink() : sub(BlinkSubEventTable) {}

void CEventBlink::Fields(ToolFields& f)
{
    f("タイプ", type);
    f("時間", period);
    f("アニメフレーム", lifetime);
    f("設定フラグ", flags);
    f.Slots(sub);
}

std::string CEventBlink::GetDescription() const
{
    return Format("%s (周期:%3d)(ｱﾆﾒ長:%3d)", NameOf(kTypeNames, type), period, lifetime);
}
