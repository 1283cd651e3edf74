/*
 * Decodes Ogg Vorbis with vorbisfile, which pulls its data through Callbacks into the virtual
 * Source operations. Open must succeed first, as it creates the library's state and fixes the
 * format at 16 bits. Read and Seek share m_bBroken: once either sets it, neither calls the library
 * again.
 */
#include "engine/platform/sound/WaveDecodeOgg.h"

#include "engine/platform/file/File.h"

#include <vorbis/vorbisfile.h>

#include <cmath>

// The library knows only plain functions and a pointer; the pointer is the decoder, which leads
// back to its virtual methods.
struct CWaveDecodeOgg::Callbacks
{
    static std::size_t Read(void* buffer, std::size_t size, std::size_t count, void* decoder)
    {
        // The library expects a count of items, as from fread, not of bytes.
        return static_cast<CWaveDecodeOgg*>(decoder)->ReadSource(buffer, size * count) / size;
    }

    static int Seek(void* decoder, ogg_int64_t offset, int origin)
    {
        return static_cast<CWaveDecodeOgg*>(decoder)->SeekSource(offset, origin) ? 0 : -1;
    }

    static long Tell(void* decoder) { return static_cast<long>(static_cast<CWaveDecodeOgg*>(decoder)->TellSource()); }
};

CWaveDecodeOgg::CWaveDecodeOgg() = default;

CWaveDecodeOgg::~CWaveDecodeOgg()
{
    if (m_lpVorbis)
        ov_clear(m_lpVorbis.get());
}

bool CWaveDecodeOgg::Open(CFile& file)
{
    // Needed before opening, since the library already reads through the callbacks then.
    m_lpFile = &file;
    auto vorbis = std::make_unique<OggVorbis_File>();
    // No close callback is given, so ov_clear leaves the caller's file open.
    if (ov_open_callbacks(this, vorbis.get(), nullptr, 0,
                          {Callbacks::Read, Callbacks::Seek, nullptr, Callbacks::Tell}) < 0)
        return false;
    m_lpVorbis = std::move(vorbis);
    const vorbis_info* const info = ov_info(m_lpVorbis.get(), -1);
    if (!info)
        return false;
    m_format = {static_cast<int>(info->rate), info->channels, 16};
    // The library answers seconds as a floating-point number; rounding keeps the product from
    // falling one frame short. Its error codes are negative and are refused below.
    const double frames = std::round(ov_time_total(m_lpVorbis.get(), -1) * m_format.rate);
    if (!IsPlayable(m_format) || frames < 0 || frames * m_format.FrameBytes() > INT32_MAX)
        return false;
    m_nTotalBytes = static_cast<std::uint32_t>(frames * m_format.FrameBytes());
    return true;
}

std::uint32_t CWaveDecodeOgg::Read(std::span<std::uint8_t> buffer)
{
    std::uint32_t done = 0;
    // ov_read may deliver far less than asked, so it is called until the buffer is full.
    while (done < buffer.size() && !m_bBroken)
    {
        const long read = ov_read(m_lpVorbis.get(), reinterpret_cast<char*>(buffer.data() + done),
                                  static_cast<int>(buffer.size() - done), 0, 2, 1, nullptr);
        if (read == OV_HOLE) // a damaged page; the next one plays on
            continue;
        // An error ends the decoder for good, while 0 is just the end of the stream, from which
        // Seek can still go back.
        m_bBroken = read < 0;
        if (read <= 0)
            break;
        done += static_cast<std::uint32_t>(read);
    }
    return done;
}

bool CWaveDecodeOgg::Seek(std::uint32_t offset)
{
    if (m_bBroken)
        return false;
    // Counts in sample frames, rounding down: with 4 bytes a frame, offset 10 goes to frame 2.
    const int result = ov_pcm_seek(m_lpVorbis.get(), static_cast<ogg_int64_t>(offset / m_format.FrameBytes()));
    // Other failures only answer false and leave the decoder usable.
    m_bBroken = result == OV_EBADLINK;
    return result == 0;
}

std::uint32_t CWaveDecodeOgg::Tell()
{
    return static_cast<std::uint32_t>(ov_pcm_tell(m_lpVorbis.get()) * static_cast<ogg_int64_t>(m_format.FrameBytes()));
}

std::size_t CWaveDecodeOgg::ReadSource(void* buffer, std::size_t bytes)
{
    return m_lpFile->Read(buffer, static_cast<std::uint32_t>(bytes));
}

bool CWaveDecodeOgg::SeekSource(std::int64_t offset, int origin)
{
    const std::int64_t start = origin == SEEK_SET   ? 0
                               : origin == SEEK_CUR ? m_lpFile->GetPosition()
                                                    : m_lpFile->GetSize();
    // A target before the start is refused before the cast would make it a huge position.
    return start + offset >= 0 && m_lpFile->SetPosition(static_cast<std::uint64_t>(start + offset));
}

std::int64_t CWaveDecodeOgg::TellSource()
{
    return m_lpFile->GetPosition();
}
