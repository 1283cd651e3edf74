#pragma once

#include "dressup/model/MotionTrack.h"
#include "sampledata/model/Skeleton.h"

#include <optional>
#include <vector>

namespace sampledata
{

// How the skeleton stands at one key frame, as a source says it.
class Pose
{
public:
    explicit Pose(const Skeleton& skeleton);

    // Takes what is said about one column: "chest -10", "weapon at 45", "footNear to 8,-7"; docs/dressup.md lists it.
    void Read(int column, SpriteWords& words);

    // A record for every column.
    std::vector<MOTIONKEY> Solve() const;

private:
    struct Joint
    {
        float degrees = 0;
        bool isAbsolute = false;      // on the screen, not from the parent
        std::optional<PointF> target; // the two joints above bend so that this one lies there
        PointF shift;
        int look = 0;
        int order = 0;
    };

    // Where a joint has come to lie in the model.
    struct Place
    {
        PointF position;
        float degrees = 0;
    };

    PointF GetOffset(int column) const;
    std::vector<Place> Lay(const std::vector<Joint>& joints) const;
    void Reach(std::vector<Joint>& joints, int tip) const;

    const Skeleton& m_skeleton;
    std::vector<Joint> m_joints;
};

} // namespace sampledata
