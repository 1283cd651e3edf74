/*
 * Keeps a column of heroine windows, whose order in m_windows is their order on the screen, beside
 * a picture that changes with a wipe. A new heroine comes in through SetCharNo, which restacks the
 * windows, loads her picture and starts the wipe; changed values come in through Restack or a
 * notice from a child. Restacking starts a slide, and while that runs Update moves the windows
 * instead of reading the scroll keys. After Close the menu just waits for its windows to vanish.
 */
#include "menu/camp/StatusMenu.h"

#include "base/Format.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "menu/camp/LevelUpButton.h"
#include "menu/common/StatusWindows.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/Units.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>
#include <ranges>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kColumnX = 600;
constexpr int kTop = 35;
constexpr int kGap = 5;
constexpr int kFirstSliding = 3; // below name, values and skills
constexpr int kSlideFrames = 8;
constexpr int kScrollStep = 30;

constexpr int kStandX = 80;
constexpr int kStandBottom = 720;
constexpr int kWipeFrames = 15;

void MakeScrollBar(int position, int total)
{
    CreateScrollBar(position, g_nBaseScreenHeight - kTop, total);
}

} // namespace

template <class Window, class... Arguments>
void CStatusMenu::AddWindow(Arguments... arguments)
{
    // GetBottom reads the last window, so the first one has to take its place from kTop.
    const int y = m_windows.empty() ? kTop : GetBottom() + kGap;
    m_windows.emplace_back(MakeChild<Window>(*this, arguments..., m_nCharNo, kColumnX, y));
}

CStatusMenu::CStatusMenu() : m_nCharNo(g_battleStatus.leader), m_wipe(kWipeFrames)
{
    m_nPriority = DrawPriority::Window;
    // The values are brought up to date before the windows that show them are made.
    g_battleStatus.RecalcAllHeroines();

    const bool isAlone = g_gameMode == GameMode::Diravi;
    AddWindow<CCharInfoWindow>();
    AddWindow<CStatusWindow>();
    AddWindow<CSkillStatusWindow>();
    if (!isAlone)
        AddWindow<CTrustStatusWindow>(1);
    // In Diravi mode this is the fourth and last window. StartSlide reads the one at index
    // kFirstSliding, so every mode needs at least four.
    AddWindow<CEquipStatusWindow>();
    if (!isAlone)
    {
        AddWindow<CHeroineStatusWindow>();
        AddWindow<CCharDetailWindow>();
    }
    if (g_gameMode != GameMode::Checker)
        m_levelUp.Set(MakeChild<CLevelUpButton>(*this, this));
    MakeScrollBar(0, GetBottom());
    LoadStand();
}

int CStatusMenu::GetBottom() const
{
    return m_windows.back()->GetRestY() + m_windows.back()->m_nHeight;
}

void CStatusMenu::LoadStand()
{
    // The move leaves m_surface null. In Diravi mode nothing is loaded after it, and Draw returns
    // at once.
    m_oldStand = std::move(m_surface);
    if (g_gameMode != GameMode::Diravi)
        m_surface = LoadSurfaceByName(Format("StatusMenuStand%02d.png", m_nCharNo), SurfaceType::Texture);
}

void CStatusMenu::SetCharNo(int heroine)
{
    if (heroine == m_nCharNo || m_bClosing)
        return;
    // The direction has to be settled while m_nCharNo still names the former heroine. The calls
    // below need the new number.
    m_bWipesRight = HeroineOrderB(heroine) < HeroineOrderB(m_nCharNo);
    m_nCharNo = heroine;
    Restack();
    LoadStand();
    m_wipe.Start(CounterMode::Accelerate, kWipeFrames, 0, kWipeFrames);
}

int CStatusMenu::OnNotify(int, CObject*)
{
    Restack();
    return 0;
}

void CStatusMenu::Restack()
{
    if (m_bClosing)
        return;
    for (const auto& window : m_windows)
        window->SetCharNo(m_nCharNo);
    // This follows the loop because the slide's goal depends on the height of the skills window,
    // which the new heroine may have changed.
    StartSlide();
}

void CStatusMenu::StartSlide()
{
    const int frames = std::max(ScaleEffectDuration(kSlideFrames), 1);
    const CHeroineWindow& skills = *m_windows[kFirstSliding - 1];
    // The number of steps is the sum of speeds that rise from 1 and fall back to 1, one speed a
    // frame. For 8 frames it is 5 * 4 = 20, or 1 + 2 + 3 + 4 + 4 + 3 + 2 + 1; for 7 it is 4 * 4 =
    // 16, or 1 + 2 + 3 + 4 + 3 + 2 + 1.
    m_slide = {.steps = (frames / 2 + 1) * ((frames + 1) / 2),
               .from = m_windows[kFirstSliding]->GetRestY(),
               .to = skills.GetRestY() + skills.m_nHeight + kGap};
}

