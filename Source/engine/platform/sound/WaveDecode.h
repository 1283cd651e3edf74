#pragma once

#include "host/sound/SoundVoice.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

class CFile;

// Turns an opened file into samples. Offsets and lengths are bytes of decoded samples.
//
// The file stays the caller's and outlives the decoder. One thread at a time.
class CWaveDecode
{
public:
    virtual ~CWaveDecode() = default;

    // False when the file is not of this decoder's format or is damaged; another one may then try it from
    // the same position.
    virtual bool Open(CFile& file) = 0;

    // Bytes delivered: fewer at the end, 0 after it.
    virtual std::uint32_t Read(std::span<std::uint8_t> buffer) = 0;
    virtual bool Seek(std::uint32_t offset) = 0;
    virtual std::uint32_t Tell() = 0;

    // Fills the whole buffer, going back to `loopStart` whenever `end` is reached; true when that happened.
    // What cannot be read becomes silence.
    bool ReadLoop(std::span<std::uint8_t> buffer, std::uint32_t loopStart, std::uint32_t end);

    const host::SoundFormat& GetFormat() const { return m_format; }

    // As the file promises; the samples may end some bytes earlier or later.
    std::uint32_t GetTotalBytes() const { return m_nTotalBytes; }

    // Opened by what the file holds, or by the extension of a name in lower case; null when it is refused.
    static std::unique_ptr<CWaveDecode> OpenByContent(CFile& file);
    static std::unique_ptr<CWaveDecode> OpenByName(CFile& file, const std::string& name);

protected:
    // Others are refused: 1 or 2 channels of 8 or 16 bits, 1000 to 192000 frames a second.
    static bool IsPlayable(const host::SoundFormat& format);

    host::SoundFormat m_format;
    std::uint32_t m_nTotalBytes = 0;
};

// Fills with the value that is silence in that format.
void FillSilence(std::span<std::uint8_t> buffer, const host::SoundFormat& format);
