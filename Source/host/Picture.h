#pragma once

#include <cstdint>
#include <string>

namespace host
{

// A rectangle of 32-bit pixels (0xAARRGGBB, alpha unused here), rows from top to bottom.
struct PictureView
{
    const std::uint32_t* pixels = nullptr;
    int width = 0;
    int height = 0;
    int pitch = 0; // pixels from row to row
};

// Writes a picture for the eyes of developers, without its alpha. `path` is a name of this system (UTF-8).
bool WritePng(const std::string& path, const PictureView& picture);

} // namespace host
