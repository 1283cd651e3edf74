/*
 * Draws the panel that describes one stage. ShowStage looks the stage up in the tables and
 * prepares what is costly, the text labels and enemy icons. Draw then puts these on the window and
 * reads the records afresh, so new points and counts show without another ShowStage. Positions are
 * relative to the window's corner, and DrawAt adds that corner to them.
 */
#include "challenge/checker/CheckerStageDetail.h"

#include "base/Format.h"
#include "challenge/checker/CheckerRecords.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/DataTables.h"
#include "ui/LoadSprite.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

namespace
{

// Frame of the title animation that stands in for the name of a closed stage.
constexpr int kClosedTitle = 10;
constexpr int kMaxLines = 3;
constexpr int kTextFont = SystemFont::System16;
constexpr std::uint32_t kWhite = 0xFFFFFF;

// Frames beside the pictures and digits of their animations.
constexpr int kTypeFrame = 7;
constexpr int kThousands = 10;
constexpr int kPointLabel = 11;
constexpr int kCountLabel = 10;

void DrawAt(CAnime& sprite, CSurface& target, int pattern, Point origin, Point at)
{
    sprite.Draw(target, pattern, float(origin.x + at.x), float(origin.y + at.y));
}

// Places the pattern so that the centre of its bounds, not its own origin, falls on `middle`.
// Bounds from 10 to 30 and a middle of 100 give x = 80, so the picture covers 90 to 110.
void DrawCentered(CAnime& sprite, CSurface& target, int pattern, Point origin, Point middle)
{
    const Rect bound = sprite.Pattern(pattern).m_rcBound;
    DrawAt(sprite, target, pattern, origin,
           {middle.x - (bound.left + bound.right) / 2, middle.y - (bound.top + bound.bottom) / 2});
}

// The callers turn the characters into frame numbers by subtracting '0'. A minus sign would not
// fit that, hence the floor of 0.
std::string GetDigits(int value)
{
    return std::to_string(std::max(value, 0));
}

} // namespace

int GetStageTitlePattern(const CAnime& titles, int stage)
{
    return titles.GetPatternIndex(0, IsCheckerStageOpen(stage) ? stage : kClosedTitle);
}

// The sheet of parts is shared with the caller, while the titles are loaded here.
CCheckerStageSelectDetailWindow::CCheckerStageSelectDetailWindow(std::shared_ptr<CAnime> parts)
    : m_titles(LoadSpriteOrEmpty("CheckerStageTitle.spm"))
{
    m_nPriority = DrawPriority::Window;
    m_anime = std::move(parts);
    SetPos(80, 40);
    m_nWidth = 530;
    m_nHeight = 480;
}

void CCheckerStageSelectDetailWindow::ShowStage(int stage)
{
    m_nStage = stage;
    // Both lists are emptied before the lookup, so a stage without a row leaves nothing of the
    // previous one behind.
    m_lines.clear();
    m_enemies.clear();
    if (const CheckerStageRow* row = g_gameTables.checkerStages.Find(stage))
    {
        ListDescription(*row);
        ListEnemies(*row);
    }
}

void CCheckerStageSelectDetailWindow::ListDescription(const CheckerStageRow& row)
{
    // The loop has no step of its own: TakeTextLine shortens `rest` by the line it returns. Text
    // beyond the third line is dropped.
    for (std::string_view rest = row.description; !rest.empty() && std::ssize(m_lines) < kMaxLines;)
        m_lines.push_back(MakeLabel(TakeTextLine(rest), kTextFont, kWhite));
}

void CCheckerStageSelectDetailWindow::ListEnemies(const CheckerStageRow& row)
{
    for (const auto& [kind, count] : row.enemies)
    {
        const EnemyUnitInfoRow* const enemy = g_gameTables.enemies.Find(kind);
        // An unknown kind, a count of 0 or less and a kind without a group all end up as null
        // here, and the entry is skipped without leaving a gap.
        const CMekaGroup* const group = enemy && count > 0 ? FindMekaGroup(enemy->unitGroup) : nullptr;
        if (!group)
            continue;
        const std::shared_ptr<CAnime> icon = LoadSpriteOrEmpty("ICON_" + group->fileName + ".spm");
        // A variant that the icon sheet lacks falls back to pattern 0. The label is made from two
        // upwards, so a count of 3 reads "x3" and a single enemy has none.
        m_enemies.push_back({icon, icon->HasPattern(enemy->variant) ? enemy->variant : 0,
                             count > 1 ? MakeLabel(Format("x%d", count), SystemFont::Ascii16B, kWhite) : nullptr});
    }
}

void CCheckerStageSelectDetailWindow::Draw(CSurface& target, int x, int y)
{
    const Point origin{x + m_nX, y + m_nY};
    DrawAt(*m_anime, target, m_anime->GetPatternIndex(CheckerPart::Window, 0), origin, {0, 0});
    DrawAt(*m_titles, target, GetStageTitlePattern(*m_titles, m_nStage), origin, {32, 32});
    const CheckerStageRow* const row = g_gameTables.checkerStages.Find(m_nStage);
    if (!row || !IsCheckerStageOpen(m_nStage))
        return;

    DrawType(target, origin, row->typePicture);
    int top = 111;
    for (const std::shared_ptr<CSurface>& line : m_lines)
    {
        if (line)
            line->DrawAll(target, float(origin.x + 127), float(origin.y + top));
        // Outside the test above, so that a line without a label still takes up its height.
        top += GetLabelHeight(kTextFont) + 3;
    }
    DrawEnemies(target, origin);
    DrawBestRun(target, origin);
    DrawCounts(target, origin);
}

