/*
 * Sets up an attack event, whose plain values sit beside sub-events for power, recoil, effects and
 * screen. The constructor fills the power and three of the four recoil slots, and these three
 * refer to the ground recoil until they are changed. ResolveRecoilSlot follows such references to
 * the slot that holds the real recoil, and ResolveRecoil in the header builds on it.
 */
#include "waza/event/fight/EventHit.h"

#include "waza/event/EventVal.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr SlotRow kRows[] = {
    {CEventHit::kPower, EventType::At, "攻撃力", SlotRow::kDefault | SlotRow::kKeeps},
    {CEventHit::kHitEffect, EventType::WazaSelect, "ヒットエフェクト", SlotRow::kKeeps},
    {CEventHit::kRecoilGround, EventType::Nokezori, "のけぞり（地上）", SlotRow::kDefault},
    {CEventHit::kRecoilAir, EventType::Nokezori, "のけぞり（空中）", SlotRow::kDefault},
    {CEventHit::kRecoilGuard, EventType::Nokezori, "のけぞり（ガード）", SlotRow::kDefault},
    {CEventHit::kRecoilDown, EventType::Nokezori, "のけぞり（ダウン）", SlotRow::kDefault},
    {CEventHit::kScreenZoom, EventType::ValRandom, "画面：拡大縮小", SlotRow::kKeeps},
    {CEventHit::kScreenShake, EventType::ScreenYure, "画面：振動", SlotRow::kKeeps},
    {CEventHit::kHitSe, EventType::Se, "ヒットＳＥ", SlotRow::kKeeps},
    {CEventHit::kStatus, EventType::Status, "メカステータス増減値", SlotRow::kKeeps},
    {CEventHit::kTargetPosition, EventType::PosSpecial, "(特殊処理)相手の座標設定", SlotRow::kKeeps},
};
constexpr SlotTable kSlots{40, kRows};

} // namespace

CEventHit::CEventHit() : sub(kSlots)
{
    sub.Open<CEventTerm>(kPower).term.values = {100};
    // The ground slot is left out because the other three point to it.
    for (const Slot slot : {kRecoilAir, kRecoilGuard, kRecoilDown})
        sub.Open<CEventNokezori>(slot).type = CEventNokezori::Type::SameAsGround;
}

// Follows the "same as" types from slot to slot until it meets a recoil of another type. A slot
// that holds no CEventNokezori ends the search with -1.
int CEventHit::ResolveRecoilSlot(int slot) const
{
    using Type = CEventNokezori::Type;
    // Four slots allow at most three hops without a repeat, so a chain that is still going after
    // this limit runs in a circle. A ground slot of type SameAsGround, for example, leads to
    // itself until the loop gives up.
    constexpr int kMostHops = 4;
    for (int hops = 0; hops <= kMostHops && sub.GetType(slot) == EventType::Nokezori; ++hops)
    {
        const auto* recoil = sub.Get<CEventNokezori>(slot);
        if (!recoil)
            break;
        // Own (0) and None (5) lie outside the range from 1 to 4, so both count as an answer.
        if (recoil->type < Type::SameAsGround || recoil->type > Type::SameAsDown)
            return slot;
        // Needs the four recoil slots and the four "same as" types to be consecutive and in the
        // same order: SameAsGuard gives 22 + 3 - 1 = 24, which is kRecoilGuard.
        slot = kRecoilGround + static_cast<int>(recoil->type) - static_cast<int>(Type::SameAsGround);
    }
    return -1;
}

void CEventHit::Fields(ToolFields& f)
{
    f("グループ", sides);
    f("グループ2", targetClasses);
    f("初期化フラグ", resetsHitRecords);
    f("フラグ", flags);
    f("ヒットフラグ", shapeKind);
    f("タイプ", type);
    f("攻撃LV", level);
    f("ヒットカウント", hitCount);
    f("待ち時間", hitInterval);
    f("技補正値", moveCorrection);
    f("攻撃補正", attackCorrection);
    f("攻撃終了補正", endCorrection);
    f("攻撃最小", minDamage);
    f("初段補正", startCorrection);
    f("装甲攻撃力", armourRate);
    f("溜め", chargeRate);
    f("ダウン攻撃力", downRate);
    f("弱点攻撃", weakPointDamage);
    f("停止時間", selfStopFrames);
    f("消滅時間", vanishFrames);
    f("ヒットストップ", hitStop);
    f("ヒットストップ（スロー）", slowRate);
    f("カタルシススロー開始", slowExemptFrames);
    f("拡縮時間", zoomFrames);
    f("ゆれ時間", shakeFrames);
    f("ブラー時間", blurFrames);
    f("エフェクトフラグ", effectFlags);
    f("ダウン時間", downFrames);
    f("ダメージ色時間", flashFrames);
    f("キャンセルフラグ", cancelState);
    f.Slots(sub);
}

void CEventHit::RegisterAnvelt(CAnvelt& set) const
{
    for (const Slot slot : {kHitEffect, kHitSe, kStatus})
        sub.RegisterAnvelt(slot, set);
}

void CEventHit::AdjustFrames()
{
    sub.FitWindows({0, 0});
    // Comes after the general fit to {0, 0}, so that the zoom has the window of the whole attack.
    sub.SetWindow(kScreenZoom, GetInnerWindow());
}

std::string CEventHit::GetDescription() const
{
    return "攻撃力：" + (sub.Get(kPower) ? sub.GetDescription(kPower) : "無し");
}
