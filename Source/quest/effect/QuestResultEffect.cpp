/*
 * Steps through its phases once a frame and draws everything from one counter, which rises to 256
 * on the way in and falls back to 0 on the way out. Dimming, grids, particles, heading and panels
 * all follow that counter, so they come and go together. The experience popups are started in the
 * constructor, waited for in StepPhase and closed by BeginClosing, or hidden by Release if closing
 * never began.
 */
#include "quest/effect/QuestResultEffect.h"

#include "base/Random.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "menu/common/popup/PopupKit.h"
#include "ui/LoadSprite.h"

#include <iterator>

namespace
{

constexpr int kIntroFrames = 20;
constexpr int kClosingFrames = 30;

constexpr int kHeadingPattern = 0;
constexpr int kPromptPattern = 3;
constexpr int kFirstPanelPattern = 5;
constexpr int kSecondPanelPattern = 6;
constexpr int kCoarseGridPattern = 40;
constexpr int kFineGridPattern = 41;
constexpr int kLinesPattern = 42;
constexpr int kFirstParticlePattern = 43;
constexpr int kParticlePatterns = 5;

constexpr Point kScreen{1280, 720};
constexpr Point kPromptPlace{1090, 640};
constexpr Point kLinesPitch{52, 10};
constexpr Point kCoarsePitch{52, 88};
constexpr Point kFinePitch{26, 44};
constexpr int kGridAlpha = 16;

// Particles float through four screens around the middle of this one.
constexpr Rect kSpace{-640, -360, 1920, 1080};
constexpr int kFullTurn = 0x10000;
// One more than the 256 at which fading out begins, so Particle::Step can tell the end of the rise
// from the start of the fall by the value alone.
constexpr int kBrightest = 257;

int DrawSign()
{
    return Rand() % 2 ? 1 : -1;
}

// Shifts by one span at most, which is enough for the small steps taken here. With the bounds -640
// and 1920, 1921 becomes -639.
int Wrap(int value, int low, int high)
{
    return value > high ? value - (high - low) : value < low ? value + (high - low) : value;
}

} // namespace

void CQuestResultEffect::Particle::BeBorn()
{
    place = {kSpace.left + Rand() % kSpace.Width(), kSpace.top + Rand() % kSpace.Height()};
    angle = Rand() % kFullTurn;
    velocity = {DrawSign(), DrawSign()};
    spin = 50 + Rand() % 30;
    spin *= DrawSign();
    // From 128 to 383, where 256 is the natural size.
    scale = 128 + Rand() % 256;
    life = 240 + Rand() % 120;
    alpha.SetRange(life, 0, kBrightest);
}

void CQuestResultEffect::Particle::Step()
{
    place = {Wrap(place.x + velocity.x, kSpace.left, kSpace.right),
             Wrap(place.y + velocity.y, kSpace.top, kSpace.bottom)};
    angle = Wrap(angle + spin, 0, kFullTurn);
    alpha.Increment();
    // The fall ends at -1 rather than 0 so that a particle is born again only after it has been
    // fully invisible.
    if (alpha.GetValue() == kBrightest)
        alpha.SetRange(life, 256, -1);
    else if (alpha.GetValue() < 0)
        BeBorn();
}

// m_counter is how far it has come in, from 0 to 256.
CQuestResultEffect::CQuestResultEffect(int priority)
{
    m_nPriority = priority;
    m_anime = LoadSpriteWithPictures("Result.spm");
    m_counter.SetRange(kIntroFrames, 0, 256);
    CPopupEffectManager::GetInstance().ShowExperienceTimed(priority);
    for (Particle& particle : m_particles)
    {
        particle.BeBorn();
        const int alpha = Rand() % 256;
        // Starts each particle partway through its rise, so that they don't all brighten together.
        // The frames are cut to match: with alpha 128 and a life of 240 it takes 121. The 1 keeps
        // the length above zero when alpha is near 255.
        particle.alpha.SetRange((256 - alpha) * particle.life / 256 + 1, alpha, kBrightest);
    }
}

void CQuestResultEffect::Update()
{
    ++m_nFrame;
    for (Particle& particle : m_particles)
        particle.Step();
    m_counter.Increment();
    StepPhase();
}

