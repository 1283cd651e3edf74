/*
 * Builds a map out of text, one line at a time: the first word chooses the handler, which takes
 * the remaining words in order and appends to the one plan that all handlers share. A row of
 * letters is turned into cells and areas as soon as it is read, so the terrain of a letter must be
 * stated above the rows that use it, and an area must be drawn before a statement names it. The
 * check of the exits is a separate step on the finished plan, which follows the links from area to
 * area.
 */
#include "sampledata/field/FieldPlan.h"

#include "fieldmap/map/Terrain.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace sampledata
{
namespace
{

using namespace fieldmap;

// The position of a letter is the id: '0' is 0, 'a' is 10 and 'z' is 35. Reordering would renumber
// the areas.
constexpr std::string_view kAreaLetters = "0123456789abcdefghijklmnopqrstuvwxyz"; // by id

// Words that are no statement of their own but name a kind of placement; Things handles them all
// alike.
constexpr std::pair<std::string_view, PlacementKind> kThings[] = {
    {"wall", PlacementKind::Wall},          {"stone", PlacementKind::WarpStone},
    {"door", PlacementKind::Door},          {"locked", PlacementKind::LockedDoor},
    {"damage", PlacementKind::DamageFloor}, {"sign", PlacementKind::Sign},
    {"relay", PlacementKind::RelayPoint},   {"gate", PlacementKind::PermanentRelayPoint},
    {"save", PlacementKind::SavePoint},
};

// The size of an area counts blocks, whereas places on the grid count columns.
int GetColumnCount(const FieldMapFile::Area& area)
{
    return area.size * kColumnsOfBlock;
}

class PlanReader
{
public:
    void Read(const SpriteLine& line)
    {
        static constexpr std::pair<std::string_view, void (PlanReader::*)(SpriteWords&)> kStatements[] = {
            {"version", &PlanReader::Version}, {"terrain", &PlanReader::Terrain}, {"row", &PlanReader::Row},
            {"way", &PlanReader::Way},         {"exit", &PlanReader::Exit},       {"chest", &PlanReader::Chest},
            {"secret", &PlanReader::Secret},   {"mask", &PlanReader::Mask},       {"room", &PlanReader::Room},
        };
        SpriteWords words(line);
        // Take both tests the first word and steps past it, so the handler starts at the second.
        // If no row of either table fits, the word is still unread when End is called.
        const auto isNext = [&](const auto& row) { return words.Take(row.first); };
        if (const auto statement = std::ranges::find_if(kStatements, isNext); statement != std::end(kStatements))
            (this->*statement->second)(words);
        else if (const auto thing = std::ranges::find_if(kThings, isNext); thing != std::end(kThings))
            Things(words, thing->second);
        words.End();
    }

    // Moves the plan out, so the reader is of no use afterwards.
    FieldPlan Finish() { return std::move(m_plan); }

private:
    void Version(SpriteWords& words) { m_plan.version = words.Integer("the version"); }

    void Terrain(SpriteWords& words)
    {
        const int terrain = words.Integer("the terrain");
        if (terrain < 0 || terrain >= kTerrainCount)
            words.Fail("no such terrain");
        // Without letters, the number becomes the terrain of all letters that have none of their
        // own; with letters, it holds for just these. Rows that were read before keep what they
        // got.
        if (words.IsAtEnd())
            m_usualTerrain = terrain;
        else
            for (const char letter : words.Word("its letters"))
                m_terrains[letter] = terrain;
    }

    int GetTerrain(SpriteWords& words, const std::string& letters, std::size_t block) const
    {
        // Catches both ends of the row: left of block 0 the unsigned index wraps round to a huge
        // number, which is also past the size.
        if (block >= letters.size())
            words.Fail("a slanting letter stands between two others");
        const auto found = m_terrains.find(letters[block]);
        return found != m_terrains.end() ? found->second : m_usualTerrain;
    }

    void Row(SpriteWords& words)
    {
        const std::string& letters = words.Word("the blocks");
        const int width = static_cast<int>(letters.size()) * kCellsOfBlock;
        // A height of 0 marks the first row, which sets the width for all others.
        if (m_map.height > 0 && width != m_map.width)
            words.Fail("all rows are equally long");
        m_map.width = width;
        AddAreas(words, letters);
        // Cells are appended line by line across the whole width, not block by block, so that the
        // list runs through the map from left to right and from top to bottom.
        for (int y = 0; y < kCellsOfBlock; ++y)
            for (int x = 0; x < width; ++x)
                AddCell(words, letters, x / kCellsOfBlock, {x % kCellsOfBlock, y});
        m_map.height += kCellsOfBlock;
    }

    // A slanting letter parts the terrain on its left from that on its right.
    void AddCell(SpriteWords& words, const std::string& letters, std::size_t block, Point cell)
    {
        // Only the block whose terrain is looked up moves; the cell stays where it is. In '/',
        // cell {0, 0} takes the left neighbour, and cells with x + y equal to kCellsOfBlock
        // already take the right one. In '\', the diagonal itself, where x equals y, belongs to
        // the right.
        if (letters[block] == '/')
            block += cell.x + cell.y < kCellsOfBlock ? -1 : 1;
        else if (letters[block] == '\\')
            block += cell.x < cell.y ? -1 : 1;
        // The cell shows the same part of the terrain's chip block as it fills of its own block,
        // so that neighbouring cells join into the whole picture. Chip positions are in pixels.
        const Point corner = GetChipBlockCorner(GetChipBlock(GetTerrain(words, letters, block)));
        m_map.cells.push_back({0, corner.x + cell.x * kCellSize, corner.y + cell.y * kCellSize});
    }

    void AddAreas(SpriteWords& words, const std::string& letters)
    {
        for (std::size_t block = 0, end = 0; block < letters.size(); block = end)
        {
            // At the end of the row find_first_not_of gives npos, hence the minimum. In "aab" the
            // first run goes from 0 to 2 and becomes area 10 with size 2, the second from 2 to 3
            // and becomes area 11 with size 1.
            end = std::min(letters.find_first_not_of(letters[block], block), letters.size());
            const std::size_t id = kAreaLetters.find(letters[block]);
            if (id == kAreaLetters.npos)
                continue;
            // FindArea knows the areas of all rows so far, so a letter that returns after a gap or
            // in a lower row is refused, too.
            if (end - block > kWidestArea || FindArea(id))
                words.Fail("an area is one piece of at most five blocks");
            m_map.areas.push_back({.place = {static_cast<int>(block) * kColumnsOfBlock, m_map.GetRowCount()},
                                   .type = GetTerrain(words, letters, block),
                                   .size = static_cast<int>(end - block),
                                   .id = static_cast<int>(id)});
        }
    }

    // A letter that is not in kAreaLetters arrives as npos, which turns into -1 here, an id that
    // no area has. The pointer holds only until another row adds areas.
    FieldMapFile::Area* FindArea(std::size_t id)
    {
        const auto found = std::ranges::find(m_map.areas, static_cast<int>(id), &FieldMapFile::Area::id);
        return found == m_map.areas.end() ? nullptr : &*found;
    }

    FieldMapFile::Area& ReadArea(SpriteWords& words)
    {
        const std::string& letter = words.Word("the area");
        // Without the test of the length, "12" would be found inside kAreaLetters and pass for
        // area 1.
        FieldMapFile::Area* area = letter.size() == 1 ? FindArea(kAreaLetters.find(letter)) : nullptr;
        if (!area)
            words.Fail("no area is called " + letter);
        return *area;
    }

    // Columns are counted from the left end of the area, starting with 0.
    static GridPlace ReadPlace(SpriteWords& words, const FieldMapFile::Area& area)
    {
        const int offset = words.Integer("the column of the area");
        if (offset < 0 || offset >= GetColumnCount(area))
            words.Fail("the area has no such column");
        return {area.place.column + offset, area.place.row};
    }

    static GridPlace GetEnd(const FieldMapFile::Area& area, bool isRight)
    {
        return {area.place.column + (isRight ? GetColumnCount(area) - 1 : 0), area.place.row};
    }

    void Way(SpriteWords& words)
    {
        const FieldMapFile::Area& from = ReadArea(words);
        const FieldMapFile::Area& to = ReadArea(words);
        const bool leadsRight = from.place.column < to.place.column;
        // In one row, the link joins the ends that face each other: if `from` stands on the left,
        // its last column leads to the first column of `to`.
        FieldMapFile::Link link{GetEnd(from, leadsRight), GetEnd(to, !leadsRight)};
        if (from.place.row != to.place.row)
        {
            // Between rows the link is upright, so a column of `from` must follow in the text and
            // both ends share it. If `from` starts at column 4, offset 2 puts both ends at column
            // 6, which `to` must cover.
            link.from = ReadPlace(words, from);
            link.to.column = link.from.column;
            if (link.to.column < to.place.column || link.to.column > GetEnd(to, true).column)
                words.Fail("the other area is not above or below that column");
        }
        // The words are taken in this order, so "oneway" has to stand before "secret".
        link.isOneWay = words.Take("oneway");
        link.isSecret = words.Take("secret");
        m_map.links.push_back(link);
    }

    void Exit(SpriteWords& words)
    {
        const int id = words.Integer("the exit's id");
        const FieldMapFile::Area& area = ReadArea(words);
        const Point step = words.Take("left")    ? Point{-1, 0}
                           : words.Take("right") ? Point{1, 0}
                           : words.Take("up")    ? Point{0, -1}
                           : words.Take("down")  ? Point{0, 1}
                                                 : Point{};
        // The zero step stands for a missing direction, since each of the four words gives another
        // one.
        if (step == Point{})
            words.Fail("an exit leads left, right, up or down");
        // To the side, the exit starts at that end of the area; up or down, the line must name a
        // column. The link ends one place further on in that direction.
        const GridPlace from = step.y == 0 ? GetEnd(area, step.x > 0) : ReadPlace(words, area);
        m_map.links.push_back({.from = from, .to = {from.column + step.x, from.row + step.y}, .exitId = id});
        // The place in the source is kept because CheckExits runs when the words are gone.
        m_plan.exits.push_back({words.GetPlace(), area.id});
    }

    void Things(SpriteWords& words, PlacementKind kind)
    {
        const FieldMapFile::Area& area = ReadArea(words);
        // The first place is read without asking for the end, so a thing without a column is a
        // mistake.
        do
            m_map.placements.push_back({ReadPlace(words, area), kind});
        while (!words.IsAtEnd());
    }

    void Chest(SpriteWords& words)
    {
        const GridPlace place = ReadPlace(words, ReadArea(words));
        // A spot without "bonus" gets the value 0.
        m_map.treasureSpots.push_back({place, words.Take("bonus") ? words.Integer("the levels") : 0});
    }

    void Secret(SpriteWords& words) { ReadArea(words).flags |= FieldMapFile::Area::kSecret; }

    void Mask(SpriteWords& words)
    {
        const int mask = words.Integer("the mask");
        // Bits add up over several statements: an area named with mask 1 and again with mask 4
        // ends up with 5.
        while (!words.IsAtEnd())
            ReadArea(words).mask |= mask;
    }

    void Room(SpriteWords& words)
    {
        // Each statement opens a new list, so the rooms keep the order of their lines.
        std::vector<std::int32_t>& ids = m_map.groupRooms.emplace_back();
        while (!words.IsAtEnd())
            ids.push_back(ReadArea(words).id);
    }

    FieldPlan m_plan;
    // Refers into m_plan of this reader; a copied reader would still write to the plan of the
    // first.
    FieldMapFile& m_map = m_plan.map;
    std::map<char, int> m_terrains;
    int m_usualTerrain = 0; // of all other letters
};

} // namespace

FieldPlan ReadFieldPlan(const SpriteReader& read, const std::string& name)
{
    PlanReader reader;
    for (const SpriteLine& line : ReadSpriteText(read, name))
        reader.Read(line);
    return reader.Finish();
}

void CheckExits(const FieldPlan& plan)
{
    const std::vector<FieldMapFile::Area>& areas = plan.map.areas;
    // The id of the area that covers a place, or -1 if none does, as may be the case beyond an
    // exit.
    const auto findArea = [&](const GridPlace& place) {
        const auto area = std::ranges::find_if(areas, [&](const FieldMapFile::Area& each) {
            const int column = place.column - each.place.column;
            return place.row == each.place.row && column >= 0 && column < GetColumnCount(each);
        });
        return area == areas.end() ? -1 : area->id;
    };
    std::set<int> reached;
    std::vector<int> open;
    if (!areas.empty())
        open.push_back(std::ranges::min_element(areas, {}, &FieldMapFile::Area::id)->id);
    while (!open.empty())
    {
        const int area = open.back();
        open.pop_back();
        // Areas may be put on the list several times; insert lets only the first visit go on,
        // which also ends the search when ways form a circle.
        if (area < 0 || !reached.insert(area).second)
            continue;
        for (const FieldMapFile::Link& link : plan.map.links)
        {
            // A link is followed backwards unless it is one-way. If the only way leads one-way
            // from area 1 to area 0, the search starts at 0, never gets to 1, and an exit in area
            // 1 is refused.
            if (findArea(link.from) == area)
                open.push_back(findArea(link.to));
            else if (findArea(link.to) == area && !link.isOneWay)
                open.push_back(findArea(link.from));
        }
    }
    for (const FieldPlan::Exit& exit : plan.exits)
        if (!reached.contains(exit.area))
            throw SourceMistake(exit.place + ": no way leads to this exit");
}

Point GetChipBlockCorner(int block)
{
    constexpr int kBlocksOfRow = 5;
    // Block 7 is the third of the second row: {2 * kBlockSize, kBlockSize + kCellSize}.
    return {block % kBlocksOfRow * kBlockSize, block / kBlocksOfRow * kBlockSize + kCellSize};
}

} // namespace sampledata
