#pragma once

#include "engine/platform/sound/WaveDecode.h"

#include <cstddef>
#include <cstdint>
#include <memory>

struct OggVorbis_File;

// Ogg Vorbis files.
//
// A derived class can take the Ogg pages from elsewhere: it overrides the three Source operations, which
// otherwise are those of the file.
class CWaveDecodeOgg : public CWaveDecode
{
public:
    CWaveDecodeOgg();
    ~CWaveDecodeOgg() override;

    bool Open(CFile& file) override;
    std::uint32_t Read(std::span<std::uint8_t> buffer) override;
    bool Seek(std::uint32_t offset) override;
    std::uint32_t Tell() override;

protected:
    virtual std::size_t ReadSource(void* buffer, std::size_t bytes);
    virtual bool SeekSource(std::int64_t offset, int origin); // SEEK_SET, SEEK_CUR or SEEK_END
    virtual std::int64_t TellSource();

    CFile* m_lpFile = nullptr;

private:
    struct Callbacks;

    std::unique_ptr<OggVorbis_File> m_lpVorbis; // null until opened
    bool m_bBroken = false;                     // the library has given up on the stream; another call would crash it
};
