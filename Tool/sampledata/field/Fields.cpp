/*
 * Turns each plan in Fields into a map file, which is added only after its exits have been found
 * reachable and its size enough to fill the screen.
 */
#include "sampledata/field/Fields.h"

#include "fieldmap/FieldGrid.h"
#include "sampledata/Definition.h"
#include "sampledata/field/FieldPlan.h"
#include "state/SystemData.h"

namespace sampledata
{
namespace
{

// Rounds up, because a block that is only partly on the screen must be there as well: one pixel
// more than a block counts as two.
int CountBlocks(int pixels)
{
    return (pixels + fieldmap::kBlockSize - 1) / fieldmap::kBlockSize;
}

// Beside a smaller map the screen would stay black.
void CheckSize(const fieldmap::FieldMapFile& map, const SystemData& definition)
{
    // The map counts cells, but its author counts letters, and one letter is a block; the message
    // therefore speaks of blocks.
    const int columns = map.width / fieldmap::kCellsOfBlock;
    const int rows = map.height / fieldmap::kCellsOfBlock;
    const int least[] = {CountBlocks(definition.baseWidth), CountBlocks(definition.baseHeight)};
    if (columns < least[0] || rows < least[1])
        throw std::runtime_error("the map has " + std::to_string(columns) + " x " + std::to_string(rows) +
                                 " letters; to fill the screen, it needs " + std::to_string(least[0]) + " x " +
                                 std::to_string(least[1]));
}

} // namespace

void WriteFields(const Sources& sources, Content& content)
{
    for (const std::string& name : sources.List("Fields", ".txt"))
    {
        At(name, [&] {
            const FieldPlan plan = ReadFieldPlan([&](const std::string& file) { return sources.Read(file); }, name);
            CheckExits(plan);
            CheckSize(plan.map, ReadDefinition(sources));
            content.Add(archive::kSprite, "Field" + std::filesystem::path(name).stem().string() + ".map",
                        MakeFieldMapFile(plan.map, plan.version));
        });
    }
}

} // namespace sampledata
