/*
 * Turns the sources in Arenas/ into map files, their pictures and the table of maps. ReadArenas
 * parses each source into an Arena, which holds map data and the lines still to be painted.
 * WriteArenas paints them: the pictures of a map's layers also decide its cells, so the map is
 * saved last, in a task that runs later. SaveMapTable reads the sources anew and needs no
 * painting, only names, rows and objects.
 */
#include "sampledata/arena/Arenas.h"

#include "engine/platform/file/File.h"
#include "sampledata/Text.h"
#include "sampledata/arena/Landscape.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/sprite/Sprite.h"
#include "waza/map/MapFile.h"
#include "waza/map/MapGroupManager.h"

#include <algorithm>
#include <memory>

namespace sampledata
{
namespace
{

constexpr int kMapRows = 57; // the terrains of the field name rows up to the last

// A picture that a source paints: a layer of its map, or one that stands by itself.
struct Painting
{
    std::string name; // entry of the archive
    int width = 0;
    int height = 0;
    std::vector<SpriteLine> lines;
    // Index of the layer in the map, and of its picture among the map's images. With -1 the
    // picture is not cut into cells.
    int layer = -1;
};

struct Arena
{
    std::string source = {}; // "Arenas/Quay.txt"
    std::string file;        // without its ending
    std::string title;       // empty in a source that only has pictures
    // Takes the rows that no source lists by number; see FindArena.
    bool fillsRows = false;
    std::vector<int> rows;
    Point size;
    int groundValue = 0;
    MapFile map;
    std::vector<MapObjectEntry> objects;
    std::vector<Painting> paintings;
};

// Reads one source line by line. A known first word calls its method, which fills the arena; any
// other line belongs to the painting begun last. The order of lines matters: "map" gives the size
// that later layers take over, "ground" the height of later spawn points, and "place" and "drift"
// go to the latest layer.
class ArenaReader
{
public:
    explicit ArenaReader(std::string file) { m_arena.file = std::move(file); }

    Arena Read(const std::vector<SpriteLine>& lines)
    {
        static constexpr std::pair<std::string_view, void (ArenaReader::*)(SpriteWords&)> kWords[] = {
            {"map", &ArenaReader::Map},     {"rows", &ArenaReader::Rows},       {"ground", &ArenaReader::Ground},
            {"range", &ArenaReader::Range}, {"spawn", &ArenaReader::Spawn},     {"survival", &ArenaReader::Survival},
            {"layer", &ArenaReader::Layer}, {"picture", &ArenaReader::Picture}, {"place", &ArenaReader::Place},
            {"drift", &ArenaReader::Drift}, {"object", &ArenaReader::Object},
        };
        for (const SpriteLine& line : lines)
        {
            SpriteWords words(line);
            const auto row = std::ranges::find_if(kWords, [&](const auto& entry) { return words.Take(entry.first); });
            if (row != std::end(kWords))
            {
                (this->*row->second)(words);
                words.End();
            }
            else if (m_arena.paintings.empty())
                line.Fail("a layer or a picture must begin before anything is painted");
            else
                m_arena.paintings.back().lines.push_back(line);
        }
        // The arena is moved out, so a reader serves for one source only.
        return std::move(m_arena);
    }

private:
    static Point ReadSize(SpriteWords& words)
    {
        // Values in braces are read from left to right, so the width comes before the height.
        // Arguments in parentheses would have no such order.
        const Point size{words.Integer("the width"), words.Integer("the height")};
        if (size.x < 1 || size.y < 1)
            words.Fail("the size is too small");
        return size;
    }

    MapLayerData& GetLayer(const SpriteWords& words)
    {
        if (m_arena.map.layers.empty())
            words.Fail("this belongs to a layer");
        return m_arena.map.layers.back();
    }

    void Map(SpriteWords& words)
    {
        m_arena.title = ToSjis(words.Word("the name"));
        m_arena.size = ReadSize(words);
    }

    void Rows(SpriteWords& words)
    {
        m_arena.fillsRows = words.Take("all");
        while (!words.IsAtEnd())
        {
            m_arena.rows.push_back(words.Integer("a row of the map table"));
            // Rows run from 0 to 56, the ones that SaveMapTable fills.
            if (m_arena.rows.back() < 0 || m_arena.rows.back() >= kMapRows)
                words.Fail("the map table has no such row");
        }
    }

    void Ground(SpriteWords& words)
    {
        m_arena.map.groundLine = words.Integer("the ground line");
        m_arena.groundValue = words.Integer("the ground value");
    }

    void Range(SpriteWords& words)
    {
        m_arena.map.ranges.push_back({words.Integer("the left edge"), words.Integer("the top"),
                                      words.Integer("the right edge"), words.Integer("the bottom")});
    }

    // The ground line is copied now, so a "ground" line further down does not move this point.
    void Spawn(SpriteWords& words) { m_arena.map.spawnPoints.push_back({words.Integer("x"), m_arena.map.groundLine}); }

