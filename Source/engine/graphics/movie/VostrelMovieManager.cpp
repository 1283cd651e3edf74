/*
 * Hands out movies and lets those of one name share their decoded pictures. Create first takes a
 * movie that KeepReady has stored, and opens a new one otherwise. Both tables hold weak pointers
 * under lower-case names, so an entry lives just as long as somebody outside uses it.
 */
#include "engine/graphics/movie/VostrelMovieManager.h"

#include "base/Sjis.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/platform/file/Pack.h"

#include <utility>

std::unique_ptr<CVostrelMovieManager> g_movieManager;

std::shared_ptr<CVostrelMovie> CVostrelMovieManager::Create(const CPack* pack, const std::string& name)
{
    if (name.empty())
        return nullptr;
    if (std::shared_ptr<CVostrelMovie> ready = TakeReady(name))
        return ready;
    auto movie = std::make_shared<CVostrelMovie>(*this, m_surfaces);
    return movie->Open(pack, name) ? movie : nullptr;
}

std::shared_ptr<void> CVostrelMovieManager::KeepReady(const std::string& name, std::shared_ptr<CVostrelMovie> movie)
{
    // GetSharedFrames takes m_lock itself, and a std::mutex cannot be locked twice by one thread,
    // so this comes before the guard.
    const auto ready = std::make_shared<Ready>(std::move(movie), GetSharedFrames(name));
    const std::lock_guard guard(m_lock);
    std::erase_if(m_ready, [](const auto& entry) { return entry.second.expired(); });
    m_ready[sjis::ToLower(name)] = ready;
    return ready;
}

std::shared_ptr<CVostrelMovie> CVostrelMovieManager::TakeReady(const std::string& name)
{
    const std::lock_guard guard(m_lock);
    const auto found = m_ready.find(sjis::ToLower(name));
    const std::shared_ptr<Ready> ready = found != m_ready.end() ? found->second.lock() : nullptr;
    // The first taker leaves null behind, so a second one opens a movie of its own. The frames
    // stay with the entry.
    return ready ? std::exchange(ready->movie, nullptr) : nullptr;
}

std::shared_ptr<CWaveDecodeQMV::FrameList> CVostrelMovieManager::GetSharedFrames(const std::string& name)
{
    const std::lock_guard guard(m_lock);
    std::erase_if(m_frames, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<CWaveDecodeQMV::FrameList>& place = m_frames[sjis::ToLower(name)];
    std::shared_ptr<CWaveDecodeQMV::FrameList> frames = place.lock();
    if (!frames)
        place = frames = std::make_shared<CWaveDecodeQMV::FrameList>();
    return frames;
}

std::shared_ptr<CVostrelMovie> CreateVostrelMovie(const std::string& name)
{
    return g_movieManager ? g_movieManager->Create(g_contentPack.get(), name) : nullptr;
}
