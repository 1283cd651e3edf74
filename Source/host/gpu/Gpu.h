#pragma once

#include "base/Geometry.h"
#include "host/Picture.h"

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>

namespace host
{

class Window;

// A texture; 0 is none.
using GpuTexture = std::uint32_t;

// How a drawn pixel S with the alpha a meets the target's pixel D. Where they mix, the target's alpha rises
// as if layers lay on each other.
enum class GpuBlend
{
    Off,      // S
    Over,     // S a + D (1 - a)
    Under,    // S (1 - a) + D a
    Add,      // S a + D
    AddAll,   // S + D
    Multiply, // S D
    Invert    // S (1 - D)
};

// What the pixels of a quad are made of: the texture T and the quad's colour C.
enum class GpuPaint
{
    Flat,         // C
    TextureAlpha, // T C with the alpha of T
    ColorAlpha,   // T C with the alpha of C
    BothAlphas,   // T C with the product of both alphas
    SumOfAlphas,  // T C with their sum
    Gray,         // the brightness of T; this and the next two have the alpha of T
    Sepia,        // the brightness of T, times C
    Light         // T + C (1 - T)
};

// Everything that quads must have in common to reach the GPU in one call.
struct GpuPass
{
    GpuTexture target = 0;
    Rect clip; // nothing outside is touched
    GpuTexture texture = 0;
    GpuPaint paint = GpuPaint::Flat;
    GpuBlend blend = GpuBlend::Off;
    bool isSmooth = true; // or every pixel shows the one that lies under its top left corner

    bool operator==(const GpuPass&) const = default;
};

// Four corners in the target and what is shown between them: top left, top right, bottom right, bottom left.
// Pixel (x, y) covers the square from there to (x + 1, y + 1); it is touched when its middle lies inside.
struct GpuQuad
{
    std::array<PointF, 4> corners;
    std::array<float, 4> depth = {1, 1, 1, 1}; // distance from the viewer, for quads that are turned in space
    RectF source = {};                         // pixels of the texture; exchanged edges mirror it
    std::array<std::uint32_t, 2> colors = {0xFFFFFFFF, 0xFFFFFFFF}; // at the left edge and at the right one
    std::uint32_t added = 0;                                        // on top of the painted colour, without alpha
};

// The GPU, as far as this game needs it: textures, quads from one texture to another, and the window.
//
// Any thread may hold it (std::lock_guard), and every call needs that; whoever holds it, has the GPU for
// himself. Changing threads costs a fraction of a millisecond, so it is taken for a whole frame.
class Gpu
{
public:
    struct Info
    {
        std::string name;
        int maxTextureSize = 0;  // width and height
        bool isSoftware = false; // there is no GPU: a program computes what it would draw
        std::string driver = {}; // its interface and version
        int freeMemoryMb = 0;    // for textures; 0 where the driver does not tell
    };

    virtual ~Gpu() = default;

    void lock();
    void unlock();

    // No need to hold it for this one.
    const Info& GetInfo() const { return m_info; }

    // Transparent black. 0 when there is no room for it.
    virtual GpuTexture CreateTexture(int width, int height) = 0;
    virtual void DeleteTexture(GpuTexture texture) = 0;

    // All pixels of a texture, into the GPU and back; `pixels` has no gaps between its rows.
    virtual void Write(GpuTexture texture, const PictureView& picture) = 0;
    virtual void Read(GpuTexture texture, std::span<std::uint32_t> pixels) = 0;

    // The texture that is shown must not be the target.
    virtual void Draw(const GpuPass& pass, std::span<const GpuQuad> quads) = 0;

    // Shows `source` of a texture, smoothly scaled, in `target` of the window; the rest is black. Does not wait
    // for the display.
    virtual void Present(GpuTexture texture, const Rect& source, const Rect& target) = 0;

protected:
    // The last call of this thread is over.
    virtual void LetGo() {}

    Info m_info;

private:
    std::recursive_mutex m_mutex;
    int m_holds = 0;
};

// The GPU that shows the window; null, with the reason, when it knows no OpenGL 3.3. Ends before the window.
std::unique_ptr<Gpu> OpenGpu(Window& window, std::string& error);

// The same without a window, for frames that are only read back.
std::unique_ptr<Gpu> OpenGpu(std::string& error);

} // namespace host
