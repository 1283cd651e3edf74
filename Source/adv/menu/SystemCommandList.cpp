// Lists: scroll bar, wheel, paging keys, and the focus at the edges of a page.

#include "adv/menu/SystemCommand.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "game/save/SaveSlots.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/TabBar.h"
#include "ui/widgets/TitleBar.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace
{

constexpr int kEverywhere = 999999;
constexpr int kGalleries = ControllerState::GalleryCg | ControllerState::GalleryBgm | ControllerState::GalleryScene |
                           ControllerState::GalleryEvent;

// Recognized by its address, so lists of the galleries must point to this very object and not to a
// copy.
const MenuRow kGallery{}; // no buttons to follow

// The list that wheel and paging keys scroll now. A menu without a scroll bar is one that has no more rows than it
// shows.
struct List
{
    const MenuRow* menu;
    int position;
    int page;
    int total;

    // The highest position at which the page is still full: 30 rows with 8 in view give 22, and a
    // list shorter than its page gives 0.
    int GetLast() const { return std::max(total - page, 0); }

    bool Move(int newPosition)
    {
        newPosition = std::clamp(newPosition, 0, GetLast());
        // False means that the list is already at that end; callers use it to stop or to go round
        // to the other one.
        if (newPosition == position)
            return false;
        position = newPosition;
        if (g_scrollBar)
            g_scrollBar->SetPosition(position);
        if (menu->scroll)
            *menu->scroll = position;
        // Refreshed last, when the bar and the menu's stored position already agree with the new
        // value.
        const CObjectPointer& object = menu == &kGallery ? g_extraMode : GetMenuObject(menu->type);
        if (object)
            object->Refresh();
        return true;
    }
};

// Also the save bar of the story screen, while it has the focus.
std::optional<List> FindList()
{
    const int kind = g_focus ? g_focus->GetKind() : -1;
    const bool isOnSaveBar = kind == ButtonKind::SaveSlot || kind == ButtonKind::SaveBar;
    // No scroll bar is needed here: the position comes from the settings, and the total ends
    // before the battle slots.
    if (isOnSaveBar && g_nControllerState & (ControllerState::Play | ControllerState::Auto))
        return List{FindMenuRow(MenuType::Save), g_settings.savePageTop, GetSaveSlotsPerPage(), SaveSlot::FirstBattle};
    // The menu state is compared as a whole, not as a bit, so with any further flag set, such as
    // MenuOpening, there is no list. The galleries need only one of their bits.
    const MenuRow* menu = g_nControllerState & kGalleries               ? &kGallery
                          : g_nControllerState == ControllerState::Menu ? FindMenuRow(g_currentMenuType)
                                                                        : nullptr;
    if (!menu)
        return std::nullopt;
    // Without a bar all values are 0, so GetLast is 0 and Move always answers false.
    return g_scrollBar ? List{menu, g_scrollBar->GetPosition(), g_scrollBar->GetPage(), g_scrollBar->GetTotal()}
                       : List{menu, 0, 0, 0};
}

// Upper and lower edge of what can be seen of lists, between title and tabs.
struct Band
{
    int top = 0;
    int bottom = g_nBaseScreenHeight;
};

Band GetBand()
{
    Band band;
    if (g_titleBar)
        band.top = GetButtonRow(SystemButton::FirstSaveSlot).y;
    // Depends on the order of MenuType: the types after Backlog are the ones cut off at the tab
    // bar.
    if (g_currentMenuType > MenuType::Backlog)
        band.bottom = g_systemData.tabBarLine;
    return band;
}

// The band beside the scroll bar.
Band GetScrolledBand(const MenuRow& menu)
{
    if (menu.type == MenuType::Quest)
    {
        // Both edges move with the scroll position, unlike in the other menus: a tab line at 600
        // and a position of 200 give a bottom of 800.
        const int scroll = g_scrollBar->GetPosition();
        return {(g_titleBar ? g_titleBar->m_nHeight : 0) + scroll, g_systemData.tabBarLine + scroll};
    }
    Band band{g_scrollBar->GetY(), g_scrollBar->GetY() + g_scrollBar->m_nHeight};
    // The bar's own height leaves out its arrows, so each one that exists lengthens the band.
    for (const int arrow : {SystemButton::ScrollUp, SystemButton::ScrollDown})
        if (const CButton* button = g_buttonList.Find(arrow))
            band.bottom += button->m_nHeight;
    if (g_titleBar)
        band.top = std::max(band.top, GetButtonRow(SystemButton::FirstSaveSlot).y);
    if (menu.type == MenuType::Backlog)
        band.bottom = g_nBaseScreenHeight;
    else if (g_tabBar)
        band.bottom = std::min(band.bottom, g_systemData.tabBarLine);
    return band;
}

// The first or last button in the band; of its row, the one nearest to the focus.
CButton* FindEdgeButton(bool isBottom, const ButtonKinds& kinds, Band band)
{
    const auto isCandidate = [&](const CButton* button) {
        return button && button->m_bEnabled && kinds.Has(button->GetKind());
    };
    CButton* found = nullptr;
    for (CButton* button : g_buttonList)
    {
        if (!isCandidate(button))
            continue;
        const int top = button->GetY() + button->m_nPictureY;
        const int bottom = top + button->m_nHeight;
        // A button that shows only in part still counts. Each hit then narrows the band, so only
        // one reaching further can replace it: searching for the bottom, a hit at 100 to 140 sets
        // the top to 140, which shuts out its own row but lets 200 to 240 through.
        if (bottom <= band.top || top >= band.bottom)
            continue;
        (isBottom ? band.top : band.bottom) = isBottom ? bottom : top;
        found = button;
    }
    // The first pass finds the row by its first button in list order; without a focus there is no
    // column to match, so that one is the answer.
    if (!found || !g_focus)
        return found;

    const int x = g_focus->GetX();
    CButton* nearest = found;
    for (CButton* button : g_buttonList)
    {
        if (isCandidate(button) && button->GetY() == found->GetY() &&
            std::abs(button->GetX() - x) < std::abs(nearest->GetX() - x))
            nearest = button;
    }
    return nearest;
}

// Nothing of the item list lies below it.
bool IsLastOfItems(const CButton& item)
{
    // Only buttons at exactly the same x count as its column, so the last item of a shorter column
    // qualifies too.
    return item.GetKind() == ButtonKind::WindowLeft && std::ranges::none_of(g_buttonList, [&](const CButton* button) {
               return button && button->m_bEnabled && button->GetKind() == ButtonKind::WindowLeft &&
                      button->GetX() == item.GetX() && button->GetY() > item.GetY();
           });
}

} // namespace