void CCheckerStageSelectDetailWindow::DrawType(CSurface& target, Point origin, int type)
{
    constexpr Point kPlace{430, 30};
    const int picture = m_anime->GetPatternIndex(CheckerPart::TypePicture, type);
    // The area the picture covers, in window coordinates. Its middle is where the surrounding
    // frame is centred, whatever the size of the picture.
    const Rect area = m_anime->GetDestRect(picture, kPlace.x, kPlace.y);
    DrawAt(*m_anime, target, picture, origin, kPlace);
    if (picture >= 0)
        DrawCentered(*m_anime, target, m_anime->GetPatternIndex(CheckerPart::TypePicture, kTypeFrame), origin,
                     {(area.left + area.right) / 2, (area.top + area.bottom) / 2});
}

// Sets the icons side by side from the left without a gap, all centred on one height. `left` moves
// on by the width of an icon before its count is drawn, so it then marks that icon's right edge.
void CCheckerStageSelectDetailWindow::DrawEnemies(CSurface& target, Point origin)
{
    constexpr int kMiddleY = 277;
    int left = 128;
    for (const Enemy& enemy : m_enemies)
    {
        const Rect bound = enemy.icon->Pattern(enemy.pattern).m_rcBound;
        DrawCentered(*enemy.icon, target, enemy.pattern, origin, {left + bound.Width() / 2, kMiddleY});
        left += bound.Width();
        // The count ends at the right edge of its icon, and its middle lies on the lower edge.
        // Drawn after the icon, it stays on top of it.
        if (enemy.count)
            enemy.count->DrawAll(target, float(origin.x + left - enemy.count->GetWidth()),
                                 float(origin.y + kMiddleY + (bound.Height() - enemy.count->GetHeight()) / 2));
    }
}

void CCheckerStageSelectDetailWindow::DrawBestRun(CSurface& target, Point origin)
{
    constexpr int kY = 408;
    constexpr int kDigitWidth = 16;
    constexpr int kSeparatorWidth = 8;
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    // The grade serves directly as the pattern number, 1 to 7; 0 means that there is no grade to
    // show.
    if (const int grade = records.GetBestRankGrade(m_nStage); grade != 0)
        DrawCentered(*m_anime, target, grade, origin, {256, 320});

    const auto put = [&](int frame, int left) {
        DrawAt(*m_anime, target, m_anime->GetPatternIndex(CheckerPart::PointDigits, frame), origin, {left, kY});
    };
    put(kPointLabel, 470);
    const std::string digits = GetDigits(records.GetBestTotalPoint(m_nStage));
    // The digits are set from the right, so the number stays flush with the label however long it
    // grows. `left` starts one digit too far, since it is lowered before each use. For 1234 the 4
    // stands at 442, the 3 at 426, the 2 at 410, the separator at 402 and the 1 at 386.
    int left = 442 + kDigitWidth;
    for (std::size_t place = 0; place < digits.size(); ++place)
    {
        // Testing `place > 0` keeps a separator from following the last digit, and because it
        // comes before a digit, none leads the number either: 123 has no separator.
        if (place > 0 && place % 3 == 0)
            put(kThousands, left -= kSeparatorWidth);
        put(digits[digits.size() - 1 - place] - '0', left -= kDigitWidth);
    }
}

// Clears before the label, plays behind it.
void CCheckerStageSelectDetailWindow::DrawCounts(CSurface& target, Point origin)
{
    constexpr Point kPlace{380, 449};
    constexpr int kGap = 3;
    const auto pattern = [&](int frame) { return m_anime->GetPatternIndex(CheckerPart::CountDigits, frame); };
    // The width of the 0 is the pitch for all digits, which lets the start of the clears be
    // computed from their number alone.
    const int digitWidth = m_anime->Pattern(pattern(0)).m_rcBound.Width();
    const auto put = [&](const std::string& digits, int left) {
        // std::exchange yields the old position for this digit and leaves the next one in `left`.
        for (const char digit : digits)
            DrawAt(*m_anime, target, pattern(digit - '0'), origin, {std::exchange(left, left + digitWidth), kPlace.y});
    };
    const Rect label = m_anime->GetDestRect(pattern(kCountLabel), kPlace.x, kPlace.y);
    DrawAt(*m_anime, target, pattern(kCountLabel), origin, kPlace);
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    const std::string clears = GetDigits(records.GetClearCount(m_nStage));
    // Starts far enough to the left that the last digit ends at the gap: two digits of width 12
    // begin 27 before the label.
    put(clears, label.left - kGap - digitWidth * static_cast<int>(clears.size()));
    put(GetDigits(records.GetPlayCount(m_nStage)), label.right + kGap);
}
