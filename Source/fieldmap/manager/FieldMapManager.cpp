/*
 * Sets up and takes down the exploration screen, and passes the turn between field and script.
 * LoadMap clears the old map, creates the new one and fills it with objects, units and chests.
 * m_pfnStep is the state shared by the rest: Update runs the step it points to, and null means
 * that the script has its turn. ShowInfo prepares the screen, RestartUpdate starts the steps, and
 * EndField stops them and leaves a result for the script.
 */
#include "fieldmap/manager/FieldMapManager.h"

#include "adv/command/SceneCommands.h"
#include "adv/menu/MenuManager.h"
#include "base/Random.h"
#include "battle/rule/BattleEventManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/battle/FieldMapBattle.h"
#include "fieldmap/manager/FieldScene.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/overlay/AchievementGauge.h"
#include "fieldmap/overlay/Info.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "game/GameManager.h"
#include "game/HeldKeys.h"
#include "game/party/BattleStatus.h"
#include "host/dialog/Dialogs.h"
#include "state/BattleScene.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"
#include "waza/asset/Anvelt.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <numeric>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

// Relay points appear on fixed maps once the story has come so far.
constexpr int kStoryFlag = 269;
constexpr int kStoryWithRelayPoints = 53;

constexpr int kPauseAfterTalk = 10;

void ResetZoom()
{
    const Point center = GetScreenCenter();
    GetScreenEffects().SetScreenZoom(0, g_battleStatus.fieldZoom, g_battleStatus.fieldZoom, center.x, center.y);
}

// A hunt never leads to a dungeon floor.
int TakeQuestMap()
{
    const int mapNo = g_takeQuestMapNo();
    return IsFixedMap(mapNo) ? mapNo : FieldMapNo::None;
}

void TellOfMissingMap(int mapNo)
{
    const FIELDMAPINFO* info = GetFieldTables().maps.Find(mapNo);
    // With a row the file can be named; without one the map number is all there is to show.
    if (info)
        Trace("%s is missing or damaged", info->MapFile.c_str());
    else
        TraceMissingRow("FieldMap", mapNo);
    host::MessageBox("フィールドマップを読み込めません。\n" +
                         (info ? info->MapFile : "マップ番号 " + std::to_string(mapNo)),
                     {}, host::Buttons::Ok, host::Icon::Error);
}

} // namespace

CFieldMapManager& CreateFieldMapManager()
{
    if (!g_fieldMapManager)
        g_fieldMapManager = RegisterObject(std::make_unique<CFieldMapManager>());
    return *g_fieldMapManager;
}

CFieldMap* GetShownMap()
{
    return g_fieldMapManager ? g_fieldMapManager->GetMap() : nullptr;
}

void RefreshMiniMapCell(const Column* column)
{
    // Does nothing without a manager, a mini map or a column, so callers needn't check.
    if (CMiniMap* miniMap = g_fieldMapManager ? g_fieldMapManager->GetMiniMap() : nullptr; miniMap && column)
        miniMap->QueueCell(*column, false);
}

CFieldMapManager::CFieldMapManager()
{
    LoadAssets();
}

CFieldMapManager::~CFieldMapManager() = default;

void CFieldMapManager::LoadAssets()
{
    for (const EnemyUnitInfoRow& enemy : g_gameTables.enemies)
    {
        if (CMekaGroup* group = FindMekaGroup(enemy.unitGroup))
        {
            group->LoadStatus();
            // A group shared by two enemies is loaded and listed twice, so ReleaseAssets gives
            // back as many loads as were made.
            m_loadedGroups.push_back(enemy.unitGroup);
        }
    }
    // Without the tables of battle play m_defeatEffect stays null, which its users have to allow
    // for.
    if (!g_battleModeReady)
        return;
    m_defeatEffect = std::make_unique<CAnvelt>();
    m_defeatEffect->InitWazaFlags();
    m_defeatEffect->AddWaza(kDefeatEffectGroup, kDefeatEffectMove);
    m_defeatEffect->Load(AssetKind::All);
}

// The tables of battle play may have gone before the field.
void CFieldMapManager::ReleaseAssets()
{
    if (m_defeatEffect && g_battleModeReady)
        m_defeatEffect->Release(AssetKind::All);
    // Looked up again by number, since a group may no longer be found by now.
    for (const int number : m_loadedGroups)
        if (CMekaGroup* group = FindMekaGroup(number))
            group->ReleaseStatus();
}

