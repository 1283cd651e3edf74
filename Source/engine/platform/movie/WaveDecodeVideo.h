#pragma once

#include "engine/platform/movie/MovieFrames.h"
#include "engine/platform/sound/WaveDecode.h"

#include <memory>
#include <vector>

namespace host
{
class Video;
class VideoSource;
}

// Movies of common formats, read from wherever the game keeps them. The sound lasts as long as the pictures. For
// playing once: pictures that wait are gone when the sound returns to its start.
class CWaveDecodeVideo final : public CWaveDecode, public MovieFrames
{
public:
    CWaveDecodeVideo();
    ~CWaveDecodeVideo() override;

    bool Open(CFile& file) override;
    std::uint32_t Read(std::span<std::uint8_t> buffer) override;
    bool Seek(std::uint32_t offset) override;
    std::uint32_t Tell() override { return m_nPosition; }

    bool SelectFrame(std::uint32_t ms) override;
    std::span<const std::uint8_t> GetPixels() const override { return m_pixels; }
    bool HasSound() const override;

private:
    std::unique_ptr<host::VideoSource> m_lpSource;
    std::unique_ptr<host::Video> m_lpVideo; // null until opened
    std::uint32_t m_nPosition = 0;
    std::vector<std::uint8_t> m_pixels;
};
