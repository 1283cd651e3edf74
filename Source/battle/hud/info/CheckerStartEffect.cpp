#include "battle/hud/info/CheckerStartEffect.h"

#include "adv/scene/action/ActionObject.h"
#include "battle/hud/HudKit.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/SystemData.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/Units.h"

#include <utility>

using namespace hud;

namespace
{

// Animations of "CheckerStartEffect.spm".
enum Anime
{
    Title,
    Letters,
};

constexpr int kFoldFrames = 16;
constexpr int kFirstWordLength = 6;
constexpr int kTickInterval = 6;
constexpr int kLastTick = 54;
constexpr int kMainSoundFrame = 30;
constexpr int kFrames = 120;

} // namespace

CCheckerStartEffect::CCheckerStartEffect()
    : m_mainSound(LoadSoundForLater("CheckerStart_Main")), m_tickSound(LoadSoundForLater("CheckerStart_String"))
{
    m_nPriority = DrawPriority::CheckerStart;
    m_anime = LoadSpriteWithPictures("CheckerStartEffect.spm");
    m_title.Set(MakeChild<CActionObject>(*this, nullptr, m_nPriority, SpriteAnime(m_anime, Title), 0,
                                         g_nBaseScreenHeight / 2 - 150, ActionAttribute::Ui));
    if (m_title)
    {
        m_title->SetZoomY(0);
        m_title->ZoomY(kFoldFrames, kEaseOut, 256);
        m_title->Fade(0, 0, DrawMode::AlphaAdd, kFullAlpha);
        m_title->Blink(4, 256, 128, 0);
    }
    for (int number = 0; number < std::ssize(m_letters); ++number)
        MakeLetter(number);
}

void CCheckerStartEffect::MakeLetter(int number)
{
    const int x = (number < kFirstWordLength ? 60 : 105) + 90 * number;
    const int y = g_nBaseScreenHeight / 2 - 130;
    auto* letter = MakeChild<CActionObject>(*this, nullptr, m_nPriority, SpriteAnime(m_anime, Letters, number), x, y,
                                            ActionAttribute::Ui);
    if (!letter)
        return;
    m_letters[number].Set(letter);
    letter->Blink(4, 256, 64, 0);
    letter->Turn(0, 0, FromDegrees(-180), 0);
    letter->Fade(0, 0, DrawMode::AlphaAdd, 0);
    letter->Fade(4 * number, 0, DrawMode::AlphaAdd, 0); // only holds up the queue
    letter->RequestFade(kFoldFrames, 0, DrawMode::AlphaAdd, kFullAlpha);
    letter->RequestMove(kFoldFrames, kEaseOut, x + 50, y);
    letter->RequestTurn(kFoldFrames, kEaseOut, 0, 0);
}

void CCheckerStartEffect::Update()
{
    if (m_bClosing)
    {
        if (!m_title || !m_title->IsBusy())
            Release();
        return;
    }
    if (++m_nFrames == kMainSoundFrame)
        PlaySystemSe(m_mainSound);
    if (m_nFrames % kTickInterval == 0 && m_nFrames <= kLastTick && m_tickSound)
    {
        m_tickSound->Stop();
        PlaySystemSe(m_tickSound);
    }
    if (m_nFrames == kFrames)
        Close();
}

void CCheckerStartEffect::Close()
{
    if (std::exchange(m_bClosing, true))
        return;
    if (m_title)
    {
        m_title->ZoomY(kFoldFrames, kEaseOut, 0);
        m_title->Fade(kFoldFrames, 0, DrawMode::AlphaAdd, 0);
    }
    for (const auto& letter : m_letters)
    {
        if (!letter)
            continue;
        letter->Turn(kFoldFrames, 0, FromDegrees(180), 0);
        letter->Fade(kFoldFrames, 0, DrawMode::AlphaAdd, 0);
    }
}
