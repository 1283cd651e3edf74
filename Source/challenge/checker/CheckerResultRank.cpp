/*
 * Shows one row of the result screen: a label, a value, a gauge that fills and the grade letter
 * that follows it. Update drives a state from Waiting through Building and Filling to Done, and
 * Close, called from outside, leads through Closing to the release. In Filling the gauge length
 * m_length leads: the grade shown comes from it, not from the score directly. The parts are child
 * objects that move and fade by themselves, while Draw paints only the gauge.
 */
#include "challenge/checker/CheckerResultRank.h"

#include "adv/scene/action/ActionObject.h"
#include "base/Format.h"
#include "challenge/checker/CheckerResult.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/EaseWord.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <iterator>
#include <memory>

namespace
{

constexpr int kFramesPerTurn = 32;
constexpr int kSlideFrames = 16;
constexpr int kBuildFrames = 15;
constexpr int kCloseFrames = 8;

constexpr int kDigitY = 84;
constexpr int kLastDigitX = 640;
constexpr int kDigitPitch = 27;
constexpr int kMaxNumber = 99'999'999;
constexpr int kTimeDigitX[] = {551, 578, 620, 647, 689, 716};
constexpr int kTimeSeparatorX[] = {601, 670};                             // their frames are 0 and 1
constexpr int kUnits[CheckerCategory::Count] = {-1, 2, 3, 5, 4, 3, 4, 7}; // frames

constexpr Point kGaugePlace{811, 44};
constexpr Point kGradePlace{1050, 68};
constexpr int kEmptyLength = 4;
constexpr int kGradeLength = 34;
constexpr int kFramesPerGrade = 32;
constexpr int kSegments = 5;
constexpr int kBestGrade = kBestCheckerRank / kRanksPerGrade;

// It grows and fades.
void SendOut(CActionObject* copy, std::uint32_t mode, int zoom)
{
    if (!copy)
        return;
    copy->Fade(0, 0, mode, 256);
    copy->Fade(24, 0, mode, 0);
    copy->Zoom(24, kEaseOut, zoom, zoom);
    copy->Delete();
}

} // namespace

// The ordinary rows are made together, and category * 32 frames of waiting let them start in turn;
// the total is made later and waits for nothing.
CCheckerResultRank::CCheckerResultRank(CCheckerResult& owner, int category, CHECKERENTRY::Score score, int y)
    : m_owner(&owner), m_nCategory(category), m_score(score),
      m_nFramesLeft(category == CheckerCategory::Total ? 0 : category * kFramesPerTurn)
{
    m_nPriority = DrawPriority::UiObjects;
    m_nY = y;
    m_anime = owner.m_anime;
    m_counter.SetValue(256);
}

// Counts 60 frames to a second: 7530 frames are 2 minutes, 5 seconds and 30 frames, which gives
// 020550. Negative input counts as 0, so that ShowTime gets its six digits.
std::string CCheckerResultRank::GetTimeDigits(int frames)
{
    frames = std::max(frames, 0);
    return Format("%02d%02d%02d", frames / 3600 % 60, frames / 60 % 60, frames % 60 * 100 / 60);
}

// The base lies under the gauge, everything else over it.
CActionObject* CCheckerResultRank::AddPart(int anime, int frame, Point at)
{
    const int priority = m_nPriority + (anime == CheckerResultPart::Base ? -1 : 1);
    return MakeChild<CActionObject>(*this, nullptr, priority, SpriteAnime(m_anime, anime, frame), at.x, m_nY + at.y,
                                    ActionAttribute::Ui);
}

void CCheckerResultRank::Update()
{
    // A key reaches only rows that are building or filling; a waiting row keeps its turn.
    if ((m_state == State::Building || m_state == State::Filling) && CCheckerResult::IsAdvanceInput())
        Hurry();
    else if (m_state == State::Waiting && --m_nFramesLeft < 0)
        Build();
    else if (m_state == State::Building && --m_nFramesLeft <= 0)
        StartFilling();
    else if (m_state == State::Filling)
        Fill();
    else if (m_state == State::Closing)
    {
        m_counter.Increment();
        if (m_counter.IsAtEnd())
            Release();
    }
}

void CCheckerResultRank::Build()
{
    constexpr int kSlide = 120;
    const auto slideIn = [&](int anime, int frame, Point at) {
        if (CActionObject* part = AddPart(anime, frame, {at.x - kSlide, at.y}))
        {
            part->Fade(0, 0, DrawMode::Alpha, 0);
            part->Fade(kSlideFrames, 0, DrawMode::Alpha, 256);
            part->MoveX(kSlideFrames, kEaseOut, at.x);
        }
    };
    slideIn(CheckerResultPart::Base, 1, {0, 32});
    slideIn(CheckerResultPart::Label, m_nCategory, {450, 54});
    // Frame 0 is not kept in m_letter, so it stays beneath when ShowGrade replaces the letters.
    slideIn(CheckerResultPart::Grade, 0, kGradePlace);
    m_nFramesLeft = kBuildFrames;
    m_state = State::Building;
}

