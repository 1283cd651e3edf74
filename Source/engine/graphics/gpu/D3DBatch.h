#pragma once

#include "host/gpu/Gpu.h"

#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

// The way of all hardware surfaces to the GPU.
//
// Quads wait here while the next ones are drawn in the same way, so that many reach the GPU in one call.
// Whatever is asked for afterwards finds them drawn. Any thread; a scene holds the GPU (std::lock_guard) from
// its beginning to its end.
class CD3DBatch
{
public:
    explicit CD3DBatch(host::Gpu& gpu) : m_gpu(gpu) {}
    CD3DBatch(const CD3DBatch&) = delete;
    CD3DBatch& operator=(const CD3DBatch&) = delete;

    void lock() { m_gpu.lock(); }
    void unlock() { m_gpu.unlock(); }

    int GetMaxTextureSize() const { return m_gpu.GetInfo().maxTextureSize; }

    void Draw(host::GpuPass pass, const host::GpuQuad& quad);
    void Flush();

    // Whether what is drawn from now on is scaled smoothly or in squares.
    void SetFilter(bool linear) { m_isSmooth = linear; }

    // Forgets what waits for a texture that is about to be painted over.
    void Drop(host::GpuTexture target);

    // As the GPU does it; 0 when there is no room.
    host::GpuTexture CreateTexture(int width, int height);
    void Write(host::GpuTexture texture, const host::PictureView& picture);
    void Read(host::GpuTexture texture, std::span<std::uint32_t> pixels);
    void Present(host::GpuTexture texture, const Rect& source, const Rect& target);

    // The texture goes when nothing waits for it any more. Needs no hold of the GPU, and never waits for one.
    void Discard(host::GpuTexture texture);

private:
    void DeleteDiscarded();

    host::Gpu& m_gpu;
    host::GpuPass m_pass; // of the quads that wait
    std::vector<host::GpuQuad> m_quads;
    bool m_isSmooth = true;

    std::mutex m_discardedMutex;
    std::vector<host::GpuTexture> m_discarded;
};
