/*
 * Windows that show a heroine's values out of the shared battle status, in cells with text and
 * gauges. Their constructors call Refresh, so each is filled as soon as it exists. Refresh mostly
 * throws everything away through StartAnew and builds it again from the present values.
 * CStatusWindow differs: it builds its cells and gauges once in the constructor, and its Refresh
 * only sets new values in the gauges it has kept.
 */
#include "menu/common/StatusWindows.h"

#include "base/Format.h"
#include "menu/common/ItemText.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GameData.h"
#include "ui/widgets/MenuGauge.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kMargin = 8; // around the inner frame
constexpr int kRowHeight = 25;
constexpr int kLabelX = 15;
constexpr int kLabelWidth = 132;
constexpr int kLabelTextRight = 142;
constexpr int kValueX = 145;
constexpr int kValueWidth = 472;
constexpr int kValueTextX = 150;
constexpr int kGaugeX = 148;
constexpr int kGaugeWidth = 466;

constexpr int kMostHp = 8000;
constexpr int kMostStat = 100;
constexpr int kMostBoosts = 10;

// Looks of a gauge's values.
namespace GaugeStyle
{
enum : int
{
    Grey = 1,
    Blue = 3,
    Green = 4,
    Rose = 6,
    Orange = 7,
};
}

// Of "CharStatusDetail.dat".
constexpr int kDetailRowsOfHeroine = 6;
constexpr int kDiraviDetailRow = 42;

// Null when the window gives no gauge. The window owns the gauge, so the pointer serves only for
// further settings and must not be deleted.
CMenuGauge* AddGauge(CAnimeWindow& window, const Rect& area, int maximum, int value, int style, bool isAnimated = true)
{
    CMenuGauge* gauge = window.DrawLine(0, area.left, area.top, area.Width(), area.Height(), maximum);
    if (gauge)
    {
        gauge->SetAnimated(isAnimated);
        gauge->SetValue(value, style);
    }
    return gauge;
}

// In the value cell of a row.
Rect GetRowGauge(int y)
{
    return {kGaugeX, y + 3, kGaugeX + kGaugeWidth, y + 13};
}

} // namespace

void AddHpGauges(CAnimeWindow& window, const HeroineStatus& status, const Rect& area)
{
    // Three gauges lie in the same area with the same maximum, added from the longest value to the
    // shortest so that each leaves the end of the one before uncovered. With 60 of 100 points and
    // 20 recoverable they get 100, 80 and 60. The middle one is left out when she has no points
    // left or nothing to recover.
    const int hp = status.GetHp();
    // At least 1, so that the all-zero status of nobody does not make a maximum of zero.
    const int most = std::max(status.hp, 1);
    AddGauge(window, area, most, status.hp, GaugeStyle::Grey, hp == status.hp);
    if (hp > 0 && status.GetRecoverableHp() > 0)
        AddGauge(window, area, most, hp + status.GetRecoverableHp(), GaugeStyle::Blue, false);
    AddGauge(window, area, most, hp, GaugeStyle::Green);
}

CMenuGauge* AddExperienceGauge(CAnimeWindow& window, const HeroineStatus& status, const Rect& area)
{
    // The last level has no way to a next one to measure, so a full gauge of 100 out of 100 stands
    // in for it.
    if (status.level >= BATTLESTATUS::kMaxLevel)
        return AddGauge(window, area, 100, 100, GaugeStyle::Blue);
    // Experience is a running total, so the beginning of the level is taken off both numbers: with
    // a level from 300 to 500 and 350 points the gauge shows 50 of 200.
    return AddGauge(window, area, status.nextExperience - status.levelExperience,
                    status.experience - status.levelExperience, GaugeStyle::Blue);
}

CHeroineWindow::CHeroineWindow(int heroine, int x, int y, int width, int height)
    : CAnimeWindow(x, y, width, height), m_nCharNo(heroine)
{
}

void CHeroineWindow::SetCharNo(int heroine)
{
    m_nCharNo = heroine;
    Refresh();
}

