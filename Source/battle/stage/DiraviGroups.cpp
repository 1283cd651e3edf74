/*
 * Finds the unit group that belongs to a model's file, loads its voices, and loads or releases a
 * fixed list of move groups. Which unit group is loaded is kept in g_diraviUnitGroup, with its
 * voice group beside it, and a flag does the same for the move groups, so that releasing matches
 * what was loaded. The remaining functions are lookups that answer -1 when there is nothing.
 */
#include "battle/stage/DiraviGroups.h"

#include "battle/stage/BattleAssets.h"
#include "game/party/Heroines.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"

#include <algorithm>
#include <utility>

namespace
{

bool g_areMoveGroupsLoaded = false;
const GlobalState kState(g_diraviUnitGroup, g_diraviUnitVoice, g_areMoveGroupsLoaded);

// Loading and releasing pass this same selection, so that what is given back is what was taken.
constexpr MekaAssets kVoicesOnly{.voice = MekaAssets::kFirst};

constexpr struct Shape
{
    std::string_view unitFile;
    int group;
} kShapes[] = {
    {"001_SORIHA.unt", 28},
    {"002_MIRUSE.unt", 29},
    {"002_YOMELI.unt", 30},
    {"002_RINOHA.unt", 31},
    {"002_TAVINA.unt", 32},
    {"002_KASERI.unt", 33},
    {"002_URO.unt", 34},
    {"001_KIYANE.unt", 35},
    {"002_RUHANE.unt", 38},
    {"002_TEMARI.unt", 39},
    {"001_SETSURA.unt", 43},
    {"001_HARUMINE.unt", 47},
    {"002_EVOL_KNIFE01.unt", 51},
    {"002_EVOL_KNIFE02.unt", 51},
    {"002_EVOL_KNIFE03.unt", 51},
    {"002_EVOL_SWORD01.unt", 53},
    {"002_EVOL_SWORD02.unt", 53},
    {"002_EVOL_SWORD03.unt", 53},
    {"002_EVOL_AXE01.unt", 55},
    {"002_EVOL_AXE02.unt", 55},
    {"002_EVOL_AXE03.unt", 55},
    {"002_EVOL_SPEAR01.unt", 57},
    {"002_EVOL_SPEAR02.unt", 57},
    {"002_EVOL_SPEAR03.unt", 57},
    {"116_NEWWHITEDIRAVI.unt", 59},
    {"116_NEWBLACKDIRAVI.unt", 59},
    {"116_NEWREDDIRAVI.unt", 59},
    {"116_VERYBESTofDIRAVI.unt", 59},
    {"002_ZERUHA.unt", 68},
    {"002_FUWANE.unt", 70},
};

// A row with item -1 has its group loaded like the others, but the lookup answers as it does for a
// group that is not listed.
constexpr struct MoveGroup
{
    int group;
    int item;
} kMoveGroups[] = {
    {11, 2501}, {12, 0},    {13, 1000}, {14, 3000}, {15, 2000}, {16, 1500}, {17, 7000}, {18, 4000},
    {19, 4001}, {21, 3500}, {22, 6000}, {23, 6500}, {29, 4502}, {30, 4502}, {31, -1},   {32, 7500},
    {34, 1510}, {39, 2504}, {40, 2503}, {41, 5000}, {42, 5500}, {48, -1},   {49, -1},
};

// Only heroines have several ways to begin a fight, and a line for the category behind those.
int GetPlainCategory(int category)
{
    // 18, 19 and 20 become 17, and 21 becomes 8; other categories pass unchanged.
    return category >= 18 && category <= 20 ? 17 : category == 21 ? 8 : category;
}

} // namespace

void LoadDiraviUnitGroup(const std::string& unitFile)
{
    // Comes before the checks, so after a call that finds no group both values are -1 and no
    // former shape lingers.
    ReleaseDiraviUnitGroup();
    const auto shape = std::ranges::find(kShapes, unitFile, &Shape::unitFile);
    const CMekaGroup* group = shape == std::end(kShapes) ? nullptr : FindMekaGroup(shape->group);
    if (g_gameMode != GameMode::Diravi || !group)
        return;
    CBattleCommon::LoadMechaGroupForBattle(shape->group, kVoicesOnly, false, true);
    g_diraviUnitGroup = shape->group;
    g_diraviUnitVoice = group->GetVoiceTable().characterGroup;
}

void ReleaseDiraviUnitGroup()
{
    if (g_diraviUnitGroup >= 0)
        CBattleCommon::ReleaseMechaGroupForBattle(g_diraviUnitGroup, kVoicesOnly, false);
    g_diraviUnitGroup = g_diraviUnitVoice = -1;
}

void LoadDiraviWazaGroups()
{
    // The manager is tested first: without one the flag stays false, and a later call can still
    // load. With the flag set, a repeated call loads nothing twice.
    if (!g_wazaGroupManager || std::exchange(g_areMoveGroupsLoaded, true))
        return;
    for (const MoveGroup& row : kMoveGroups)
        g_wazaGroupManager->LoadGroup(row.group);
}

void ReleaseDiraviWazaGroups()
{
    // Here the flag is cleared first, even if the manager is already gone.
    if (!std::exchange(g_areMoveGroupsLoaded, false) || !g_wazaGroupManager)
        return;
    for (const MoveGroup& row : kMoveGroups)
        g_wazaGroupManager->ReleaseGroup(row.group);
}

int GetDiraviWazaGroupValue(int group)
{
    const auto row = std::ranges::find(kMoveGroups, group, &MoveGroup::group);
    return row == std::end(kMoveGroups) ? -1 : row->item;
}

int GetGroupVoiceValue(int group, int line, int column)
{
    const CMekaGroup* found = FindMekaGroup(group);
    if (!found)
        return -1;
    const CMekaGroupVoiceManager& table = found->GetVoiceTable();
    const int category = HeroineIndexFromCharNo(group) < 0 ? GetPlainCategory(line) : line;
    const MekaVoiceLine* voice = column < 0 ? table.SelectLine(category, 0) : table.GetLine(category, 0, column);
    return voice ? voice->voice : -1;
}
