/*
 * Builds the sources that come either from a file name, which is loaded at once and kept beside
 * the result, or from a sprite or font already loaded, which is shared and leaves the name empty.
 */
#include "adv/scene/action/ActionSource.h"

#include "engine/graphics/GFontManager.h"
#include "engine/graphics/sprite/AnimeManager.h"

#include <utility>

SpriteAnime::SpriteAnime(const std::string& name, int anime, int frame)
    : name(name), sprite(LoadAnimeShared(name)), anime(anime), frame(frame)
{
}

SpriteAnime::SpriteAnime(std::shared_ptr<CAnime> sprite, int anime, int frame)
    : sprite(std::move(sprite)), anime(anime), frame(frame)
{
}

FontText::FontText(const std::string& fontName, std::string text, std::uint32_t color)
    : name(fontName), font(LoadGFont(fontName)), text(std::move(text)), color(color)
{
}

FontText::FontText(std::shared_ptr<CGFont> font, std::string text, std::uint32_t color)
    : font(std::move(font)), text(std::move(text)), color(color)
{
}
