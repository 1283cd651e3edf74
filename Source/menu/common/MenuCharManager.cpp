/*
 * Keeps one figure for each party member, in slots ordered by HeroineOrderB, and passes calls on
 * to them. ArrangeCharacterBar sets the bar up for a menu: Show matches the figures to the party,
 * then come their places and whether they can be pressed. Leader and partner live in
 * g_battleStatus, and the role marks are read back from there; the selection is kept here and
 * handed to the open menu. Figures call back into the bar when they are pressed.
 */
#include "menu/common/MenuCharManager.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "host/window/Input.h"
#include "menu/common/MenuChar.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"

using CBattleCommon::g_battleStatus;

namespace
{

template <class Interface>
Interface* FindOpenMenu()
{
    // Null when the open menu does not implement the interface, so callers use the result to ask
    // what kind of menu it is.
    return dynamic_cast<Interface*>(GetMenuObject(g_currentMenuType).Get());
}

} // namespace

HeroineChooser* FindHeroineChooser()
{
    return FindOpenMenu<HeroineChooser>();
}

template <class Function>
void CMenuCharManager::ForFigures(int heroine, Function function)
{
    // Empty slots are skipped, so a heroine outside the party simply gets no call.
    for (const TObjectPointer<CMenuChar>& figure : m_slots)
        if (figure && (heroine == kEverybody || figure->GetHeroine() == heroine))
            function(*figure);
}

CMenuCharManager::CMenuCharManager()
{
    // One above the figures' own priority, because this object draws nothing but their marks,
    // which belong on top.
    m_nPriority = DrawPriority::CharacterBar + 1;
}

CMenuChar* CMenuCharManager::GetFigure(int heroine) const
{
    return IsHeroine(heroine) ? m_slots[HeroineOrderB(heroine)].Get() : nullptr;
}

void CMenuCharManager::CreateButtons()
{
    // Relies on a released figure leaving its slot empty, so that FollowParty makes each one anew.
    ForFigures(kEverybody, [](CMenuChar& figure) { figure.Release(); });
    FollowParty();
}

// The last first, so that the first is drawn in front.
void CMenuCharManager::FollowParty()
{
    for (int slot = kHeroineCount - 1; slot >= 0; --slot)
    {
        TObjectPointer<CMenuChar>& figure = m_slots[slot];
        const bool isMember = g_battleStatus.IsMember(HeroineOrderA(slot));
        // Only differences are handled: those who left are released and newcomers appear at a
        // random x, while the others keep their figure and walk on undisturbed.
        if (figure && !isMember)
            figure->Release();
        else if (!figure && isMember)
            figure.Set(MakeChild<CMenuChar>(*this, HeroineOrderA(slot), 0));
    }
    // Run again with the current pair, so that a leader or partner who has just lost her figure is
    // dropped.
    SetRoles(g_battleStatus.leader, g_battleStatus.partner);
}

void CMenuCharManager::Show()
{
    FollowParty();
    ForFigures(kEverybody, [](CMenuChar& figure) { figure.Show(); });
}

void CMenuCharManager::Hide()
{
    ForFigures(kEverybody, [](CMenuChar& figure) { figure.Hide(); });
}

void CMenuCharManager::SetDisplayMode(int mode)
{
    ForFigures(kEverybody, [=](CMenuChar& figure) { figure.SetDisplayMode(mode); });
}

void CMenuCharManager::SetActive(bool isActive)
{
    if (isActive == m_bActive)
        return;
    m_bActive = isActive;
    // A menu of figures begins with the first button of the list.
    const HeroineChooser* chooser = FindHeroineChooser();
    // The chosen first heroine is activated alone, then everybody; the second pass does not enter
    // her again, because her state no longer changes.
    for (const int heroine : {chooser ? chooser->GetFirstChar() : g_battleStatus.leader, kEverybody})
        ForFigures(heroine, [=](CMenuChar& figure) { figure.SetActive(isActive); });
    // Switching off clears the selection. The next activation therefore counts as a change, and
    // Select tells the new menu about the leader even if she was selected before.
    Select(isActive && g_currentMenuType != MenuType::BattleCharacter ? g_battleStatus.leader : -1);
}

void CMenuCharManager::SetLeader(int heroine)
{
    SetRoles(heroine, g_battleStatus.partner);
}

void CMenuCharManager::SetPartner(int heroine)
{
    SetRoles(g_battleStatus.leader, heroine);
}

