/*
 * Plays a movie as a sound stream that carries pictures along. Open lists once where the pictures
 * and Ogg pages lie; after that, data is fetched by position. Read delivers sound, or silence as
 * long as the pictures, and then ReadAhead loads the packed pictures of that stretch. SelectFrame
 * decodes from those bytes, or has GetPacked read them when they are not in memory. Pictures up to
 * kSharedMs stay decoded in m_shared, later ones go through m_next. GetPacked and ReadSource both
 * move the file position, so both hold m_lock.
 */
#include "engine/platform/movie/WaveDecodeQMV.h"

#include "engine/platform/file/File.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string_view>

namespace
{

// The codec byte and the sound byte lie before it.
constexpr std::uint32_t kFirstChunk = 2;

constexpr std::uint8_t kNoSound = 0;
constexpr std::uint8_t kOggSound = 2;

// Larger pictures are taken for damaged files.
constexpr std::int32_t kMaxSide = 8192;

// A movie of one picture is shown for so long.
constexpr std::uint32_t kStillMs = 1000;

// The stream reads a second at a time, and a loop splits a read: so many make up what is heard next.
constexpr std::size_t kReadsAhead = 4;

// The first three stand in the order of kTags, because FindChunk casts the index of a tag to this
// type.
enum class Chunk
{
    FirstFrame,
    Frame,
    Page,
    End,
};

constexpr std::array<std::string_view, 3> kTags = {"GraF", "GraK", "OggS"};

// Goes behind the next tag, whatever lies before it.
Chunk FindChunk(CFile& file)
{
    // The first read is only as long as a tag, which is enough when the next chunk follows
    // directly; after that it searches in blocks of 64 KB.
    std::string block(kTags[0].size(), 0);
    while (true)
    {
        const std::uint32_t start = file.GetPosition();
        block.resize(file.Read(block.data(), static_cast<std::uint32_t>(block.size())));
        if (block.size() < kTags[0].size())
            return Chunk::End;
        for (std::size_t i = 0; i + kTags[0].size() <= block.size(); ++i)
        {
            const auto tag = std::ranges::find(kTags, std::string_view(block).substr(i, kTags[0].size()));
            if (tag == kTags.end())
                continue;
            file.SetPosition(start + i + kTags[0].size());
            return static_cast<Chunk>(tag - kTags.begin());
        }
        // Steps back three bytes, so that a tag split between two blocks is found. At the end of
        // the file only those three are read again, which ends the search.
        file.SetPosition(start + block.size() - (kTags[0].size() - 1));
        block.resize(1 << 16);
    }
}

// 44.1 bytes of the silent track.
std::uint64_t ToSilentBytes(std::uint64_t ms)
{
    // Whole numbers only: 1000 ms give 44000 + 100 = 44100 bytes, 15 ms give 660 + 1 = 661.
    return ms * 44 + ms / 10;
}

} // namespace

bool CWaveDecodeQMV::Open(CFile& file)
{
    // Only the address is kept, so the file must outlive its use here.
    m_lpFile = &file;
    file.Rewind();
    m_codec = static_cast<QmvCodec>(file.ReadByte());
    const std::uint8_t sound = file.ReadByte();
    FindChunks();
    if (m_frames.empty())
        return false;
    // ReadSource and SeekSource rely on at least one page, so the list is checked before the Ogg
    // decoder opens.
    if (sound == kOggSound)
        return !m_pages.empty() && CWaveDecodeOgg::Open(file);
    m_pages.clear();
    // The 17 bytes are tag 4, width 4, height 4, bytes per pixel 1 and size 4: a silent movie must
    // start with its first picture, right behind the two leading bytes.
    return sound == kNoSound && m_frames.front().offset == kFirstChunk + 17 && OpenSilence();
}

void CWaveDecodeQMV::FindChunks()
{
    bool isWhole = true;
    // The first chunk that is cut short ends the search; what was listed before it stays usable.
    while (isWhole)
    {
        switch (FindChunk(*m_lpFile))
        {
        case Chunk::FirstFrame:
            isWhole = ReadVideoHeader() && AddFrame(0);
            break;
        case Chunk::Frame:
            isWhole = AddFrame(m_lpFile->ReadDword());
            break;
        case Chunk::Page:
            isWhole = AddPage();
            break;
        case Chunk::End:
            isWhole = false;
            break;
        }
    }
    if (m_videoFormat.width == 0)
        m_frames.clear();
    // Of pictures with the same time the first in the file stays. Times then rise strictly, which
    // the binary searches and the intervals in OpenSilence need.
    std::ranges::stable_sort(m_frames, {}, &Frame::time);
    const auto repeated = std::ranges::unique(m_frames, {}, &Frame::time);
    m_frames.erase(repeated.begin(), repeated.end());
}

