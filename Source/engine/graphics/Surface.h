#pragma once

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/ProjectQuad.h"
#include "engine/platform/thread/LoadQueue.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

class CPack;
class CSplitSurface;
class RandomEngine;
struct BitmapInfo;

// The colour of a line: one, or two that the line runs between. Horizontal and vertical lines blend the
// two in the modes Normal and Add (vertical ones of memory surfaces in Normal only); otherwise the first
// one counts.
struct LineColor
{
    LineColor(std::uint32_t color) : start(color), end(color), isGradient(false) {}
    LineColor(std::uint32_t from, std::uint32_t to) : start(from), end(to), isGradient(true) {}

    std::uint32_t start;
    std::uint32_t end;
    bool isGradient;
};

// How the raster draws move each strip of a picture. A strip is one row (one column in the V draws) of
// the target. Phases count 65536 a turn, a frequency f turns a wave by 8 f steps a strip.
struct RasterWave
{
    int slidePhase = 0;
    int slideAmplitude = 0; // pixels that a strip slides along its length
    int slideFrequency = 0;
    int widening = 0; // pixels that a strip is longer at either end
    int pickPhase = 0;
    int pickAmplitude = 0; // strips between a strip's own place and where its pixels come from
    int pickFrequency = 0;
    int jitter = 0;       // pixels that a strip jumps at most, at random
    int jitterChance = 0; // percent of the strips that jump
    int shear = 0;        // the last strip slides this many 256ths of its length further than the first
};

// Where the jitter comes from.
extern RandomEngine g_rasterRandom;

// Whoever only reads a surface's pixels spares the GPU a new copy of them.
enum class LockFor
{
    Reading,
    Writing
};

// A picture: a rectangle of 32-bit pixels 0xAARRGGBB, alpha 0 transparent and 255 opaque.
//
// Surfaces come from the surface cache as shared pointers, or stand on their own (CMemorySurface). The
// surface that a draw is called on is its source, the first argument its target; fills, lines, Lock and
// the queries act on the surface itself. Whatever lies outside the target's clip rectangle or the source
// is left out; nothing is ever read or written outside the pixels.
//
// Draws come in three families with the same shapes:
// - Blt replaces: the source is written with its alpha, and where it blends, `param` alone decides.
// - Draw lays the source over the target through its alpha.
// - Fade knows Dark, Light and Alpha. The source's alpha is a mask that a rising `param` sweeps through:
//   0 shows nothing of the source, 128 as much as its alpha says, 255 all of it. From black, to white,
//   or over the target.
//
// Positions are rounded to pixels half away from zero, widths and heights are cut down to whole ones.
// Half-size surfaces store half the width and height, but take and report full-size coordinates; only
// clip rectangles, pixel access, blur and lines of two colours count their stored pixels. They are drawn
// onto other half-size surfaces.
//
// Main thread only, but for the loader that fills it: the first use waits for a load that is still due.
class CSurface : public Loadable
{
public:
    CSurface() = default;
    virtual ~CSurface() = default;
    CSurface(const CSurface&) = delete;
    CSurface& operator=(const CSurface&) = delete;

    // New pixels, all 0, replace the old ones; the clip rectangle becomes the whole surface.
    virtual bool Create(int width, int height, std::uint32_t type) = 0;
    virtual void Release() = 0;

    // Loads a picture from an archive, a file, or the program itself. When that fails the surface is empty.
    bool Load(const CPack* pack, const std::string& name, std::uint32_t type);
    bool LoadFile(const std::string& path, std::uint32_t type);
    bool LoadResource(int id, std::uint32_t type);

    bool CreateFromBitmap(const BitmapInfo& info, const std::uint8_t* bits, std::uint32_t type);
    // Copies bitmap pixels to (x, y). Depths without alpha turn black into transparent.
    void CopyBitmap(const BitmapInfo& info, const std::uint8_t* bits, int x, int y);
    void CopyBitmapRect(const BitmapInfo& info, const std::uint8_t* bits, int x, int y, const Rect& source);

    // 24 bits a pixel, without alpha. The surface takes the path as its name.
    bool SaveBmp(const std::string& path);

    // The source rectangle at its own size, its top left corner at (x, y). All: the whole source.
    void Blt(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void Draw(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void Fade(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param);
    void BltAll(CSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);
    void DrawAll(CSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);
    void FadeAll(CSurface& target, float x, float y, std::uint32_t mode, int param);

    // The source rectangle scaled onto `dest`.
    void BltStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void DrawStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void FadeStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param);

    // The source rectangle's corners at the four points.
    void BltQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void DrawQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void FadeQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode, int param);

