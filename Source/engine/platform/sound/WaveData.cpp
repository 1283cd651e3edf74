/*
 * Decodes a whole sound from a pack into one block of samples, changes its speed if asked, and
 * publishes it for sharing. The block becomes visible only when complete; an abandoned load leaves
 * the data without samples.
 */
#include "engine/platform/sound/WaveData.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/WaveDecode.h"
#include "engine/platform/sound/WaveSpeed.h"

#include <algorithm>

namespace
{

// Grows with what really comes out, since a damaged file may promise anything.
std::vector<std::uint8_t> ReadAll(CWaveDecode& decoder)
{
    constexpr std::size_t kStep = 1 << 14; // a tenth of a second, since the end of the game waits for one
    std::vector<std::uint8_t> samples;
    while (samples.size() < decoder.GetTotalBytes() && !Loadable::IsLoadAbandoned())
    {
        const std::size_t done = samples.size();
        samples.resize(std::min<std::size_t>(decoder.GetTotalBytes(), done + kStep));
        const std::uint32_t read = decoder.Read(std::span(samples).subspan(done));
        // Fewer bytes than asked for mean the end. With 40000 promised, the steps end at 16384,
        // 32768 and 40000; if the last brings only 7000 bytes, the block is cut to 39768.
        if (done + read < samples.size())
        {
            samples.resize(done + read);
            break;
        }
    }
    if (!Loadable::IsLoadAbandoned()) // it copies them all
        samples.shrink_to_fit();
    return samples;
}

} // namespace

bool CWaveData::LoadFromPack(const CPack* pack, const std::string& name, int speed)
{
    m_spSamples = nullptr;
    CFile file;
    if (!file.OpenFromPack(pack, name))
        return false;
    m_strName = sjis::ToLower(name);
    if (!g_soundMixer)
        return true;
    const std::unique_ptr<CWaveDecode> decoder = CWaveDecode::OpenByContent(file);
    if (!decoder)
        return false;
    m_format = decoder->GetFormat();
    std::vector<std::uint8_t> samples = ReadAll(*decoder);
    // ReadAll may have stopped halfway, and a partial sound must not be published.
    if (Loadable::IsLoadAbandoned())
        return false;
    if (speed > 10)
        samples = ChangeWaveSpeed(samples, m_format, speed);
    m_spSamples = std::make_shared<const std::vector<std::uint8_t>>(std::move(samples));
    return true;
}

std::shared_ptr<CWaveData> CWaveData::LoadAnew() const
{
    // Runs the stored load on a new object, so the one its loader is still filling stays
    // untouched. The result can be ignored: a failure shows as missing samples.
    auto data = std::make_shared<CWaveData>();
    if (m_load)
        m_load(*data);
    return data;
}
