/*
 * Builds the overview of one heroine from the set she wears: a dress board for slots 0 and 1, an
 * accessory board from slot 2 on, and the totals. The boards number their cards in the order they
 * are added, and CCostumeWindow::FindCard picks the board by slot before asking it for the card.
 * The cards keep the items they were built with, so a changed set needs a new CCostumeWindow; the
 * totals and the detail read the set again when they are refreshed or opened.
 */
#include "menu/equip/costume/CostumeWindow.h"

#include "menu/common/MenuKit.h"
#include "menu/equip/costume/CostumeBoostWindow.h"
#include "menu/equip/costume/CostumeEquipSet.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <iterator>
#include <memory>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr MenuPart kTotals{16};
constexpr int kBoards = 19; // 0 for the dress, then one for each number of accessories

constexpr int kTotalsExtraHeight = 80; // the numbers may lie below the picture
constexpr int kSumEnd = 160;
constexpr int kChangeEnd = 220;
constexpr int kToughnessY = 50;
constexpr int kExtremenessY = 130;

constexpr int kCardX = 12;
constexpr int kDressCardY[] = {50, 150};
constexpr int kAccessoryCardY[] = {250, 315, 380};
constexpr int kFirstAccessory = 2;
constexpr int kLevelsOfAccessory = 10;

// One slot, and one more for every ten levels, up to the three that have a place: level 9 gives 1,
// level 10 gives 2, level 60 would give 7 and is held at 3. A number that is no heroine counts as
// level 0 and gets 1.
int CountAccessorySlots(int heroine)
{
    const int level = IsHeroine(heroine) ? g_battleStatus.heroines[heroine].level : 0;
    return std::clamp<int>(level / kLevelsOfAccessory + 1, 1, std::ssize(kAccessoryCardY));
}

} // namespace

CCostumeStatusWindow::CCostumeStatusWindow(int heroine) : m_nCharNo(heroine)
{
    m_nPriority = DrawPriority::Window;
    m_nX = 380;
    m_nY = 520;
    TakePartSize(*this, kTotals);
    // A part 40 high would give 2 * 40 + 80 = 160, which leaves room for the lower number at 130.
    // Refresh therefore uses StartPictureOfOwnSize, as StartPicture would set the size back to
    // that of the part.
    m_nHeight = 2 * m_nHeight + kTotalsExtraHeight;
    Refresh();
}

void CCostumeStatusWindow::ShowChange(int slot, int candidate)
{
    const CCostumeEquipSet worn(m_nCharNo);
    CCostumeEquipSet tried = worn;
    tried.SetSlot(slot, candidate);
    // New minus old: 30 worn and 25 with the candidate gives -5. A difference of zero is still a
    // change, unlike the empty optional after HideChange.
    m_change = {tried.GetToughness() - worn.GetToughness(), tried.GetExtremeness() - worn.GetExtremeness()};
    Refresh();
}

void CCostumeStatusWindow::HideChange()
{
    m_change.reset();
    Refresh();
}

void CCostumeStatusWindow::Refresh()
{
    CSurface* picture = StartPictureOfOwnSize(*this, kTotals);
    if (!picture)
        return;
    const CCostumeEquipSet worn(m_nCharNo);
    DrawValueNumber(*picture, kSumEnd, kToughnessY, 0, worn.GetToughness());
    DrawValueNumber(*picture, kSumEnd, kExtremenessY, 0, worn.GetExtremeness());
    if (!m_change)
        return;
    DrawValueNumber(*picture, kChangeEnd, kToughnessY, 0, m_change->toughness, true, ValueStyle::BySign);
    DrawValueNumber(*picture, kChangeEnd, kExtremenessY, 0, m_change->extremeness, true, ValueStyle::BySign);
}

void CCostumeStatusWindow::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
}

CCostumeBoard::CCostumeBoard(int background, int x, int y, int firstSlot)
    : m_nBackground(background), m_nFirstSlot(firstSlot)
{
    m_nPriority = DrawPriority::Window;
    m_nX = x;
    m_nY = y;
    TakePartSize(*this, {kBoards, background});
}

void CCostumeBoard::AddCard(CostumeScreen& menu, int item, int y)
{
    // The slot follows from the number of cards so far, so cards must be added in slot order
    // without gaps. On a board that starts at 2 and has one card, the next is for slot 3.
    const CostumeView view{&menu, item, m_nFirstSlot + static_cast<int>(m_cards.size())};
    m_cards.emplace_back(MakeChild<CCostumeInfoWindow>(*this, view, kCardX, y, true));
}

CCostumeInfoWindow* CCostumeBoard::FindCard(int slot) const
{
    const int index = slot - m_nFirstSlot;
    // Slot 1 on a board that starts at 2 gives index -1 and so null, as does a slot beyond the
    // last card.
    return index >= 0 && index < std::ssize(m_cards) ? m_cards[index].Get() : nullptr;
}

void CCostumeBoard::Draw(CSurface& target, int x, int y)
{
    DrawMenuPart(target, {kBoards, m_nBackground}, x + m_nX, y + m_nY);
}

CDressWindow::CDressWindow(CostumeScreen& menu, int x, int y, const CCostumeEquipSet& worn) : CCostumeBoard(0, x, y, 0)
{
    for (int slot = 0; slot < std::ssize(kDressCardY); ++slot)
        AddCard(menu, worn.GetWorn(slot), kDressCardY[slot]);
}

// The count is also the frame of the background, which has a picture for each number of
// accessories. It must not exceed the three heights in kAccessoryCardY.
CAcceWindow::CAcceWindow(CostumeScreen& menu, int x, int y, const CCostumeEquipSet& worn, int count)
    : CCostumeBoard(count, x, y, kFirstAccessory)
{
    for (int i = 0; i < count; ++i)
        AddCard(menu, worn.GetSlot(kFirstAccessory + i), kAccessoryCardY[i]);
}

CCostumeWindow::CCostumeWindow(CostumeScreen& menu, int heroine) : m_menu(menu), m_nCharNo(heroine)
{
    const CCostumeEquipSet worn(heroine);
    m_dress.Set(MakeChild<CDressWindow>(*this, menu, 1, 31, worn));
    m_accessories.Set(MakeChild<CAcceWindow>(*this, menu, 1, 231, worn, CountAccessorySlots(heroine)));
    MakeChild<CCostumeStatusWindow>(*this, heroine);
    if (g_gameMode != GameMode::Diravi && g_gameMode != GameMode::Checker)
        MakeChild<CCostumeLibidoBoostWindow>(*this, menu, CCostumeLibidoBoostWindow::kNoKind);
}

void CCostumeWindow::OpenDetail(int slot, bool isShown)
{
    // The open detail goes before isShown is looked at, whatever its slot. The loss of focus on
    // one card must therefore be reported before the gain on the next, or the new detail would
    // vanish.
    if (m_detail)
        m_detail->Release();
    if (!isShown)
        return;
    const CostumeView view{&m_menu, CCostumeEquipSet(m_nCharNo).GetWorn(slot), slot};
    m_detail.Set(MakeChild<CCostumeDetailWindow>(*this, view, 481, 31));
}

CCostumeInfoWindow* CCostumeWindow::FindCard(int slot) const
{
    const CCostumeBoard* board =
        slot < kFirstAccessory ? static_cast<CCostumeBoard*>(m_dress.Get()) : m_accessories.Get();
    // With two accessories, slot 4 goes to the accessory board, where index 2 is past the end, and
    // the result is null.
    return board ? board->FindCard(slot) : nullptr;
}
