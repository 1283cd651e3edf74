/*
 * Decodes a movie from a VideoSource with FFmpeg into 16-bit sound and BGRA pictures whose rows
 * run from bottom to top. Video::Open prepares the tracks, the size and the length; after that
 * ReadSound and ReadPicture each pull frames from their own track. Both get packets through
 * TakePacket, which queues what belongs to the other track. m_fileLock guards the file and the
 * queues, m_pictureLock the picture's state, and Seek takes both. The sound's state has no lock,
 * so Seek and ReadSound must not run at the same time.
 */
#include "host/Video.h"

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cstring>
#include <deque>
#include <mutex>
#include <utility>

namespace host
{
namespace
{

// Formats that hold a movie; none that names other files.
constexpr const char* kKnownFormats = "mpeg,mpegvideo,mpegts,avi,asf,mov,mp4,matroska,webm,flv,ogg";

constexpr int kSourceBuffer = 1 << 16;
// 35389440; limits the frames that the decoder accepts as well as the size that is shown.
constexpr std::int64_t kMostPixels = 8192 * 4320;
// 86400000, which still fits an int, as lengths are handed out in one.
constexpr std::int64_t kMostMs = 24 * 3600 * 1000;
constexpr std::int64_t kLongestGapSeconds = 60; // in the sound; longer ones are damaged times

constexpr AVRational kMilliseconds{1, 1000};

// One deleter for all of FFmpeg's types; the overload follows from the pointer. Most of these
// functions want the address of a pointer to clear it, and get that of the parameter.
struct Free
{
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    void operator()(SwrContext* resampler) const { swr_free(&resampler); }
    void operator()(AVFormatContext* file) const { avformat_close_input(&file); }
    void operator()(AVIOContext* bytes) const
    {
        // FFmpeg may have replaced the buffer that Open allocated, so the current one is freed,
        // and separately, because avio_context_free leaves it alone.
        av_freep(&bytes->buffer);
        avio_context_free(&bytes);
    }
};

template <class T>
using Owned = std::unique_ptr<T, Free>;

int ReadSource(void* opaque, std::uint8_t* buffer, int size)
{
    const std::size_t read = static_cast<VideoSource*>(opaque)->Read({buffer, static_cast<std::size_t>(size)});
    // FFmpeg expects its own code at the end, not a count of 0.
    return read == 0 ? AVERROR_EOF : static_cast<int>(read);
}

std::int64_t SeekSource(void* opaque, std::int64_t offset, int origin)
{
    auto& source = *static_cast<VideoSource*>(opaque);
    // With this flag FFmpeg only asks for the size; the position must not move.
    if (origin & AVSEEK_SIZE)
        return static_cast<std::int64_t>(source.GetSize());
    // Only positions from the beginning are taken. AVSEEK_FORCE is a mere hint and is masked out.
    if ((origin & ~AVSEEK_FORCE) != SEEK_SET || offset < 0)
        return AVERROR(EINVAL);
    source.SetPosition(static_cast<std::uint64_t>(offset));
    return offset;
}

class VideoFile final : public Video
{
public:
    bool Open(VideoSource& source);

    Point GetSize() const override { return m_size; }
    int GetLengthMs() const override { return m_lengthMs; }
    bool HasSound() const override { return m_sound.codec != nullptr; }
    SoundFormat GetSoundFormat() const override { return m_soundFormat; }

    void Seek(int ms) override;
    std::size_t ReadSound(std::span<std::uint8_t> buffer) override;
    bool ReadPicture(int ms, std::vector<std::uint8_t>& pixels) override;

private:
    struct Track
    {
        int index = -1;
        AVRational timeBase{};
        Owned<AVCodecContext> codec;            // null without such a track
        std::deque<Owned<AVPacket>> packets;    // wait to be decoded; guarded by the file's lock
        Owned<AVFrame> frame{av_frame_alloc()}; // decoded last
    };

    void OpenTrack(Track& track, AVMediaType type);
    bool OpenSound();
    void FindSize();
    void FindLength();
    bool ReadPacket();
    Owned<AVPacket> TakePacket(Track& track);
    bool Decode(Track& track);
    std::int64_t FromStart(const Track& track, std::int64_t time, AVRational unit) const;
    std::int64_t GetTime(const Track& track, AVRational unit) const; // of its frame
    Owned<AVFrame> Resample(const AVFrame& frame);
    void TakeSamples();
    void ToPixels(const AVFrame& frame, std::vector<std::uint8_t>& pixels);