void CFieldMapManager::Release()
{
    if (IsReleased())
        return;
    // ReleaseMap spares this overlay, so it has to be hidden here.
    if (m_opInfo)
        m_opInfo->Hide();
    ReleaseMap();
    // The records go after the units that were made from them. ReleaseMap leaves m_nMapNo alone,
    // so it still names the map being left.
    CFieldMapData::GetInstance().RemoveScriptUnits(m_nMapNo);
    CFieldMapData::GetInstance().RemoveTableEnemies(m_nMapNo);
    g_battleStatus.fieldMap = g_battleStatus.column = g_battleStatus.row = -1;
    m_penaltyHold.End();
    ReleaseAssets();
    CObject::Release();
    if (g_objectManager)
        g_objectManager->FlushDeadObjects();
}

CFieldMap* CFieldMapManager::GetMap() const
{
    return m_opFieldMap.Get();
}

CMiniMap* CFieldMapManager::GetMiniMap() const
{
    return m_opMiniMap.Get();
}

bool CFieldMapManager::IsFieldCovered() const
{
    const bool showsBattle = g_battleScene.hasManager && g_battleScene.hasMap && !g_activeTransition && !g_snap &&
                             !HasAnyScriptObject() && !g_battleStatus.battleSuspended;
    // Forced drawing overrides both reasons for being covered. While a battle is awaited the field
    // counts as covered only once the swirl has gone, because the swirl needs the field's picture.
    return !g_bForceFieldDraw && (showsBattle || (m_pfnStep == &CFieldMapManager::SeqBattleWait && !m_opBattleIn));
}

// Whatever points into the map goes before it.
void CFieldMapManager::ReleaseMap()
{
    ReleaseParty();
    RemoveAllUnits();
    // Goes through a copy, because releasing children can change the list they are in. The info
    // overlay and the sounds outlive the map; a sound that has begun may finish on the next one.
    for (const CObjectPointer& child : std::vector(GetChildren()))
        if (child && child != m_opInfo && !dynamic_cast<CSe*>(child.Get()))
            child->Release();
    m_battleList.clear();
    m_relayPoints.clear();
    m_doors.clear();
    CloseAchievementGauge(false); // it counts this map's areas
    // Keeps Update from running a step on the map that is gone, until RestartUpdate sets a new
    // one.
    m_pfnStep = nullptr;
}

bool CFieldMapManager::LoadMap(int mapNo)
{
    ReleaseMap();
    m_nMapNo = g_battleStatus.fieldMap = mapNo == FieldMapNo::OfQuest ? TakeQuestMap() : mapNo;
    for (int sound = 0; sound < std::ssize(m_sounds); ++sound)
        m_sounds[sound] = LoadFieldSe(FieldSe{sound});
    if (!CreateMap())
    {
        TellOfMissingMap(m_nMapNo);
        // The old map has been released by now, so a failed load leaves no map at all, and the
        // shared status must say so too.
        m_nMapNo = g_battleStatus.fieldMap = FieldMapNo::None;
        return false;
    }

    CFieldMap& map = *m_opFieldMap;
    m_opMiniMap = MakeChild<CMiniMap>(*this, map);
    RecordOverlay(Overlay::MiniMap);
    // During a state replay the map gets no objects, units or chests from here.
    if (!g_bStateReplay)
        Populate();
    ResetZoom();
    if (m_nMapNo == FieldMapNo::Random)
    {
        AddObject(PlacementKind::PermanentRelayPoint, map.GetExit(), 0);
        // Update adds one for each frame on a random floor, so the count begins anew with the
        // floor.
        GetFloorFrames() = 0;
    }
    return true;
}

bool CFieldMapManager::CreateMap()
{
    const bool isRandom = m_nMapNo == FieldMapNo::Random;
    // What was kept of the last random floor goes before a new one is made under the same map
    // number.
    if (isRandom)
        CFieldMapData::GetInstance().ClearRandomFloor();
    m_opFieldMap = MakeChild<CFieldMap>(*this);
    if (!(isRandom ? m_opFieldMap->CreateRandomMap() : m_opFieldMap->Load(m_nMapNo)))
    {
        m_opFieldMap->Release();
        return false;
    }
    // Only random floors choose their music here; a fixed map gets -1 and leaves what is playing.
    if (const int bgm = isRandom ? PickFloorBgm() : -1; bgm >= 0)
        PlayBgmNo(bgm);
    return true;
}

