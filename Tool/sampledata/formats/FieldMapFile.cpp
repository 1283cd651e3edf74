/*
 * Writes a map as a stream of numbers without any tags, so a reader depends on the exact order and
 * on the version in the first string. The version decides which fields are left out, and every
 * list except the cells of the floor begins with its count.
 */
#include "sampledata/formats/FieldMapFile.h"

#include "engine/platform/file/File.h"

#include <bit>
#include <initializer_list>
#include <string>

namespace sampledata
{
namespace
{

using fieldmap::FieldMapFile;
using IdLists = std::vector<std::vector<std::int32_t>>;

// From here on, areas have one more number, links their exit id, and the file ends with the rooms.
constexpr int kVersionWithRooms = 103;

void Write(CFile& file, std::initializer_list<int> values)
{
    for (const int value : values)
        file.WriteInt(value);
}

template <class T, class WriteOne>
void WriteList(CFile& file, const std::vector<T>& list, WriteOne writeOne)
{
    file.WriteInt(static_cast<int>(list.size()));
    for (const T& entry : list)
        writeOne(entry);
}

void WriteIdLists(CFile& file, const IdLists& lists)
{
    WriteList(file, lists, [&](const auto& ids) { WriteList(file, ids, [&](int id) { file.WriteInt(id); }); });
}

void WriteFloor(CFile& file, const FieldMapFile& map)
{
    Write(file, {1, 0});
    file.WriteByte(0);
    Write(file, {map.width, map.height});
    // No count is written, so there must be exactly width times height cells, row after row.
    for (const FieldMapFile::Cell& cell : map.cells)
        Write(file, {cell.unused, cell.chipX, cell.chipY});
    Write(file, {0, 0, 0, 0, 0, 0, 0, 0});
    file.WriteString("FieldMapChip.png");
    Write(file, {0, 0});
}

// For each bit, the areas that have it.
IdLists GetMaskLists(const FieldMapFile& map)
{
    IdLists lists;
    for (const FieldMapFile::Area& area : map.areas)
    {
        // Goes up to the highest bit that is set, adding lists on the way. An area 3 with mask 5
        // alone gives {3}, {}, {3}; the empty list stays, because a list's position is its bit.
        for (std::size_t bit = 0; bit < std::bit_width(area.mask); ++bit)
        {
            if (bit == lists.size())
                lists.emplace_back();
            if (area.mask >> bit & 1)
                lists[bit].push_back(area.id);
        }
    }
    return lists;
}

} // namespace

std::vector<std::uint8_t> MakeFieldMapFile(const FieldMapFile& map, int version)
{
    const bool hasRooms = version >= kVersionWithRooms;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    // The point goes behind the first digit: 103 becomes "1.03".
    file.WriteString("MAPDATA VER-" + std::to_string(version).insert(1, "."));
    WriteFloor(file, map);
    WriteList(file, map.areas, [&](const FieldMapFile::Area& area) {
        Write(file, {area.place.column, area.place.row, area.type, area.size});
        if (hasRooms)
            file.WriteInt(0);
        Write(file, {static_cast<int>(area.flags), area.id});
    });
    WriteList(file, map.placements, [&](const FieldMapFile::ObjectPlacement& placement) {
        Write(file, {placement.place.column, placement.place.row, static_cast<int>(placement.kind)});
        // Older versions lose this value without notice.
        if (version >= kNewestFieldVersion)
            file.WriteInt(placement.extra);
    });
    WriteList(file, map.links, [&](const FieldMapFile::Link& link) {
        Write(file, {link.from.column, link.from.row, link.to.column, link.to.row, link.isOneWay, link.isSecret});
        if (hasRooms)
            file.WriteInt(link.exitId);
    });
    WriteList(file, map.treasureSpots, [&](const FieldMapFile::TreasureSpot& spot) {
        Write(file, {spot.place.column, spot.place.row, spot.value});
    });
    file.WriteInt(0);
    WriteIdLists(file, GetMaskLists(map));
    if (hasRooms)
        WriteIdLists(file, map.groupRooms);
    return bytes;
}

} // namespace sampledata
