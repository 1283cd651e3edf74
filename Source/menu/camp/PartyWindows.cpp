/*
 * Lays out the two windows at the right of the party menu entirely in their constructors. Each
 * first works out its height from the number of rows, because the base class needs it, and then
 * places frames, texts and gauges at fixed offsets within the window. The data come from the
 * global battle status, apart from the objectives, which the caller passes in. Nothing here
 * updates the rows later, so a changed party needs a new window.
 */
#include "menu/camp/PartyWindows.h"

#include "engine/platform/file/MapData.h"
#include "menu/common/ItemText.h"
#include "menu/common/StatusWindows.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kWidth = CHeroineWindow::kWidth;
constexpr int kObjectiveHeight = 52;
constexpr int kMemberHeight = 25;

constexpr const char* kChapterTitles[] = {
    "島と無能力王(オレ)と最強の恋人",
    "チーム再始動！　暗躍せし使徒！",
    "真実の敵と嘘と偽りと",
    "侵蝕の世界、君との未来",
    "不安と相棒(オレ)と心揺れる恋人",
    "過去と怪我(オレ)と失意の恋人",
    "未来と伴侶(オレ)と照れ屋の恋人",
    "深き迷霧の惑い時",
    "空に昇る風の詩",
    "絆が紡ぐ気高き明日",
    "快刀乙女と小さな迷い",
    "揺るがぬ決意と開眼乙女",
    "鋼の意志の進む道",
    "歪なる時の風花",
    "満たせぬ氷の鎮魂歌",
    "合わせ鏡の雪の花",
    "計画執行－the selection of the world－",
    "再編計画－the return of the world－",
    "復興計画－the revival of the world－",
    "Last Kindlewave",
    "進化のその先へ",
    "君と手を取る先の世界",
};

// An empty list still counts as one row, which leaves an empty frame: 0 objectives give 52, 3 give
// 156.
int GetObjectivesHeight(const std::vector<std::string>& objectives)
{
    return kObjectiveHeight * std::max(static_cast<int>(objectives.size()), 1);
}

int CountMembers()
{
    int count = 0;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        count += g_battleStatus.IsMember(heroine);
    return count;
}

} // namespace

std::string GetChapterTitle(int chapter)
{
    // The table covers chapters 0 to 21. A negative or higher number takes the story's own name
    // for the event.
    if (chapter >= 0 && chapter < std::ssize(kChapterTitles))
        return kChapterTitles[chapter];
    return g_stateMap.GetString(key::EventName);
}

CGameInfoWindow::CGameInfoWindow(const std::vector<std::string>& objectives, int x, int y)
    : CAnimeWindow(x, y, kWidth, GetObjectivesHeight(objectives) + 55)
{
    // The 55 in the window's height are 40 above the rows and 15 below them. With two objectives
    // the rows take 104 and the window 159.
    const int height = GetObjectivesHeight(objectives);
    DrawInnerFrame(8, 8, m_nWidth - 16, m_nHeight - 16);
    DrawBarParts(FrameStyle::Label, 15, 15, 602);
    AddText(SystemFont::System16, GetChapterTitle(g_battleStatus.chapter), 20, 39, TextAlign::Left, TextAlign::Bottom);
    DrawFrame(FrameStyle::Label, 15, 40, 132, height);
    AddText(SystemFont::System14, "目的", 142, height / 2 + 38, TextAlign::Right, TextAlign::Center);
    for (int top = 0; top < height; top += kObjectiveHeight)
        DrawFrame(FrameStyle::Value, 145, 40 + top, 472, kObjectiveHeight);
    // The texts are centred on their frames: row 0 spans 40 to 92, so its middle is 66, and each
    // further row lies 52 lower.
    for (int i = 0; i < std::ssize(objectives); ++i)
        AddText(SystemFont::System16, objectives[i], 150, 66 + kObjectiveHeight * i, TextAlign::Left,
                TextAlign::Center);
}

// The count uses the same membership test as the loop below, so height and rows agree. Four
// members give 132: rows at 15, 40, 65 and 90, the last one ending at 115.
CPartyWindow::CPartyWindow(int x, int y) : CAnimeWindow(x, y, kWidth, 32 + kMemberHeight * CountMembers())
{
    DrawInnerFrame(8, 8, m_nWidth - 16, m_nHeight - 16);
    int top = 15;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        if (!g_battleStatus.IsMember(heroine))
            continue;
        AddMember(heroine, top);
        top += kMemberHeight;
    }
}

void CPartyWindow::AddMember(int heroine, int top)
{
    const HeroineStatus& status = g_battleStatus.heroines[heroine];
    // Texts stand on this line by their bottom edge. The HP label ends 8 higher, so that it and
    // the EXP label fit above each other in one row.
    const int line = top + 23;
    DrawBarParts(FrameStyle::Label, 15, top, 92);
    DrawBarParts(FrameStyle::Value, 105, top, 67);
    DrawBarParts(FrameStyle::Value, 170, top, 447);

    const bool isRenamed = g_gameMode == GameMode::Diravi && heroine == 0;
    const auto write = [&](int font, const std::string& text, int x, int y, int align) {
        AddText(font, text, x, y, align, TextAlign::Bottom);
    };
    write(SystemFont::System16, isRenamed ? kDiraviHeroineName : GetHeroineName(heroine), 65, line, TextAlign::Center);
    write(SystemFont::Ascii12, "Lv.", 120, line, TextAlign::Left);
    write(SystemFont::Ascii20, std::to_string(status.level), 138, line, TextAlign::Left);
    write(SystemFont::Ascii10, "HP", 185, line - 8, TextAlign::Center);
    write(SystemFont::Ascii07, "EXP", 185, line, TextAlign::Center);

    // Both gauges share the value bar of a row 25 high: hit points from 4 to 14, experience from
    // 17 to 21.
    AddHpGauges(*this, status, {198, top + 4, 612, top + 14});
    AddExperienceGauge(*this, status, {198, top + 17, 612, top + 21});
}
