/*
 * Holds what stands around the floor list: plates that slide and fade in, and windows with totals,
 * defeated units and rankings. The plates run on their own counters and release themselves once a
 * closing fade is over. The windows write their texts when they are built or given a record, and
 * DrawOver lays rules, icons and the highlight over them in each frame while they are open. The
 * info window also empties g_battleStatus.battleUnits, so it has to be made after the kills were
 * counted.
 */
#include "challenge/floors/SelectStageParts.h"

#include "base/FloatRect.h"
#include "base/Format.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/InputState.h"
#include "ui/LoadSprite.h"
#include "ui/SystemSounds.h"

#include <algorithm>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kSlideFrames = 16;
constexpr int kSlideDistance = 80;
constexpr int kFadeFrames = 12;

constexpr int kBannerDigitsX = 280;
constexpr int kBannerDigitPitch = 24;
constexpr int kChoicePitch = 260;

constexpr Point kWideWindow{552, 207};
constexpr Point kTotalsWindow{352, 192};
constexpr int kMargin = 20;
constexpr int kTitleLine = 26; // texts are centred on their lines
constexpr int kRuleBelowTitle = 41;

constexpr std::uint32_t kValueColor = 0xFFF6E0;
constexpr std::uint32_t kLabelColor = 0xA8C0E0;
constexpr std::uint32_t kYellow = 0xFFFF00;
constexpr std::uint32_t kRuleColor = 0xC89850;
constexpr std::uint32_t kBlinkColor = 0xFFD678;

// The table of a ranking window; its header is row -1.
constexpr int kFirstRowLine = 81;
constexpr int kRowPitch = 25;
constexpr int kRankCenter = 44;
constexpr int kValueRight = 250;
constexpr int kKillsRight = 330;
constexpr int kDateCenter = 444;

constexpr int kIconPitch = 50;

void FillArea(CSurface& target, const Rect& area, std::uint32_t color, int alpha)
{
    target.FillRect(ToFloat(area), color, DrawMode::Alpha, alpha);
}

void DrawRule(CSurface& target, Point corner, int width)
{
    const int top = corner.y + kRuleBelowTitle;
    FillArea(target, {corner.x + kMargin, top, corner.x + width - kMargin, top + 1}, kRuleColor, 160);
}

std::string FormatDate(const FloorRecordDate& date)
{
    return Format("%04d/%02d/%02d %02d:%02d:%02d", date.year, date.month, date.day, date.hour, date.minute,
                  date.second);
}

const char* GetValueName(CISelectStageWindow::Table table)
{
    return table == CISelectStageWindow::Table::Money ? "獲得エニグマタイト数" : "クリアタイム";
}

int GetChoiceAnime(CISelectStageSelect::Choice choice)
{
    return choice == CISelectStageSelect::GoOn ? SelectStageSprite::GoOn : SelectStageSprite::Suspend;
}

} // namespace

// Frame n of the animation is the digit n, and `at` is the place of the first digit. A pitch of
// {32, 3} sets the digits of 137 at 0, 32 and 64 to the right and 0, 3 and 6 down.
void DrawFloorNumber(CAnime& sprite, CSurface& target, int anime, int floor, Point at, Point pitch, int alpha)
{
    for (const char digit : std::to_string(floor))
    {
        sprite.Draw(target, sprite.GetPatternIndex(anime, digit - '0'), float(at.x), float(at.y), DrawMode::Alpha,
                    alpha);
        at = {at.x + pitch.x, at.y + pitch.y};
    }
}

// Banner and choice

CISelectStagePlate::CISelectStagePlate(int x, int y)
{
    m_nPriority = DrawPriority::MenuText;
    m_nX = x;
    m_nY = y;
    m_anime = LoadSpriteOrEmpty(SelectStageSprite::kFile);
    m_slide.Start(CounterMode::Decelerate, kSlideFrames, -kSlideDistance, 0);
    m_counter.Start(CounterMode::Linear, kFadeFrames, 0, 256);
}

void CISelectStagePlate::Update()
{
    m_slide.Increment();
    m_counter.Increment();
    // The fade in brings the counter to its end too, so m_bClosing has to be asked.
    if (m_bClosing && m_counter.IsAtEnd())
        Release();
}

void CISelectStagePlate::Close()
{
    // Only the first call starts the fade; a later one would hold up the release.
    if (!std::exchange(m_bClosing, true))
        m_counter.StartTo(CounterMode::Linear, kFadeFrames, 0);
}

void CISelectStagePlate::DrawFrame(CSurface& target, int anime, int frame, Point at)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), float(at.x), float(at.y), DrawMode::Alpha,
                  m_counter.GetValue());
}

void CISelectStageFloorInfo::Draw(CSurface& target, int x, int y)
{
    const Point origin = GetOrigin(x, y);
    DrawFrame(target, SelectStageSprite::Banner, 0, origin);
    if (HasAppeared())
        DrawFloorNumber(*m_anime, target, SelectStageSprite::BannerDigits, m_nFloor,
                        {origin.x + kBannerDigitsX, origin.y}, {kBannerDigitPitch, 0}, m_counter.GetValue());
}

