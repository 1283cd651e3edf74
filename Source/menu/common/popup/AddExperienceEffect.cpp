/*
 * A popup that runs as a chain of steps: Update calls the one in m_pfnStep once per frame. It
 * slides in, waits, counts a chunk of the pending experience up to the next level at most, flashes
 * if a level was gained, and goes on with the next chunk. What is counted leaves m_nPending and
 * enters the party in the same frame, so nothing is given twice. Finish and Release hand over what
 * is left, and Close lets the plate slide out before it releases itself.
 */
#include "menu/common/popup/AddExperienceEffect.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "battle/unit/PartyInBattle.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "ui/LoadSprite.h"

#include <algorithm>
#include <utility>

namespace
{

// Of "ResultPointColumn.spm".
namespace Pattern
{
enum : int
{
    Extent = 0,
    Plate = 2,
    Captions = 6,
    Names = 11,
    LevelOnes = 21,
    LevelTens = 31,
    Digits = 41,
    Slash = 51,
    TroughLeft = 52,
    TroughMiddle = 53,
    TroughRight = 54,
    ValueBar = 55,
    GainBar = 56,
};
}

constexpr int kLeaderY = 314;
constexpr int kPartnerY = 426;
constexpr Point kNumbersEnd{250, 50};
constexpr Point kGaugePlace{250, 47};
constexpr int kTroughEndWidth = 10;

constexpr int kSlideInFrames = 20;
constexpr int kSlideOutFrames = 30;
constexpr int kWaitFrames = 30;
constexpr int kCountFrames = 60;
constexpr int kLevelUpFrames = 60;
constexpr int kFlashFrames = 15;

const HeroineStatus& GetStatus(int heroine)
{
    return CBattleCommon::g_battleStatus.heroines[heroine];
}

} // namespace

void CAddGaugeEffect::Draw(CAnime& sprite, CSurface& target, int x, int y) const
{
    // Scale in 256ths: the full width of 318 gives 256, half of it 128.
    const int scale = 256 * width / kFullWidth;
    const int left = x + kTroughEndWidth;
    sprite.Draw(target, Pattern::TroughLeft, x, y);
    sprite.DrawScaled(target, Pattern::TroughMiddle, left, y, scale, 256);
    sprite.Draw(target, Pattern::TroughRight, left + width, y);
    popup::DrawGaugeSpan(sprite, target, Pattern::ValueBar, left, y, {0, value, maximum}, flash, scale);
    // The gain begins where the value ends. 0LL makes the sum 64 bits wide, so it cannot overflow.
    popup::DrawGaugeSpan(sprite, target, Pattern::GainBar, left, y, {value, 0LL + value + gain, maximum}, flash, scale);
}

CAddExperienceEffect::CAddExperienceEffect(int heroine, bool isPartner) : m_nHeroine(heroine)
{
    m_nPriority = DrawPriority::Popups;
    m_anime = LoadSpriteWithPictures("ResultPointColumn.spm");
    m_nWidth = m_anime->Pattern(Pattern::Extent).m_nWidth;
    m_nX = -m_nWidth;
    m_nY = isPartner ? kPartnerY : kLeaderY;
    m_slide.Start(CounterMode::Decelerate, kSlideInFrames, m_nX, 0);
    TakeLevel();
    // TakeLevel has set the start to the beginning of the level; this puts it where she really
    // stands, and so must follow it.
    m_nStartExperience = GetStatus(heroine).experience;
}

// Her present level, from its beginning.
void CAddExperienceEffect::TakeLevel()
{
    const HeroineStatus& status = GetStatus(m_nHeroine);
    m_nLevel = status.level;
    m_nStartExperience = m_nLevelExperience = status.levelExperience;
    m_nNextExperience = status.nextExperience;
    // What is shown is start plus count, so an old count would be added to the new level.
    m_count.SetValue(0);
}

void CAddExperienceEffect::AddPending(int experience)
{
    // Summed in 64 bits and then held between 0 and the most there can be, so neither a negative
    // amount nor a huge one upsets the count.
    m_nPending =
        static_cast<int>(std::clamp<long long>(0LL + m_nPending + experience, 0, BATTLESTATUS::kMaxExperience));
    // A popup that had finished takes up the new amount by itself, since SeqWait with no wait left
    // tries for a chunk in each frame.
    m_bFinished = false;
}

void CAddExperienceEffect::Finish()
{
    if (m_nPending < 1 || m_pfnStep == &CAddExperienceEffect::SeqSlideOut)
        return;
    m_nWait = 0;
    m_nX = 0;
    m_bFinished = true;
    m_flash.SetValue(0);
    m_countSound.Stop();
    GetGaugeManager().AddExperience(m_nHeroine, std::exchange(m_nPending, 0));
    // Compares the beginnings of the levels and not m_nLevel, which SeqCountUp raises before the
    // flash while the old ends are still shown.
    if (GetStatus(m_nHeroine).levelExperience != m_nLevelExperience)
        TakeLevel();
    // Start 350 and 100 pending within the level give a count of 100. With 200 pending and a new
    // level at 500, TakeLevel moves the start to 500 and the count is 50.
    m_count.SetValue(GetStatus(m_nHeroine).experience - m_nStartExperience);
    m_pfnStep = &CAddExperienceEffect::SeqWait;
}

void CAddExperienceEffect::Close()
{
    // A second call would start the slide over again.
    if (m_pfnStep == &CAddExperienceEffect::SeqSlideOut)
        return;
    Finish();
    m_bRunning = true; // once another has its place, nobody would let it go on
    m_slide.Start(CounterMode::Accelerate, kSlideOutFrames, 0, -m_nWidth);
    m_pfnStep = &CAddExperienceEffect::SeqSlideOut;
}

