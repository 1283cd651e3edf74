#pragma once

#include "battle/rule/BattleManager.h"
#include "battle/unit/Unit.h"
#include "engine/platform/file/MapData.h"
#include "waza/unit/Loadout.h"

#include <vector>

struct BattleModeRow;

// PartyConfig::practiceCpuGuard.
namespace PracticeGuard
{
enum : int
{
    Normal = 0,
    Full = 1,     // the target's excite gauge stays full
    WeakOpen = 2, // and its weak point is open
};
}

// PartyConfig::practiceCpuMode.
namespace PracticeCpu
{
enum : int
{
    Still = 0,
    Moving = 1,
    Jumping = 2,
    Attacking = 3,
};
}

// The training ground: leader and partner against one target, under the party's practice settings. It has no
// outcome and lasts until the camp is left. A run begins anew on request, and when the player comes back from a menu
// with other heroines or other equipment.
class CPractice : public CBattleManager
{
public:
    CPractice();

    void Update() override;
    void Release() override;
    void StartBattle() override { StartRun(); }

    bool AllowUnitAction(const CMeka& unit) const override;
    void OnComboEnd(CMeka& unit) override;
    bool KeepUnitAlive(CMeka& unit) override;
    bool OnDefeatedUnitDown(CMeka& unit) override;
    void OnUnitReset(CMeka& unit) override;
    void OnUnitFrame(CMeka& unit) override { OnUnitReset(unit); }
    int GetUnitWeakPoint(const CMeka& unit) const override;

    // Takes up what has changed since the run began.
    void SyncCharacters();
    void RequestRestart() { m_restartRequest = true; }
    // Over the menus that do not lead back to the party menu.
    void TellWayBack(int menu);
    // Units and unit groups go, as a save needs it; the next run brings them back.
    void ReleasePracticeAssets();
    // The state map as it was, and back into the running one what practice has changed there: a save holds the scene.
    const CMapData& GetScene() const { return m_scene; }
    void RecordScene() const;

    // Which of its algorithms the target follows; the first one for a number that it does not have.
    void SetTargetWaza(int index);
    CMeka* GetTarget() const;

    bool m_ownsBattlePlay = false; // battle play was set up for this practice, and ends with it

private:
    // A unit group with what it was loaded for, so that exactly that is released again.
    struct HeldGroup
    {
        int number = -1;
        MekaAssets assets;
        Loadout loadout;

        // The new one first: what both need stays in memory.
        void Hold(int group, const MekaAssets& wanted);
        void Release();
    };

    void TakeInput();
    void OpenMenu(int type);
    void TakeWayBackAway();
    bool HasPartyChanged() const;
    void LoadGroups();
    void StartRun();
    void DeleteRunRecords();
    CMeka* PutPlayer(int player, int x, int y, int z);
    void PutTarget(int x);
    void ApplyCpuMode();

    HeldGroup m_leader;
    HeldGroup m_partner;
    HeldGroup m_targetGroup;
    std::vector<UnitHandle> m_runRecords;
    TObjectPointer<CMeka> m_target;
    int m_cpuWazaIndex = 0;
    int m_seenEquipment = 0; // BATTLESTATUS::equipmentChanges when the groups were loaded
    bool m_restartRequest = false;
    bool m_bTellsWayBack = false; // a notice over the party menu
    CMapData m_scene;
};

extern const BattleModeRow g_practiceMode;

// Null while there is none.
CPractice* GetPractice();

// The row of PendingAction::EnterPractice: begins practice, or comes back to it from the weapon menu.
bool EnterPractice();
// Its part as a MenuCompanion.
void TellWayBackToPractice(int menu);
// Battle play is left as practice has found it. Nothing in other modes.
void EndPractice();

namespace CBattleCommon
{
// When the heroine takes part, or is negative.
void RequestPracticeRestart(int heroine);
} // namespace CBattleCommon
