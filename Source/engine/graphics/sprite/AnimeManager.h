#pragma once

#include "engine/platform/thread/ResourceCache.h"

#include <cstdint>
#include <memory>
#include <string>

class CAnime;
class CPack;
class CSurfaceManager;

// Sprite files by name, each read once and shared; a sprite goes with its last user.
//
// The surface manager outlives it. Any thread may ask.
class CAnimeManager
{
public:
    explicit CAnimeManager(CSurfaceManager& surfaces) : m_surfaceManager(surfaces) {}

    // The sprite of that name; null for an empty name and for files that cannot be read. A null `pack`
    // means the disk.
    std::shared_ptr<CAnime> Load(const CPack* pack, const std::string& name, std::uint32_t surfaceType);
    // As Load, but always reads the file anew.
    std::shared_ptr<CAnime> LoadNew(const CPack* pack, const std::string& name, std::uint32_t surfaceType);
    // An empty sprite to build while the game runs.
    std::shared_ptr<CAnime> Create();

private:
    std::unique_ptr<CAnime> Read(const CPack* pack, const std::string& name, std::uint32_t surfaceType);

    CSurfaceManager& m_surfaceManager;
    ResourceCache<CAnime> m_sprites;
};

// The game's cache, and the short way to it: sprites come from the content archive.
extern std::unique_ptr<CAnimeManager> g_animeManager;

std::shared_ptr<CAnime> LoadAnimeShared(const std::string& name, std::uint32_t surfaceType = 1);
