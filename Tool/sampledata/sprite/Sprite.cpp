/*
 * Turns sprite texts into a sprite file and its pictures. A Reader takes the lines in order and
 * fills a SpriteSheet: lines with a keyword build cells, patterns and animes, the others are kept
 * as drawing commands of the newest cell. Finish must come after the last line, as it gives the
 * cells their places and turns the cell numbers in the chips into picture numbers. Paint later
 * draws a picture from the kept commands. WriteSprites runs all this for each source and hands the
 * results to the archive.
 */
#include "sampledata/sprite/Sprite.h"

#include "engine/collision/Shapes.h"
#include "engine/graphics/DrawMode.h"
#include "sampledata/Text.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>
#include <optional>

namespace sampledata
{

namespace
{

constexpr int kPictureSize = 2048; // what every drawing device can take
// A cell may be higher than kPictureSize; PackCells then starts a picture that is as high as the
// cell.
constexpr int kHighestCell = 8192;
constexpr int kGap = 2; // keeps neighbours out of smoothly scaled draws

template <class Value, std::size_t N>
using WordTable = std::pair<std::string_view, Value>[N];

// Takes the next word when the table has it.
template <class Value, std::size_t N>
std::optional<Value> TakeOne(SpriteWords& words, const WordTable<Value, N>& table)
{
    const auto entry = std::ranges::find(table, words.Peek(), [](const auto& row) { return row.first; });
    // The end of the line is checked as well, so that whatever Peek gives there is not taken for a
    // word.
    if (entry == std::end(table) || words.IsAtEnd())
        return std::nullopt;
    words.Take(entry->first);
    return entry->second;
}

constexpr WordTable<std::uint32_t, 3> kMirrors = {
    {"x", DrawMode::MirrorX}, {"y", DrawMode::MirrorY}, {"xy", DrawMode::MirrorMask}};

constexpr WordTable<std::uint32_t, 8> kModes = {
    {"gray", DrawMode::Gray},   {"dark", DrawMode::Dark}, {"light", DrawMode::Light}, {"half", DrawMode::Half},
    {"alpha", DrawMode::Alpha}, {"add", DrawMode::Add},   {"dec", DrawMode::Dec},     {"shadow", DrawMode::Shadow}};

Rect ReadRect(SpriteWords& words)
{
    Rect rect;
    for (int* edge : {&rect.left, &rect.top, &rect.right, &rect.bottom})
        *edge = words.Integer("an edge");
    if (rect.IsEmpty())
        words.Fail("right and bottom must be larger than left and top");
    return rect;
}

int ReadAngle(SpriteWords& words)
{
    // A full turn is 65536, so 90 degrees become 16384 and 1 degree becomes 182. Nothing wraps:
    // 360 gives 65536, and negative angles stay negative.
    return static_cast<int>(std::lround(words.Number("the angle") * 65536 / 360));
}

// "spin0..spin7" stands for eight names.
std::vector<std::string> ExpandRange(SpriteWords& words, const std::string& word)
{
    const std::size_t dots = word.find("..");
    if (dots == std::string::npos)
        return {word};
    const auto split = [&](const std::string& name) {
        // For a name of digits only, find_last_not_of gives npos and adding 1 wraps it to 0, which
        // leaves an empty stem.
        const std::size_t digits = name.find_last_not_of("0123456789") + 1;
        // Six digits at most keep std::stoi within an int.
        if (digits == name.size() || name.size() - digits > 6)
            words.Fail("\"" + word + "\" should run between two numbers");
        return std::pair(name.substr(0, digits), std::stoi(name.substr(digits)));
    };
    const auto [stem, first] = split(word.substr(0, dots));
    const auto [lastStem, last] = split(word.substr(dots + 2));
    if (stem != lastStem)
        words.Fail("both names of \"" + word + "\" should begin alike");
    std::vector<std::string> names;
    // Counts up or down: "spin7..spin5" gives spin7, spin6, spin5. The last name is added after
    // the loop, so equal ends give one name. Leading zeros are lost: "spin08..spin10" starts with
    // spin8.
    for (int number = first; number != last; number += first < last ? 1 : -1)
        names.push_back(stem + std::to_string(number));
    names.push_back(stem + std::to_string(last));
    return names;
}

// Takes a place for a cell out of the free rectangles: the topmost that is large enough.
bool TakeRoom(std::vector<Rect>& room, const Rect& size, Point& place)
{
    auto best = room.end();
    for (auto free = room.begin(); free != room.end(); ++free)
    {
        // The size starts at 0, 0, so its right and bottom are the width and height.
        const bool fits = free->Width() >= size.right && free->Height() >= size.bottom;
        if (fits &&
            (best == room.end() || free->top < best->top || (free->top == best->top && free->left < best->left)))
            best = free;
    }
    if (best == room.end())
        return false;
    // Copied first, because erase makes the iterator invalid.
    const Rect free = *best;
    room.erase(best);
    place = {free.left, free.top};
    const int right = free.left + size.right + kGap;
    const int bottom = free.top + size.bottom + kGap;
    // What is left becomes two strips: one to the right, only as high as the cell, and one below
    // over the full width. A cell of 100 by 50 in {0, 0, 500, 2048} leaves {102, 0, 500, 50} and
    // {0, 52, 500, 2048}. The low strip on the right is no loss, since PackCells brings no higher
    // cell afterwards. A strip may come out with a negative size; no cell fits into it, as cells
    // are never empty.
    room.push_back({right, free.top, free.right, bottom - kGap});
    room.push_back({free.left, bottom, free.right, free.bottom});
    return true;
}

// Keeps the state between lines: the current pattern, the current anime and whether a cell is open
// for drawing. Use one Reader for each sprite and call Finish once, because it moves the sheet
// out.
class Reader
{
public:
    explicit Reader(std::string baseName) : m_baseName(std::move(baseName)) {}