const HeroineStatus& CHeroineWindow::GetStatus() const
{
    // Static, because a reference to it is returned. The check also keeps a number that names
    // nobody from being used as an index.
    static const HeroineStatus nobody{};
    return IsHeroine(m_nCharNo) ? g_battleStatus.heroines[m_nCharNo] : nobody;
}

void CHeroineWindow::StartAnew()
{
    // Gauges are children of the window and not part of its contents, so both have to be removed;
    // otherwise each Refresh would put new gauges on top of the old. A window that keeps pointers
    // to its gauges must not call this once they are made.
    for (const CObjectPointer& gauge : GetChildren())
        if (gauge)
            gauge->Release();
    ClearContents();
    DrawInnerFrame(kMargin, kMargin, m_nWidth - 2 * kMargin, m_nHeight - 2 * kMargin);
}

// y is the top of the cells, while both texts stand on their lower edge. Callers step y by 25 for
// rows that touch, as in 15, 40, 65.
void CHeroineWindow::AddRow(int y, const std::string& label, const std::string& value)
{
    DrawBarParts(FrameStyle::Label, kLabelX, y, kLabelWidth);
    DrawBarParts(FrameStyle::Value, kValueX, y, kValueWidth);
    AddText(SystemFont::System14, label, kLabelTextRight, y + 23, TextAlign::Right, TextAlign::Bottom);
    AddText(SystemFont::System16, value, kValueTextX, y + 24, TextAlign::Left, TextAlign::Bottom);
}

CCharInfoWindow::CCharInfoWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 107)
{
    Refresh();
}

void CCharInfoWindow::Refresh()
{
    const bool isSomebody = IsHeroine(GetCharNo());
    StartAnew();
    AddRow(15, "名前", g_gameMode == GameMode::Diravi ? kDiraviHeroineName : GetFullHeroineName(GetCharNo()));
    AddRow(40, "レベル");
    // The status of nobody would give a level of 0 here, so the cell stays empty instead.
    if (isSomebody)
        AddText(SystemFont::System16, std::to_string(GetStatus().level), kValueTextX, 63, TextAlign::Left,
                TextAlign::Bottom);
    AddRow(65, "経験値");
    AddExperienceGauge(*this, GetStatus(), GetRowGauge(65));
}

CCharDetailWindow::CCharDetailWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 132)
{
    // The texts of all heroines are read once and kept, so that a change of heroine needs no file.
    // This has to come before Refresh, which looks only into m_texts.
    DataTable<NameRow> details;
    LoadTableFile("CharStatusDetail.dat", details);
    for (int row = 0; row < details.GetCount(); ++row)
        m_texts.push_back(details.Find(row)->name);
    Refresh();
}

void CCharDetailWindow::Refresh()
{
    StartAnew();
    DrawFrame(FrameStyle::Value, 15, 15, 602, 102);
    // Each heroine has six rows, of which the first is shown: number 2 takes row 12. For -1 this
    // gives -6, and the range check below then leaves the cell empty, as it does when the table is
    // too short.
    const int row = g_gameMode == GameMode::Diravi ? kDiraviDetailRow : kDetailRowsOfHeroine * GetCharNo();
    if (row >= 0 && row < std::ssize(m_texts))
        AddText(SystemFont::System16, m_texts[row], 22, 20, TextAlign::Left, TextAlign::Top, kTextColor, 580, 20);
}

CEquipStatusWindow::CEquipStatusWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 182)
{
    Refresh();
}

void CEquipStatusWindow::Refresh()
{
    StartAnew();
    for (int position = 0; position < kEquipPositions; ++position)
        AddRow(15 + kRowHeight * position, GetEquipPositionName(position), GetEquippedItemName(GetCharNo(), position));
}

// The height of 0 is only provisional; Refresh sets the real one from the number of lines.
CSkillStatusWindow::CSkillStatusWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 0)
{
    Refresh();
}

