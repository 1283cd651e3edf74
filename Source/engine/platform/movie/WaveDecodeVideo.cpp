/*
 * Plays a movie opened through host::Video as a stream of sound bytes, with pictures fetched by
 * time. The stream's length is worked out from the movie's length in milliseconds, so Read fills
 * whatever the sound track does not deliver with silence and the position moves on regardless.
 * Open has to succeed before reading, seeking or selecting pictures, which use the video without
 * checking for it.
 */
#include "engine/platform/movie/WaveDecodeVideo.h"

#include "engine/platform/file/File.h"
#include "host/Video.h"

#include <algorithm>

namespace
{

class FileSource final : public host::VideoSource
{
public:
    explicit FileSource(CFile& file) : m_file(file) {}

    std::size_t Read(std::span<std::uint8_t> buffer) override
    {
        return m_file.Read(buffer.data(), static_cast<std::uint32_t>(buffer.size()));
    }
    void SetPosition(std::uint64_t position) override { m_file.SetPosition(position); }
    std::uint64_t GetSize() const override { return m_file.GetSize(); }

private:
    CFile& m_file;
};

} // namespace

CWaveDecodeVideo::CWaveDecodeVideo() = default;
CWaveDecodeVideo::~CWaveDecodeVideo() = default;

bool CWaveDecodeVideo::Open(CFile& file)
{
    // The member for the source is declared before the one for the video, so on destruction the
    // video that reads from it goes first.
    m_lpSource = std::make_unique<FileSource>(file);
    m_lpVideo = host::Video::Open(*m_lpSource);
    if (!m_lpVideo)
        return false;
    const Point size = m_lpVideo->GetSize();
    m_videoFormat = {size.x, size.y, 4};
    m_format = m_lpVideo->HasSound() ? m_lpVideo->GetSoundFormat() : host::SoundFormat{44100, 1, 8};
    // Multiplied in 64 bits before dividing: 1500 ms at 44100 a second are 66150 frames.
    const std::uint64_t frames = std::uint64_t(m_lpVideo->GetLengthMs()) * m_format.rate / 1000;
    if (!IsPlayable(m_format) || frames * m_format.FrameBytes() > INT32_MAX)
        return false;
    m_nTotalBytes = static_cast<std::uint32_t>(frames * m_format.FrameBytes());
    return true;
}

std::uint32_t CWaveDecodeVideo::Read(std::span<std::uint8_t> buffer)
{
    // At the end nothing is left, so the buffer shrinks to nothing and 0 is returned.
    buffer = buffer.first(std::min<std::size_t>(buffer.size(), m_nTotalBytes - m_nPosition));
    const std::size_t sound = HasSound() ? m_lpVideo->ReadSound(buffer) : 0;
    FillSilence(buffer.subspan(sound), m_format);
    m_nPosition += static_cast<std::uint32_t>(buffer.size());
    return static_cast<std::uint32_t>(buffer.size());
}

bool CWaveDecodeVideo::Seek(std::uint32_t offset)
{
    m_nPosition = std::min(offset, m_nTotalBytes);
    m_lpVideo->Seek(static_cast<int>(std::uint64_t{m_nPosition} * 1000 / m_format.BytesPerSecond()));
    return true;
}

bool CWaveDecodeVideo::HasSound() const
{
    return m_lpVideo->HasSound();
}

bool CWaveDecodeVideo::SelectFrame(std::uint32_t ms)
{
    // Clamped, since a larger time would turn negative in the cast.
    return m_lpVideo->ReadPicture(static_cast<int>(std::min<std::uint32_t>(ms, INT32_MAX)), m_pixels);
}
