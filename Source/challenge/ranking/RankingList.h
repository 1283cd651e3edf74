#pragma once

#include "ui/widgets/Button.h"

#include <memory>
#include <string>
#include <vector>

class CScrollBar;

// What the rows and buttons of the ranking menu share: a picture of the menu's sprite, the glow of the focus, and a
// press that tells the menu its RankingAction.
class CRankingButton : public CButton
{
public:
    void Draw(CSurface& target, int x, int y) override;
    void Execute() override;

protected:
    CRankingButton(CObject& menu, int kind, int action);

    void Place(Point at, int width, int height);

private:
    const CObjectPointer m_menu;
    const int m_nAction;
};

// A row of the list, or the player's own one below it: place, name and points.
class CRankingListItem final : public CRankingButton
{
public:
    static constexpr int kOwn = -1;

    CRankingListItem(CObject& menu, int index);

    void Refresh() override;
    void Draw(CSurface& target, int x, int y) override;
    Rect GetClipRect() const override;

private:
    // Drawn into its picture when it is seen for the first time.
    struct Text
    {
        std::string text;
        Rect box;
        int align; // BoxAlign
        std::shared_ptr<CSurface> picture = nullptr;
    };

    void SetTexts(std::vector<Text> texts);

    const int m_nIndex;
    std::vector<Text> m_texts;
};

// The hundred rows with their scroll bar, under the stage's name and over the buttons that choose the board.
class CRankingList final : public CObject
{
public:
    explicit CRankingList(CObject& menu);

    // Nothing happens for a row that the list does not have.
    void ScrollTo(int row);

    void Refresh() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    const std::shared_ptr<CAnime> m_titles;
    TObjectPointer<CScrollBar> m_scrollBar;
    std::vector<CObjectPointer> m_rows;
};

void RefreshChildren(const CObject& parent);
