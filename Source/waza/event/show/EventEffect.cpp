/*
 * Describes the event that fires objects, with its large table of sub-event slots, and the smaller
 * one for slash trails. The fired move, the way of firing and the starting state of the objects
 * sit in sub-events, while limits, margins and the turning angles are plain fields. Registration,
 * windows and the summary text are mostly handed on to those sub-events, above all to the
 * CEventWazaSelect in kMove.
 */
#include "waza/event/show/EventEffect.h"

#include "base/Format.h"
#include "waza/event/EventVal.h"
#include "waza/event/NameOf.h"
#include "waza/event/show/EventWazaSelect.h"
#include "waza/file/ToolFields.h"
#include "waza/move/WazaGroup.h"

namespace
{

using enum CEventEffect::Slot;

// Each row names its slot, so the place in the array does not count: the numbers start at 3 and
// skip 12, and kFanAngle, slot 13, is the tenth row.
constexpr SlotRow kRows[] = {
    {kMove, EventType::WazaSelect, "エフェクト番号", SlotRow::kDefault},
    {kShotCount, EventType::ValRandom, "同時発射数", SlotRow::kDefault},
    {kMaxSegments, EventType::ValRandom, "最大発射数"},
    {kInterval, EventType::ValRandom, "発射間隔", SlotRow::kDefault},
    {kFirePosition, EventType::Pos, "発射位置", SlotRow::kDefault},
    {kOffsetDirection, EventType::Angle, "発射位置補正：方向"},
    {kOffsetCorrection, EventType::AngleEx, "発射位置補正：方向補正"},
    {kOffsetDistance, EventType::ValRandomDouble, "発射位置補正：距離"},
    {kOffsetHeight, EventType::ValRandomDouble, "発射位置補正：高さ"},
    {kFanAngle, EventType::Val, "発射方向：同時発射補正"},
    {kDirectionOffset, EventType::ValRandom, "発射方向：全体補正"},
    {kFireSe, EventType::Se, "発射ＳＥ"},
    {kScale, EventType::ValRandom, "ｽﾌﾟﾗｲﾄ：拡大縮小"},
    {kScaleX, EventType::ValRandom, "ｽﾌﾟﾗｲﾄ：拡大縮小X"},
    {kScaleY, EventType::ValRandom, "ｽﾌﾟﾗｲﾄ：拡大縮小Y"},
    {kScaleYSlow, EventType::ValRandom, "ｽﾌﾟﾗｲﾄ：拡大縮小Y(ｽﾛｰ影響)"},
    {kShake, EventType::SpriteYure, "ｽﾌﾟﾗｲﾄ：振動"},
    {kAttr, EventType::SpriteAttr, "ｽﾌﾟﾗｲﾄ：属性"},
    {kDirection, EventType::Angle, "ｽﾌﾟﾗｲﾄ：方向"},
    {kDirectionCorrection, EventType::AngleEx, "ｽﾌﾟﾗｲﾄ：方向補正"},
    {kDirectionSpeed, EventType::ValRandomDouble, "ｽﾌﾟﾗｲﾄ：方向増分"},
    {kPosition, EventType::Pos, "位置"},
    {kPositionSpread, EventType::ValRandom, "位置：分散率"},
    {kTravel, EventType::Move, "座標移動"},
    {kTarget, EventType::Pos, "標的設定"},
    {kVectorDirection, EventType::Angle, "ﾍﾞｸﾄﾙ：方向"},
    {kVectorCorrection, EventType::AngleEx, "ﾍﾞｸﾄﾙ：方向補正"},
    {kVectorTurnSpeed, EventType::ValRandomDouble, "ﾍﾞｸﾄﾙ：方向増分"},
    {kSpeed, EventType::ValRandomDouble, "ﾍﾞｸﾄﾙ：速度"},
    {kVectorHeight, EventType::ValRandomDouble, "ﾍﾞｸﾄﾙ：高さ"},
    {kGravity, EventType::ValRandom, "ﾍﾞｸﾄﾙ：重力"},
    {kMinimumHeight, EventType::ValRandom, "ﾍﾞｸﾄﾙ：最低高度"},
    {kInertia, EventType::ValRandom, "ﾍﾞｸﾄﾙ：慣性"},
    {kVariable, EventType::Val, "汎用変数"},
    {kCharge, EventType::Val, "溜め攻撃力"},
    {kShadowDensity, EventType::Val, "影の濃さ"},
    {kPriorityCorrection, EventType::Val, "優先順位補正"},
    {kDurability, EventType::ValRandom, "耐久力"},
};
constexpr SlotTable EffectSubEventTable{47, kRows};

// The names begin with a space because the format in CEventSlashEffect::GetDescription puts them
// straight after the lifetime: the defaults give "No:0 時間:1 通常描画".
constexpr const char* kDrawTypeNames[] = {" 通常描画", " 非表示"};

} // namespace

CEventEffect::CEventEffect() : sub(EffectSubEventTable)
{
    // A new event starts with a shot count whose two ends are both 1, so it fires a single object
    // until someone edits it.
    CValRandom& shots = sub.Open<CEventValRandom>(kShotCount).value;
    shots.startValue = shots.endValue = 1;
}

void CEventEffect::Fields(ToolFields& f)
{
    f("タイプ1", firesShots);
    f("タイプ2", mode);
    f("フラグ", flags);
    f("記憶オブジェ数", rememberedCount);
    f("生成可能数", objectLimit);
    f("生成可能範囲", createMargin);
    f("削除範囲", deleteMargin);
    f("角度タイプ", angleEasing);
    f("最大角度", angleCount);
    f("開始角度", startAngle);
    f("終了角度", endAngle);
    f("ユニット名", unitName);
    f.Slots(sub);
}

void CEventEffect::RegisterAnvelt(CAnvelt& set) const
{
    // Only the sub-events in these two slots are asked to register what they use. Another slot
    // that comes to name a move or a sound needs its own call here.
    sub.RegisterAnvelt(kMove, set);
    sub.RegisterAnvelt(kFireSe, set);
}

void CEventEffect::AdjustFrames()
{
    sub.FitWindows(GetInnerWindow());
    // Must follow FitWindows, which would otherwise give the sound the event's inner window too; a
    // CEventSe with a window longer than one frame loops instead of playing once.
    sub.SetWindow(kFireSe, {0, 0});
}

std::string CEventEffect::GetDescription() const
{
    const auto* fired = sub.Get<CEventWazaSelect>(kMove);
    // Without a sub-event in kMove there is nothing to name, so the text stays empty.
    if (!fired)
        return {};
    // The manager is tested before it is used, as it can be null. A move that it finds is shown
    // with its group name, through CEventWazaSelect; otherwise GetWazaName alone supplies the
    // text.
    const bool exists = g_wazaGroupManager && g_wazaGroupManager->GetWaza(fired->group, fired->move);
    return exists ? fired->GetDescription() : GetWazaName(fired->group, fired->move);
}

void CEventSlashEffect::Fields(ToolFields& f)
{
    f("指定番号", trail);
    f("削除時間", lifetime);
    f("幅", width);
    f("描画タイプ", drawType);
}

std::string CEventSlashEffect::GetDescription() const
{
    return Format("No:%d 時間:%d%s", trail, lifetime, NameOf(kDrawTypeNames, drawType));
}
