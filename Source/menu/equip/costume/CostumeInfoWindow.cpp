/*
 * Draws a costume as a card, and as a detail window that holds such a card above a list of its
 * effects. Refresh paints the card into a picture, which Draw then puts on the screen with the
 * glow and the flash. A card with a menu in its view reports focus and presses to that screen;
 * without one it just displays. The detail window places its card in screen coordinates and has to
 * move it along.
 */
#include "menu/equip/costume/CostumeInfoWindow.h"

#include "base/Format.h"
#include "game/party/ItemStorage.h"
#include "menu/common/ItemText.h"
#include "menu/common/MenuKit.h"
#include "menu/equip/costume/CostumeEquipSet.h"
#include "menu/equip/costume/CostumeScreen.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"

#include <bit>
#include <iterator>
#include <memory>

namespace
{

constexpr MenuPart kCard{20};
constexpr MenuPart kEmptyCard{25, 1};
constexpr MenuPart kDetail{22};
constexpr MenuPart kNoEffect{23};
constexpr int kBodyPartIcons = 21;
constexpr int kFirstRarityFrame = 4;

constexpr int kGlow = 32;
constexpr int kCardInset = 10;
constexpr Point kFirstEffect{80, 72};
constexpr int kEffectPitch = 25;

// What fits each slot.
constexpr int kSlotParts[] = {BodyPart::Upper, BodyPart::Lower, BodyPart::Accessories, BodyPart::Accessories,
                              BodyPart::Accessories};

// Three pairs have icons of their own, behind those of the single parts.
int GetBodyPartIcon(int parts)
{
    // Whole masks are matched first, because the default looks at the lowest bit alone and would
    // show 0x0C as the icon of 0x04.
    switch (parts)
    {
    case BodyPart::OnePiece:
        return 8;
    case 0x0C:
        return 9;
    case 0x60:
        return 10;
    default:
        // The place of the lowest set bit is the icon: 0x04 gives 2, 0x80 gives 7. A mask of 0
        // would give 32, so callers must leave it out.
        return std::countr_zero(static_cast<unsigned>(parts));
    }
}

} // namespace

CCostumeInfoWindow::CCostumeInfoWindow(const CostumeView& view, int x, int y, bool isButton)
    : CButton(ButtonKind::Equipment), m_view(view)
{
    m_nPriority = DrawPriority::MenuText;
    m_nX = x;
    m_nY = y;
    TakePartSize(*this, kCard);
    // A card that merely displays is taken off the button list.
    if (!isButton)
        RemoveFromButtonList();
    Refresh();
}

bool CCostumeInfoWindow::IsNew() const
{
    if (!m_view.menu)
        return false;
    // The mark has two meanings. In the overview it tells that something new fits the slot; in the
    // other modes it tells that this very costume is new.
    if (m_view.menu->GetMode() != CostumeScreen::Mode::Overview)
        return FindAnyCostume(m_view.item).isNew;
    // The bounds are checked before the slot is used as an index; a slot outside the table shows
    // no mark.
    return m_view.slot >= 0 && m_view.slot < std::ssize(kSlotParts) &&
           GetItemStorage().HasNewCostumeOfType(m_view.menu->GetCharNo(), kSlotParts[m_view.slot]);
}

void CCostumeInfoWindow::Refresh()
{
    m_bNewMark = IsNew();
    CSurface* picture = StartPictureOfOwnSize(*this, m_view.item < 0 ? kEmptyCard : kCard);
    if (picture && m_view.item >= 0)
        Paint(*picture, FindAnyCostume(m_view.item));
    // Drawn for an empty card too, since a slot with nothing in it can still have new costumes
    // waiting.
    if (picture && m_bNewMark)
        DrawNewMark(*picture, 0, 0);
}

