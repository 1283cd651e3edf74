/*
 * Announces a gained level with two sounds and, except in one game mode, a voice. AddEntry starts
 * these and adds a counter; Update only runs the counters down, so that GetEntryCount tells how
 * many announcements are still going on.
 */
#include "battle/hud/gauge/LevelUpEffect.h"

#include "base/Random.h"
#include "battle/stage/BattleVoices.h"
#include "battle/unit/Meka.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/ControllerState.h"
#include "state/Settings.h"

namespace
{

constexpr int kEntryFrames = 190;

constexpr int kVoicePriority = 4;
constexpr int kVoiceDelay = 15;
constexpr int kVoiceCategory = 24;
constexpr int kNaviDelay = 40;
constexpr int kNaviSituation = 18;

} // namespace

CLevelUpEffect::CLevelUpEffect(CMeka* unit)
    : m_unit(unit), m_sounds{LoadSoundForLater("Menu_Enter03"), LoadSoundForLater("Pickup_HolyCross")}
{
}

void CLevelUpEffect::AddEntry()
{
    m_framesLeft.push_back(kEntryFrames);
    for (const std::shared_ptr<CWave>& sound : m_sounds)
    {
        // A sound that did not load is left out, and the other still plays.
        if (!sound)
            continue;
        sound->SetVolume(GetVolume(g_settings.seVolume));
        sound->Play();
    }
    if (!m_unit || g_gameMode == GameMode::Diravi)
        return;
    m_unit->RequestVoice(kVoicePriority, kVoiceDelay, kVoiceCategory, m_unit->m_nVoiceChar, -1, true);
    if (m_unit->IsHeroine())
        SelectNaviVoice(kNaviDelay, kNaviSituation, Rand() % 3);
}

void CLevelUpEffect::Update()
{
    for (int& frames : m_framesLeft)
        --frames;
    // Each counter loses one per frame and so meets 0 exactly.
    std::erase(m_framesLeft, 0);
}
