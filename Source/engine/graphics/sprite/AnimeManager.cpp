/*
 * Reads sprites and hands them out as shared pointers through a cache. Load gives the cache a
 * reader to call, while LoadNew reads first and then adds the result.
 */
#include "engine/graphics/sprite/AnimeManager.h"

#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"

std::unique_ptr<CAnimeManager> g_animeManager;

std::unique_ptr<CAnime> CAnimeManager::Read(const CPack* pack, const std::string& name, std::uint32_t surfaceType)
{
    auto anime = std::make_unique<CAnime>();
    // An empty name is refused before any file is opened.
    if (name.empty() || !anime->Load(m_surfaceManager, pack, name, surfaceType))
        return nullptr;
    return anime;
}

std::shared_ptr<CAnime> CAnimeManager::Load(const CPack* pack, const std::string& name, std::uint32_t surfaceType)
{
    // The name alone is the key; pack and surfaceType matter only to the reader.
    return m_sprites.Get(name, [&] { return Read(pack, name, surfaceType); });
}

std::shared_ptr<CAnime> CAnimeManager::LoadNew(const CPack* pack, const std::string& name, std::uint32_t surfaceType)
{
    return m_sprites.Add(name, Read(pack, name, surfaceType));
}

std::shared_ptr<CAnime> CAnimeManager::Create()
{
    return m_sprites.Add("", std::make_unique<CAnime>());
}

std::shared_ptr<CAnime> LoadAnimeShared(const std::string& name, std::uint32_t surfaceType)
{
    return g_animeManager ? g_animeManager->Load(g_contentPack.get(), name, surfaceType) : nullptr;
}
