/*
 * Moves the two full-screen chapter cards through background, entrance, hold and fades.
 * CPhaseEffect::Update calls Step, where CChapterCard switches on m_phase and lets the derived
 * card's StepEntrance tell when number, title and bands stand. The steps change counters, motes
 * and phases, and Draw only reads these to place and blend the patterns. The two cards differ in
 * the Course they pass up and in how they come in.
 */
#include "reward/effect/ChapterCards.h"

#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/LoadSprite.h"

namespace
{

constexpr int kBackgroundFrames = 30;
constexpr int kTitleFrames = 60;

namespace start
{

constexpr int kBackgroundPattern = 0;
constexpr int kBandPattern = 1;
constexpr int kFirstNumberPattern = 2;
constexpr int kFirstTitlePattern = 15;
constexpr int kFirstParticlePattern = 33;
constexpr int kParticlePatterns = 12;

constexpr int kBackgroundY = -300;
constexpr int kBandY = 310;
constexpr Point kNumberPlace{245, 413};
constexpr Point kTitlePlace{812, 405};

// The two shadows stand this far to either side of the title: 1600 pixels at the start, none at 0,
// and 2880 at the end, when they have crossed and gone on.
constexpr int kSweepFrom = -1600;
constexpr int kSweepTo = 2880;
constexpr int kHoldFrames = 240;
constexpr int kParticleFadeFrames = 128;

} // namespace start

namespace end
{

constexpr int kBackgroundPattern = 0;
constexpr int kMarginPattern = 1;
constexpr int kFirstBandPattern = 2;
constexpr int kSecondBandPattern = 3;
constexpr int kFirstNumberPattern = 4;
constexpr int kFirstTitlePattern = 17;

constexpr int kMarginX = 1152;
constexpr int kTitleRight = 1230;
constexpr int kNumberY = 552;
constexpr int kTitleY = 604;
constexpr int kFirstBandY = 606;
constexpr int kSecondBandY = 618;

constexpr int kBandFrames = 30;
constexpr int kSecondBandFrom = -240;
constexpr int kSecondBandTo = 1116;
constexpr int kHoldFrames = 300;
constexpr int kFadeTitleFrames = 30;

} // namespace end

// One step; true at the end.
bool Run(CCounter& counter)
{
    counter.Increment();
    return counter.IsAtEnd();
}

int DrawStepsToParticle()
{
    return Rand() % 24 + 8;
}

// From `least` on, one of `count` values, to either side.
int DrawSigned(int least, int count)
{
    // With least 109 and count 27 this is 109 to 135, and the second draw picks the sign.
    const int size = Rand() % count + least;
    return Rand() % 2 ? size : -size;
}

} // namespace

CChapterCard::CChapterCard(int chapter, const char* sprite, const Course& course)
    : CPhaseEffect(true), m_nIndex(chapter - 1), m_course(course)
{
    m_anime = LoadSpriteWithPictures(sprite);
    m_backgroundAlpha.SetRange(kBackgroundFrames, 0, 256);
}

void CChapterCard::Close()
{
    // The start card ignores a click while it fades out. The end card ignores it while its title
    // fades, but in FadeOut lets it cut the fade short.
    if (m_phase == m_course.deafPhase)
        return;
    // Everything goes dark at once: the motes are blended with the background's alpha too, and the
    // sweeping shadows are not drawn in FadeOut. That phase is then left only to release the card.
    for (CCounter* alpha : {&m_backgroundAlpha, &m_bandAlpha, &m_titleAlpha})
        alpha->SetValue(0);
    m_phase = Phase::FadeOut;
    LetScriptGoOn();
}

