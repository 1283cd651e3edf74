/*
 * Loads a battle map from its file and saves it with the same order of fields. Load() checks the
 * magic text, then one MapReader goes through the lists; its flag stays false after the first bad
 * count, lists read later stay empty, and Load() throws the whole map away. Save() writes zero
 * counts for the lists that Load() skips, so their content is lost by loading and saving.
 */
#include "waza/map/MapFile.h"

#include "engine/platform/file/File.h"

#include <climits>

namespace
{

constexpr char kMagic[] = "MAPDATA";
// Three ints, a dword and a byte: 3 * 4 + 4 + 1.
constexpr int kCellBytes = 17;
// Just a lower bound for checking the count of layers; a complete layer is larger, as its size,
// motion and lists follow.
constexpr int kSmallestLayerBytes = 5;
constexpr int kMostCells = 0xFFFF; // each way
constexpr int kUnusedRectLists = 3;

// Of a whole map, far beyond those that are played on: each painted layer takes 7 MB, each placement an object.
constexpr int kMostLayers = 64;
constexpr int kMostPlacements = 4096;

// Reads a map, and remembers a count that cannot be true. The end of the file alone is no fault.
class MapReader
{
public:
    explicit MapReader(CFile& file) : m_file(file) {}

    bool IsGood() const { return m_isGood; }

    template <class T>
    void ReadList(std::vector<T>& list, int recordBytes, int most = INT_MAX)
    {
        // Must come before the next line, since reading the count may itself lower the flag.
        const int count = ReadCount(recordBytes);
        m_isGood = m_isGood && count <= most;
        list.resize(m_isGood ? count : 0);
        for (T& record : list)
            Read(record);
    }

    // Of the editor; battles have no use for them.
    void SkipList(int recordBytes) { Skip(std::int64_t{ReadCount(recordBytes)} * recordBytes); }
    // A pair takes at least 2 bytes, which is the first 2; the second turns pairs into strings, so
    // a count of 3 skips 6.
    void SkipStringPairs()
    {
        for (int strings = ReadCount(2) * 2; strings > 0; --strings)
            m_file.SkipString();
    }

private:
    // Tells whether the rest of the file can hold the records: 3 of 16 bytes need 48 more bytes.
    // The sign is tested first, because -1 as an unsigned number would be huge.
    bool Fits(std::int64_t count, int recordBytes)
    {
        m_isGood = m_isGood && count >= 0 && std::uint64_t(count) * recordBytes <= m_file.GetRemaining();
        return m_isGood;
    }

    // A refused count becomes 0, so callers neither loop nor skip on it.
    int ReadCount(int recordBytes)
    {
        const int count = m_file.ReadInt();
        return Fits(count, recordBytes) ? count : 0;
    }

    void Skip(std::int64_t bytes) { m_file.SetPosition(m_file.GetPosition() + bytes); }

    // The values in braces are read from left to right.
    void Read(Point& point) { point = {m_file.ReadInt(), m_file.ReadInt()}; }
    void Read(Rect& rect) { rect = {m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt()}; }
    void Read(std::string& text) { m_file.ReadString(text); }
    void Read(MapPlacement& place) { place = {m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt()}; }

    void Read(MapLayerData& layer)
    {
        layer.kind = m_file.ReadInt();
        layer.isHidden = m_file.ReadBool();
        ReadCells(layer);
        layer.motion = {m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt()};
        // The limit is shared by all layers: after 4000 placements in the first, the second may
        // have 96.
        ReadList(layer.placements, 16, m_placementsLeft);
        m_placementsLeft -= static_cast<int>(layer.placements.size());
        SkipList(12);
    }

    void ReadCells(MapLayerData& layer)
    {
        const int columns = m_file.ReadInt();
        const int rows = m_file.ReadInt();
        m_isGood = m_isGood && columns >= 0 && columns <= kMostCells && rows >= 0 && rows <= kMostCells;
        // 65535 * 65535 is beyond an int, hence 64 bits.
        const std::int64_t count = std::int64_t{columns} * rows;
        if (!Fits(count, kCellBytes))
            return;
        // Set after the check, so that a refused layer stays 0 by 0.
        layer.columns = columns;
        layer.rows = rows;
        // Such a layer keeps its size but gets no cells. The bytes still have to be passed over,
        // or the motion would be read from the middle of the grid.
        if (layer.isHidden && layer.kind != 0)
        {
            Skip(count * kCellBytes);
            return;
        }
        layer.cells.resize(count);
        for (MapCell& cell : layer.cells)
            cell = {m_file.ReadInt(), m_file.ReadInt(), m_file.ReadInt(), m_file.ReadDword(), m_file.ReadByte()};
    }

