#include "engine/platform/movie/QmvFrame.h"

#include "engine/platform/file/JpegReader.h"

#include <algorithm>
#include <cstring>
#include <snappy.h>
#include <zlib.h>

namespace
{

using Bytes = std::vector<std::uint8_t>;

// As many bytes as fit into `output`. What is left of it stays as it is.
void Inflate(std::span<const std::uint8_t> packed, std::span<std::uint8_t> output)
{
    uLongf size = output.size();
    const int result = uncompress(output.data(), &size, packed.data(), packed.size());
    if (result != Z_OK && (result != Z_BUF_ERROR || size < output.size()))
        throw DecodeError();
}

void Unsnap(std::span<const std::uint8_t> packed, std::span<std::uint8_t> output)
{
    const auto* const source = reinterpret_cast<const char*>(packed.data());
    std::size_t size = 0;
    if (!snappy::GetUncompressedLength(source, packed.size(), &size) || size > output.size() ||
        !snappy::RawUncompress(source, packed.size(), reinterpret_cast<char*>(output.data())))
        throw DecodeError();
}

// Adds the bytes of two pixels, each for itself.
std::uint32_t AddBytes(std::uint32_t a, std::uint32_t b)
{
    return ((a & 0x7F7F7F7F) + (b & 0x7F7F7F7F)) ^ ((a ^ b) & 0x80808080);
}

std::uint32_t LoadPixel(const std::uint8_t* at)
{
    std::uint32_t pixel;
    std::memcpy(&pixel, at, sizeof pixel);
    return pixel;
}

// Each pixel was stored as its difference from the one to the left. Pixels are read and written as four bytes; those
// of three bytes are read before the one to the left is written, and the last one is written by itself.
template <int BytesPerPixel>
void UnfilterRow(std::uint8_t* row, int width)
{
    std::uint8_t* const last = row + std::size_t(width - 1) * BytesPerPixel;
    std::uint32_t sum = 0;
    std::uint32_t difference = 0;
    std::memcpy(&difference, row, BytesPerPixel);
    for (std::uint8_t* pixel = row; pixel < last; pixel += BytesPerPixel)
    {
        std::uint32_t next = 0;
        if (pixel + BytesPerPixel < last)
            next = LoadPixel(pixel + BytesPerPixel);
        else
            std::memcpy(&next, last, BytesPerPixel);
        sum = AddBytes(sum, difference);
        std::memcpy(pixel, &sum, sizeof sum);
        difference = next;
    }
    sum = AddBytes(sum, difference);
    std::memcpy(last, &sum, BytesPerPixel);
}

void Unfilter(const MovieFormat& format, std::uint8_t* row)
{
    const auto unfilter = format.bytesPerPixel == 4 ? UnfilterRow<4> : UnfilterRow<3>;
    for (int y = 0; y < format.height; ++y, row += format.GetPitch())
        unfilter(row, format.width);
}

// Into the rows that the format describes, the picture's first line on top. A smaller picture leaves the rest.
void ReadJpeg(std::span<const std::uint8_t> packed, J_COLOR_SPACE colors, const MovieFormat& format,
              std::uint8_t* pixels)
{
    std::vector<JSAMPROW> rows(format.height);
    for (int y = 0; y < format.height; ++y)
        rows[y] = pixels + (format.height - 1 - y) * format.GetPitch();

    JpegReader reader(packed);
    jpeg_decompress_struct& jpeg = reader.jpeg;
    jpeg_read_header(&jpeg, TRUE);
    if (jpeg.image_width > static_cast<unsigned>(format.width) ||
        jpeg.image_height > static_cast<unsigned>(format.height))
        throw DecodeError();
    jpeg.out_color_space = colors;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height)
        jpeg_read_scanlines(&jpeg, &rows[jpeg.output_scanline], jpeg.output_height - jpeg.output_scanline);
}

void ReadColors(std::span<const std::uint8_t> packed, const MovieFormat& format, std::uint8_t* pixels)
{
    ReadJpeg(packed, format.bytesPerPixel == 4 ? JCS_EXT_RGBX : JCS_EXT_RGB, format, pixels);
}