void CCostumeInfoWindow::Paint(CSurface& picture, const CostumeItem& costume) const
{
    // CanEquipCostume answers a set of flags, of which just the level matters here. Without a menu
    // there is no heroine to compare with, so the level is not marked.
    const bool isTooHigh =
        m_view.menu && m_view.checksLevel &&
        GetItemStorage().CanEquipCostume(costume, m_view.menu->GetCharNo()) & ITEMSTORAGE::LevelTooLow;
    DrawRarityFrame(picture, costume, kFirstRarityFrame, 2, 3);
    DrawItemPicture(picture, ItemKind::Costume, costume.row, 32, 31);
    // A costume without body parts gets no icon, as GetBodyPartIcon has none for 0.
    if (const int parts = GetBodyParts(costume.id))
        DrawMenuPart(picture, {kBodyPartIcons, GetBodyPartIcon(parts)}, 50, 2);
    DrawMenuText(picture, SystemFont::System16, GetItemRecord(ItemKind::Costume, costume.row), 105, 8, 0);
    DrawMenuValue(picture, Format("%2d", costume.level), 118, 38, isTooHigh);
    DrawPowerupSlots(picture, costume, 180, 44);
    DrawValueNumber(picture, 388, 45, 0, costume.toughness);
    DrawValueNumber(picture, 454, 45, 0, costume.extremeness);
}

void CCostumeInfoWindow::Update()
{
    CButton::Update();
    if (m_flash.Step())
        Refresh();
}

void CCostumeInfoWindow::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
    m_flash.Draw(target, GetObjectRect(*this, x, y));
}

void CCostumeInfoWindow::SetFocus(bool isFocused)
{
    // The screen hears of both gaining and losing the focus, and is given the slot, not the item.
    if (m_view.menu)
        m_view.menu->FocusItem(m_view.slot, isFocused);
    CButton::SetFocus(isFocused);
}

void CCostumeInfoWindow::Execute()
{
    if (m_view.menu)
        m_view.menu->EnterChangeMode(m_view.slot);
}

CCostumeDetailWindow::CCostumeDetailWindow(const CostumeView& view, int x, int y) : m_nItem(view.item)
{
    m_nPriority = DrawPriority::Window;
    m_nX = x;
    m_nY = y;
    m_card.Set(MakeChild<CCostumeInfoWindow>(*this, view, x + kCardInset, y + kCardInset, false));
    Refresh();
    // Comes after the card has been painted, so the new mark is still on it at first. Clearing the
    // flag earlier would have the card find the costume no longer new.
    GetItemStorage().ClearNewFlag(m_nItem);
}

void CCostumeDetailWindow::Refresh()
{
    if (m_card)
        m_card->Refresh();
    CSurface* picture = StartPicture(*this, kDetail);
    // With no item, the bare background remains and no effect lines are drawn.
    if (!picture || m_nItem < 0)
        return;
    int y = kFirstEffect.y;
    for (const ItemEffect& effect : FindAnyCostume(m_nItem).effects)
    {
        // An effect id below 1 is an unused place. It gets a picture of its own and still takes up
        // a line, so the lines stay at 72, 97, 122 and so on.
        if (effect.id < 1)
            DrawMenuPart(*picture, kNoEffect, kFirstEffect.x, y);
        else
            DrawMenuText(*picture, SystemFont::System16, BuildItemParameterText(effect), kFirstEffect.x + 2, y + 4,
                         GetSkillTextColour(effect, true));
        y += kEffectPitch;
    }
}

void CCostumeDetailWindow::StartShow()
{
    CFlashWindow::StartShow();
    // The card is an object of its own and lies over this window, so its flash has to be started
    // separately.
    if (m_card)
        m_card->StartFlash();
}

void CCostumeDetailWindow::SetX(int x)
{
    m_nX = x;
    // The card keeps its own screen position and would stay behind otherwise: with the window at 0
    // it belongs at 10.
    if (m_card)
        m_card->SetX(x + kCardInset);
}

void CCostumeDetailWindow::SetY(int y)
{
    m_nY = y;
    if (m_card)
        m_card->SetY(y + kCardInset);
}
