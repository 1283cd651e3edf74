/*
 * Lays out a scrolling grid of item tiles and lets a derived list fill, mark, focus and empty
 * them. The constructor makes the tiles up front, disabled; the list then calls LoadIcons,
 * FillButton for its entries and ClearButtonsFrom for the rest. Tiles are reused for other items,
 * so filling one resets what the last item left on it. A tile's number travels in its notification
 * code, which ButtonNotify turns back into an index.
 */
#include "menu/equip/items/ItemGrid.h"

#include "adv/menu/SystemCommand.h"
#include "menu/common/ItemText.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>

namespace
{

constexpr int kFirstValue = 3; // of the tiles' notifications
constexpr int kCell = 60;
constexpr int kFrameSize = 62;
constexpr Point kFirstFrame{14, 15};
constexpr Point kFirstButton{16, 17};
constexpr Point kNewMarkOffset{30, -2};
constexpr int kMargin = 16;         // around all cells
constexpr int kScrollBarInset = 10; // from the right edge

} // namespace

// Tile i notifies with 3 + i, and a press adds kButtonPressed: code 8 is the focus coming to or
// leaving tile 5. Codes below 3 give a negative index.
ButtonNotify::ButtonNotify(int code, const CObject* sender)
    : isPressed(code >= kButtonPressed), index((code & 0xFFFF) - kFirstValue)
{
    const auto* button = dynamic_cast<const CButton*>(sender);
    isFocused = button && button->IsFocused();
}

int GetItemWindowWidth(int columns)
{
    return columns * kCell + 62;
}

CItemGrid::CItemGrid(int x, int y, int columns, int rows, int buttonCount)
    : CAnimeWindow(x, y, GetItemWindowWidth(columns), rows * kCell + 27), m_nColumns(columns),
      m_newMark(LoadSpriteOrEmpty("NewMark.spm"))
{
    // Rounded up to whole rows: 100 tiles in 8 columns need 13 rows, so 13 * 60 + 16 = 796.
    const int contentHeight = std::max(rows, (buttonCount + columns - 1) / columns) * kCell + kMargin;
    SetContentHeight(contentHeight + kMargin);
    CreateScrollBar(rows, contentHeight);
    DrawInnerFrame(7, 8, columns * kCell + kMargin, contentHeight);
    CreateButtons(buttonCount);
}

void CItemGrid::CreateScrollBar(int rows, int contentHeight)
{
    m_scrollBar.Set(MakeChild<CScrollBar>(*this, m_nX + m_nWidth - kScrollBarInset, m_nY + 9, rows * kCell + 8, 0,
                                          rows * kCell + 14, contentHeight));
    if (!m_scrollBar)
        return;
    // The click that sends a result away must not scroll the list under it.
    const auto adopt = [this](CButton& button) {
        button.m_nPriority = m_nPriority + 1;
        button.SetWaitMask(button.GetWaitMask() & ~WaitWord::Show);
    };
    adopt(*m_scrollBar);
    // The cast requires that the bar's children are buttons.
    for (const CObjectPointer& arrow : m_scrollBar->GetChildren())
        adopt(static_cast<CButton&>(*arrow));
}

void CItemGrid::CreateButtons(int count)
{
    for (int i = 0; i < count; ++i)
    {
        // In 8 columns, tile 10 is in column 2 of row 1, at {120, 60}.
        const Point cell{i % m_nColumns * kCell, i / m_nColumns * kCell};
        DrawFrame(FrameStyle::Label, kFirstFrame.x + cell.x, kFirstFrame.y + cell.y, kFrameSize, kFrameSize);
        if (CAnimeButton* button = CreateAnimeButton(ButtonKind::WindowLeft, nullptr, -1, kFirstButton.x + cell.x,
                                                     kFirstButton.y + cell.y, this, kFirstValue + i))
            button->m_bEnabled = false;
    }
}

CAnimeButton* CItemGrid::GetButton(int index) const
{
    return index >= 0 && index < GetButtonCount() ? GetButtons()[index].Get() : nullptr;
}

int CItemGrid::FindButtonIndex(const CObject* button) const
{
    // An empty tile pointer must not match a null button, hence the first test.
    const auto found =
        std::ranges::find_if(GetButtons(), [=](const auto& tile) { return tile && tile.Get() == button; });
    return found == GetButtons().end() ? -1 : static_cast<int>(found - GetButtons().begin());
}

void CItemGrid::FocusButton(int index)
{
    const CAnimeButton* button = GetButton(index);
    if (!button || !button->m_bEnabled)
        return;
    if (m_scrollBar)
    {
        const int top = index / m_nColumns * kCell;
        // The lowest position that shows the whole row; top is the highest. With 4 rows the page
        // is 254: for tile 40 of 8 columns top is 300 and least 122, so a list at 0 moves to 122
        // and one at 200 stays.
        const int least = top + kCell + kMargin - m_scrollBar->GetPage();
        m_scrollBar->SetPosition(std::min(std::max(m_scrollBar->GetPosition(), least), top));
    }
    GetSystemCommand().SetFocus(button->m_nId, true);
}

void CItemGrid::LoadIcons(int kind)
{
    m_anime = LoadSpriteOrEmpty(GetItemIconSheetName(kind));
}

// Texts, lock and tint are reset here, so a list has to set its own after this call.
CAnimeButton* CItemGrid::FillButton(int index, int iconPattern, int rarity, bool isNew)
{
    CAnimeButton* button = GetButton(index);
    if (!button)
        return nullptr;
    button->SetIcon(m_anime, iconPattern);
    button->SetLabel("");
    button->SetSubText("", 0);
    button->SetCornerText("", 0);
    button->m_nRarity = rarity;
    button->m_nLock = ButtonLock::None;
    button->m_bSelected = false;
    button->m_bTinted = false;
    button->m_bEnabled = true;
    SetNewMark(index, isNew);
    return button;
}

void CItemGrid::SetNewMark(int index, bool isNew)
{
    if (CAnimeButton* button = GetButton(index))
        button->SetSecondPicture(m_newMark, isNew ? 0 : -1, kNewMarkOffset);
}

void CItemGrid::ClearButtonsFrom(int index)
{
    for (; index < GetButtonCount(); ++index)
    {
        CAnimeButton* button = FillButton(index, -1, 0, false);
        if (!button)
            continue;
        // FillButton has just enabled the tile, so this must come after it.
        button->m_bEnabled = false;
        if (g_focus == button)
            GetSystemCommand().ClearFocus();
    }
}

void CItemGrid::Close()
{
    CAnimeWindow::Close();
    if (m_scrollBar)
        m_scrollBar->Close();
}

void CItemGrid::SetX(int x)
{
    // The bar moves by the difference, which needs the old m_nX: from 740 to 700 it goes 40 to the
    // left.
    if (m_scrollBar)
        m_scrollBar->m_nX += x - m_nX;
    m_nX = x;
}