void CSkillStatusWindow::Refresh()
{
    std::vector<std::string> lines;
    if (IsHeroine(GetCharNo()))
        for (const ItemEffect& skill : g_battleStatus.GetSkills(GetCharNo()))
            lines.push_back(BuildItemParameterText(skill));
    // Nobody and a heroine without skills both get this one line, so the window is never less than
    // one row high.
    if (lines.empty())
        lines.push_back("なし");

    const int height = kRowHeight * static_cast<int>(lines.size());
    // The height must be set before StartAnew, which measures the inner frame by it. Three lines
    // make 75 pixels of rows and a window of 107.
    SetHeight(height + 32);
    StartAnew();
    DrawFrame(FrameStyle::Label, kLabelX, 17, kLabelWidth, height);
    AddText(SystemFont::System14, "所持スキル", kLabelTextRight, height / 2 + 19, TextAlign::Right, TextAlign::Center);
    int y = 17;
    for (const std::string& line : lines)
    {
        DrawFrame(FrameStyle::Value, kValueX, y, kValueWidth, kRowHeight);
        AddText(SystemFont::System16, line, kValueTextX, y + 23, TextAlign::Left, TextAlign::Bottom);
        y += kRowHeight;
    }
}

CHeroineStatusWindow::CHeroineStatusWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 80)
{
    Refresh();
}

void CHeroineStatusWindow::Refresh()
{
    constexpr int kRoseMarks = 4;
    const HeroineStatus& status = GetStatus();
    StartAnew();
    AddRow(15, "リビドー");
    AddGauge(*this, GetRowGauge(15), BATTLESTATUS::GetHeroineGaugeMax(), status.libido, GaugeStyle::Orange);

    DrawBarParts(FrameStyle::Label, kLabelX, 40, kLabelWidth);
    DrawBarParts(FrameStyle::Value, kValueX, 40, 62);
    DrawBarParts(FrameStyle::Value, 205, 40, 412);
    AddText(SystemFont::System14, "リビドーブースト", kLabelTextRight, 63, TextAlign::Right, TextAlign::Bottom);
    AddText(SystemFont::System16, Format("%d/%d", status.libidoBoosts, kMostBoosts), 175, 61, TextAlign::Center,
            TextAlign::Bottom);
    // The stock once more as marks, out of the same maximum as the text beside it.
    DrawPoints(kRoseMarks, 212, 44, 15, status.libidoBoosts, kMostBoosts);
}

CStatusWindow::CStatusWindow(int heroine, int x, int y, bool isCompact)
    : CHeroineWindow(heroine, x, y, isCompact ? 349 : kWidth, 179), m_bCompact(isCompact)
{
    constexpr int kPitch = 21;
    const int valueX = isCompact ? 95 : kValueX;
    // Leaves the same margin on the right as on the left: 632 - 15 - 145 = 472 for the wide
    // window, 349 - 15 - 95 = 239 for the compact one.
    const int valueWidth = m_nWidth - kLabelX - valueX;
    SetTopMost(isCompact);
    StartAnew();
    for (int stat = 0; stat < Stat::Count; ++stat)
    {
        const int top = 15 + kPitch * stat;
        // The label reaches 2 pixels into the value cell, which is drawn after it, so no gap shows
        // between them.
        DrawFrame(FrameStyle::Label, kLabelX, top, valueX + 2 - kLabelX, kPitch);
        DrawFrame(FrameStyle::Value, valueX, top, valueWidth, kPitch);
        AddText(SystemFont::System14, GetStatName(stat), valueX - 3, top + 19, TextAlign::Right, TextAlign::Bottom);
        // Stamina runs up to 8000 and the other values up to 100, so each gauge has its own scale.
        CMenuGauge* gauge =
            DrawLine(1, valueX + 3, top + 3, valueWidth - 6, 20, stat == Stat::Stamina ? kMostHp : kMostStat);
        m_gauges[stat].Set(gauge);
        // Refresh addresses these three by their position, so their order must stay: 0 is the
        // base, 1 the raised value, 2 what remains.
        for (const int style : {GaugeStyle::Rose, GaugeStyle::Blue, GaugeStyle::Orange})
            if (gauge)
                gauge->SetValue(0, style);
    }
    // Comes last because it needs the gauges. The class name is written out since a virtual call
    // from a constructor would not reach a derived class anyway.
    CStatusWindow::Refresh();
}