void CCheckerResultRank::ShowTime()
{
    const std::string digits = GetTimeDigits(m_score.value);
    for (int i = 0; i < std::ssize(kTimeDigitX); ++i)
        AddPart(CheckerResultPart::Digits, digits[i] - '0', {kTimeDigitX[i], kDigitY});
    for (int i = 0; i < std::ssize(kTimeSeparatorX); ++i)
        AddPart(CheckerResultPart::Signs, i, {kTimeSeparatorX[i], kDigitY});
}

void CCheckerResultRank::ShowNumber()
{
    // At most eight digits. The loop runs before it tests, so 0 still shows one; 123 puts 3 at
    // 640, 2 at 613 and 1 at 586.
    int rest = std::clamp(m_score.value, 0, kMaxNumber);
    int x = kLastDigitX;
    do
    {
        AddPart(CheckerResultPart::Digits, rest % 10, {x, kDigitY});
        x -= kDigitPitch;
    } while ((rest /= 10) > 0);
    AddPart(CheckerResultPart::Signs, kUnits[m_nCategory], {658, 142});
}

void CCheckerResultRank::StartFilling()
{
    m_nCategory == CheckerCategory::Time ? ShowTime() : ShowNumber();
    // Frames and length grow alike with the rank. A rank worth two whole grades takes 64 frames,
    // from 4 to 72; rank 0 stays at 4 and gets no letter.
    m_length.Start(CounterMode::Linear, m_score.rank * kFramesPerGrade / kRanksPerGrade, kEmptyLength,
                   kEmptyLength + m_score.rank * kGradeLength / kRanksPerGrade);
    m_state = State::Filling;
}

void CCheckerResultRank::Fill()
{
    const int before = m_length.GetValue();
    m_length.Increment();
    // Length 37 is still grade 0, and 38 is grade 1. A jump over several grades shows the last one
    // only, with one sound.
    if (const int grade = (m_length.GetValue() - kEmptyLength) / kGradeLength; grade > m_nGrade)
        ShowGrade(grade);
    if (m_length.GetValue() != before && m_owner)
        m_owner->PlaySound(CheckerSound::Increase);
    if (m_length.IsAtEnd())
        Finish();
}

void CCheckerResultRank::ShowGrade(int grade)
{
    m_nGrade = grade;
    if (m_letter)
        m_letter->Release();
    m_letter.Set(AddPart(CheckerResultPart::Grade, grade, kGradePlace));
    if (m_letter)
    {
        m_letter->Zoom(0, 0, 448, 448);
        m_letter->Zoom(8, kEaseOut, 256, 256);
    }
    if (grade == kBestGrade)
        SendOut(AddPart(CheckerResultPart::Grade, grade, kGradePlace), DrawMode::Add, 1024);
    // Grade 1 plays sound 5 and grade 6 sound 10.
    if (m_owner)
        m_owner->PlaySound(CheckerSound::RankE + grade - 1);
}

void CCheckerResultRank::Finish()
{
    m_state = State::Done;
    if (m_owner)
        m_owner->PlaySound(CheckerSound::Open);
    // Below the first grade there is nothing to enlarge.
    if (!m_letter)
        return;
    if (m_nCategory == CheckerCategory::Total)
        m_letter->Zoom(16, kEaseOut, 400, 400);
    else
        SendOut(AddPart(CheckerResultPart::Grade, m_nGrade, kGradePlace), DrawMode::Alpha, 640);
}

void CCheckerResultRank::Hurry()
{
    // Puts up the value and starts m_length, which the finish below needs. Fill then gives the
    // last grade and goes on to Done in the same frame.
    if (m_state == State::Building)
        StartFilling();
    for (const CObjectPointer& part : GetChildren())
        if (part)
            static_cast<CActionObject&>(*part).FinishAll();
    m_length.Finish();
    Fill();
}

// Each stripe of the gauge is a pixel shorter than the one above it.
void CCheckerResultRank::Draw(CSurface& target, int x, int y)
{
    const int pattern = m_anime->GetPatternIndex(CheckerResultPart::Gauge, 0);
    const Rect bound = m_anime->Pattern(pattern).m_rcBound;
    // Stripe i reaches length - i, so length 4 draws widths 4, 3, 2 and 1 and no fifth.
    // Multiplying before dividing makes one stripe end where the next begins.
    for (int i = 0; i < kSegments && i < m_length.GetValue(); ++i)
    {
        const Rect stripe{bound.left, bound.top + bound.Height() * i / kSegments, bound.left + m_length.GetValue() - i,
                          bound.top + bound.Height() * (i + 1) / kSegments};
        m_anime->DrawClipped(target, pattern, float(x + kGaugePlace.x), float(y + m_nY + kGaugePlace.y), stripe,
                             DrawMode::Alpha, m_counter.GetValue());
    }
}

void CCheckerResultRank::Close()
{
    // A second call must not start the fade again. The gauge is no child, so m_counter fades it
    // while the parts fade over the same 8 frames.
    if (m_state == State::Closing)
        return;
    m_state = State::Closing;
    m_counter.StartTo(CounterMode::Linear, kCloseFrames, 0);
    for (const CObjectPointer& part : GetChildren())
        if (part)
            FadeAway(static_cast<CActionObject&>(*part), kCloseFrames);
}