void CSystemCommand::ScrollToFocus(const MenuRow& menu)
{
    // These stand beside the list, not in it.
    constexpr ButtonKinds fixedKinds{ButtonKind::QuestTab, ButtonKind::Party, ButtonKind::WindowRight,
                                     ButtonKind::Equipment, ButtonKind::Ranking};
    // Menus without followsFocus are left alone: MoveInList scrolls them by rows, while the
    // distance below is in pixels.
    if (!menu.followsFocus || !g_focus || !g_scrollBar || fixedKinds.Has(g_focus->GetKind()))
        return;
    const Band band = GetScrolledBand(menu);
    const int top = g_focus->GetY() + g_focus->m_nPictureY;
    const int bottom = top + g_focus->m_nHeight;
    // Just far enough to bring the button in: with a band of 100 to 500, one at 480 to 520 scrolls
    // by 20 and one beginning at 80 by -20. A button already inside gives 0, and Move does
    // nothing.
    const int way = top < band.top ? top - band.top : std::max(bottom - band.bottom, 0);
    const int position = g_scrollBar->GetPosition();
    List{&menu, position, g_scrollBar->GetPage(), g_scrollBar->GetTotal()}.Move(position + way);
}

void CSystemCommand::FocusEdge(const MenuRow& menu, bool isBottom)
{
    if (const CButton* button = FindEdgeButton(isBottom, menu.kinds, GetBand()))
        SetFocus(button->m_nId);
    ScrollToFocus(menu);
}