    void Read(const SpriteLine& line)
    {
        static constexpr std::pair<std::string_view, void (Reader::*)(SpriteWords&)> kStatements[] = {
            {"parts", &Reader::Parts}, {"cell", &Reader::Cell}, {"pattern", &Reader::Pattern},
            {"chip", &Reader::Chip},   {"cut", &Reader::Cut},   {"mirrored", &Reader::Mirrored},
            {"shape", &Reader::Shape}, {"part", &Reader::Part}, {"anime", &Reader::Anime},
            {"frame", &Reader::Frame},
        };
        SpriteWords words(line);
        for (const auto& [word, read] : kStatements)
        {
            if (words.Take(word))
            {
                (this->*read)(words);
                // A statement that leaves words unread is a mistake, so the methods below may
                // simply return when they have what they need.
                words.End();
                return;
            }
        }
        // Without a keyword the line is a drawing command for the newest cell. Chip, cut, shape
        // and part lines in between leave that cell open; an anime or a pattern without a size
        // closes it.
        if (!m_drawsCell)
            line.Fail("\"" + line.words[0] + "\" needs a cell, or a pattern with a size, to draw in");
        m_sheet.cells.back().drawing.push_back(line);
    }

    SpriteSheet Finish()
    {
        for (const auto& [name, number] : m_sheet.animes)
        {
            // An anime without frames shows the pattern of the same name, if there is one. Its
            // duration of 0 means one tick, as in Frame.
            std::vector<ANIMEFRAME>& frames = m_sheet.file.sequences[number].m_frames;
            if (const auto pattern = m_sheet.patterns.find(name); frames.empty() && pattern != m_sheet.patterns.end())
                frames.push_back({{pattern->second}, 0});
        }
        PackCells();
        return std::move(m_sheet);
    }

private:
    // An optional number and a name; without a number the next free one.
    template <class T>
    T& Enter(SpriteWords& words, std::vector<T>& table, std::map<std::string, int>& names)
    {
        const bool numbered = words.IsNumberNext();
        // The next free number follows the highest one used: after "pattern 5 a", a pattern
        // without a number gets 6. Numbers 0 to 4 can still be given explicitly.
        const int number = numbered ? words.Integer("the number") : static_cast<int>(table.size());
        if (number < 0 || number > 9999)
            words.Fail("numbers go from 0 to 9999");
        const std::string& name = words.Word("the name");
        // The names decide what is taken, not the table, because resize also fills skipped numbers
        // with blank entries.
        for (const auto& [otherName, other] : names)
        {
            if (other == number || otherName == name)
                words.Fail("name or number are taken by " + std::to_string(other) + " " + otherName);
        }
        names[name] = number;
        // Growing may move the whole table, so the reference holds only until the next Enter. That
        // is why Pattern and Anime remember a number and not a pointer.
        if (number >= static_cast<int>(table.size()))
            table.resize(number + 1);
        return table[number];
    }

