/*
 * Encodes a painted movie as an MPEG file in memory with FFmpeg. The MpegWriter constructor sets
 * up the container, a video track and, if there is sound, an audio track, and writes the header.
 * Write then feeds pictures and samples side by side, empties the encoders, writes the trailer and
 * takes the bytes. Both kinds of input pass through Encode, which moves finished packets into the
 * container. Write can run only once, because it closes the memory buffer.
 */
#include "sampledata/formats/MovieFile.h"

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

namespace sampledata
{
namespace
{

int Check(int result)
{
    if (result < 0)
        throw std::runtime_error("a movie cannot be written as MPEG");
    return result;
}

// What was written into memory; the file is closed then.
Bytes TakeBytes(AVFormatContext& file)
{
    if (!file.pb)
        return {};
    std::uint8_t* bytes = nullptr;
    // Clearing `pb` lets the deleter call this again after Write has taken the bytes; it then
    // finds nothing to close.
    const int size = avio_close_dyn_buf(std::exchange(file.pb, nullptr), &bytes);
    const Bytes result(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(size));
    av_free(bytes);
    return result;
}

struct Free
{
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    void operator()(AVFormatContext* file) const
    {
        // If an exception breaks off the work, the memory buffer is still open here.
        // avformat_free_context does not close it, so that has to come first.
        TakeBytes(*file);
        avformat_free_context(file);
    }
};

// One track and its encoder.
struct Track
{
    std::unique_ptr<AVCodecContext, Free> codec;
    std::unique_ptr<AVFrame, Free> frame{av_frame_alloc()};
    AVStream* stream = nullptr;
    std::int64_t position = 0; // in the codec's time base
};

class MpegWriter
{
public:
    explicit MpegWriter(const Movie& movie) : m_movie(movie)
    {
        av_log_set_level(AV_LOG_QUIET);
        AVFormatContext* file = nullptr;
        Check(avformat_alloc_output_context2(&file, nullptr, "mpeg", nullptr));
        m_file.reset(file);
        Check(avio_open_dyn_buf(&m_file->pb));

        AVCodecContext& video = AddTrack(m_video, AV_CODEC_ID_MPEG1VIDEO);
        video.width = movie.width;
        video.height = movie.height;
        video.pix_fmt = AV_PIX_FMT_YUV420P;
        video.time_base = {1, movie.rate};
        video.framerate = {movie.rate, 1};
        video.gop_size = 15;
        video.bit_rate = 3'000'000;
        OpenTrack(m_video);
        AVFrame& picture = *m_video.frame;
        picture.width = movie.width;
        picture.height = movie.height;
        picture.format = video.pix_fmt;
        // Size and format must be set before this call, which allocates the planes from them.
        Check(av_frame_get_buffer(&picture, 0));

        if (movie.sound.Frames() > 0)
        {
            AVCodecContext& sound = AddTrack(m_sound, AV_CODEC_ID_MP2);
            sound.sample_rate = kSoundRate;
            sound.sample_fmt = AV_SAMPLE_FMT_S16;
            av_channel_layout_default(&sound.ch_layout, movie.sound.right.empty() ? 1 : 2);
            sound.bit_rate = 160'000;
            sound.time_base = {1, kSoundRate};
            OpenTrack(m_sound);
            AVFrame& samples = *m_sound.frame;
            // The encoder sets frame_size when it is opened, so OpenTrack has to run before this.
            samples.nb_samples = sound.frame_size;
            samples.format = sound.sample_fmt;
            Check(av_channel_layout_copy(&samples.ch_layout, &sound.ch_layout));
            Check(av_frame_get_buffer(&samples, 0));
        }
        // The container must know all its streams by now, so both tracks are added and opened
        // first.
        Check(avformat_write_header(m_file.get(), nullptr));
    }