void CAddExperienceEffect::Release()
{
    if (IsReleased())
        return;
    m_countSound.Stop();
    // Whoever releases it early, the uncounted rest still reaches the party. The exchange leaves
    // zero behind, so it is handed over once.
    ShareExperience(m_nHeroine, std::exchange(m_nPending, 0));
    CObject::Release();
}

void CAddExperienceEffect::Update()
{
    if (m_bRunning)
        (this->*m_pfnStep)();
}

void CAddExperienceEffect::SeqSlideIn()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    if (!m_slide.IsAtEnd())
        return;
    m_nWait = kWaitFrames;
    m_pfnStep = &CAddExperienceEffect::SeqWait;
}

void CAddExperienceEffect::SeqWait()
{
    // Zero is tested first, so the wait never runs below it while the popup idles.
    if (m_nWait == 0 || --m_nWait == 0)
        StartNextChunk();
}

// At most up to the next level.
void CAddExperienceEffect::StartNextChunk()
{
    // At the last level the rest is not counted; it stays pending until Finish, Close or Release
    // hands it over.
    if (m_nPending < 1 || m_nLevel >= BATTLESTATUS::kMaxLevel)
    {
        m_bFinished = true;
        m_pfnStep = &CAddExperienceEffect::SeqWait;
        return;
    }
    // The finished count becomes part of the start before a new one begins; otherwise the number
    // shown would jump back.
    m_nStartExperience += m_count.GetValue();
    // Start 350, next level at 500 and 400 pending give a chunk of 150. The check above ensures at
    // least 1 pending, which clamp needs for its bounds, and the lower bound keeps each chunk
    // moving.
    m_count.SetRange(kCountFrames, 0, std::clamp(m_nNextExperience - m_nStartExperience, 1, m_nPending));
    m_countSound.Play();
    m_pfnStep = &CAddExperienceEffect::SeqCountUp;
}

void CAddExperienceEffect::SeqCountUp()
{
    const int before = m_count.GetValue();
    m_count.Increment();
    // Only the step of this frame is handed over; the steps add up to the chunk.
    const int counted = m_count.GetValue() - before;
    m_nPending -= counted;
    GetGaugeManager().AddExperience(m_nHeroine, counted);
    if (!m_count.IsAtEnd())
        return;
    m_countSound.Stop();
    m_nWait = 0;
    m_pfnStep = &CAddExperienceEffect::SeqWait;
    if (GetStatus(m_nHeroine).level <= m_nLevel)
        return;
    // The level number changes at once, but the gauge stays full until SeqLevelUp takes the new
    // ends.
    m_nLevel = GetStatus(m_nHeroine).level;
    m_nWait = kLevelUpFrames;
    m_flash.SetRange(kFlashFrames, 0, 256);
    m_pfnStep = &CAddExperienceEffect::SeqLevelUp;
}

void CAddExperienceEffect::SeqLevelUp()
{
    // Swaps the ends at each turn, so the light rises to 256 and falls back, 15 frames each way.
    if (m_flash.IsAtEnd())
        m_flash.SetRange(kFlashFrames, m_flash.GetTo(), m_flash.GetFrom());
    m_flash.Increment();
    if (--m_nWait > 0)
        return;
    m_flash.SetValue(0);
    TakeLevel();
    StartNextChunk();
}

void CAddExperienceEffect::SeqSlideOut()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    if (m_slide.IsAtEnd())
        Release();
}

void CAddExperienceEffect::Draw(CSurface& target, int x, int y)
{
    x += m_nX;
    y += m_nY;
    // The plus signs turn the enumerators into int, so that the list has a single type.
    for (const int pattern : {+Pattern::Plate, +Pattern::Captions, Pattern::Names + m_nHeroine})
        m_anime->Draw(target, pattern, x, y);
    DrawLevel(target, x, y);

    const CAddGaugeEffect gauge{.value = m_nStartExperience - m_nLevelExperience,
                                .maximum = m_nNextExperience - m_nLevelExperience,
                                .gain = m_count.GetValue(),
                                .flash = m_flash.GetValue()};
    const int numbersY = y + kNumbersEnd.y;
    // Built from right to left, as only the right end is fixed: the maximum, the slash, then the
    // present amount, each starting from the left edge of the one before.
    int left = popup::DrawDigitsLeftOf(*m_anime, target, Pattern::Digits, gauge.maximum, x + kNumbersEnd.x, numbersY);
    left -= m_anime->Pattern(Pattern::Slash).m_nWidth;
    m_anime->Draw(target, Pattern::Slash, left, numbersY);
    popup::DrawDigitsLeftOf(*m_anime, target, Pattern::Digits, gauge.value + gauge.gain, left, numbersY);
    gauge.Draw(*m_anime, target, x + kGaugePlace.x, y + kGaugePlace.y);
}

void CAddExperienceEffect::DrawLevel(CSurface& target, int x, int y)
{
    const auto draw = [&](int pattern) {
        m_anime->Draw(target, pattern, x, y);
        // The same picture again as added light, as strong as the flash. Level 23 uses patterns 33
        // and 24.
        m_anime->Draw(target, pattern, x, y, DrawMode::Add, m_flash.GetValue());
    };
    if (m_nLevel >= 10)
        draw(Pattern::LevelTens + m_nLevel / 10);
    draw(Pattern::LevelOnes + m_nLevel % 10);
}