bool CWaveDecodeQMV::ReadVideoHeader()
{
    const std::int32_t width = m_lpFile->ReadInt();
    const std::int32_t height = m_lpFile->ReadInt();
    const std::uint8_t bytesPerPixel = m_lpFile->ReadByte();
    // A later header is read past but changes nothing, so all pictures share one format.
    if (m_videoFormat.width != 0)
        return true;
    if (width < 1 || height < 1 || width > kMaxSide || height > kMaxSide || (bytesPerPixel != 3 && bytesPerPixel != 4))
        return false;
    m_videoFormat = {width, height, bytesPerPixel};
    return true;
}

// False where the file is cut short.
bool CWaveDecodeQMV::AddFrame(std::uint32_t time)
{
    const std::uint32_t size = m_lpFile->ReadCount(1);
    if (m_lpFile->HasFailed())
        return false;
    m_frames.push_back({time, m_lpFile->GetPosition(), size, {}});
    // Skips the packed bytes, in which a tag could turn up by chance.
    return m_lpFile->SetPosition(m_lpFile->GetPosition() + std::uint64_t{size});
}

// Ogg's own header: the last of its 27 bytes is the number of segments, and their sizes follow.
bool CWaveDecodeQMV::AddPage()
{
    constexpr std::uint32_t headerSize = 27;
    // FindChunk stopped behind the tag, but the page begins with it.
    const auto offset = static_cast<std::uint32_t>(m_lpFile->GetPosition() - kTags[0].size());
    std::array<std::uint8_t, 255> segments;
    m_lpFile->SetPosition(offset + headerSize - 1);
    const std::uint8_t count = m_lpFile->ReadByte();
    std::uint32_t size = headerSize + m_lpFile->Read(segments.data(), count);
    // Two segments of 255 and 10 bytes make a page of 27 + 2 + 265 = 294 bytes.
    for (int i = 0; i < count; ++i)
        size += segments[i];
    if (offset + std::uint64_t{size} > m_lpFile->GetSize())
        return false;
    // `start` counts as if the pages lay end to end: pages of 100 and 50 bytes start at 0 and 100.
    m_pages.push_back({offset, size, m_pages.empty() ? 0 : m_pages.back().start + m_pages.back().size});
    return m_lpFile->SetPosition(offset + std::uint64_t{size});
}

// One byte a sample.
bool CWaveDecodeQMV::OpenSilence()
{
    std::uint32_t interval = kStillMs;
    if (m_frames.size() > 1)
        interval = m_frames[1].time - m_frames[0].time;
    for (std::size_t i = 2; i < m_frames.size(); ++i)
        interval = std::min(interval, m_frames[i].time - m_frames[i - 1].time);
    // The last picture is shown for the shortest interval. Pictures at 0, 40 and 80 ms give 3528 +
    // 1764 = 5292 bytes, which is 120 ms.
    const std::uint64_t bytes = ToSilentBytes(m_frames.back().time) + ToSilentBytes(interval);
    if (bytes > INT32_MAX)
        return false;
    m_format = {44100, 1, 8};
    m_nTotalBytes = static_cast<std::uint32_t>(bytes);
    return true;
}

std::uint32_t CWaveDecodeQMV::Read(std::span<std::uint8_t> buffer)
{
    // Taken before reading, which moves the position.
    const std::uint32_t start = Tell();
    std::uint32_t read = 0;
    if (HasSound())
    {
        read = CWaveDecodeOgg::Read(buffer);
    }
    else
    {
        read = static_cast<std::uint32_t>(std::min<std::size_t>(buffer.size(), m_nTotalBytes - start));
        FillSilence(buffer.first(read), m_format);
        m_nSilentPosition += read;
    }
    ReadAhead(ToMs(start), ToMs(start + read));
    return read;
}

bool CWaveDecodeQMV::Seek(std::uint32_t offset)
{
    if (HasSound())
        return CWaveDecodeOgg::Seek(offset);
    // Never beyond the end, or the subtraction in Read would wrap around.
    m_nSilentPosition = std::min(offset, m_nTotalBytes);
    return true;
}

std::uint32_t CWaveDecodeQMV::Tell()
{
    return HasSound() ? CWaveDecodeOgg::Tell() : m_nSilentPosition;
}

std::uint32_t CWaveDecodeQMV::ToMs(std::uint32_t bytes) const
{
    // In 32 bits the product would overflow after some 97 seconds of the silent track.
    return static_cast<std::uint32_t>(std::uint64_t{bytes} * 1000 / m_format.BytesPerSecond());
}

