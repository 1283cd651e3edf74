/*
 * Two clocks run side by side: m_nFrame decides when the sound, the payment and the closing
 * happen, and the phase decides which tracks advance. Flash brings in the backdrop, Money lifts
 * the title and shows the amount, Waiting lasts until the closing frame, and Closing fades
 * everything out. Input and Close move m_nFrame forward, so the frames they jump to have to fit
 * the exact comparisons in Step. Pay can be reached by several ways, and its flag lets only the
 * first one through.
 */
#include "quest/effect/QuestSucceededEffect.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/Money.h"
#include "menu/common/AnveltizeMoney.h"
#include "menu/common/EffectBurst.h"
#include "menu/common/MenuKit.h"
#include "quest/QuestKit.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace
{

constexpr int kSoundFrame = 10;
constexpr int kSkippedToFrame = 330;
constexpr int kPayFrame = 360;
constexpr int kCloseFrame = 700;

constexpr int kFlashFrames = 30;
constexpr int kSweepFrames = 180;
constexpr int kMoneyInFrames = 60;
constexpr int kMoneyOutFrames = 30;
constexpr int kFadeOutFrames = 60;

constexpr int kRewardOfSpark = 10;
constexpr int kMostSparks = 100;

constexpr std::uint32_t kBackdropColor = 0x404040;
constexpr int kBackdropAlpha = 160;

// Six letters, and the line below them.
constexpr int kPartAnime = 2;
// Index of the line in kPartPlaces; it has to stay in step with that table.
constexpr int kLinePart = 6;
constexpr Point kPartPlaces[] = {{450, 350}, {520, 350}, {590, 350}, {660, 350}, {740, 350}, {820, 350}, {640, 400}};

constexpr int kSweepReach = 200;
constexpr int kTrailCopies = 14;
constexpr int kTrailDrop = 10;
constexpr int kTrailGrowth = 32;
constexpr int kTrailFading = 4;

} // namespace

CQuestSucceededEffect::CQuestSucceededEffect(int reward) : CPhaseEffect(false), m_nReward(reward)
{
    m_nPriority = DrawPriority::QuestEffect;
    m_anime = LoadSpriteWithPictures("QuestClear.spm");
    m_backdropGap.Start(CounterMode::Decelerate, kFlashFrames, 255, 0);
    m_sweep.Start(CounterMode::Accelerate, kSweepFrames, 0, 1700);
    m_lift.Start(CounterMode::Decelerate, kMoneyInFrames, 0, -150);
    m_moneyAlpha.SetRange(kMoneyInFrames, 0, 256);
    m_fadeOut.Start(CounterMode::Decelerate, kFadeOutFrames, 255, 0);
}

void CQuestSucceededEffect::Pay()
{
    // The flag is raised before the money is handed over, so a call made meanwhile cannot pay
    // again.
    if (std::exchange(m_bPaid, true))
        return;
    ReceiveMoney(m_nReward);
    if (m_money)
        m_money->ShowAmount(0);
}

void CQuestSucceededEffect::PayWithSparks()
{
    // One spark for every ten of the reward, within limits: 250 gives 25, 5 still gives 1, and
    // 5000 stops at 100.
    CreateEffectObjectsRandom(this, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, DrawPriority::Default,
                              std::clamp(m_nReward / kRewardOfSpark, 1, kMostSparks));
    PlaySystemSe(SystemSe::Money);
    Pay();
}

void CQuestSucceededEffect::FinishTitle()
{
    m_backdropGap.Finish();
    m_sweep.Finish();
    m_lift.Finish();
}

// The first press completes the title and the amount. One before the payment then sets the frame
// to 359, so that the next Step counts to exactly 360 and pays with sparks; 360 itself would be
// stepped over. From the payment on, a press closes.
void CQuestSucceededEffect::TakeInput()
{
    if (!IsDismissInput())
        return;
    if (m_phase == Phase::Flash || m_phase == Phase::Money)
    {
        FinishTitle();
        m_moneyAlpha.Finish();
        m_nFrame = kSkippedToFrame;
        // Creates the amount if Flash was still running, and moves on to Waiting, as both tracks
        // are finished.
        StepMoney();
    }
    else if (m_nFrame >= kPayFrame)
        Close();
    else
        m_nFrame = kPayFrame - 1;
}

