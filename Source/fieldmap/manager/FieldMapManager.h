#pragma once

#include "fieldmap/map/FieldMapFile.h"
#include "fieldmap/object/Se.h"
#include "fieldmap/state/UnitStatus.h"
#include "state/WaitHold.h"
#include "ui/Object.h"

#include <array>
#include <memory>
#include <vector>

class CAnvelt;

namespace fieldmap
{

class CDoor;
class CFieldMap;
class CGroupRoom;
class CInfo;
class CMiniMap;
class CRelayPoint;
class CTreasure;
struct EVENTENTRY;

// Effects of weapons and costumes that count on the field.
namespace FieldSkill
{
enum : int
{
    Mapping = 1, // the mini map shows all areas that are not secret
    HearsSecrets = 2,
    HealOnTheWay = 3,
    SafeSteps = 4, // no damage floors
};
}

// What a script finds as the event when it gets its turn, beside the ids of its own events.
namespace FieldResult
{
enum : int
{
    None = -1, // after a walk: an encounter
    FloorLeft = -2,
};
}

// Runs the exploration screen: loads a map with its objects and units, turns the player's input into steps of the
// party, gives the enemies their turns, and hands control to the script when something happens that is the script's.
// All that it makes are its children. Without a map its operations do nothing.
//
// A script's round: ShowInfo, RestartUpdate, and when the wait word lets it run again, GetResultEvent.
class CFieldMapManager final : public CObject
{
public:
    using Units = std::vector<TObjectPointer<CUnit>>;

    CFieldMapManager();
    ~CFieldMapManager() override;

    void Update() override;
    // The party leaves the map, and with it its script units and all enemies but the named ones.
    void Release() override;

    // In place of everything that was there. False, and the player is told, when the map cannot be had.
    bool LoadMap(int mapNo);
    void AddObject(PlacementKind kind, GridPlace place, int extra);

    CFieldMap* GetMap() const;
    int GetMapNo() const { return m_nMapNo; }
    CMiniMap* GetMiniMap() const;
    bool IsFieldCovered() const;
    // False while the script has its turn.
    bool HasTurn() const { return m_pfnStep != nullptr; }

    // The party (FieldMapManagerUnits.cpp). Ids are those of their battle records. A leader who is there already
    // is moved; a new one on a dungeon floor begins at its start, unless `keepsPlace`.
    void PlaceLeader(int unitId, GridPlace place, bool keepsPlace);
    void SetPartner(int unitId);
    // From their records, after a load.
    void SetPlayer(const UnitStatusPointer& status);
    void SetPartner(const UnitStatusPointer& status);
    // After others have been chosen.
    void ChangeLeader();
    void ChangePartner();

    CUnit* GetLeader() const;
    CUnit* GetPartner() const;
    int GetLeaderArea() const; // -1 without a leader
    int GetLeaderOffset() const;
    bool IsLeaderOnSavePoint() const;

    // Everybody else. Removing leaves the records alone.
    void AddUnit(const UnitStatusPointer& status);
    void RemoveUnit(CUnit& unit);
    void RemoveHostileUnits();
    void RemoveAllUnits();
    CUnit* FindUnit(int id) const;
    void SetUnitFacing(int id, int degrees);
    std::vector<CUnit*> GetEnemies() const;

    // Around a save.
    void StoreUnitStates() const;
    void RestoreUnitStates();

    // Between field and script.
    void ShowInfo();
    void PauseAfterTalk(); // the key that ends the last line is no step and no word
    // Not after a step when a game has been loaded: the party stands where it stood, and no trap springs again.
    void RestartUpdate(bool isAfterStep = true);
    // The script goes on, and finds that event.
    void EndField(int resultEvent);
    int GetResultEvent() const { return m_nResultEvent; }
    // Its condition holds now.
    bool IsEventSource(const EVENTENTRY& entry) const;
    // Notes for whoever makes the game: that the map has no "area 7", and that it lacks a place for "event 2".
    void TraceMissing(const std::string& what) const;
    void CheckPlace(GridPlace place, const std::string& whose) const;

    // Battles (FieldMapManagerBattle.cpp).
    bool IsInEncounter() const { return m_pfnStep == &CFieldMapManager::SeqEncounter || m_opBattleIn; }
    // Who fights, in the order of their arrival.
    const Units& GetBattleList() const { return m_battleList; }
    void SelectBattleMap();
    // After a victory.
    void EndBattle();
    void ApplyDefeatPenalty();
    // For a battle that begins again from a saved game.
    void RebuildBattleList();
    void CheckRoomAmbush(CGroupRoom& room);

