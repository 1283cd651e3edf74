/*
 * Carries one power-up at a time through question, payment, flash and result, one step per Update
 * at most. Request checks the choice and starts it; the payment is made in SeqQuestion, once the
 * answer is there. A boost from a heroine's stock fills an empty slot of the item, the other kinds
 * open its next slot for money. In both ways the item is changed first and the price taken only
 * when that worked. The row, the item and the result text are kept in members because the steps
 * run in different frames.
 */
#include "menu/equip/items/PowerupChain.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/SystemCommand.h"
#include "base/Format.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "host/window/Input.h"
#include "menu/common/EffectBurst.h"
#include "menu/common/ItemText.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/InputState.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <iterator>
#include <optional>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFirstStockKind = 2;
constexpr int kSparks = 20;

using enum ItemAction;

// Rows are found by their kind, so their order is free. The number 0 has no row, and FindBoostRow
// gives null for it. The last pair is the place of the burst in the menu.
constexpr BoostRow kBoosts[] = {
    {BoostKind::WeaponCapacity, ItemType::Weapon, Boost, "技の装備可能量増加", {1000, 250}},
    {BoostKind::WeaponEffect, ItemType::Weapon, BoostEffect, "武器のスキル強化", {1000, 250}},
    {BoostKind::WeaponSlot, ItemType::Weapon, OpenSlot, "武器の強化枠増加", {950, 220}},
    {BoostKind::CommandCost, ItemType::Command, Boost, "技のコスト低下", {700, 220}},
    {BoostKind::CommandAttack, ItemType::Command, Boost, "技の攻撃力アップ", {1050, 220}},
    {BoostKind::CommandEffect, ItemType::Command, BoostEffect, "技のスキル強化", {850, 320}},
    {BoostKind::CommandSlot, ItemType::Command, OpenSlot, "技の強化枠増加", {950, 220}},
    {BoostKind::CostumeValues, ItemType::Costume, Boost, "衣装のパラメータアップ", {1200, 250}},
    {BoostKind::CostumeEffect, ItemType::Costume, BoostEffect, "衣装のスキル強化", {1000, 250}},
    {BoostKind::CostumeSlot, ItemType::Costume, OpenSlot, "衣装の強化枠増加", {1000, 250}},
};

// The text shows the effect as it is now, the number in brackets what it gained: from level 2 to 5
// it ends in (+3).
std::string DescribeGrowth(const ItemEffect& before, const ItemEffect& after)
{
    return Format("%s(+%d)", BuildItemParameterText(after).c_str(), after.level - before.level);
}

// These three put the boost in and say what it did; nothing when the item could not take it.
std::optional<std::string> BoostWeapon(int kind, int id)
{
    ITEMSTORAGE& items = GetItemStorage();
    // A copy, not a reference: the install changes the item, and the result text needs the old
    // values for its difference.
    const WeaponItem before = items.FindWeapon(id);
    if (!items.InstallWeaponPowerup(kind, id))
        return std::nullopt;
    const WeaponItem& after = items.FindWeapon(id);
    // A weapon's growth is read from its first effect; commands and costumes are told by the
    // install which effect grew.
    if (kind == BoostKind::WeaponEffect)
        return DescribeGrowth(before.effects[0], after.effects[0]);
    return Format("装備可能量が %d 増えた！", after.capacity - before.capacity);
}

std::optional<std::string> BoostCommand(int kind, int id)
{
    ITEMSTORAGE& items = GetItemStorage();
    const CommandItem before = items.FindCommand(id);
    // Negative when nothing could be installed. For CommandEffect it is also the index of the
    // effect that grew, so both records are read at that index.
    const int grown = items.InstallCommandPowerup(kind, id);
    if (grown < 0)
        return std::nullopt;
    const CommandItem& after = items.FindCommand(id);
    if (kind == BoostKind::CommandEffect)
        return DescribeGrowth(before.effects[grown], after.effects[grown]);
    if (kind == BoostKind::CommandAttack)
        return Format("攻撃力が %d 上がった！", after.attack - before.attack);
    // Old minus new here, since a cost falls: from 12 to 10 it reports 2.
    return Format("コストが %d 下がった！", before.cost - after.cost);
}

