/*
 * Answers questions about the party's field map as text and carries out orders on it, each found
 * by its word in one of two tables at the end. Most entries pass through ReadField or OrderField,
 * which look for a map and a leader first, so the functions behind them use both without asking.
 * The walk order only stores a goal: a frame step then searches the way anew each frame and holds
 * a key until the party is there. The census order has to come before the growth question, which
 * compares with what it stored.
 */
#include "app/play/PlayWords.h"

#include "base/Random.h"
#include "battle/object/BattleObjectList.h"
#include "battle/rule/BattleRoster.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "challenge/floors/SelectStage.h"
#include "engine/graphics/SurfaceManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/talk/MobTalk.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "game/FrameSteps.h"
#include "game/party/BattleStatus.h"
#include "host/Machine.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"

#include <algorithm>
#include <cstdint>
#include <set>
#include <sstream>
#include <utility>

using fieldmap::CFieldMapManager;
using fieldmap::Column;
using fieldmap::g_fieldMapManager;
using fieldmap::GetOccupant;

namespace
{

// "none" and false without a party on a field map.
template <auto Read>
std::string ReadField(const std::string&)
{
    if (!g_fieldMapManager || !g_fieldMapManager->GetLeader())
        return "none";
    // A stream takes numbers as well as strings, so one template serves readers that return an
    // int, a count or a text.
    std::ostringstream text;
    text << Read(*g_fieldMapManager);
    return text.str();
}

template <bool (*Run)(CFieldMapManager&, const std::string&)>
bool OrderField(const std::string& argument)
{
    // The order of the tests matters: Run gets a reference to the manager, which exists only after
    // the first two have passed.
    return g_fieldMapManager && g_fieldMapManager->GetLeader() && Run(*g_fieldMapManager, argument);
}

// Column first, then row, parted by one space, as in "12 7". IsGoal compares with the same form,
// so an answer can be given back as a goal for walk.
std::string GetPlace(const CFieldMapManager& field)
{
    const Column& column = *field.GetLeader()->GetColumn();
    return std::to_string(column.column) + " " + std::to_string(column.row);
}

int GetAreaId(const CFieldMapManager& field)
{
    return field.GetLeaderArea();
}

std::string ListRevealedAreas(const CFieldMapManager& field)
{
    // The set puts the ids in ascending order and drops repeated ones, so the answer does not
    // depend on the order of the areas. With nothing revealed it is an empty text, not "none".
    std::set<int> ids;
    for (const fieldmap::CArea* area : field.GetMap()->GetAreas())
        if (area->IsRevealed())
            ids.insert(area->GetId());
    std::string text;
    for (const int id : ids)
        text += (text.empty() ? "" : " ") + std::to_string(id);
    return text;
}

std::string GetView(const CFieldMapManager& field)
{
    return std::to_string(field.GetMap()->m_nX) + " " + std::to_string(field.GetMap()->m_nY);
}

int GetStamina(const CFieldMapManager& field)
{
    const CUnit* record = field.GetLeader()->FindBattleRecord();
    // 0 can mean two things: no points left, or no battle record for the leader.
    return record ? record->GetHp() : 0;
}

auto CountEnemies(const CFieldMapManager& field)
{
    return std::ranges::count(field.GetEnemies(), false, &fieldmap::CUnit::IsPassive);
}

auto CountChasers(const CFieldMapManager& field)
{
    return std::ranges::count(field.GetEnemies(), true, &fieldmap::CUnit::IsChasing);
}

template <class Thing>
bool Holds(const Column* column)
{
    return GetOccupant<Thing>(column) != nullptr;
}

// An opened chest no longer counts, so the same goal leads on to the next chest once this one is
// open.
bool HoldsFullChest(const Column* column)
{
    const auto* chest = GetOccupant<fieldmap::CTreasure>(column);
    return chest && !chest->IsOpened();
}

bool HoldsEnemy(const Column* column)
{
    // Both conditions have to hold for the same unit. Passive ones are left out here as in
    // CountEnemies.
    return std::ranges::any_of(
        column->units, [](const fieldmap::CUnit* unit) { return !unit->CheckUnitFlag() && !unit->IsPassive(); });
}

bool IsInNewRoom(const Column* column)
{
    // The goal ends to hold as soon as the area is revealed; a repeated walk to "room" then looks
    // for another one.
    return column->area->GetGroupRoom() && !column->area->IsRevealed();
}

auto CountChests(const CFieldMapManager& field)
{
    return std::ranges::count_if(field.GetMap()->GetColumns(), HoldsFullChest);
}

constexpr std::pair<const char*, bool (*)(const Column*)> kGoals[] = {
    {"chest", HoldsFullChest},
    {"enemy", HoldsEnemy},
    {"door", Holds<fieldmap::CDoor>},
    {"sign", Holds<fieldmap::CSign>},
    {"save", Holds<fieldmap::CSavePoint>},
    {"stone", Holds<fieldmap::CWarpStone>},
    {"relay", Holds<fieldmap::CRelayPoint>},
    {"trap", Holds<fieldmap::CDamageFloor>},
    {"room", IsInNewRoom},
};

// Where the party is being steered; empty when it is there.
std::string g_goal;

// A name from the table decides alone. Other goals are compared as whole texts, "area 3" or "12
// 7", so spacing counts. A text that fits neither form matches no column, and the search then ends
// like one without a way.
bool IsGoal(const Column& column)
{
    for (const auto& [name, holds] : kGoals)
        if (g_goal == name)
            return holds(&column);
    return g_goal == "area " + std::to_string(column.area->GetId()) ||
           g_goal == std::to_string(column.column) + " " + std::to_string(column.row);
}

// The key for the first step to the nearest goal; 0 on it, and without a way.
std::uint32_t FindKeyToGoal(const Column& start)
{
    // A breadth-first search: the list is both the queue and the record of what has been seen, so
    // the first goal met is the one with the fewest steps. Among equally near ones the order left,
    // right, up, down decides.
    std::vector<std::pair<const Column*, std::uint32_t>> reached{{&start, 0}};
    for (std::size_t i = 0; i < reached.size(); ++i)
    {
        // A copy, not a reference, since emplace_back below may move the whole list to other
        // memory.
        const auto [column, firstKey] = reached[i];
        if (IsGoal(*column))
            return firstKey;
        const std::pair<const Column*, std::uint32_t> ways[] = {{column->left, InputBit::Left},
                                                                {column->right, InputBit::Right},
                                                                {column->up, InputBit::Up},
                                                                {column->down, InputBit::Down}};
        // Neighbours of the start take their own key, and columns further on inherit it. If the
        // way goes right and then up, both columns carry Right, which is the key to press now.
        for (const auto& [next, key] : ways)
            if (next && fieldmap::CFieldMap::CanEnter(*next, true) &&
                std::ranges::count(reached, next, &decltype(reached)::value_type::first) == 0)
                reached.emplace_back(next, firstKey ? firstKey : key);
    }
    return 0;
}

// It rests during battles and talks. Up and down are pressed anew for each step, when she stands.
void SteerParty()
{
    // Set in the frame that may press up or down, and cleared in the next, which presses nothing.
    // The key is thus let go in between and counts as a new press for the following step.
    static bool wasClimbing = false;
    const fieldmap::CUnit* leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    if (g_goal.empty() || !leader || g_nWaitWord != WaitWord::Stopped || g_battleMode != BattleMode::Script)
        return;
    const std::uint32_t key = FindKeyToGoal(*leader->GetColumn());
    const bool climbs = key & (InputBit::Up | InputBit::Down);
    // Without a key the goal is dropped only once the leader stands; while she still moves it is
    // kept and searched for again. An unreachable goal is dropped in the same way, so the end of
    // walking alone does not prove arrival.
    if (key == 0 && leader->IsIdle())
        g_goal.clear();
    else if (!std::exchange(wasClimbing, !wasClimbing && climbs) && (!climbs || leader->IsIdle()))
        g_inputState.held[0] |= key;
}

bool Walk(CFieldMapManager&, const std::string& goal)
{
    // The static runs its initialiser only once, so the first order adds the step and later ones
    // just replace the goal. It goes to the front, so that its keys are held before the other
    // steps of the frame run.
    [[maybe_unused]] static const bool isSteering =
        (g_frameSteps.insert(g_frameSteps.begin(), {"walk", SteerParty}), true);
    // The text is not checked here, and the order succeeds for every goal. An empty one stops the
    // walk.
    g_goal = goal;
    return true;
}

bool RemoveEnemies(CFieldMapManager& field, const std::string&)
{
    fieldmap::CFieldMapData::GetInstance().RemoveTableEnemies(field.GetMapNo());
    return true;
}

// So many columns to the right of the leader.
bool PutEnemy(CFieldMapManager& field, const std::string& argument)
{
    // The defaults stand for words left out at the end. With the leader in column 10, "12 5 4"
    // asks for row 12 at level 5 in column 14, and "12 5" for the leader's own column. A negative
    // distance goes to the left.
    int row = -1;
    int level = 1;
    int distance = 0;
    std::istringstream(argument) >> row >> level >> distance;
    fieldmap::GridPlace place = field.GetLeader()->GetColumn()->GetPlace();
    place.column += distance;
    const fieldmap::UnitStatusPointer status = fieldmap::CFieldMapData::GetInstance().AddUnitStatus(
        field.GetMapNo(), -1, fieldmap::UnitKind::Enemy, row, level, place, -1);
    field.AddUnit(status);
    return status != nullptr;
}

// Both sources of random numbers get the same seed. The order does not go through OrderField, so
// it also works before there is a field map.
bool SeedFloors(const std::string& seed)
{
    g_randomEngine.Seed(std::stoi(seed));
    SeedRand(std::stoi(seed));
    return true;
}

bool LayAmbushes(CFieldMapManager& field, const std::string& levels)
{
    // Changes a copy and hands it back whole, so the other parameters of the floor keep their
    // values.
    fieldmap::FLOORPARAMS params = field.GetMap()->GetFloorParams();
    params.AmbushChance = 100;
    params.AmbushBudget = std::stoi(levels);
    field.GetMap()->SetFloorParams(std::move(params));
    return true;
}

bool SetStamina(CFieldMapManager& field, const std::string& points)
{
    CUnit* record = field.GetLeader()->FindBattleRecord();
    if (record)
        ChangeHp(*record, std::stoi(points));
    // Without a battle record nothing is changed and the order fails, whereas the question about
    // stamina answers 0.
    return record != nullptr;
}

// What a round of field and battle could leave behind.
struct Census
{
    std::ptrdiff_t things = 0;
    std::ptrdiff_t bytes = 0;
} g_census;

Census TakeCensus(const CFieldMapManager& field)
{
    g_surfaceManager->Purge(); // what the cache only keeps in case is not left behind
    // Empty pointers and CSe children do not count, so the sum stays the same whether or not one
    // is there at the moment.
    const auto isLasting = [](const CObjectPointer& child) {
        return child && !dynamic_cast<fieldmap::CSe*>(child.Get());
    };
    const auto records = fieldmap::CFieldMapData::GetInstance().GetUnits(field.GetMapNo(), fieldmap::UnitKind::Enemy);
    // Four counts go into one sum: it can show that something is left, but not of which kind.
    return {std::ranges::count_if(field.GetChildren(), isLasting) + std::ssize(records) +
                GetAllBattleObjects().GetCount() + CBattleCommon::NextFreeUnitId(),
            static_cast<std::ptrdiff_t>(host::GetAllocatedBytes())};
}

bool KeepCensus(CFieldMapManager& field, const std::string&)
{
    g_census = TakeCensus(field);
    return true;
}

// The number of things has to be exactly the same, while memory may grow by less than 512 KB. So
// 300 KB more gives "0", 600 KB more gives "0 things, 600 KB", and three more things are told with
// any amount of memory. Before the first census the comparison is with zeros.
std::string GetGrowth(const CFieldMapManager& field)
{
    constexpr std::ptrdiff_t kSlackBytes = 512 * 1024;
    const Census now = TakeCensus(field);
    if (now.things == g_census.things && now.bytes < g_census.bytes + kSlackBytes)
        return "0";
    return std::to_string(now.things - g_census.things) + " things, " +
           std::to_string((now.bytes - g_census.bytes) / 1024) + " KB";
}

// The kills of a floor's results in the file, the one with the most money first.
std::string ReadFloorRecord(const std::string& argument)
{
    const int floor = std::stoi(argument);
    CFloorRecords records;
    records.Load(floor);
    std::string kills;
    // Entries without a date are passed over. A floor without a record and a record without dated
    // entries both give "none".
    if (const FLOORRECORD* record = records.Find(floor))
        for (const FLOORRECORD::MoneyEntry& entry : record->byMoney)
            if (entry.date.IsSet())
                kills += (kills.empty() ? "" : " ") + std::to_string(entry.kills);
    return kills.empty() ? "none" : kills;
}

// As if the run had been suspended above that floor.
bool SuspendRunAt(const std::string& floor)
{
    // The comparison serves as the index: 1 in the Diravi mode, 0 in any other.
    DUNGEONRUNSTATE& run = CBattleCommon::g_battleStatus.dungeonRuns[g_gameMode == GameMode::Diravi];
    run.currentFloor = run.suspendedFloor = std::stoi(floor);
    return true;
}

} // namespace