    // As the stretched form, with `dest` turned about `centre` and seen in perspective.
    void BltRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center, const Rotation& rotation,
                   std::uint32_t mode = 0, int param = 0);
    void DrawRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center, const Rotation& rotation,
                    std::uint32_t mode = 0, int param = 0);
    void FadeRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center, const Rotation& rotation,
                    std::uint32_t mode, int param);

    // The same with the family as an argument.
    void DrawAs(DrawFamily family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                int param);
    void DrawAs(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode,
                int param);
    void DrawAs(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode,
                int param);
    void DrawAs(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, PointF center,
                const Rotation& rotation, std::uint32_t mode, int param);

    // Onto every tile that the picture touches.
    void BltToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0,
                    int param = 0);
    void DrawToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0,
                     int param = 0);
    void BltAllToSplit(CSplitSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);
    void DrawAllToSplit(CSplitSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);

    // Rippling, wobbling, shimmering or leaning pictures, drawn row by row or (V) column by column with the
    // stretched draws of the family.
    void BltRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                          std::uint32_t mode = 0, int param = 0);
    void BltRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                   std::uint32_t mode = 0, int param = 0);
    void BltRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode = 0,
                      int param = 0);
    void BltRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                           std::uint32_t mode = 0, int param = 0);
    void BltRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                    std::uint32_t mode = 0, int param = 0);
    void BltRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode = 0,
                       int param = 0);
    void DrawRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                           std::uint32_t mode = 0, int param = 0);
    void DrawRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                    std::uint32_t mode = 0, int param = 0);
    void DrawRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode = 0,
                       int param = 0);
    void DrawRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                            std::uint32_t mode = 0, int param = 0);
    void DrawRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                     std::uint32_t mode = 0, int param = 0);
    void DrawRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode = 0,
                        int param = 0);
    void FadeRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                           std::uint32_t mode, int param);
    void FadeRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave, std::uint32_t mode,
                    int param);
    void FadeRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param);
    void FadeRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                            std::uint32_t mode, int param);
    void FadeRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                     std::uint32_t mode, int param);
    void FadeRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param);

    // Every target pixel becomes the average of the source area under it. Modes other than Normal stretch plainly.
    void BltSmooth(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);

    // A box blur that fades out around the source rectangle.
    void DrawBlur(CSurface& target, float x, float y, const RectF& source, int radiusX, int radiusY);
    void DrawBlurAll(CSurface& target, float x, float y, int radiusX, int radiusY);

    // A stretched draw whose source may run past the right and bottom edge and goes on at the other side.
    void DrawWrap(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode = 0, int param = 0);

    // Modes of fills and lines: Normal, Half, Alpha, Add, Dec, Negative, AlphaAdd; memory surfaces fill with
    // Dither as well. Both ends of a line are drawn. FrameRect draws the edge of a rectangle.
    void FillRect(const RectF& area, std::uint32_t color, std::uint32_t mode = 0, int param = 0);
    void FillAll(std::uint32_t color, std::uint32_t mode = 0, int param = 0);
    void FrameRect(const RectF& area, std::uint32_t color, std::uint32_t mode = 0, int param = 0);
    void DrawHLine(float x1, float x2, float y, LineColor color, std::uint32_t mode = 0, int param = 0);
    void DrawVLine(float x, float y1, float y2, LineColor color, std::uint32_t mode = 0, int param = 0);
    void DrawLine(float x1, float y1, float x2, float y2, LineColor color, std::uint32_t mode = 0, int param = 0);

    // Every pixel becomes the colour, alpha included, whatever the clip rectangle.
    virtual void Clear(std::uint32_t color) = 0;

    // Between Lock and Unlock the pixels lie at GetBits(), rows GetPitch() pixels apart. Calls nest. False for a
    // surface without pixels.
    virtual bool Lock(LockFor use = LockFor::Writing) = 0;
    virtual void Unlock() = 0;
    std::uint32_t* GetBits() const { return m_lpBits; }
    std::uint32_t* GetRow(int y) const { return m_lpBits + std::ptrdiff_t{y} * m_nPitch; }
    int GetPitch() const { return m_nPitch; }

    // Stored pixels. Outside the surface nothing is set, and 0 is read.
    void SetPixel(int x, int y, std::uint32_t value);
    std::uint32_t GetPixel(int x, int y);

    // Copies pixels out of and into a rectangle of stored pixels, row by row without gaps. False when the
    // surface cannot be locked, or when `pixels` holds nothing or too little. What lies outside the surface reads as 0.
    bool CopyFromPixels(std::vector<std::uint32_t>& pixels);
    bool CopyFromPixels(std::vector<std::uint32_t>& pixels, const RectF& area);
    bool CopyToPixels(std::span<const std::uint32_t> pixels);
    bool CopyToPixels(std::span<const std::uint32_t> pixels, const RectF& area);

    // Sets the alpha of this surface from a mask file: width, height, then a byte for each pixel.
    bool CreateAlphaChannel(const CPack* pack, const std::string& name, bool mirrorX, bool mirrorY, bool invert);

    // Gives `target`, which is as large as this surface, this surface's alpha; then lays the alpha of a
    // rectangle of `mask` at (x, y) over it wherever the mask is not transparent. `mirror`: mirror bits.
    bool MergeAlphaChannel(CSurface& mask, CSurface& target, float x, float y, const RectF& source,
                           std::uint32_t mirror);

    // Everything drawn into this surface is limited to the clip rectangle, in stored pixels. An empty one
    // lets nothing through.
    virtual void SetClipRect(const RectF& clip);
    void ResetClipRect() { SetClipRect({0, 0, float(m_nWidth), float(m_nHeight)}); }
    const RectF& GetClipRect() const { return m_rcClip; }

    // Waits for the pixels when the loader still owes them. Every draw and size query does so by itself.
    void Prepare() const { FinishLoad(); }

    // Size in full-size units; the physical size counts stored pixels.
    int GetWidth() const;
    int GetHeight() const;
    int GetPhysicalWidth() const { return m_nWidth; }
    int GetPhysicalHeight() const { return m_nHeight; }
    Point GetStoredSize() const { return {m_nWidth, m_nHeight}; }
    RectF GetRect() const { return GetDrawRect(0, 0); }
    // What the whole surface covers when it is drawn at (x, y).
    RectF GetDrawRect(float x, float y) const;
    // Bytes that the pixels take.
    virtual std::size_t GetByteSize() const { return std::size_t(m_nWidth) * m_nHeight * 4; }
    std::size_t GetMemorySize() const { return GetByteSize(); } // for the cache

    std::uint32_t GetType() const { return m_nType; }
    bool IsHalf() const { return m_bHalf; }
    // The pixels were lost with the drawing device and must be drawn again.
    virtual bool IsContentLost() const { return false; }

    // The file that the picture came from or was last saved to, in lower case; empty without one.
    const std::string& GetName() const;