std::optional<std::string> BoostCostume(int kind, int id)
{
    ITEMSTORAGE& items = GetItemStorage();
    const CostumeItem before = items.FindCostume(id);
    // As with commands: negative for a failure, otherwise the index of the grown effect when the
    // kind is CostumeEffect.
    const int grown = items.InstallCostumePowerup(kind, id);
    if (grown < 0)
        return std::nullopt;
    const CostumeItem& after = items.FindCostume(id);
    if (kind == BoostKind::CostumeEffect)
        return DescribeGrowth(before.effects[grown], after.effects[grown]);
    return Format("頑強度が %d 上がった！\n過激度が %d 上がった！", after.toughness - before.toughness,
                  after.extremeness - before.extremeness);
}

// A type that is neither weapon nor costume is taken for a command, so call it only with types
// from the boost table.
bool OpenNextSlot(ItemType type, int id)
{
    ITEMSTORAGE& items = GetItemStorage();
    return type == ItemType::Weapon    ? items.OpenWeaponSlot(id)
           : type == ItemType::Costume ? items.OpenCostumeSlot(id)
                                       : items.OpenCommandSlot(id);
}

} // namespace

const BoostRow* FindBoostRow(int kind)
{
    const auto row = std::ranges::find(kBoosts, kind, &BoostRow::kind);
    return row == std::end(kBoosts) ? nullptr : row;
}

// The slot kinds -2 to 1 give -4 to -1, which is no heroine; kind 2 gives heroine 0 and kind 8
// heroine 6.
bool IsPaidFromStock(int kind)
{
    return IsHeroine(kind - kFirstStockKind);
}

int GetBoostStock(int kind)
{
    // The test comes first because it also guards the index: kind 4 reads heroine 2, but kind -1
    // would read before the array.
    return IsPaidFromStock(kind) ? g_battleStatus.heroines[kind - kFirstStockKind].libidoBoosts : 0;
}

bool CanChooseBoost(int kind)
{
    return !IsPaidFromStock(kind) || GetBoostStock(kind) > 0;
}

bool IsSkipInputHeld()
{
    // The middle button counts in the frame of its press as well as while it is held, so both bits
    // are tested.
    const InputState& input = g_inputState;
    return input.IsHeld(InputBit::Third) || input.IsKeyHeld(host::key::LeftControl) ||
           input.IsKeyHeld(host::key::RightControl) || input.mouseMiddle & (MouseButton::Pressed | MouseButton::Held);
}

// Only an open question blocks a new request. During flash or result the former power-up is
// already paid, so overwriting its row and item loses nothing but its display.
bool PowerupChain::Request(int kind, int item)
{
    const BoostRow* boost = FindBoostRow(kind);
    if (IsAsking() || !boost || !CanPay(*boost, item))
        return false;
    m_boost = boost;
    m_nPowerupItemNo = item;
    m_step = Step::Question;
    // Must be saved before Ask, because the question takes the focus.
    m_formerFocus.Set(g_focus.Get());
    // Without a window SeqQuestion has nothing to wait for and takes this answer at the next
    // Update, so the skipped way still pays through the same code.
    if (IsSkipInputHeld())
        g_checkWindowAnswer = true;
    else
        Ask();
    return true;
}

// Changes nothing, so it can be run at the request and again at the payment. An empty stock fails
// without a message, the other failures say why.
bool PowerupChain::CanPay(const BoostRow& boost, int item) const
{
    if (IsPaidFromStock(boost.kind) && !CanChooseBoost(boost.kind))
        return false;
    if (boost.kind == BoostKind::CommandCost && GetItemStorage().FindCommand(item).cost <= 0)
        return Refuse("コストはもう 0 です");
    if (IsPaidFromStock(boost.kind))
        return HasEmptyPowerupSlot(FindListedItem(boost.type, item)) || Refuse("リビドーブースト枠が足りません");
    const int cost = GetSlotCost(boost.type, item);
    // A negative cost means that no further slot can be opened. It has to be caught before the
    // comparison below, which any amount of money would pass.
    if (cost < 0)
        return Refuse("強化回数が最大です");
    return g_battleStatus.money >= cost || Refuse(Format("エニグマタイトが足りません（%d必要）", cost));
}

