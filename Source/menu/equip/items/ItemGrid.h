#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <memory>

class CScrollBar;
struct ItemRecord;

// What a tile of a grid has told its listener.
struct ButtonNotify
{
    ButtonNotify(int code, const CObject* sender);

    bool isPressed; // else the focus has come or gone
    int index;      // may lie outside the entries
    bool isFocused;
};

int GetItemWindowWidth(int columns);

// A scrolling window of item tiles with its own scroll bar, which is the current one from then on. All tiles are made
// at once, empty; they notify the grid itself.
class CItemGrid : public CAnimeWindow
{
public:
    CItemGrid(int x, int y, int columns, int rows, int buttonCount);

    int GetButtonCount() const { return static_cast<int>(GetButtons().size()); }
    // Null outside the grid.
    CAnimeButton* GetButton(int index) const;
    // Which of its tiles that is; -1 none.
    int FindButtonIndex(const CObject* button) const;
    // The tile gets the focus and is scrolled into view.
    void FocusButton(int index);

    void Close() override;
    void SetX(int x) override;

protected:
    // ItemKind of the tiles that are filled from now on.
    void LoadIcons(int kind);
    // The tile can be chosen and shows that icon, without texts, marks or lock. Null outside the grid.
    CAnimeButton* FillButton(int index, int iconPattern, int rarity, bool isNew);
    void SetNewMark(int index, bool isNew);
    // The tiles from that one on are empty and take no focus.
    void ClearButtonsFrom(int index);

private:
    void CreateScrollBar(int rows, int contentHeight);
    void CreateButtons(int count);

    const int m_nColumns;
    TObjectPointer<CScrollBar> m_scrollBar;
    std::shared_ptr<CAnime> m_newMark;
};
