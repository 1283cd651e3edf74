/*
 * Turns float samples into the bytes of a WAV file or an Ogg Vorbis file. The WAV side writes a
 * header of 44 bytes and then the samples, left and right by turns. The Vorbis side runs through
 * one Encoder: headers first, then steps of samples, and after each step the packets that are
 * ready go into the Ogg stream, whose pages are added to the result. An empty right channel makes
 * both forms mono; otherwise it must be at least as long as the left one, which alone gives the
 * length.
 */
#include "sampledata/formats/SoundFile.h"

#include "sampledata/formats/AddNumber.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace sampledata
{
namespace
{

void AddPage(Bytes& bytes, const ogg_page& page)
{
    bytes.append(reinterpret_cast<const char*>(page.header), static_cast<std::size_t>(page.header_len));
    bytes.append(reinterpret_cast<const char*>(page.body), static_cast<std::size_t>(page.body_len));
}

// The encoder with what belongs to it, cleared in the right order.
struct Encoder
{
    // The state keeps a pointer to info, and the block one to the state, so a copied Encoder would
    // still point into the old one.
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state state;
    vorbis_block block;
    ogg_stream_state stream;

    Encoder(int channels, int rate, float quality)
    {
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, channels, rate, quality) != 0)
            throw std::runtime_error("no Vorbis form for this sound");
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        // The serial number is fixed, not random, which keeps the bytes the same from run to run.
        ogg_stream_init(&stream, 1);
    }

    ~Encoder()
    {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&state);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }

    void WriteHeader(Bytes& bytes)
    {
        ogg_packet packets[3];
        vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
        for (ogg_packet& packet : packets)
            ogg_stream_packetin(&stream, &packet);
        // A flush also gives out pages that are not full. Vorbis wants the audio to begin on a
        // page of its own after the three headers.
        for (ogg_page page; ogg_stream_flush(&stream, &page) != 0;)
            AddPage(bytes, page);
    }

    void WriteReady(Bytes& bytes)
    {
        // Samples that do not yet fill a block stay in the state until a later call brings more.
        while (vorbis_analysis_blockout(&state, &block) == 1)
        {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&state, &packet) != 0;)
            {
                ogg_stream_packetin(&stream, &packet);
                // Gives a page only when enough packets have gathered; the rest waits for the
                // flush at the end of ToOgg.
                for (ogg_page page; ogg_stream_pageout(&stream, &page) != 0;)
                    AddPage(bytes, page);
            }
        }
    }
};

} // namespace

Bytes ToWave(const Sound& sound, int rate)
{
    const std::uint32_t channels = sound.right.empty() ? 1 : 2;
    const auto size = static_cast<std::uint32_t>(sound.Frames() * channels * 2);
    Bytes bytes = "RIFF";
    // RIFF counts what follows this field: 36 more bytes of header, then the samples.
    AddNumber(bytes, 36 + size, 4);
    bytes += "WAVEfmt ";
    AddNumber(bytes, 16, 4);
    AddNumber(bytes, 1, 2);
    AddNumber(bytes, channels, 2);
    AddNumber(bytes, static_cast<std::uint32_t>(rate), 4);
    // Bytes a second, then bytes a frame: 176400 and 4 for stereo at 44100.
    AddNumber(bytes, static_cast<std::uint32_t>(rate) * channels * 2, 4);
    AddNumber(bytes, channels * 2, 2);
    AddNumber(bytes, 16, 2);
    bytes += "data";
    AddNumber(bytes, size, 4);
    for (std::size_t i = 0; i < sound.Frames(); ++i)
    {
        for (std::uint32_t channel = 0; channel < channels; ++channel)
        {
            const float sample = (channel == 0 ? sound.left : sound.right)[i];
            // -1.0 becomes -32767, which is 0xFFFF8001 as unsigned, and its low two bytes 0x8001
            // are the sample.
            AddNumber(bytes, static_cast<std::uint32_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)), 2);
        }
    }
    return bytes;
}

Bytes ToOgg(const Sound& sound, float quality, int rate)
{
    constexpr std::size_t kStep = 4096;
    const int channels = sound.right.empty() ? 1 : 2;
    Encoder encoder(channels, rate, quality);
    Bytes bytes;
    encoder.WriteHeader(bytes);
    for (std::size_t i = 0; i < sound.Frames(); i += kStep)
    {
        const std::size_t count = std::min(kStep, sound.Frames() - i);
        float** const buffer = vorbis_analysis_buffer(&encoder.state, static_cast<int>(count));
        std::copy_n(sound.left.begin() + static_cast<std::ptrdiff_t>(i), count, buffer[0]);
        if (channels == 2)
            std::copy_n(sound.right.begin() + static_cast<std::ptrdiff_t>(i), count, buffer[1]);
        vorbis_analysis_wrote(&encoder.state, static_cast<int>(count));
        encoder.WriteReady(bytes);
    }
    // Zero samples mean the end of the sound; only then does the encoder give out what it still
    // holds.
    vorbis_analysis_wrote(&encoder.state, 0);
    encoder.WriteReady(bytes);
    for (ogg_page page; ogg_stream_flush(&encoder.stream, &page) != 0;)
        AddPage(bytes, page);
    return bytes;
}

} // namespace sampledata