// The pictures of that time come into memory, in place of those of the time before.
void CWaveDecodeQMV::ReadAhead(std::uint32_t fromMs, std::uint32_t toMs)
{
    std::vector<std::shared_ptr<const Bytes>> ahead;
    // From `fromMs` up to but without `toMs`, so reads that follow each other do not take a
    // picture twice. The list is filled before locking, as GetPacked takes m_lock itself.
    auto frame = std::ranges::lower_bound(m_frames, fromMs, {}, &Frame::time);
    for (; frame != m_frames.end() && frame->time < toMs; ++frame)
        ahead.push_back(GetPacked(*frame));
    const std::lock_guard guard(m_lock);
    m_ahead.push_back(std::move(ahead));
    if (m_ahead.size() > kReadsAhead)
        m_ahead.pop_front();
}

std::shared_ptr<const CWaveDecodeQMV::Bytes> CWaveDecodeQMV::GetPacked(Frame& frame)
{
    const std::lock_guard guard(m_lock);
    // The frame holds its bytes only weakly: they go once m_ahead has dropped them and nobody is
    // decoding them.
    if (auto packed = frame.packed.lock())
        return packed;
    m_lpFile->SetPosition(frame.offset);
    const auto packed = std::make_shared<const Bytes>(m_lpFile->ReadArray<std::uint8_t>(frame.size));
    frame.packed = packed;
    return packed;
}

std::shared_ptr<CWaveDecodeQMV::GraphicData> CWaveDecodeQMV::GetShared(Frame& frame)
{
    std::shared_ptr<GraphicData> picture;
    {
        const std::lock_guard guard(m_shared->lock);
        std::shared_ptr<GraphicData>& place = m_shared->frames[frame.time];
        if (!place)
            place = std::make_shared<GraphicData>();
        picture = place;
    }
    // Decodes outside the lock, so other pictures stay within reach; whoever wants this one waits.
    // Empty pixels mark it as damaged, and it is not tried again.
    std::call_once(picture->decoding, [&] {
        if (!DecodeQmvFrame(m_codec, m_videoFormat, *GetPacked(frame), picture->pixels))
            picture->pixels = {};
    });
    return picture;
}

bool CWaveDecodeQMV::SelectFrame(std::uint32_t ms)
{
    const auto next = std::ranges::upper_bound(m_frames, ms, {}, &Frame::time);
    // With pictures at 0, 40 and 80 ms, 50 selects the one at 40; a time before the first selects
    // the first.
    Frame& frame = next == m_frames.begin() ? *next : *std::prev(next);
    if (&frame == m_lpSelected)
        return false;
    // Set before decoding, so that a damaged picture is not tried again on each call.
    m_lpSelected = &frame;
    if (frame.time > kSharedMs)
    {
        // Decoding overwrites its target even when it fails, so it goes into m_next and m_pixels
        // keeps the picture shown.
        if (!DecodeQmvFrame(m_codec, m_videoFormat, *GetPacked(frame), m_next))
            return false;
        std::swap(m_pixels, m_next);
        m_spShown = nullptr;
        return true;
    }
    std::shared_ptr<GraphicData> picture = GetShared(frame);
    if (picture->pixels.empty())
        return false;
    m_spShown = std::move(picture);
    return true;
}

std::span<const std::uint8_t> CWaveDecodeQMV::GetPixels() const
{
    return m_spShown ? m_spShown->pixels : m_pixels;
}

std::size_t CWaveDecodeQMV::DecodeAhead(const std::function<bool()>& isGivenUp)
{
    std::size_t bytes = 0;
    for (Frame& frame : m_frames)
    {
        // The times rise, so the first picture beyond kSharedMs ends the work. Giving up takes
        // effect between pictures, not within one.
        if (frame.time > kSharedMs || isGivenUp())
            break;
        bytes += GetShared(frame)->pixels.size();
    }
    return bytes;
}

std::size_t CWaveDecodeQMV::ReadSource(void* buffer, std::size_t bytes)
{
    const std::lock_guard guard(m_lock);
    auto* target = static_cast<std::uint8_t*>(buffer);
    std::size_t done = 0;
    // The last page that starts at or before the position. At the very end `inside` equals the
    // page's size, and nothing is read.
    auto page = std::ranges::upper_bound(m_pages, m_nSourcePosition, {}, &Page::start) - 1;
    for (; page != m_pages.end() && done < bytes; ++page)
    {
        const auto inside = static_cast<std::uint32_t>(m_nSourcePosition - page->start);
        const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(page->size - inside, bytes - done));
        m_lpFile->SetPosition(page->offset + std::uint64_t{inside});
        if (m_lpFile->Read(target + done, count) < count)
            break;
        done += count;
        m_nSourcePosition += count;
    }
    return done;
}

bool CWaveDecodeQMV::SeekSource(std::int64_t offset, int origin)
{
    const std::int64_t end = m_pages.back().start + m_pages.back().size;
    const std::int64_t position = offset + (origin == SEEK_SET ? 0 : origin == SEEK_CUR ? m_nSourcePosition : end);
    // The end itself is a valid position; a refused seek leaves the old one.
    if (position < 0 || position > end)
        return false;
    m_nSourcePosition = position;
    return true;
}
