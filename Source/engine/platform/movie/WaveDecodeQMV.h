#pragma once

#include "engine/platform/movie/MovieFrames.h"
#include "engine/platform/movie/QmvFrame.h"
#include "engine/platform/sound/WaveDecodeOgg.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

// The engine's own movies, ".qmv": still pictures with their times, and an Ogg Vorbis track between them.
//
// All numbers are little-endian. Byte 0 is the codec of the pictures (QmvCodec), byte 1 the sound: 0 none, 2 Ogg
// Vorbis. Chunks follow; what lies between them is passed over:
//
//     "GraF"  u32 width, u32 height, u8 bytes per pixel, u32 size, the picture of time 0
//     "GraK"  u32 time in milliseconds, u32 size, the picture from then on
//     "OggS"  one page of the sound track
//
// Opening finds all chunks; vorbisfile then sees the pages as if they lay together. A movie without sound has a
// silent track as long as its pictures, the last of which stays for the shortest time between two of them.
class CWaveDecodeQMV final : public CWaveDecodeOgg, public MovieFrames
{
public:
    // A picture that all decoders of a movie share; whoever needs it first decodes it.
    struct GraphicData
    {
        std::once_flag decoding;
        std::vector<std::uint8_t> pixels; // empty when it is damaged
    };

    // The pictures of a movie's first two seconds, by time. They are kept as long as anybody has the movie open, so
    // that it starts at once.
    struct FrameList
    {
        std::mutex lock;
        std::map<std::uint32_t, std::shared_ptr<GraphicData>> frames;
    };
    static constexpr std::uint32_t kSharedMs = 2000;

    bool Open(CFile& file) override;
    std::uint32_t Read(std::span<std::uint8_t> buffer) override;
    bool Seek(std::uint32_t offset) override;
    std::uint32_t Tell() override;

    bool SelectFrame(std::uint32_t ms) override;
    std::span<const std::uint8_t> GetPixels() const override;
    bool HasSound() const override { return !m_pages.empty(); }

    // Takes part in the list of all decoders of this movie. Before anything else reads from it.
    void AttachSharedFrames(std::shared_ptr<FrameList> frames) { m_shared = std::move(frames); }

    // Decodes the first two seconds; answers the bytes that this took.
    std::size_t DecodeAhead(const std::function<bool()>& isGivenUp);

protected:
    std::size_t ReadSource(void* buffer, std::size_t bytes) override;
    bool SeekSource(std::int64_t offset, int origin) override;
    std::int64_t TellSource() override { return m_nSourcePosition; }

private:
    using Bytes = std::vector<std::uint8_t>;

    struct Frame
    {
        std::uint32_t time;
        std::uint32_t offset;
        std::uint32_t size;
        std::weak_ptr<const Bytes> packed; // while it is in memory; guarded by the lock
    };

    struct Page
    {
        std::uint32_t offset;
        std::uint32_t size;
        std::int64_t start; // in the joined pages
    };

    void FindChunks();
    bool ReadVideoHeader();
    bool AddFrame(std::uint32_t time);
    bool AddPage();
    bool OpenSilence();
    std::uint32_t ToMs(std::uint32_t bytes) const;
    void ReadAhead(std::uint32_t fromMs, std::uint32_t toMs);
    std::shared_ptr<const Bytes> GetPacked(Frame& frame);
    std::shared_ptr<GraphicData> GetShared(Frame& frame);

    QmvCodec m_codec{};
    std::vector<Frame> m_frames; // by time
    std::vector<Page> m_pages;
    std::int64_t m_nSourcePosition = 0;
    std::uint32_t m_nSilentPosition = 0;

    std::mutex m_lock; // the file's position, and which pictures are in memory
    std::deque<std::vector<std::shared_ptr<const Bytes>>> m_ahead; // for the sound that was read last

    std::shared_ptr<FrameList> m_shared = std::make_shared<FrameList>();
    const Frame* m_lpSelected = nullptr;
    std::shared_ptr<GraphicData> m_spShown; // the current picture; null: it is in m_pixels
    Bytes m_pixels;
    Bytes m_next; // is decoded, then takes the place of m_pixels
};
