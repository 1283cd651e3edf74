/*
 * Provides the money panel and the pair of buttons for turning items into money. The panel paints
 * its background and two numbers onto a surface of its own, which ShowAmount renews and Draw
 * merely copies. The button window does no converting itself: it asks its owner for the total and
 * passes presses back to it.
 */
#include "menu/common/AnveltizeMoney.h"

#include "adv/menu/SystemCommand.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "menu/common/MenuKit.h"
#include "ui/widgets/AnimeButton.h"

#include <utility>

namespace
{

constexpr int kPanelAnime = 18;
constexpr Point kPanelPlace{250, 550};
constexpr Point kMoneyEnd{280, 60};
constexpr Point kAmountEnd{380, 60};

constexpr int kConvertButton = 1;
constexpr int kCancelButton = 2;
constexpr int kButtonWidth = 189;
constexpr int kButtonY = 9;

} // namespace

CAnveltizeMoney::CAnveltizeMoney(std::shared_ptr<CAnime> parts)
{
    m_nX = kPanelPlace.x;
    m_nY = kPanelPlace.y;
    m_nPriority = DrawPriority::Window;
    // An empty animation replaces a missing one, so the calls below need no null test.
    m_anime = parts ? std::move(parts) : std::make_shared<CAnime>();
    m_nPattern = m_anime->GetPatternIndex(kPanelAnime, 0);
    m_nWidth = m_anime->Pattern(m_nPattern).m_nWidth;
    m_nHeight = m_anime->Pattern(m_nPattern).m_nHeight;
    // Without a size there is no surface, and ShowAmount and Draw then do nothing.
    if (m_nWidth > 0 && m_nHeight > 0)
        m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    ShowAmount(0);
}

void CAnveltizeMoney::ShowAmount(int amount)
{
    if (!m_surface)
        return;
    // The whole panel is painted again, because new digits would otherwise lie over the old ones.
    m_surface->Clear(0);
    m_anime->DrawOpaque(*m_surface, m_nPattern, 0, 0);
    DrawValueNumber(*m_surface, kMoneyEnd.x, kMoneyEnd.y, 0, CBattleCommon::g_battleStatus.money);
    DrawValueNumber(*m_surface, kAmountEnd.x, kAmountEnd.y, 0, amount, true, ValueStyle::BySign);
}

void CAnveltizeMoney::Draw(CSurface& target, int x, int y)
{
    if (m_surface)
        m_surface->DrawAll(target, m_nX + x, m_nY + y, m_nDrawMode, m_nAlpha);
}

CAnveltizeWindow::CAnveltizeWindow(AnveltizeOwner& owner) : CAnimeWindow(250, 490, 400, 45), m_owner(owner)
{
    SetTopMost(1);
    Refresh();
}

void CAnveltizeWindow::Refresh()
{
    // The buttons are made anew each time, so the old pair has to go first or they would pile up.
    ReleaseButtons();
    CAnimeButton* const convert =
        AddButton(ButtonKind::Equipment, "変換する", 11, kButtonY, kButtonWidth, this, kConvertButton);
    // With a total of 0 there is nothing to convert, and the button stays visible but disabled.
    if (convert)
        convert->m_bEnabled = m_owner.GetConversionTotal() != 0;
    GetSystemCommand().SetListAnswer(convert); // the way out beside it would forget the marks
    AddButton(ButtonKind::Equipment, "キャンセル", 200, kButtonY, kButtonWidth, this, kCancelButton);
}

int CAnveltizeWindow::OnNotify(int code, CObject*)
{
    // A press arrives as kButtonPressed plus the number given to AddButton. Other codes are
    // ignored.
    if (code == kButtonPressed + kConvertButton)
        m_owner.SeqCheckAnveltizeExec();
    else if (code == kButtonPressed + kCancelButton)
        m_owner.Cancel();
    return 0;
}
