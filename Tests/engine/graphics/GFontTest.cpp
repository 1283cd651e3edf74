/*
 * Builds small font files byte by byte, opens them with CGFont and checks the pixels that drawing
 * leaves and the boxes that measuring returns. MakeFont lays out the bytes, and Open writes them
 * to one fixed path in the temporary directory before the font reads them, so each call replaces
 * the file of the one before. The glyphs are a few pixels in size, which lets the expected
 * columns, alphas and edges be written out by hand. Further tests feed in damaged bytes, share a
 * font through CGFontManager and read a font made by the sample data writer.
 */
#include "engine/graphics/GFontManager.h"

#include "Damage.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/platform/file/File.h"
#include "host/Glyphs.h"
#include "sampledata/art/Font.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>

namespace
{

// MakeFont writes an array of these as raw memory, so order and size of the fields are the file
// format: four 16-bit numbers and a 32-bit one, 12 bytes without padding.
struct Glyph
{
    std::int16_t x = 0;
    std::int16_t y = 0;
    std::int16_t width = 0;
    std::int16_t height = 0;
    std::uint32_t position = 0;
};

// Numbers of glyphs, by the rule of the file format.
constexpr int kSpace = 0;
// Counted from the space: 0x41 - 0x20 = 33.
constexpr int kLetterA = 33;
constexpr int kKatakanaA = 112; // half-width, 0xB1
constexpr int kHiraganaA = 444; // 0x82A0

// A font whose glyphs all show the same pixels; advance 10.
std::vector<std::uint8_t> MakeFont(const std::map<int, Glyph>& glyphs, const std::vector<std::uint16_t>& pixels)
{
    std::vector<std::uint8_t> bytes;
    // The file writes into the vector, which is what the function returns.
    CFile file(bytes);
    file.WriteString("FNT");
    file.WriteInt(10);
    file.WriteInt(0);
    // The table ends at the highest number in use, so no key may be greater. Numbers that are not
    // given stay zero and have neither width nor height.
    std::vector<Glyph> table(kHiraganaA + 1);
    for (const auto& [number, glyph] : glyphs)
        table[number] = glyph;
    file.WriteCompressed(table.data(), static_cast<std::uint32_t>(table.size() * sizeof(Glyph)));
    file.Write(pixels.data(), static_cast<std::uint32_t>(pixels.size() * 2));
    return bytes;
}

// The file has to be closed before the font opens the same path; a failure at any step gives false
// and skips the rest.
bool Open(CGFont& font, const std::vector<std::uint8_t>& bytes)
{
    const std::string path = testing::TempDir() + "GFontTest.fnt";
    CFile file;
    return file.Open(path, host::OpenMode::Write) &&
           file.Write(bytes.data(), static_cast<std::uint32_t>(bytes.size())) && file.Close() &&
           font.Open(nullptr, path);
}

// Reads width times height pixels in one go, which relies on rows that follow each other without a
// gap.
std::vector<std::uint32_t> Pixels(CSurface& surface)
{
    return {surface.GetBits(), surface.GetBits() + surface.GetWidth() * surface.GetHeight()};
}

// A font pixel has its alpha in the high byte and its brightness in the low one.
constexpr std::uint16_t kFull = 0xFFFF;
// The hiragana dot sits one column right of the pen, so it cannot be mistaken for that of a
// letter.
const std::map<int, Glyph> kOneDot = {{kSpace, {0, 0, 0, 0, 0}},
                                      {kLetterA, {0, 0, 1, 1, 0}},
                                      {kKatakanaA, {0, 0, 1, 1, 0}},
                                      {kHiraganaA, {1, 0, 1, 1, 0}}};

} // namespace

