#pragma once

#include "engine/graphics/movie/VostrelMovieStream.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <string>

class CPack;
class CSurface;
class CSurfaceManager;
class CVostrelMovieManager;

// A movie: the engine's own (".qmv"), or any common format.
//
//     std::shared_ptr<CVostrelMovie> movie = CreateVostrelMovie("Stars.qmv");
//     movie->PlayLoop();
//     movie->Draw(target, 100, 40);   // each frame
//
// The picture always follows the sound that is heard; a movie without sound has a silent one. A movie that has
// ended keeps its last picture, one that has not begun shows its first.
//
// Opened on any thread, used on the main thread.
class CVostrelMovie
{
public:
    CVostrelMovie(CVostrelMovieManager& manager, CSurfaceManager& surfaces) : m_manager(manager), m_surfaces(surfaces)
    {
    }

    // False when it is missing, damaged or of no known format.
    bool Open(const CPack* pack, const std::string& name);

    void Play(int startMs = 0); // once
    void PlayLoop();
    void Stop() { m_stream.Stop(); }
    void Pause() { m_stream.Pause(); }
    void Resume() { m_stream.ResumeFromPause(); }
    bool IsPlaying() const { return m_stream.IsPlaying(); }
    int GetPositionMs() const { return m_stream.GetClockMs(); }

    void SetVolume(int volume) { m_stream.SetVolume(volume); } // 0 to 256

    int GetWidth() const;
    int GetHeight() const;

    // Takes the picture of this moment into the movie's surface.
    void Update();
    // The surface that Update fills; the same one for the whole movie.
    std::shared_ptr<CSurface> GetSurface();

    // The picture of this moment with its top left corner at (x, y).
    void Draw(CSurface& target, float x, float y);

    // Saves it as a BMP file.
    bool SaveFrame(const std::string& path);

    // Decodes the first two seconds; they stay as long as anybody has this movie open. Answers the bytes that this
    // took. `isGivenUp` is asked before each picture. Any thread.
    std::size_t DecodeAhead(const std::function<bool()>& isGivenUp = [] { return false; });

private:
    void TellListener() const;

    CVostrelMovieManager& m_manager;
    CSurfaceManager& m_surfaces;
    std::string m_name;
    CVostrelMovieStream m_stream;
    std::shared_ptr<CSurface> m_surface; // made when it is first needed
};
