/*
 * Lets the player choose a leader and then her partner on the character bar, which reports through
 * SelectChar() and DecideChar(). The constructor keeps the former pair and clears the bar; m_phase
 * then runs from Leader through Partner to Closed, or straight to Closed. Close() and Release()
 * both pass through SettleRoles(), which keeps the new roles or puts back the old ones.
 */
#include "menu/battle/BattleCharMenu.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/MessageBox.h"

#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kLeftColumnX = 6;
constexpr int kRightColumnX = 642;
constexpr int kTop = 35;
constexpr int kGap = 5;

constexpr Point kPromptPlace{120, 400};
constexpr int kLeaderPromptWidth = 400;
constexpr int kPartnerPromptWidth = 520; // up to the right column
constexpr int kPromptHeight = 80;

} // namespace

CCharNowHpWindow::CCharNowHpWindow(int heroine, int x, int y) : CHeroineWindow(heroine, x, y, kWidth, 53)
{
    // A virtual call from the base constructor would not reach this override, so the first filling
    // happens here.
    Refresh();
}

void CCharNowHpWindow::Refresh()
{
    StartAnew();
    AddRow(15, "現在のHP");
    AddHpGauges(*this, GetStatus(), {148, 18, 614, 38});
}

MenuMaker CBattleCharMenu::GetMaker()
{
    return {MenuType::BattleCharacter,
            [](int) -> CObject* { return RegisterObject(std::make_unique<CBattleCharMenu>()); }};
}

// The former roles must be read in the initialiser list, before the body sets both to -1.
CBattleCharMenu::CBattleCharMenu() : m_nFormerLeader(g_battleStatus.leader), m_nFormerPartner(g_battleStatus.partner)
{
    CreateWindows();
    Prompt("アタッカーを選択して下さい", kLeaderPromptWidth);
    GetCharacterBar().SetLeader(-1);
    GetCharacterBar().SetPartner(-1);
}

void CBattleCharMenu::CreateWindows()
{
    int y = kTop;
    // Holds `y` by reference, so each window is made where the one before ended. A height of 100
    // at 35 puts the next at 140; a window that was not made takes no room.
    const auto stack = [&](CHeroineWindow* window) {
        m_windows.emplace_back(window);
        y += window ? window->m_nHeight + kGap : 0;
    };
    stack(MakeChild<CCharInfoWindow>(*this, 0, kLeftColumnX, y));
    stack(MakeChild<CHeroineStatusWindow>(*this, 0, kLeftColumnX, y));
    stack(MakeChild<CCharNowHpWindow>(*this, 0, kLeftColumnX, y));
    y = kTop;
    stack(MakeChild<CStatusWindow>(*this, 0, kRightColumnX, y));
    stack(MakeChild<CEquipStatusWindow>(*this, 0, kRightColumnX, y));
    if (g_gameMode != GameMode::Diravi)
        stack(MakeChild<CTrustStatusWindow>(*this, 0, 0, kRightColumnX, y));
}

void CBattleCharMenu::Prompt(const char* text, int width)
{
    Tell(&CObject::Close, m_prompt);
    m_prompt.Set(MakeChild<CAnimeMessageBox>(*this, text, kPromptPlace.x, kPromptPlace.y, width, kPromptHeight));
}

void CBattleCharMenu::SelectChar(int heroine)
{
    for (const auto& window : m_windows)
        if (window)
            window->SetCharNo(heroine);
}

// Picking the leader again as partner does nothing, and neither does a decision after closing.
void CBattleCharMenu::DecideChar(int heroine)
{
    if (m_phase == Phase::Leader)
        DecideLeader(heroine);
    else if (m_phase == Phase::Partner && heroine != g_battleStatus.leader)
    {
        GetCharacterBar().SetPartner(heroine);
        CMenuManager::GetInstance().SwitchMenu(MenuType::Party, -1);
    }
}

void CBattleCharMenu::DecideLeader(int heroine)
{
    CMenuCharManager& bar = GetCharacterBar();
    bar.SetLeader(heroine);
    bar.Disable(heroine);
    // Looks for the next other member, wrapping round: with four heroines and leader 2 the order
    // is 3, 0, 1. If there is none, the partner step is skipped.
    for (int step = 1; step < kHeroineCount; ++step)
    {
        const int other = (heroine + step) % kHeroineCount;
        if (!g_battleStatus.IsMember(other))
            continue;
        bar.SelectChar(other);
        Prompt("パートナーを選択して下さい（キャンセルでパートナー無し）", kPartnerPromptWidth);
        m_phase = Phase::Partner;
        return;
    }
    CMenuManager::GetInstance().SwitchMenu(MenuType::Party, -1);
}

// Once, however the menu ends. The bar is gone when the program ends.
void CBattleCharMenu::SettleRoles()
{
    // The exchange comes first, so the phase is Closed even without a bar, and Release() after
    // Close() settles nothing twice.
    if (std::exchange(m_phase, Phase::Closed) == Phase::Closed || !g_characterBar)
        return;
    // Below 0, no leader has been picked.
    if (g_battleStatus.leader < 0)
    {
        g_characterBar->SetLeader(m_nFormerLeader);
        g_characterBar->SetPartner(m_nFormerPartner);
    }
    else
        g_battleStatus.RecalcAllHeroines();
    // Undoes the Disable() of DecideLeader().
    g_characterBar->Enable(CMenuCharManager::kEverybody);
}

void CBattleCharMenu::Close()
{
    SettleRoles();
    for (const auto& window : m_windows)
        Tell(&CObject::Close, window);
    Tell(&CObject::Close, m_prompt);
}

void CBattleCharMenu::Release()
{
    SettleRoles();
    CObject::Release();
}

void CBattleCharMenu::Update()
{
    // After Close() the menu stays until its first window is gone.
    if (m_phase == Phase::Closed && !m_windows.front())
        Release();
}