TEST(GFont, MovesThePenByTheKindOfCharacter)
{
    CGFont font;
    ASSERT_TRUE(Open(font, MakeFont(kOneDot, {kFull})));
    // With an advance of 10 a half-width character moves the pen by 5 and a full-width one by 10.
    // In "A A" the pen stands at 0, 5 and 10, and the space at 5 leaves no dot.
    const struct
    {
        const char* text;
        std::vector<int> dots; // columns
    } cases[] = {
        {"AA", {0, 5}},   {"A A", {0, 10}}, {"\xB1\x41", {0, 5}}, // half-width katakana
        {"あA", {1, 10}}, {"A\nA", {0, 5}},                       // a line feed takes no room
        {"A漢A", {0, 5}},                                         // nor does a character that the font lacks
        {"A\x82", {0}},                                           // half a character at the end
    };
    for (const auto& [text, dots] : cases)
    {
        SCOPED_TRACE(text);
        CMemorySurface surface(20, 1);
        ASSERT_TRUE(font.Draw(surface, text, 0, 0, 0xFFFFFF));
        std::vector<int> drawn;
        for (int x = 0; x < 20; ++x)
            if (surface.GetBits()[x])
                drawn.push_back(x);
        EXPECT_EQ(drawn, dots);
    }
}

TEST(GFont, MixesBrightnessAndAlpha)
{
    // Full, half transparent, an opaque dark edge, nothing.
    CGFont font;
    ASSERT_TRUE(Open(font, MakeFont({{kLetterA, {0, 0, 4, 1, 0}}}, {0xFFFF, 0x80FF, 0xFF00, 0x0000})));
    CMemorySurface label(4, 1);
    font.Draw(label, "A", 0, 0, 0xFF8040);
    // The alpha comes from the font and the brightness scales the colour, so brightness 0 with
    // full alpha gives opaque black.
    EXPECT_EQ(Pixels(label), (std::vector<std::uint32_t>{0xFFFF8040, 0x80FF8040, 0xFF000000, 0}));

    CMemorySurface picture(4, 1);
    picture.Clear(0x40000000);
    font.DrawA(picture, "A", 0, 0, 0xFFFFFF);
    // The picture keeps its alpha of 0x40. White arrives in 256ths: 255 * 255 >> 8 = 0xFE and 255
    // * 128 >> 8 = 0x7F.
    EXPECT_EQ(Pixels(picture), (std::vector<std::uint32_t>{0x40FEFEFE, 0x407F7F7F, 0x40000000, 0x40000000}));
}

TEST(GFont, StaysInsideTheSurface)
{
    CGFont font;
    // Brightness 1 to 9, row by row, drawn in full blue: the blue byte then names the glyph pixel
    // that arrived.
    ASSERT_TRUE(Open(font, MakeFont({{kLetterA, {0, 0, 3, 3, 0}}},
                                    {0xFF01, 0xFF02, 0xFF03, 0xFF04, 0xFF05, 0xFF06, 0xFF07, 0xFF08, 0xFF09})));
    // The surface shows 2 by 2 pixels of the 3 by 3 glyph. Drawn at (-1, -1) it loses its first
    // row and column, which leaves 5, 6, 8 and 9; the last two places miss the surface altogether.
    const struct
    {
        int x, y;
        std::vector<std::uint32_t> blue;
    } cases[] = {
        {0, 0, {1, 2, 4, 5}},  {-1, -1, {5, 6, 8, 9}},        {1, 1, {0, 0, 0, 1}},
        {-3, 0, {0, 0, 0, 0}}, {0, 1000000000, {0, 0, 0, 0}},
    };
    for (const auto& [x, y, blue] : cases)
    {
        CMemorySurface surface(2, 2);
        font.Draw(surface, "A", x, y, 0x0000FF);
        std::vector<std::uint32_t> seen = Pixels(surface);
        for (std::uint32_t& pixel : seen)
            pixel &= 0xFF;
        EXPECT_EQ(seen, blue) << x << ", " << y;
    }
}

