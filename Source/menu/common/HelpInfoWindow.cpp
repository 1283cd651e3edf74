/*
 * Shows help pages as pictures in a frame that grows open, waits for the player and shrinks away.
 * ShowHelpPage is the way in: it marks the page as seen, closes the page before it, puts the new
 * one into g_helpWindow and takes the input state. A dismissed page opens its continuation, if it
 * has one, while it closes. The last to be released, with no successor in g_helpWindow, gives the
 * input back to the menu or the game.
 */
#include "menu/common/HelpInfoWindow.h"

#include "adv/menu/SystemCommand.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "menu/common/MenuKit.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/Units.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kWindowFrames = 8;

// The first patterns of the sprite. Page n is animation n + 1.
enum FramePart
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
};

// Pages that lead on to the one behind them.
constexpr int kContinuedPages[] = {0,  5,  8,  11, 17, 18, 20, 22, 23, 36, 37, 38,
                                   39, 41, 43, 44, 46, 47, 48, 50, 52, 55, 57};
constexpr int kLastStatsPage = 19;
constexpr int kLevelUpPage = 16;

// -1 at the end of a topic.
int GetNextPage(int page)
{
    // The one step backwards: a reader who starts at 17 sees 18, 19 and then 16, which is not in
    // the list and so ends the topic.
    if (page == kLastStatsPage)
        return kLevelUpPage;
    return std::ranges::count(kContinuedPages, page) > 0 ? page + 1 : -1;
}

bool IsPage(int page)
{
    return page >= 0 && page < PartyConfig::kHelpPages;
}

void DrawFrame(CAnime& sprite, CSurface& target, int width, int height)
{
    const auto getWidth = [&](FramePart part) { return sprite.Pattern(part).m_nWidth; };
    const auto getHeight = [&](FramePart part) { return sprite.Pattern(part).m_nHeight; };
    const auto draw = [&](FramePart part, int x, int y) { sprite.DrawOpaque(target, part, float(x), float(y)); };

    // The edges are tiled between the corners. A part without a size must be skipped, or the loop
    // would never advance.
    for (const auto& [edge, y] : {std::pair{Top, 0}, {Bottom, height - getHeight(Bottom)}})
        for (int x = getWidth(TopLeft); getWidth(edge) > 0 && x < width - getWidth(TopRight); x += getWidth(edge))
            draw(edge, x, y);
    for (const auto& [edge, x] : {std::pair{Left, 0}, {Right, width - getWidth(Right)}})
        for (int y = getHeight(Top); getHeight(edge) > 0 && y < height - getHeight(Bottom); y += getHeight(edge))
            draw(edge, x, y);
    // The corners come last, because the final tile of an edge may run on into them.
    draw(TopLeft, 0, 0);
    draw(TopRight, width - getWidth(TopRight), 0);
    draw(BottomLeft, 0, height - getHeight(BottomLeft));
    draw(BottomRight, width - getWidth(BottomRight), height - getHeight(BottomRight));
}

void GiveInputBack()
{
    // Without an open menu the game manager decides who gets the input next.
    if (!g_bMenuOpen)
        return GetGameManager().SelectPlayState();
    g_nControllerState = ControllerState::Menu;
    // Keys need something focused to start from; with the mouse in use nothing is preselected.
    if (!g_inputState.mouseActive)
        GetSystemCommand().GetDefaultFocus();
}

} // namespace

CHelpInfoWindow::CHelpInfoWindow(int page, int centerX, int centerY, Use use) : m_use(use)
{
    m_nId = page;
    m_nPriority = DrawPriority::HelpPage;
    m_anime = LoadSpriteOrEmpty("HelpWindow.spm");
    m_nPattern = m_anime->GetPatternIndex(page + 1, 0);
    for (int part = TopLeft; part <= BottomRight; ++part)
        m_pictures.AddPictures(m_anime, part);
    // The sprite may lack the page, and then there is no picture to wait for.
    if (m_nPattern >= 0)
        m_pictures.AddPictures(m_anime, m_nPattern);
    m_nWidth = m_anime->Pattern(m_nPattern).m_nWidth;
    m_nHeight = m_anime->Pattern(m_nPattern).m_nHeight;
    m_nX = centerX - m_nWidth / 2;
    m_nY = centerY - m_nHeight / 2;
    // 256 is the full size. The window opens from half its width and three quarters of its height,
    // so one of 600 by 400 starts at 300 by 300.
    m_width.Start(CounterMode::Decelerate, ScaleWindowFrames(kWindowFrames), 128, 256);
    m_height.Start(CounterMode::Decelerate, ScaleWindowFrames(kWindowFrames), 192, 256);
    if (use == Use::HoldsScript)
        m_hold.Begin(WaitWord::Show, CWaitHold::After::GoOn);
    PlaySystemSe(SystemSe::Menu);
}