    ANIMEPATTERN& CurrentPattern(SpriteWords& words)
    {
        // An anime line does not end the pattern: a later shape, part or chip still goes to the
        // last pattern read.
        if (m_pattern < 0)
            words.Fail("this belongs to a pattern");
        return m_sheet.file.patterns[m_pattern];
    }

    int AddCell(SpriteWords& words, const Rect& area)
    {
        // PackCells relies on the width limit: a wider cell would fit into no picture.
        if (area.Width() > kPictureSize || area.Height() > kHighestCell)
            words.Fail("a drawing is at most " + std::to_string(kPictureSize) + " wide and " +
                       std::to_string(kHighestCell) + " high");
        m_sheet.cells.push_back({area, {}, 0, {}});
        m_drawsCell = true;
        // The index stays valid to the end, since cells are only added and never reordered.
        return static_cast<int>(m_sheet.cells.size()) - 1;
    }

    void Parts(SpriteWords& words)
    {
        SpriteFile& file = m_sheet.file;
        file.isParts = true;
        file.version = words.Integer("the version");
        // The loop relies on End to throw while words remain; if it returned at an unknown word,
        // the loop would not finish. The other option loops below work alike.
        while (!words.IsAtEnd())
        {
            if (words.Take("model"))
                file.modelType = static_cast<std::int16_t>(words.Integer("the model type"));
            else if (words.Take("entry"))
                file.partEntry = file.patternEntry = static_cast<std::uint16_t>(words.Integer("the entry"));
            else if (words.Take("follows"))
                file.followsParent = true;
            else if (words.Take("raised"))
                file.isRaised = true;
            else
                words.End();
        }
    }

    // A named cell can be used by many chips. The cell of a pattern with a size has no name, so
    // only that pattern's first chip shows it.
    void Cell(SpriteWords& words)
    {
        const std::string& name = words.Word("the name");
        if (m_cellNames.contains(name))
            words.Fail("a cell of that name is there already");
        m_cellNames[name] = AddCell(words, ReadRect(words));
    }

    void Pattern(SpriteWords& words)
    {
        // Closed first, so that drawing after a pattern without a size is refused. AddCell opens
        // it again when there is a size.
        m_drawsCell = false;
        ANIMEPATTERN& pattern = Enter(words, m_sheet.file.patterns, m_sheet.patterns);
        m_pattern = static_cast<int>(&pattern - m_sheet.file.patterns.data());
        // Both stay 0xFFFF unless a part line gives entries; a single number replaces just the
        // first.
        pattern.m_nPart[0] = pattern.m_nPart[1] = 0xFFFF;
        if (words.IsAtEnd())
            return;
        const Rect area = ReadRect(words);
        ANIMECHIP chip;
        // Until PackCells runs, this holds a cell number, not a picture number.
        chip.m_nSurface = AddCell(words, area);
        // The area is in the pattern's own coordinates and may start below 0. An area of -20 -30
        // 20 10 is drawn just there, while its source becomes 0 0 40 40.
        chip.m_rcDest = area;
        chip.m_rcSrc = area.Shifted(-area.left, -area.top);
        ReadChipStyle(words, chip);
        AddChip(pattern, chip);
    }

    // The source rectangle counts from the cell's corner until the cells have their places.
    void Chip(SpriteWords& words)
    {
        const std::string& name = words.Word("the cell");
        const auto cell = m_cellNames.find(name);
        if (cell == m_cellNames.end())
            words.Fail("no cell is called " + name);
        const Rect& area = m_sheet.cells[cell->second].area;
        ANIMECHIP chip;
        chip.m_nSurface = cell->second;
        chip.m_rcDest = area;
        chip.m_rcSrc = area.Shifted(-area.left, -area.top);
        ReadChipStyle(words, chip);
        AddChip(CurrentPattern(words), chip);
    }

