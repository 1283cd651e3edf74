#pragma once

#include <cstdint>

// What a draw, fill or line does with the pixels: one effect, joined with the mirror bits. The numbers
// are those of sprite files and scripts. `param` is the strength (0 to 255; 256 counts as all of it) or
// the colour that the effect needs. A mode that a call does not know draws nothing.
namespace DrawMode
{

constexpr std::uint32_t Normal = 0;          // the source as it is
constexpr std::uint32_t Color = 1;           // the flat colour `param` in the source's shape
constexpr std::uint32_t Gray = 2;            // the source in grey
constexpr std::uint32_t ColorHalf = 4;       // the colour `param` at half strength
constexpr std::uint32_t Dither = 8;          // a 4 x 4 pattern with `param` / 16 of its pixels (memory surfaces)
constexpr std::uint32_t Dark = 16;           // towards black: 255 leaves the source, 0 is black
constexpr std::uint32_t Light = 32;          // towards white: 0 leaves the source, 255 is white
constexpr std::uint32_t Half = 64;           // at half opacity
constexpr std::uint32_t Alpha = 128;         // at the opacity `param`
constexpr std::uint32_t Add = 256;           // added to the target with the weight `param`
constexpr std::uint32_t Dec = 512;           // taken away from the target with the weight `param`
constexpr std::uint32_t Tint = 1024;         // times the colour `param`
constexpr std::uint32_t AddColor = 2048;     // lightened by the colour `param`
constexpr std::uint32_t Sepia = 4096;        // grey times the colour `param`
constexpr std::uint32_t AddTint = 8192;      // added, times the colour `param`
constexpr std::uint32_t DecTint = 0x4000;    // taken away, times the colour `param` (memory surfaces)
constexpr std::uint32_t Negative = 0x8000;   // source inverted; lines and fills invert the target
constexpr std::uint32_t Blur = 0x10000;      // each pixel mixed with its four neighbours (Blt only)
constexpr std::uint32_t Shadow = 0x20000;    // the source's shape in black at the opacity `param` (Draw only)
constexpr std::uint32_t Multiply = 0x40000;  // target times source (hardware surfaces)
constexpr std::uint32_t AlphaAdd = 0x100000; // Alpha, then Add

constexpr std::uint32_t MirrorX = 0x10000000; // left and right of the source exchanged
constexpr std::uint32_t MirrorY = 0x20000000; // top and bottom of the source exchanged
constexpr std::uint32_t MirrorMask = MirrorX | MirrorY;

} // namespace DrawMode

// Who combines the pixels: see CSurface.
enum class DrawFamily
{
    Blt,
    Draw,
    Fade
};

// What a surface is made for; the values can be joined. Memory surfaces can do everything anyway.
namespace SurfaceType
{

constexpr std::uint32_t Plain = 0;
constexpr std::uint32_t Texture = 1;            // source of hardware draws
constexpr std::uint32_t RenderTarget = 0x10000; // target of hardware draws
constexpr std::uint32_t Half = 0x10000000;      // asks the surface cache for a half-size surface

} // namespace SurfaceType
