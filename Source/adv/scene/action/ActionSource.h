#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

class CAnime;
class CGFont;
class CSurface;
class CVostrelMovie;

// What an action object shows: one of these.
//
//     CActionObject(parent, priority, PictureFile{"Moon.png"}, x, y, attributes)
//     CActionObject(parent, priority, SpriteAnime("Firefly.spm", 2), x, y, attributes)

// An engine movie plays, again and again unless the object has the attribute PlayOnce.
struct PictureFile
{
    std::string name;
};

// An animation of a sprite file, or one frame of it that stands still.
struct SpriteAnime
{
    SpriteAnime(const std::string& name, int anime, int frame = -1);
    SpriteAnime(std::shared_ptr<CAnime> sprite, int anime, int frame = -1);

    std::string name;
    std::shared_ptr<CAnime> sprite; // null when the file cannot be read
    int anime;
    int frame; // -1 plays
};

// One line of drawn characters.
struct FontText
{
    FontText(const std::string& fontName, std::string text, std::uint32_t color);
    FontText(std::shared_ptr<CGFont> font, std::string text, std::uint32_t color);

    std::string name;
    std::shared_ptr<CGFont> font; // null when the file cannot be read
    std::string text;
    std::uint32_t color; // 0xRRGGBB
};

struct ColorField
{
    int width;
    int height;
    std::uint32_t color; // 0xRRGGBB
};

// 0xAARRGGBB, row by row; what is missing is transparent.
struct PicturePixels
{
    std::vector<std::uint32_t> pixels;
    int width;
    int height;
};

struct SharedPicture
{
    std::shared_ptr<CSurface> surface;
};

// Goes on as it plays.
struct SharedMovie
{
    std::shared_ptr<CVostrelMovie> movie;
};

using ActionSource =
    std::variant<PictureFile, SpriteAnime, FontText, ColorField, PicturePixels, SharedPicture, SharedMovie>;
