#pragma once

#include "engine/graphics/SplitSurface.h"

#include <cstdint>
#include <memory>
#include <string>

class CPack;
class CSurfaceManager;

// Split surfaces by file name, shared while somebody holds them; the surface cache must outlive it.
//
// With `queue` set the picture is read in the background and its first use finishes the load.
class CSplitSurfaceManager
{
public:
    CSplitSurfaceManager(CSurfaceManager& surfaces, int tileWidth, int tileHeight);
    ~CSplitSurfaceManager();

    // Null when the file cannot be read. A null `pack` means the disk.
    std::shared_ptr<CSplitSurface> Get(CPack* pack, const std::string& name, std::uint32_t flags, bool queue = false);
    std::shared_ptr<CSplitSurface> Create(int width, int height, std::uint32_t flags);

    // Once a frame: sets the background loader to work on what was queued.
    void StartLoader();
};

// The game's cache, and the short ways to it: pictures come from the content archive.
extern std::unique_ptr<CSplitSurfaceManager> g_splitSurfaceManager;

std::shared_ptr<CSplitSurface> LoadSplitSurface(const std::string& name, std::uint32_t flags, bool queue = false);
std::shared_ptr<CSplitSurface> CreateSplitSurface(int width, int height, std::uint32_t flags);
