#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "engine/platform/Wave.h"

class CPack;

// Sounds by file name, decoded once and kept.
//
// Load() hands out a new CWave each time, and all of one name share their samples. Samples that nobody
// plays any more stay until the idle ones exceed the budget; then the one that was given up first goes.
// The name alone is the key: after a change of the voice speed call ReleaseIdle().
// Any thread may load; what it gets belongs to it.
class CWaveManager
{
public:
    explicit CWaveManager(std::size_t limit);
    ~CWaveManager();

    // Null when the file cannot be read. With `queue` the answer comes at once, and the sound is decoded in
    // the background or by its first use; if that fails, it stays silent. `speed` as in CWave::LoadFromPack.
    std::shared_ptr<CWave> Load(const CPack* pack, const std::string& name, int speed = 10, bool queue = false);

    // Forgets the samples that nobody plays, or all: sounds that are held play on.
    void ReleaseIdle();
    void ReleaseAll();

    // Once a frame: sets the background loader to work on what was queued.
    void StartIfPending();

    // Decodes this one next.
    void Prioritize(const CWave& wave);

    // Decodes everything that is queued, here and now.
    void Flush();
};

extern std::unique_ptr<CWaveManager> g_waveManager;

// From the content archive.
std::shared_ptr<CWave> LoadWaveShared(const std::string& name, int speed = 10, bool queue = false);

// With the extension "ogg", else "wav", whatever the name says.
std::shared_ptr<CWave> LoadSoundOggOrWav(const std::string& name, int speed = 10, bool queue = false);
