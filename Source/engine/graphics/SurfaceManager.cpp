/*
 * Hands out shared surfaces by name, so that a picture already in the cache is not loaded again.
 * GetSurface looks there first and otherwise calls Load, which fills the surface at once or leaves
 * that to the loader. The virtual NewSurface and NewHalfSurface decide the class, and surfaces
 * filled at once fall back to memory surfaces. The free functions at the end work on
 * g_surfaceManager, which must be set before they are called.
 */
#include "engine/graphics/SurfaceManager.h"

#include "engine/graphics/MemorySurface.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/thread/LoadsBesideGame.h"

std::unique_ptr<CSurfaceManager> g_surfaceManager;

CSurfaceManager::~CSurfaceManager()
{
    // The cache lets go first, so the loader is not left with pictures that nobody else wants.
    m_surfaces.Clear();
    m_loader.Flush(); // only what somebody still holds is left in it
}

std::shared_ptr<CSurface> CSurfaceManager::GetSurface(const CPack* pack, const std::string& name, std::uint32_t type,
                                                      bool queue)
{
    const std::shared_ptr<CSurface> surface = m_surfaces.Find(name);
    // A queueing caller takes the surface in whatever state it is; others wait for it, and load
    // anew if that failed. The type is not compared, so the one of the first request stays.
    if (surface && (queue || (FinishLoadSoon(*surface) && surface->IsLoaded())))
        return surface;
    return Load(pack, name, type, queue);
}

std::shared_ptr<CSurface> CSurfaceManager::Load(const CPack* pack, const std::string& name, std::uint32_t type,
                                                bool queue)
{
    if (name.empty())
        return nullptr;
    if (!queue)
        return m_surfaces.Add(name, Make(type, name, [&](CSurface& surface, std::uint32_t ownType) {
                                  return surface.Load(pack, name, ownType);
                              }));

    // Queued first, so that nobody finds a picture that is neither loaded nor due.
    const std::shared_ptr<CSurface> surface = Make(type);
    // Runs later, so name and type are copied; of the pack only the pointer is, and it must
    // outlive the load. A failure here gets no memory surface in its place.
    m_loader.Add(*surface, [pack, name, ownType = type & ~SurfaceType::Half](CSurface& target) {
        const bool isLoaded = target.Load(pack, name, ownType);
        if (!isLoaded)
            Trace("【CSurfaceLoader】サーフェスの初期化に失敗（%s)", name.c_str());
        return isLoaded;
    });
    return m_surfaces.Add(name, surface);
}

std::shared_ptr<CSurface> CSurfaceManager::Create(int width, int height, std::uint32_t type)
{
    return m_surfaces.Add("", Make(type, "", [=](CSurface& surface, std::uint32_t ownType) {
                              return surface.Create(width, height, ownType);
                          }));
}

std::unique_ptr<CSurface> CSurfaceManager::Make(std::uint32_t type) const
{
    return (type & SurfaceType::Half) ? NewHalfSurface() : NewSurface();
}

// `fill` may run twice, the second time on a fresh memory surface, so it must not use up what it
// captures. Null when both attempts fail.
std::unique_ptr<CSurface> CSurfaceManager::Make(std::uint32_t type, const std::string& name,
                                                const std::function<bool(CSurface&, std::uint32_t type)>& fill) const
{
    // The class already stands for the half size, so the surface gets its type without that bit.
    const std::uint32_t ownType = type & ~SurfaceType::Half;
    std::unique_ptr<CSurface> surface = Make(type);
    if (fill(*surface, ownType))
        return surface;
    TraceDetail("CMemorySurfaceを代替利用(%s)", name.c_str());
    if (type & SurfaceType::Half)
        surface = std::make_unique<CMemoryHalfSurface>();
    else
        surface = std::make_unique<CMemorySurface>();
    // Without the move the conditional would have to copy the unique_ptr, which cannot be done.
    return fill(*surface, ownType) ? std::move(surface) : nullptr;
}

std::unique_ptr<CSurface> CMemorySurfaceManager::NewSurface() const
{
    return std::make_unique<CMemorySurface>();
}

std::unique_ptr<CSurface> CMemorySurfaceManager::NewHalfSurface() const
{
    return std::make_unique<CMemoryHalfSurface>();
}

std::shared_ptr<CSurface> CreateSurfaceShared(int width, int height, std::uint32_t type)
{
    return g_surfaceManager->Create(width, height, type);
}

std::shared_ptr<CSurface> LoadSurfaceByName(const std::string& name, std::uint32_t type, bool queue)
{
    return g_surfaceManager->GetSurface(g_contentPack.get(), name, type, queue);
}
