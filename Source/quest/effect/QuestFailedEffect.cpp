/*
 * Plays the announcement of a failed quest: a curtain comes down over a grey backdrop, a streak
 * slides in, the title appears and particles fall. Step drives it all, with m_clock deciding when
 * streak, title and sound begin. Parts fade in through a gap that is subtracted from the common
 * alpha m_fadeOut, which itself falls only while closing. Close can come from outside or from Step
 * once the clock reaches kCloseTime; it lets the script go on at once, and the effect releases
 * itself after the fade.
 */
#include "quest/effect/QuestFailedEffect.h"

#include "base/Random.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "quest/QuestKit.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace
{

constexpr int kCurtainPattern = 0;
constexpr int kStreakPattern = 1;
constexpr int kSubtitlePattern = 4;
constexpr int kLetterAnime = 2;
constexpr int kLetters = 9;
constexpr int kParticleAnime = 3;
constexpr int kParticlePatterns = 5;

constexpr int kFadeFrames = 60;
constexpr int kCurtainFrames = 120;
constexpr int kFirstParticleFrames = 20;

// Readings of the clock, which runs slowly at first.
constexpr int kClockEnd = 520;
constexpr int kTitleTime = 31;
constexpr int kSoundTime = 40;
constexpr int kCloseTime = 460;

constexpr std::uint32_t kBackdropColor = 0xC0C0C0;
constexpr int kBackdropAlpha = 160;
constexpr int kCurtainHeight = 550;
constexpr int kLineY = 400;
constexpr int kStreakX = -180;
constexpr int kLetterGap = 10;
constexpr int kTitleMargin = 130;
constexpr float kParticleTop = -150;
constexpr float kParticleBottom = 900;

} // namespace

CQuestFailedEffect::CQuestFailedEffect() : CPhaseEffect(false), m_nFramesToParticle(kFirstParticleFrames)
{
    m_nPriority = DrawPriority::QuestEffect;
    m_anime = LoadSpriteWithPictures("QuestFailed.spm");
    ComposeTitle();
    m_clock.Start(CounterMode::Accelerate, kClockEnd, 0, kClockEnd);
    // Starts 600 above its place. The curtain is 550 high, so at first it is wholly above the
    // screen.
    m_curtainLift.Start(CounterMode::Decelerate, kCurtainFrames, 600, 0);
    m_slide.Start(CounterMode::Decelerate, kFadeFrames, 1700, 0);
    m_fadeOut.Start(CounterMode::Decelerate, kFadeFrames, 255, 0);
    // Both gaps start as copies at 255, equal to the full alpha, so backdrop and title are
    // invisible until their gap shrinks.
    m_backdropGap = m_fadeOut;
    m_titleGap = m_fadeOut;
}