TEST(GFont, MeasuresText)
{
    CGFont font;
    ASSERT_TRUE(
        Open(font, MakeFont({{kSpace, {0, 0, 0, 0, 0}}, {kLetterA, {1, 3, 4, 7, 0}}, {kHiraganaA, {2, 1, 8, 9, 0}}},
                            {kFull})));
    // Boxes are left, top, right, bottom. For "Aあ" the pen moves by 5, so the right end is 5 + 2 +
    // 8 = 15, and the top is the smaller of 3 and 1.
    const struct
    {
        const char* text;
        Rect box;
    } cases[] = {
        {"", {0, 100, 0, 100}},  {"A", {1, 3, 5, 10}},    {"AA", {1, 3, 10, 10}},
        {"Aあ", {1, 1, 15, 10}}, {"あA", {2, 1, 15, 10}}, {"A\n", {1, 3, 0, 10}},
    };
    for (const auto& [text, box] : cases)
        EXPECT_EQ(font.GetTextRect(text), box) << text;
}

TEST(GFont, RefusesOtherFilesAndSurvivesDamage)
{
    // The second glyph claims a negative width and 30000 rows, though the file has just nine
    // pixels.
    const std::vector<std::uint8_t> good = MakeFont({{kLetterA, {0, 0, 3, 3, 0}}, {kLetterA + 1, {0, 0, -3, 30000, 0}}},
                                                    std::vector<std::uint16_t>(9, kFull));
    std::vector<std::uint8_t> other = good;
    other[0] = 'X';
    CGFont font;
    EXPECT_FALSE(Open(font, other));
    EXPECT_FALSE(Open(font, {'F', 'N', 'T', 0, 1}));

    CMemorySurface surface(8, 8);
    ASSERT_TRUE(Open(font, good));
    EXPECT_TRUE(font.Draw(surface, "BA", 0, 0, 0xFFFFFF)); // B has a negative width
    // The bad glyph still moves the pen by 5, so the next letter starts in column 5.
    EXPECT_EQ(surface.GetBits()[5], 0xFFFFFFFFu);

    ReadDamaged(
        good,
        [&](const std::vector<std::uint8_t>& bytes) {
            // Damaged bytes may be refused or accepted; either is fine, as long as drawing an
            // accepted font does no harm.
            if (Open(font, bytes))
                font.DrawA(surface, "ABAあ", -1, 0, 0xFFFFFF);
        },
        500);
}

TEST(GFontManager, SharesFontsWhileTheyAreUsed)
{
    CGFont font;
    // This font only serves to put the file in place; the manager opens it again by its path.
    ASSERT_TRUE(Open(font, MakeFont(kOneDot, {kFull})));
    const std::string path = testing::TempDir() + "GFontTest.fnt";
    CGFontManager manager;
    EXPECT_EQ(manager.Get(nullptr, path + "x"), nullptr);
    // Has to stay alive until the second Get, since sharing is expected only while somebody holds
    // the font.
    const std::shared_ptr<CGFont> first = manager.Get(nullptr, path);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(manager.Get(nullptr, path), first);
}

TEST(GFont, DrawsWhatTheFontWriterMakes)
{
    const sampledata::Bytes file = sampledata::MakeFont("IPAゴシック", 16, host::GlyphFont::kRegular, {'A', 0x82A0});
    CGFont font;
    ASSERT_TRUE(Open(font, {file.begin(), file.end()}));
    EXPECT_EQ(font.GetAdvance(), 16);
    const Rect box = font.GetTextRect("Aあ");
    // Glyph shapes depend on the font in use, so only limits are checked. The second character
    // starts at 8 and ends by 24; a width above 18 takes both of them.
    EXPECT_GT(box.Width(), 18);
    EXPECT_LE(box.right, 24);
    EXPECT_LE(box.bottom, 16);

    CMemorySurface surface(24, 16);
    font.Draw(surface, "Aあ", 0, 0, 0xFFFFFF);
    const std::vector<std::uint32_t> pixels = Pixels(surface);
    EXPECT_GT(std::ranges::count_if(pixels, [](std::uint32_t pixel) { return pixel >> 24 > 128; }), 40);
}
