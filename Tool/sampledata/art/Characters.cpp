/*
 * Turns drawings in the sprite language into character files that hold only coverage. A
 * "character" line opens a square picture, the lines up to the next such line are painted on it,
 * and MakeCharacter stores its alpha, so the colours of a drawing don't matter.
 */
#include "sampledata/art/Characters.h"

#include "engine/platform/file/File.h"
#include "sampledata/Text.h"
#include "sampledata/sprite/SpritePaint.h"

#include <cmath>

namespace sampledata
{
namespace
{

// Width, height, and how much of each pixel is covered.
std::vector<std::uint8_t> MakeCharacter(const paint::Picture& picture)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(picture.Width());
    file.WriteInt(picture.Height());
    // Row by row from the top, one byte per pixel: an alpha of 0.5 becomes 128.
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            file.WriteByte(static_cast<std::uint8_t>(std::lround(picture.At(x, y).a * 255)));
    return bytes;
}

} // namespace

void WriteCharacters(const Sources& sources, Content& content)
{
    const auto read = [&](const std::string& name) { return sources.Read(name); };
    const std::vector<SpriteLine> lines = ReadSpriteText(read, "Fonts/Characters.txt");
    for (auto line = lines.begin(); line != lines.end();)
    {
        // Steps past the heading here, because the outer loop has no step of its own and the inner
        // one must start at the first drawing line.
        SpriteWords words(*line++);
        if (!words.Take("character"))
            words.Fail("a drawing belongs to a character");
        const std::string character = ToSjis(words.Word("a character"));
        const int size = words.Integer("its size");
        words.End();
        paint::Picture picture(size, size);
        for (; line != lines.end() && line->words.front() != "character"; ++line)
            PaintSpriteLine(picture, {}, *line);
        // The size appears twice, as width and height: size 24 ends the name in "2424.fil".
        content.Add(archive::kFont, "Gaiji" + character + std::to_string(size) + std::to_string(size) + ".fil",
                    MakeCharacter(picture));
    }
}

} // namespace sampledata