void CQuestSucceededEffect::Close()
{
    if (m_phase == Phase::Closing)
        return;
    Pay();
    // Also needed for drawing: it brings the backdrop's gap to 0, so that the fade starts from the
    // full backdrop, and ends the trails, which don't follow the fade.
    FinishTitle();
    m_moneyAlpha.StartTo(CounterMode::Linear, kMoneyOutFrames, 0);
    // Puts the frame past the sound and the payment, so neither is set off while closing.
    m_nFrame = std::max(m_nFrame, kCloseFrame);
    m_phase = Phase::Closing;
    LetScriptGoOn();
}

void CQuestSucceededEffect::Release()
{
    // Covers an end that never went through Close, such as a direct release.
    Pay();
    CPhaseEffect::Release();
}

void CQuestSucceededEffect::Step()
{
    ++m_nFrame;
    m_sweep.Increment();
    // Both are tested for equality, so a jump of m_nFrame over one of these frames leaves its
    // event out.
    if (m_nFrame == kSoundFrame)
        m_sound.Play();
    else if (m_nFrame == kPayFrame)
        PayWithSparks();

    switch (m_phase)
    {
    case Phase::Flash:
        m_backdropGap.Increment();
        if (m_backdropGap.IsAtEnd())
            m_phase = Phase::Money;
        break;
    case Phase::Money:
        StepMoney();
        break;
    case Phase::Waiting:
        if (m_nFrame >= kCloseFrame)
            Close();
        break;
    case Phase::Closing:
        m_fadeOut.Increment();
        StepMoneyAlpha();
        if (m_fadeOut.IsAtEnd())
            Release();
        break;
    }
}

void CQuestSucceededEffect::StepMoney()
{
    if (!m_money)
    {
        m_money = MakeChild<CAnveltizeMoney>(*this, LoadSpriteOrEmpty("WeaponMenuParts.spm"));
        m_money->SetPos((g_nBaseScreenWidth - m_money->m_nWidth) / 2, (g_nBaseScreenHeight - m_money->m_nHeight) / 2);
        // Pay may have been called before the amount exists; then there is nothing left to add.
        m_money->ShowAmount(m_bPaid ? 0 : m_nReward);
        m_money->m_nDrawMode = DrawMode::Alpha;
    }
    m_lift.Increment();
    StepMoneyAlpha();
    m_phase = m_lift.IsAtEnd() && m_moneyAlpha.IsAtEnd() ? Phase::Waiting : Phase::Money;
}

void CQuestSucceededEffect::StepMoneyAlpha()
{
    m_moneyAlpha.Increment();
    if (m_money)
        m_money->m_nAlpha = m_moneyAlpha.GetValue();
}

void CQuestSucceededEffect::Draw(CSurface& target, int x, int y)
{
    // Rises from 0 as the gap shrinks, then falls with the fade.
    const int backdrop = m_fadeOut.GetValue() - m_backdropGap.GetValue();
    target.FillAll(kBackdropColor, DrawMode::Alpha, backdrop * kBackdropAlpha / 255);
    for (int part = 0; part < std::ssize(kPartPlaces); ++part)
        DrawPart(target, part, x, y + m_lift.GetValue());
}

// At the end the letters shrink sideways, and the line flattens.
void CQuestSucceededEffect::DrawPart(CSurface& target, int part, int x, int y)
{
    // How far the sweep is past this part. A part begins to show 200 pixels ahead of the sweep: at
    // -50 its alpha is 191, and from 0 on it is full.
    const int passed = m_sweep.GetValue() - kPartPlaces[part].x;
    if (passed <= -kSweepReach)
        return;
    x += kPartPlaces[part].x;
    y += kPartPlaces[part].y;
    const int pattern = m_anime->GetPatternIndex(kPartAnime, part);
    const int fade = m_fadeOut.GetValue();
    const int alpha = fade + std::min(0, (passed + kSweepReach) * 255 / kSweepReach - 255);
    const bool isLine = part == kLinePart;
    m_anime->DrawScaled(target, pattern, x, y, isLine ? 256 : fade, isLine ? fade : 256, DrawMode::Alpha, alpha);
    // Each copy is larger, lower and fainter than the one before: the first has alpha 56, the last
    // 4. The copies draw together as the sweep reaches the part and spread again beyond it.
    for (int copy = 0; passed < kSweepReach && copy < kTrailCopies; ++copy)
    {
        const int scale = 256 + kTrailGrowth * copy;
        m_anime->DrawScaled(target, pattern, x + passed / kTrailCopies * copy, y + kTrailDrop * copy, scale, scale,
                            DrawMode::AlphaAdd, kTrailFading * (kTrailCopies - copy));
    }
}