void CMenuCharManager::SetRoles(int leader, int partner)
{
    // Whoever has no figure becomes -1, which means nobody.
    const auto findMember = [this](int heroine) { return GetFigure(heroine) ? heroine : -1; };
    ChooseForParty(findMember(leader), findMember(partner));
    PlayAsParty();
    // Last, since it reads the roles from g_battleStatus after they have been chosen.
    ShowRoles();
}

void CMenuCharManager::ShowRoles()
{
    ForFigures(kEverybody, [](CMenuChar& figure) {
        using enum CMenuChar::Mark;
        const int heroine = figure.GetHeroine();
        // If one heroine held both roles, the leader's mark would win.
        figure.SetRole(heroine == g_battleStatus.leader ? Leader : heroine == g_battleStatus.partner ? Partner : None);
    });
}

void CMenuCharManager::Select(int heroine)
{
    if (!GetFigure(heroine))
        heroine = -1;
    // The menu hears only of changes; choosing the same heroine again does not call SetCharNo.
    if (heroine == m_nSelected)
        return;
    m_nSelected = heroine;
    ForFigures(kEverybody, [=](CMenuChar& figure) { figure.SetSelected(figure.GetHeroine() == heroine); });
    if (HeroineMenu* menu = FindOpenMenu<HeroineMenu>(); menu && heroine >= 0)
        menu->SetCharNo(heroine);
}

void CMenuCharManager::SelectChar(int heroine)
{
    // Cleared even when the heroine has no figure, so nothing keeps the focus then.
    GetSystemCommand().ClearFocus();
    if (const CMenuChar* figure = GetFigure(heroine))
        GetSystemCommand().SetFocus(figure->m_nId);
}

void CMenuCharManager::Enable(int heroine)
{
    ForFigures(heroine, [](CMenuChar& figure) { figure.SetEnabled(true); });
}

void CMenuCharManager::Disable(int heroine)
{
    ForFigures(heroine, [](CMenuChar& figure) { figure.SetEnabled(false); });
}

void CMenuCharManager::UpdateCharSprite(int heroine)
{
    ForFigures(heroine, [](CMenuChar& figure) { figure.UpdateCharSprite(); });
}

void CMenuCharManager::SelectNext(int step)
{
    int slot = HeroineOrderB(m_nSelected);
    for (int tries = 0; tries < kHeroineCount; ++tries)
    {
        // Adding kHeroineCount keeps the sum from going negative: from slot 0, a step of -1 leads
        // to the last slot. Empty slots are passed over, and the last try returns to the start, so
        // a lone member finds herself again.
        slot = (slot + step + kHeroineCount) % kHeroineCount;
        if (m_slots[slot])
        {
            Select(HeroineOrderA(slot));
            PlaySystemSe(SystemSe::Select);
            return;
        }
    }
}

void CMenuCharManager::Update()
{
    const InputState& input = g_inputState;
    const bool hasInput = m_bActive && g_nControllerState == ControllerState::Menu;
    // Shift reverses the direction. The battle character menu is left out, as it is when SetActive
    // selects the leader.
    if (hasInput && g_currentMenuType != MenuType::BattleCharacter && input.IsTriggered(InputBit::Third))
        SelectNext(input.IsKeyHeld(host::key::LeftShift) || input.IsKeyHeld(host::key::RightShift) ? -1 : 1);
}

void CMenuCharManager::Draw(CSurface& target, int x, int y)
{
    ForFigures(kEverybody, [&](CMenuChar& figure) { figure.DrawMarks(target, x, y); });
}

CMenuCharManager& GetCharacterBar()
{
    if (!g_characterBar)
    {
        // The pointer is set before the figures are made, so a call of GetCharacterBar during
        // CreateButtons would find this bar and not build a second one.
        g_characterBar.Set(RegisterObject(std::make_unique<CMenuCharManager>()));
        g_characterBar->CreateButtons();
    }
    return *g_characterBar;
}

void ArrangeCharacterBar(int menuType)
{
    const MenuRow* menu = FindMenuRow(menuType);
    if (!menu || !menu->characterBar.isShown)
        return PutCharacterBarAway(false);
    CMenuCharManager& bar = GetCharacterBar();
    // Show comes first because it creates the missing figures, which then receive the mode and the
    // active state.
    bar.Show();
    bar.SetDisplayMode(menu->characterBar.mode);
    bar.SetActive(menu->characterBar.isActive);
}

void PutCharacterBarAway(bool keepsBase)
{
    // Leaves early so that putting the bar away does not create it.
    if (!g_characterBar)
        return;
    // With `keepsBase` the figures stay in view and go on moving, but can no longer be pressed.
    if (!keepsBase)
        g_characterBar->Hide();
    g_characterBar->SetActive(false);
}
