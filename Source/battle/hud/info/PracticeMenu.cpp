/*
 * Slides a column of picture lines in and out at the right of the screen. Update advances the
 * offset of each line and runs the steps: lines that have arrived stay, Stay counts down to Hide,
 * and mouse activity brings hidden lines back through Show unless a menu is about.
 */
#include "battle/hud/info/PracticeMenu.h"

#include "battle/hud/HudKit.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"

#include <utility>

namespace
{

constexpr int kOutside = 400;
constexpr int kIdleFrames = 120;
constexpr int kLineHeight = 25;

bool IsMenuAbout()
{
    return g_bMenuOpen || g_nControllerState == ControllerState::MenuOpening ||
           g_nControllerState == ControllerState::Menu || g_nControllerState == ControllerState::MenuClosed;
}

} // namespace

CPracticeMenu::CPracticeMenu()
{
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::Gauges;
    m_anime = LoadSpriteWithPictures("PracticeMenu.spm");
    SetPos(g_nBaseScreenWidth - 60, 160);
}

// Each line takes a little longer than the one above it.
void CPracticeMenu::SlideTo(int offset)
{
    for (int line = 0; line < std::ssize(m_offsets); ++line)
        m_offsets[line].StartTo(CounterMode::Decelerate, hud::kSlideFrames + 4 * line, offset);
}

void CPracticeMenu::Show()
{
    // A call while the lines are already returning must not start the slide afresh.
    if (std::exchange(m_step, Step::Returning) != Step::Returning)
        SlideTo(0);
}

void CPracticeMenu::Hide()
{
    if (std::exchange(m_step, Step::Hidden) != Step::Hidden)
        SlideTo(kOutside);
}

void CPracticeMenu::Close()
{
    SlideTo(kOutside);
}

void CPracticeMenu::Stay()
{
    if (g_inputState.mouseActive)
        m_nIdleFrames = kIdleFrames;
    // Comes after the mouse test so that a trigger wins: the count drops to -1 below and the lines
    // hide at once. Left alone, a count of 120 hides them at the 121st update.
    if (g_inputState.trigger[0] != 0)
        m_nIdleFrames = 0;
    if (--m_nIdleFrames < 0)
        Hide();
}

void CPracticeMenu::Update()
{
    // Runs while hidden too, or the lines would stop on their way out.
    for (CCounter& offset : m_offsets)
        offset.Increment();

    if (m_step == Step::Hidden)
    {
        if (g_inputState.mouseActive && !IsMenuAbout())
            Show();
    }
    else if (m_step == Step::Staying)
    {
        Stay();
    }
    else if (m_step == Step::Arriving && g_inputState.anyTrigger)
    {
        Hide();
    }
    else if (m_offsets.back().IsAtEnd())
    {
        // SlideTo gives the last line the longest slide, so its end is the end for the others too.
        m_step = Step::Staying;
        m_nIdleFrames = kIdleFrames;
    }
}

void CPracticeMenu::Draw(CSurface& target, int x, int y)
{
    for (int line = 0; line < std::ssize(m_offsets); ++line)
        m_anime->Draw(target, m_anime->GetPatternIndex(line, 0), m_nX + x + m_offsets[line].GetValue(),
                      m_nY + y + kLineHeight * line);
}
