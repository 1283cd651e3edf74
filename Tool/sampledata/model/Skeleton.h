#pragma once

#include "base/Geometry.h"
#include "sampledata/Sources.h"
#include "sampledata/sprite/SpriteText.h"

#include <string>
#include <vector>

namespace sampledata
{

// The one body plan of the sample game, model type 0, as Models/Skeleton.txt gives it.
struct Skeleton
{
    static constexpr int kModelType = 0;
    static constexpr int kOrderStep = 10000; // leaves room for overlays between two columns

    struct Column
    {
        std::string name;
        int parent = -1; // always an earlier column
        int kind = 0;
        PointF joint; // from the parent's
        int order = 0;
        int variants = 1;
        bool isHidden = false;
        bool bendsForward = false;      // an elbow; a knee bends back
        std::vector<std::string> looks; // names of the pattern groups
    };

    std::vector<Column> columns;

    // -1 without one.
    int Find(std::string_view name) const;
    // Takes the next word, which must name a column.
    int Take(SpriteWords& words) const;
};

Skeleton ReadSkeleton(const Sources& sources);

// The lines of all sources in a folder but the skeleton, worked out.
std::vector<SpriteLine> ReadFolder(const Sources& sources, const std::string& folder);

} // namespace sampledata
