/*
 * Feeds the sound decoder files built in memory, good and broken, and checks format, samples,
 * seeking and loops. Small helpers put RIFF files together chunk by chunk, so that a case can bend
 * one field; Ogg files come from sampledata. CWaveDecode::OpenByContent picks the decoder and
 * gives null for what it refuses. The last part measures ChangeWaveSpeed, which works on plain
 * samples without a file.
 */
#include "engine/platform/sound/WaveDecode.h"

#include "Damage.h"
#include "engine/platform/file/File.h"
#include "engine/platform/sound/WaveSpeed.h"
#include "sampledata/formats/SoundFile.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <ogg/ogg.h>

namespace
{

using sampledata::Bytes;
using testing::Each;

// Borrows the bytes, so they have to outlive the file that is opened on the view.
std::span<const std::uint8_t> View(const Bytes& bytes)
{
    return {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()};
}

// Copies the first bytes of the value as they lie in memory, which is the low end first on a
// little-endian machine, as RIFF wants it. The size may be at most 4.
Bytes Number(std::uint32_t value, int size = 4)
{
    return Bytes(reinterpret_cast<const char*>(&value), size);
}

// Adds no pad byte after an odd content. The cases write it themselves, because both ways are
// tried.
Bytes Chunk(const char* tag, const Bytes& content)
{
    return tag + Number(static_cast<std::uint32_t>(content.size())) + content;
}

// The two zeros are the bytes per second and the bytes per frame. Files with them are accepted, so
// the decoder must work both out from the channels and bits.
Bytes Format(int kind, int channels, int rate, int bits)
{
    return Chunk("fmt ",
                 Number(kind, 2) + Number(channels, 2) + Number(rate) + Number(0) + Number(0, 2) + Number(bits, 2));
}

// The size counts the four letters of the form, but not the tag and the size itself.
Bytes Riff(const Bytes& chunks, const char* form = "WAVE")
{
    return "RIFF" + Number(static_cast<std::uint32_t>(chunks.size() + 4)) + form + chunks;
}

std::vector<std::uint8_t> ReadAll(CWaveDecode& decoder)
{
    // A short read marks the end. When the total is a multiple of 1000, one more read returns 0
    // and ends the loop.
    std::vector<std::uint8_t> samples;
    std::uint8_t part[1000];
    for (std::uint32_t read = sizeof part; read == sizeof part;)
    {
        read = decoder.Read(part);
        samples.insert(samples.end(), part, part + read);
    }
    return samples;
}

TEST(WaveDecodePCM, TakesPlainSamplesAndRefusesTheRest)
{
    const Bytes good = Format(1, 1, 22050, 16);
    const Bytes data = Chunk("data", "abcdefgh");
    // substr(8) takes the tag and size off the format chunk, so that its 16 bytes can be wrapped
    // again with more behind them: 18 bytes are accepted, 40 are not. Of seven bytes of 16-bit
    // samples, 6 remain, because half a sample is not given out. The size 0xFFFFFFF0 would wrap
    // round if it were added to a position in 32 bits.
    const struct
    {
        const char* what;
        Bytes file;
        int bytes; // -1: refused
    } cases[] = {
        {"plain", Riff(good + data), 8},
        {"format with an empty extension", Riff(Chunk("fmt ", good.substr(8) + Number(0, 2)) + data), 8},
        {"a chunk before the samples", Riff(good + Chunk("LIST", "1234") + data), 8},
        {"an odd chunk with its pad byte", Riff(good + Chunk("LIST", "123") + Number(0, 1) + data), 8},
        {"an odd chunk without it", Riff(Chunk("note", "1") + good + data), 8},
        {"a chunk behind the samples", Riff(good + data + Chunk("LIST", "1234")), 8},
        {"samples cut short", Riff(good + "data" + Number(1000) + "abcdefg"), 6},
        {"another form", Riff(good + data, "AVI "), -1},
        {"a long format", Riff(Chunk("fmt ", good.substr(8) + Bytes(24, '\0')) + data), -1},
        {"packed samples", Riff(Format(2, 1, 22050, 16) + data), -1},
        {"no channel", Riff(Format(1, 0, 22050, 16) + data), -1},
        {"three channels", Riff(Format(1, 3, 22050, 16) + data), -1},
        {"24 bits", Riff(Format(1, 1, 22050, 24) + data), -1},
        {"no rate", Riff(Format(1, 1, 0, 16) + data), -1},
        {"no samples", Riff(good), -1},
        {"a chunk longer than the file", Riff(good + "LIST" + Number(0xFFFFFFF0) + data), -1},
        {"nothing", "", -1},
    };
    for (const auto& c : cases)
    {
        // Declared before the decoder that reads from it, and so destroyed after it.
        CFile file;
        file.OpenMemory(View(c.file));
        const auto decoder = CWaveDecode::OpenByContent(file);
        ASSERT_EQ(decoder != nullptr, c.bytes >= 0) << c.what;
        if (decoder)
        {
            const Bytes expected = Bytes("abcdefgh").substr(0, c.bytes);
            EXPECT_THAT(ReadAll(*decoder), testing::ElementsAreArray(View(expected))) << c.what;
            EXPECT_EQ(decoder->Tell(), decoder->GetTotalBytes()) << c.what;
            EXPECT_EQ(decoder->GetFormat(), (host::SoundFormat{22050, 1, 16})) << c.what;
        }
    }
}

TEST(WaveDecode, LoopsInsideOneBlockAndFillsUpWithSilence)
{
    const Bytes bytes = Riff(Format(1, 1, 8000, 8) + Chunk("data", "abcdefgh"));
    CFile file;
    file.OpenMemory(View(bytes));
    const auto decoder = CWaveDecode::OpenByContent(file);
    ASSERT_TRUE(decoder);
    // One frame is one byte here, so places can be read as letters. From 0 with a loop from 2 to
    // 5, "abcde" is followed by "cde" until the block is full. An end behind the samples is drawn
    // in to 8. A loop whose start is not before its end has nothing to repeat, and the rest
    // becomes 0x80, the middle of unsigned 8-bit sound.
    const struct
    {
        std::uint32_t start, loopStart, end;
        const char* heard;
        bool wrapped;
    } cases[] = {
        {0, 2, 5, "abcdecdecdec", true},
        {0, 0, 12, "abcdefghabcd", true}, // the end lies behind the samples
        {6, 4, 4, "\x80\x80\x80\x80\x80\x80\x80\x80\x80\x80\x80\x80", true},
        {0, 0, 100, "abcdefghabcd", true},
        {0, 9, 8, "abcdefgh\x80\x80\x80\x80", true},
    };
    for (const auto& c : cases)
    {
        // The cases share one decoder, so the place has to be set anew.
        decoder->Seek(c.start);
        std::vector<std::uint8_t> block(12);
        EXPECT_EQ(decoder->ReadLoop(block, c.loopStart, c.end), c.wrapped);
        EXPECT_EQ(Bytes(block.begin(), block.end()), c.heard);
    }
}

// The library finds a damaged codebook only at the first read, and must not be asked again afterwards.
TEST(WaveDecodeOgg, SurvivesDamagedCodebooksBehindARightChecksum)
{
    sampledata::Sound sound;
    sound.left.assign(4000, 0.25f);
    const Bytes good = sampledata::ToOgg(sound);
    // The search from 1 passes over the first page, which begins at 0. An Ogg page header has 27
    // fixed bytes and then a table whose length is in byte 26; the body follows the table.
    const std::size_t page = good.find("OggS", 1);
    const std::size_t body = page + 27 + static_cast<std::uint8_t>(good[page + 26]);
    const std::size_t end = good.find("OggS", body);
    int unreadable = 0;
    // The setup header begins with the seven bytes "\5vorbis" and the number of codebooks, so + 8
    // is where the first codebook starts. A step of 13 shares no factor with 8, so at % 8 goes
    // through all the bits.
    for (std::size_t at = good.find("\5vorbis", body) + 8; at < end; at += 13)
    {
        Bytes bytes = good;
        bytes[at] ^= static_cast<char>(1 << at % 8);
        auto* const data = reinterpret_cast<unsigned char*>(bytes.data());
        ogg_page header{data + page, static_cast<long>(body - page), data + body, static_cast<long>(end - body)};
        // Writes a new checksum into bytes through the page's pointers. With the old one libogg
        // would drop the page, and the damage would not get as far as the codebooks.
        ogg_page_checksum_set(&header);
        CFile file;
        file.OpenMemory(View(bytes));
        const auto decoder = CWaveDecode::OpenByContent(file);
        std::vector<std::uint8_t> block(400);
        // Files that are refused at once or still give sound are not the case looked for.
        if (!decoder || decoder->Read(block) > 0)
            continue;
        ++unreadable;
        decoder->Seek(0);
        EXPECT_EQ(decoder->Read(block), 0u);
    }
    // Without this the test would pass even if no flipped bit had led to the failing read.
    EXPECT_GT(unreadable, 0);
}

TEST(WaveDecodeOgg, GivesEverySampleAtItsPlace)
{
    // A tone that rises, so that every place sounds different.
    sampledata::Sound sound;
    // The step of the phase grows from 0.01 to about 0.03 a frame.
    for (int i = 0; i < 100'001; ++i)
        sound.left.push_back(static_cast<float>(std::sin(i * (0.01 + i * 1e-7)) * 0.5));
    sound.right = sound.left;
    const Bytes bytes = ToOgg(sound, 0.8f);
    CFile file;
    file.OpenMemory(View(bytes));
    const auto decoder = CWaveDecode::OpenByContent(file);
    ASSERT_TRUE(decoder);
    EXPECT_EQ(decoder->GetFormat(), (host::SoundFormat{44100, 2, 16}));
    // 100,001 frames of two channels with two bytes each.
    EXPECT_EQ(decoder->GetTotalBytes(), 400'004u);

    // Seeks forwards, back and forwards again. The last block ends at frame 100,000, still inside
    // the sound.
    for (const std::uint32_t frame : {0u, 70'000u, 12'345u, 99'000u})
    {
        ASSERT_TRUE(decoder->Seek(frame * 4));
        EXPECT_EQ(decoder->Tell(), frame * 4);
        std::vector<std::uint8_t> block(4000);
        ASSERT_EQ(decoder->Read(block), 4000u);
        for (int i = 0; i < 1000; ++i)
        {
            std::int16_t sample;
            std::memcpy(&sample, &block[i * 4], 2);
            // The tolerance is for the loss in packing. Near frame 99,000 the tone moves by up to
            // about 490 a frame, so being a few frames off goes beyond it.
            ASSERT_NEAR(sample, sound.left[frame + i] * 32767, 700) << frame + i;
        }
    }
    decoder->Seek(0);
    EXPECT_EQ(ReadAll(*decoder).size(), 400'004u);
}

TEST(WaveDecode, DamagedFilesEndEarlyOrAreRefused)
{
    sampledata::Sound sound;
    for (int i = 0; i < 20'000; ++i)
        sound.left.push_back(static_cast<float>(std::sin(i * 0.05)));
    // The wave is cut to 2000 bytes, so its header promises more samples than follow, even before
    // it is damaged further.
    for (const Bytes& good : {sampledata::ToOgg(sound), sampledata::ToWave(sound).substr(0, 2000)})
    {
        ReadDamaged(
            good,
            [](const Bytes& bytes) {
                // Expects nothing of the result: any outcome will do as long as the calls return.
                CFile file;
                file.OpenMemory(View(bytes));
                if (const auto decoder = CWaveDecode::OpenByContent(file))
                {
                    std::vector<std::uint8_t> block(1000 * decoder->GetFormat().FrameBytes());
                    decoder->Seek(decoder->GetTotalBytes() / 2);
                    decoder->ReadLoop(block, 0, decoder->GetTotalBytes());
                }
            },
            1000);
    }
}

// How often it crosses the zero line upwards, a second.
double Pitch(std::span<const std::uint8_t> samples, int rate)
{
    int crossings = 0;
    std::int16_t last = 0;
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2)
    {
        std::int16_t sample;
        std::memcpy(&sample, &samples[i], 2);
        // Counts a step from below zero to zero or above, which happens once in a wave. The voice
        // below has an overtone a third as loud, too weak to add crossings.
        crossings += last < 0 && sample >= 0;
        last = sample;
    }
    return crossings * static_cast<double>(rate) / (samples.size() / 2);
}

TEST(WaveSpeed, AFasterVoiceKeepsItsPitch)
{
    constexpr host::SoundFormat format{44100, 1, 16};
    std::vector<std::uint8_t> voice;
    for (int i = 0; i < 88200; ++i)
    {
        const double phase = i * 2 * std::numbers::pi * 180 / 44100;
        const auto sample = static_cast<std::int16_t>(9000 * std::sin(phase) + 3000 * std::sin(2 * phase + 1));
        voice.push_back(static_cast<std::uint8_t>(sample));
        voice.push_back(static_cast<std::uint8_t>(sample >> 8));
    }
    // Speed is in tenths, so 10 is the normal pace. 0 leaves the voice as it is, too.
    EXPECT_EQ(ChangeWaveSpeed(voice, format, 10), voice);
    EXPECT_EQ(ChangeWaveSpeed(voice, format, 0), voice);
    for (const int speed : {11, 12, 15, 20})
    {
        const auto fast = ChangeWaveSpeed(voice, format, speed);
        // Reckoned in samples and rounded down before going back to bytes: at speed 15, 88200 * 10
        // / 15 = 58800 samples, or 117600 bytes.
        EXPECT_EQ(fast.size(), voice.size() / 2 * 10 / speed * 2);
        // What cannot be judged at the end is dropped.
        EXPECT_NEAR(Pitch(std::span(fast).first(fast.size() * 9 / 10 / 2 * 2), 44100), 180, 3) << speed;
    }
    // A voice this short comes out as silence, which is 0 in 16 bits and 128 in unsigned 8 bits.
    // The 320 samples at 8000 a second are 40 ms as well.
    EXPECT_THAT(ChangeWaveSpeed(std::span(voice).first(2 * 1764), format, 12), Each(0)); // 40 ms
    EXPECT_THAT(ChangeWaveSpeed(std::vector<std::uint8_t>(320, 200), {8000, 1, 8}, 12), Each(128));
}

} // namespace