// u32 length, the alpha as a grey JPEG of that length, the colours; without alpha only the colours.
void ReadJpegPair(std::span<const std::uint8_t> packed, const MovieFormat& format, std::uint8_t* pixels)
{
    if (format.bytesPerPixel != 4)
        return ReadColors(packed, format, pixels);
    std::uint32_t length = 0;
    if (packed.size() < sizeof length)
        throw DecodeError();
    std::memcpy(&length, packed.data(), sizeof length);
    packed = packed.subspan(sizeof length);
    if (length > packed.size())
        throw DecodeError();

    const MovieFormat alphaFormat{format.width, format.height, 1};
    Bytes alphas(alphaFormat.GetImageSize());
    ReadJpeg(packed.first(length), JCS_GRAYSCALE, alphaFormat, alphas.data());
    ReadColors(packed.subspan(length), format, pixels);
    for (int y = 0; y < format.height; ++y)
    {
        const std::uint8_t* const alpha = alphas.data() + y * alphaFormat.GetPitch();
        std::uint8_t* const row = pixels + y * format.GetPitch();
        for (int x = 0; x < format.width; ++x)
            row[x * 4 + 3] = alpha[x];
    }
}

// In zlib: the alpha of all rows, each byte but the first of a row as its difference from the one before; then the
// colours. Without alpha only the colours.
void ReadPlaneAndJpeg(std::span<const std::uint8_t> packed, const MovieFormat& format, std::uint8_t* pixels)
{
    constexpr std::size_t jpegHeaders = 1 << 16; // a small picture may take more bytes packed than plain
    Bytes unpacked(format.GetImageSize() + jpegHeaders);
    Inflate(packed, unpacked);
    const std::size_t alphas = format.bytesPerPixel == 4 ? std::size_t(format.width) * format.height : 0;
    ReadColors(std::span(unpacked).subspan(alphas), format, pixels);
    if (alphas == 0)
        return;
    const std::uint8_t* difference = unpacked.data();
    for (int y = 0; y < format.height; ++y)
    {
        std::uint8_t* const row = pixels + y * format.GetPitch();
        std::uint8_t alpha = 0;
        for (int x = 0; x < format.width; ++x)
            row[x * 4 + 3] = alpha += *difference++;
    }
}

} // namespace

std::size_t DecodeQmvLz(std::span<const std::uint8_t> packed, std::span<std::uint8_t> output)
{
    // The next bits, at least 57 of them; behind the end they are 0.
    const auto peek = [packed](std::size_t bit) {
        std::uint64_t word = 0;
        const std::size_t byte = bit / 8;
        if (byte + sizeof word <= packed.size())
            std::memcpy(&word, packed.data() + byte, sizeof word);
        else
            std::memcpy(&word, packed.data() + byte, packed.size() - byte);
        return __builtin_bswap64(word) << bit % 8;
    };

    const std::size_t bits = packed.size() * 8;
    std::size_t bit = 0;
    std::size_t done = 0;
    while (done < output.size() && bit + 9 <= bits)
    {
        std::uint64_t word = peek(bit);
        if (word >> 63 == 0)
        {
            // Bytes often come in rows: as many as the word holds.
            for (int left = 6; left > 0 && word >> 63 == 0 && done < output.size() && bit + 9 <= bits; --left)
            {
                output[done++] = static_cast<std::uint8_t>(word >> 55);
                word <<= 9;
                bit += 9;
            }
            continue;
        }
        const unsigned value = static_cast<unsigned>(word >> 47) & 0xFFFF;
        const std::size_t distance = value >> 4;
        if (bit + 17 > bits || value == 0 || distance > done)
            break;
        const std::size_t length = std::min<std::size_t>((value & 15) + 2, output.size() - done);
        std::memcpy(&output[done], &output[done - distance], std::min(length, distance));
        done += length;
        bit += 17;
    }
    return done;
}

bool DecodeQmvFrame(QmvCodec codec, const MovieFormat& format, std::span<const std::uint8_t> packed,
                    std::vector<std::uint8_t>& pixels)
try
{
    pixels.assign(format.GetImageSize(), 0);
    switch (codec)
    {
    case QmvCodec::Zlib:
        Inflate(packed, pixels);
        break;
    case QmvCodec::Lz:
        DecodeQmvLz(packed, pixels);
        break;
    case QmvCodec::Snappy:
        Unsnap(packed, pixels);
        break;
    case QmvCodec::PlaneAndJpeg:
        ReadPlaneAndJpeg(packed, format, pixels.data());
        return true;
    case QmvCodec::JpegPair:
        ReadJpegPair(packed, format, pixels.data());
        return true;
    }
    Unfilter(format, pixels.data());
    return true;
}
catch (const DecodeError&)
{
    return false;
}