// A floor's enemies come after its walls and doors, on which none may stand.
void CFieldMapManager::Populate()
{
    CFieldMapData& data = CFieldMapData::GetInstance();
    for (const FieldMapFile::ObjectPlacement& placement : m_opFieldMap->GetPlacements())
        CreateObject(placement);
    // Has to come before the loop below, which makes units from the records of this map.
    if (m_nMapNo == FieldMapNo::Random)
        data.PlaceFloorEnemies(*m_opFieldMap);
    for (const UnitKind kind : {UnitKind::Enemy, UnitKind::Script})
        for (const UnitStatusPointer& status : data.GetUnits(m_nMapNo, kind))
            AddUnit(status);
    CreateTreasures();
}

void CFieldMapManager::AddObject(PlacementKind kind, GridPlace place, int extra)
{
    if (!m_opFieldMap)
        return;
    // Added to the map's own list as well as created, so the placements keep matching what stands
    // there.
    m_opFieldMap->AddPlacement({place, kind, extra});
    CreateObject({place, kind, extra});
}

void CFieldMapManager::CreateObject(const FieldMapFile::ObjectPlacement& placement)
{
    Column* column = m_opFieldMap->GetColumn(placement.place);
    // A placement outside the map is passed over.
    if (!column)
        return;
    switch (placement.kind)
    {
    case PlacementKind::Wall:
        MakeChild<CWall>(*this, *column, 0);
        break;
    case PlacementKind::WarpStone:
        if (CFieldMapData::GetInstance().IsWarpStoneAllowed(m_nMapNo, column->area->GetId()))
            MakeChild<CWarpStone>(*this, *column);
        break;
    case PlacementKind::Door:
    case PlacementKind::LockedDoor:
        // Both kinds are the same class: -1 marks the plain door, and a locked one is given the
        // number of its map.
        m_doors.push_back(MakeChild<CDoor>(*this, *column, 0, placement.kind == PlacementKind::Door ? -1 : m_nMapNo));
        break;
    case PlacementKind::DamageFloor:
        MakeChild<CDamageFloor>(*this, *column);
        break;
    case PlacementKind::Sign:
        MakeChild<CSign>(*this, *column);
        break;
    case PlacementKind::RelayPoint:
    case PlacementKind::PermanentRelayPoint:
        CreateRelayPoint(*column, placement.kind == PlacementKind::PermanentRelayPoint);
        break;
    case PlacementKind::SavePoint:
        MakeChild<CSavePoint>(*this, *column);
        break;
    default:
        break;
    }
}

void CFieldMapManager::CreateRelayPoint(Column& column, bool isPermanent)
{
    using State = CRelayPoint::State;
    // Random floors don't depend on the story; an occupied column stops a relay point on either
    // kind of map.
    if (column.occupant || (m_nMapNo != FieldMapNo::Random && GetScriptFlag(kStoryFlag) < kStoryWithRelayPoints))
        return;
    // The index is the number of points made so far, so a stone is found again only if the points
    // are created in the same order each time.
    const bool hasStone = CFieldMapData::GetInstance().HasRelayStone(m_nMapNo, static_cast<int>(m_relayPoints.size()));
    // A permanent point stays permanent whether or not a stone is recorded for it.
    const State state = isPermanent ? State::Permanent : hasStone ? State::Placed : State::Empty;
    m_relayPoints.push_back(MakeChild<CRelayPoint>(*this, column, state, CRelayPoint::kExitId));
}

// On other spots each time, when there are more than chests. Otherwise each finds its own state again.
void CFieldMapManager::CreateTreasures()
{
    const std::vector<FieldMapFile::TreasureSpot>& spots = m_opFieldMap->GetTreasureSpots();
    std::vector<std::size_t> chosen(spots.size());
    std::iota(chosen.begin(), chosen.end(), 0);
    // Shuffles the indices by swapping each with one at or before its own place.
    for (std::size_t i = 1; i < chosen.size(); ++i)
        std::swap(chosen[i], chosen[Rand() % (i + 1)]);
    // The limit cuts the shuffled list: of 10 spots a limit of 4 leaves four random ones, and a
    // limit of 20 leaves all ten. Without a table row every spot is kept.
    if (const FIELDMAPINFO* info = GetFieldTables().maps.Find(m_nMapNo))
        chosen.resize(std::clamp<int>(info->TreasureLimit, 0, chosen.size()));
    // Undoes the shuffle among those that are left. When all spots are used, each chest thus gets
    // the same index on every visit, and its state with it.
    std::ranges::sort(chosen);

    int index = 0;
    // The index rises only when a chest is made, so a spot outside the map leaves no gap in the
    // numbers.
    for (const std::size_t spot : chosen)
        if (Column* column = m_opFieldMap->GetColumn(spots[spot].place))
            MakeChild<CTreasure>(*this, *column, index++, spots[spot].value);
}

