#pragma once

#include <cstdint>
#include <memory>

class CSurface;

// How scripts colour a picture before it is shown: a number of FilterKind with flags, and three values.
namespace FilterKind
{
enum : int
{
    None = 0,
    Dark = 1,  // value 1: percent that remain
    Light = 2, // value 1: percent towards white
    Sepia = 3, // value 1: strength in percent
    Gray = 4,
    Red = 5,
    Green = 6,
    Blue = 7,
    Tone = 8,     // grey in the colour of the three values
    Multiply = 9, // times that colour
    Tint = 10,    // lightened by that colour
    Negative = 11,
    Mask = 0xFFFF,

    MirrorX = 0x10000,
    MirrorY = 0x20000,
    ForStands = 0x40000, // of a visual: the stands before it take the same
    Blur = 0x100000,     // values 1 and 2: how far across and down, 0 to 255
};
}

struct PictureFilter
{
    int kind = FilterKind::None;
    int value1 = 0;
    int value2 = 0;
    int value3 = 0;

    bool IsNone() const { return kind == FilterKind::None; }
    bool IsBlurred() const { return kind & FilterKind::Blur; }
    int GetBlurX() const;
    int GetBlurY() const;

    // For a draw that colours and mirrors: the DrawMode with its mirror bits, and its parameter.
    std::uint32_t GetDrawMode() const;
    int GetDrawParam() const;
};

// A copy of the picture as the filter shows it. A blurred one is larger by the blur on every side. Null without
// memory for it.
std::shared_ptr<CSurface> FilterPicture(CSurface& picture, const PictureFilter& filter);