// The words from "floor" on do not go through ReadField and so answer without a party on a map.
// "walking" is 1 as long as a goal is set, even while the steering rests.
const std::vector<PlayWord> g_fieldPlayWords = {
    {"place", ReadField<GetPlace>},
    {"area", ReadField<GetAreaId>},
    {"revealed", ReadField<ListRevealedAreas>},
    {"view", ReadField<GetView>},
    {"stamina", ReadField<GetStamina>},
    {"enemies", ReadField<CountEnemies>},
    {"chasers", ReadField<CountChasers>},
    {"chests", ReadField<CountChests>},
    {"growth", ReadField<GetGrowth>},
    {"floor", [](const std::string&) { return std::to_string(GetFloorNo()); }},
    {"landing",
     [](const std::string&) { return g_selectStage ? std::to_string(g_selectStage->GetSelectedFloor()) : "none"; }},
    {"record", ReadFloorRecord},
    {"walking", [](const std::string&) { return std::to_string(!g_goal.empty()); }},
    {"talk", [](const std::string&) { return std::to_string(GetFieldMobState().GetTalkTarget()); }},
};

// Only "suspended" and "seed" work without a party on a field map; the others then return false.
const std::vector<PlayOrder> g_fieldPlayOrders = {
    {"walk", OrderField<Walk>},          {"census", OrderField<KeepCensus>},
    {"suspended", SuspendRunAt},         {"calm", OrderField<RemoveEnemies>},
    {"enemy", OrderField<PutEnemy>},     {"stamina", OrderField<SetStamina>},
    {"ambush", OrderField<LayAmbushes>}, {"seed", SeedFloors},
};