    // A rectangle of a picture that is painted elsewhere.
    void Cut(SpriteWords& words)
    {
        const std::string file = ToSjis(words.Word("the picture"));
        const auto known = std::ranges::find(m_otherPictures, file);
        ANIMECHIP chip;
        // Pictures painted elsewhere count down from -1, which keeps them apart from cell numbers
        // until PackCells. For a new picture the distance to the end is the index that push_back
        // is about to give it. It must be computed before push_back, which may invalidate the
        // iterator.
        chip.m_nSurface = -1 - static_cast<int>(known - m_otherPictures.begin());
        if (known == m_otherPictures.end())
            m_otherPictures.push_back(file);
        // This rectangle counts from the corner of the other picture and is final; PackCells does
        // not shift it. The target starts at 0, 0 until "at" moves it.
        chip.m_rcSrc = ReadRect(words);
        chip.m_rcDest = chip.m_rcSrc.Shifted(-chip.m_rcSrc.left, -chip.m_rcSrc.top);
        ReadChipStyle(words, chip);
        AddChip(CurrentPattern(words), chip);
    }

    void ReadChipStyle(SpriteWords& words, ANIMECHIP& chip)
    {
        chip.m_nParam = 256;
        while (!words.IsAtEnd())
        {
            if (words.Take("at"))
            {
                // Read in a statement of its own, because the order in which a call evaluates its
                // arguments is not fixed and the two numbers could be swapped.
                const int dx = words.Integer("the way to the right");
                chip.m_rcDest = chip.m_rcDest.Shifted(dx, words.Integer("the way down"));
            }
            else if (words.Take("size"))
            {
                // Keeps the left top corner and changes only the target; the source rectangle
                // stays as it is. So "at" and "size" may come in either order.
                chip.m_rcDest.right = chip.m_rcDest.left + words.Integer("the width");
                chip.m_rcDest.bottom = chip.m_rcDest.top + words.Integer("the height");
            }
            else if (words.Take("mirrored"))
                chip.m_nMode |= ReadMirror(words);
            else if (words.Take("alpha"))
                chip.m_nParam = words.Integer("the opacity");
            else if (words.Take("mode"))
            {
                const std::optional<std::uint32_t> mode = TakeOne(words, kModes);
                // Takes a word of the table or else a plain number. Modes add up when the word is
                // repeated, and they share m_nMode with the mirror bits.
                chip.m_nMode |= mode ? *mode : static_cast<std::uint32_t>(words.Integer("the draw mode"));
            }
            else
                words.End();
        }
    }

    static std::uint32_t ReadMirror(SpriteWords& words)
    {
        const std::optional<std::uint32_t> mirror = TakeOne(words, kMirrors);
        if (!mirror)
            words.Fail("mirrored is x, y or xy");
        return *mirror;
    }

    // The same bits as for a chip, but set in the flags of the pattern.
    void Mirrored(SpriteWords& words) { CurrentPattern(words).m_nFlags |= ReadMirror(words); }

    void Shape(SpriteWords& words)
    {
        ANIMEPATTERN& pattern = CurrentPattern(words);
        const int channel = words.Integer("the channel");
        if (channel < 0 || channel > 31)
            words.Fail("channels go from 0 to 31");
        // The first shape makes room for all channels; later calls change nothing. A pattern
        // without a shape line keeps an empty list.
        pattern.m_shapes.resize(32);
        if (!pattern.m_shapes[channel].IsEmpty())
            words.Fail("the channel has its shape already");
        pattern.m_shapes[channel].Add(ReadShape(words));
    }

    void Part(SpriteWords& words)
    {
        ANIMEPATTERN& pattern = CurrentPattern(words);
        while (!words.IsAtEnd())
        {
            if (words.Take("depth"))
                pattern.m_nDepth = words.Integer("the depth");
            else if (words.Take("entries"))
            {
                pattern.m_nPart[0] = static_cast<std::uint16_t>(words.Integer("the first entry"));
                if (words.IsNumberNext())
                    pattern.m_nPart[1] = static_cast<std::uint16_t>(words.Integer("the second entry"));
            }
            else if (words.Take("hides"))
                pattern.m_bPartFlag = 1;
            else if (words.Take("margins"))
            {
                for (int* edge :
                     {&pattern.m_rcPart.left, &pattern.m_rcPart.top, &pattern.m_rcPart.right, &pattern.m_rcPart.bottom})
                    *edge = words.Integer("a margin");
            }
            else
                words.End();
        }
    }