void PowerupChain::Ask()
{
    ::Ask(IsPaidFromStock(m_boost->kind) ? "強化しますか？"
                                         : Format("強化回数を増加しますか？（エニグマタイトを%d個消費します）",
                                                  GetSlotCost(m_boost->type, m_nPowerupItemNo)));
    // Kept so that SeqQuestion can tell this question from another one that may take its place in
    // g_checkWindow.
    m_opCheckWindow = g_checkWindow;
    m_menu.AddChild(m_opCheckWindow.Get());
}

// The step goes to Idle even when no question is open, so Update does nothing more and
// OnPowerupEnd is not called.
void PowerupChain::Cancel()
{
    if (IsAsking() && m_opCheckWindow)
        m_opCheckWindow->Release();
    m_step = Step::Idle;
}

void PowerupChain::Update()
{
    if (m_step == Step::Question)
        SeqQuestion();
    else if (m_step == Step::Flash)
        SeqCheckPowerupEffect();
    else if (m_step == Step::Result)
        SeqEndPowerup();
}

void PowerupChain::SeqQuestion()
{
    // The question is over as soon as its window is gone or is no longer the current one.
    if (m_opCheckWindow && g_checkWindow == m_opCheckWindow)
        return;
    m_opCheckWindow.Set(nullptr);
    // The focus goes back after a yes and after a no alike, before anything is paid or refused.
    if (m_formerFocus)
        GetSystemCommand().SetFocus(m_formerFocus->m_nId);
    // Frames have passed since the request, so the conditions are tested again. The order matters:
    // after a no, or when the check fails, neither payment is run.
    const bool isBought = g_checkWindowAnswer && CanPay(*m_boost, m_nPowerupItemNo) &&
                          (IsPaidFromStock(m_boost->kind) ? SpendStock() : BuySlot());
    m_step = isBought ? Step::Flash : Step::Idle;
    if (!isBought)
        return;
    CreateEffectObjects(&m_menu, m_boost->burst.x, m_boost->burst.y, DrawPriority::Default, kSparks);
    PlaySystemSe(SystemSe::PowerUp);
    m_screen.ShowPowerup();
}

bool PowerupChain::BuySlot()
{
    // Read before the slot is opened: the price is that of the item's next slot, and opening one
    // changes the item.
    const int cost = GetSlotCost(m_boost->type, m_nPowerupItemNo);
    if (!OpenNextSlot(m_boost->type, m_nPowerupItemNo))
        return false;
    g_battleStatus.money -= cost;
    m_strResult = "強化枠が 1 増えた！";
    return true;
}

bool PowerupChain::SpendStock()
{
    // The three functions share one signature, so the item type picks the function and the kind is
    // passed on to it.
    const auto boost = m_boost->type == ItemType::Weapon    ? BoostWeapon
                       : m_boost->type == ItemType::Costume ? BoostCostume
                                                            : BoostCommand;
    const std::optional<std::string> result = boost(m_boost->kind, m_nPowerupItemNo);
    if (!result)
        return Refuse("強化可能なスキルを保持していません");
    // Taken only after a successful install. It cannot fall below 0, as CanPay has just found at
    // least 1.
    --g_battleStatus.heroines[m_boost->kind - kFirstStockKind].libidoBoosts;
    m_strResult = *result;
    return true;
}

// Waits for the end of the screen's flash. With the skip input held no popup is made, but the step
// still becomes Result, so that SeqEndPowerup ends both ways.
void PowerupChain::SeqCheckPowerupEffect()
{
    if (m_screen.IsShowingPowerup())
        return;
    if (!IsSkipInputHeld())
        CPopupEffectManager::GetInstance().ShowGetItemRare(m_boost->title, "", m_strResult, -1);
    m_step = Step::Result;
}

void PowerupChain::SeqEndPowerup()
{
    const CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
    if (!popups.IsExperienceIdle() || popups.HasGetItemRare())
        return;
    // Idle before the call, so that the screen already finds the chain at rest inside OnPowerupEnd
    // and may start the next request there.
    m_step = Step::Idle;
    m_screen.OnPowerupEnd(IsPaidFromStock(m_boost->kind) ? GetBoostStock(m_boost->kind) > 0 : g_battleStatus.money > 0);
}
