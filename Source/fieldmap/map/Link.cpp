/*
 * Shows a way between two columns or off the map, and opens or closes it for walking. The
 * constructor fixes place and animation from the record, then calls Refresh, which decides from
 * the revealed state of the ends whether the mark appears. Update advances the fade and the
 * beckoning, and Draw shows the result. SetBlocked works apart from this, on the direction flags
 * of the columns.
 */
#include "fieldmap/map/Link.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/object/Se.h"
#include "fieldmap/state/FieldMapData.h"
#include "ui/LoadSprite.h"

#include <bit>
#include <cstdlib>

namespace fieldmap
{
namespace
{

constexpr int kFadeFrames = 16;
constexpr int kBlockedAlpha = 64;
constexpr int kMarkHeight = 140; // of one that leads sideways, below the top of the row

// Animations. Those with a direction come in fours: left, right, up, down.
constexpr int kTwoWay = 0; // sideways, then up and down
// Two-way marks take 0 and 1, one-way marks 2 to 5; the long ones repeat both from 6 to 11, and
// exits follow from 12.
constexpr int kOneWay = 2;
constexpr int kLong = 6; // more, for ends that do not touch
constexpr int kExit = 12;

bool IsRevealed(const Column* column)
{
    return column && column->area->IsRevealed();
}

void SetOpen(Column& column, int direction, const Column* neighbour, bool isOpen)
{
    // A link may join columns that do not touch. The flag then belongs to whatever lies in between
    // and is left alone.
    if (column.Neighbour(direction) == neighbour)
        column.flags = isOpen ? column.flags | direction : column.flags & ~direction;
}

} // namespace

CLink::CLink(const FieldMapFile::Link& record, Column& from, Column* to)
    : m_record(record), m_pColumnA(&from), m_pColumnB(to)
{
    const bool isSideways = record.from.row == record.to.row;
    // Halfway between the two cells: columns 2 and 3 give 6 / 2 = 3 column widths, which is their
    // common border.
    m_nX = isSideways ? (record.from.column + record.to.column + 1) * kColumnWidth / 2 : from.GetGroundPoint().x;
    m_nY = isSideways ? record.from.row * kRowHeight + kMarkHeight
                      : (record.from.row + record.to.row + 1) * kRowHeight / 2;
    m_nPriority = DrawPriority::FieldLink;
    m_anime = LoadSpriteOrEmpty("FieldMapLink.spm");
    m_nAnime = ChooseAnime();
    m_nPattern = m_anime->GetPatternIndex(m_nAnime, 0);
    // A link whose ends are already known is there at once, without fade or sound.
    Refresh(false);
}

// As it is drawn: up or down whenever the rows differ.
int CLink::GetOwnDirection() const
{
    const auto [from, to] = std::pair(m_record.from, m_record.to);
    if (from.row != to.row)
        return from.row < to.row ? Direction::Down : Direction::Up;
    return from.column < to.column ? Direction::Right : Direction::Left;
}

int CLink::ChooseAnime() const
{
    const int direction = GetOwnDirection();
    // The direction is a single bit, and its position is the number within a group of four.
    const int number = std::countr_zero(static_cast<unsigned>(direction));
    const bool isSideways = (direction & Direction::Sideways) != 0;
    // Taken in 64 bits so that the difference of two extreme values cannot overflow.
    const std::int64_t way = isSideways ? std::int64_t{m_record.to.column} - m_record.from.column
                                        : std::int64_t{m_record.to.row} - m_record.from.row;
    const int length = std::abs(way) > 1 ? kLong : 0;
    // Tested before the exit, so a one-way exit gets a one-way mark. A one-way link to the right
    // over three columns gives 2 + 6 + 1 = 9.
    if (m_record.isOneWay)
        return kOneWay + length + number;
    return IsExit() ? kExit + number : kTwoWay + length + (isSideways ? 0 : 1);
}

void CLink::Refresh(bool isAnimated)
{
    const bool hasA = IsRevealed(m_pColumnA);
    const bool hasB = IsRevealed(m_pColumnB);
    // A secret link needs both ends revealed, an ordinary one either end, and a one-way link its
    // start. A secret exit therefore stays hidden, as it has no second column to reveal.
    if (m_record.isSecret ? !(hasA && hasB) : !(hasA || (hasB && !m_record.isOneWay)))
        return;

    // Both columns exist here, because a secret link gets past the check above only with two
    // revealed ends.
    if (m_record.isSecret && isAnimated && (m_pColumnA->area->IsSecret() || m_pColumnB->area->IsSecret()))
        PlayFieldSe(FieldSe::OpenSecretArea);
    if (m_opHintSe)
        m_opHintSe->FadeOut(kFadeFrames);
    m_opHintSe = nullptr;

    // Refresh may come once for each end; the fade starts with the first call that shows the link.
    if (!std::exchange(m_isShown, true))
        m_fade.SetRange(kFadeFrames, 0, kFullAlpha);
    if (!isAnimated)
        m_fade.Finish();
}

void CLink::StartHint()
{
    if (m_record.isSecret && !m_isShown && !m_opHintSe)
        m_opHintSe = PlayFieldSe(FieldSe::SecretLinkHint, this, true);
}

// It beckons until both of its ends are known.
void CLink::Update()
{
    m_fade.Increment();
    if (m_record.isSecret || !m_isShown)
        return;
    m_nPattern = IsRevealed(m_pColumnA) && IsRevealed(m_pColumnB)
                     ? m_anime->GetPatternIndex(m_nAnime, 0)
                     : m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
}

void CLink::Draw(CSurface& target, int x, int y)
{
    if (!IsSeen() || (IsExit() && !CFieldMapData::GetInstance().IsExitOpen(GetExitId())))
        return;
    const Point at = GetScreenPoint(x, y);
    // The blocked alpha replaces the fade value, so a blocked mark is equally faint during its
    // fade.
    m_anime->Draw(target, m_nPattern, at.x, at.y, DrawMode::Alpha, m_isBlocked ? kBlockedAlpha : m_fade.GetValue());
}

void CLink::SetBlocked(bool isBlocked)
{
    m_isBlocked = isBlocked;
    // An exit has no second place to compare with, so the direction it is drawn in has to do.
    const int direction = IsExit() ? GetOwnDirection() : GetDirection(m_record.from, m_record.to);
    if (direction == 0)
        return;
    SetOpen(*m_pColumnA, direction, m_pColumnB, !isBlocked);
    // The way back over a one-way link is neither opened nor closed here.
    if (m_pColumnB && !m_record.isOneWay)
        SetOpen(*m_pColumnB, GetOpposite(direction), m_pColumnA, !isBlocked);
}

CArea* CLink::OtherArea(const CArea& area) const
{
    if (IsExit())
        return nullptr;
    // When both columns belong to the given area, the result is that area itself.
    return m_pColumnA->area == &area ? m_pColumnB->area : m_pColumnB->area == &area ? m_pColumnA->area : nullptr;
}

int CLink::DirectionFrom(const CArea& area) const
{
    if (IsExit())
        return GetOwnDirection();
    const CArea* other = OtherArea(area);
    if (!other)
        return 0;
    const auto [own, there] = std::pair(area.GetPlace(), other->GetPlace());
    // With different rows the columns are set to 0, so a slanting link counts as purely up or
    // down.
    return own.row != there.row ? GetDirection({0, own.row}, {0, there.row}) : GetDirection(own, there);
}

} // namespace fieldmap
