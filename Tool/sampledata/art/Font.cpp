/*
 * Draws bitmap fonts from installed typefaces and hands them to the content as work for later. The
 * character sets are gathered first, because the Japanese one depends on what the source texts
 * contain. A row of Fonts/Fonts.tsv then picks a set, a cell height and a family. When its work
 * runs, the glyphs are drawn into one long run of pixels, and a table ordered by character code
 * notes where each picture begins.
 */
#include "sampledata/art/Font.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "host/Glyphs.h"
#include "host/Text.h"

#include <set>
#include <sstream>
#include <stdexcept>

namespace sampledata
{
namespace
{

// Goes into the file as it lies in memory, so the order and sizes of the fields, 12 bytes
// together, belong to the format. Numbers without a character keep the zeros.
struct GlyphRecord
{
    std::int16_t x = 0;
    std::int16_t y = 0;
    std::int16_t width = 0;
    std::int16_t height = 0;
    // Counted in bytes from the first pixel of the font, not in pixels.
    std::uint32_t position = 0;
};

constexpr unsigned kFirstSymbol = 0x8140;
constexpr unsigned kLastSymbol = 0x84BE; // kana and other alphabets lie between
constexpr unsigned kFirstKanji = 0x889F;
constexpr unsigned kLastCommonKanji = 0x9872;

// Place of a character in the font's table.
std::size_t GlyphNumber(unsigned code)
{
    // ASCII takes 0 to 94. Codes below 0x20 would wrap around, and 0x7F would share 95 with 0xA0,
    // so the character sets leave them out.
    if (code < 0x80)
        return code - 0x20;
    if (code < 0x100)
        return code - 0xA0 + 95;
    const unsigned lead = code >> 8;
    // A lead byte has 189 places, for second bytes 0x40 to 0xFC. Leads 0xA0 to 0xDF are not used,
    // so 0x9F counts as 30 and 0xE0 goes on with 31. 0x889F becomes 159 + 7 * 189 + 95 = 1577.
    return 159 + (lead - (lead < 0xA0 ? 0x81 : 0xC1)) * 189 + (code & 0xFF) - 0x40;
}

std::set<unsigned> AsciiCharacters()
{
    std::set<unsigned> codes;
    for (unsigned code = 0x20; code < 0x7F; ++code)
        codes.insert(code);
    return codes;
}

std::set<unsigned> JapaneseCharacters(const Sources& sources)
{
    std::set<unsigned> codes = AsciiCharacters();
    for (unsigned code = 0xA1; code < 0xE0; ++code)
        codes.insert(code);
    // Counting through a range also meets second bytes that no character has; the condition passes
    // over them.
    for (const auto& [first, last] : {std::pair{kFirstSymbol, kLastSymbol}, std::pair{kFirstKanji, kLastCommonKanji}})
        for (unsigned code = first; code <= last; ++code)
            if ((code & 0xFF) >= 0x40 && (code & 0xFF) <= 0xFC && (code & 0xFF) != 0x7F)
                codes.insert(code);
    for (const char* ending : {".txt", ".tsv"})
        for (const std::string& name : sources.List("", ending))
        {
            const std::string text = host::FromUtf8(sources.Read(name));
            // Goes by whole characters, since a second byte can look like ASCII. One-byte codes
            // are not taken from the texts: tabs and line ends among them have no place in the
            // table.
            for (std::size_t at = 0; at < text.size(); at += sjis::CharLength(text, at))
                if (const unsigned code = sjis::CharCode(text, at); code > 0xFF)
                    codes.insert(code);
        }
    return codes;
}

} // namespace

Bytes MakeFont(const std::string& family, int height, int weight, const std::vector<unsigned>& characters)
{
    host::GlyphFont font(family, height / 2, height, weight);
    std::vector<GlyphRecord> glyphs;
    std::vector<std::uint16_t> pixels; // alpha, then brightness
    for (const unsigned code : characters)
    {
        const std::size_t number = GlyphNumber(code);
        if (number >= glyphs.size())
            glyphs.resize(number + 1);
        const host::GlyphPicture picture = font.Draw(code);
        // The position is taken before the pixels are added, two bytes for each one already there.
        glyphs[number] = {static_cast<std::int16_t>(picture.left), static_cast<std::int16_t>(picture.top),
                          static_cast<std::int16_t>(picture.width), static_cast<std::int16_t>(picture.height),
                          static_cast<std::uint32_t>(pixels.size() * 2)};
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x)
            {
                const int alpha = picture.coverage[y * picture.pitch + x];
                // Coverage 0x80 gives 0x80FF, and 0 gives 0, so empty places are all zeros.
                pixels.push_back(static_cast<std::uint16_t>(alpha << 8 | (alpha ? 0xFF : 0)));
            }
    }

    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteString("FNT");
    file.WriteInt(height);
    file.WriteInt(0);
    file.WriteCompressed(glyphs.data(), static_cast<std::uint32_t>(glyphs.size() * sizeof(GlyphRecord)));
    file.Write(pixels.data(), static_cast<std::uint32_t>(pixels.size() * 2));
    return {bytes.begin(), bytes.end()};
}

void WriteFonts(const Sources& sources, Content& content)
{
    const std::set<unsigned> ascii = AsciiCharacters();
    const std::set<unsigned> japanese = JapaneseCharacters(sources);
    std::istringstream lines(sources.Read("Fonts/Fonts.tsv"));
    for (std::string line; std::getline(lines, line);)
    {
        if (line.empty() || line[0] == '#')
            continue;
        std::istringstream columns(line);
        std::string name, weight, characters, family;
        int height = 0;
        // The family is the rest of the line, because its name may contain spaces. A row without
        // one fails here as well.
        if (!(columns >> name >> height >> weight >> characters >> std::ws) || !std::getline(columns, family))
            throw std::runtime_error("Fonts.tsv: " + line);
        const std::set<unsigned>& codes = characters == "ascii" ? ascii : japanese;
        // The work may run after this function has returned, so it holds copies of the row and the
        // codes.
        content.AddLater(archive::kFont, name + ".fnt", [=, codes = std::vector(codes.begin(), codes.end())] {
            return MakeFont(host::FromUtf8(family), height,
                            weight == "bold" ? host::GlyphFont::kHeavy : host::GlyphFont::kRegular, codes);
        });
    }
}

} // namespace sampledata
