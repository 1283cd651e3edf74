/*
 * A paper with found items that slides in, reveals its lines one after another and stays until
 * Close sends it out again. Update runs the step in m_pfnStep once per frame, and m_nShownLines
 * says how many of the added lines Draw may show.
 */
#include "menu/common/popup/GetItemEffect.h"

#include "state/SystemData.h"
#include "ui/LoadSprite.h"

namespace
{

constexpr int kSlideInFrames = 10;
constexpr int kSlideOutFrames = 30;
constexpr int kFramesBeforeFirstLine = 30;
constexpr int kFramesBetweenLines = 20;
constexpr int kBottomMargin = 5;

} // namespace

CGetItemEffect::CGetItemEffect(int y)
{
    m_nPriority = DrawPriority::Popups;
    m_anime = LoadSpriteWithPictures("Result.spm");
    m_nX = -GetItemPaperWidth(*m_anime);
    m_nY = y;
    m_slide.Start(CounterMode::Decelerate, kSlideInFrames, m_nX, 0);
    m_paperSound.Play();
}

void CGetItemEffect::AddLine(const FoundItem& item)
{
    m_lines.emplace_back(item);
    // The paper grows upwards: its height follows the number of lines while its lower edge stays 5
    // pixels above that of the screen.
    m_nY = g_nBaseScreenHeight - GetItemPaperHeight(*m_anime, std::ssize(m_lines)) - kBottomMargin;
}

void CGetItemEffect::Finish()
{
    if (m_pfnStep == &CGetItemEffect::SeqSlideOut)
        return;
    // The step is not changed here; a popup still sliding in finds its slide at the end and goes
    // on to SeqReveal.
    m_slide.Finish();
    m_nX = 0;
    m_nWait = 0;
    m_nShownLines = std::ssize(m_lines);
}

void CGetItemEffect::Close()
{
    if (m_pfnStep == &CGetItemEffect::SeqSlideOut)
        return;
    Finish();
    m_paperSound.Play();
    m_slide.Start(CounterMode::Accelerate, kSlideOutFrames, 0, -GetItemPaperWidth(*m_anime));
    m_pfnStep = &CGetItemEffect::SeqSlideOut;
}

void CGetItemEffect::Update()
{
    (this->*m_pfnStep)();
}

void CGetItemEffect::SeqSlideIn()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    if (!m_slide.IsAtEnd())
        return;
    m_nWait = kFramesBeforeFirstLine;
    m_pfnStep = &CGetItemEffect::SeqReveal;
}

void CGetItemEffect::SeqReveal()
{
    if (--m_nWait > 0)
        return;
    // Set even when all lines are shown, so a line added later still appears.
    m_nWait = kFramesBetweenLines;
    if (m_nShownLines == std::ssize(m_lines))
        return;
    ++m_nShownLines;
    m_treasureSound.Play();
}

void CGetItemEffect::SeqSlideOut()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    // Off the screen already, it lives on until both sounds it owns have ended.
    if (m_slide.IsAtEnd() && !m_paperSound.IsPlaying() && !m_treasureSound.IsPlaying())
        Release();
}

void CGetItemEffect::Draw(CSurface& target, int x, int y)
{
    DrawItemPaper(*m_anime, target, m_nX + x, m_nY + y, std::ssize(m_lines));
    for (int i = 0; i < m_nShownLines; ++i)
        m_lines[i].Draw(target, m_nX + x, m_nY + y, i);
}
