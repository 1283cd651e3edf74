/*
 * Opens generated MPEG movies from memory and checks that pictures are filled to the edge and that
 * the sound can be read to its end when the channel count changes midway.
 */
#include "engine/platform/movie/WaveDecodeVideo.h"

#include "engine/platform/file/File.h"
#include "sampledata/formats/MovieFile.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

constexpr int kHeight = 32;

// A second of white, with a flat sound on each channel.
sampledata::Movie MakeWhite(int width, int channels)
{
    sampledata::Movie movie{width, kHeight, 30, 30};
    // Takes the width by value, since the function outlives this call.
    movie.paint = [width](int) { return std::vector<std::uint32_t>(width * kHeight, 0xFFFFFFFF); };
    if (channels > 0)
        movie.sound.left.assign(sampledata::kSoundRate, 0.25f);
    if (channels > 1)
        movie.sound.right = movie.sound.left;
    return movie;
}

struct OpenMovie
{
    // The order of the members matters: the file is made from the filled bytes, and the decoder is
    // destroyed before both.
    explicit OpenMovie(const std::string& movie) : bytes(movie.begin(), movie.end()), file(bytes)
    {
        isOpen = decoder.Open(file);
    }

    std::vector<std::uint8_t> bytes;
    CFile file;
    CWaveDecodeVideo decoder;
    bool isOpen = false;
};

TEST(WaveDecodeVideo, PicturesOfAnyWidthAreWhole)
{
    // MPEG codes blocks of 16 pixels; but for 64, these widths end inside one.
    for (const int width : {64, 66, 350, 854})
    {
        OpenMovie movie(ToMpeg(MakeWhite(width, 0)));
        ASSERT_TRUE(movie.isOpen);
        ASSERT_TRUE(movie.decoder.SelectFrame(0));
        const std::span<const std::uint8_t> pixels = movie.decoder.GetPixels();
        EXPECT_EQ(pixels.size(), std::size_t(width) * kHeight * 4);
        // One byte left unpainted would pull the minimum down.
        EXPECT_GT(std::ranges::min(pixels), 250) << width;
    }
}

// Files that were joined do this, and damaged ones.
TEST(WaveDecodeVideo, ChannelsMayChangeOnTheWay)
{
    for (const int channels : {1, 2})
    {
        // 3 - channels swaps mono and stereo, and the format of the first part has to stand.
        OpenMovie movie(ToMpeg(MakeWhite(64, channels)) + ToMpeg(MakeWhite(64, 3 - channels)));
        ASSERT_TRUE(movie.isOpen);
        EXPECT_EQ(movie.decoder.GetFormat().channels, channels);
        std::vector<std::uint8_t> second(movie.decoder.GetFormat().BytesPerSecond());
        // The first short read ends the loop.
        while (movie.decoder.Read(second) == second.size())
            continue;
        EXPECT_EQ(movie.decoder.Tell(), movie.decoder.GetTotalBytes());
    }
}

} // namespace
