#pragma once

#include "host/Picture.h"
#include "sampledata/Content.h"

namespace sampledata
{

// Pictures as files, in all the forms that the game reads. Their alpha counts here.
enum class PngKind
{
    Color,
    ColorAlpha,
    Palette, // 216 colours and transparent
    Gray,
    GrayAlpha,
};

Bytes ToPng(const host::PictureView& picture, PngKind kind);

// `quality` from 1 to 100.
Bytes ToJpeg(const host::PictureView& picture, int quality, bool isGray = false);

// 8 (216 colours), 24 or 32 bits a pixel.
Bytes ToBmp(const host::PictureView& picture, int bitCount);

} // namespace sampledata
