/*
 * Finds the four corners of a figure's head on the screen, for balloons to aim at, and the number
 * for its colour. FindSpeakerHead joins the model with its place in the field; SpeakerHead then
 * puts the corners in a fixed order, on which GetCorner relies.
 */
#include "adv/balloon/Speaker.h"

#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "state/PersistentTables.h"

#include <algorithm>
#include <utility>

SpeakerHead::SpeakerHead(CDressUpUnit& model, Point origin)
{
    // A model without a motion is put into motion 0 first, so that its markers are read from a
    // pose.
    if (!model.GetMotion())
    {
        model.ChangeMotion(0, true);
        model.Update(0);
    }
    model.GetMarkerPoints(&m_corners[0], &m_corners[1], &m_corners[2], &m_corners[3]);
    if (m_corners[0].x > m_corners[1].x) // it has turned round
    {
        // Swapping the upper pair and the lower pair makes the order clockwise from the top left
        // again, as seen on the screen.
        std::swap(m_corners[0], m_corners[1]);
        std::swap(m_corners[2], m_corners[3]);
    }
    for (Point& corner : m_corners)
        corner = {corner.x + origin.x, corner.y + origin.y};
}

Point SpeakerHead::GetCorner(std::uint32_t flags) const
{
    const bool isLeft = flags & DrawMode::MirrorX;
    // The upper corners are 0 and 1, the lower ones 3 and 2, left before right in both.
    return flags & DrawMode::MirrorY ? m_corners[isLeft ? 3 : 2] : m_corners[isLeft ? 0 : 1];
}

Point SpeakerHead::GetCenter() const
{
    Point sum;
    for (const Point& corner : m_corners)
        sum = {sum.x + corner.x, sum.y + corner.y};
    return {sum.x / 4, sum.y / 4};
}

std::optional<SpeakerHead> FindSpeakerHead(int charId)
{
    const std::shared_ptr<CostumeUnit> unit = GetCostumeManager().FindUnit(charId);
    auto* const model = unit ? dynamic_cast<CDressUpUnit*>(unit->model) : nullptr;
    if (!model)
        return std::nullopt;
    return SpeakerHead(*model, GetFieldUnitScreenPos(charId));
}

std::uint32_t GetTailFlags(bool isLeft, bool isBelow)
{
    return (isLeft ? DrawMode::MirrorX : 0) | (isBelow ? DrawMode::MirrorY : 0);
}

int GetSpeakerNumber(int charId)
{
    // With 10 rows the shared number is 8: 3 stays 3, while 9 and -1 become 8. With fewer than two
    // rows it is 0.
    const int shared = std::max(g_charColorTable.GetCount() - 2, 0);
    return charId >= 0 && charId <= shared ? charId : shared;
}
