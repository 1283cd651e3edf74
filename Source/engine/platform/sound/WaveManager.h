#pragma once

#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveData.h"
#include "engine/platform/thread/ResourceCache.h"

#include <array>
#include <cstddef>
#include <memory>
#include <string>

class CPack;

using CWaveLoader = LoadQueue<CWaveData>;

// Sounds by file name, decoded once and kept.
//
// Load() hands out a new CWave each time, and all of one name share their samples. Samples that nobody
// plays any more stay until the idle ones exceed the budget; then the one that was given up first goes.
// The name alone is the key: after a change of the voice speed call ReleaseIdle().
// Any thread may load; what it gets belongs to it.
class CWaveManager
{
public:
    explicit CWaveManager(std::size_t limit) : m_cache(limit) {}

    // Null when the file cannot be read. With `queue` the answer comes at once, and the sound is decoded in
    // the background or by its first use; if that fails, it stays silent. `speed` as in CWave::LoadFromPack.
    std::shared_ptr<CWave> Load(const CPack* pack, const std::string& name, int speed = 10, bool queue = false);

    // Forgets the samples that nobody plays, or all: sounds that are held play on.
    void ReleaseIdle() { m_cache.ReleaseIdle(); }
    void ReleaseAll() { m_cache.Clear(); }

    // The background loader: StartIfPending() once a frame, Flush() to have everything loaded now.
    CWaveLoader& GetLoader() { return m_loader; }

private:
    ResourceCache<CWaveData> m_cache;
    CWaveLoader m_loader;
};

extern std::unique_ptr<CWaveManager> g_waveManager;

// From the content archive.
std::shared_ptr<CWave> LoadWaveShared(const std::string& name, int speed = 10, bool queue = false);

// Where a sound can be, whatever its name ends in: a file with the extension "ogg", else one with "wav".
std::array<std::string, 2> GetSoundFiles(const std::string& name);
// The first of these that is there.
std::shared_ptr<CWave> LoadSoundOggOrWav(const std::string& name, int speed = 10, bool queue = false);
// The same in the background, for whoever makes himself ready to play it later.
inline std::shared_ptr<CWave> LoadSoundForLater(const std::string& name)
{
    return LoadSoundOggOrWav(name, 10, true);
}