void CChapterCard::Step()
{
    switch (m_phase)
    {
    case Phase::BackgroundIn:
        if (Run(m_backgroundAlpha))
            m_phase = Phase::Entrance;
        break;
    case Phase::Entrance:
        if (!StepEntrance())
            break;
        m_nHoldSteps = m_course.holdSteps;
        m_phase = Phase::Hold;
        break;
    case Phase::Hold:
        // Counts steps, not frames: 240 steps last 60 frames when the player skips and Update
        // makes four steps a frame.
        if (--m_nHoldSteps > 0)
            break;
        m_titleAlpha.SetRange(m_course.titleFadeFrames, 256, 0);
        // The band takes the same course as the title, so the end of m_bandAlpha below stands for
        // both.
        m_bandAlpha = m_titleAlpha;
        m_phase = Phase::FadeTitle;
        break;
    case Phase::FadeTitle:
        m_titleAlpha.Increment();
        if (!Run(m_bandAlpha))
            break;
        m_backgroundAlpha.SetRange(kBackgroundFrames, 256, 0);
        m_phase = Phase::FadeOut;
        break;
    case Phase::FadeOut:
        if (Run(m_backgroundAlpha))
            Release();
        break;
    }
}

CChapterStartEffect::CChapterStartEffect(int chapter)
    : CChapterCard(chapter, "章タイトル.spm", {start::kHoldFrames, kTitleFrames, Phase::FadeOut}),
      m_nStepsToParticle(DrawStepsToParticle())
{
    m_bandAlpha.SetRange(kTitleFrames, 0, 256);
    // The sweep is set up here but stands still at -1600 until the band has faded in.
    m_sweep.Start(CounterMode::Accelerate, kTitleFrames, start::kSweepFrom, start::kSweepTo);
}

void CChapterStartEffect::Step()
{
    StepParticles();
    // Asked before the base class steps, so the step that turns Entrance into Hold moves the sweep
    // once, in StepEntrance, and not twice. In Hold the shadows run on out to the sides.
    if (m_phase == Phase::Hold)
        m_sweep.Increment();
    CChapterCard::Step();
}

// The band first, then number and title, which are there when their two shadows meet.
bool CChapterStartEffect::StepEntrance()
{
    if (!m_bandAlpha.IsAtEnd())
    {
        m_bandAlpha.Increment();
        return false;
    }
    m_sweep.Increment();
    if (m_sweep.GetValue() < 0)
        return false;
    m_titleAlpha.SetValue(256);
    return true;
}

// Each comes and goes once; those that are there at the end stay for the fade.
void CChapterStartEffect::StepParticles()
{
    for (Particle& particle : m_particles)
    {
        particle.place.x += particle.drift;
        particle.rotation.roll += particle.spin;
        // A mote that has reached full alpha turns round: 0 to 256 becomes 256 to 0 over the next
        // 128 steps.
        if (particle.alpha.IsAtEnd())
            particle.alpha.SetRange(start::kParticleFadeFrames, particle.alpha.GetTo(), particle.alpha.GetFrom());
        particle.alpha.Increment();
    }
    --m_nStepsToParticle;
    // Relies on the order of Phase, in which FadeTitle and FadeOut come last.
    if (m_phase >= Phase::FadeTitle)
        return;
    // A new mote starts at 0 but is added after this line, and the next step lifts its alpha
    // before it gets here again, so only those that have faded out go.
    std::erase_if(m_particles, [](const Particle& particle) { return particle.alpha.GetValue() == 0; });
    if (m_nStepsToParticle < 0 && m_phase != Phase::BackgroundIn)
        AddParticle();
}

void CChapterStartEffect::AddParticle()
{
    // The drift is -1 or -2, so motes move only to the left. They start at x 64 to 1343 and y 0 to
    // 719.
    Particle particle{.pattern = start::kFirstParticlePattern + Rand() % start::kParticlePatterns,
                      .drift = -1 - Rand() % 2,
                      .spin = DrawSigned(109, 27),
                      .place = {Rand() % 1280 + 64, Rand() % 720},
                      .rotation = {Rand() % 0x10000, DrawSigned(819, 7373), DrawSigned(819, 7373)},
                      .scale = Rand() % 256 + 128,
                      .alpha = {}};
    particle.alpha.SetRange(start::kParticleFadeFrames, 0, 256);
    m_particles.push_back(particle);
    m_nStepsToParticle = DrawStepsToParticle();
}

