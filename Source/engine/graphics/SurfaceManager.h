#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

class CPack;
class CSurface;

// Pictures by file name, shared and kept.
//
// A picture that nobody holds any more stays until the idle pictures exceed the budget; then the one
// that was given up first goes. With `queue` set the answer comes at once and the picture is read in
// the background; its first use finishes the load, so callers never see a half loaded picture.
// `flags` are the surface's type flags; SurfaceHalf asks for a surface that keeps half the width and
// half the height but takes full-size coordinates.
//
// What a surface is decides the derived class: CMemorySurfaceManager keeps pixels in memory,
// CD3DSurfaceManager in textures. Any thread may ask; surfaces themselves belong to the main thread.
class CSurfaceManager
{
public:
    explicit CSurfaceManager(std::size_t capacity);
    virtual ~CSurfaceManager();

    // The picture of that name, loaded when it is not there yet; null for an empty name or a file that
    // cannot be read. A null `pack` means the disk.
    std::shared_ptr<CSurface> GetSurface(CPack* pack, const std::string& name, std::uint32_t flags, bool queue = false);

    // As GetSurface, but always reads the file into a surface of its own.
    std::shared_ptr<CSurface> Load(CPack* pack, const std::string& name, std::uint32_t flags, bool queue = false);

    // A blank, transparent surface.
    std::shared_ptr<CSurface> Create(int width, int height, std::uint32_t flags);

    // Destroys the pictures that nobody holds.
    void Purge();

    // Once a frame: sets the background loader to work on what was queued.
    void StartLoader();

protected:
    virtual std::unique_ptr<CSurface> NewSurface() = 0;
    virtual std::unique_ptr<CSurface> NewHalfSurface() = 0;
};

// The game's cache, and the short ways to it: pictures come from the content archive.
extern std::unique_ptr<CSurfaceManager> g_surfaceManager;

std::shared_ptr<CSurface> CreateSurfaceShared(int width, int height, std::uint32_t flags);
std::shared_ptr<CSurface> LoadSurfaceByName(const std::string& name, std::uint32_t flags, bool queue = false);