int CStatusMenu::Slide::Advance()
{
    step += speed;
    // The speed grows before the halfway point, holds exactly on it and falls beyond it. With 20
    // steps, step runs through 1, 3, 6, 10, 14, 17, 19 and 20, so the last call returns exactly
    // the goal.
    speed += 2 * step < steps ? 1 : 2 * step > steps ? -1 : 0;
    return from + (to - from) * step / steps;
}

void CStatusMenu::SeqRestack()
{
    int y = m_slide.Advance();
    // Just the first sliding window follows the curve. The others are stacked below it by their
    // present heights, so the gaps stay even all the way.
    for (const auto& window : m_windows | std::views::drop(kFirstSliding))
    {
        window->SetY(y);
        window->FollowScroll();
        y += window->m_nHeight + kGap;
    }
    // The bar is left alone until the slide has ended, and replaced then if the column's length
    // has changed.
    if (m_slide.IsRunning() || (g_scrollBar && g_scrollBar->GetTotal() == GetBottom()))
        return;
    // The position is saved before the old bar is released, so the new one starts where the player
    // had scrolled to.
    const int position = g_scrollBar ? g_scrollBar->GetPosition() : 0;
    if (g_scrollBar)
        g_scrollBar->Release();
    MakeScrollBar(position, GetBottom());
}

void CStatusMenu::SeqScroll()
{
    // The difference is 1, 0 or -1, so both keys together cancel out.
    const int rows = g_inputState.IsTriggered(InputBit::Down) - g_inputState.IsTriggered(InputBit::Up);
    if (g_scrollBar && g_nControllerState == ControllerState::Menu)
        g_scrollBar->SetPosition(g_scrollBar->GetPosition() + rows * kScrollStep);
}

// Above the top of the column up leads on to the level-up button, and down leads back to the heroine. It takes a new
// press: whoever scrolls up with the key held does not come there unawares. True when the key has done its work.
bool CStatusMenu::LeadFocus()
{
    const bool isNewUp = g_inputState.IsTriggered(InputBit::Up) && !m_bUpHeld;
    // This yields the focus of the previous frame. Both memories are renewed before the early
    // return below, so they stay current while something else has the input.
    const bool hadFocus = std::exchange(m_bHadFocus, static_cast<bool>(g_focus));
    m_bUpHeld = g_inputState.IsHeld(InputBit::Up);
    if (!m_levelUp || !hadFocus || g_nControllerState != ControllerState::Menu)
        return false;
    if (isNewUp && (!g_scrollBar || g_scrollBar->GetPosition() == 0))
        m_levelUp->Choose();
    else if (g_inputState.IsTriggered(InputBit::Down) && m_levelUp->IsFocused() && g_characterBar)
        g_characterBar->SelectChar(m_nCharNo);
    else
        return false;
    return true;
}

void CStatusMenu::Update()
{
    m_wipe.Increment();
    if (m_bClosing)
    {
        // The first window stands for the whole column, since Close has closed the children
        // together.
        if (!m_windows.front())
            Release();
        return;
    }
    const bool isLed = LeadFocus();
    if (m_slide.IsRunning())
        SeqRestack();
    else if (!isLed)
        SeqScroll();
}

// Both pictures move sideways through a column as wide as the new one.
void CStatusMenu::Draw(CSurface& target, int x, int y)
{
    if (!m_surface)
        return;
    const int width = m_surface->GetWidth();
    const auto draw = [&](CSurface& stand, int shift) {
        // A negative shift cuts off the picture's left part, a positive one its right part. With a
        // width of 300, a wipe to the right and 5 of 15 frames done, the new picture has shift
        // -200 and shows its last 100 columns at 0 to 100; the old one has shift 100 and fills 100
        // to 300.
        const RectF part(std::max(-shift, 0), 0, width - std::max(shift, 0), stand.GetHeight());
        if (!part.IsEmpty())
            stand.Draw(target, float(x + kStandX + std::max(shift, 0)), float(y + kStandBottom - stand.GetHeight()),
                       part);
    };
    const int done = m_wipe.GetValue();
    const int direction = m_bWipesRight ? 1 : -1;
    draw(*m_surface, -direction * width * (kWipeFrames - done) / kWipeFrames);
    if (m_oldStand)
        draw(*m_oldStand, direction * width * done / kWipeFrames);
}

// The scroll bar is the menu manager's to close: by now it may be the next menu's.
void CStatusMenu::Close()
{
    m_bClosing = true;
    CloseChildren(*this);
}
