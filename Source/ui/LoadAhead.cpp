#include "ui/LoadAhead.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/sound/WaveManager.h"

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

void CLoadAhead::AddSound(const std::string& name)
{
    m_sounds.push_back(LoadSoundOggOrWav(name, 10, true));
}

bool CLoadAhead::IsLoading() const
{
    for (const std::shared_ptr<CAnime>& sprite : m_sprites)
        for (int entry = 0; entry < sprite->GetSurfaceCount(); ++entry)
        {
            const std::shared_ptr<CSurface> picture = sprite->FindSurface(entry);
            if (!picture || picture->IsLoaded() || picture->HasLoadFailed())
                continue;
            if (s_isInBackground)
                return true;
            picture->FinishLoad();
        }
    return false;
}
