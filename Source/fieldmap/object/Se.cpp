/*
 * Loads the field's sounds and keeps each playing one in step with the leader's place. A CSe plays
 * its own copy of a wave; every Update moves its fade on, works out volume and pan again, and
 * releases the object once the wave has ended or the fade has reached 0. Volume is the base less
 * the distance, scaled by the player's setting and by the fade.
 */
#include "fieldmap/object/Se.h"

#include "base/FixedMath.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/unit/Unit.h"
#include "state/Settings.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

// The place in this list is the value of FieldSe, and the assertion below checks only the count,
// not the order. A door adds its type to FirstDoor: type 2 gives 6, "FieldMapDoor03".
constexpr const char* kFiles[] = {
    "FieldMapEncount",          "FieldMapEnemyActive",    "Energy_Impact02",       "Magic_Spell_EnergyBall7",
    "FieldMapDoor01",           "FieldMapDoor02",         "FieldMapDoor03",        "FieldMapDoor04",
    "FieldMapDoor05",           "FieldMapDoor06",         "FieldMapPutWarpStone",  "FieldMapTakeWarpStone",
    "FieldMapWarpIn",           "FieldMapWarpOut",        "FieldMapTreasure",      "Box01",
    "FieldMapSearchSecretLink", "FieldMapOpenSecretArea", "FieldMapDamageFloor",   "FieldMapCommonEffect",
    "FieldMapForestEffect",     "FieldMapGrassEffect",    "FieldMapPlainEffect",   "FieldMapRockEffect",
    "FieldMapSandEffect",       "FieldMapPassageEffect",  "FieldMapFactoryEffect", "FieldMapRuinsEffect",
    "FieldMapEnableSave",
};
static_assert(std::size(kFiles) == static_cast<int>(FieldSe::Count));

constexpr int kLoudestSetting = 32;
constexpr int kPixelsOfVolumeStep = 4;
constexpr int kCoveredFadeSpeed = 16;

} // namespace

std::shared_ptr<CWave> LoadFieldSe(FieldSe sound)
{
    // A game may do without some of them.
    const std::string file = kFiles[static_cast<int>(sound)] + std::string(".ogg");
    // Without a content pack every file counts as missing.
    const auto isThere = [](const std::string& name) { return g_contentPack && g_contentPack->Exists(name); };
    return std::ranges::any_of(GetSoundFiles(file), isThere) ? LoadSoundOggOrWav(file, 10, true) : nullptr;
}

CSe::CSe(const CWave& sound, CObject* source, bool loops)
    : m_wave(std::make_unique<CWave>(sound)), m_opSource(source), m_loops(loops)
{
    m_nLayer = Layer::Sound;
    // Before playing, so that the sound does not start at a wrong volume.
    UpdateVolumeAndPan();
    loops ? m_wave->PlayLoop() : m_wave->Play();
}

// Defined here because the header only declares CWave, and the unique_ptr needs the whole class to
// delete it.
CSe::~CSe() = default;

void CSe::Update()
{
    m_fade.Increment();
    UpdateVolumeAndPan();
    // The fade is asked and not the volume: a sound that is merely too far away or covered by a
    // battle plays on.
    if (!m_wave->IsPlaying() || m_fade.GetValue() == 0)
        Release();
}

void CSe::Release()
{
    m_wave->Stop();
    CObject::Release();
}

void CSe::SetBaseVolume(int volume)
{
    m_baseVolume = volume;
    UpdateVolumeAndPan();
}

void CSe::UpdateVolumeAndPan()
{
    const CUnit* leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    if (!leader)
        return m_wave->SetVolume(0);
    // A loop sinks by 16 a call, from 256 to silence in 16, and keeps playing. Once the field is
    // uncovered, the next call sets its full volume at once.
    if (m_loops && IsFieldCovered())
        return m_wave->SetVolume(std::max(m_wave->GetVolume() - kCoveredFadeSpeed, 0));

    int volume = m_baseVolume;
    if (m_opSource)
    {
        // Up and down counts double.
        const int dx = m_opSource->GetX() - leader->GetX();
        const int dy = m_opSource->GetY() - leader->GetY();
        m_wave->SetPan(dx);
        // The length has 10 fraction bits, and adding 512 rounds it. With dx 30 and dy 20 it is
        // that of (30, 40), 50 pixels, which takes 12 from the volume: 256 becomes 244. From a
        // length of 1024 on, nothing is left of a base of 256.
        volume -= static_cast<int>((std::int64_t{FixedLength(dx, 2 * dy)} + 512) >> 10) / kPixelsOfVolumeStep;
    }
    m_wave->SetVolume(std::max(volume, 0) * g_settings.systemSeVolume / kLoudestSetting * m_fade.GetValue() / 256);
}

CSe* PlayFieldSe(FieldSe sound, CObject* source, bool loops)
{
    return g_fieldMapManager ? g_fieldMapManager->PlayFieldSe(sound, source, loops) : nullptr;
}

} // namespace fieldmap
