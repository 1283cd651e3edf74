#pragma once

#include "base/Geometry.h"
#include "sampledata/Content.h"
#include "sampledata/Sources.h"
#include "sampledata/formats/SpriteFile.h"
#include "sampledata/sprite/SpriteText.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace sampledata
{

// A piece of picture that a source draws; it becomes part of one of the sprite's own pictures.
struct SpriteCell
{
    Rect area; // around the pattern's origin
    std::vector<SpriteLine> drawing;
    int picture = 0;
    Point place; // top left corner there
};

struct SpritePicture
{
    std::string name; // entry of the archive, CP932
    int width = 0;
    int height = 0;
};

// A sprite as its source describes it: the file, and how its pictures are painted.
struct SpriteSheet
{
    SpriteFile file;
    std::vector<SpriteCell> cells;
    std::vector<SpritePicture> pictures;
    std::map<std::string, int> patterns; // numbers by name, for tables that refer to them
    std::map<std::string, int> animes;

    // Pixels 0xAARRGGBB, row by row.
    std::vector<std::uint32_t> Paint(int picture) const;
};

// `name` is that of the source, "Sprites/Cursor.txt". Throws std::runtime_error that names the line where
// the source cannot be understood.
SpriteSheet ReadSprite(const SpriteReader& read, const std::string& name);
// The same from lines that are worked out already; the pictures are called after `baseName`.
SpriteSheet ReadSprite(const std::vector<SpriteLine>& lines, const std::string& baseName);

// What stands behind `shape CHANNEL`: "box -10 -20 10 0".
std::unique_ptr<collision::CShape> ReadShape(SpriteWords& words);

// Paints the pictures of a sheet, later.
void AddPictures(const std::shared_ptr<const SpriteSheet>& sheet, Content& content);

// Every source in Sprites/ as a sprite or parts file with its pictures.
void WriteSprites(const Sources& sources, Content& content);

} // namespace sampledata
