/*
 * Asks the loaders for sprites, pictures and sounds and keeps shared pointers to them, so that
 * they last until somebody uses them. IsLoading looks at the pictures only; sounds still being
 * read do not count.
 */
#include "ui/LoadAhead.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"

#include <algorithm>

CLoadAhead::~CLoadAhead() = default;

void CLoadAhead::AddPictures(const std::shared_ptr<CAnime>& sprite, int pattern)
{
    if (!sprite)
        return;
    sprite->LoadPatternSurfaces(pattern, false, true);
    m_sprites.push_back(sprite);
}

void CLoadAhead::AddPictures(const std::string& spriteFile)
{
    AddPictures(LoadAnimeShared(spriteFile));
}

void CLoadAhead::AddPicture(const std::string& name)
{
    m_pictures.push_back(LoadSurfaceByName(name, SurfaceType::Texture, true));
}

void CLoadAhead::AddSound(const std::string& name)
{
    m_sounds.push_back(LoadSoundForLater(name));
}

bool CLoadAhead::IsLoading() const
{
    // An empty pointer counts as done, so a picture that is not there cannot prolong the wait.
    const auto isLoading = [](const std::shared_ptr<CSurface>& picture) { return picture && IsStillLoading(*picture); };
    // Goes through all surfaces of a sprite, even if only one pattern was asked for.
    for (const std::shared_ptr<CAnime>& sprite : m_sprites)
        for (int entry = 0; entry < sprite->GetSurfaceCount(); ++entry)
            if (isLoading(sprite->FindSurface(entry)))
                return true;
    return std::ranges::any_of(m_pictures, isLoading);
}