    // Null without the sound.
    CSe* PlayFieldSe(FieldSe sound, CObject* source = nullptr, bool loops = false);
    CSe* CreateSe(const std::shared_ptr<CWave>& sound, CObject* source, bool loops);

private:
    void LoadAssets();
    void ReleaseAssets();
    void ReleaseMap();
    void ReleaseParty();
    bool CreateMap();
    void Populate();
    void CreateObject(const FieldMapFile::ObjectPlacement& placement);
    void CreateRelayPoint(Column& column, bool isPermanent);
    void CreateTreasures();
    void ShowOverlay(bool isShown);
    void RefreshLevelLabels() const;
    void WarpParty(Column& column);
    void ApplyFieldSkills();
    void RefreshLeader();
    CUnit* CreateUnit(const UnitStatusPointer& status);
    std::vector<CUnit*> GetAllUnits() const;

    // Steps: one runs each frame (FieldMapManagerWalk.cpp).
    void SeqField();
    void Explore(std::uint32_t press); // what waited for the end of a step, or none
    void SeqLookAround();
    void SeqMoveDone();
    void SeqMenuWait();
    void BeginMenuWait();
    Column* ReadDirection(std::uint32_t press);
    Column* GoSideways(int direction);
    Column* GoUpOrDown(int direction, bool isJustPressed);
    bool AcceptStep(const Column& target);
    void Move(Column* target);
    bool IsWalkedTo(const Column& column) const;
    void MoveParty(Column& target);
    void MoveEnemies(const Column* from, const Column* to);

    // What the party meets (FieldMapManagerEvents.cpp).
    bool Interact();
    bool UseOccupant(Column& column);
    bool UseRelayPoint(CRelayPoint& point);
    bool ReadSign(const Column& column);
    bool AddressFront();
    void CheckEventPlaces() const;
    bool EndAtScriptEvent(); // true when there is one for where she stands
    void ArrivalCheck(bool isRealStep);
    bool SightingCheck();
    bool ContactCheck();
    bool TryExitLink(const Column& column, int direction);
    bool TakeExit(int exitId);
    void LeaveRandomMap();
    void SeqItemGet();
    void SeqPopupClose();
    void SeqDamageFloor();

    void StartEncounter(CUnit& enemy);
    void SeqEncounter();
    void SeqBattleWait() {} // the battle and the script go on from here
    void SeqRoomAmbush();
    void SeqPenaltyMessage();
    void BattleIn();
    bool JoinsBattle(CUnit& enemy) const;
    void MakeBattleList(); // in the order of their arrival
    void FireDefeatEvents(const std::vector<CUnit*>& defeated) const;
    void ShowDefeat(const CUnit& enemy);
    void OpenClearedRoom() const;

    void (CFieldMapManager::*m_pfnStep)() = nullptr; // null while the script has its turn
    int m_nMapNo = FieldMapNo::None;
    int m_nResultEvent = FieldResult::None;

    std::array<std::shared_ptr<CWave>, static_cast<int>(FieldSe::Count)> m_sounds;
    std::vector<int> m_loadedGroups;
    std::unique_ptr<CAnvelt> m_defeatEffect;

    TObjectPointer<CFieldMap> m_opFieldMap;
    TObjectPointer<CMiniMap> m_opMiniMap;
    TObjectPointer<CInfo> m_opInfo;
    TObjectPointer<CUnit> m_opPlayer;
    TObjectPointer<CUnit> m_opPartner;
    Units m_enemies; // and passive units
    Units m_battleList;
    std::vector<TObjectPointer<CRelayPoint>> m_relayPoints;
    std::vector<TObjectPointer<CDoor>> m_doors;

    TObjectPointer<CTreasure> m_opTreasure; // that is being opened
    TObjectPointer<CUnit> m_opTalkTarget;
    TObjectPointer<CUnit> m_opEncounterEnemy;
    TObjectPointer<CFieldMapObject> m_opSign; // that is being read
    CObjectPointer m_opBattleIn;              // the swirl, which needs the field's picture
    CWaitHold m_penaltyHold;

    std::uint32_t m_nPress = 0;    // that waits for the end of the step
    std::uint32_t m_nHeldWays = 0; // up and down, as they were in the frame before
    Point m_lookSpeed;
    // Frames.
    int m_nInputPause = 0;
    int m_nMovePause = 0;          // of the enemies, unless the party moves
    int m_nEncounterCountdown = 0; // below 0 it has led to a battle
    int m_nAmbushCountdown = 0;
    // Keys that must be released before they count again.
    bool m_isDirectionLatched = false;
    bool m_isVerticalLatched = false;
};

// Null while there is no field.
inline TObjectPointer<CFieldMapManager> g_fieldMapManager;

CFieldMapManager& CreateFieldMapManager();

// Null without one.
CFieldMap* GetShownMap();
// What is on the column has changed.
void RefreshMiniMapCell(const Column* column);

// Where the running hunt leads; FieldMapNo::None without one. The quests sign up at start-up.
inline int (*g_takeQuestMapNo)() = [] { return int{FieldMapNo::None}; };

} // namespace fieldmap
