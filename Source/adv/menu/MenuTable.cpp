/*
 * What is fixed about each menu, and the lookups that the rest of the menu code goes through. The
 * traits stand in a constant table indexed by MenuType, while the makers are a list that is filled
 * at start-up and searched by type. The slots for open menu objects are a third array, also
 * indexed by type. A type can therefore have a row and yet no maker, and callers have to check
 * each on its own.
 */
#include "adv/menu/MenuTable.h"

#include "adv/menu/FocusMemory.h"
#include "state/GlobalState.h"
#include "state/Settings.h"

#include <algorithm>
#include <array>

std::vector<MenuMaker> g_menuMakers;
const GlobalState kState(g_lastFocus, g_listScroll);

namespace
{

using enum MenuRow::Existing;

// Weapon, Costume and Anveltize share these kinds, so a change here alters the focus in all three.
constexpr ButtonKinds kEquipmentKinds{ButtonKind::Party, ButtonKind::WindowLeft, ButtonKind::WindowRight,
                                      ButtonKind::Equipment};

// The rows have to stand in the order of MenuType, since FindMenuRow uses the type as an index.
// What a row leaves out takes MenuRow's default, such as Released, tabs and sound. The pointers
// lead to values outside the table, so positions can be remembered although the rows are constant.
// Save and Load point to the same two, so focus and page carry over from one to the other.
const MenuRow kMenus[] = {
    {.type = MenuType::Backlog,
     .existing = Closed,
     .hasTabs = false,
     .hasBgmTitle = false,
     .hasSound = false,
     .kinds = {ButtonKind::BacklogVoice, ButtonKind::BacklogLine},
     .scrollStep = 40,
     .followsFocus = true,
     .staysInRow = true},
    {.type = MenuType::Save,
     .existing = Ignored,
     .title = 0,
     .kinds = {ButtonKind::SaveSlot},
     .lastFocus = &g_lastFocus.saveSlots,
     .scroll = &g_settings.savePageTop,
     .staysInRow = true},
    {.type = MenuType::Load,
     .existing = Ignored,
     .title = 1,
     .kinds = {ButtonKind::SaveSlot},
     .lastFocus = &g_lastFocus.saveSlots,
     .scroll = &g_settings.savePageTop,
     .staysInRow = true},
    {.type = MenuType::Settings,
     .existing = Closed,
     .title = 2,
     .kinds = {ButtonKind::SettingChoice, ButtonKind::SettingSwitch, ButtonKind::SettingSlider},
     .lastFocus = &g_lastFocus.settings,
     .scroll = &g_settings.settingsMenuScroll,
     .scrollStep = 40,
     .followsFocus = true,
     .staysInRow = true},
    {.type = MenuType::Party, // its title depends on how far the game is
     .title = 9,
     .characterBar = {.isShown = true},
     .kinds = {ButtonKind::Party, ButtonKind::PartyBonus},
     .lastFocus = &g_lastFocus.party,
     .staysInColumn = true},
    {.type = MenuType::BattleCharacter,
     .title = 10,
     .characterBar = {.isShown = true, .mode = 1, .isActive = true},
     .helpPage = 8,
     .kinds = {ButtonKind::Party},
     .staysInColumn = true},
    {.type = MenuType::Weapon,
     .title = 11,
     .characterBar = {.isShown = true, .mode = 2, .isActive = true},
     .helpPage = 11,
     .kinds = kEquipmentKinds,
     .scrollStep = 64,
     .followsFocus = true,
     .staysInRow = true,
     .staysInColumn = true},
    {.type = MenuType::Costume,
     .title = 12,
     .characterBar = {.isShown = true, .mode = 2, .isActive = true},
     .helpPage = 13,
     .kinds = kEquipmentKinds,
     .scrollStep = 64,
     .followsFocus = true,
     .staysInRow = true,
     .staysInColumn = true},
    {.type = MenuType::Anveltize,
     .title = 13,
     .characterBar = {.isShown = true, .mode = 2, .isActive = true},
     .helpPage = 14,
     .kinds = kEquipmentKinds,
     .scrollStep = 64,
     .followsFocus = true,
     .staysInRow = true,
     .staysInColumn = true},
    {.type = MenuType::Status,
     .title = 14,
     .characterBar = {.isShown = true, .mode = 1, .isActive = true},
     .helpPage = 17,
     .kinds = {ButtonKind::Party},
     .scroll = &g_listScroll.status,
     .scrollStep = 30,
     .staysInColumn = true},
    {.type = MenuType::Quest,
     .title = 15,
     .helpPage = 15,
     .kinds = {ButtonKind::QuestTab, ButtonKind::Quest},
     .lastFocus = &g_lastFocus.quest,
     .scroll = &g_listScroll.quest,
     .scrollStep = 64,
     .followsFocus = true,
     .staysInColumn = true,
     .staysInKind = true},
    {.type = MenuType::Help,
     .title = 16,
     .kinds = {ButtonKind::Help},
     .lastFocus = &g_lastFocus.help,
     .scroll = &g_listScroll.help,
     .scrollStep = 40,
     .followsFocus = true,
     .staysInColumn = true},
    {.type = MenuType::Location,
     .existing = Kept,
     .hasTabs = false,
     .hasBgmTitle = false,
     .helpPage = 0,
     .kinds = {ButtonKind::Location},
     .staysInColumn = true},
    {.type = MenuType::GameOver,
     .existing = Kept,
     .hasTabs = false,
     .hasSound = false,
     .kinds = {ButtonKind::GameOver},
     .staysInColumn = true},
    {.type = MenuType::Pause, .hasTabs = false, .hasSound = false, .kinds = {ButtonKind::Pause}, .staysInColumn = true},
    {.type = MenuType::CheckerStage,
     .title = 17,
     .characterBar = {.isShown = true, .mode = 1},
     .kinds = {ButtonKind::CheckerStage},
     .lastFocus = &g_lastFocus.checkerStage,
     .scroll = &g_listScroll.checkerStage,
     .scrollStep = 64,
     .followsFocus = true,
     .staysInColumn = true},
    {.type = MenuType::Storage,
     .title = 18,
     .kinds = {ButtonKind::WindowLeft, ButtonKind::Equipment, ButtonKind::QuestTab},
     .scrollStep = 64,
     .followsFocus = true,
     .staysInRow = true,
     .staysInColumn = true},
    {.type = MenuType::Ranking,
     .title = 19,
     .kinds = {ButtonKind::RankingRow, ButtonKind::Ranking},
     .scrollStep = 64,
     .followsFocus = true,
     .staysInColumn = true,
     .staysInKind = true},
};
// Catches a missing or surplus row, but not a wrong order: two swapped rows would still compile,
// and each menu would get the other's traits.
static_assert(std::size(kMenus) == MenuType::Count);

std::array<CObjectPointer, MenuType::Count + 1> g_menuObjects; // the last belongs to no menu

} // namespace

// Types outside the table, MenuType::None among them, give null instead of reading past its ends.
const MenuRow* FindMenuRow(int type)
{
    return type >= 0 && type < MenuType::Count ? &kMenus[type] : nullptr;
}

// The result points into the vector, so it holds only as long as no maker is added. A null result
// is normal for a menu that this program does not list.
const MenuMaker* FindMenuMaker(int type)
{
    const auto maker = std::ranges::find(g_menuMakers, type, &MenuMaker::type);
    return maker == g_menuMakers.end() ? nullptr : &*maker;
}

// Returns a usable slot for any number: all types out of range share the extra last one. Callers
// can thus test or set the result without checking the type first; whether a menu is open shows in
// the pointer itself.
CObjectPointer& GetMenuObject(int type)
{
    return g_menuObjects[type >= 0 && type < MenuType::Count ? type : MenuType::Count];
}
