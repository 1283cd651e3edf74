#pragma once

#include "engine/graphics/SplitSurface.h"
#include "engine/platform/thread/LoadQueue.h"
#include "engine/platform/thread/ResourceCache.h"

#include <cstdint>
#include <memory>
#include <string>

class CPack;
class CSurfaceManager;

// Split surfaces by file name, shared while somebody holds them.
//
// With `queue` set the answer comes at once and the picture is read in the background; its first use
// finishes the load. The surface cache that the tiles come from outlives this one. Any thread may ask.
class CSplitSurfaceManager
{
public:
    CSplitSurfaceManager(CSurfaceManager& surfaces, int tileWidth, int tileHeight);
    ~CSplitSurfaceManager();

    // Null when the file cannot be read. A null `pack` means the disk.
    std::shared_ptr<CSplitSurface> Get(const CPack* pack, const std::string& name, std::uint32_t type,
                                       bool queue = false);

    // As Get, but always reads the file into a picture of its own.
    std::shared_ptr<CSplitSurface> Load(const CPack* pack, const std::string& name, std::uint32_t type,
                                        bool queue = false);

    // A blank, transparent picture.
    std::shared_ptr<CSplitSurface> Create(int width, int height, std::uint32_t type);

    // Once a frame: sets the background loader to work on what was queued.
    void StartLoader() { m_loader.StartIfPending(); }

private:
    CSurfaceManager& m_surfaceManager;
    int m_nTileWidth;
    int m_nTileHeight;
    ResourceCache<CSplitSurface> m_surfaces;
    LoadQueue<CSplitSurface> m_loader;
};

// The game's cache, and the short ways to it: pictures come from the content archive.
extern std::unique_ptr<CSplitSurfaceManager> g_splitSurfaceManager;

std::shared_ptr<CSplitSurface> CreateSplitSurface(int width, int height, std::uint32_t type);
std::shared_ptr<CSplitSurface> LoadSplitSurface(const std::string& name, std::uint32_t type, bool queue = false);
