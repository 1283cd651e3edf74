/*
 * Shows one ranking entry from pictures made in advance, with the grades picked while drawing.
 * ShowEntry copies the entry, drops the old texts and figures, and renders the new texts once into
 * m_texts; Draw then only places those pictures and chooses grade patterns from m_entry. An
 * attacker below zero ends both early, which leaves nothing but the background in its empty
 * pattern.
 */
#include "challenge/ranking/RankingMenuDetail.h"

#include "base/Format.h"
#include "challenge/checker/CheckerResultRank.h"
#include "challenge/ranking/RankingMenu.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/Heroines.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <algorithm>
#include <string>
#include <utility>

namespace
{

constexpr int kWidth = 600;
constexpr std::uint32_t kWhite = 0xFFFFFF;
constexpr std::uint32_t kBlack = 0x000000;
constexpr int kGradeZoom = 168;

// Rows are 40 apart: category 0 stands at 193, category 2 at 273.
int GetValueY(int category)
{
    return 193 + 40 * category;
}

std::string FormatTime(int frames)
{
    // A negative time counts as 0. At 60 frames a second, 220000 frames are 3666 seconds and read
    // "1 : 01 : 06".
    const int seconds = std::max(frames, 0) / 60;
    return Format("%d : %02d : %02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

} // namespace

CRankingMenuDetail::CRankingMenuDetail(std::shared_ptr<CAnime> sprite)
    : m_grades(LoadSpriteOrEmpty("CheckerResultParts.spm"))
{
    m_nPriority = DrawPriority::MenuText;
    m_anime = std::move(sprite);
    m_nY = 30;
}

Rect CRankingMenuDetail::GetClipRect() const
{
    return {0, 0, kWidth, g_nBaseScreenHeight};
}

void CRankingMenuDetail::ShowEntry(const CHECKERENTRY& entry)
{
    // Comes first, because IsEmpty and ListTexts read m_entry and not the argument.
    m_entry = entry;
    m_texts.clear();
    // Walks a vector of its own, so a child that leaves the list on Release cannot upset the loop.
    for (const CObjectPointer& figure : std::vector(GetChildren()))
        if (figure)
            figure->Release();
    if (IsEmpty())
        return;
    ListTexts();
    AddFigure(entry.attacker, 200, CMenuChar::Mark::Leader);
    AddFigure(entry.partner, 360, CMenuChar::Mark::Partner);
}

void CRankingMenuDetail::ListTexts()
{
    AddText(m_entry.name, SystemFont::System24, kWhite, {300, 40}, BoxAlign::Center);
    AddText(Format("%d Pts", m_entry.GetTotalPoint()), SystemFont::Ascii32B, kWhite, {380, 90}, BoxAlign::Right);
    std::string_view sentence = m_entry.sentence;
    // Must run before the next call: it takes the first line off `sentence`, and what remains goes
    // 16 lower.
    AddText(TakeTextLine(sentence), SystemFont::System14, kBlack, {180, 136}, BoxAlign::Left);
    AddText(sentence, SystemFont::System14, kBlack, {180, 152}, BoxAlign::Left);
    for (int category = 0; category < CheckerCategory::Total; ++category)
    {
        const int value = m_entry.scores[category].value;
        const bool isTime = category == CheckerCategory::Time;
        AddText(isTime ? FormatTime(value) : std::to_string(value), SystemFont::Ascii32, kWhite,
                {isTime ? 390 : 340, GetValueY(category)}, BoxAlign::Right);
    }
}

void CRankingMenuDetail::AddText(std::string_view text, int font, std::uint32_t color, Point at, int align)
{
    const std::shared_ptr<CSurface> picture = MakeLabel(text, font, color);
    if (!picture)
        return;
    const int width = picture->GetWidth();
    // Turns the anchor into a left edge: a picture 100 wide at 380 starts at 280 when
    // right-aligned, and one at 300 starts at 250 when centered.
    at.x -= align == BoxAlign::Right ? width : align == BoxAlign::Center ? width / 2 : 0;
    m_texts.push_back({picture, at});
}

void CRankingMenuDetail::AddFigure(const CHECKERENTRY::Fighter& fighter, int x, CMenuChar::Mark role)
{
    // A place in the party that nobody took gets no figure.
    if (!IsHeroine(fighter.heroine))
        return;
    if (CMenuChar* figure = MakeChild<CMenuChar>(*this, fighter.heroine, x))
    {
        figure->LoadCostumeUnit(fighter.weapon, fighter.costumes);
        figure->SetRole(role);
        figure->Show();
    }
}

void CRankingMenuDetail::Draw(CSurface& target, int x, int y)
{
    y += m_nY;
    m_anime->Draw(target, m_anime->GetPatternIndex(RankingPart::Detail, IsEmpty()), float(x), float(y));
    if (IsEmpty())
        return;
    for (const Text& text : m_texts)
        text.picture->DrawAll(target, float(x + text.place.x), float(y + text.place.y));
    for (int category = 0; category < CheckerCategory::Count; ++category)
    {
        // Whole division, so kRanksPerGrade neighbouring ranks share one picture.
        const int grade = m_entry.scores[category].rank / kRanksPerGrade;
        // The total's grade has a fixed place by the points in the headline; category 1 gets its
        // own at 233 + 23 = 256.
        const Point at = category == CheckerCategory::Total ? Point{430, 125} : Point{450, GetValueY(category) + 23};
        m_grades->DrawScaled(target, m_grades->GetPatternIndex(CheckerResultPart::Grade, grade), float(x + at.x),
                             float(y + at.y), kGradeZoom, kGradeZoom);
    }
}