bool CSystemCommand::MovePage(int pages, bool isPaging)
{
    std::optional<List> list = FindList();
    if (!list)
        return false;
    const bool isDown = pages > 0;
    const bool movesFocus = !isPaging && !list->menu->kinds.IsEmpty();
    // The first key only brings the focus back; the list does not move yet.
    if (movesFocus && !g_focus)
        return GetDefaultFocus() != nullptr;
    if (movesFocus)
    {
        const CButton* edge = FindEdgeButton(isDown, list->menu->kinds, GetBand());
        // Rows are compared, not buttons: anywhere in the edge row, the next key turns the page.
        if (edge && edge->GetY() != g_focus->GetY())
        {
            SetFocus(edge->m_nId);
            ScrollToFocus(*list->menu);
            return true;
        }
    }
    // Move cuts the last step short: from 16 of 30 rows with 8 in view, a page down aims at 24 and
    // stops at 22.
    if (!list->Move(list->position + pages * list->page))
        return false;
    if (movesFocus)
    {
        // The button at the edge may be the one that had the focus, and SetFocus would ignore it
        // although it now stands for another row.
        ClearFocus();
        FocusEdge(*list->menu, isDown);
    }
    return true;
}

bool CSystemCommand::PageUp(bool isPaging)
{
    return MovePage(-1, isPaging);
}

bool CSystemCommand::PageDown(bool isPaging)
{
    return MovePage(1, isPaging);
}

bool CSystemCommand::MoveToEnd(bool isBottom)
{
    std::optional<List> list = FindList();
    if (!list)
        return false;
    const bool hasMoved = list->Move(isBottom ? list->GetLast() : 0);
    if (hasMoved)
        ClearFocus();
    // Also when the list was already at its end, so the key still leads to the outermost button.
    FocusEdge(*list->menu, isBottom);
    return hasMoved;
}

void CSystemCommand::ScrollToTop()
{
    MoveToEnd(false);
}

void CSystemCommand::ScrollToBottom()
{
    MoveToEnd(true);
}

bool CSystemCommand::MoveRows(int notches, bool focusesUnderMouse)
{
    std::optional<List> list = FindList();
    if (!list)
        return false;
    // The setting counts as at least 1, so the wheel never stands still: a step of 40 with an
    // amount of 3 moves by 120 per notch.
    const int rows = list->menu == &kGallery ? 1 : list->menu->scrollStep * std::max(g_settings.scrollAmount, 1);
    if (!list->Move(list->position + notches * rows))
        return false;
    if (focusesUnderMouse)
        FocusUnderMouse();
    return true;
}

bool CSystemCommand::ScrollUp(bool focusesUnderMouse)
{
    // The backlog is tried first; only if it does not open does the wheel move a list.
    return ScrollIntoBacklog() || MoveRows(-1, focusesUnderMouse);
}

bool CSystemCommand::ScrollDown(bool focusesUnderMouse)
{
    return MoveRows(1, focusesUnderMouse);
}

