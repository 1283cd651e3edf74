/*
 * Plays a movie through its stream and shows its picture on a surface. Draw and SaveFrame both
 * call Update first, which copies a frame to the surface when the stream reports one. Open comes
 * before all of this.
 */
#include "engine/graphics/movie/VostrelMovie.h"

#include "base/Sjis.h"
#include "engine/graphics/Bitmap.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/sound/SoundDevice.h"

bool CVostrelMovie::Open(const CPack* pack, const std::string& name)
{
    // The next movie may have another size, so GetSurface has to make a new surface for it.
    m_surface = nullptr;
    m_name = name;
    if (!m_stream.Load(pack, name))
        return false;
    if (auto* const decoder = dynamic_cast<CWaveDecodeQMV*>(m_stream.GetFrames()))
        decoder->AttachSharedFrames(m_manager.GetSharedFrames(name));
    return true;
}

void CVostrelMovie::TellListener() const
{
    if (g_soundListener)
        g_soundListener(sjis::ToLower(m_name));
}

void CVostrelMovie::PlayLoop()
{
    TellListener();
    m_stream.PlayLoopFrom(0, 0);
}

void CVostrelMovie::Play(int startMs)
{
    TellListener();
    // The product needs 64 bits: 60000 ms at 44100 samples a second make 2646000000 before the
    // division, more than an int holds.
    m_stream.PlayFrom(static_cast<int>(std::int64_t{startMs} * m_stream.GetSamplesPerSec() / 1000));
}

int CVostrelMovie::GetWidth() const
{
    const MovieFrames* const frames = m_stream.GetFrames();
    return frames ? frames->GetVideoFormat().width : 0;
}

int CVostrelMovie::GetHeight() const
{
    const MovieFrames* const frames = m_stream.GetFrames();
    return frames ? frames->GetVideoFormat().height : 0;
}

std::shared_ptr<CSurface> CVostrelMovie::GetSurface()
{
    if (!m_surface && GetWidth() > 0)
        m_surface = m_surfaces.Create(GetWidth(), GetHeight(), SurfaceType::Texture);
    return m_surface;
}

void CVostrelMovie::Update()
{
    // GetSurface also makes m_surface, which is used below. Without a new frame the surface keeps
    // its last picture.
    if (!m_stream.UpdateFrame() || !GetSurface())
        return;
    const MovieFrames& frames = *m_stream.GetFrames();
    BitmapInfo info;
    info.width = frames.GetVideoFormat().width;
    info.height = frames.GetVideoFormat().height;
    info.bitCount = static_cast<std::uint16_t>(frames.GetVideoFormat().bytesPerPixel * 8);
    m_surface->CopyBitmap(info, frames.GetPixels().data(), 0, 0);
}

void CVostrelMovie::Draw(CSurface& target, float x, float y)
{
    Update();
    if (m_surface)
        m_surface->DrawAll(target, x, y);
}

bool CVostrelMovie::SaveFrame(const std::string& path)
{
    Update();
    return m_surface && m_surface->SaveBmp(path);
}

std::size_t CVostrelMovie::DecodeAhead(const std::function<bool()>& isGivenUp)
{
    // Another kind of decoder, or none, makes the cast null and the result 0.
    auto* const decoder = dynamic_cast<CWaveDecodeQMV*>(m_stream.GetFrames());
    return decoder ? decoder->DecodeAhead(isGivenUp) : 0;
}