    void Anime(SpriteWords& words)
    {
        // The sequence stores the index, not the number: 8 directions are stored as 3.
        static constexpr int kDirections[] = {1, 2, 4, 8, 16, 24, 40};
        m_drawsCell = false;
        ANIMESEQUENCE& sequence = Enter(words, m_sheet.file.sequences, m_sheet.animes);
        m_anime = static_cast<int>(&sequence - m_sheet.file.sequences.data());
        // One past the last index of kDirections, so it differs from each mode that "directions"
        // can set.
        sequence.m_nDirMode = 7;
        while (!words.IsAtEnd())
        {
            if (words.Take("directions"))
            {
                const auto mode = std::ranges::find(kDirections, words.Integer("their number"));
                if (mode == std::end(kDirections))
                    words.Fail("there can be 1, 2, 4, 8, 16, 24 or 40 directions");
                sequence.m_nDirMode = static_cast<int>(mode - kDirections);
            }
            else if (words.Take("sides"))
                sequence.m_nMirrorMode = 1;
            else if (words.Take("quarters"))
                sequence.m_nMirrorMode = 2;
            else
                words.End();
        }
        // Enter returns only the entry, so the name is found by its number, which Enter lets just
        // one name have.
        for (const auto& [name, number] : m_sheet.animes)
        {
            if (number == m_anime)
                sequence.m_strName = ToSjis(name);
        }
    }

    // Several names are the layers of one frame, a range is a frame for each.
    void Frame(SpriteWords& words)
    {
        if (m_anime < 0)
            words.Fail("this belongs to an anime");
        // Stored as one less than the ticks: a frame of 1 tick has 0.
        const int duration = words.Integer("how many ticks it lasts") - 1;
        const std::vector<std::string> first = ExpandRange(words, words.Word("a pattern"));
        std::vector<ANIMEFRAME>& frames = m_sheet.file.sequences[m_anime].m_frames;
        for (const std::string& name : first)
            frames.push_back({{FindPattern(words, name)}, duration});
        // A range allows no further layers; words after it are refused by the End in Read.
        if (first.size() > 1)
            return;
        while (!words.IsAtEnd())
            frames.back().m_layers.push_back(FindPattern(words, words.Word("a pattern")));
        // Keeps the largest number of layers that a frame has.
        m_sheet.file.layerCount = std::max(m_sheet.file.layerCount, static_cast<int>(frames.back().m_layers.size()));
    }

    int FindPattern(SpriteWords& words, const std::string& name) const
    {
        // A dash is a layer without a pattern. Other names must have been read already, so
        // patterns stand above the frames that use them.
        if (name == "-")
            return -1;
        const auto pattern = m_sheet.patterns.find(name);
        if (pattern == m_sheet.patterns.end())
            words.Fail("no pattern is called " + name);
        return pattern->second;
    }

