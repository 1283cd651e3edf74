/*
 * Reads a field map from its file into plain values, for the versions from 102 to 104. Every
 * helper takes its numbers straight from the stream, so the order of the calls is the layout of
 * the file and must not change. Errors are noted in the file object and looked at after the floor
 * and at the end, and ReadFieldMapFile drops a map that was only partly read.
 */
#include "fieldmap/map/FieldMapFile.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "game/FieldTables.h"

#include <algorithm>
#include <bit>
#include <unordered_map>

namespace fieldmap
{
namespace
{

constexpr int kOldestVersion = 102;
constexpr int kVersionWithRooms = 103; // and exits
constexpr int kVersionWithExtras = 104;

// "MAPDATA VER-1.04"; 0 for anything else.
int ReadVersion(CFile& file)
{
    const std::string header = file.GetString();
    if (header.size() < 16 || !header.starts_with("MAPDATA"))
        return 0;
    // "MAPDATA VER-1.04" has its digits at 12, 14 and 15, which gives 104. The length test above
    // covers the last of them.
    return (header[12] - '0') * 100 + (header[14] - '0') * 10 + (header[15] - '0');
}

void SkipInts(CFile& file, int count)
{
    for (; count > 0; --count)
        file.ReadInt();
}

void Expect(CFile& file, int value)
{
    // Reading goes on after a mismatch; the failure shows when the caller asks HasFailed.
    if (file.ReadInt() != value)
        file.SetFailed();
}

GridPlace ReadPlace(CFile& file)
{
    // Braces evaluate from left to right, so the column is read before the row. Parentheses would
    // not promise that, and the other record readers rely on it too.
    return {file.ReadInt(), file.ReadInt()};
}

// A count, then so many records of at least `ints` numbers.
template <class Read>
auto ReadList(CFile& file, int ints, Read read)
{
    // `ints` is what the oldest version has. Newer records may be longer, such as an area with 7
    // numbers instead of 6.
    std::vector<decltype(read())> list(file.ReadCount(ints * 4));
    std::ranges::generate(list, read);
    return list;
}

std::vector<std::vector<std::int32_t>> ReadIdLists(CFile& file)
{
    return ReadList(file, 1, [&] { return file.ReadArray<std::int32_t>(file.ReadCount(4)); });
}

void ReadFloor(CFile& file, FieldMapFile& map)
{
    Expect(file, 1); // layers
    file.ReadInt();
    file.ReadByte();

    // Without a cell the bytes left say nothing about the other side.
    constexpr int kLongestSide = 1 << 16;
    map.width = file.ReadInt();
    map.height = file.ReadInt();
    if (map.width < 0 || map.height < 0 || map.width >= kLongestSide || map.height >= kLongestSide)
        return file.SetFailed();
    // Unsigned, because the largest product, 65535 * 65535 = 4294836225, fits 32 bits only without
    // a sign.
    map.cells = file.ReadArray<FieldMapFile::Cell>(std::uint32_t(map.width) * map.height);

    SkipInts(file, 5);
    Expect(file, 0);
    Expect(file, 0);
    file.ReadInt();
    file.SkipString(); // all maps use the same chip sheet
    Expect(file, 0);
    Expect(file, 0);
}

FieldMapFile::Area ReadArea(CFile& file, int version)
{
    FieldMapFile::Area area{.place = ReadPlace(file), .type = file.ReadInt(), .size = file.ReadInt()};
    SkipInts(file, version >= kVersionWithRooms ? 1 : 0);
    area.flags = file.ReadDword();
    area.id = file.ReadInt();
    return area;
}

FieldMapFile::ObjectPlacement ReadPlacement(CFile& file, int version)
{
    return {ReadPlace(file), PlacementKind{file.ReadInt()}, version >= kVersionWithExtras ? file.ReadInt() : 0};
}

FieldMapFile::Link ReadLink(CFile& file, int version)
{
    return {ReadPlace(file), ReadPlace(file), file.ReadInt() != 0, file.ReadInt() != 0,
            version >= kVersionWithRooms ? file.ReadInt() : -1};
}

void ReadMasks(CFile& file, std::vector<FieldMapFile::Area>& areas)
{
    std::unordered_map<int, FieldMapFile::Area*> firstAreas;
    // try_emplace keeps the first area of an id, so later ones with the same id get no mask.
    for (FieldMapFile::Area& area : areas)
        firstAreas.try_emplace(area.id, &area);
    std::uint32_t bit = 1;
    for (const std::vector<std::int32_t>& ids : ReadIdLists(file))
    {
        for (const int id : ids)
            if (const auto area = firstAreas.find(id); area != firstAreas.end())
                area->second->mask |= bit;
        // Each list has its own bit: with the lists {3} and {3, 8}, area 3 gets mask 3 and area 8
        // gets mask 2. After 32 lists the bits start over.
        bit = std::rotl(bit, 1);
    }
}

} // namespace

bool FieldMapFile::Read(CFile& file)
{
    const int version = ReadVersion(file);
    if (version < kOldestVersion || version > kVersionWithExtras)
        return false;
    ReadFloor(file, *this);
    if (file.HasFailed())
        return false;

    areas = ReadList(file, 6, [&] { return ReadArea(file, version); });
    // This has to happen before ReadMasks, which keeps pointers into the list and should find only
    // areas that stay.
    std::erase_if(areas, [this](const Area& area) { return !Fits(area); });
    placements = ReadList(file, 3, [&] { return ReadPlacement(file, version); });
    links = ReadList(file, 6, [&] { return ReadLink(file, version); });
    treasureSpots = ReadList(file, 3, [&] { return TreasureSpot{ReadPlace(file), file.ReadInt()}; });
    // A list of records with four numbers each, which nothing here uses.
    SkipInts(file, file.ReadCount(16) * 4);
    ReadMasks(file, areas);
    if (version >= kVersionWithRooms)
        groupRooms = ReadIdLists(file);
    return !file.HasFailed();
}

bool FieldMapFile::Fits(const Area& area) const
{
    const auto [column, row] = area.place;
    // An area is one row high and grows to the right. The sum is made in 64 bits, as a huge size
    // from a file would overflow an int.
    return area.size >= 1 && row >= 0 && row < GetRowCount() && column >= 0 &&
           column + std::int64_t{area.size} * kColumnsOfBlock <= GetColumnCount();
}

std::optional<FieldMapFile> ReadFieldMapFile(int mapNo)
{
    const FIELDMAPINFO* info = mapNo < FieldMapNo::Count ? GetFieldTables().maps.Find(mapNo) : nullptr;
    CFile file;
    FieldMapFile map;
    if (!info || !file.OpenFromPack(g_contentPack.get(), info->MapFile) || !map.Read(file))
        return std::nullopt;
    return map;
}

} // namespace fieldmap
