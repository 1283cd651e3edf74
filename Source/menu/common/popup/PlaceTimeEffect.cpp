/*
 * Plays a caption with place and time through a chain of steps, each of which is a method that
 * m_pfnStep points to. The constructor draws the whole caption into one surface, and Draw shows as
 * much of it as m_reveal allows. The chain is slide, short wait, reveal, long wait and fade, after
 * which the object releases itself. A decision by the player skips to the long wait; Close skips
 * to the fade.
 */
#include "menu/common/popup/PlaceTimeEffect.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/popup/PopupKit.h"
#include "state/ControllerState.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace
{

constexpr int kLightAnime = 0;
constexpr int kPlacesAnime = 2;
constexpr int kTimesAnime = 3;
constexpr int kPlacePlatePattern = 1;
constexpr int kTimePlatePattern = 2;

constexpr int kHeight = 48;
constexpr int kGap = 24;
constexpr int kCaptionX = 40;

constexpr int kSlideFrames = 15;
constexpr int kFramesBeforeReveal = 30;
constexpr int kRevealFrames = 120;
constexpr int kShownFrames = 300;
constexpr int kFadeFrames = 120;

} // namespace

CPlaceTimeEffect::CPlaceTimeEffect(int place, int time)
{
    m_nPriority = DrawPriority::Popups;
    m_anime = LoadSpriteWithPictures("Time&Place01.spm");
    Compose(m_anime->GetPatternIndex(kPlacesAnime, place), m_anime->GetPatternIndex(kTimesAnime, time));
    // The light starts to the left by the width of the first place picture, whichever place is
    // shown.
    m_slide.Start(CounterMode::Decelerate, kSlideFrames,
                  m_anime->Pattern(m_anime->GetPatternIndex(kPlacesAnime, 0)).m_nWidth, 0);
    // Needs the width that Compose has just set. The counter stays at 0 until SeqReveal moves it.
    m_reveal.SetRange(kRevealFrames, 0, m_nWidth);
    m_fade.Start(CounterMode::Accelerate, kFadeFrames, 256, 0);
}

void CPlaceTimeEffect::Compose(int placePattern, int timePattern)
{
    const auto widthOf = [&](int pattern) { return m_anime->Pattern(pattern).m_nWidth; };
    // Each half is as wide as the wider of its plate and words. With 140 for the place and 100 for
    // the time, the surface is 140 + 24 + 100 = 264 wide and the middles are at 70 and 214.
    const int placeWidth = std::max(widthOf(kPlacePlatePattern), widthOf(placePattern));
    const int timeWidth = std::max(widthOf(kTimePlatePattern), widthOf(timePattern));
    m_nWidth = placeWidth + kGap + timeWidth;
    m_surface = CreateSurfaceShared(m_nWidth, kHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    const auto draw = [&](int plate, int words, int middle) {
        // The plate moves up by the height of the words: for words 20 high it is drawn at 48 - 20
        // = 28.
        m_anime->Draw(*m_surface, plate, middle, kHeight - m_anime->Pattern(words).m_nHeight);
        m_anime->Draw(*m_surface, words, middle - widthOf(words) / 2, kHeight);
    };
    draw(kPlacePlatePattern, placePattern, placeWidth / 2);
    draw(kTimePlatePattern, timePattern, placeWidth + kGap + timeWidth / 2);
}

void CPlaceTimeEffect::Close()
{
    // The light and the full caption have to be in place, since SeqFade moves neither. Repeated
    // calls do no harm, as m_fade is not started again.
    m_slide.Finish();
    m_reveal.Finish();
    m_pfnStep = &CPlaceTimeEffect::SeqFade;
}

void CPlaceTimeEffect::Update()
{
    if (g_nSkipLevel == SkipLevel::Forced)
        Close();
    else if (popup::IsDecided() && !m_reveal.IsAtEnd())
    {
        m_slide.Finish();
        m_reveal.Finish();
        StartWait(kShownFrames);
    }
    (this->*m_pfnStep)();
}

void CPlaceTimeEffect::StartWait(int frames)
{
    m_nWait = frames;
    m_pfnStep = &CPlaceTimeEffect::SeqWait;
}

void CPlaceTimeEffect::SeqSlide()
{
    m_slide.Increment();
    if (m_slide.IsAtEnd())
        StartWait(kFramesBeforeReveal);
}

void CPlaceTimeEffect::SeqWait()
{
    // Serves both waits. Whether the caption is already uncovered tells which one has ended.
    if (--m_nWait <= 0)
        m_pfnStep = m_reveal.IsAtEnd() ? &CPlaceTimeEffect::SeqFade : &CPlaceTimeEffect::SeqReveal;
}

void CPlaceTimeEffect::SeqReveal()
{
    m_reveal.Increment();
    if (m_reveal.IsAtEnd())
        StartWait(kShownFrames);
}

void CPlaceTimeEffect::SeqFade()
{
    m_fade.Increment();
    if (m_fade.IsAtEnd())
        Release();
}

void CPlaceTimeEffect::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_fade.GetValue();
    m_anime->Draw(target, m_anime->GetPatternIndex(kLightAnime, 0), x - m_slide.GetValue(), y + kHeight, DrawMode::Add,
                  alpha);
    // Cut at the right by the counter, so the caption is uncovered from left to right.
    if (m_surface && m_reveal.GetValue() > 0)
        m_surface->Draw(target, x + kCaptionX, y, RectF(0, 0, m_reveal.GetValue(), kHeight), DrawMode::Alpha, alpha);
}