    std::mutex m_fileLock;
    // Stands before m_file, so it is destroyed after it: the open file refers to these bytes.
    Owned<AVIOContext> m_bytes;
    Owned<AVFormatContext> m_file;
    int m_lengthMs = 0;

    std::mutex m_pictureLock; // a seek may come while a frame is decoded
    Track m_video;
    Point m_size;
    Owned<SwsContext> m_scaler;
    bool m_hasNext = false; // the track's frame waits for its time
    bool m_isFirst = true;  // after a seek: comes at once

    Track m_sound;
    SoundFormat m_soundFormat;
    Owned<SwrContext> m_resampler{swr_alloc()}; // learns from the frames what they are
    std::vector<std::uint8_t> m_samples;        // decoded, and not read yet
    std::int64_t m_samplesEnd = 0;              // frames from the movie's beginning
    bool m_isSeeking = false;                   // what lies before m_samplesEnd is dropped
};

bool VideoFile::Open(VideoSource& source)
{
    av_log_set_level(AV_LOG_QUIET);
    auto* const buffer = static_cast<unsigned char*>(av_malloc(kSourceBuffer));
    // FFmpeg keeps the address of the source and reads from it in later calls, so the source has
    // to outlive the movie.
    m_bytes.reset(avio_alloc_context(buffer, kSourceBuffer, 0, &source, ReadSource, nullptr, SeekSource));
    AVFormatContext* file = avformat_alloc_context();
    file->pb = m_bytes.get();
    // Has to be a copy from FFmpeg's allocator, because the context frees it.
    file->format_whitelist = av_strdup(kKnownFormats);
    if (avformat_open_input(&file, nullptr, nullptr, nullptr) < 0)
        return false; // and it is gone
    m_file.reset(file);
    if (avformat_find_stream_info(file, nullptr) < 0)
        return false;
    OpenTrack(m_video, AVMEDIA_TYPE_VIDEO);
    OpenTrack(m_sound, AVMEDIA_TYPE_AUDIO);
    // A movie with unusable sound plays silently: without a codec HasSound() is false and
    // ReadPacket drops the track's packets.
    if (!OpenSound())
        m_sound.codec = nullptr;
    if (!m_video.codec)
        return false;
    // Both need the opened video track, and FindLength also moves through the file and returns to
    // its beginning.
    FindSize();
    FindLength();
    // Checks the size after FindSize has stretched it, and in 64 bits, because two large ints
    // could overflow.
    return m_size.x > 0 && m_size.y > 0 && std::int64_t{m_size.x} * m_size.y <= kMostPixels && m_lengthMs > 0;
}

void VideoFile::OpenTrack(Track& track, AVMediaType type)
{
    const AVCodec* decoder = nullptr;
    track.index = av_find_best_stream(m_file.get(), type, -1, -1, &decoder, 0);
    if (track.index < 0)
        return;
    const AVStream& stream = *m_file->streams[track.index];
    track.timeBase = stream.time_base;
    Owned<AVCodecContext> codec(avcodec_alloc_context3(decoder));
    // Tells the decoder in which unit the packets' times are.
    codec->pkt_timebase = stream.time_base;
    codec->max_pixels = kMostPixels;
    codec->thread_count = type == AVMEDIA_TYPE_VIDEO ? 0 : 1; // 0: as many as there are processors
    // The codec is handed over only when both steps succeed, so a track with a codec always has an
    // open decoder.
    if (avcodec_parameters_to_context(codec.get(), stream.codecpar) >= 0 &&
        avcodec_open2(codec.get(), decoder, nullptr) >= 0)
        track.codec = std::move(codec);
}

bool VideoFile::OpenSound()
{
    if (!m_sound.codec || m_sound.codec->sample_rate < 1 || m_sound.codec->ch_layout.nb_channels < 1)
        return false;
    const AVCodecContext& codec = *m_sound.codec;
    // What players get, not what the file holds; Resample bridges the difference. Six channels at
    // 4000 Hz are promised as two at 8000 Hz.
    m_soundFormat = {std::clamp(codec.sample_rate, 8000, 192000), std::min(codec.ch_layout.nb_channels, 2), 16};
    return true;
}

void VideoFile::FindSize()
{
    AVStream* const stream = m_file->streams[m_video.index];
    const AVRational shape = av_guess_sample_aspect_ratio(m_file.get(), stream, nullptr);
    m_size = {m_video.codec->width, m_video.codec->height};
    // Pixels need not be square. Only the width is stretched: 720x576 with a pixel shape of 16:15
    // becomes 768x576. The cap keeps the result within an int, and Open then refuses it if it is
    // too large.
    if (shape.num > 0 && shape.den > 0)
        m_size.x = static_cast<int>(std::min<std::int64_t>(av_rescale(m_size.x, shape.num, shape.den), kMostPixels));
}

// Many files do not tell it exactly: then their last packets do.
void VideoFile::FindLength()
{
    // From microseconds to milliseconds.
    std::int64_t length = m_file->duration == AV_NOPTS_VALUE ? 0 : m_file->duration / 1000;
    if (length <= 0 || m_file->duration_estimation_method != AVFMT_DURATION_FROM_STREAM)
    {
        constexpr int tailMs = 3000;
        // Starts three seconds before the supposed end, so that only the tail is read: for 10000
        // ms at 7000. With an unknown length the whole file is read.
        Seek(static_cast<int>(std::clamp<std::int64_t>(length - tailMs, 0, kMostMs)));
        // ReadPacket runs without the lock here, which works because Open has not handed out the
        // movie yet.
        while (ReadPacket())
        {
            // AV_NOPTS_VALUE is the smallest 64-bit number, so the maximum picks whichever time is
            // known. The packet's duration is added because the movie ends where its last picture
            // does.
            for (const Owned<AVPacket>& packet : m_video.packets)
                if (const std::int64_t time = std::max(packet->pts, packet->dts); time != AV_NOPTS_VALUE)
                    length = std::max(length, FromStart(m_video, time + packet->duration, kMilliseconds));
            // Nobody decodes these packets; without clearing, the queues would grow with all that
            // is read.
            m_video.packets.clear();
            m_sound.packets.clear();
        }
        Seek(0);
    }
    m_lengthMs = static_cast<int>(std::clamp<std::int64_t>(length, 0, kMostMs));
}

void VideoFile::Seek(int ms)
{
    // Takes both locks without a deadlock, although ReadPicture holds the first while TakePacket
    // takes the second.
    const std::scoped_lock guard(m_pictureLock, m_fileLock);
    const std::int64_t start = m_file->start_time == AV_NOPTS_VALUE ? 0 : m_file->start_time;
    // Stream -1 means microseconds, counted with the file's own start time. BACKWARD lands at or
    // before the wanted time, so that decoding can run up to it. If that fails, reading starts
    // over at the first byte.
    if (av_seek_frame(m_file.get(), -1, start + std::int64_t{ms} * 1000, AVSEEK_FLAG_BACKWARD) < 0)
        av_seek_frame(m_file.get(), -1, 0, AVSEEK_FLAG_BYTE);
    for (Track* track : {&m_video, &m_sound})
    {
        // Packets and decoder still hold frames from before the jump. Flushing also lets a decoder
        // that had reached its end take packets again.
        track->packets.clear();
        if (track->codec)
            avcodec_flush_buffers(track->codec.get());
    }
    m_hasNext = false;
    m_isFirst = true;
    m_samples.clear();
    // The target in sound frames: 1500 ms at 44100 Hz are 66150. TakeSamples cuts off what comes
    // earlier.
    m_samplesEnd = std::int64_t{ms} * m_soundFormat.rate / 1000;
    m_isSeeking = true;
}

// One more packet of the file goes to its track; false at the end.
bool VideoFile::ReadPacket()
{
    // Expects m_fileLock to be held once the movie is in use. A packet of no known track is freed
    // on return.
    Owned<AVPacket> packet(av_packet_alloc());
    if (av_read_frame(m_file.get(), packet.get()) < 0)
        return false;
    for (Track* track : {&m_video, &m_sound})
    {
        if (track->codec && packet->stream_index == track->index)
        {
            track->packets.push_back(std::move(packet));
            // The packet has been moved away, so the loop must not look at it again.
            break;
        }
    }
    return true;
}

Owned<AVPacket> VideoFile::TakePacket(Track& track)
{
    // Held for reading only, not for decoding, so sound and picture can be decoded side by side.
    // Packets read past on the way wait in the other track's queue.
    const std::lock_guard guard(m_fileLock);
    while (track.packets.empty())
        if (!ReadPacket())
            return nullptr;
    Owned<AVPacket> packet = std::move(track.packets.front());
    track.packets.pop_front();
    return packet;
}

// The next frame of a track; false at its end. Damaged ones are left out.
bool VideoFile::Decode(Track& track)
{
    while (true)
    {
        // Asks for a frame before sending anything, as one packet may hold several. Every result
        // but a frame or the end, damage included, leads to the next packet.
        const int result = avcodec_receive_frame(track.codec.get(), track.frame.get());
        if (result >= 0)
            return true;
        if (result == AVERROR_EOF)
            return false;
        avcodec_send_packet(track.codec.get(), TakePacket(track).get()); // null: the last frames come out
    }
}

// A track's time, counted from the movie's beginning.
std::int64_t VideoFile::FromStart(const Track& track, std::int64_t time, AVRational unit) const
{
    const std::int64_t start = m_file->start_time == AV_NOPTS_VALUE ? 0 : m_file->start_time;
    // With a time base of 1/90000, time 180000 is 2000 ms; if the file starts at 500000
    // microseconds, the result is 1500.
    return av_rescale_q(time, track.timeBase, unit) - av_rescale_q(start, AVRational{1, AV_TIME_BASE}, unit);
}

std::int64_t VideoFile::GetTime(const Track& track, AVRational unit) const
{
    const std::int64_t time = track.frame->best_effort_timestamp;
    // A frame without a time counts as the movie's beginning.
    return time == AV_NOPTS_VALUE ? 0 : FromStart(track, time, unit);
}

std::size_t VideoFile::ReadSound(std::span<std::uint8_t> buffer)
{
    // Needs a sound track, as Decode uses its codec unchecked. Since Decode fails only at the end,
    // fewer bytes than asked for mean that the sound is over.
    while (m_samples.size() < buffer.size() && Decode(m_sound))
        TakeSamples();
    const std::size_t read = std::min(buffer.size(), m_samples.size());
    std::copy_n(m_samples.begin(), read, buffer.begin());
    // What was decoded beyond the buffer waits for the next call.
    m_samples.erase(m_samples.begin(), m_samples.begin() + static_cast<std::ptrdiff_t>(read));
    return read;
}

// In the format that the movie promised; null when that cannot be.
Owned<AVFrame> VideoFile::Resample(const AVFrame& frame)
{
    Owned<AVFrame> samples(av_frame_alloc());
    // swr_convert_frame reads the wanted format from the empty output frame, allocates its data
    // and sets up the resampler at first use.
    samples->format = AV_SAMPLE_FMT_S16;
    samples->sample_rate = m_soundFormat.rate;
    av_channel_layout_default(&samples->ch_layout, m_soundFormat.channels);
    int result = swr_convert_frame(m_resampler.get(), samples.get(), &frame);
    if (result == AVERROR_INPUT_CHANGED) // some files change in the middle, damaged ones anywhere
    {
        // A closed resampler is set up anew by the next call, this time for the changed input.
        swr_close(m_resampler.get());
        result = swr_convert_frame(m_resampler.get(), samples.get(), &frame);
    }
    return result < 0 ? nullptr : std::move(samples);
}

// Puts the frame where its time says: gaps become silence.
void VideoFile::TakeSamples()
{
    const Owned<AVFrame> samples = Resample(*m_sound.frame);
    if (!samples || samples->nb_samples < 1)
        return;
    const int count = samples->nb_samples;
    const std::size_t frameBytes = m_soundFormat.FrameBytes();

    const std::int64_t start = GetTime(m_sound, {1, m_soundFormat.rate});
    // Positive when the frame begins later than the sound collected so far, negative when they
    // overlap.
    const std::int64_t gap = start - m_samplesEnd;
    std::int64_t dropped = 0;
    // With the target 66150 and 1024 frames that begin at 66000, the gap is -150: 150 are dropped
    // and 874 kept.
    if (m_isSeeking)
        dropped = std::clamp<std::int64_t>(-gap, 0, count);
    // The whole frame lies before the target; m_isSeeking stays set for the next one.
    if (dropped == count)
        return;
    // While playing, up to a tenth of a second is let pass, 4410 frames at 44100 Hz, so that
    // inexact times do not tear small holes. Right after a seek the place has to be exact.
    const std::int64_t tolerance = m_isSeeking ? 0 : m_soundFormat.rate / 10;
    if (gap > tolerance && gap <= kLongestGapSeconds * m_soundFormat.rate)
    {
        // New bytes are zero, which is silence in signed 16-bit sound.
        m_samples.resize(m_samples.size() + gap * frameBytes);
        m_samplesEnd += gap;
    }
    m_isSeeking = false;
    const std::uint8_t* const bytes = samples->data[0];
    m_samples.insert(m_samples.end(), bytes + dropped * frameBytes, bytes + count * frameBytes);
    m_samplesEnd += count - dropped;
}

bool VideoFile::ReadPicture(int ms, std::vector<std::uint8_t>& pixels)
{
    const std::lock_guard guard(m_pictureLock);
    Owned<AVFrame> shown;
    // A frame left over from the last call comes first. At 100 ms with frames for 40, 80 and 120,
    // the one for 80 is shown, the one for 40 is skipped without being converted, and the one for
    // 120 waits in the track.
    while (m_hasNext || (m_hasNext = Decode(m_video)))
    {
        if (!m_isFirst && GetTime(m_video, kMilliseconds) > ms)
            break;
        // Decode writes into the track's frame, so the track needs an empty one in exchange.
        shown = std::exchange(m_video.frame, Owned<AVFrame>(av_frame_alloc()));
        m_hasNext = false;
        m_isFirst = false;
    }
    // Nothing new is due, or the movie is over; pixels keeps the last picture.
    if (!shown)
        return false;
    ToPixels(*shown, pixels);
    return true;
}

void VideoFile::ToPixels(const AVFrame& frame, std::vector<std::uint8_t>& pixels)
{
    const auto format = static_cast<AVPixelFormat>(frame.format);
    // Returns the same scaler while sizes and format stay, otherwise frees it and makes another.
    // Ownership is given up first, so it is not freed twice.
    m_scaler.reset(sws_getCachedContext(m_scaler.release(), frame.width, frame.height, format, m_size.x, m_size.y,
                                        AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!m_scaler)
        return;

    // Files that do not say how their colours are meant follow the custom of their size.
    const bool isUnknown = frame.colorspace == AVCOL_SPC_UNSPECIFIED;
    const bool isHd = frame.colorspace == AVCOL_SPC_BT709 || (isUnknown && frame.height >= 720);
    constexpr int one = 1 << 16;
    // The output uses the full range. 0 leaves the brightness alone, and 1 << 16 is 1.0 for
    // contrast and saturation.
    sws_setColorspaceDetails(m_scaler.get(), sws_getCoefficients(isHd ? SWS_CS_ITU709 : SWS_CS_ITU601),
                             frame.color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT), 1, 0, one,
                             one);

    // The scaler writes whole blocks of pixels, or leaves the last ones out. So the rows get room for them first.
    constexpr int block = 16;
    const std::size_t pitch = std::size_t(m_size.x) * 4;
    // Rounded up to whole blocks: a width of 100 takes 112 pixels, 448 bytes instead of 400.
    const std::size_t roomyPitch = std::size_t(m_size.x + block - 1) / block * block * 4;
    pixels.resize(roomyPitch * m_size.y);
    // Begins with the last row and goes back by a negative pitch, which turns the picture upside
    // down.
    std::uint8_t* const rows[] = {pixels.data() + roomyPitch * (m_size.y - 1)};
    const int pitches[] = {-static_cast<int>(roomyPitch)};
    sws_scale(m_scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, pitches);
    // Moves the rows together, from the first on, so that none is overwritten before its turn.
    // Source and target can overlap, hence memmove. Row 0 is already in place.
    for (int y = 1; y < m_size.y && pitch < roomyPitch; ++y)
        std::memmove(&pixels[y * pitch], &pixels[y * roomyPitch], pitch);
    pixels.resize(pitch * m_size.y);
}

} // namespace

std::unique_ptr<Video> Video::Open(VideoSource& source)
{
    auto video = std::make_unique<VideoFile>();
    return video->Open(source) ? std::move(video) : nullptr;
}

} // namespace host
