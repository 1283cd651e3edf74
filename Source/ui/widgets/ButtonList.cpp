/*
 * Keeps the list in which a button's id is its index. The first m_nFixed entries are slots that
 * stay put and may be empty; Put fills them. Append adds buttons behind them, and Remove closes
 * the gap there by renumbering. The free functions look up a button's row in the table and test it
 * against the present state.
 */
#include "ui/widgets/ButtonList.h"

#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "ui/widgets/Button.h"

#include <algorithm>

ButtonList g_buttonList;

ButtonList::Ranges ButtonList::GetRanges()
{
    // Each range begins where the one before it ends. With 3 mascots and 5 voice characters the
    // starts are 260, 266, 276 and 286.
    Ranges ranges{};
    ranges.mascots = kSystemButtons;
    ranges.voiceCharacters = ranges.mascots + 2 * g_gameTables.mascots.GetCount();
    ranges.voiceSwitches = ranges.voiceCharacters + 2 * g_gameTables.voiceCharacters.GetCount();
    ranges.colors = ranges.voiceSwitches + 2 * g_gameTables.voiceCharacters.GetCount();
    ranges.end = ranges.colors + kButtonsOfColor * g_gameTables.characterColors.GetCount();
    return ranges;
}

void ButtonList::ReserveFixed()
{
    if (GetCount() > m_nFixed) // others stand behind them
        return;
    // The maximum keeps the fixed part from shrinking below slots that may be in use.
    m_nFixed = std::max(GetRanges().end, m_nFixed);
    m_buttons.resize(m_nFixed);
}

void ButtonList::Put(int id, CButton& button)
{
    ReserveFixed();
    if (id < 0 || id >= m_nFixed)
    {
        button.m_nId = -1;
        return;
    }
    // The button that loses its slot forgets its id, so a later Remove of it can't clear the slot
    // of its successor.
    if (m_buttons[id])
        m_buttons[id]->m_nId = -1;
    m_buttons[id] = &button;
    button.m_nId = id;
}

void ButtonList::Append(CButton& button)
{
    ReserveFixed();
    button.m_nId = GetCount();
    m_buttons.push_back(&button);
}

void ButtonList::Remove(CButton& button)
{
    const int id = button.m_nId;
    button.m_nId = -1;
    if (Find(id) != &button)
        return;
    if (id < m_nFixed)
    {
        m_buttons[id] = nullptr;
        return;
    }
    // Buttons behind the gap move down by one, so their ids must follow: without 300, the old 301
    // becomes 300.
    m_buttons.erase(m_buttons.begin() + id);
    for (int later = id; later < GetCount(); ++later)
        m_buttons[later]->m_nId = later;
}

const ButtonRow& GetButtonRow(int id)
{
    static const ButtonRow none{.setting = -1, .patterns = {-1, -1, -1}, .help = {}};
    const ButtonRow* row = g_gameTables.buttons.Find(id);
    return row ? *row : none;
}

bool AcceptsButtonInput(int id)
{
    const ButtonRow& row = GetButtonRow(id);
    return g_nControllerState & row.stateMask && g_nWaitWord & row.waitMask;
}
