#pragma once

#include "engine/platform/movie/WaveDecodeQMV.h"

#include <map>
#include <memory>
#include <mutex>
#include <string>

class CPack;
class CSurfaceManager;
class CVostrelMovie;

// Opens movies. All movies of one name share the pictures of their first two seconds, so one that somebody has
// opened ahead starts without decoding.
//
// Any thread. Outlives its movies.
class CVostrelMovieManager
{
public:
    explicit CVostrelMovieManager(CSurfaceManager& surfaces) : m_surfaces(surfaces) {}

    // Null without a name, and when the movie cannot be opened.
    std::shared_ptr<CVostrelMovie> Create(const CPack* pack, const std::string& name);

    // Keeps a movie that was opened ahead for the next one who creates it from the same archive, and the pictures that
    // it shares for all, as long as the answer lives.
    std::shared_ptr<void> KeepReady(const std::string& name, std::shared_ptr<CVostrelMovie> movie);

    // The pictures that all movies of that name share, in any letter case.
    std::shared_ptr<CWaveDecodeQMV::FrameList> GetSharedFrames(const std::string& name);

private:
    struct Ready
    {
        std::shared_ptr<CVostrelMovie> movie; // null when somebody has taken it
        std::shared_ptr<CWaveDecodeQMV::FrameList> frames;
    };

    std::shared_ptr<CVostrelMovie> TakeReady(const std::string& name);

    CSurfaceManager& m_surfaces;
    std::mutex m_lock;
    std::map<std::string, std::weak_ptr<CWaveDecodeQMV::FrameList>> m_frames;
    std::map<std::string, std::weak_ptr<Ready>> m_ready;
};

// Null before start-up.
extern std::unique_ptr<CVostrelMovieManager> g_movieManager;

// A movie of the content archive; null when it cannot be opened.
std::shared_ptr<CVostrelMovie> CreateVostrelMovie(const std::string& name);