void CStatusWindow::Refresh()
{
    // A compact window drops the preview of a choice whenever it is read anew; a wide one keeps it
    // until ClearGauges or another SetGaugeValue.
    if (m_bCompact)
        ClearGauges();
    for (int stat = 0; stat < Stat::Count; ++stat)
    {
        if (!m_gauges[stat])
            continue;
        const HeroineStat& value = GetStatus().stats[stat];
        const int base = std::max(value.base, 0);
        // Gains of costumes and weapon go in here, their losses only into the last segment; the
        // bonus counts here with either sign. Base 50, costumes 10, bonus 5 and weapon -8 give 65
        // here and 57 at the end.
        const int raised = std::max(base + std::max(value.costumes, 0) + value.bonus + std::max(value.weapon, 0), 0);
        m_gauges[stat]->SetSegmentValue(0, base);
        m_gauges[stat]->SetSegmentValue(1, raised);
        m_gauges[stat]->SetSegmentValue(2, raised + std::min(value.costumes, 0) + std::min(value.weapon, 0));
    }
}

const CMenuGauge* CStatusWindow::GetGauge(int stat) const
{
    return stat >= 0 && stat < Stat::Count ? m_gauges[stat].Get() : nullptr;
}

void CStatusWindow::SetGaugeValue(int stat, int change)
{
    // GetGauge checks the range as well as the pointer, so an unknown stat or a missing gauge is
    // passed over.
    if (GetGauge(stat))
        m_gauges[stat]->SetPreview(change);
}

void CStatusWindow::ClearGauges()
{
    for (int stat = 0; stat < Stat::Count; ++stat)
        SetGaugeValue(stat, 0);
}

CTrustStatusWindow::CTrustStatusWindow(int mode, int heroine, int x, int y)
    : CHeroineWindow(heroine, x, y, kWidth, 182), m_nMode(mode)
{
    Refresh();
}

void CTrustStatusWindow::Refresh()
{
    StartAnew();
    DrawFrame(FrameStyle::Label, kLabelX, 17, 92, 152);
    AddText(SystemFont::System14, "信頼度", 102, 106, TextAlign::Right, TextAlign::Center);
    if ((m_nMode != 0 && m_nMode != 1) || !IsHeroine(GetCharNo()))
        return;
    int y = 17;
    // Goes through the heroines in menu order and leaves out herself. y moves on only after a row
    // is drawn, so no gap remains where she would stand. The cells are 27 high at a pitch of 25
    // and overlap by 2 pixels.
    for (int place = 0; place < kHeroineCount; ++place)
    {
        if (HeroineOrderA(place) == GetCharNo())
            continue;
        AddTrustRow(y, HeroineOrderA(place));
        y += kRowHeight;
    }
}

void CTrustStatusWindow::AddTrustRow(int y, int other)
{
    const HeroineStatus& status = GetStatus();
    DrawFrame(FrameStyle::Label, 105, y, 62, 27);
    DrawFrame(FrameStyle::Value, 165, y, 62, 27);
    DrawFrame(FrameStyle::Value, 225, y, 392, 27);
    AddText(SystemFont::System14, GetHeroineName(other), 164, y + 13, TextAlign::Right, TextAlign::Center);
    AddText(SystemFont::System16, Format("Lv.%d", status.trustLevel[other]), 196, y + 13, TextAlign::Center,
            TextAlign::Center);
    // The maximum belongs to this pair of heroines, so it is asked for anew in each row.
    AddGauge(*this, {227, y + 3, 614, y + 13}, g_battleStatus.GetTrustExpThreshold(GetCharNo(), other),
             status.trustExperience[other], GaugeStyle::Orange);
}
