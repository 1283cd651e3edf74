/*
 * Loads shared sprites that are never null, since a failed load becomes an empty CAnime; the
 * second function also asks for the pictures.
 */
#include "ui/LoadSprite.h"

#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"

std::shared_ptr<CAnime> LoadSpriteOrEmpty(const std::string& name)
{
    std::shared_ptr<CAnime> sprite = LoadAnimeShared(name);
    return sprite ? sprite : std::make_shared<CAnime>();
}

std::shared_ptr<CAnime> LoadSpriteWithPictures(const std::string& name)
{
    std::shared_ptr<CAnime> sprite = LoadSpriteOrEmpty(name);
    // A shared sprite may already hold some pictures; those are left alone.
    for (int entry = 0; entry < sprite->GetSurfaceCount(); ++entry)
        if (!sprite->FindSurface(entry))
            sprite->LoadSurface(entry, false, g_loadsBesideGame);
    return sprite;
}