    CFile& m_file;
    bool m_isGood = true;
    int m_placementsLeft = kMostPlacements;
};

void WriteInts(CFile& file, std::initializer_list<int> values)
{
    for (const int value : values)
        file.WriteInt(value);
}

void Write(CFile& file, const Point& point)
{
    WriteInts(file, {point.x, point.y});
}

void Write(CFile& file, const Rect& rect)
{
    WriteInts(file, {rect.left, rect.top, rect.right, rect.bottom});
}

void Write(CFile& file, const std::string& text)
{
    file.WriteString(text);
}

void Write(CFile& file, const MapPlacement& place)
{
    WriteInts(file, {place.animation, place.number, place.x, place.y});
}

// WriteList() finds overloads where it is defined, and this one calls WriteList() in turn, so it
// is declared before and defined after it.
void Write(CFile& file, const MapLayerData& layer);

template <class T>
void WriteList(CFile& file, const std::vector<T>& list)
{
    file.WriteInt(static_cast<int>(list.size()));
    for (const T& record : list)
        Write(file, record);
}

void Write(CFile& file, const MapLayerData& layer)
{
    file.WriteInt(layer.kind);
    file.WriteBool(layer.isHidden);
    WriteInts(file, {layer.columns, layer.rows});
    for (int i = 0; i < layer.columns * layer.rows; ++i)
    {
        // Cells that were not kept go out as default ones without an image, so that the grid still
        // has columns times rows cells.
        const MapCell cell = std::size_t(i) < layer.cells.size() ? layer.cells[i] : MapCell{};
        WriteInts(file, {cell.image, cell.sourceX, cell.sourceY});
        file.WriteDword(cell.groundValue);
        file.WriteByte(cell.attributes);
    }
    const MapLayerMotion& motion = layer.motion;
    WriteInts(file, {motion.scrollRateX, motion.scrollRateY, motion.zoomRate, motion.driftSpeed, motion.driftAngle});
    WriteList(file, layer.placements);
    file.WriteInt(0); // extra records
}

} // namespace

const MapCell* MapLayerData::FindCell(int column, int row) const
{
    if (column < 0 || column >= columns || row < 0 || row >= rows)
        return nullptr;
    // With 10 columns, column 3 of row 2 is cell 23. The index can lie beyond the list even inside
    // the grid, when a hidden layer has no cells.
    const std::size_t index = std::size_t(row) * columns + column;
    return index < cells.size() ? &cells[index] : nullptr;
}

bool MapFile::Load(CFile& file)
{
    *this = {};
    if (file.GetString() != kMagic)
        return false;
    MapReader reader(file);
    reader.ReadList(layers, kSmallestLayerBytes, kMostLayers);
    reader.ReadList(ranges, 16);
    reader.ReadList(spawnPoints, 8);
    reader.ReadList(survivalPoints, 8);
    for (int list = 0; list < kUnusedRectLists; ++list)
        reader.SkipList(16);
    reader.ReadList(images, 1);
    reader.ReadList(animations, 1);
    reader.SkipStringPairs();
    groundLine = file.ReadInt();
    // Drops what was read before and after the bad count, so that no half map is left.
    if (!reader.IsGood())
        *this = {};
    return reader.IsGood();
}

void MapFile::Save(CFile& file) const
{
    file.WriteString(kMagic);
    WriteList(file, layers);
    WriteList(file, ranges);
    WriteList(file, spawnPoints);
    WriteList(file, survivalPoints);
    for (int list = 0; list < kUnusedRectLists; ++list)
        file.WriteInt(0);
    WriteList(file, images);
    WriteList(file, animations);
    file.WriteInt(0); // string pairs
    file.WriteInt(groundLine);
}