    void Survival(SpriteWords& words)
    {
        m_arena.map.survivalPoints.push_back({words.Integer("x"), m_arena.map.groundLine});
    }

    void Layer(SpriteWords& words)
    {
        // Taken before the layer is added, so the first is 0. Each layer adds exactly one image,
        // which keeps both lists in step: the second layer of "ArenaQuay" paints "ArenaQuay1.png",
        // image 1.
        const int number = static_cast<int>(m_arena.map.layers.size());
        MapLayerData& layer = m_arena.map.layers.emplace_back();
        layer.kind = words.Integer("the kind of layer");
        const Point size = words.IsNumberNext() ? ReadSize(words) : m_arena.size;
        // Without a size of its own and without a "map" line before it, a layer has the size 0.
        // That would pass as a multiple of 16, hence the test for less than 1.
        if (size.x < 1 || size.x % kMapCellSize != 0 || size.y % kMapCellSize != 0)
            words.Fail("a layer is made of whole cells of 16 pixels");
        layer.columns = size.x / kMapCellSize;
        layer.rows = size.y / kMapCellSize;
        if (words.Take("scroll"))
        {
            layer.motion.scrollRateX = words.Integer("the rate across");
            layer.motion.scrollRateY = words.Integer("the rate upwards");
        }
        if (words.Take("zoom"))
            layer.motion.zoomRate = words.Integer("the share of the zoom");
        m_arena.map.images.push_back(m_arena.file + std::to_string(number) + ".png");
        m_arena.paintings.push_back({m_arena.map.images.back(), size.x, size.y, {}, number});
    }

    void Picture(SpriteWords& words)
    {
        const std::string name = ToSjis(words.Word("the name")) + ".png";
        const Point size = ReadSize(words);
        m_arena.paintings.push_back({name, size.x, size.y, {}});
    }

    void Place(SpriteWords& words)
    {
        std::vector<std::string>& sprites = m_arena.map.animations;
        const std::string sprite = ToSjis(words.Word("the sprite")) + ".spm";
        // A sprite placed again reuses its entry. For a new one the search ends at the size of the
        // list, which is the index it gets when it is appended.
        const int entry = static_cast<int>(std::ranges::find(sprites, sprite) - sprites.begin());
        if (entry == std::ssize(sprites))
            sprites.push_back(sprite);
        GetLayer(words).placements.push_back(
            {entry, words.Integer("the animation"), words.Integer("x"), words.Integer("y")});
    }

    void Object(SpriteWords& words)
    {
        m_arena.objects.push_back(
            {words.Integer("the animation"), words.Integer("the move group"), words.Integer("the move"), 0});
    }

    void Drift(SpriteWords& words)
    {
        MapLayerMotion& motion = GetLayer(words).motion;
        motion.driftSpeed = words.Integer("the speed");
        // A full turn of 360 degrees becomes 65536, so 90 becomes 16384. Multiplying first keeps
        // the fraction that dividing first would lose.
        motion.driftAngle = words.Integer("the angle") * 65536 / 360;
    }

