/*
 * Divides the sections of a floor into zones of one theme each, and cuts the corners of blocks
 * where two themes meet. ChooseZones refills the floor until the number of themes is right and
 * start and goal differ, then numbers the zones along the way. It reads the order, start and goal
 * of the sections, so the chain must have been found before. SlantZoneBorders compares finished
 * themes and therefore comes after it.
 */
#include "fieldmap/floor/FloorDraft.h"

#include <algorithm>
#include <climits>

namespace fieldmap
{
namespace
{

using SectionInfo = FloorDraft::SectionInfo;
constexpr int kNone = FloorDraft::kNone;
constexpr int kZoneTries = 10;

// A rectangle that begins in the section. All that it touches and that have no theme get this one; answers their
// blocks.
int Stamp(FloorDraft& draft, const SectionInfo& origin, int theme, int tryNo)
{
    const FLOORPARAMS& params = draft.params;
    const auto drawSize = [&](int whole) {
        // Later tries draw smaller rectangles. With 20 columns, 4 zones and try 5 the usual size
        // is 5 - 1 = 4, and the result 2 to 5. It is at least 1, so the origin itself gets the
        // theme and FillZones moves on.
        const int usual = std::max(whole / params.ZoneCount - tryNo / params.ZoneCount, 1);
        return usual - usual / 2 + RandomBelow(usual);
    };
    const int first = origin.blocks[RandomBelow(std::ssize(origin.blocks))];
    const int right = std::min(draft.GetColumn(first) + drawSize(params.Columns), params.Columns);
    const int bottom = std::min(draft.GetRow(first) + drawSize(params.Rows), params.Rows);

    int taken = 0;
    for (int row = draft.GetRow(first); row < bottom; ++row)
    {
        for (int column = draft.GetColumn(first); column < right; ++column)
        {
            // A section is themed whole even when the rectangle touches just one of its blocks, so
            // a zone can reach beyond the rectangle.
            SectionInfo& section = draft.GetSectionOf(draft.FindBlock(column, row));
            if (section.theme != kNone)
                continue;
            section.theme = theme;
            taken += static_cast<int>(section.blocks.size());
        }
    }
    return taken;
}

// One that no zone has yet; kNone when all are taken.
int DrawTheme(const std::vector<int>& list, const std::vector<int>& taken)
{
    const auto isTaken = [&](int theme) { return std::ranges::count(taken, theme) > 0; };
    // Without this check the loop below would never end once the list is used up. An empty list
    // also ends here.
    if (std::ranges::all_of(list, isTaken))
        return kNone;
    int theme = kNone;
    do
        theme = list[RandomBelow(std::ssize(list))];
    while (isTaken(theme));
    return theme;
}

// Gives every section a theme, and answers those that were used; none when the list has too few.
std::vector<int> FillZones(FloorDraft& draft, int tryNo)
{
    for (SectionInfo& section : draft.sections)
        section.theme = kNone;
    // Blocks a zone must exceed before the next theme begins. 240 blocks and 4 zones give 60 on
    // the first try and one less on each further try, so more themes tend to fit.
    const int quota = std::max(static_cast<int>(draft.blocks.size()) / draft.params.ZoneCount - tryNo, 1);

    std::vector<int> themes;
    int size = 0;
    for (auto section = draft.sections.rbegin(); section != draft.sections.rend(); ++section)
    {
        if (section->theme != kNone)
            continue;
        if (themes.empty() || size > quota)
        {
            themes.push_back(DrawTheme(draft.params.ThemeList, themes));
            // The empty list fails the count in ChooseZones, which then tries again.
            if (themes.back() == kNone)
                return {};
            size = 0;
        }
        size += Stamp(draft, *section, themes.back(), tryNo);
    }
    return themes;
}

// One bit for each zone, in the order in which the way comes through them.
void GiveMasks(FloorDraft& draft, std::vector<int> themes)
{
    // Zones are sorted by their earliest numbered section, with the goal's zone last whatever its
    // number. If themes 2, 7 and 4 start at 3, 1 and 0 and the goal has 7, the order is 4, 2, 7
    // and the masks are 1, 2, 4.
    std::ranges::stable_sort(themes, {}, [&](int theme) {
        if (theme == draft.sections[draft.goalSection].theme)
            return INT_MAX;
        int earliest = INT_MAX - 1;
        for (const SectionInfo& section : draft.sections)
            if (section.theme == theme && section.order != kNone)
                earliest = std::min(earliest, section.order);
        return earliest;
    });
    // The remainder keeps the shift within the 32 bits; a 33rd zone would share the first one's
    // bit.
    for (SectionInfo& section : draft.sections)
        section.zoneMask = 1u << (std::ranges::find(themes, section.theme) - themes.begin()) % 32;
}

// The two sides of a corner.
struct Slant
{
    Corner corner;
    int upOrDown;
    int leftOrRight;
};

constexpr Slant kSlants[] = {
    {Corner::LowerRight, Side::Down, Side::Right},
    {Corner::UpperLeft, Side::Up, Side::Left},
    {Corner::LowerLeft, Side::Down, Side::Left},
    {Corner::UpperRight, Side::Up, Side::Right},
};

void SlantBlock(FloorDraft& draft, int block)
{
    const int own = draft.GetTheme(block);
    std::array<int, Side::Count> around{};
    for (int side = 0; side < Side::Count; ++side)
    {
        const int beside = draft.GetNeighbour(block, side);
        if (beside == kNone)
            return;
        around[side] = draft.GetTheme(beside);
        // A neighbour of another theme that is slanted already rules this block out, so the first
        // of the two in block order wins.
        if (around[side] != own && draft.blocks[beside].corner != Corner::None)
            return;
    }
    for (const Slant& slant : kSlants)
    {
        // Both sides of the corner must have the same foreign theme and both opposite sides the
        // block's own. The `^ 1` finds the opposite side, which relies on the numbering of Side.
        // These conditions fix all four sides, so at most one slant fits.
        const int other = around[slant.leftOrRight];
        if (other == own || around[slant.upOrDown] != other || around[slant.upOrDown ^ 1] != own ||
            around[slant.leftOrRight ^ 1] != own)
            continue;
        draft.blocks[block].corner = slant.corner;
        draft.blocks[block].cornerTheme = other;
    }
}

} // namespace

bool ChooseZones(FloorDraft& draft)
{
    const int zones = draft.params.ZoneCount;
    if (std::ssize(draft.sections) < zones)
        return false;
    for (int tryNo = 0; tryNo < kZoneTries; ++tryNo)
    {
        const std::vector<int> themes = FillZones(draft, tryNo);
        const bool endsElsewhere = draft.sections[draft.startSection].theme != draft.sections[draft.goalSection].theme;
        // Too many themes fail as well as too few. A single zone can't separate start and goal, so
        // it is excused from that.
        if (std::ssize(themes) != zones || (zones > 1 && !endsElsewhere))
            continue;
        GiveMasks(draft, themes);
        return true;
    }
    return false;
}

void SlantZoneBorders(FloorDraft& draft)
{
    for (int block = 0; block < std::ssize(draft.blocks); ++block)
        if (draft.blocks[block].node == kNone)
            SlantBlock(draft, block);
}

} // namespace fieldmap
