/*
 * Shows a heroine's technique slots as columns of buttons and passes what the player does with
 * them to the weapon menu. A window turns its group into a range of slots, makes buttons for those
 * that the weapon opens and spaces them over its height. The button itself draws nothing: its
 * child plate does, so position, focus and glow have to be handed on to it. Focus opens or closes
 * the menu's detail window, and a press starts the change of that slot.
 */
#include "menu/equip/weapon/CommandWindow.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "menu/equip/weapon/CommandPlate.h"
#include "menu/equip/weapon/WeaponScreen.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

namespace
{

constexpr int kBackgrounds = 2;
constexpr int kPriority = DrawPriority::MenuBar + 1; // the lowest windows reach over the tabs
constexpr Point kFirstButton{10, 23};
constexpr int kGap = 4;
constexpr int kGlow = 32;

struct Slots
{
    int first;
    int count;
};

// By SlotGroup.
constexpr Slots kSlots[] = {{CommandSlot::Ground, CommandSlot::ChainLength},
                            {CommandSlot::Air, CommandSlot::ChainLength},
                            {CommandSlot::GroundSingle, 2},
                            {CommandSlot::AirSingle, 2},
                            {CommandSlot::Double, 2},
                            {CommandSlot::Ability, 2},
                            {CommandSlot::Break, 1}};

} // namespace

CCommandButton::CCommandButton(WeaponScreen& owner, int priority, int x, int y, int heroine, int slot)
    : CButton(ButtonKind::Equipment), m_owner(owner), m_nSlot(slot)
{
    const int item = CBattleCommon::g_battleStatus.heroines[heroine].commands[slot];
    // An item number of 0 or below counts as no technique here, so the plate is the empty one.
    auto plate = std::make_unique<CCommandPlate>(priority, x, y, CommandView{slot, item, heroine, item > 0});
    m_nPriority = priority;
    m_nX = x;
    m_nY = y;
    // The button takes over the plate's size, and reads it before std::move leaves `plate` null.
    m_nWidth = plate->m_nWidth;
    m_nHeight = plate->m_nHeight;
    m_plate.Set(RegisterChildObject(*this, std::move(plate)));
}

void CCommandButton::SetSelectedSlot(int slot)
{
    if (!m_plate)
        return;
    SetDimmed(*m_plate, slot != m_nSlot);
    m_plate->UpdateNewMark(); // what is new is marked in the list now
}

void CCommandButton::Update()
{
    CButton::Update();
    if (m_plate)
        m_plate->SetHighlightAlpha(kGlow + m_pulse.GetGlow());
}

void CCommandButton::SetFocus(bool isFocused)
{
    m_owner.OpenCommandDetail(m_nSlot, isFocused);
    if (m_plate)
        m_plate->SetFocus(isFocused);
    CButton::SetFocus(isFocused);
}

void CCommandButton::Execute()
{
    m_owner.SelectChangeCommand(m_nSlot);
}

void CCommandButton::SetPos(int x, int y)
{
    CButton::SetPos(x, y);
    if (m_plate)
        m_plate->SetPos(x, y);
}

SlotGroup GetSlotGroup(int slot)
{
    // A slot in no range leaves the search at the end of the table, whose index 7 equals
    // SlotGroup::Count; callers can test for that.
    const auto group = std::ranges::find_if(
        kSlots, [=](const Slots& slots) { return slot >= slots.first && slot < slots.first + slots.count; });
    return static_cast<SlotGroup>(group - std::begin(kSlots));
}

CCommandWindow::CCommandWindow(WeaponScreen& owner, SlotGroup group, int x, int y, int heroine, int weapon)
    : CWeaponWindowBase({kBackgrounds, static_cast<int>(group)}, x, y), m_owner(owner), m_group(group),
      m_nCharNo(heroine), m_nWeapon(weapon)
{
    // The buttons take their priority from this one, so it is set before Refresh makes them.
    m_nPriority = kPriority;
    Refresh();
}

void CCommandWindow::SetItems(int heroine, int weapon)
{
    if (heroine == m_nCharNo && weapon == m_nWeapon)
        return;
    m_nCharNo = heroine;
    m_nWeapon = weapon;
    Refresh();
}

void CCommandWindow::SetButtonsState(int slot)
{
    for (const auto& button : m_buttons)
        if (button)
            button->SetSelectedSlot(slot);
}

CCommandButton* CCommandWindow::FindButton(int slot) const
{
    // Buttons stand in the order of the slots without gaps, because Refresh stops at the first
    // slot that the weapon does not open; so the distance from the first slot is the index.
    const int index = slot - kSlots[static_cast<int>(m_group)].first;
    return index >= 0 && index < std::ssize(m_buttons) ? m_buttons[index].Get() : nullptr;
}

void CCommandWindow::Refresh()
{
    ClearButtons();
    const WeaponItem& weapon = GetItemStorage().FindWeapon(m_nWeapon);
    const Slots& slots = kSlots[static_cast<int>(m_group)];
    for (int slot = slots.first; slot < slots.first + slots.count && OpensCommandSlot(weapon, slot); ++slot)
        AddButton(slot);
    PlaceButtons();
}

void CCommandWindow::AddButton(int slot)
{
    m_buttons.emplace_back(MakeChild<CCommandButton>(*this, m_owner, m_nPriority + 1, m_nX, m_nY, m_nCharNo, slot));
}

void CCommandWindow::ClearButtons()
{
    for (const auto& button : std::exchange(m_buttons, {}))
        if (button)
            button->Release();
}

// A chain that is too long for the window moves closer together.
void CCommandWindow::PlaceButtons()
{
    if (m_buttons.empty() || !m_buttons.front())
        return;
    const int height = m_buttons.front()->m_nHeight;
    // At least 1, so that a single button does not divide by zero.
    const int gaps = std::max(static_cast<int>(m_buttons.size()) - 1, 1);
    // With a window 200 high and six buttons of 30, 200 - 23 - 30 leaves 147 for five gaps, so the
    // pitch is 29 instead of 34 and the last button ends at 198.
    const int pitch = std::min(height + kGap, std::max(m_nHeight - kFirstButton.y - height, 0) / gaps);
    int y = m_nY + kFirstButton.y;
    for (const auto& button : m_buttons)
    {
        if (button)
            button->SetPos(m_nX + kFirstButton.x, y);
        y += pitch;
    }
}

void CCommandWindow::SetPos(int x, int y)
{
    CObject::SetPos(x, y);
    PlaceButtons();
}