    Arena m_arena;
};

Bytes ToFile(const host::PictureView& picture)
{
    // Takes the rows as lying one behind the other without a gap, which holds for the pictures of
    // AddPainting.
    const std::span pixels(picture.pixels, std::size_t(picture.width) * picture.height);
    // The top byte of a pixel is its alpha. A single pixel below 255 makes the whole file one with
    // alpha.
    const bool isOpaque = std::ranges::all_of(pixels, [](std::uint32_t pixel) { return pixel >> 24 == 255; });
    return ToPng(picture, isOpaque ? PngKind::Color : PngKind::ColorAlpha);
}

bool IsCellPainted(const std::vector<std::uint32_t>& pixels, int width, int column, int row)
{
    for (int y = row * kMapCellSize; y < (row + 1) * kMapCellSize; ++y)
    {
        // `width` is in pixels, while column and row count cells. One pixel that is not fully
        // transparent is enough.
        const auto line = std::span(pixels).subspan(std::size_t(y) * width + column * kMapCellSize, kMapCellSize);
        if (std::ranges::any_of(line, [](std::uint32_t pixel) { return pixel >> 24 != 0; }))
            return true;
    }
    return false;
}

// Each painted cell shows its own place of the picture, from which the empty rows at the top are left out. Answers
// how many pixels that is.
int CutCells(MapLayerData& layer, int image, const std::vector<std::uint32_t>& pixels)
{
    // Cells lie row by row. Those that nothing is painted in keep their default value.
    layer.cells.resize(std::size_t(layer.columns) * layer.rows);
    int firstRow = -1;
    for (int row = 0; row < layer.rows; ++row)
    {
        for (int column = 0; column < layer.columns; ++column)
        {
            if (!IsCellPainted(pixels, layer.columns * kMapCellSize, column, row))
                continue;
            firstRow = firstRow < 0 ? row : firstRow;
            // The place is counted from the first painted row. If that is row 3, the cell in
            // column 2 of row 5 shows the place 32, 32 of the picture, and 48 pixels are cut off
            // the top.
            layer.cells[row * layer.columns + column] = {image, column * kMapCellSize, (row - firstRow) * kMapCellSize};
        }
    }
    // A layer without any paint has no first row; it answers 0 and keeps its picture whole.
    return std::max(firstRow, 0) * kMapCellSize;
}

void MarkGround(Arena& arena)
{
    const int row = arena.map.groundLine / kMapCellSize;
    for (MapLayerData& layer : arena.map.layers)
        for (int column = 0; layer.kind == 0 && layer.FindCell(column, row); ++column)
            layer.cells[row * layer.columns + column].groundValue = arena.groundValue;
}

void AddPainting(Content& content, Arena& arena, const Painting& painting)
{
    const std::vector<std::uint32_t> pixels = PaintLandscape(painting.width, painting.height, painting.lines).Pixels();
    // The rows cut off here must be the ones that the cells were shifted by, so both come from the
    // same answer of CutCells.
    const int top = painting.layer < 0 ? 0 : CutCells(arena.map.layers[painting.layer], painting.layer, pixels);
    content.Add(archive::kPicture, painting.name,
                ToFile({pixels.data() + top * painting.width, painting.width, painting.height - top, painting.width}));
}

// The cells of a map are only known when its layers are painted.
void AddArena(Content& content, const Arena& source)
{
    if (source.title.empty())
    {
        // AddPainting wants an arena that it may change, so a copy is handed in, although pictures
        // without a layer leave it alone.
        Arena arena = source;
        for (const Painting& painting : arena.paintings)
            AddPainting(content, arena, painting);
        return;
    }
    // The task owns a copy of the arena, because the list in WriteArenas is gone when it runs, and
    // changes that copy while painting. The content is held by reference and must outlive the
    // task.
    content.AddLater(archive::kPicture, source.file + ".map", [arena = source, &content]() mutable {
        for (const Painting& painting : arena.paintings)
            AddPainting(content, arena, painting);
        MarkGround(arena);
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        arena.map.Save(file);
        return Bytes(bytes.begin(), bytes.end());
    });
}

std::vector<Arena> ReadArenas(const Sources& sources)
{
    // Reading goes through the sources, so that each file read this way gets its stamp.
    const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
    std::vector<Arena> arenas;
    for (const std::string& name : sources.List("Arenas", ".txt"))
    {
        At(name, [&] {
            // "Arenas/Quay.txt" becomes "ArenaQuay", the stem of the map file and of its layers'
            // pictures.
            arenas.push_back(ArenaReader("Arena" + ToSjis(std::filesystem::path(name).stem().string()))
                                 .Read(ReadSpriteText(read, name)));
            arenas.back().source = name;
        });
    }
    return arenas;
}

const Arena& FindArena(const std::vector<Arena>& arenas, int row)
{
    // A row listed by number wins over "rows all". If several sources claim it, the first by file
    // name gets it, as the list is sorted.
    auto found = std::ranges::find_if(arenas, [=](const Arena& arena) { return std::ranges::count(arena.rows, row); });
    if (found == arenas.end())
        found = std::ranges::find_if(arenas, &Arena::fillsRows);
    if (found == arenas.end())
        throw std::runtime_error("no source in Arenas/ has the row " + std::to_string(row) + " of the map table");
    return *found;
}

} // namespace

void WriteArenas(const Sources& sources, Content& content)
{
    for (const Arena& arena : ReadArenas(sources))
        At(arena.source, [&] { AddArena(content, arena); });
}

void SaveMapTable(const Sources& sources, Content& content)
{
    const std::vector<Arena> arenas = ReadArenas(sources);
    CMapGroupManager table;
    std::vector<Identifier> identifiers;
    // Every row gets an entry, in order, so that the position in the table equals the row number.
    // A row that no source covers ends the step with an error.
    for (int row = 0; row < kMapRows; ++row)
    {
        const Arena& arena = FindArena(arenas, row);
        CMapGroup& map = table.Append();
        map.name = arena.title;
        // One arena may fill many rows; the number keeps their header names apart, while the file
        // name below stays the same for all of them.
        map.headerName = arena.file + std::to_string(row);
        map.fileName = arena.file;
        map.saveIndex = row;
        map.saveFlag = 1;
        map.objects = arena.objects;
        identifiers.push_back({row, map.name, map.headerName});
        content.AddNumber("battle map", row);
    }
    table.Save(ToolForm::Binary);
    table.Save(ToolForm::Text);
    AddIdentifiers(content, table.GetPaths(), identifiers);
}

} // namespace sampledata
