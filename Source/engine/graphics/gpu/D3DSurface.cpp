/*
 * Draws pictures on the GPU where it can and in memory elsewhere, and keeps the two copies of the
 * pixels in step. m_newest says which copy counts: Lock reads the texture back when the GPU has
 * the newer one, and GetTexture fills the texture when memory has it. The painting methods first
 * ask IsDrawnByGpu or FindGpuTarget, which also bring the textures up to date. Then the shape
 * becomes four corners and the mode becomes layers for AddLayers, or the request goes to
 * CMemorySurfaceSupport.
 */
#include "engine/graphics/gpu/D3DSurface.h"

#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/kernels/Block.h"
#include "engine/platform/Trace.h"

#include <algorithm>
#include <cmath>

namespace
{

Quad CornersOf(const RectF& rect)
{
    return {PointF{rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
}

// Compares the box around the quad, so a slanted one can pass though none of it shows.
bool IsOutside(const Quad& quad, const Rect& clip)
{
    const auto [left, right] = std::ranges::minmax(quad, {}, &PointF::x);
    const auto [top, bottom] = std::ranges::minmax(quad, {}, &PointF::y);
    return right.x <= clip.left || left.x >= clip.right || bottom.y <= clip.top || top.y >= clip.bottom;
}

// The pixels from one end to the other, both drawn: one for each step along the longer axis.
Quad LineCorners(PointF from, PointF to)
{
    const float dx = to.x - from.x;
    const float dy = to.y - from.y;
    const bool isFlat = std::abs(dx) >= std::abs(dy);
    const float length = std::max(std::abs(dx), std::abs(dy));
    // Half a pixel more at each end covers both end pixels: (2, 5) to (6, 5) gives x from 2 to 7,
    // five pixels. A line of length 0 would divide by 0, so it gets a direction along x and
    // becomes one pixel.
    const PointF along = length > 0 ? PointF{dx / length / 2, dy / length / 2} : PointF{0.5f, 0};
    // The width is measured along the shorter axis, not across the line, which gives one pixel per
    // column or row.
    const PointF aside = isFlat ? PointF{0, 0.5f} : PointF{0.5f, 0};
    const PointF start{from.x + 0.5f - along.x, from.y + 0.5f - along.y};
    const PointF end{to.x + 0.5f + along.x, to.y + 0.5f + along.y};
    return {PointF{start.x - aside.x, start.y - aside.y},
            {end.x - aside.x, end.y - aside.y},
            {end.x + aside.x, end.y + aside.y},
            {start.x + aside.x, start.y + aside.y}};
}

} // namespace

CD3DSurface::~CD3DSurface()
{
    DropPixels();
}

bool CD3DSurface::Create(int width, int height, std::uint32_t type)
{
    // Checked before anything is dropped, so a refused size leaves the old picture as it was.
    if (std::max(width, height) > m_batch.GetMaxTextureSize())
        return false;
    DropPixels();
    m_nWidth = m_nPitch = std::max(width, 1);
    m_nHeight = std::max(height, 1);
    m_nType = type;
    m_bHalf = false;
    ResetClipRect();
    return true;
}

void CD3DSurface::Release()
{
    if (CancelLoad())
        return;
    DropPixels();
    m_nWidth = m_nHeight = m_nPitch = 0;
    ResetClipRect();
}

void CD3DSurface::DropPixels()
{
    if (m_texture)
        m_batch.Discard(m_texture);
    m_texture = 0;
    m_pixels = {};
    m_lpBits = nullptr;
    // With no copy left there is nothing to carry over; the next Lock starts from zeroed pixels.
    m_newest = Newest::Both;
}

host::GpuTexture CD3DSurface::GetTexture()
{
    if (m_nWidth < 1)
        return 0;
    const std::lock_guard guard(m_batch); // the loading animation may be about to show it, too
    if (!m_texture)
        m_texture = m_batch.CreateTexture(m_nWidth, m_nHeight);
    if (!m_texture)
    {
        TraceDetail("CreateTexture失敗(%dx%d)", m_nWidth, m_nHeight);
        if (m_nType & SurfaceType::RenderTarget)
            TraceDetail("\t→マネージドサーフェースに切り替え");
        m_nType &= ~SurfaceType::RenderTarget; // from now on it is drawn into in memory
        return 0;
    }
    if (m_newest == Newest::Memory)
    {
        m_batch.Write(m_texture, {m_pixels.data(), m_nWidth, m_nHeight, m_nWidth});
        m_newest = Newest::Both;
    }
    return m_texture;
}

bool CD3DSurface::Lock(LockFor use)
{
    Prepare();
    if (m_nWidth < 1)
        return false;
    m_pixels.resize(std::size_t(m_nWidth) * m_nHeight);
    m_lpBits = m_pixels.data();
    // m_texture cannot be 0 here: Gpu is set only after drawing into it.
    if (m_newest == Newest::Gpu)
    {
        m_batch.Read(m_texture, m_pixels);
        m_newest = Newest::Both;
    }
    // Set before the caller writes. Once GetTexture has copied the pixels, more writing needs a
    // new Lock, or the change stays in memory.
    if (use == LockFor::Writing)
        m_newest = Newest::Memory;
    return true;
}

void CD3DSurface::Clear(std::uint32_t color)
{
    Prepare();
    // Spares GetTexture, called by IsDrawnByGpu below, from copying pixels that the colour is
    // about to cover.
    if (m_newest == Newest::Memory && (m_nType & SurfaceType::RenderTarget))
        m_newest = Newest::Both; // nobody will see what was there
    if (!IsDrawnByGpu())
        return CMemorySurfaceSupport(*this).Clear(color);
    m_batch.Drop(m_texture);
    host::GpuQuad quad{CornersOf({0, 0, float(m_nWidth), float(m_nHeight)})};
    quad.colors = {color, color};
    m_batch.Draw({m_texture, {0, 0, m_nWidth, m_nHeight}}, quad);
    m_newest = Newest::Gpu;
}

bool CD3DSurface::IsDrawnByGpu()
{
    // The type is tested first so that a surface drawn into in memory gets no texture here. True
    // also means that m_texture is current.
    return (m_nType & SurfaceType::RenderTarget) && GetTexture();
}

// The target, when the GPU can draw this surface onto it.
CD3DSurface* CD3DSurface::FindGpuTarget(CSurface& target)
{
    // The cast gives null for a surface of another kind. Once a target is returned, both textures
    // exist and are current, which DrawOnGpu and AddLayers rely on.
    auto* const surface = dynamic_cast<CD3DSurface*>(&target);
    return surface && surface != this && surface->IsDrawnByGpu() && GetTexture() ? surface : nullptr;
}

// Onto this surface, as far as its clip rectangle lets them.
void CD3DSurface::AddLayers(const GpuLayers& layers, host::GpuQuad quad, host::GpuTexture shown)
{
    // The clip is cut to whole pixels by its width, not by its right edge: 10.6 to 20.4 is 9.8
    // wide and becomes 10 to 19.
    const int left = Truncate(m_rcClip.left);
    const int top = Truncate(m_rcClip.top);
    const Rect clip{left, top, left + Truncate(m_rcClip.Width()), top + Truncate(m_rcClip.Height())};
    if (layers.empty() || clip.IsEmpty() || IsOutside(quad.corners, clip))
        return;
    const std::lock_guard guard(m_batch); // the layers stay together
    // Kept apart because each layer is moved from the first place; the offsets do not add up.
    const Quad corners = quad.corners;
    for (const GpuLayer& layer : layers)
    {
        for (std::size_t i = 0; i < corners.size(); ++i)
            quad.corners[i] = {corners[i].x + layer.offset.x, corners[i].y + layer.offset.y};
        quad.colors = layer.colors;
        quad.added = layer.added;
        m_batch.Draw({m_texture, clip, layer.paint == host::GpuPaint::Flat ? 0 : shown, layer.paint, layer.blend},
                     quad);
    }
    m_newest = Newest::Gpu;
}

void CD3DSurface::DrawOnGpu(CD3DSurface& target, const ProjectedQuad& dest, const RectF& source, DrawFamily family,
                            std::uint32_t mode, int param)
{
    if (source.IsEmpty())
        return;
    host::GpuQuad quad{dest.corners, dest.depth, source};
    // Mirroring swaps the edges of the source and leaves the corners alone: 0 to 32 is read from
    // 32 to 0.
    if (mode & DrawMode::MirrorX)
        std::swap(quad.source.left, quad.source.right);
    if (mode & DrawMode::MirrorY)
        std::swap(quad.source.top, quad.source.bottom);
    target.AddLayers(FindDrawLayers(family, mode & ~DrawMode::MirrorMask, param), quad, m_texture);
}

void CD3DSurface::PaintAt(DrawFamily family, CSurface& target, float x, float y, const RectF& source,
                          std::uint32_t mode, int param)
{
    CD3DSurface* const gpu = FindGpuTarget(target);
    if (!gpu)
        return CMemorySurfaceSupport(*this, LockFor::Reading).DrawAs(family, target, x, y, source, mode, param);
    RectF shown = source;
    // Moves x and y, too, when the source begins before its picture, so dest has to be built
    // afterwards.
    CutSource(shown, x, y, GetStoredSize());
    RectF dest{x, y, x + shown.Width(), y + shown.Height()};
    // Blt goes on whole pixels, the other families keep their fraction: 10.7 to 42.7 becomes 10 to
    // 42 and stays 32 wide.
    if (family == DrawFamily::Blt)
        dest = {std::trunc(dest.left), std::trunc(dest.top), std::trunc(dest.right), std::trunc(dest.bottom)};
    DrawOnGpu(*gpu, {CornersOf(dest), {1, 1, 1, 1}}, shown, family, mode, param);
}

void CD3DSurface::PaintStretch(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source,
                               std::uint32_t mode, int param)
{
    if (CD3DSurface* const gpu = FindGpuTarget(target))
        DrawOnGpu(*gpu, {CornersOf(dest), {1, 1, 1, 1}}, source, family, mode, param);
    else
        CMemorySurfaceSupport(*this, LockFor::Reading).DrawAs(family, target, dest, source, mode, param);
}

void CD3DSurface::PaintQuad(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source,
                            std::uint32_t mode, int param)
{
    if (CD3DSurface* const gpu = FindGpuTarget(target))
        DrawOnGpu(*gpu, {dest, {1, 1, 1, 1}}, source, family, mode, param);
    else
        CMemorySurfaceSupport(*this, LockFor::Reading).DrawAs(family, target, dest, source, mode, param);
}

void CD3DSurface::PaintRotate(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source,
                              PointF center, const Rotation& rotation, std::uint32_t mode, int param)
{
    const std::optional<ProjectedQuad> quad = ProjectQuad(dest, center, rotation);
    if (!quad)
        return;
    // Corners and source go through ToStored only after the projection. The depth goes along to
    // the GPU alone; the memory path gets just the corners.
    if (CD3DSurface* const gpu = FindGpuTarget(target))
        DrawOnGpu(*gpu, {ToStored(quad->corners), quad->depth}, ToStored(source), family, mode, param);
    else
        CMemorySurfaceSupport(*this, LockFor::Reading)
            .DrawAs(family, target, ToStored(quad->corners), ToStored(source), mode, param);
}

void CD3DSurface::PaintFill(const RectF& area, std::uint32_t color, std::uint32_t mode, int param)
{
    if (IsDrawnByGpu())
        AddLayers(FindFillLayers(color, mode, param), {CornersOf(area)}, 0);
    else
        CMemorySurfaceSupport(*this).FillRect(area, color, mode, param);
}

// An end before the start draws nothing on the GPU, although PaintLine would take either
// direction; the memory path gets the ends as they are.
void CD3DSurface::PaintHLine(float x1, float x2, float y, const LineColor& color, std::uint32_t mode, int param)
{
    if (!IsDrawnByGpu())
        CMemorySurfaceSupport(*this).DrawHLine(x1, x2, y, color, mode, param);
    else if (x1 <= x2)
        PaintLine(x1, y, x2, y, color, mode, param);
}

void CD3DSurface::PaintVLine(float x, float y1, float y2, const LineColor& color, std::uint32_t mode, int param)
{
    if (!IsDrawnByGpu())
        CMemorySurfaceSupport(*this).DrawVLine(x, y1, y2, color, mode, param);
    else if (y1 <= y2)
        PaintLine(x, y1, x, y2, color, mode, param);
}

void CD3DSurface::PaintLine(float x1, float y1, float x2, float y2, const LineColor& color, std::uint32_t mode,
                            int param)
{
    if (IsDrawnByGpu())
        AddLayers(FindLineLayers(color, mode, param), {LineCorners({x1, y1}, {x2, y2})}, 0);
    else
        CMemorySurfaceSupport(*this).DrawLine(x1, y1, x2, y2, color, mode, param);
}

// Halving rounds down, so 5 becomes 2, while 1 becomes 0 and then 1 in the base class. The limit
// of the GPU applies to the halved size.
bool CD3DHalfSurface::Create(int width, int height, std::uint32_t type)
{
    const bool isCreated = CD3DSurface::Create(width / 2, height / 2, type);
    // Has to follow the base class, which sets it to false.
    m_bHalf = true;
    return isCreated;
}
