/*
 * Hands out sounds by file name from a cache of decoded samples. Load either decodes on the
 * calling thread or leaves the work to the background loader, and wraps the result in a new CWave.
 * The free functions lead to it: LoadSoundOggOrWav tries the extensions in turn, LoadWaveShared
 * adds the content archive.
 */
#include "engine/platform/sound/WaveManager.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/thread/LoadsBesideGame.h"

std::unique_ptr<CWaveManager> g_waveManager;

std::shared_ptr<CWave> CWaveManager::Load(const CPack* pack, const std::string& name, int speed, bool queue)
{
    // Captures by value, since a queued load may run after Load has returned. The pack behind the
    // pointer has to last until then.
    const auto load = [=](CWaveData& data) { return data.LoadFromPack(pack, name, speed); };
    const auto loadNow = [&] {
        auto data = std::make_shared<CWaveData>();
        return load(*data) ? data : nullptr;
    };
    const auto loadLater = [&] {
        auto data = std::make_shared<CWaveData>();
        data->SetLoad(load);
        m_loader.Add(*data, load);
        return data;
    };
    std::shared_ptr<CWaveData> data = queue ? m_cache.Get(name, loadLater) : m_cache.Get(name, loadNow);
    // An earlier queued request may have left this entry unfinished. If it cannot be finished
    // soon, the caller gets a copy decoded here.
    if (data && !queue && !FinishLoadSoon(*data))
        data = m_cache.Add(name, loadNow());
    return data && !data->HasLoadFailed() ? std::make_shared<CWave>(data) : nullptr;
}

std::shared_ptr<CWave> LoadWaveShared(const std::string& name, int speed, bool queue)
{
    return g_waveManager ? g_waveManager->Load(g_contentPack.get(), name, speed, queue) : nullptr;
}

std::array<std::string, 2> GetSoundFiles(const std::string& name)
{
    return {ReplaceExtension(name, "ogg"), ReplaceExtension(name, "wav")};
}

std::shared_ptr<CWave> LoadSoundOggOrWav(const std::string& name, int speed, bool queue)
{
    for (const std::string& file : GetSoundFiles(name))
    {
        // A queued load tells too late that its file is missing.
        const bool isThere = g_contentPack && g_contentPack->Exists(file);
        if (std::shared_ptr<CWave> wave = LoadWaveShared(file, speed, queue && isThere))
            return wave;
    }
    Trace("%sが見つかりません", name.c_str());
    return nullptr;
}
