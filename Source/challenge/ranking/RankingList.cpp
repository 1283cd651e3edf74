/*
 * Shows the current stage's ranking as a scrolling list, with the player's own row and the buttons
 * that choose the board. The parts keep no records: Refresh reads stage, board and entries anew
 * from CCheckerRecords and sets plates and texts from them. The list first hands its scroll
 * position to the rows as a picture offset, then refreshes its children. A press goes from Execute
 * to the menu's OnNotify as an action code. The pictures of the texts are made on drawing and kept
 * until a text changes.
 */
#include "challenge/ranking/RankingList.h"

#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerStageDetail.h"
#include "challenge/ranking/RankingMenu.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace
{

constexpr int kRows = CHECKERSTAGERECORD::kListSize;
constexpr int kRowWidth = 550;
constexpr int kRowHeight = 30;
constexpr int kOwnRowY = 587;
constexpr int kTitleWidth = 534;

// Frames of RankingPart::List.
constexpr int kListFrame = 0;
constexpr int kOverallFilter = 1; // not selected, selected
constexpr int kVersionFilter = 3;
constexpr int kOwnPlate = 5; // four, like those of the list
// Follows the own plates, which end at 8.
constexpr int kUnrankedPlate = 9;

// The window that the rows scroll through, measured from the right edge of the screen. Its height
// of 420 shows 14 rows of 30.
Rect GetView()
{
    const int left = g_nBaseScreenWidth - 614;
    return {left, 110, left + kRowWidth, 530};
}

// The first three of every ten have their own.
int GetPlate(int rank)
{
    // Ranks count from 0: 0, 1 and 2 keep their number, 3 to 9 give 3, and 10 begins again with 0.
    // A negative rank would give a negative plate, so callers sort that out first.
    return std::min(rank % 10, 3);
}

std::string GetPlace(int rank)
{
    // Shown counting from 1, so rank 0 reads "1". The sum is made in 64 bits, where even the
    // largest int does not overflow.
    return rank < 0 ? "" : std::to_string(std::int64_t{rank} + 1);
}

// Its action is VersionBoard plus the board, and the menu subtracts the same value to get the
// board back. The two actions must therefore keep the order of the boards.
class CRankingListFilter final : public CRankingButton
{
public:
    CRankingListFilter(CObject& menu, int board)
        : CRankingButton(menu, ButtonKind::Ranking, RankingAction::VersionBoard + board), m_nBoard(board)
    {
        // One above the rows, which have the priority that CRankingButton sets.
        ++m_nPriority;
        Place({g_nBaseScreenWidth - (board == CheckerBoard::Version ? 503 : 297), 530}, 146, 26);
    }

    void Refresh() override
    {
        const bool isSelected = CCheckerRecords::GetInstance().m_nBoard == m_nBoard;
        const int first = m_nBoard == CheckerBoard::Version ? kVersionFilter : kOverallFilter;
        // The selected look is the frame behind the plain one: 3 or 4 for the version board, 1 or
        // 2 for the overall one.
        m_nPattern = m_anime->GetPatternIndex(RankingPart::List, first + isSelected);
    }

private:
    const int m_nBoard;
};

} // namespace

// Goes down one level. Deeper parts are reached because CRankingList::Refresh calls this again for
// its own children.
void RefreshChildren(const CObject& parent)
{
    for (const CObjectPointer& child : parent.GetChildren())
        if (child)
            child->Refresh();
}

CRankingButton::CRankingButton(CObject& menu, int kind, int action) : CButton(kind), m_menu(&menu), m_nAction(action)
{
    m_nPriority = DrawPriority::MenuBar + 1;
    // Taken over once, so the menu must have loaded its sprite before it makes its buttons.
    m_anime = menu.m_anime;
}

void CRankingButton::Place(Point at, int width, int height)
{
    SetPos(at.x, at.y);
    m_nWidth = width;
    m_nHeight = height;
}

void CRankingButton::Draw(CSurface& target, int x, int y)
{
    x += m_nX;
    y += m_nY + m_nPictureY;
    // The pattern's bound is subtracted so that its visible part begins at the button's position.
    // With a left margin of 5, a button at 100 is drawn from 95.
    const Rect bound = m_anime->Pattern(m_nPattern).m_rcBound;
    m_anime->Draw(target, m_nPattern, float(x - bound.left), float(y - bound.top));
    DrawGlow(target, {x, y, x + m_nWidth, y + m_nHeight}, 32);
}

void CRankingButton::Execute()
{
    if (!m_bEnabled || !m_menu)
        return;
    // Passes itself along, so that the menu can give it the focus back after a question.
    m_menu->OnNotify(m_nAction, this);
}

CRankingListItem::CRankingListItem(CObject& menu, int index)
    : CRankingButton(menu, index == kOwn ? ButtonKind::Ranking : ButtonKind::RankingRow,
                     index == kOwn ? RankingAction::OwnRow : RankingAction::FirstRow + index),
      m_nIndex(index)
{
    const Rect view = GetView();
    if (index == kOwn)
        Place({view.left, kOwnRowY}, kRowWidth, kRowHeight + 16); // its plate has a margin
    else
        Place({view.left, view.top + kRowHeight * index}, kRowWidth, kRowHeight);
}

