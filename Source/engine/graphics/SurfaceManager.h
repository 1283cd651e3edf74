#pragma once

#include "engine/graphics/Surface.h"
#include "engine/platform/thread/LoadQueue.h"
#include "engine/platform/thread/ResourceCache.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class CPack;

// Pictures by file name, shared and kept.
//
// A picture that nobody holds any more stays until the idle pictures exceed the budget; then the one
// that was given up first goes. With `queue` set the answer comes at once and the picture is read in
// the background; its first use finishes the load, so callers never see a half loaded picture.
// `type` is that of the surface; with SurfaceType::Half the surface keeps half the width and half the
// height, but takes full-size coordinates.
//
// What a surface is decides the derived class: CMemorySurfaceManager keeps pixels in memory. Where its
// own kind cannot be made, a memory surface takes the place. Any thread may ask for pictures.
class CSurfaceManager
{
public:
    explicit CSurfaceManager(std::size_t budgetBytes) : m_surfaces(budgetBytes) {}
    virtual ~CSurfaceManager();

    // The picture of that name, loaded when it is not there yet; null for an empty name or a file that
    // cannot be read. A null `pack` means the disk.
    std::shared_ptr<CSurface> GetSurface(const CPack* pack, const std::string& name, std::uint32_t type,
                                         bool queue = false);

    // As GetSurface, but always reads the file into a surface of its own.
    std::shared_ptr<CSurface> Load(const CPack* pack, const std::string& name, std::uint32_t type, bool queue = false);

    // A blank, transparent surface.
    std::shared_ptr<CSurface> Create(int width, int height, std::uint32_t type);

    // Destroys the pictures that nobody holds.
    void Purge() { m_surfaces.ReleaseIdle(); }
    std::size_t GetIdleBytes() const { return m_surfaces.GetIdleBytes(); }

    // Once a frame: sets the background loader to work on what was queued.
    void StartLoader() { m_loader.StartIfPending(); }

    // Loads all that is queued here and now.
    void FlushLoader() { m_loader.Flush(); }

protected:
    // Empty surfaces, without pixels.
    virtual std::unique_ptr<CSurface> NewSurface() const = 0;
    virtual std::unique_ptr<CSurface> NewHalfSurface() const = 0;

private:
    std::unique_ptr<CSurface> Make(std::uint32_t type) const;
    std::unique_ptr<CSurface> Make(std::uint32_t type, const std::string& name,
                                   const std::function<bool(CSurface&, std::uint32_t type)>& fill) const;

    ResourceCache<CSurface> m_surfaces;
    LoadQueue<CSurface> m_loader;
};

class CMemorySurfaceManager final : public CSurfaceManager
{
public:
    using CSurfaceManager::CSurfaceManager;

protected:
    std::unique_ptr<CSurface> NewSurface() const override;
    std::unique_ptr<CSurface> NewHalfSurface() const override;
};

// The game's cache, and the short ways to it: pictures come from the content archive.
extern std::unique_ptr<CSurfaceManager> g_surfaceManager;

std::shared_ptr<CSurface> CreateSurfaceShared(int width, int height, std::uint32_t type);
std::shared_ptr<CSurface> LoadSurfaceByName(const std::string& name, std::uint32_t type, bool queue = false);