    // The highest cells first, each as far up as there is room; a full picture is followed by another one.
    void PackCells()
    {
        std::vector<SpriteCell>& cells = m_sheet.cells;
        // Sorts indices and leaves the cells where they are, because chips refer to them by
        // number. Cells of equal height keep the order of the source.
        std::vector<int> order(cells.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::stable_sort(order, std::greater(), [&](int cell) { return cells[cell].area.Height(); });

        double total = 0;
        int widest = 0;
        for (const SpriteCell& cell : cells)
        {
            // Each cell counts with its gap, and in double, so that many large cells do not
            // overflow.
            total += double(cell.area.Width() + kGap) * (cell.area.Height() + kGap);
            widest = std::max(widest, cell.area.Width());
        }
        // Aims at a square with 5 percent to spare, never narrower than the widest cell. Four
        // cells of 100 by 100 give a total of 41616, whose root is 204, so the width is 214. They
        // end up two by two in a picture of 202 by 202.
        const int width = std::clamp(static_cast<int>(std::sqrt(total) * 1.05), widest, kPictureSize);
        std::vector<Rect> room; // of the last picture
        for (const int number : order)
        {
            SpriteCell& cell = cells[number];
            const Rect size{0, 0, cell.area.Width(), cell.area.Height()};
            // Only the last picture is tried, so earlier ones are not filled up any more. For the
            // first cell there is no room yet, which starts the first picture.
            if (!TakeRoom(room, size, cell.place))
            {
                // The first picture has no number and the second gets 2: "hero.png", then
                // "hero2.png".
                const std::string count = m_sheet.pictures.empty() ? "" : std::to_string(m_sheet.pictures.size() + 1);
                m_sheet.pictures.push_back({ToSjis(m_baseName + count + ".png"), 0, 0});
                // Wide enough for the widest cell and high enough for this one, so the second
                // TakeRoom finds a place.
                room = {{0, 0, width, std::max(kPictureSize, size.bottom)}};
                TakeRoom(room, size, cell.place);
            }
            cell.picture = static_cast<int>(m_sheet.pictures.size()) - 1;
            SpritePicture& picture = m_sheet.pictures.back();
            // The picture grows only to the cells' far edges, without the gap after them or the
            // unused room.
            picture.width = std::max(picture.width, cell.place.x + size.right);
            picture.height = std::max(picture.height, cell.place.y + size.bottom);
        }

        std::vector<std::string>& images = m_sheet.file.images;
        for (const SpritePicture& picture : m_sheet.pictures)
            images.push_back(picture.name);
        for (ANIMEPATTERN& pattern : m_sheet.file.patterns)
        {
            for (ANIMECHIP& chip : pattern.m_chips)
            {
                if (chip.m_nSurface < 0)
                {
                    // The other pictures follow the painted ones. With two painted pictures, -1
                    // becomes 2 and -2 becomes 3.
                    chip.m_nSurface = static_cast<int>(images.size()) - 1 - chip.m_nSurface;
                    continue;
                }
                // Looked up before the next line overwrites the cell number with the picture
                // number. At place 102, 0 a source of 0 0 40 40 becomes 102 0 142 40.
                const SpriteCell& cell = cells[chip.m_nSurface];
                chip.m_nSurface = cell.picture;
                chip.m_rcSrc = chip.m_rcSrc.Shifted(cell.place.x, cell.place.y);
            }
        }
        // Added only now, because the loop above needs the size of the list with the painted
        // pictures alone.
        images.insert(images.end(), m_otherPictures.begin(), m_otherPictures.end());
    }

    std::string m_baseName;
    SpriteSheet m_sheet;
    // Gives the index in m_sheet.cells.
    std::map<std::string, int> m_cellNames;
    // The order counts: index 0 is stored in chips as -1, index 1 as -2.
    std::vector<std::string> m_otherPictures;
    // Index in the file's patterns, -1 before the first one; m_anime does the same for sequences.
    int m_pattern = -1;
    int m_anime = -1;
    bool m_drawsCell = false;
};

std::string BaseName(const std::string& source)
{
    return std::filesystem::path(source).stem().string();
}

} // namespace

std::vector<std::uint32_t> SpriteSheet::Paint(int picture) const
{
    const SpritePicture& sheet = pictures[picture];
    // Starts with zeros, which remain in the gaps between cells. The cast comes before the product
    // so that it is not computed in int.
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(sheet.width) * sheet.height);
    for (const SpriteCell& cell : cells)
    {
        if (cell.picture != picture)
            continue;
        // Each cell is painted on a piece of its own, so strokes beyond its area are cut off and
        // cannot reach a neighbour.
        paint::Picture piece(cell.area.Width(), cell.area.Height());
        // Moves the left top corner of the area to 0, 0: an area from -20, -30 is shifted by 20,
        // 30.
        PaintDrawing(piece, {static_cast<float>(-cell.area.left), static_cast<float>(-cell.area.top)}, cell.drawing);
        const std::vector<std::uint32_t> painted = piece.Pixels();
        for (int y = 0; y < piece.Height(); ++y)
        {
            std::copy_n(painted.begin() + std::ptrdiff_t{y} * piece.Width(), piece.Width(),
                        pixels.begin() + std::ptrdiff_t{cell.place.y + y} * sheet.width + cell.place.x);
        }
    }
    return pixels;
}

std::unique_ptr<collision::CShape> ReadShape(SpriteWords& words)
{
    using namespace collision;
    const auto n = [&] { return words.Integer("a coordinate or size"); };
    // Braces, since they keep the order of the words.
    if (words.Take("box"))
    {
        // Four numbers are edges and give a flat rectangle by its middle and size: 10 20 50 40 has
        // its middle at 30, 30 and is 40 by 20. The middle is a whole number, so edges 0 and 5
        // give 2. Two more numbers make it a box with depth.
        const std::array v{n(), n(), n(), n()};
        if (!words.IsNumberNext())
            return std::make_unique<CRotatableRect>((v[0] + v[2]) / 2, (v[1] + v[3]) / 2, v[2] - v[0], v[3] - v[1], 0);
        const std::array z{n(), n()};
        return std::make_unique<CBox>(v[0], v[1], v[2], v[3], z[0], z[1]);
    }
    if (words.Take("circle"))
    {
        const std::array v{n(), n(), n()};
        return std::make_unique<CCircle>(v[0], v[1], v[2]);
    }
    if (words.Take("sphere"))
    {
        const std::array v{n(), n(), n(), n()};
        return std::make_unique<CSphere>(v[0], v[1], v[2], v[3]);
    }
    if (words.Take("line"))
    {
        const std::array v{n(), n(), n(), n()};
        return std::make_unique<C2DLineSegment>(v[0], v[1], v[2], v[3]);
    }
    if (words.Take("dot"))
    {
        const std::array v{n(), n()};
        return std::make_unique<C2DDot>(v[0], v[1]);
    }
    if (words.Take("turned"))
    {
        // Unlike "box", these go to the constructor as they are, with the angle in degrees after
        // them.
        const std::array v{n(), n(), n(), n()};
        return std::make_unique<CRotatableRect>(v[0], v[1], v[2], v[3], ReadAngle(words));
    }
    if (words.Take("turnedbox"))
    {
        const std::array center{n(), n(), n()};
        const std::array size{n(), n(), n()};
        const std::array angles{ReadAngle(words), ReadAngle(words), ReadAngle(words)};
        return std::make_unique<CRotatableBox>(center, size, angles[0], angles[1], angles[2]);
    }
    words.Fail("a shape is a box, turned, turnedbox, circle, sphere, line or dot");
}

SpriteSheet ReadSprite(const std::vector<SpriteLine>& lines, const std::string& baseName)
{
    Reader reader(baseName);
    // Each line carries its own place, so a mistake is reported there and not just for the sprite
    // as a whole.
    for (const SpriteLine& line : lines)
        At(line.place, [&] { reader.Read(line); });
    return reader.Finish();
}

SpriteSheet ReadSprite(const SpriteReader& read, const std::string& name)
{
    return ReadSprite(ReadSpriteText(read, name), BaseName(name));
}

void AddPictures(const std::shared_ptr<const SpriteSheet>& sheet, Content& content)
{
    for (int i = 0; i < static_cast<int>(sheet->pictures.size()); ++i)
    {
        // Each callback shares the sheet, which keeps it alive until the last picture is painted.
        content.AddLater(archive::kSprite, sheet->pictures[i].name, [sheet, i] {
            const std::vector<std::uint32_t> pixels = sheet->Paint(i);
            const SpritePicture& picture = sheet->pictures[i];
            return ToPng({pixels.data(), picture.width, picture.height, picture.width}, PngKind::ColorAlpha);
        });
    }
}

void WriteSprites(const Sources& sources, Content& content)
{
    const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
    for (const std::string& name : sources.List("Sprites", ".txt"))
    {
        At(name, [&] {
            const auto sheet = std::make_shared<const SpriteSheet>(ReadSprite(read, name));
            // The file can be written before any picture is painted, since Finish has already set
            // the image names and source rectangles. A parts line in the source decides the
            // extension.
            content.Add(archive::kSprite, ToSjis(BaseName(name) + (sheet->file.isParts ? ".prt" : ".spm")),
                        sheet->file.Write());
            AddPictures(sheet, content);
        });
    }
}

} // namespace sampledata
