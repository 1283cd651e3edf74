/*
 * Plays a movie's sound and chooses the picture by the sound's position. The name decides which
 * decoder is opened, and that one object gives both the samples and the pictures. UpdateFrame
 * joins the two.
 */
#include "engine/graphics/movie/VostrelMovieStream.h"

#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/movie/WaveDecodeVideo.h"

namespace
{

template <class Decoder>
std::unique_ptr<CWaveDecode> OpenAs(CFile& file)
{
    auto decoder = std::make_unique<Decoder>();
    return decoder->Open(file) ? std::move(decoder) : nullptr;
}

} // namespace

bool IsEngineMovie(const std::string& name)
{
    constexpr std::string_view extension = ".qmv";
    return name.size() > extension.size() && name.ends_with(extension);
}

bool CVostrelMovieStream::Load(const CPack* pack, const std::string& name)
{
    // Set before the base class loads, because OpenDecoder reads it.
    m_bEngineFormat = IsEngineMovie(name);
    return CWaveStream::Load(pack, name) && GetFrames();
}

std::unique_ptr<CWaveDecode> CVostrelMovieStream::OpenDecoder(CFile& file, const std::string&)
{
    return m_bEngineFormat ? OpenAs<CWaveDecodeQMV>(file) : OpenAs<CWaveDecodeVideo>(file);
}

MovieFrames* CVostrelMovieStream::GetFrames() const
{
    return dynamic_cast<MovieFrames*>(GetDecoder());
}

bool CVostrelMovieStream::IsPlaying() const
{
    return CWaveStream::IsPlaying() && (Loops() || GetPosition() < GetLength());
}

int CVostrelMovieStream::GetClockMs() const
{
    if (!IsPlaying())
        return GetLengthMs();
    // The product needs 64 bits: at 44100 samples a second, 32 bits would overflow after about 48
    // seconds. 66150 samples give 1500 ms.
    return static_cast<int>(std::int64_t{GetPosition()} * 1000 / GetSamplesPerSec());
}

bool CVostrelMovieStream::UpdateFrame()
{
    MovieFrames* const frames = GetFrames();
    if (!frames)
        return false;
    if (!IsPlaying())
        Stop(); // its thread has nothing to do any more
    // After the stop GetClockMs answers the full length, so the last picture is asked for.
    return frames->SelectFrame(static_cast<std::uint32_t>(GetClockMs()));
}
