/*
 * Checks the movie frame decoder on two levels: hand-written bit strings for the LZ step, then
 * whole frames that the sampledata encoder packs and DecodeQmvFrame unpacks. The parameterised
 * fixture paints one picture per codec and pixel size, which its tests compare after the round
 * trip or damage on purpose. Decoded rows lie bottom up and are a pitch apart, while the painted
 * pixels lie top down without gaps.
 */
#include "engine/platform/movie/QmvFrame.h"

#include "sampledata/formats/MovieFile.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

using Bytes = std::vector<std::uint8_t>;

// The span borrows the text. A temporary such as packed.substr(0, i) works as an argument because
// it lives until the call is over.
std::span<const std::uint8_t> AsBytes(const std::string& text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// "1 00000000 00000000" and the like, the spaces do not count.
Bytes FromBits(const std::string& bits)
{
    Bytes bytes;
    int used = 0;
    for (const char bit : bits)
    {
        if (bit == ' ')
            continue;
        if (used % 8 == 0)
            bytes.push_back(0);
        // Bits fill a byte from the top, and the last byte keeps zeros in its unused low bits. "0
        // 00000111" has nine bits and becomes 0x03, 0x80.
        bytes.back() |= static_cast<std::uint8_t>((bit - '0') << (7 - used++ % 8));
    }
    return bytes;
}

TEST(QmvLz, BitsBecomeBytes)
{
    // A 0 bit is followed by a plain byte, a 1 bit by 12 bits of distance and 4 bits of length
    // less two. Distance 2 with length 0000 thus copies two bytes, and distance 0 is the end. The
    // copy of five from one back reads its source as it was before the copy: one 7, then bytes not
    // yet written.
    const struct
    {
        const char* what;
        const char* bits;
        Bytes output;
    } cases[] = {
        {"an end at once", "1 0000000000000000", {}},
        {"two bytes", "0 00000111 0 11111111 1 0000000000000000", {7, 255}},
        {"a copy of both", "0 00000111 0 11111111 1 000000000010 0000 1 0000000000000000", {7, 255, 7, 255}},
        {"a copy of five from one back takes four zeros",
         "0 00000111 1 000000000001 0011 1 0000000000000000",
         {7, 7, 0, 0, 0, 0}},
        {"a copy from before the start ends it", "0 00000111 1 000000000010 0000 0 00000001", {7}},
        {"no end", "0 00000111 0 00001001", {7, 9}},
        {"no more than there is room for",
         "0 00000001 0 00000010 0 00000011 0 00000100 1 000000000100 0010 0 00000001",
         {1, 2, 3, 4, 1, 2, 3, 4}},
    };
    for (const auto& row : cases)
    {
        // Eight zeroed bytes serve two cases: they are the zeros that the overlapping copy picks
        // up, and the room that is used up before the last plain byte.
        Bytes output(8);
        output.resize(DecodeQmvLz(FromBits(row.bits), output));
        EXPECT_EQ(output, row.output) << row.what;
    }
}

struct Packing
{
    QmvCodec codec;
    int bytesPerPixel;
};

// A picture with soft colours and edges, which every codec has to bring back.
class QmvPicture : public testing::TestWithParam<Packing>
{
protected:
    QmvPicture()
    {
        // Blue is in the lowest byte, then green, red and alpha. The pixel at x 10, y 5 with four
        // bytes is 225, 60, 190, 30 from the top, or 0xE13CBE1E. At this size no part leaves 0 to
        // 255, so none spills into its neighbour.
        for (int y = 0; y < m_format.height; ++y)
            for (int x = 0; x < m_format.width; ++x)
                m_pixels.push_back((m_format.bytesPerPixel == 4 ? 255u - x * 3 : 255u) << 24 | (40u + y * 4) << 16 |
                                   (200u - x) << 8 | (10u + x * 2));
    }

    // 37 pixels of three bytes make 111 bytes, so taking the width for the pitch would shear the
    // picture.
    const MovieFormat m_format{37, 21, GetParam().bytesPerPixel}; // rows with gaps between them
    std::vector<std::uint32_t> m_pixels;
};

TEST_P(QmvPicture, ComesBack)
{
    const std::string packed = sampledata::PackQmvFrame(GetParam().codec, m_format, m_pixels);
    // Starts with a wrong size and stale content, which the decoder has to replace.
    Bytes output(5, 99);
    ASSERT_TRUE(DecodeQmvFrame(GetParam().codec, m_format, AsBytes(packed), output));
    // Counts the codecs from PlaneAndJpeg upwards as lossy, so this depends on the order of the
    // enum.
    const int tolerance = GetParam().codec >= QmvCodec::PlaneAndJpeg ? 12 : 0;
    for (int y = 0; y < m_format.height; ++y)
        for (int x = 0; x < m_format.width; ++x)
            for (int i = 0; i < m_format.bytesPerPixel; ++i)
            {
                // Row 0 of the painted picture is row 20 of the output.
                const int pixel =
                    output[(m_format.height - 1 - y) * m_format.GetPitch() + x * m_format.bytesPerPixel + i];
                ASSERT_NEAR(pixel, m_pixels[y * m_format.width + x] >> 8 * i & 255, tolerance)
                    << x << ", " << y << ", " << i;
            }
}

// Cut short or changed anywhere: it is refused or gives some picture, and nothing else happens.
TEST_P(QmvPicture, CanBeDamaged)
{
    const std::string packed = sampledata::PackQmvFrame(GetParam().codec, m_format, m_pixels);
    Bytes output;
    // The same output goes through all the calls, so the decoder also meets a buffer left over
    // from a failed frame.
    for (std::size_t i = 0; i < packed.size(); i += 7)
    {
        DecodeQmvFrame(GetParam().codec, m_format, AsBytes(packed.substr(0, i)), output);
        std::string changed = packed;
        changed[i] = static_cast<char>(changed[i] ^ 0x55);
        DecodeQmvFrame(GetParam().codec, m_format, AsBytes(changed), output);
    }
    const bool isEmptyPicture = GetParam().codec == QmvCodec::Lz; // which knows no damage
    EXPECT_EQ(DecodeQmvFrame(GetParam().codec, m_format, {}, output), isEmptyPicture);
}

// It would reach beyond the picture.
TEST(QmvFrame, LargerJpegsAreRefused)
{
    // The JPEG may be smaller than the picture, as with 80 by 80, but one row or one column too
    // many is enough to refuse it.
    const std::vector<std::uint32_t> pixels(64 * 64);
    const std::string packed = sampledata::PackQmvFrame(QmvCodec::JpegPair, {64, 64, 3}, pixels);
    Bytes output;
    EXPECT_FALSE(DecodeQmvFrame(QmvCodec::JpegPair, {64, 63, 3}, AsBytes(packed), output));
    EXPECT_FALSE(DecodeQmvFrame(QmvCodec::JpegPair, {63, 64, 3}, AsBytes(packed), output));
    EXPECT_TRUE(DecodeQmvFrame(QmvCodec::JpegPair, {80, 80, 3}, AsBytes(packed), output));
}

INSTANTIATE_TEST_SUITE_P(Codecs, QmvPicture,
                         testing::Values(Packing{QmvCodec::Zlib, 3}, Packing{QmvCodec::Zlib, 4},
                                         Packing{QmvCodec::Lz, 3}, Packing{QmvCodec::Lz, 4},
                                         Packing{QmvCodec::Snappy, 3}, Packing{QmvCodec::Snappy, 4},
                                         Packing{QmvCodec::PlaneAndJpeg, 3}, Packing{QmvCodec::PlaneAndJpeg, 4},
                                         Packing{QmvCodec::JpegPair, 3}, Packing{QmvCodec::JpegPair, 4}),
                         [](const auto& info) {
                             // googletest wants unique names of letters, digits and underscores,
                             // which the codec's number and the pixel size give together.
                             return "Codec" + std::to_string(static_cast<int>(info.param.codec)) + "With" +
                                    std::to_string(info.param.bytesPerPixel);
                         });

} // namespace
