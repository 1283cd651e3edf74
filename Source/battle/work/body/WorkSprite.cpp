/*
 * Works out the sprite, motion time, colour and shake of an object. Motion and attributes fix
 * their end points in Start and interpolate in Update, whereas the shake carries its state from
 * tick to tick and begins a new swing whenever the time of the last one runs out.
 */
#include "battle/work/body/WorkSprite.h"

#include "base/Random.h"
#include "battle/object/WorkSlot.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/Meka.h"
#include "dressup/model/DressUpMotion.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/unit/MekaStatus.h"

namespace
{

// The first frame of every motion.
constexpr double kRestTime = 1.0;

// Only the base Previous makes the values relative, by adding them to the present ones.
AttrValues CountFrom(ValueBase base, const AttrValues& values, const AttrValues& present)
{
    if (base != ValueBase::Previous)
        return values;
    return {values.strength + present.strength, values.red + present.red, values.green + present.green,
            values.blue + present.blue};
}

// Of the length 1024.
Point GetUnitVector(int angle)
{
    return {TimesCos(kFixedOne, angle), TimesSin(kFixedOne, angle)};
}

} // namespace

bool CWorkSprite::Update(int, int, int)
{
    // An owner that is no unit keeps the group number of the event even if it is kOwnGroup.
    const CMeka* unit = m_event->group == CEventSprite::kOwnGroup ? AsUnit(&GetOwner()) : nullptr;
    m_group = unit ? unit->GetStatusData().spriteGroup : m_event->group;
    m_anime = m_event->anime;
    m_pattern = m_event->pattern;
    return true;
}

// Looks only at the work right after this one in the slot. It must name the same group and motion
// and a key one higher or lower; otherwise there is no glide. The cast expects the slot to hold
// motion events.
const CEventMotion* CWorkMotion::FindNeighbour() const
{
    const std::size_t next = slot->IndexOf(*this) + 1;
    if (next >= slot->works.size())
        return nullptr;
    const auto* neighbour = static_cast<const CEventMotion*>(slot->works[next]->event);
    const bool isNextKey = neighbour->keyFrame == m_keyFrame + 1 || neighbour->keyFrame == m_keyFrame - 1;
    return neighbour->group == m_group && neighbour->motion == m_motion && isNextKey ? neighbour : nullptr;
}

void CWorkMotion::Start()
{
    m_group = m_event->group;
    m_motion = m_event->motion;
    m_keyFrame = m_event->keyFrame;
    // These defaults stand if the motion or key is not found: the work then rests at time 1
    // without gliding.
    m_keyTime = kRestTime;
    m_glide = 0;

    const CMotionData* entry = g_motionGroupManager ? g_motionGroupManager->FindEntry(m_group, m_motion) : nullptr;
    const auto motion = entry ? entry->GetMotion() : nullptr;
    if (!motion)
        return;
    const std::vector<int>& times = motion->GetKeyTimes();
    // The cast turns a negative key into a huge number, so one comparison rejects both ends.
    const auto isKey = [&times](int key) { return static_cast<std::size_t>(key) < times.size(); };
    if (!isKey(m_keyFrame))
        return;
    m_keyTime = times[m_keyFrame];
    if (const CEventMotion* neighbour = FindNeighbour(); neighbour && isKey(neighbour->keyFrame))
        m_glide = times[neighbour->keyFrame] - m_keyTime;
}

// The neighbour's time is reached one tick after the window.
bool CWorkMotion::Update(int frame, int total, int remaining)
{
    // For frames 4 to 7 with a total of 1 there are 4 ticks. From key time 10 to 18 the glide is
    // 8, so frame 6 gives 10 + 8 / 4 * 2 = 14 and frame 7 gives 16. The leading 1.0 keeps the sums
    // in double.
    const double ticks = std::max(total * (1.0 * GetLastFrame() - GetFirstFrame() + 1), 2.0);
    const double elapsed = total * (1.0 * frame - GetFirstFrame()) + (remaining > 0 ? total - remaining : 0);
    m_time = m_keyTime + m_glide / ticks * elapsed;
    return true;
}

