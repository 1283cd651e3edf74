/*
 * Packs a picture into tight rows of red, green and blue and has libpng's simplified interface
 * write them to a file.
 */
#include "host/Picture.h"

#include <png.h>

namespace host
{

bool WritePng(const std::string& path, const PictureView& picture)
{
    std::string rows;
    rows.reserve(static_cast<std::size_t>(picture.width) * picture.height * 3);
    for (int y = 0; y < picture.height; ++y)
    {
        // The pitch may be larger than the width; what lies between is skipped. A pixel 0xFF112233
        // gives the bytes 11 22 33.
        const std::uint32_t* row = picture.pixels + static_cast<std::ptrdiff_t>(y) * picture.pitch;
        for (int x = 0; x < picture.width; ++x)
            for (const int shift : {16, 8, 0})
                rows.push_back(static_cast<char>(row[x] >> shift));
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // The second 0 is the row stride and tells libpng that rows follow each other without gaps.
    return png_image_write_to_file(&image, path.c_str(), 0, rows.data(), 0, nullptr) != 0;
}

} // namespace host