void CFieldMapManager::Update()
{
    // Counted before the checks below, so the frames also run on during the script's turn.
    if (m_nMapNo == FieldMapNo::Random)
        ++GetFloorFrames();
    if (g_battleMode == BattleMode::Practice)
        return;
    // Steps need a leader, except for the message about the penalty, which also runs without one.
    if (m_pfnStep && (m_opPlayer || m_pfnStep == &CFieldMapManager::SeqPenaltyMessage))
        (this->*m_pfnStep)();
}

void CFieldMapManager::ShowOverlay(bool isShown)
{
    for (CObject* overlay : {static_cast<CObject*>(m_opMiniMap.Get()), static_cast<CObject*>(m_opInfo.Get())})
        if (overlay)
            isShown ? overlay->Show() : overlay->Hide();
}

void CFieldMapManager::ShowInfo()
{
    if (!m_opFieldMap)
        return;
    ShowOverlay(true);
    RecordOverlay(Overlay::All);
    // Made once and kept through map changes, as ReleaseMap spares it.
    if (!m_opInfo)
        m_opInfo = MakeChild<CInfo>(*this);
    ResetZoom();

    if (m_opPlayer)
        m_opPlayer->CenterView(0);
    const bool hasLost = m_lpBattleEventManager && m_lpBattleEventManager->GetDecidingId() == FieldOutcome::Lost;
    // Reads the last result, so it must come before that is reset below. After a lost battle the
    // leader is shown lying down.
    if (m_opPlayer && m_nResultEvent == FieldResult::None && hasLost)
        m_opPlayer->LieDown();
    // Asks whether there was a talk or a sign, so it must come before both are cleared.
    if (m_opTalkTarget || m_opSign)
        PauseAfterTalk();

    m_opTalkTarget = m_opEncounterEnemy = nullptr;
    m_opSign = nullptr;
    m_pfnStep = nullptr;
    m_nResultEvent = FieldResult::None;
}

void CFieldMapManager::PauseAfterTalk()
{
    m_nInputPause = kPauseAfterTalk;
}

// Without a leader nobody would end the script's wait.
void CFieldMapManager::RestartUpdate(bool isAfterStep)
{
    if (!m_opPlayer)
        return;
    CheckEventPlaces();
    RefreshLeader();
    g_nWaitWord = WaitWord::Stopped;
    g_nControllerState = ControllerState::Play;
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    // On contact the field step isn't set, and whatever the contact has started stays in charge.
    if (ContactCheck())
        return;
    // Set before the arrival is checked, so that a step chosen there isn't overwritten.
    m_pfnStep = &CFieldMapManager::SeqField;
    ArrivalCheck(isAfterStep);
}

void CFieldMapManager::EndField(int resultEvent)
{
    // Stored before the wait word lets the script run, which then reads it through GetResultEvent.
    m_nResultEvent = resultEvent;
    m_pfnStep = nullptr;
    if (g_bMenuOpen)
    {
        CMenuManager::GetInstance().CloseAll();
        CMenuManager::GetInstance().OnMenuClosed();
    }
    ShowOverlay(false);
    RecordOverlay(Overlay::None);
    g_nWaitWord = WaitWord::Run;
    GetGameManager().SelectPlayState();
    LockHeldKeys();
}

CSe* CFieldMapManager::PlayFieldSe(FieldSe sound, CObject* source, bool loops)
{
    const int index = static_cast<int>(sound);
    // Answers null for a number outside the table of sounds.
    return index >= 0 && index < std::ssize(m_sounds) ? CreateSe(m_sounds[index], source, loops) : nullptr;
}

// One that loops goes with its source.
CSe* CFieldMapManager::CreateSe(const std::shared_ptr<CWave>& sound, CObject* source, bool loops)
{
    // A loop becomes a child of its source and ends with it. Other sounds belong to the manager,
    // where ReleaseMap leaves them alone.
    return sound ? MakeChild<CSe>(loops && source ? *source : *this, *sound, source, loops) : nullptr;
}

} // namespace fieldmap