    Bytes Write()
    {
        for (int i = 0; i < m_movie.frames; ++i)
        {
            AddPicture(m_movie.paint(i));
            // Adds sound until it reaches the end of picture i. This compares position /
            // kSoundRate with (i + 1) / rate, multiplied out to stay in whole numbers. Sound that
            // runs on past the last picture is therefore cut off, apart from the rest of a block.
            while (m_sound.codec && m_sound.position * m_movie.rate < std::int64_t{i + 1} * kSoundRate)
                AddSamples();
        }
        // A null frame makes an encoder give out the packets it still holds back. This must happen
        // before the trailer is written.
        Encode(m_video, nullptr);
        if (m_sound.codec)
            Encode(m_sound, nullptr);
        Check(av_write_trailer(m_file.get()));
        return TakeBytes(*m_file);
    }

private:
    AVCodecContext& AddTrack(Track& track, AVCodecID id)
    {
        const AVCodec* const encoder = avcodec_find_encoder(id);
        track.stream = avformat_new_stream(m_file.get(), nullptr);
        track.codec.reset(avcodec_alloc_context3(encoder));
        track.codec->thread_count = 1; // the same bytes on every machine
        track.codec->flags |= AV_CODEC_FLAG_BITEXACT;
        return *track.codec;
    }

    void OpenTrack(Track& track)
    {
        Check(avcodec_open2(track.codec.get(), nullptr, nullptr));
        // The stream's parameters are copied from the opened encoder, since opening fills in some
        // of them.
        Check(avcodec_parameters_from_context(track.stream->codecpar, track.codec.get()));
        track.stream->time_base = track.codec->time_base;
    }

    void AddPicture(const std::vector<std::uint32_t>& pixels)
    {
        AVFrame& frame = *m_video.frame;
        // The encoder may still refer to the previous picture's buffer; this provides a separate
        // one in that case.
        Check(av_frame_make_writable(&frame));
        // sws_getCachedContext either returns the old scaler or frees it and makes a new one, so
        // ownership is given up before the call and taken back after it.
        m_scaler.reset(sws_getCachedContext(m_scaler.release(), frame.width, frame.height, AV_PIX_FMT_BGRA, frame.width,
                                            frame.height, AV_PIX_FMT_YUV420P, SWS_BICUBIC, nullptr, nullptr, nullptr));
        const auto* const rows = reinterpret_cast<const std::uint8_t*>(pixels.data());
        const int pitch = frame.width * 4;
        sws_scale(m_scaler.get(), &rows, &pitch, 0, frame.height, frame.data, frame.linesize);
        frame.pts = m_video.position++;
        Encode(m_video, &frame);
    }

    void AddSamples()
    {
        AVFrame& frame = *m_sound.frame;
        Check(av_frame_make_writable(&frame));
        auto* sample = reinterpret_cast<std::int16_t*>(frame.data[0]);
        // The sides are written in turn, left before right. An empty side is skipped, which gives
        // one value per sample for mono. Past the end of a side the value is 0, so short sound is
        // filled up with silence.
        for (int i = 0; i < frame.nb_samples; ++i)
            for (const std::vector<float>* side : {&m_movie.sound.left, &m_movie.sound.right})
                if (!side->empty())
                {
                    const auto place = static_cast<std::size_t>(m_sound.position + i);
                    const float value = place < side->size() ? (*side)[place] : 0;
                    *sample++ = static_cast<std::int16_t>(std::clamp(value, -1.0f, 1.0f) * 32767);
                }
        frame.pts = m_sound.position;
        m_sound.position += frame.nb_samples;
        Encode(m_sound, &frame);
    }

    // One frame may yield no packet or several. The loop ends when the encoder wants more input
    // or, after a null frame, has nothing left.
    void Encode(Track& track, const AVFrame* frame)
    {
        Check(avcodec_send_frame(track.codec.get(), frame));
        const std::unique_ptr<AVPacket, Free> packet(av_packet_alloc());
        while (avcodec_receive_packet(track.codec.get(), packet.get()) >= 0)
        {
            packet->stream_index = track.stream->index;
            // Writing the header may have changed the stream's time base, so the times are
            // converted from the encoder's.
            av_packet_rescale_ts(packet.get(), track.codec->time_base, track.stream->time_base);
            Check(av_interleaved_write_frame(m_file.get(), packet.get()));
        }
    }

    // Only a reference, so the movie must outlive the writer.
    const Movie& m_movie;
    std::unique_ptr<AVFormatContext, Free> m_file;
    Track m_video;
    Track m_sound;
    std::unique_ptr<SwsContext, Free> m_scaler;
};

} // namespace

Bytes ToMpeg(const Movie& movie)
{
    return MpegWriter(movie).Write();
}

} // namespace sampledata
