#pragma once

#include "engine/graphics/Surface.h"

#include <memory>

// A surface in ordinary memory. Its pixels can be reached at any time, and its rows lie next to each other.
class CMemorySurface : public CSurface
{
public:
    CMemorySurface() = default;
    CMemorySurface(int width, int height) { Create(width, height, SurfaceType::Plain); }

    // Sizes below 1 become 1.
    bool Create(int width, int height, std::uint32_t type) override;
    void Release() override;

    void Clear(std::uint32_t color) override;
    bool Lock(LockFor use = LockFor::Writing) override;
    void Unlock() override {}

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
    const std::uint32_t* GetSource(const CSurface& target, std::vector<std::uint32_t>& copy) const;

    std::unique_ptr<std::uint32_t[]> m_pixels;
};

// Keeps half the width and half the height, and takes full-size coordinates: a whole frame can be
// composed at half the resolution by the same callers.
class CMemoryHalfSurface : public CMemorySurface
{
public:
    bool Create(int width, int height, std::uint32_t type) override;
};

// A view over the pixels of another surface, locked as long as the view lives. Hardware surfaces use it
// for what the device cannot do. When the lock fails, nothing is drawn from or onto the view.
class CMemorySurfaceSupport : public CMemorySurface
{
public:
    explicit CMemorySurfaceSupport(CSurface& surface, LockFor use = LockFor::Writing);
    ~CMemorySurfaceSupport() override;

private:
    CSurface* m_lpSurface;
};
