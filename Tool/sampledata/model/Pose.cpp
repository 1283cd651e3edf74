/*
 * Collects the settings of one pose and solves them into a key record for each skeleton column.
 * Read only notes a single setting. Solve works on a copy of the joints: Reach turns the two
 * joints above each target, Lay finds where everything comes to lie, and the angles are stored
 * relative to the parent. Parents must stand before their children in the skeleton, because Lay
 * builds each place from the parent's.
 */
#include "sampledata/model/Pose.h"

#include "dressup/model/ModelMath.h"
#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <cmath>

namespace sampledata
{

namespace
{

constexpr float kDegreesPerRadian = 180 / std::numbers::pi_v<float>;

int ToAngle(float degrees)
{
    return RoundHalfAway(degrees * model::kTurn / 360);
}

// Clockwise from hanging straight down.
float GetDirection(PointF way)
{
    // y grows downwards, so 0,1 gives 0 and -1,0, which points left, gives 90.
    return std::atan2(-way.x, way.y) * kDegreesPerRadian;
}

float GetLength(PointF way)
{
    return std::hypot(way.x, way.y);
}

// In a triangle, the angle between two sides; 0 or 180 where the third is too short or too long.
float GetCorner(float side, float otherSide, float opposite)
{
    // The law of cosines: sides 3 and 4 with 5 opposite give (9 + 16 - 25) / 24 = 0, so 90
    // degrees. Beyond -1 and 1 acos would return NaN, hence the clamp.
    const float cosine = (side * side + otherSide * otherSide - opposite * opposite) / (2 * side * otherSide);
    return std::acos(std::clamp(cosine, -1.0f, 1.0f)) * kDegreesPerRadian;
}

} // namespace

Pose::Pose(const Skeleton& skeleton) : m_skeleton(skeleton), m_joints(skeleton.columns.size())
{
    for (std::size_t i = 0; i < m_joints.size(); ++i)
        m_joints[i].order = skeleton.columns[i].order;
}

void Pose::Read(int column, SpriteWords& words)
{
    const Skeleton::Column& own = m_skeleton.columns[column];
    Joint& joint = m_joints[column];
    // The column's own looks come first, so a look wins over a keyword of the same name.
    if (const auto look = std::ranges::find(own.looks, words.Peek()); look != own.looks.end())
    {
        words.Take(*look);
        joint.look = static_cast<int>(look - own.looks.begin());
    }
    else if (words.Take("by"))
    {
        joint.shift = ReadPoint(words);
    }
    else if (words.Take("order"))
    {
        joint.order = words.Integer("the draw order");
    }
    else if (words.Take("to"))
    {
        // Reach turns the parent and the parent's parent, so both must exist.
        if (own.parent < 0 || m_skeleton.columns[own.parent].parent < 0)
            words.Fail(own.name + " has no two joints above it");
        joint.target = ReadPoint(words);
    }
    else
    {
        joint.isAbsolute = words.Take("at");
        joint.degrees = words.Number("the angle");
        // Whoever turns a joint himself no longer wants it to reach.
        for (std::size_t tip = 0; tip < m_joints.size(); ++tip)
        {
            const int middle = m_skeleton.columns[tip].parent;
            if (middle >= 0 && (middle == column || m_skeleton.columns[middle].parent == column))
                m_joints[tip].target.reset();
        }
    }
}

PointF Pose::GetOffset(int column) const
{
    const PointF joint = m_skeleton.columns[column].joint;
    return {joint.x + m_joints[column].shift.x, joint.y + m_joints[column].shift.y};
}

std::vector<Pose::Place> Pose::Lay(const std::vector<Joint>& joints) const
{
    std::vector<Place> places;
    for (int column = 0; column < std::ssize(joints); ++column)
    {
        const int parent = m_skeleton.columns[column].parent;
        const Place above = parent >= 0 ? places[parent] : Place{};
        // A joint's offset swings with the turn of its parent; its own turn moves only what hangs
        // below it.
        const PointF way = model::Turn(ToAngle(above.degrees))(GetOffset(column));
        places.push_back({{above.position.x + way.x, above.position.y + way.y},
                          joints[column].degrees + (joints[column].isAbsolute ? 0 : above.degrees)});
    }
    return places;
}

void Pose::Reach(std::vector<Joint>& joints, int tip) const
{
    const int middle = m_skeleton.columns[tip].parent;
    const int base = m_skeleton.columns[middle].parent;
    const PointF start = Lay(joints)[base].position;
    const PointF way{joints[tip].target->x - start.x, joints[tip].target->y - start.y};
    const float upper = GetLength(GetOffset(middle));
    const float lower = GetLength(GetOffset(tip));
    // At least 1, so that a target right on the base does not make GetCorner divide by zero.
    const float distance = std::max(GetLength(way), 1.0f);
    const float side = m_skeleton.columns[middle].bendsForward ? -1 : 1;

    joints[base].isAbsolute = joints[middle].isAbsolute = true;
    // With lengths 3 and 4 and a target 5 straight below, the corners are about 53 and 37 degrees.
    // The two limbs then point to 53 and -37, and the middle joint goes left, or right if it bends
    // forward. The offset's own direction is taken off because it need not hang straight down at
    // rest.
    joints[base].degrees =
        GetDirection(way) + side * GetCorner(upper, distance, lower) - GetDirection(GetOffset(middle));
    joints[middle].degrees =
        GetDirection(way) - side * GetCorner(lower, distance, upper) - GetDirection(GetOffset(tip));
}

std::vector<MOTIONKEY> Pose::Solve() const
{
    std::vector<Joint> joints = m_joints;
    for (int column = 0; column < std::ssize(joints); ++column)
    {
        // Reach lays out the joints as they are by now, so it sees the turns made for earlier
        // columns.
        if (joints[column].target)
            Reach(joints, column);
    }

    const std::vector<Place> places = Lay(joints);
    std::vector<MOTIONKEY> keys;
    for (int column = 0; column < std::ssize(joints); ++column)
    {
        const Skeleton::Column& own = m_skeleton.columns[column];
        MOTIONKEY& key = keys.emplace_back();
        key.mask = KeyField::All;
        key.x = GetOffset(column).x;
        key.y = GetOffset(column).y;
        // Both angles are rounded before the subtraction, so errors do not add up along a chain:
        // totals of 10.4 and 20.8 units give 10 and 11, together 21.
        key.angle = ToAngle(places[column].degrees) - (own.parent >= 0 ? ToAngle(places[own.parent].degrees) : 0);
        // With 3 variants, look 2 starts at 6, behind the entries of looks 0 and 1.
        key.pattern = joints[column].look * own.variants;
        key.priority = joints[column].order * Skeleton::kOrderStep;
        key.visible = !own.isHidden;
    }
    return keys;
}

} // namespace sampledata
