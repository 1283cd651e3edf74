/*
 * Slides a paper with the found items in from the right edge, shows the lines once it rests, and
 * slides it out again on Close. Update moves the steps on, and the window releases itself at the
 * end.
 */
#include "reward/result/ResultGetItemWindow.h"

#include "state/SystemData.h"
#include "ui/LoadSprite.h"

namespace
{

constexpr int kSlideFrames = 30;
constexpr int kMostItems = 15;

} // namespace

CBattleResultGetItemWindow::CBattleResultGetItemWindow(int y)
{
    m_nPriority = DrawPriority::Popups;
    m_anime = LoadSpriteWithPictures("Result.spm");
    m_nX = g_nBaseScreenWidth;
    m_nY = y;
    m_slide.Start(CounterMode::Decelerate, kSlideFrames, m_nX, m_nX - GetItemPaperWidth(*m_anime));
    m_paperSound.Play();
}

void CBattleResultGetItemWindow::AddLine(const FoundItem& item)
{
    // The 16th line is "etc."; with 16 lines neither branch applies, so later items change
    // nothing.
    if (GetLineCount() == kMostItems)
        m_lines.emplace_back("etc.", item.detail);
    else if (GetLineCount() < kMostItems && !item.GetName().empty())
        m_lines.emplace_back(item);
}

void CBattleResultGetItemWindow::Close()
{
    // A second Close would otherwise jump to the end of the slide and start it over.
    if (m_step == Step::SlideOut)
        return;
    // Closed while still sliding in, the paper leaves from its resting place.
    m_nX = m_slide.GetTo();
    m_slide.Start(CounterMode::Accelerate, kSlideFrames, m_nX, g_nBaseScreenWidth);
    m_paperSound.Play();
    m_step = Step::SlideOut;
}

void CBattleResultGetItemWindow::Update()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    if (!m_slide.IsAtEnd())
        return;
    // The sound belongs to this window, so the window waits off screen until it has ended.
    if (m_step == Step::SlideIn)
        m_step = Step::Shown;
    else if (m_step == Step::SlideOut && !m_paperSound.IsPlaying())
        Release();
}

void CBattleResultGetItemWindow::Draw(CSurface& target, int x, int y)
{
    DrawItemPaper(*m_anime, target, m_nX + x, m_nY + y, GetLineCount());
    for (int i = 0; IsShown() && i < GetLineCount(); ++i)
        m_lines[i].Draw(target, m_nX + x, m_nY + y, i);
}
