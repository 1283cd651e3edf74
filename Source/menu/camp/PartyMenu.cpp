/*
 * Builds the camp's home screen out of child windows and goes away after them. The chosen layout
 * decides which commands the main window gets, whether the level window is added, and how far
 * right the other column stands. Until Close, each Update tries to hand out one bonus; afterwards
 * it waits for the main window to vanish and then releases the menu. Draw lays the marks for new
 * items over the buttons, from flags read once at construction.
 */
#include "menu/camp/PartyMenu.h"

#include "adv/balloon/ScriptSequenceManager.h"
#include "battle/hud/gauge/MoneyGauges.h"
#include "game/party/ItemStorage.h"
#include "menu/camp/CampField.h"
#include "menu/camp/GameLevelWindow.h"
#include "menu/camp/LinkBonus.h"
#include "menu/camp/MainMenuWindow.h"
#include "menu/camp/PartyWindows.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/AnimeButton.h"

namespace
{

constexpr int kTop = 35;
constexpr int kGap = 5;
constexpr int kRightColumn = 324;
constexpr int kRightColumnBesideLevels = 424;

void HandOutBonus()
{
    // The state is tested before the bonus is fetched, so none is taken while its popup could not
    // be shown. One popup at a time means that several bonuses come one after another.
    CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
    if (g_gameMode != GameMode::Story || g_nControllerState != ControllerState::Menu || popups.HasGetItemRare())
        return;
    if (const std::optional<LinkBonusNotice> notice = GrantNextLinkBonus())
        popups.ShowGetItemRare(notice->title, notice->secondLine, notice->text, notice->heroine);
}

} // namespace

CPartyMenu::CPartyMenu()
    : m_bNewWeapons(GetItemStorage().HasNewWeapon() || GetItemStorage().HasNewCommand()),
      m_bNewCostumes(GetItemStorage().HasNewCostume())
{
    m_nPriority = DrawPriority::PartyMenuMarks;
    const CMainMenuWindow::Layout layout = CMainMenuWindow::ChooseLayout();
    m_mainWindow.Set(MakeChild<CMainMenuWindow>(*this, 6, kTop, layout));
    const bool hasLevels = CMainMenuWindow::IsNarrow(layout);
    if (hasLevels)
        MakeChild<CGameLevelWindow>(*this);

    const int x = hasLevels ? kRightColumnBesideLevels : kRightColumn;
    int y = kTop;
    if (g_gameMode != GameMode::Diravi && g_gameMode != GameMode::Checker)
    {
        auto info = std::make_unique<CGameInfoWindow>(CScriptSequenceManager::GetInstance().GetActiveTexts(), x, y);
        // The height is read before the move below leaves info empty. Two objectives make a window
        // of 2 * 52 + 55 = 159, so the party window starts at 35 + 159 + 5 = 199.
        y += info->m_nHeight + kGap;
        RegisterChildObject(*this, std::move(info));
    }
    MakeChild<CPartyWindow>(*this, x, y);
    if (g_gameMode != GameMode::Checker)
        MakeChild<CStockExpGauge>(*this, false, false, 310, 0);
}

CMainMenuWindow* CPartyMenu::GetMainWindow() const
{
    return m_mainWindow.Get();
}

void CPartyMenu::Update()
{
    // The pointer to the main window turns null once that window is gone, and this object must
    // outlive it until then.
    if (!m_bClosing)
        HandOutBonus();
    else if (!m_mainWindow)
        Release();
}

// The marks lie over everything, so they wait while a page of help or a question does.
void CPartyMenu::Draw(CSurface& target, int x, int y)
{
    if (!m_mainWindow || !m_mainWindow->IsOpen() || g_nControllerState != ControllerState::Menu)
        return;
    const auto mark = [&](CMainMenuWindow::Command command, bool isNew) {
        if (const CAnimeButton* button = m_mainWindow->GetButton(command); button && isNew)
            DrawNewMark(target, x + button->GetX() - 20, y + button->GetY());
    };
    mark(CMainMenuWindow::Weapons, m_bNewWeapons);
    mark(CMainMenuWindow::Costumes, m_bNewCostumes);
}

void CPartyMenu::Close()
{
    m_bClosing = true;
    CloseChildren(*this);
}