void CWorkSpriteAttr::Start()
{
    const int value = GetOwner().m_nAlpha;
    // One number is read both ways: 0x102030 is the strength as a whole, and red 16, green 32 and
    // blue 48.
    m_current = {value, value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF};
    m_start = CountFrom(m_event->startType, m_event->start, m_current);
    // Counted from the present value, not from the start: at 40, a start of 10 and an end of 20
    // run from 50 to 60.
    m_end = CountFrom(m_event->endType, m_event->end, m_current);
}

bool CWorkSpriteAttr::Update(int frame, int total, int remaining)
{
    for (int AttrValues::*value : {&AttrValues::strength, &AttrValues::red, &AttrValues::green, &AttrValues::blue})
        m_current.*value = Interpolate(m_start.*value, m_end.*value, frame, total, remaining);
    return true;
}

int CWorkSpriteAttr::GetAttrValue() const
{
    return GetSpriteAttrInfo(m_event->type).isColor ? m_current.GetColor() : m_current.strength;
}

bool CWorkSpriteYure::Update(int frame, int total, int remaining)
{
    const int amplitude = Interpolate(m_event->startAmplitude, m_event->endAmplitude, frame, total, remaining);
    // Also keeps a period of zero out of the divisions in GetPoint. The swing's time stands still
    // meanwhile.
    if (amplitude == 0 || m_event->period == 0)
    {
        m_offset = {};
        return true;
    }
    // Takes off one frame per call. The time starts at 0, so the first call already begins a
    // swing.
    m_framesLeft -= kFixedOne;
    if (m_framesLeft <= 0)
        BeginSwing();
    const Point point = GetPoint();
    // The point has length 1024, so an amplitude of 6 moves the object by up to 6.
    m_offset = {ToWhole(MulDiv(amplitude, point.x, 1)), ToWhole(MulDiv(amplitude, point.y, 1))};
    return true;
}

bool CWorkSpriteYure::IsCircling() const
{
    return m_event->type == YureType::CircleRight || m_event->type == YureType::CircleLeft;
}

// Called anew for every swing, so Random may turn the line each time. Types not listed swing along
// angle 0.
int CWorkSpriteYure::ChooseDirection() const
{
    switch (m_event->type)
    {
    case YureType::Random:
        return ToFixed(Rand() % 360);
    case YureType::Right:
        return ToFixed(180);
    case YureType::Up:
        return ToFixed(90);
    case YureType::Down:
        return ToFixed(270);
    case YureType::Angle:
        return GetAngle(m_event->direction, GetOwner()) + ToFixed(90);
    default:
        return 0;
    }
}

// The first swing begins in the middle, and so takes half the time.
void CWorkSpriteYure::BeginSwing()
{
    m_framesLeft = ToFixed(m_event->period);
    if (IsCircling())
        return;
    const int direction = ChooseDirection();
    // A unit vector is never zero, so a zero m_to means that no swing has been made yet.
    if (m_to == Point{})
    {
        m_from = GetUnitVector(direction);
        m_framesLeft = ToFixed(m_event->period / 2);
        m_swingsBack = false;
    }
    else
    {
        // Starting from the old end keeps the movement free of jumps.
        m_from = m_to;
        m_swingsBack = !m_swingsBack;
    }
    m_to = GetUnitVector(m_swingsBack ? direction : direction + kHalfTurn);
}

Point CWorkSpriteYure::GetPoint() const
{
    if (IsCircling())
    {
        // The time left runs through 360 degrees, so one period is one full turn; CircleRight
        // mirrors it.
        const Point point = GetUnitVector(MulDiv(m_framesLeft, 360, m_event->period));
        return {m_event->type == YureType::CircleRight ? -point.x : point.x, point.y};
    }
    // Eases from 0 at a full period left to 1024 at none. The first swing enters with half a
    // period left, at 90 degrees, where the cosine is 0 and the way 512: the middle.
    const int way = kFixedOne / 2 + TimesCos(kFixedOne / 2, MulDiv(m_framesLeft, 180, m_event->period));
    return {m_from.x + (m_to.x - m_from.x) * way / kFixedOne, m_from.y + (m_to.y - m_from.y) * way / kFixedOne};
}
