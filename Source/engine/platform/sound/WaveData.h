#pragma once

#include "engine/platform/thread/LoadQueue.h"
#include "host/sound/SoundVoice.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <utility>

class CPack;

// The decoded samples of one sound, shared by every CWave that plays it.
//
// Filled once, by whoever comes first: the loader or the first use. Users call FinishLoad() before they
// look; without samples afterwards the sound is silent.
class CWaveData final : public Loadable
{
public:
    // `speed` in tenths; above 10 the sound gets shorter, but not higher. False when the file is missing or
    // broken. Without a sound device it succeeds without samples.
    bool LoadFromPack(const CPack* pack, const std::string& name, int speed);

    // How it is loaded. Set before it is queued, for LoadAnew().
    void SetLoad(std::function<bool(CWaveData&)> load) { m_load = std::move(load); }
    // The same sound, loaded here and now while its loader is still at it; silent when that fails.
    std::shared_ptr<CWaveData> LoadAnew() const;

    const std::string& GetName() const { return m_strName; } // lower case
    const host::SoundFormat& GetFormat() const { return m_format; }
    const host::SoundData& GetSamples() const { return m_spSamples; }
    std::size_t GetMemorySize() const { return m_spSamples ? m_spSamples->size() : 0; }

private:
    std::function<bool(CWaveData&)> m_load;
    std::string m_strName;
    host::SoundFormat m_format;
    host::SoundData m_spSamples;
};