// Up and down in a menu. Behind the last row the list scrolls on, or the focus begins at the other end.
void CSystemCommand::MoveInList(Direction direction)
{
    const MenuRow* menu = FindMenuRow(g_currentMenuType);
    if (!menu)
        return;
    const bool isDown = direction == Direction::Down;
    const int kind = g_focus->GetKind();
    if (kind == ButtonKind::Ranking) // they stand below the list, in no column
    {
        MoveFocus(direction, menu->kinds, {});
        ScrollToFocus(*menu);
        return;
    }
    // Must come before the test for the edge, which would otherwise send the focus round to the
    // top.
    if (isDown && m_listAnswer && m_listAnswer->m_bEnabled && IsLastOfItems(*g_focus))
    {
        SetFocus(m_listAnswer->m_nId);
        return;
    }
    const ButtonKinds kinds = menu->staysInKind ? ButtonKinds{kind} : menu->kinds;
    constexpr Band everything{-kEverywhere, kEverywhere};
    // Unlimited, so buttons scrolled out of view count too. In the outermost row the search
    // returns the button nearest to the focus, which is the focused one itself; any other answer
    // means there is still a row to go to.
    const CButton* edge = FindEdgeButton(isDown, kinds, everything);
    constexpr ButtonKinds freeKinds{ButtonKind::Party, ButtonKind::Equipment, ButtonKind::EquipmentPart};
    if (!edge || edge != g_focus.Get() || freeKinds.Has(kind))
    {
        MoveFocus(direction, kinds, {.isSameLine = menu->staysInColumn});
        ScrollToFocus(*menu);
        return;
    }

    bool goesOn = false; // by a row
    if (g_scrollBar)
    {
        List list{menu, g_scrollBar->GetPosition(), g_scrollBar->GetPage(), g_scrollBar->GetTotal()};
        // One row further where the list does not follow the focus; upwards only if the menu
        // stores its position. At the end of the list this fails, and the next step jumps to the
        // other end.
        goesOn = !menu->followsFocus && (isDown || menu->scroll) && list.Move(list.position + (isDown ? 1 : -1));
        if (!goesOn)
            list.Move(isDown ? 0 : list.GetLast());
    }
    // After one row the focus stays at the edge it was on, after a jump it goes to the opposite
    // one: down gives bottom or top, up gives top or bottom. It is forced after one row because
    // the same button may now show a new entry.
    if (const CButton* next = FindEdgeButton(isDown == goesOn, kinds, everything))
        SetFocus(next->m_nId, goesOn);
    ScrollToFocus(*menu);
}

bool CSystemCommand::OnScrollBarPress()
{
    if (!g_scrollBar)
        return true;
    const int side = g_scrollBar->CompareThumb(g_inputState.mouseY);
    if (side != 0)
    {
        MovePage(side, true);
        return true;
    }
    m_bDragsThumb = true;
    // DragThumb measures from these two starting values each time, so rounding does not add up
    // over a long drag.
    m_nDragPosition = g_scrollBar->GetPosition();
    m_nDragY = g_inputState.mouseY;
    return false;
}

void CSystemCommand::MoveThumbToMouse()
{
    std::optional<List> list = FindList();
    if (!list || !g_scrollBar || g_scrollBar->GetThumbWay() <= 0)
        return;
    // Half the thumb's length is taken off so that its middle lands under the mouse.
    const int way = g_inputState.mouseY - g_scrollBar->GetThumbLength() / 2 - g_scrollBar->GetY();
    // Way over thumb way is the share of the list: 50 of 200 with a last position of 22 gives 5.
    // The product is taken in 64 bits so that it cannot overflow, and Move clamps a mouse beyond
    // the bar.
    list->Move(static_cast<int>(std::int64_t{list->GetLast()} * way / g_scrollBar->GetThumbWay()));
}

bool CSystemCommand::DragThumb()
{
    std::optional<List> list;
    // Looked up again in every frame, so the drag ends by itself when the button is released or
    // the bar or list is gone.
    if (m_bDragsThumb && g_scrollBar && g_inputState.mouseLeft & MouseButton::Held)
        list = FindList();
    m_bDragsThumb = list.has_value();
    if (list && g_scrollBar->GetThumbWay() > 0)
    {
        const int way = g_inputState.mouseY - m_nDragY;
        list->Move(m_nDragPosition +
                   static_cast<int>(std::int64_t{list->GetLast()} * way / g_scrollBar->GetThumbWay()));
    }
    // True even if the thumb has no room to move, as the input belongs to the drag until the
    // release.
    return m_bDragsThumb;
}

// Arrows leaf, the scroll bar's thumb jumps, a save slot is protected.
void CSystemCommand::OnSubAction(int id)
{
    // Leaves before the sound at the end, which is only for leafing and the thumb.
    if (id >= SystemButton::FirstSaveSlot && id <= SystemButton::LastSaveSlot)
        return ToggleSlotProtection(id);
    const bool isUp = id == SystemButton::ScrollUp || id == SystemButton::SaveBarUp;
    if (id == SystemButton::ScrollBar)
        MoveThumbToMouse();
    else if (isUp || id == SystemButton::ScrollDown || id == SystemButton::SaveBarDown)
        MovePage(isUp ? -1 : 1, true);
    else
        return;
    PlaySystemSe(SystemSe::Select);
}