void CChapterStartEffect::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_backgroundAlpha.GetValue();
    m_anime->Draw(target, start::kBackgroundPattern, x, y + start::kBackgroundY, DrawMode::Alpha, alpha);
    // A mote at 128 over a background at 128 is drawn with 64, so the motes come and go with the
    // background.
    for (const Particle& particle : m_particles)
        m_anime->DrawRotated(target, particle.pattern, x + particle.place.x, y + particle.place.y, particle.scale,
                             particle.scale, particle.rotation, DrawMode::Alpha,
                             particle.alpha.GetValue() * alpha / 256);
    m_anime->Draw(target, start::kBandPattern, x, y + start::kBandY, DrawMode::Alpha, m_bandAlpha.GetValue());
    if (m_phase == Phase::Hold || (m_phase == Phase::Entrance && m_bandAlpha.IsAtEnd()))
    {
        DrawTitle(target, x - m_sweep.GetValue(), y, 128);
        DrawTitle(target, x + m_sweep.GetValue(), y, 128);
    }
    DrawTitle(target, x, y, m_titleAlpha.GetValue());
}

void CChapterStartEffect::DrawTitle(CSurface& target, int x, int y, int alpha)
{
    m_anime->Draw(target, start::kFirstNumberPattern + m_nIndex, x + start::kNumberPlace.x, y + start::kNumberPlace.y,
                  DrawMode::Alpha, alpha);
    m_anime->Draw(target, start::kFirstTitlePattern + m_nIndex, x + start::kTitlePlace.x, y + start::kTitlePlace.y,
                  DrawMode::Alpha, alpha);
}

CChapterEndEffect::CChapterEndEffect(int chapter)
    : CChapterCard(chapter, "章エンド.spm", {end::kHoldFrames, end::kFadeTitleFrames, Phase::FadeTitle})
{
    m_titleAlpha.SetRange(kTitleFrames, 0, 256);
    // The bands are opaque from the start, since they come in by moving and not by fading.
    m_bandAlpha.SetValue(256);
}

bool CChapterEndEffect::StepEntrance()
{
    // Title, first band and second band come one after another, in 60, 30 and 30 steps, and only
    // the end of the last completes the entrance.
    switch (m_entrance)
    {
    case Entrance::Title:
        if (!Run(m_titleAlpha))
            break;
        m_firstBandX.StartTo(CounterMode::Accelerate, end::kBandFrames, 0);
        m_entrance = Entrance::FirstBand;
        break;
    case Entrance::FirstBand:
        if (!Run(m_firstBandX))
            break;
        m_secondBandX.Start(CounterMode::Accelerate, end::kBandFrames, end::kSecondBandFrom, end::kSecondBandTo);
        m_entrance = Entrance::SecondBand;
        break;
    case Entrance::SecondBand:
        return Run(m_secondBandX);
    }
    return false;
}

void CChapterEndEffect::Draw(CSurface& target, int x, int y)
{
    const auto draw = [&](int pattern, int left, int top, const CCounter& alpha) {
        m_anime->Draw(target, pattern, x + left, y + top, DrawMode::Alpha, alpha.GetValue());
    };
    const int title = end::kFirstTitlePattern + m_nIndex;
    // A title 400 pixels wide gives 1230 - 200 = 1030. The number shares this x, so it follows the
    // title's width.
    const int middle = end::kTitleRight - m_anime->Pattern(title).m_nWidth / 2;
    draw(end::kBackgroundPattern, 0, 0, m_backgroundAlpha);
    draw(end::kMarginPattern, end::kMarginX, 0, m_backgroundAlpha);
    draw(end::kFirstNumberPattern + m_nIndex, middle, end::kNumberY, m_titleAlpha);
    draw(title, middle, end::kTitleY, m_titleAlpha);
    draw(end::kFirstBandPattern, m_firstBandX.GetValue(), end::kFirstBandY, m_bandAlpha);
    draw(end::kSecondBandPattern, m_secondBandX.GetValue(), end::kSecondBandY, m_bandAlpha);
}