void CISelectStageSelect::FollowInput()
{
    const Choice former = m_choice;
    // A key goes before the pointer, so a pointer resting on one plate does not undo the move in
    // the same frame. Outside both plates the choice stays as it is.
    if (g_inputState.IsTriggered(InputBit::Left | InputBit::Right))
        m_choice = m_choice == GoOn ? Suspend : GoOn;
    else if (g_inputState.mouseActive || g_inputState.LeftClick())
        for (const Choice choice : {GoOn, Suspend})
            if (m_anime->IsInside(m_anime->GetPatternIndex(GetChoiceAnime(choice), 0), g_inputState.mouseX,
                                  g_inputState.mouseY, m_nX + choice * kChoicePitch, m_nY))
                m_choice = choice;
    if (m_choice != former)
        PlaySystemSe(SystemSe::Cursor);
}

void CISelectStageSelect::Draw(CSurface& target, int x, int y)
{
    const Point origin = GetOrigin(x, y);
    // The chosen one has frame 1, the other frame 0. The places have to match those that
    // FollowInput tests.
    for (const Choice choice : {GoOn, Suspend})
        DrawFrame(target, GetChoiceAnime(choice), choice == m_choice, {origin.x + choice * kChoicePitch, origin.y});
}

// Windows

CISelectStagePanel::CISelectStagePanel(int x, int y, int width, int height) : CAnimeWindow(x, y, width, height)
{
    m_look = WindowPart::Panel;
}

void CISelectStagePanel::Draw(CSurface& target, int x, int y)
{
    if (!m_bEnabled)
        return;
    CAnimeWindow::Draw(target, x, y);
    if (IsOpen())
        DrawOver(target, {x + GetX(), y + GetY()});
}

CISelectStageInfoWindow::CISelectStageInfoWindow(int x, int y, const DUNGEONTOTALS& totals)
    : CISelectStagePanel(x, y, kTotalsWindow.x, kTotalsWindow.y)
{
    // Without a start the average is 0 instead of a division by zero. Otherwise it is cut to a
    // whole number: 1000 over 3 starts gives 333.
    const auto average = [&](std::int64_t sum) { return totals.starts > 0 ? sum / totals.starts : 0; };
    const std::pair<const char*, std::int64_t> lines[] = {
        {"最高到達階", totals.bestFloor},
        {"平均獲得エニグマタイト数", average(totals.GetMoney())},
        {"最大獲得エニグマタイト数", totals.mostMoney},
        {"平均獲得武器数", average(totals.weapons)},
        {"最大獲得武器数", totals.mostWeapons},
        {"平均獲得技数", average(totals.commands)},
        {"最大獲得技数", totals.mostCommands},
        {"平均獲得衣装数", average(totals.costumes)},
        {"最大獲得衣装数", totals.mostCostumes},
    };
    constexpr int kPitch = 18;
    int line = 23;
    for (const auto& [label, value] : lines)
    {
        AddText(SystemFont::System14, label, kMargin, line, TextAlign::Left, TextAlign::Center, kLabelColor);
        AddText(SystemFont::System14, std::to_string(value), m_nWidth - kMargin, line, TextAlign::Right,
                TextAlign::Center, kValueColor);
        line += kPitch;
    }
    // Units left in the list would count as kills when RecordFloor next takes its size.
    g_battleStatus.battleUnits.clear();
}

// The exchange moves the units into the window and leaves the shared list empty for the next
// floor. RecordFloor has taken their number by then.
CISelectStageInfoWindow::CISelectStageInfoWindow(int x, int y)
    : CISelectStagePanel(x, y, kWideWindow.x, kWideWindow.y), m_defeated(std::exchange(g_battleStatus.battleUnits, {}))
{
    AddText(SystemFont::System16B, "撃破数", kMargin, kTitleLine, TextAlign::Left, TextAlign::Center, kValueColor);
    AddText(SystemFont::System20, std::to_string(m_defeated.size()), m_nWidth - kMargin, kTitleLine, TextAlign::Right,
            TextAlign::Center, kYellow);
    for (const DefeatedUnit& unit : m_defeated)
        m_icons.Add(unit.unit);
}

