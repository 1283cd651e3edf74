/*
 * Lets scripts start, query, change and end field maps through numbered commands. Those that need
 * a running field are wrapped by OnField, which asks RequireField for the manager at each call and
 * answers a default value when there is none. The first such miss may set off a repair and a
 * message to the player, and g_isRepairTried keeps later misses quiet until a field is found or a
 * map is started. Commands that only touch stored data go to CFieldMapData and need no manager.
 */
#include "command/FieldCommands.h"

#include "adv/command/JumpCommands.h"
#include "base/Format.h"
#include "engine/platform/file/IniFile.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "host/dialog/Desktop.h"
#include "host/dialog/Dialogs.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <functional>

using namespace fieldmap;
using CBattleCommon::g_battleStatus;

namespace
{

constexpr char kUsualSupportPage[] = "https://example.org/emberquill/support";

// Since the last field map.
bool g_isRepairTried = false;
const GlobalState kState(g_isRepairTried);

CFieldMapData& GetData()
{
    return CFieldMapData::GetInstance();
}

// A field script builds its map at marker 0.
bool RepairFieldMapData()
{
    // Nothing to mend when the battle status names a map and the manager exists.
    if (g_battleStatus.fieldMap >= 0 && g_fieldMapManager)
        return true;
    const std::string script = g_stateMap.GetString(key::ScriptFileName);
    // Only a script whose name begins with "Field" can rebuild its map. From another one the
    // repair fails, and the player is told so.
    if (!script.starts_with("Field"))
        return false;
    CallParameters values;
    // The first two parameters are given as 0; the rest stay marked as omitted, so that they don't
    // pass for real zeros.
    values.fill(kOmittedParameter);
    values[0] = values[1] = 0;
    CallScript(script, 0, values);
    // Success here means that the script was called, not that a map is already there.
    return true;
}

// An entry in Support.ini in the user's folder takes the place of the built-in page.
std::string GetSupportPage()
{
    return CINIFile(g_userDataFolder + "Support.ini").GetString("Support", "Page", kUsualSupportPage);
}

void TellOfDamage(bool isRepaired)
{
    using host::Buttons, host::Icon;
    if (isRepaired)
        host::MessageBox("フィールドマップ情報が破損しているため、修復を行いました。", {}, Buttons::Ok,
                         Icon::Information);
    else
        host::MessageBox("フィールドマップ情報が破損しており、その修復に失敗しました。", {}, Buttons::Ok, Icon::Error);

    const std::string page = GetSupportPage();
    const std::string question = std::string("不具合の原因を調査いたしますので、宜しければ弊社サポートページ\n（") +
                                 page +
                                 "）から\n不具合の発生状況などをお送りください。\n大変ご迷惑をおかけいたします。\n\n"
                                 "サポートページを開きますか？";
    // The order matters: the page is opened only after a Yes, and the last message appears only if
    // opening it succeeded.
    if (host::MessageBox(question, g_systemData.title, Buttons::YesNo) == host::Answer::Yes &&
        host::OpenWebAddress(page))
        host::MessageBox("サポートページを開きました。", g_systemData.title);
}

// Null without a field; then the game tries once to get it back.
CFieldMapManager* RequireField()
{
    // A field that is there rearms the repair, so that a later loss is mended and reported again.
    if (g_fieldMapManager)
        g_isRepairTried = false;
    else if (!g_scriptLoadPending && g_gameMode != GameMode::Checker && !std::exchange(g_isRepairTried, true))
    {
        // std::exchange sets the flag while testing it, before the message boxes open, so a
        // command that runs meanwhile starts no second repair. It stands last in the condition, so
        // a pending load or the checker mode doesn't use up the one attempt.
        TellOfDamage(RepairFieldMapData());
        // Even after a successful repair this command goes without a field and answers its
        // default.
        return nullptr;
    }
    return g_fieldMapManager.Get();
}

// The manager is looked up at each call, never stored, as it can be released between two commands.
// Result() gives 0, false or, for void, nothing.
template <auto Operation, class Result, class... Arguments>
Result CallOnField(Arguments... arguments)
{
    CFieldMapManager* const field = RequireField();
    return field ? std::invoke(Operation, *field, arguments...) : Result();
}

// OnField passes the operation twice: as a template argument, which is what gets called, and as a
// function argument, from which the result and parameter types are deduced. What comes back is a
// plain function with concrete types for the command table.
template <auto Operation, class Result, class... Arguments>
constexpr auto Bind(Result (CFieldMapManager::*)(Arguments...))
{
    return CallOnField<Operation, Result, Arguments...>;
}

// For const getters without arguments; a const operation that takes some has no overload here.
template <auto Operation, class Result>
constexpr auto Bind(Result (CFieldMapManager::*)() const)
{
    return CallOnField<Operation, Result>;
}

// The manager is kept out of Arguments, so a script's first value lands in the function's second
// parameter.
template <auto Operation, class Result, class... Arguments>
constexpr auto Bind(Result (*)(CFieldMapManager&, Arguments...))
{
    return CallOnField<Operation, Result, Arguments...>;
}

// A command that needs the field: an operation of the manager, or a function that takes that first. Without a field
// the answer is 0.
template <auto Operation>
constexpr auto OnField = Bind<Operation>(Operation);

void StartFieldMapAt(int mapNo)
{
    g_stateMap.m_mapInt[key::PanelsHidden] = 1;
    // A new map earns a repair attempt of its own.
    g_isRepairTried = false;
    CreateFieldMapManager().LoadMap(mapNo);
}

void RestartUpdate(CFieldMapManager& field)
{
    field.RestartUpdate();
}

// Not wrapped in OnField: ending a field that isn't there has to do nothing, whereas RequireField
// would try to repair it.
void EndFieldMap()
{
    if (g_fieldMapManager)
        g_fieldMapManager->Release();
}

void WarpParty(CFieldMapManager& field, int unitId, int column, int row)
{
    field.PlaceLeader(unitId, {column, row}, false);
}

void UpdatePartnerUnit(CFieldMapManager& field, int unitId)
{
    field.SetPartner(unitId);
}

// Axis picks the column or the row at compile time, so two commands share this body. The answer 0
// also stands for a missing map or area, which a script can't tell from a real 0; only the missing
// area is traced.
template <int GridPlace::*Axis>
int GetAreaPlace(CFieldMapManager& field, int areaId)
{
    if (!field.GetMap())
        return 0;
    if (const CArea* area = field.GetMap()->FindArea(areaId))
        return area->GetPlace().*Axis;
    field.TraceMissing(Format("area %d", areaId));
    return 0;
}

// Get picks the start or the exit and Axis the coordinate, which makes four commands of one body.
template <GridPlace (CFieldMap::*Get)() const, int GridPlace::*Axis>
int GetFloorPlace(CFieldMapManager& field)
{
    return field.GetMap() ? (field.GetMap()->*Get)().*Axis : 0;
}

void AddFieldObject(CFieldMapManager& field, int type, int column, int row, int extra)
{
    constexpr int kFirstType = 2;
    // The order is fixed by the numbers that scripts use, which begin at 2: type 2 is entry 0, a
    // wall, type 5 is entry 3, a warp stone, and type 9 is entry 7, a save point. A new kind
    // belongs at the end, or the old numbers shift.
    static constexpr PlacementKind kKinds[] = {
        PlacementKind::Wall,      PlacementKind::Door,        PlacementKind::PermanentRelayPoint,
        PlacementKind::WarpStone, PlacementKind::DamageFloor, PlacementKind::Sign,
        PlacementKind::Nothing,   PlacementKind::SavePoint,
    };
    // Types below 2 or above 9 are ignored; this check keeps the index below inside the table.
    if (type < kFirstType || type - kFirstType >= std::ssize(kKinds))
        return;
    field.CheckPlace({column, row}, "AddFieldEvent");
    field.AddObject(kKinds[type - kFirstType], {column, row}, extra);
}

// The party has commands of its own.
void AddFieldUnit(int mapNo, int kind, int enemyNo, int column, int row)
{
    if (UnitKind{kind} == UnitKind::Leader || UnitKind{kind} == UnitKind::Partner)
        return;
    // The stored data gets the unit whichever map is meant. The running field is told only if it
    // shows that very map.
    const UnitStatusPointer status = GetData().PlaceScriptUnit(mapNo, UnitKind{kind}, enemyNo, {column, row});
    if (g_fieldMapManager && g_fieldMapManager->GetMapNo() == mapNo)
        g_fieldMapManager->AddUnit(status);
}

void AddEvent(int eventId, int order, int kind, int key, int key2)
{
    GetData().AddEvent(eventId, order, EventKind{kind}, key, key2);
}

bool IsEventSource(CFieldMapManager& field, int eventId)
{
    const EVENTENTRY* entry = GetData().FindEvent(eventId);
    // An event that isn't in the stored data answers false before the field is asked.
    return entry && field.IsEventSource(*entry);
}

} // namespace