protected:
    // What each kind of surface does itself. Coordinates are stored pixels of a half-size surface; the
    // source is ready.
    virtual void PaintAt(DrawFamily family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                         int param) = 0;
    virtual void PaintStretch(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source,
                              std::uint32_t mode, int param) = 0;
    virtual void PaintQuad(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source,
                           std::uint32_t mode, int param) = 0;
    // At least one angle is not 0. Full-size coordinates.
    virtual void PaintRotate(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, PointF center,
                             const Rotation& rotation, std::uint32_t mode, int param) = 0;
    virtual void PaintFill(const RectF& area, std::uint32_t color, std::uint32_t mode, int param) = 0;
    virtual void PaintHLine(float x1, float x2, float y, const LineColor& color, std::uint32_t mode, int param) = 0;
    virtual void PaintVLine(float x, float y1, float y2, const LineColor& color, std::uint32_t mode, int param) = 0;
    virtual void PaintLine(float x1, float y1, float x2, float y2, const LineColor& color, std::uint32_t mode,
                           int param) = 0;

    // Full-size coordinates as stored ones.
    PointF ToStored(PointF point) const;
    RectF ToStored(const RectF& rect) const;
    Quad ToStored(const Quad& quad) const;

    std::uint32_t* m_lpBits = nullptr;
    RectF m_rcClip;
    int m_nPitch = 0;
    int m_nWidth = 0;
    int m_nHeight = 0;
    std::uint32_t m_nType = 0;
    bool m_bHalf = false;

private:
    void ReleaseOld();
    void DrawStrips(DrawFamily family, bool isColumns, CSurface& target, const RectF& dest, const RectF& source,
                    const RasterWave& wave, std::uint32_t mode, int param);
    void DrawToTiles(DrawFamily family, CSplitSurface& target, float x, float y, const RectF& source,
                     std::uint32_t mode, int param);

    std::string m_strName;
};

// Keeps a surface locked while it lives; false when it could not be locked.
class SurfaceLock
{
public:
    explicit SurfaceLock(CSurface& surface, LockFor use = LockFor::Writing)
        : m_surface(surface), m_isLocked(surface.Lock(use))
    {
    }
    ~SurfaceLock()
    {
        if (m_isLocked)
            m_surface.Unlock();
    }
    SurfaceLock(const SurfaceLock&) = delete;
    SurfaceLock& operator=(const SurfaceLock&) = delete;

    explicit operator bool() const { return m_isLocked; }

private:
    CSurface& m_surface;
    bool m_isLocked;
};
