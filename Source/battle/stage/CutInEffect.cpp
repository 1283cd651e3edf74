/*
 * Draws a band with a character's picture on it by stepping through four phases, each timed by one
 * row of kPhases. Enter starts the counter and the hold time for a phase and plays its sound;
 * Update moves on when both have run out; Draw turns the counter's value, a percentage, into
 * scales and strengths. Close jumps to the last phase, whose end releases the object.
 */
#include "battle/stage/CutInEffect.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"

#include <algorithm>

namespace
{

struct PhaseTiming
{
    int mode;
    int frames;
    int from;
    int to;
    int hold;
};

// Indexed by Phase, so the rows must keep the order of the enum.
constexpr PhaseTiming kPhases[] = {
    {CounterMode::Decelerate, 4, 0, 100, 0},
    {CounterMode::Decelerate, 5, 0, 100, 10},
    {CounterMode::Decelerate, 14, 0, 100, 40},
    {CounterMode::Linear, 6, 100, 0, 0},
};

constexpr int kUpperSlotRise = 200;
constexpr int kFullScale = 512; // the pictures are stored at half their size
constexpr int kBandAlpha = 128;
constexpr int kStrongestShine = 192;

// Animations of the characters' sprite; each is followed by one pattern for every further heroine.
constexpr int kArriving = 0;
constexpr int kShining = 1;

void Play(const std::shared_ptr<CWave>& sound)
{
    if (!sound)
        return;
    sound->SetVolume(GetVolume(GetBattleEffectSetting()));
    sound->Play();
}

} // namespace

CCutInEffect::CCutInEffect(int kind, int slot)
    : m_nKind(kind), m_characters(LoadAnimeShared("CutInEffectChar.spm")),
      m_startSound(LoadSoundForLater("CutInEffect_Start")), m_shineSound(LoadSoundForLater("CutInEffect_CharStart")),
      m_endSound(LoadSoundForLater("CutInEffect_End"))
{
    m_anime = LoadAnimeShared("CutInEffect.spm");
    m_nPattern = m_anime ? m_anime->GetPatternIndex(0, 0) : -1;
    m_nX = g_nBaseScreenWidth / 2;
    m_nY = g_nBaseScreenHeight / 2 - (slot == 0 ? kUpperSlotRise : 0);
    m_nPriority = DrawPriority::CutIn + (slot == 0 ? 1 : 0);
    Enter(Opening);
}

void CCutInEffect::Enter(Phase phase)
{
    m_phase = phase;
    const PhaseTiming& timing = kPhases[phase];
    m_counter.Start(timing.mode, timing.frames, timing.from, timing.to);
    m_nHoldFrames = timing.hold;

    if (phase == CharacterIn)
        Play(m_startSound);
    else if (phase == Closing)
        Play(m_endSound);
    else if (phase == Shine)
    {
        if (m_startSound)
            m_startSound->Stop();
        Play(m_shineSound);
    }
}

void CCutInEffect::Update()
{
    // The hold is counted from the update after the counter has ended. With 5 frames and a hold of
    // 10 the phase changes 10 updates after the end; with a hold of 0 it changes in the very
    // update that ends the counter.
    if (m_counter.IsAtEnd())
        --m_nHoldFrames;
    m_counter.Increment();
    if (!m_counter.IsAtEnd() || m_nHoldFrames > 0)
        return;
    if (m_phase == Closing)
        Release();
    else
        Enter(static_cast<Phase>(m_phase + 1));
}

void CCutInEffect::Close()
{
    // A second call must not start the closing again, which would reopen the band to full height
    // and repeat the sound.
    if (!IsClosing())
        Enter(Closing);
}

void CCutInEffect::Draw(CSurface& target, int, int)
{
    // 0 to 100 becomes 0 to 512, so 50 gives 256.
    const int grown = m_counter.GetValue() * kFullScale / 100;
    switch (m_phase)
    {
    case Opening:
        DrawBand(target, grown, kFullScale);
        break;
    case CharacterIn:
        DrawBand(target, 256, kFullScale);
        DrawCharacter(target, kArriving, kFullScale, grown, DrawMode::Normal, 256);
        break;
    case Shine:
        DrawBand(target, 256, kFullScale);
        DrawCharacter(target, kShining, kFullScale, kFullScale, DrawMode::Normal, 256);
        // A second copy grows from 512 to 1024 over the shining picture while it fades. Its
        // strength stays at 192 until the counter reaches 25 (grown 128), is 128 at 50 and 0 at
        // 100.
        DrawCharacter(target, kArriving, kFullScale + grown, kFullScale + grown, DrawMode::Alpha,
                      std::min(kStrongestShine, (kFullScale - grown) / 2));
        break;
    case Closing:
        // Here the counter runs from 100 down to 0, so the band and the picture lose their height
        // and keep their width.
        DrawBand(target, 256, grown);
        DrawCharacter(target, kShining, kFullScale, grown, DrawMode::Normal, 256);
        break;
    }
}

void CCutInEffect::DrawBand(CSurface& target, int scaleX, int scaleY)
{
    if (m_anime)
        m_anime->DrawScaled(target, m_nPattern, m_nX, m_nY, scaleX, scaleY, DrawMode::Alpha, kBandAlpha);
}

void CCutInEffect::DrawCharacter(CSurface& target, int anime, int scaleX, int scaleY, std::uint32_t mode, int param)
{
    const int first = m_characters ? m_characters->GetPatternIndex(anime, 0) : -1;
    if (first >= 0)
        m_characters->DrawScaled(target, first + m_nKind, m_nX, m_nY, scaleX, scaleY, mode, param);
}
