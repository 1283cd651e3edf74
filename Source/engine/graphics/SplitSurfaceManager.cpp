/*
 * Hands out split surfaces by name from a cache and loads what is missing, at once or through a
 * background queue. Get looks in the cache and falls back on Load, which builds the picture, reads
 * or queues it and enters it in the cache. The free functions go through the global manager, which
 * must be set before they are called.
 */
#include "engine/graphics/SplitSurfaceManager.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"

std::unique_ptr<CSplitSurfaceManager> g_splitSurfaceManager;

CSplitSurfaceManager::CSplitSurfaceManager(CSurfaceManager& surfaces, int tileWidth, int tileHeight)
    : m_surfaceManager(surfaces), m_nTileWidth(tileWidth), m_nTileHeight(tileHeight)
{
}

CSplitSurfaceManager::~CSplitSurfaceManager()
{
    // A queued load keeps a pointer to this manager, so none may be left to run once it is gone.
    m_surfaces.Clear();
    m_loader.Flush(); // only what somebody still holds is left in it
}

std::shared_ptr<CSplitSurface> CSplitSurfaceManager::Get(const CPack* pack, const std::string& name, std::uint32_t type,
                                                         bool queue)
{
    // The name alone is the key: a picture held with another `type` or from another `pack` is
    // returned as it is.
    if (const std::shared_ptr<CSplitSurface> surface = queue ? m_surfaces.Find(name) : m_surfaces.FindLoaded(name))
        return surface;
    return Load(pack, name, type, queue);
}

std::shared_ptr<CSplitSurface> CSplitSurfaceManager::Load(const CPack* pack, const std::string& name,
                                                          std::uint32_t type, bool queue)
{
    // `name` is copied because a queued load can run after this call has returned; `pack` is only
    // a pointer and has to live until then.
    const auto load = [this, pack, name, ownType = type & ~SurfaceType::Half](CSplitSurface& surface) {
        const bool isLoaded = surface.Load(m_surfaceManager, pack, name, m_nTileWidth, m_nTileHeight, ownType);
        if (!isLoaded)
            Trace("【CSplitSurfaceLoader】サーフェスの初期化に失敗（%s)", name.c_str());
        return isLoaded;
    };
    if (name.empty())
        return nullptr;
    // Queued first, so that nobody finds a picture that is neither loaded nor due.
    const auto surface = std::make_shared<CSplitSurface>();
    // A queued load that fails later cannot turn the answer into null: the caller then holds a
    // picture without tiles, which draws nothing.
    if (queue)
        m_loader.Add(*surface, load);
    else if (!load(*surface))
        return nullptr;
    return m_surfaces.Add(name, surface);
}

std::shared_ptr<CSplitSurface> CSplitSurfaceManager::Create(int width, int height, std::uint32_t type)
{
    auto surface = std::make_unique<CSplitSurface>();
    if (!surface->Create(m_surfaceManager, width, height, m_nTileWidth, m_nTileHeight, type & ~SurfaceType::Half))
        return nullptr;
    return m_surfaces.Add("", std::move(surface));
}

std::shared_ptr<CSplitSurface> CreateSplitSurface(int width, int height, std::uint32_t type)
{
    return g_splitSurfaceManager->Create(width, height, type);
}

std::shared_ptr<CSplitSurface> LoadSplitSurface(const std::string& name, std::uint32_t type, bool queue)
{
    return g_splitSurfaceManager->Get(g_contentPack.get(), name, type, queue);
}