void AddFieldCommands()
{
    // 717 to 719 read the battle status directly, so they answer without a manager and never set
    // off a repair. The same goes for the lambdas that use GetData().
    AddCommands({
        {706, StartFieldMapAt},
        {707, +[] { StartFieldMapAt(FieldMapNo::Random); }},
        {708, OnField<WarpParty>},
        {709, OnField<UpdatePartnerUnit>},
        {710, OnField<&CFieldMapManager::SetUnitFacing>},
        {711, OnField<GetAreaPlace<&GridPlace::column>>},
        {712, OnField<GetAreaPlace<&GridPlace::row>>},
        {713, OnField<GetFloorPlace<&CFieldMap::GetStart, &GridPlace::column>>},
        {714, OnField<GetFloorPlace<&CFieldMap::GetStart, &GridPlace::row>>},
        {715, OnField<GetFloorPlace<&CFieldMap::GetExit, &GridPlace::column>>},
        {716, OnField<GetFloorPlace<&CFieldMap::GetExit, &GridPlace::row>>},
        {717, +[] { return g_battleStatus.column; }},
        {718, +[] { return g_battleStatus.row; }},
        {719, +[] { return g_battleStatus.fieldMap; }},
        {720, OnField<&CFieldMapManager::GetLeaderArea>},
        {721, OnField<&CFieldMapManager::GetLeaderOffset>},
        {722, OnField<&CFieldMapManager::ShowInfo>},
        {723, OnField<RestartUpdate>},
        {724, OnField<&CFieldMapManager::EndBattle>},
        {725, EndFieldMap},
        {726, +[](int mapNo) { GetData().RemoveUnitsOfMap(mapNo); }},
        {728, +[](int mapNo) { GetData().PopulateMap(mapNo); }},
        {729, OnField<AddFieldObject>},
        {730, AddFieldUnit},
        {731, +[](int unit) { GetData().SpawnUniqueUnit(unit); }},
        {732, +[](int unit) { GetData().RemoveUniqueUnit(unit); }},
        {734, OnField<&CFieldMapManager::ApplyDefeatPenalty>},
        {735, AddEvent},
        {736, +[] { GetData().ClearEvents(); }},
        {737, +[](int eventId) { GetData().RemoveEvents(eventId); }},
        {740, OnField<&CFieldMapManager::GetResultEvent>},
        {741, OnField<IsEventSource>},
    });
}
