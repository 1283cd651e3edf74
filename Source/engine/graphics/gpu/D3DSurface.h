#pragma once

#include "engine/graphics/Surface.h"
#include "engine/graphics/gpu/D3DBatch.h"
#include "engine/graphics/gpu/D3DLayers.h"

#include <vector>

// A surface that the GPU draws.
//
// Its pixels are in memory, on the GPU or in both places, and go to the other one when they are needed there.
// A render target is drawn into on the GPU; anything else is drawn into in memory and copied to the GPU when
// it is shown for the first time afterwards. So pictures can be made and filled by any thread, without the GPU.
// What the GPU cannot do is done by the memory surfaces: a memory surface as source or target, a surface
// drawn onto itself, a GPU without room.
class CD3DSurface : public CSurface
{
public:
    // The batch outlives the surface.
    explicit CD3DSurface(CD3DBatch& batch) : m_batch(batch) {}
    ~CD3DSurface() override;

    // Sizes below 1 become 1. False when the GPU knows no textures of that size.
    bool Create(int width, int height, std::uint32_t type) override;
    void Release() override;

    void Clear(std::uint32_t color) override;
    bool Lock(LockFor use = LockFor::Writing) override;
    void Unlock() override {}

    // The pixels on the GPU, as they are now; 0 when it has no room.
    host::GpuTexture GetTexture();

protected:
    void PaintAt(DrawFamily family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                 int param) override;
    void PaintStretch(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode,
                      int param) override;
    void PaintQuad(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode,
                   int param) override;
    void PaintRotate(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, PointF center,
                     const Rotation& rotation, std::uint32_t mode, int param) override;
    void PaintFill(const RectF& area, std::uint32_t color, std::uint32_t mode, int param) override;
    void PaintHLine(float x1, float x2, float y, const LineColor& color, std::uint32_t mode, int param) override;
    void PaintVLine(float x, float y1, float y2, const LineColor& color, std::uint32_t mode, int param) override;
    void PaintLine(float x1, float y1, float x2, float y2, const LineColor& color, std::uint32_t mode,
                   int param) override;

private:
    enum class Newest
    {
        Both,
        Memory,
        Gpu
    };

    void DropPixels();
    bool IsDrawnByGpu();
    CD3DSurface* FindGpuTarget(CSurface& target);
    void DrawOnGpu(CD3DSurface& target, const ProjectedQuad& dest, const RectF& source, DrawFamily family,
                   std::uint32_t mode, int param);
    void AddLayers(const GpuLayers& layers, host::GpuQuad quad, host::GpuTexture shown);

    CD3DBatch& m_batch;
    host::GpuTexture m_texture = 0;
    std::vector<std::uint32_t> m_pixels; // empty until somebody needs them
    Newest m_newest = Newest::Both;
};

// Keeps half the width and half the height, and takes full-size coordinates.
class CD3DHalfSurface : public CD3DSurface
{
public:
    using CD3DSurface::CD3DSurface;

    bool Create(int width, int height, std::uint32_t type) override;
};
