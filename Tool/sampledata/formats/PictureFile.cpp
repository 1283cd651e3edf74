/*
 * Encodes pictures of 0xAARRGGBB pixels as PNG, JPEG or BMP files in memory. ToPng converts the
 * pixels into tightly packed rows of the chosen kind and hands them to libpng, ToJpeg passes the
 * source rows to libjpeg as they are, and ToBmp writes header, palette and rows itself. PNG and
 * BMP share one palette of 216 colours and a transparent entry; PaletteIndex and PaletteColor must
 * agree on its order.
 */
#include "sampledata/formats/PictureFile.h"

#include "sampledata/formats/AddNumber.h"

#include <cstdio>
#include <cstdlib>
#include <jpeglib.h>
#include <png.h>
#include <stdexcept>

namespace sampledata
{
namespace
{

constexpr int kTransparent = 216; // place in the palette, behind the colours

int Channel(std::uint32_t pixel, int shift)
{
    return static_cast<int>(pixel >> shift & 0xFF);
}

// The weights add up to 1000 and the 500 rounds to the nearest value, so white stays 255.
char Gray(std::uint32_t pixel)
{
    return static_cast<char>((Channel(pixel, 16) * 299 + Channel(pixel, 8) * 587 + Channel(pixel, 0) * 114 + 500) /
                             1000);
}

// Six steps for each colour; a pattern of dots stands in for what lies between them.
char PaletteIndex(std::uint32_t pixel, int x, int y)
{
    constexpr int dots[] = {0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5};
    if (pixel >> 24 < 128)
        return static_cast<char>(kTransparent);
    const int dot = dots[(y & 3) * 4 + (x & 3)];
    // Palette steps are 51 apart. A value of 128 lies between steps 2 and 3: dots from 0 to 7 give
    // 2 and dots from 8 to 15 give 3, so half of the pixels get each. 0 stays at step 0 and 255 at
    // step 5 for every dot.
    const auto step = [dot](int value) { return (value * 16 + dot * 51 + 25) / (51 * 16); };
    // Red counts 36, green 6 and blue 1. The largest index is 5 * 36 + 5 * 6 + 5 = 215, just below
    // kTransparent.
    return static_cast<char>(step(Channel(pixel, 16)) * 36 + step(Channel(pixel, 8)) * 6 + step(Channel(pixel, 0)));
}

// Undoes the sum in PaletteIndex: 37 is red 1, green 0, blue 1, which gives 0xFF330033. The entry
// at kTransparent is 0, without colour or alpha.
std::uint32_t PaletteColor(int index)
{
    return index < kTransparent ? 0xFF000000u | (index / 36 * 51) << 16 | (index / 6 % 6 * 51) << 8 | (index % 6 * 51)
                                : 0;
}

// Calls `add` for each pixel from the top left and leaves no gap between rows. The pitch counts
// pixels, not bytes.
template <class Add>
Bytes Rows(const host::PictureView& picture, Add add)
{
    Bytes rows;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            add(rows, picture.pixels[static_cast<std::ptrdiff_t>(y) * picture.pitch + x], x, y);
    return rows;
}

} // namespace

Bytes ToPng(const host::PictureView& picture, PngKind kind)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.flags = PNG_IMAGE_FLAG_FAST;
    std::vector<std::uint32_t> palette;
    Bytes rows;
    switch (kind)
    {
    case PngKind::Color:
        image.format = PNG_FORMAT_BGR;
        rows = Rows(picture, [](Bytes& row, std::uint32_t pixel, int, int) { AddNumber(row, pixel, 3); });
        break;
    case PngKind::ColorAlpha:
        image.format = PNG_FORMAT_BGRA;
        rows = Rows(picture, [](Bytes& row, std::uint32_t pixel, int, int) { AddNumber(row, pixel, 4); });
        break;
    case PngKind::Palette:
        image.format = PNG_FORMAT_BGRA_COLORMAP;
        image.colormap_entries = kTransparent + 1;
        for (int i = 0; i <= kTransparent; ++i)
            palette.push_back(PaletteColor(i));
        rows = Rows(picture,
                    [](Bytes& row, std::uint32_t pixel, int x, int y) { row.push_back(PaletteIndex(pixel, x, y)); });
        break;
    case PngKind::Gray:
        image.format = PNG_FORMAT_GRAY;
        rows = Rows(picture, [](Bytes& row, std::uint32_t pixel, int, int) { row.push_back(Gray(pixel)); });
        break;
    case PngKind::GrayAlpha:
        image.format = PNG_FORMAT_GA;
        rows = Rows(picture, [](Bytes& row, std::uint32_t pixel, int, int) {
            row.push_back(Gray(pixel));
            row.push_back(static_cast<char>(pixel >> 24));
        });
        break;
    }
    // Room for the largest file possible; the call below sets `size` to what was really used.
    Bytes file(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = file.size();
    // A row stride of 0 tells libpng that the rows follow each other without padding.
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, rows.data(), 0, palette.data()))
        throw std::runtime_error(std::string("a picture cannot be written: ") + image.message);
    file.resize(size);
    return file;
}