// The own row lies below the view and must not be cut off by it. Draw takes the empty rectangle to
// mean that there is nothing to test against.
Rect CRankingListItem::GetClipRect() const
{
    return m_nIndex == kOwn ? Rect{} : GetView();
}

void CRankingListItem::Refresh()
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    const int stage = GetCurrentCheckerStage();
    if (m_nIndex == kOwn)
    {
        const int rank = records.GetOwnRank(stage);
        // The rank is tested before GetPlate sees it. An unranked player gets an empty place, but
        // still his name and points.
        m_nPattern =
            m_anime->GetPatternIndex(RankingPart::List, rank < 0 ? kUnrankedPlate : kOwnPlate + GetPlate(rank));
        SetTexts({{GetPlace(rank), {0, 8, 50, 38}, BoxAlign::Right},
                  {CBattleCommon::g_battleStatus.rankingUserName, {95, 8, 375, 38}, BoxAlign::Left},
                  {std::to_string(records.GetOwnEntry(stage).GetTotalPoint()), {385, 8, 525, 38}, BoxAlign::Right}});
        return;
    }
    const CHECKERENTRY& entry = records.GetListEntry(stage, m_nIndex);
    m_nPattern = m_anime->GetPatternIndex(RankingPart::Row, GetPlate(m_nIndex));
    SetTexts({{GetPlace(m_nIndex), {0, 1, 48, 31}, BoxAlign::Right},
              {entry.name, {90, 1, 370, 31}, BoxAlign::Left},
              {std::to_string(entry.GetTotalPoint()), {380, 1, 520, 31}, BoxAlign::Right}});
}

// Scrolling refreshes too, and changes no text.
void CRankingListItem::SetTexts(std::vector<Text> texts)
{
    // Comparing the texts is enough, because a row passes the same boxes and alignments each time.
    // Equal texts keep their finished pictures; one difference replaces all three.
    if (!std::ranges::equal(texts, m_texts, {}, &Text::text, &Text::text))
        m_texts = std::move(texts);
}

void CRankingListItem::Draw(CSurface& target, int x, int y)
{
    const int top = m_nY + m_nPictureY;
    // Rows outside the view stop here, before labels are made for them. Unscrolled, row 13 begins
    // at 500 and is drawn, while row 14 begins at 530, the lower edge, and is not.
    if (const Rect view = GetClipRect(); !view.IsEmpty() && (top + m_nHeight <= view.top || top >= view.bottom))
        return;
    CRankingButton::Draw(target, x, y);
    for (auto& [text, box, align, picture] : m_texts)
    {
        // A text that yields no picture is passed over and tried again at the next drawing.
        if (!picture && !(picture = MakeLabel(text, SystemFont::System18, 0xFFFFFF)))
            continue;
        const int left = align == BoxAlign::Right ? box.right - picture->GetWidth() : box.left;
        picture->DrawAll(target, float(x + m_nX + left),
                         float(y + top + box.top + (box.Height() - picture->GetHeight()) / 2));
    }
}

CRankingList::CRankingList(CObject& menu) : m_titles(LoadSpriteOrEmpty("CheckerStageTitle.spm"))
{
    m_nPriority = DrawPriority::MenuText;
    m_anime = menu.m_anime;
    const Rect view = GetView();
    m_nX = view.left;
    // Whatever scroll bar is still up gives way before the list makes its own.
    if (g_scrollBar)
        g_scrollBar->Close();
    // The bar works in pixels: it shows the height of the view out of the height of all rows
    // together.
    m_scrollBar.Set(MakeChild<CScrollBar>(*this, g_nBaseScreenWidth - 30, view.top, view.Height(), 0, view.Height(),
                                          kRows * kRowHeight));
    if (m_scrollBar)
    {
        m_scrollBar->m_nPriority = m_nPriority + 1;
        for (const CObjectPointer& arrow : m_scrollBar->GetChildren())
            arrow->m_nPriority = m_nPriority + 1;
    }
    for (int row = 0; row < kRows; ++row) // the keys begin at the first
        m_rows.emplace_back(MakeChild<CRankingListItem>(*this, menu, row));
    for (const int board : {CheckerBoard::Version, CheckerBoard::Overall})
        MakeChild<CRankingListFilter>(*this, menu, board);
}

void CRankingList::ScrollTo(int row)
{
    // The own rank may be below 0 or beyond the list, and ShowEntry passes it on untested.
    if (row < 0 || row >= kRows || !m_scrollBar)
        return;
    m_scrollBar->SetPosition(row * kRowHeight);
    // Reads the position back from the bar and moves the rows to it.
    Refresh();
}

void CRankingList::Refresh()
{
    // The offset is negative, as the rows move up when the bar goes down. At position 60 the third
    // row stands where the first was.
    for (const CObjectPointer& row : m_rows)
        if (row && m_scrollBar)
            row->m_nPictureY = -m_scrollBar->GetPosition();
    RefreshChildren(*this);
}

void CRankingList::Draw(CSurface& target, int x, int y)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(RankingPart::List, kListFrame), float(x + m_nX), float(y));
    const int title = GetStageTitlePattern(*m_titles, GetCurrentCheckerStage());
    // Centred over kTitleWidth, which is less than the width of a row. A title 334 wide begins 100
    // from the left edge of the list.
    const int left = m_nX + (kTitleWidth - m_titles->Pattern(title).m_nWidth) / 2;
    m_titles->Draw(target, title, float(x + left), float(y + 25));
}