void CHelpInfoWindow::Update()
{
    // The counters stand still until the pictures are loaded, or the opening would be over before
    // there was anything to see.
    if (m_step == Step::Opening && m_pictures.IsLoading())
        return;
    m_width.Increment();
    m_height.Increment();
    const bool isAtRest = m_width.IsAtEnd() && m_height.IsAtEnd();
    if (m_step == Step::Open && m_use != Use::Reading)
        SeqWaitInput();
    else if (m_step == Step::Opening && isAtRest)
        m_step = Step::Open;
    else if (m_step == Step::Closing && isAtRest)
        Release();
}

void CHelpInfoWindow::SeqWaitInput()
{
    if (!IsDismissInput())
        return;
    // The press is spent here, so that it does not dismiss the next page or reach the menu as
    // well.
    UseUpInput();
    // Release gives the input back only when g_helpWindow is null, so this page steps out of it
    // first. A continuation fills it again at once and thereby keeps the input.
    if (g_helpWindow == this)
        g_helpWindow.Set(nullptr);
    // At the end of a topic the number is -1, which ShowHelpPage rejects without touching
    // anything.
    ShowHelpPage(GetNextPage(GetPage()), m_use);
    Close();
}

void CHelpInfoWindow::Close()
{
    // Closing again would start the shrinking afresh.
    if (m_step == Step::Closing)
        return;
    m_step = Step::Closing;
    m_width.StartTo(CounterMode::Accelerate, ScaleWindowFrames(kWindowFrames), 0);
    m_height.StartTo(CounterMode::Linear, ScaleWindowFrames(kWindowFrames), 0);
}

void CHelpInfoWindow::Release()
{
    // A second call must not hand the input back twice.
    if (IsReleased())
        return;
    CObject::Release();
    m_hold.End();
    // The state is compared too, because something else may have taken the input while the page
    // was closing.
    if (!g_helpWindow && g_nControllerState == ControllerState::HelpPage)
        GiveInputBack();
}

void CHelpInfoWindow::Paint()
{
    m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    m_surface->Clear(0);
    DrawFrame(*m_anime, *m_surface, m_nWidth, m_nHeight);
    m_anime->Draw(*m_surface, m_nPattern, 0, 0);
}

void CHelpInfoWindow::Draw(CSurface& target, int x, int y)
{
    const int width = GetShare(m_nWidth, m_width.GetValue());
    const int height = GetShare(m_nHeight, m_height.GetValue());
    if (width <= 0 || height <= 0 || m_pictures.IsLoading())
        return;
    // The page is painted once, at its first drawing, and again if the surface has lost its
    // content. Opening and closing merely stretch that picture.
    if (!m_surface || m_surface->IsContentLost())
        Paint();
    // Half of the missing size goes to each side, which keeps the window centred: at 300 of 600 it
    // starts 150 further right.
    const int left = x + m_nX + (m_nWidth - width) / 2;
    const int top = y + m_nY + (m_nHeight - height) / 2;
    if (m_surface)
        m_surface->DrawStretch(target, RectF(left, top, left + width, top + height), m_surface->GetRect());
}

void ShowHelpPage(int page, CHelpInfoWindow::Use use)
{
    if (!IsPage(page))
        return;
    // A page counts as seen when it is shown, not when it is dismissed, so UnlockHelp will not
    // bring it up again. Its continuations are marked as the reader reaches them.
    g_battleStatus.SetHelpSeen(page);
    if (g_helpWindow)
        g_helpWindow->Close();
    g_helpWindow.Set(
        RegisterObject(std::make_unique<CHelpInfoWindow>(page, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, use)));
    g_nControllerState = ControllerState::HelpPage;
}

void ReleaseHelpPage()
{
    if (g_helpWindow)
        g_helpWindow->Release();
}

void UnlockHelp(int page)
{
    if (IsPage(page) && !g_battleStatus.IsHelpSeen(page))
        ShowHelpPage(page, CHelpInfoWindow::Use::FirstTime);
}