// The plates go with it, also from a save of a player who leaves the game here.
void CQuestResultEffect::Release()
{
    // From Closing on, CloseAll has already dealt with the plates. The comparison relies on the
    // order of the phases in the enum.
    if (!IsReleased() && m_phase < Phase::Closing)
        CPopupEffectManager::GetInstance().HideExperience();
    CObject::Release();
}

void CQuestResultEffect::StepPhase()
{
    CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
    // Takes one branch a frame, so the press that skips the waiting cannot also confirm and close
    // in the same frame. A rare item on show blocks the skip.
    if (m_phase < Phase::WaitForPlayer && IsDismissInput() && !popups.HasGetItemRare())
    {
        // BeginClosing counts down from 256, so the way in has to be complete before the player
        // may confirm; otherwise the picture would jump.
        m_counter.Finish();
        popups.FinishAll();
        m_phase = Phase::WaitForPlayer;
    }
    else if (m_phase == Phase::Intro && m_counter.IsAtEnd())
        m_phase = Phase::WaitForPopups;
    else if (m_phase == Phase::WaitForPopups && popups.IsExperienceIdle())
        m_phase = Phase::WaitForPlayer;
    else if (m_phase == Phase::WaitForPlayer && popup::IsDecided())
        BeginClosing();
    else if (m_phase == Phase::Closing && m_counter.IsAtEnd())
        m_phase = Phase::Done;
}

void CQuestResultEffect::BeginClosing()
{
    m_counter.SetRange(kClosingFrames, 256, 0);
    CPopupEffectManager::GetInstance().CloseAll();
    if (m_opGaugeManager)
        m_opGaugeManager->CloseMainGauge(true);
    m_phase = Phase::Closing;
}

// Over the whole screen; `origin` is where one of them lies.
void CQuestResultEffect::DrawTiles(CSurface& target, int pattern, Point pitch, Point origin)
{
    const int alpha = m_counter.GetValue() * kGridAlpha / 256;
    // The remainder keeps the sign of `at`, so both cases are brought to a start at or before the
    // screen's edge. With a step of 52, 60 gives -44 and -60 gives -8, and no gap opens as the
    // grid moves.
    const auto first = [](int at, int step) { return at % step > 0 ? at % step - step : at % step; };
    for (int y = first(origin.y, pitch.y); y < kScreen.y; y += pitch.y)
        for (int x = first(origin.x, pitch.x); x < kScreen.x; x += pitch.x)
            m_anime->Draw(target, pattern, x, y, DrawMode::Alpha, alpha);
}

void CQuestResultEffect::Draw(CSurface& target, int x, int y)
{
    const int shown = m_counter.GetValue();
    target.FillAll(0, DrawMode::Alpha, shown / 2);
    DrawTiles(target, kLinesPattern, kLinesPitch, {x, y});
    // The coarse grid moves one pixel a frame and the fine one two, both down and to the right.
    DrawTiles(target, kCoarseGridPattern, kCoarsePitch, {x + m_nFrame, y + m_nFrame});
    DrawTiles(target, kFineGridPattern, kFinePitch, {x + 2 * m_nFrame, y + 2 * m_nFrame});
    for (int i = 0; i < std::ssize(m_particles); ++i)
    {
        const Particle& particle = m_particles[i];
        // The product of both fades, so the particles vanish with the rest whatever their own age.
        m_anime->DrawRotated(target, kFirstParticlePattern + i % kParticlePatterns, x + particle.place.x,
                             y + particle.place.y, particle.scale, particle.scale, {particle.angle}, DrawMode::Alpha,
                             shown * particle.alpha.GetValue() / 256);
    }
    m_anime->Draw(target, kHeadingPattern, x, y, DrawMode::Alpha, shown);
    // With 128 shown, the first panel is halfway, at 1045; while closing it goes back the same
    // way.
    const auto slide = [=](int outside, int inside) { return outside + (inside - outside) * shown / 256; };
    m_anime->Draw(target, kFirstPanelPattern, x + slide(1280, 810), y);
    m_anime->Draw(target, kSecondPanelPattern, x + slide(1510, 1040), y);
    if (m_phase == Phase::WaitForPlayer)
        m_anime->Draw(target, kPromptPattern, x + kPromptPlace.x, y + kPromptPlace.y);
}
