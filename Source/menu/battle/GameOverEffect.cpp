/*
 * Shows the lost battle from a few counters and a list of cracks. Update moves them on by one
 * frame and picks the phase: Rise until the sweep has ended, then Lift, and Vanish after Close, at
 * whose end the object releases itself. Draw derives positions and opacity from the counters, but
 * it also stamps the present cracks onto m_surface without clearing it, so the dark builds up from
 * frame to frame. Skip and Close both go through FinishRise, which brings the counters to the
 * values that the later phases count on.
 */
#include "menu/battle/GameOverEffect.h"

#include "adv/scene/sound/Bgm.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/battle/BattleMenu.h"
#include "ui/LoadSprite.h"

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

constexpr int kMusic = 6;
constexpr int kMusicFadeIn = 400;

constexpr int kStreakPattern = 4;
constexpr int kCrackPattern = 10;
constexpr int kLettersAnime = 3;

constexpr std::uint32_t kRed = 0x800000;
constexpr int kRedAlpha = 160;
constexpr int kStripWidth = 64;

constexpr int kElapsedFrames = 150;
constexpr int kLettersBegin = 60; // of the elapsed track, like the next
constexpr int kLettersThere = 90;

constexpr int kLetters = 8;
constexpr int kSecondWord = 4; // its first letter
constexpr int kWordGap = 80;
constexpr Point kFirstLetter{300, 400};
constexpr int kLetterHeight = 120;
constexpr int kLetterReach = 80; // to either side
constexpr int kStreakLag = 180;
constexpr int kLetterLag = 230;
constexpr int kLetterWay = 500; // of the sweep, while one letter rises

constexpr Point kFirstRoot{-200, -120};
constexpr int kRootPitch = 52;
constexpr int kFramesBetweenRoots = 5;
constexpr int kBranches = 5;
constexpr int kCrackLife = 15;
constexpr int kFramesOfTick = 10;
constexpr int kCrackAlpha = 16;
constexpr Rect kCrackBounds{-200, kFirstRoot.y, 1301, 901};

// By CrackKind.
constexpr struct
{
    // The way of one tick. Root has none: it stays where it is and sends a new crack down at each
    // of its ticks.
    Point step;
    int angle;
} kCrackWays[] = {{{0, 0}, 0}, {{0, 88}, 32767}, {{0, 88}, 32767}, {{-70, 44}, 43690}, {{70, 44}, 22755}};

} // namespace

