#pragma once

#include "base/Geometry.h"
#include "host/sound/SoundVoice.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace host
{

// Where a movie's bytes come from. Asked on whatever thread needs more of them, one at a time.
class VideoSource
{
public:
    virtual ~VideoSource() = default;

    virtual std::size_t Read(std::span<std::uint8_t> buffer) = 0;
    virtual void SetPosition(std::uint64_t position) = 0;
    virtual std::uint64_t GetSize() const = 0;
};

// A movie of a common format: MPEG, AVI, WMV, MP4, MKV and their like.
//
// One thread reads the sound, ahead of what is heard; another one may ask for frames meanwhile. What each of them
// finds for the other waits in memory.
class Video
{
public:
    // Null when no decoder knows it. The source outlives the movie.
    static std::unique_ptr<Video> Open(VideoSource& source);
    virtual ~Video() = default;

    // With square pixels.
    virtual Point GetSize() const = 0;
    virtual int GetLengthMs() const = 0;

    virtual bool HasSound() const = 0;
    virtual SoundFormat GetSoundFormat() const = 0; // 1 or 2 channels of 16 bits

    // Sound and frames go on from that time.
    virtual void Seek(int ms) = 0;

    // Bytes delivered: fewer at the end of the sound.
    virtual std::size_t ReadSound(std::span<std::uint8_t> buffer) = 0;

    // Goes on to the frame of that time; false when it is the same as before. Four bytes a pixel, blue, green, red
    // and 255; rows from the bottom up.
    virtual bool ReadPicture(int ms, std::vector<std::uint8_t>& pixels) = 0;
};

} // namespace host
