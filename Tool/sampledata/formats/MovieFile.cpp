/*
 * Packs painted pictures and encoded sound into the engine's movie format. ToQmv encodes the sound
 * as Ogg, cuts it into pages with their end times, then paints and packs the pictures one after
 * another and puts the pages between them by time. PackQmvFrame chooses the packing: three codecs
 * squeeze rows of pixel differences, the other two store colour as JPEG with alpha beside it. The
 * first picture's header carries the size and pixel format, later ones carry their time instead.
 */
#include "sampledata/formats/MovieFile.h"

#include "sampledata/formats/AddNumber.h"
#include "sampledata/formats/PictureFile.h"

#include <algorithm>
#include <snappy.h>
#include <utility>
#include <zlib.h>

namespace sampledata
{
namespace
{

Bytes Deflate(const Bytes& bytes)
{
    // compressBound gives the largest size the result can have; compress then sets `size` to the
    // real one, and the rest is cut off.
    uLongf size = compressBound(bytes.size());
    Bytes packed(size, 0);
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    packed.resize(size);
    return packed;
}

// The highest bit of a byte first.
class BitWriter
{
public:
    // Takes the lowest `bits` bits of the value, the highest of them first. Add(5, 3) on an empty
    // writer sets bits 7 and 5 of a new byte, which makes 0xA0.
    void Add(unsigned value, int bits)
    {
        while (bits-- > 0)
        {
            if (m_used++ % 8 == 0)
                m_bytes.push_back(0);
            m_bytes.back() = static_cast<char>(m_bytes.back() | (value >> bits & 1) << (7 - (m_used - 1) % 8));
        }
    }

    Bytes Take() { return std::move(m_bytes); }

private:
    Bytes m_bytes;
    std::size_t m_used = 0;
};

// Copies the longest piece that begins like what comes next, as far as the last place with the same three bytes
// tells. A copy never reaches into itself.
Bytes PackLz(const Bytes& bytes)
{
    constexpr std::size_t farthest = 4095;
    constexpr std::size_t longest = 17;
    constexpr std::size_t shortest = 3;
    std::vector<std::size_t> places(1 << 16, bytes.size());
    BitWriter writer;
    std::size_t at = 0;
    // Gives the slot for the three bytes at `place`. Different bytes can share a slot, so a hit is
    // only a hint and the bytes are compared afterwards. A slot holding bytes.size() has not been
    // used yet.
    const auto remember = [&](std::size_t place) -> std::size_t& {
        const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(bytes[place + i]); };
        return places[(byte(0) * 2654435761u ^ byte(1) * 40503u ^ byte(2) * 257u) & 0xFFFF];
    };
    while (at < bytes.size())
    {
        std::size_t length = 0;
        std::size_t distance = 0;
        if (at + shortest <= bytes.size())
        {
            const std::size_t place = std::exchange(remember(at), at);
            distance = place < at ? at - place : farthest + 1;
            if (distance <= farthest)
                while (length < std::min({longest, distance, bytes.size() - at}) &&
                       bytes[place + length] == bytes[at + length])
                    ++length;
        }
        if (length >= shortest)
        {
            // A copy is a 1 bit, twelve bits of distance and four bits of length less 2. Distance
            // 5 and length 4 give 0x10052. The limits above follow from these widths: 4095 fills
            // twelve bits, and 17 - 2 fills four.
            writer.Add(1u << 16 | static_cast<unsigned>(distance << 4 | (length - 2)), 17);
            // The places inside the copied piece are remembered too, so that later copies can
            // start from them.
            for (std::size_t i = 1; i < length && at + i + shortest <= bytes.size(); ++i)
                remember(at + i) = at + i;
            at += length;
        }
        else
        {
            // The value is below 256, so the first of the nine bits is 0 and marks a plain byte.
            writer.Add(static_cast<unsigned char>(bytes[at++]), 9);
        }
    }
    // The end mark is a copy with distance 0, which no real copy has.
    writer.Add(1u << 16, 17);
    return writer.Take();
}

// Rows from the bottom up; each pixel but a row's first as its difference from the one to the left.
Bytes ToDifferences(const MovieFormat& format, const std::vector<std::uint32_t>& pixels)
{
    Bytes bytes;
    for (int y = format.height - 1; y >= 0; --y)
    {
        const std::size_t start = bytes.size();
        std::uint32_t left = 0;
        for (int x = 0; x < format.width; ++x)
        {
            const std::uint32_t pixel = pixels[std::size_t(y) * format.width + x];
            // Only the low eight bits are kept, so each channel wraps by itself: 10 after 250 is
            // stored as 16.
            for (int i = 0; i < format.bytesPerPixel; ++i)
                bytes.push_back(static_cast<char>((pixel >> 8 * i) - (left >> 8 * i)));
            left = pixel;
        }
        // Fills the row with zero bytes up to the pitch.
        bytes.resize(start + format.GetPitch());
    }
    return bytes;
}

// Red and blue change places, as the game expects it.
Bytes ToColorJpeg(const MovieFormat& format, std::vector<std::uint32_t> pixels)
{
    for (std::uint32_t& pixel : pixels)
        pixel = (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
    return ToJpeg({pixels.data(), format.width, format.height, format.width}, 82);
}

Bytes ToAlphaJpeg(const MovieFormat& format, std::vector<std::uint32_t> pixels)
{
    for (std::uint32_t& pixel : pixels)
        pixel = (pixel >> 24) * 0x010101 | 0xFF000000;
    return ToJpeg({pixels.data(), format.width, format.height, format.width}, 92, true);
}

// One byte for each pixel, in the same bottom-up order and as differences, but with no padding
// between rows.
Bytes ToAlphaPlane(const MovieFormat& format, const std::vector<std::uint32_t>& pixels)
{
    Bytes plane;
    for (int y = format.height - 1; y >= 0; --y)
    {
        std::uint32_t left = 0;
        for (int x = 0; x < format.width; ++x)
        {
            const std::uint32_t alpha = pixels[std::size_t(y) * format.width + x] >> 24;
            plane.push_back(static_cast<char>(alpha - left));
            left = alpha;
        }
    }
    return plane;
}

// The pages of an Ogg file with the time at which each one has been played.
struct Page
{
    Bytes bytes;
    std::uint32_t endMs;
};

std::vector<Page> SplitPages(const Bytes& ogg)
{
    std::vector<Page> pages;
    for (std::size_t at = 0; at < ogg.size(); at += pages.back().bytes.size())
    {
        const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(ogg[at + i]); };
        // An Ogg page header has 27 bytes, the last of which counts the entries of the table
        // behind it. The sum of that table is the length of the page's data.
        std::size_t size = 27 + byte(26);
        for (int i = 0; i < byte(26); ++i)
            size += byte(27 + i);
        // The position of the page is a 64-bit number at bytes 6 to 13, lowest byte first, so it
        // is put together from the end.
        std::uint64_t frames = 0;
        for (int i = 7; i >= 0; --i)
            frames = frames << 8 | byte(6 + i);
        pages.push_back({ogg.substr(at, size), static_cast<std::uint32_t>(frames * 1000 / kSoundRate)});
    }
    return pages;
}

} // namespace