Bytes ToJpeg(const host::PictureView& picture, int quality, bool isGray)
{
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    // libjpeg expects this handler not to return, and its default one ends the process.
    errors.error_exit = [](j_common_ptr) { throw std::runtime_error("a picture cannot be written as JPEG"); };
    jpeg_create_compress(&jpeg);
    unsigned char* buffer = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &buffer, &size);
    jpeg.image_width = static_cast<JDIMENSION>(picture.width);
    jpeg.image_height = static_cast<JDIMENSION>(picture.height);
    jpeg.input_components = 4;
    // Matches the pixels in little-endian memory, so rows need no conversion; the fourth byte is
    // ignored.
    jpeg.in_color_space = JCS_EXT_BGRX;
    jpeg_set_defaults(&jpeg);
    // Must come after jpeg_set_defaults, which picks the colour space of the file itself.
    if (isGray)
        jpeg_set_colorspace(&jpeg, JCS_GRAYSCALE);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height)
    {
        const std::uint32_t* pixels = picture.pixels + static_cast<std::ptrdiff_t>(jpeg.next_scanline) * picture.pitch;
        JSAMPROW row = reinterpret_cast<JSAMPROW>(const_cast<std::uint32_t*>(pixels));
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    Bytes file(reinterpret_cast<char*>(buffer), size);
    jpeg_destroy_compress(&jpeg);
    // jpeg_mem_dest allocated the buffer with malloc and leaves freeing it to the caller.
    std::free(buffer);
    return file;
}

Bytes ToBmp(const host::PictureView& picture, int bitCount)
{
    const std::uint32_t colors = bitCount == 8 ? kTransparent + 1 : 0;
    // Rows are filled up to a multiple of four bytes: 5 pixels of 24 bits take 15 bytes, so the
    // pitch is 16.
    const std::uint32_t pitch = static_cast<std::uint32_t>(picture.width * bitCount / 8 + 3) / 4 * 4;
    const std::uint32_t offset = 54 + colors * 4;
    const std::uint32_t size = pitch * static_cast<std::uint32_t>(picture.height);
    Bytes file = "BM";
    // With the two letters these thirteen numbers make up the 54 bytes of both headers. The plane
    // count 1 and the bit count are two words written as one number.
    for (const std::uint32_t value : {offset + size, 0u, offset, 40u, static_cast<std::uint32_t>(picture.width),
                                      static_cast<std::uint32_t>(picture.height),
                                      static_cast<std::uint32_t>(bitCount) << 16 | 1u, 0u, size, 0u, 0u, colors, 0u})
        AddNumber(file, value, 4);
    for (std::uint32_t i = 0; i < colors; ++i)
        AddNumber(file, PaletteColor(static_cast<int>(i)) & 0xFFFFFF, 4);
    // A positive height in the header means that the bottom row comes first.
    for (int y = picture.height - 1; y >= 0; --y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            const std::uint32_t pixel = picture.pixels[static_cast<std::ptrdiff_t>(y) * picture.pitch + x];
            if (bitCount == 8)
                file.push_back(PaletteIndex(pixel, x, y));
            else
                AddNumber(file, pixel, bitCount / 8);
        }
        // The offset is taken off before rounding because 54 is no multiple of four. A first row
        // of 15 bytes ends at 69 and is filled up to 70.
        file.resize((file.size() - offset + 3) / 4 * 4 + offset);
    }
    return file;
}

} // namespace sampledata