CGameOverEffect::CGameOverEffect() : m_nRootX(kFirstRoot.x)
{
    m_nPriority = DrawPriority::BattleMenu;
    m_anime = LoadSpriteWithPictures("GameOverEffect.spm");
    m_surface = CreateSurfaceShared(kWidth, kHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    m_elapsed.Start(CounterMode::Accelerate, kElapsedFrames, 0, kElapsedFrames);
    m_red.Start(CounterMode::Decelerate, 60, 255, 0);
    // Copied before m_red has moved, so it has the same 60 frames. It stays at 255 until Vanish
    // and is full opacity for everything drawn until then.
    m_vanish = m_red;
    // A letter stands whole once the sweep is 730 past its left edge (kLetterLag + kLetterWay), so
    // at 1700 none may begin beyond 970.
    m_sweep.Start(CounterMode::Accelerate, 30, 0, 1700);
    m_liftWait.SetRange(20, 0, 1);
    m_lift.Start(CounterMode::Decelerate, 70, 0, 250);
    PlayBgmFadeIn(kMusic, kMusicFadeIn, 100, 0, 0, 100, 0);
}

void CGameOverEffect::FinishRise()
{
    // Vanish needs the red at 0: Draw subtracts it from the presence, which would go below zero if
    // both were still falling.
    m_red.Finish();
    m_sweep.Finish();
    // Draw hides streak and letters up to kLettersBegin, so the track has to be past it. The loop
    // ends because the track runs to 150.
    while (m_elapsed.GetValue() < kLettersThere)
        m_elapsed.Increment();
    // From here on SpawnRoots returns at once.
    m_nRootX = kWidth;
    m_cracks.clear();
}

void CGameOverEffect::Skip()
{
    if (m_phase != Phase::Rise)
        return;
    FinishRise();
    // HasLifted is true straight away, without waiting for m_liftWait.
    m_lift.Finish();
    // The cracks are gone before they could darken the picture, so it is painted black at once.
    if (m_surface)
        m_surface->Clear(0xFF000000);
    m_phase = Phase::Lift;
}

void CGameOverEffect::Close()
{
    // May come in any phase. In the middle of Rise it takes the letters to their full height
    // first, and they fade from there.
    FinishRise();
    m_phase = Phase::Vanish;
}

void CGameOverEffect::Update()
{
    m_elapsed.Increment();
    SpawnRoots();
    StepCracks();
    switch (m_phase)
    {
    case Phase::Rise:
        // The streak sets out at the same value from which Draw shows it.
        if (m_elapsed.GetValue() > kLettersBegin)
            m_sweep.Increment();
        m_red.Increment();
        if (m_sweep.IsAtEnd())
            m_phase = Phase::Lift;
        break;
    // The letters rest on their line until m_liftWait has run out, and only then move up.
    case Phase::Lift:
        (m_liftWait.IsAtEnd() ? m_lift : m_liftWait).Increment();
        break;
    case Phase::Vanish:
        m_vanish.Increment();
        if (m_vanish.IsAtEnd())
            Release();
        break;
    }
}

void CGameOverEffect::SpawnRoots()
{
    // The count starts at 0, so the first root comes with the first frame and the next ones every
    // sixth. They stand at -148, -96 and so on up to 1308, 29 in all.
    if (m_nRootX >= kWidth || --m_nFramesToRoot >= 0)
        return;
    m_nRootX += kRootPitch;
    m_nFramesToRoot = kFramesBetweenRoots;
    m_cracks.push_back({CrackKind::Root, {m_nRootX, kFirstRoot.y}, kBranches, kCrackLife, kFramesOfTick});
}

void CGameOverEffect::StepCracks()
{
    // Tick adds branches while the cracks are walked through, so survivors and branches go into a
    // new list. A branch is first counted down in the next frame.
    std::vector<Crack> next;
    for (Crack crack : m_cracks)
        if (--crack.framesToTick > 0 || Tick(crack, next))
            next.push_back(crack);
    m_cracks = std::move(next);
}

bool CGameOverEffect::Tick(Crack& crack, std::vector<Crack>& branches)
{
    const auto stepOf = [](CrackKind kind) { return kCrackWays[static_cast<int>(kind)].step; };
    // A branch is a copy: it takes over the life and the branches that are left to its parent at
    // this moment, and starts one step further on.
    const auto branch = [&](CrackKind kind) {
        Crack& added = branches.emplace_back(crack);
        added.kind = kind;
        added.place = {crack.place.x + stepOf(kind).x, crack.place.y + stepOf(kind).y};
    };
    // Set before a branch is copied, so that the branch waits its full ten frames as well. Life
    // also falls first: a crack of life 15 acts on 15 ticks and ends on the 16th.
    crack.framesToTick = kFramesOfTick;
    if (--crack.life < 0)
        return false;
    switch (crack.kind)
    {
    case CrackKind::Root:
        branch(CrackKind::Forking);
        break;
    case CrackKind::Forking:
        branch(CrackKind::DownRight);
        // It forks only once, and runs on as Down from this tick.
        crack.kind = CrackKind::Down;
        break;
    case CrackKind::Down:
        break;
    case CrackKind::DownLeft:
    case CrackKind::DownRight:
        branch(CrackKind::Down);
        // With 5 at the start it sends down six cracks and moves five times between them.
        if (--crack.branchesLeft < 0)
            return false;
        break;
    }
    crack.place = {crack.place.x + stepOf(crack.kind).x, crack.place.y + stepOf(crack.kind).y};
    return kCrackBounds.Contains(crack.place.x, crack.place.y);
}

void CGameOverEffect::Draw(CSurface& target, int x, int y)
{
    const int presence = m_vanish.GetValue();
    // 0 at the start, 255 * 160 / 256 = 159 when the red is there, and back to 0 with the
    // presence.
    target.FillAll(kRed, DrawMode::Alpha, (presence - m_red.GetValue()) * kRedAlpha / 256);
    if (m_surface)
        DrawCracks(target);
    if (m_elapsed.GetValue() <= kLettersBegin || !m_bShowsLetters)
        return;
    // The line of the letters goes from 400 up to 150 as the lift runs to 250.
    y += kFirstLetter.y - m_lift.GetValue();
    m_anime->DrawScaled(target, kStreakPattern, x + m_sweep.GetValue() - kStreakLag, y, 255, presence, DrawMode::Alpha,
                        presence);
    DrawLetters(target, x, y);
}

// They pile up on a picture of their own, which vanishes in strips that slide up and down.
void CGameOverEffect::DrawCracks(CSurface& target)
{
    for (const Crack& crack : m_cracks)
        m_anime->DrawRotated(*m_surface, kCrackPattern, crack.place.x, crack.place.y, 256, 256,
                             {kCrackWays[static_cast<int>(crack.kind)].angle}, DrawMode::Alpha, kCrackAlpha);
    const int presence = m_vanish.GetValue();
    // At presence 255 the strips are 64 wide and join without a gap. At 128 they are 32 wide and
    // have slid 358, the even ones down and the odd ones up.
    const int width = presence * kStripWidth / 255;
    const int slide = (255 - presence) * kHeight / 255;
    for (int left = 0; left < kWidth; left += kStripWidth)
    {
        const int top = left / kStripWidth % 2 == 0 ? slide : -slide;
        m_surface->DrawStretch(target, RectF(left, top, left + width, top + kHeight),
                               RectF(left, 0, left + kStripWidth, kHeight), DrawMode::Alpha, presence);
    }
}

// Each rises out of the line `y` when the streak has passed.
void CGameOverEffect::DrawLetters(CSurface& target, int x, int y)
{
    const int presence = m_vanish.GetValue();
    int left = kFirstLetter.x;
    for (int letter = 0; letter < kLetters; ++letter)
    {
        if (letter == kSecondWord)
            left += kWordGap;
        const int pattern = m_anime->GetPatternIndex(kLettersAnime, letter);
        const int width = m_anime->Pattern(pattern).m_nWidth;
        // The first letter begins at 300: at a sweep of 530 its way is 0, at 780 it is 250. Then
        // 60 of 120 are hidden: the picture is set 60 lower and cut off at the line, so its upper
        // half shows.
        const int way = m_sweep.GetValue() - left - kLetterLag;
        const int hidden = kLetterHeight - way * kLetterHeight / kLetterWay;
        if (way > kLetterWay)
            m_anime->DrawScaled(target, pattern, x + left + width / 2, y, 255, presence, DrawMode::Alpha, presence);
        else if (way > 0)
            m_anime->DrawClipped(target, pattern, x + left + width / 2, y + hidden,
                                 {-kLetterReach, -kLetterHeight, kLetterReach, -hidden}, DrawMode::Alpha, 255);
        left += width;
    }
}