Bytes PackQmvFrame(QmvCodec codec, const MovieFormat& format, const std::vector<std::uint32_t>& pixels)
{
    const bool hasAlpha = format.bytesPerPixel == 4;
    switch (codec)
    {
    case QmvCodec::Zlib:
        return Deflate(ToDifferences(format, pixels));
    case QmvCodec::Lz:
        return PackLz(ToDifferences(format, pixels));
    case QmvCodec::Snappy:
    {
        const Bytes bytes = ToDifferences(format, pixels);
        Bytes packed;
        snappy::Compress(bytes.data(), bytes.size(), &packed);
        return packed;
    }
    case QmvCodec::PlaneAndJpeg:
        // Alpha plane and JPEG are deflated as one block. The plane has exactly width * height
        // bytes, which tells where the JPEG starts.
        return Deflate((hasAlpha ? ToAlphaPlane(format, pixels) : Bytes()) + ToColorJpeg(format, pixels));
    case QmvCodec::JpegPair:
        break;
    }
    Bytes packed;
    if (hasAlpha)
    {
        const Bytes alpha = ToAlphaJpeg(format, pixels);
        // The size of the alpha JPEG goes in front, since the colour JPEG follows it directly.
        AddNumber(packed, static_cast<std::uint32_t>(alpha.size()));
        packed += alpha;
    }
    return packed + ToColorJpeg(format, pixels);
}

Bytes ToQmv(const Movie& movie, QmvCodec codec)
{
    const MovieFormat format{movie.width, movie.height, movie.hasAlpha ? 4 : 3};
    const std::vector<Page> pages = movie.sound.Frames() > 0 ? SplitPages(ToOgg(movie.sound)) : std::vector<Page>();
    Bytes file;
    file.push_back(static_cast<char>(codec));
    file.push_back(pages.empty() ? 0 : 2);

    // A picture lies before the sound that is heard with it.
    auto page = pages.begin();
    for (int i = 0; i < movie.frames; ++i)
    {
        // Pages that have been played by the time of this picture go before it. The test for i > 0
        // keeps the first picture ahead of all sound, even of pages whose end time is 0.
        for (; page != pages.end() && i > 0 && page->endMs <= movie.TimeOf(i); ++page)
            file += page->bytes;
        const Bytes packed = PackQmvFrame(codec, format, movie.paint(i));
        file += i == 0 ? "GraF" : "GraK";
        if (i == 0)
        {
            AddNumber(file, static_cast<std::uint32_t>(format.width));
            AddNumber(file, static_cast<std::uint32_t>(format.height));
            AddNumber(file, static_cast<std::uint32_t>(format.bytesPerPixel), 1);
        }
        else
        {
            AddNumber(file, movie.TimeOf(i));
        }
        AddNumber(file, static_cast<std::uint32_t>(packed.size()));
        file += packed;
    }
    for (; page != pages.end(); ++page)
        file += page->bytes;
    return file;
}

} // namespace sampledata
