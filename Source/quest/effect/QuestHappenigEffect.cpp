/*
 * Runs three phases on a single track, which gets a new length whenever the phase changes. In each
 * step the layout method of the current phase turns the track's position into offsets for tapes,
 * bands and letters; then the track moves on, and at its end the next phase begins. Draw only
 * reads those offsets. The map value cleared in the constructor is set again by End, which is
 * reached when the closing track has run out.
 */
#include "quest/effect/QuestHappenigEffect.h"

#include "base/FixedMath.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "quest/QuestKit.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace
{

constexpr int kOpeningFrames = 20;
constexpr int kHoldFrames = 180;
constexpr int kClosingFrames = 30;

constexpr int kTapePattern = 2;
constexpr int kUpperBandPattern = 4;
constexpr int kLowerBandPattern = 5;
constexpr int kBannerPattern = 6;
constexpr int kFirstLetterPattern = 7;

constexpr int kDimAlpha = 160;
constexpr float kFadeStep = 0.2f;
constexpr float kBandWay = 300;
constexpr float kLetterWay = 580;
constexpr float kDriftRate = 0.004f;
constexpr float kTapeDrift = -0.1f;

struct Tape
{
    Point anchor;
    int angle;
};

// A full turn is 0x10000, so the angle 1820 is about 10 degrees and 8190 about 45.
constexpr Tape kTapes[] = {
    {{-10, 80}, 1820},   {{-10, 350}, 8190},   {{-10, 720}, 21840},  {{-10, 350}, 14560},
    {{800, -10}, 7280},  {{1290, 100}, 40040}, {{900, 800}, 60060},  {{-10, 450}, 1456},
    {{-10, 300}, 61880}, {{1290, 550}, 65156}, {{1290, 650}, 63700}, {{1200, -20}, 18200},
};

struct Letter
{
    int x;       // from the middle of the screen
    int drift;   // how fast it moves to the right while the effect holds,
    int parting; // and while it closes
};

// The order is that of the patterns: row i is drawn with kFirstLetterPattern + i, so rows and
// patterns have to be moved together.
constexpr Letter kLetterRows[CQuestHappenigEffect::kLetters] = {
    {-388, -6, -10}, {-324, -5, -9}, {-260, -4, -8}, {-198, -3, -7}, {-136, -2, -6}, {-79, -1, -5},
    {101, 1, 5},     {171, 2, 6},    {230, 3, 7},    {290, 4, 8},    {351, 5, 9},
};

// Built from the step and not from the track's value, so it grows evenly whatever counter mode the
// track was started with.
float GetProgress(const CCounter& track)
{
    return static_cast<float>(track.GetStep()) / track.GetLength();
}

} // namespace

CQuestHappenigEffect::CQuestHappenigEffect() : CPhaseEffect(false)
{
    m_nPriority = DrawPriority::QuestEffect;
    m_anime = LoadSpriteWithPictures("keepout.spm");
    m_track.Start(CounterMode::Accelerate, kOpeningFrames, 0, 1);
    LayOutOpening();
    g_stateMap.m_mapInt[key::MenuShown] = 0;
}

void CQuestHappenigEffect::Close()
{
    // Closing a second time would start the closing track again from 0.
    if (m_phase == Phase::Closing)
        return;
    m_track.SetRange(kClosingFrames, 0, 1);
    m_phase = Phase::Closing;
}

void CQuestHappenigEffect::Step()
{
    switch (m_phase)
    {
    case Phase::Opening:
        // Holds only before the first increment, so the sound starts once.
        if (m_track.IsAtStart())
            m_sound.Play();
        LayOutOpening();
        m_fade = std::min(m_fade + kFadeStep, 1.0f);
        break;
    case Phase::Hold:
        LayOutDrift();
        break;
    case Phase::Closing:
        LayOutParting();
        break;
    }
    m_track.Increment();
    if (!m_track.IsAtEnd())
        return;
    if (m_phase == Phase::Opening)
    {
        m_track.SetRange(kHoldFrames, 0, 1);
        m_phase = Phase::Hold;
    }
    else if (m_phase == Phase::Hold)
        Close();
    else
        End();
}

void CQuestHappenigEffect::End()
{
    m_sound.Stop();
    Release();
    g_stateMap.m_mapInt[key::MenuShown] = 1;
}

// The letters of each half come from the other side.
void CQuestHappenigEffect::LayOutOpening()
{
    // What is left of the way, from 1 down towards 0. Halfway, the letter at -388 has an offset of
    // 290 and stands at -98, still coming from the right.
    const float rest = 1 - GetProgress(m_track);
    m_bandOffset = kBandWay * rest;
    m_tapeFactor = rest;
    for (int i = 0; i < kLetters; ++i)
        m_letterOffsets[i] = (kLetterRows[i].x < 0 ? kLetterWay : -kLetterWay) * rest;
}

void CQuestHappenigEffect::LayOutDrift()
{
    m_tapeFactor = kTapeDrift * GetProgress(m_track);
    // Adds to the offset of the frame before, and the step itself grows, so the letters gather
    // speed: with a drift of 5, step 100 adds 2 pixels.
    for (int i = 0; i < kLetters; ++i)
        m_letterOffsets[i] += kLetterRows[i].drift * kDriftRate * m_track.GetStep();
}

void CQuestHappenigEffect::LayOutParting()
{
    m_tapeFactor = GetProgress(m_track);
    m_bandOffset = kBandWay * m_tapeFactor;
    // Goes on from wherever the letters are, so closing early makes no jump here. A parting of -10
    // moves a letter 50 pixels to the left at step 10.
    for (int i = 0; i < kLetters; ++i)
        m_letterOffsets[i] += kLetterRows[i].parting * m_track.GetStep() / 2.0f;
}

void CQuestHappenigEffect::Draw(CSurface& target, int x, int y)
{
    target.FillAll(0, DrawMode::Alpha, static_cast<int>(m_fade * kDimAlpha));
    for (const Tape& tape : kTapes)
    {
        // A factor of 1 pulls the tape back along its own direction by its whole width, 0 puts it
        // at its anchor, and the negative factor of the hold pushes it slightly past that.
        const Point way = MoveAlong(m_anime->Pattern(kTapePattern).m_nWidth, tape.angle);
        m_anime->DrawOpaqueRotated(target, kTapePattern, x + tape.anchor.x - m_tapeFactor * way.x,
                                   y + tape.anchor.y - m_tapeFactor * way.y, 256, 256, {tape.angle});
    }

    const float middleX = x + g_nBaseScreenWidth / 2;
    const float middleY = y + g_nBaseScreenHeight / 2;
    // While closing, the banner fades as the bands move apart: an offset of 150 leaves half of it.
    const float banner = m_phase == Phase::Closing ? (kBandWay - m_bandOffset) / kBandWay : m_fade;
    m_anime->Draw(target, kBannerPattern, middleX, middleY, DrawMode::Alpha, static_cast<int>(banner * 255));
    m_anime->Draw(target, kUpperBandPattern, middleX, middleY - m_bandOffset);
    m_anime->Draw(target, kLowerBandPattern, middleX, middleY + m_bandOffset);
    for (int i = 0; i < kLetters; ++i)
        m_anime->Draw(target, kFirstLetterPattern + i, middleX + kLetterRows[i].x + m_letterOffsets[i], middleY);
}
