/*
 * Gathers quads and hands them to the GPU when the pass changes or a result is needed. All but
 * Discard runs under the GPU's lock, and methods that hold it call Flush, which takes it again, so
 * that lock must admit its own thread twice.
 */
#include "engine/graphics/gpu/D3DBatch.h"

#include <utility>

void CD3DBatch::Draw(host::GpuPass pass, const host::GpuQuad& quad)
{
    const std::lock_guard guard(m_gpu);
    pass.isSmooth = m_isSmooth;
    // The waiting quads share one m_pass, so they have to go before it changes.
    if (pass != m_pass)
        Flush();
    m_pass = pass;
    m_quads.push_back(quad);
}

void CD3DBatch::Flush()
{
    const std::lock_guard guard(m_gpu);
    if (!m_quads.empty())
        m_gpu.Draw(m_pass, m_quads);
    m_quads.clear();
    DeleteDiscarded();
}

void CD3DBatch::Drop(host::GpuTexture target)
{
    const std::lock_guard guard(m_gpu);
    // One comparison is enough, as all waiting quads have the same target.
    if (m_pass.target == target)
        m_quads.clear();
}

host::GpuTexture CD3DBatch::CreateTexture(int width, int height)
{
    const std::lock_guard guard(m_gpu);
    return m_gpu.CreateTexture(width, height);
}

void CD3DBatch::Write(host::GpuTexture texture, const host::PictureView& picture)
{
    const std::lock_guard guard(m_gpu);
    // Quads that wait must still show the old pixels, or be painted before the new ones.
    if (texture == m_pass.texture || texture == m_pass.target)
        Flush();
    m_gpu.Write(texture, picture);
}

void CD3DBatch::Read(host::GpuTexture texture, std::span<std::uint32_t> pixels)
{
    const std::lock_guard guard(m_gpu);
    Flush();
    m_gpu.Read(texture, pixels);
}

void CD3DBatch::Present(host::GpuTexture texture, const Rect& source, const Rect& target)
{
    const std::lock_guard guard(m_gpu);
    Flush();
    m_gpu.Present(texture, source, target);
}

void CD3DBatch::Discard(host::GpuTexture texture)
{
    const std::lock_guard guard(m_discardedMutex);
    m_discarded.push_back(texture);
}

// Only when no quads wait: they may show one of these.
void CD3DBatch::DeleteDiscarded()
{
    std::vector<host::GpuTexture> textures;
    {
        // Taking the list out first frees the mutex before the GPU deletes, so Discard does not
        // wait for that.
        const std::lock_guard guard(m_discardedMutex);
        textures = std::exchange(m_discarded, {});
    }
    for (const host::GpuTexture texture : textures)
        m_gpu.DeleteTexture(texture);
}