// When they are many the rows move closer together.
void CISelectStageInfoWindow::DrawOver(CSurface& target, Point corner)
{
    // The totals window has the other width and no defeated units, so nothing is drawn over it
    // here.
    if (m_nWidth == kWideWindow.x)
        DrawRule(target, corner, m_nWidth);
    // In the wide window (552 - 40) / 50 makes 10 icons to a row.
    const int iconsOfRow = (m_nWidth - 2 * kMargin) / kIconPitch;
    // Counted from 0: 25 units give 24 / 10 = 2, and an empty list gives -1 / 10 = 0.
    const int lastRow = (static_cast<int>(m_defeated.size()) - 1) / iconsOfRow;
    // The distance from the first row to the last, at most 207 - 41 - 50 - 20 = 96. With 12 units
    // it is 50; with 25 it is 96 and the rows stand 48 apart, with 45 only 24.
    const int room = std::min(lastRow * kIconPitch, m_nHeight - kRuleBelowTitle - kIconPitch - kMargin);
    const Point first{corner.x + kMargin + kIconPitch / 2, corner.y + kRuleBelowTitle + kIconPitch / 2 + 4};
    // The row is multiplied by the room before the division, so little is lost by rounding. The
    // max keeps a single row from dividing by zero.
    for (int i = 0; i < std::ssize(m_defeated); ++i)
        m_icons.DrawCentered(
            target, m_defeated[i].unit, m_defeated[i].iconPattern,
            {first.x + i % iconsOfRow * kIconPitch, first.y + i / iconsOfRow * room / std::max(lastRow, 1)});
}

CISelectStageWindow::CISelectStageWindow(int x, int y, Table table, std::optional<FloorResult> result, int place)
    : CISelectStagePanel(x, y, kWideWindow.x, kWideWindow.y), m_table(table), m_result(result), m_nPlace(place)
{
    // These are alphas. The highlight lies over the text of its row, so it stays well below 256.
    m_blink.Start(CounterMode::Cycle, 60, 16, 96);
}

void CISelectStageWindow::WriteTitle()
{
    AddText(SystemFont::System16B, GetValueName(m_table), kMargin, kTitleLine, TextAlign::Left, TextAlign::Center,
            kValueColor);
    // Before a run there is no result, and the name stands alone.
    if (!m_result)
        return;
    // 60 frames count as a second: 5430 frames are 90 seconds, written as 1:30. The minutes go on
    // past 59.
    const int seconds = m_result->frames / 60;
    AddText(SystemFont::System20,
            m_table == Table::Money ? std::to_string(m_result->money) : Format("%d:%02d", seconds / 60, seconds % 60),
            m_nWidth - kMargin, kTitleLine, TextAlign::Right, TextAlign::Center, kYellow);
}

void CISelectStageWindow::WriteRow(int row, const std::string& rank, const std::string& value, const std::string& kills,
                                   const std::string& date, std::uint32_t color)
{
    const int font = row < 0 ? SystemFont::System14 : SystemFont::System16;
    // Row -1 comes to 81 - 25 = 56, one line above the first place.
    const int line = kFirstRowLine + row * kRowPitch;
    AddText(font, rank, kRankCenter, line, TextAlign::Center, TextAlign::Center, kLabelColor);
    AddText(font, value, kValueRight, line, TextAlign::Right, TextAlign::Center, color);
    AddText(font, kills, kKillsRight, line, TextAlign::Right, TextAlign::Center, color);
    AddText(font, date, kDateCenter, line, TextAlign::Center, TextAlign::Center, color);
}

void CISelectStageWindow::ShowRecord(const FLOORRECORD& record)
{
    // This runs again for each newly selected floor, so the old texts have to go before the new
    // ones are added.
    ClearContents();
    WriteTitle();
    WriteRow(-1, "順位", GetValueName(m_table), "撃破数", "日付", kLabelColor);
    for (int place = 0; place < FLOORRECORD::kPlaces; ++place)
    {
        // Generic, because the two tables have different entry types that both have a date and
        // kills. An entry that is not in use shows its rank alone.
        const auto write = [&](const auto& entry, const std::string& value) {
            const std::string rank = std::to_string(place + 1);
            if (entry.date.IsSet())
                WriteRow(place, rank, value, std::to_string(entry.kills), FormatDate(entry.date), kValueColor);
            else
                WriteRow(place, rank, {}, {}, {}, kValueColor);
        };
        if (const FLOORRECORD::TimeEntry& time = record.byTime[place]; m_table == Table::Time)
            write(time, Format("%02d:%02d", time.minutes, time.seconds));
        else
            write(record.byMoney[place], std::to_string(record.byMoney[place].money));
    }
}

void CISelectStageWindow::Update()
{
    m_blink.Increment();
    CAnimeWindow::Update();
}

void CISelectStageWindow::DrawOver(CSurface& target, Point corner)
{
    DrawRule(target, corner, m_nWidth);
    // The value -1 would otherwise light up the header row.
    if (m_nPlace == FLOORRECORD::kNotPlaced)
        return;
    // Starts half a row above the line, since the texts are centred on it: for place 2 from 81 +
    // 50 - 12 = 119 to 144.
    const int top = corner.y + kFirstRowLine + m_nPlace * kRowPitch - kRowPitch / 2;
    FillArea(target, {corner.x + kMargin, top, corner.x + m_nWidth - kMargin, top + kRowPitch}, kBlinkColor,
             m_blink.GetValue());
}
