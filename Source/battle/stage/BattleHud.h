#pragma once

class CBattleObject;
class CMeka;

// What a battle tells its displays: gauges, cursors, damage numbers, combo lists. It says what has happened, never
// which widget to make, and gets no answer; the widgets read the units themselves. As it stands here nothing is
// shown, and a battle runs all the same. Main thread only.
class BattleHud
{
public:
    virtual ~BattleHud() = default;

    // InitBattleMode and ReleaseBattleMode. Gauges go before the information overlay.
    virtual void OnPlayBegins() {}
    virtual void ReleaseGauges() {}
    virtual void ReleaseOverlay() {}

    // InitBattle and ReleaseBattle.
    virtual void OnBattleBegins() {}
    virtual void OnBattleReleased() {}
    // The units are ready to fight, for the first time or again (CBattleManager::ResetBattle).
    virtual void OnBattleReset() {}
    // The fight is over, and everything leaves the screen (CBattleManager::ClearBattleScreen).
    virtual void OnBattleCleared() {}
    // The fight gives way to the story (EndBattle).
    virtual void OnBattleEnded() {}
    // g_hudSwitch has changed.
    virtual void OnSwitchesChanged() {}
    // A script turns the rules of a fight on or off in its scene.
    virtual void OnScriptFight(CMeka&, [[maybe_unused]] bool isOn) {}

    // The unit's gauges are wanted, or show old values (CMeka::RefreshGauge).
    virtual void RefreshUnit(CMeka&) {}
    // An encounter has brought it.
    virtual void OnUnitArrived(CMeka&) {}
    // It is defeated for good, or leaves the field.
    virtual void OnUnitLeft(CMeka&) {}
    virtual void OnHpChanged(CBattleObject&) {}
    virtual void OnArmourHit(CMeka&) {}
    // `attacker` is the unit behind the attack, if there is one.
    virtual void OnHit([[maybe_unused]] CBattleObject* attacker, [[maybe_unused]] CBattleObject& target) {}
    // At a point in map pixels; -1 is a miss.
    virtual void OnDamage(CMeka&, [[maybe_unused]] int x, [[maybe_unused]] int y, [[maybe_unused]] int value) {}

    // The target that a battle begins with.
    virtual void OnFirstTarget(CBattleObject&) {}
    // A heroine has locked on to another object, or on to nothing.
    virtual void OnTargetChanged([[maybe_unused]] CMeka& heroine, [[maybe_unused]] CBattleObject* target) {}

    // Of the player's unit, by command slot. The first move of a combo comes with `beginsCombo`.
    virtual void OnMoveStarted(CMeka&, [[maybe_unused]] int slot, [[maybe_unused]] bool beginsCombo) {}
    virtual void OnComboGrown(CMeka&) {}
    virtual void OnComboEnded(CMeka&) {}

    // The excite gauge does not hold enough for a technique, or for an evasion.
    virtual void OnExciteShortage(CMeka&) {}
    virtual void OnEvasionShortage(CMeka&) {}
    // Nor the force gauge for the burst move; told in each frame in which both buttons count as pressed.
    virtual void OnForceShortage(CMeka&) {}
    // The partner does not come when she is called; told as often.
    virtual void OnCallRefused([[maybe_unused]] CMeka& heroine) {}
    // The unit has become somebody's partner.
    virtual void OnPartnerSet(CMeka&) {}
    virtual void ShowPracticeMenu([[maybe_unused]] bool isShown) {}
};

BattleHud& GetBattleHud();
// The displays sign up at start-up; null takes them away again.
void SetBattleHud(BattleHud* hud);