void CQuestFailedEffect::ComposeTitle()
{
    const auto getLetter = [&](int i) { return m_anime->GetPatternIndex(kLetterAnime, i); };
    // The margin has to hold the gaps between the letters, 8 * 10 = 80, which the loop below
    // doesn't add.
    int width = kTitleMargin;
    int baseline = 0;
    for (int i = 0; i < kLetters; ++i)
    {
        width += m_anime->Pattern(getLetter(i)).m_nWidth;
        baseline = std::max(baseline, m_anime->Pattern(getLetter(i)).m_nHeight);
    }
    // Leaves room for the streak between letters and subtitle. The streak isn't drawn here, as it
    // moves by itself.
    const int height =
        baseline + m_anime->Pattern(kStreakPattern).m_nHeight + m_anime->Pattern(kSubtitlePattern).m_nHeight;
    // Places the surface so that the feet of the letters meet the line at 400, where the streak
    // runs.
    m_nTitleTop = kLineY - baseline;
    if (height > 0)
        m_surface = CreateSurfaceShared(width, height, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    for (int i = 0, x = 0; i < kLetters; ++i)
    {
        const int letterWidth = m_anime->Pattern(getLetter(i)).m_nWidth;
        m_anime->Draw(*m_surface, getLetter(i), x + letterWidth / 2, baseline);
        x += letterWidth + kLetterGap;
    }
    m_anime->Draw(*m_surface, kSubtitlePattern, width / 2, height);
}

void CQuestFailedEffect::Close()
{
    // Step calls this too; a second call would set the clock back and let the script go on twice.
    if (m_bClosing)
        return;
    m_bClosing = true;
    // With the gaps at 0 everything fades out from the common alpha. A gap left open would push
    // alpha minus gap below 0 during the fade.
    m_backdropGap.Finish();
    m_slide.Finish();
    m_titleGap.Finish();
    // An early close skips past kSoundTime, so the sound no longer starts during the fade.
    m_clock.SetValue(kCloseTime);
    LetScriptGoOn();
}

void CQuestFailedEffect::Step()
{
    StepClock();
    StepParticles();
    if (m_bClosing)
    {
        m_fadeOut.Increment();
        // Particles still on their way fall faster by 1 in each frame, to clear the screen as it
        // fades.
        for (Particle& particle : m_particles)
            ++particle.speed;
        if (m_fadeOut.IsAtEnd())
            Release();
    }
    else if (!m_curtainLift.IsAtEnd())
    {
        // The backdrop needs 60 frames and the curtain 120, so the backdrop is complete while the
        // curtain is still coming down. The clock can't end the effect before the curtain is in
        // place.
        m_curtainLift.Increment();
        m_backdropGap.Increment();
    }
    else if (m_clock.GetValue() >= kCloseTime)
        Close();
}

void CQuestFailedEffect::StepClock()
{
    m_clock.Increment();
    const int time = m_clock.GetValue();
    if (time > 0)
        m_slide.Increment();
    if (time >= kTitleTime)
        m_titleGap.Increment();
    if (time == kSoundTime)
        m_sound.Play();
}

void CQuestFailedEffect::StepParticles()
{
    // Once closing, the countdown stands still and no particle is added.
    if (!m_bClosing && --m_nFramesToParticle == 0)
    {
        // Starts above the screen at an x of 0 to 1279, with a speed of 1.0 to 5.9 per frame.
        m_particles.push_back(
            {.place = {static_cast<float>(g_randomEngine() % 1280), kParticleTop},
             .speed = 1 + g_randomEngine() % 50 * 0.1f,
             .angle = g_randomEngine() % 0x10000,
             .pattern = m_anime->GetPatternIndex(kParticleAnime, g_randomEngine() % kParticlePatterns)});
        // At least 1, because a countdown set to 0 would go negative and never meet the test for 0
        // again.
        m_nFramesToParticle = 1 + g_randomEngine() % 40;
    }
    for (Particle& particle : m_particles)
        particle.place.y += particle.speed;
    // Removes what has left the screen at the bottom, so the list stays short however long the
    // effect runs.
    std::erase_if(m_particles, [](const Particle& particle) { return particle.place.y > kParticleBottom; });
}

void CQuestFailedEffect::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_fadeOut.GetValue();
    const int top = y - m_curtainLift.GetValue();
    // Full alpha without a gap gives 255 * 160 / 255 = 160, the strongest the backdrop gets.
    target.FillAll(kBackdropColor, DrawMode::Alpha, (alpha - m_backdropGap.GetValue()) * kBackdropAlpha / 255);
    m_anime->DrawToRect(target, kCurtainPattern, {x, top, x + g_nBaseScreenWidth, top + kCurtainHeight},
                        DrawMode::Alpha, alpha);
    for (const Particle& particle : m_particles)
        m_anime->DrawRotated(target, particle.pattern, x + particle.place.x, y + particle.place.y, 128, 128,
                             {particle.angle}, DrawMode::Alpha, alpha);
    // Comes in from the right: x goes from 1700 - 180 = 1520 to -180.
    if (m_clock.GetValue() > 0)
        m_anime->Draw(target, kStreakPattern, x + m_slide.GetValue() + kStreakX, y + kLineY, DrawMode::Alpha, alpha);
    if (m_surface)
        m_surface->DrawAll(target, x + (g_nBaseScreenWidth - m_surface->GetWidth()) / 2, y + m_nTitleTop,
                           DrawMode::Alpha, alpha - m_titleGap.GetValue());
}
