/*
 * Chooses a decoder for a file and holds what all decoders share: the check of formats, silence
 * and looped reading built on their Tell, Read and Seek.
 */
#include "engine/platform/sound/WaveDecode.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "engine/platform/sound/WaveDecodeOgg.h"
#include "engine/platform/sound/WaveDecodePCM.h"

#include <algorithm>

void FillSilence(std::span<std::uint8_t> buffer, const host::SoundFormat& format)
{
    // 8-bit samples are unsigned with their middle at 128, 16-bit ones are signed around 0.
    std::ranges::fill(buffer, format.bits == 8 ? 128 : 0);
}

bool CWaveDecode::IsPlayable(const host::SoundFormat& format)
{
    return (format.channels == 1 || format.channels == 2) && (format.bits == 8 || format.bits == 16) &&
           format.rate >= 1000 && format.rate <= 192000;
}

bool CWaveDecode::ReadLoop(std::span<std::uint8_t> buffer, std::uint32_t loopStart, std::uint32_t end)
{
    bool wrapped = false;
    bool moved = true; // since the last wrap
    while (true)
    {
        const std::uint32_t position = Tell();
        // A position beyond the end counts as nothing left instead of wrapping to a huge number.
        const std::uint32_t left = position < end ? end - position : 0;
        const std::uint32_t read = Read(buffer.first(std::min<std::size_t>(buffer.size(), left)));
        buffer = buffer.subspan(read);
        moved |= read > 0;
        // Gives up if nothing was read since the last wrap, or an empty loop would spin forever.
        // With end 100, start 40, position 90 and a buffer of 30, it reads 10, goes back to 40 and
        // reads 20.
        if (buffer.empty() || !moved || !Seek(loopStart))
            break;
        wrapped = true;
        moved = false;
    }
    FillSilence(buffer, m_format);
    return wrapped;
}

std::unique_ptr<CWaveDecode> CWaveDecode::OpenByContent(CFile& file)
{
    const std::uint32_t start = file.GetPosition();
    std::unique_ptr<CWaveDecode> decoder = std::make_unique<CWaveDecodePCM>();
    if (decoder->Open(file))
        return decoder;
    // The refused attempt may have moved the position.
    file.SetPosition(start);
    decoder = std::make_unique<CWaveDecodeOgg>();
    return decoder->Open(file) ? std::move(decoder) : nullptr;
}

std::unique_ptr<CWaveDecode> CWaveDecode::OpenByName(CFile& file, const std::string& name)
{
    std::unique_ptr<CWaveDecode> decoder;
    if (sjis::Extension(name) == "ogg")
        decoder = std::make_unique<CWaveDecodeOgg>();
    else
        decoder = std::make_unique<CWaveDecodePCM>();
    return decoder->Open(file) ? std::move(decoder) : nullptr;
}
