#pragma once

#include "battle/rule/BattleRewards.h"
#include "ui/Object.h"

class CBattleObject;
class CMeka;
class CUnit;

// The running battle: does once a frame what no single unit owns, and keeps what has been earned.
//
// Each BattleMode is a subclass (battle/mode); units ask it through the hooks below. There is one at a time, made by
// CreateBattleManager and known as m_opBattle. It draws nothing.
class CBattleManager : public CObject
{
public:
    void Update() override;
    void Release() override;

    // Units, gauges, screen and camera as a fight begins with them.
    virtual void ResetBattle();
    virtual void StartBattle() {}
    // Gives way to a script battle, and lets the script go on.
    virtual void EndBattle() {}
    virtual void OnEndBattle() {}
    // Ends a fight that is won, with all that it has earned. False when it is not.
    virtual bool SkipResult() { return false; }
    // Before another character becomes the leader or the partner.
    virtual void OnPlayersChange() {}
    virtual void LoadMechaGroupAssets(int group);
    virtual void ReleaseMechaGroupAssets(int group);

    // The fight is over but for its result: its units no longer do what the player presses.
    virtual bool IsDecided() const { return false; }
    virtual bool AllowUnitAction(const CMeka&) const { return true; }
    virtual void OnComboEnd(CMeka&) {}
    // Asked by a unit that is being knocked out; true saves it.
    virtual bool KeepUnitAlive(CMeka&) { return false; }
    virtual bool OnDefeatedUnitDown(CMeka&) { return false; }
    virtual void OnUnitReset(CMeka&) {}
    virtual void OnUnitFrame(CMeka&) {}
    virtual int GetUnitWeakPoint(const CMeka& unit) const;
    // The record has lost its unit.
    virtual void OnUnitRecordReleased(CUnit&) {}

    void ShowBattleResult();
    // Records and party take what the fight has left of the units.
    void SettleUnitRecords();
    void PlayBattleStartVoices();
    // The player and her partner aim at the nearest enemy.
    void LockNearestEnemy();
    void LockUnitOn(CMeka& unit, CBattleObject* target);
    // The map's layers are drawn anew a few frames from now.
    void RequestScrollReset();
    void ClearBattleScreen(bool deleteObjects);

    BattleGains m_gains;

protected:
    CBattleManager();

    // Computer units may attack after so many frames.
    void StartAttackGrace(int frames) { m_nAttackGraceFrames = frames; }
    void CancelScrollReset() { m_nScrollResetFrames = 0; }

private:
    void CountDownAttackGrace();
    void CountDownScrollReset();

    int m_nAttackGraceFrames = -1;
    int m_nScrollResetFrames = 0;
};

inline TObjectPointer<CBattleManager> m_opBattle;

namespace CBattleCommon
{
// Steps of the frame, before and behind the update of the objects. The first one also takes back the shake, blur and
// colours of the last frame. The second one pushes objects apart, checks the hits, moves the camera and plays the
// sounds that were asked for.
void UpdateBattleView();
void RunBattlePostUpdate();
} // namespace CBattleCommon
