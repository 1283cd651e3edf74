#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// How the pictures of a movie lie in memory: rows from the bottom up, each padded to four bytes; a pixel is
// blue, green, red and, with four bytes, alpha.
struct MovieFormat
{
    int width = 0;
    int height = 0;
    int bytesPerPixel = 4;

    std::size_t GetPitch() const { return (std::size_t(width) * bytesPerPixel + 3) / 4 * 4; }
    // Bytes that a packed picture may take: rows of a multiple of four pixels.
    std::size_t GetImageSize() const { return (std::size_t(width) + 3) / 4 * 4 * bytesPerPixel * height; }
};

// The pictures of a movie. Its decoders are sound decoders too: the stream that plays the sound is the clock,
// and while it reads ahead on its own thread it brings the pictures of that time into memory.
//
// SelectFrame and GetPixels belong to one thread, whatever the stream does meanwhile.
class MovieFrames
{
public:
    virtual ~MovieFrames() = default;

    const MovieFormat& GetVideoFormat() const { return m_videoFormat; }

    // The current picture becomes the one of that time; true when it is another than before. A picture that
    // is damaged is left out, the one before it stays.
    virtual bool SelectFrame(std::uint32_t ms) = 0;

    // Of the current picture; empty without one.
    virtual std::span<const std::uint8_t> GetPixels() const = 0;

    // False: the sound is only silence, which keeps the time.
    virtual bool HasSound() const = 0;

protected:
    MovieFormat m_videoFormat;
};
