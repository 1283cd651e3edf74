/*
 * Turns battle events into calls on the gauge manager, the overlay manager and the two combo
 * objects. SignUpBattleHud registers one static GameHud, and the battle then drives it through the
 * BattleHud overrides. Gauge and overlay calls go through the Gauges and Overlay helpers, which
 * drop a call when its manager is gone, so an event may come before OnPlayBegins or after a
 * release. The class has no fields: what it works on lives in global pointers.
 */
#include "battle/hud/GameHud.h"

#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/BattleInfoManager.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/hud/info/ComboTurn.h"
#include "battle/shot/AttackMemory.h"
#include "battle/stage/BattleHud.h"
#include "battle/unit/Meka.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

using namespace hud;

namespace
{

// Decides which widget answers what has happened. Either manager may be gone at any time.
class GameHud final : public BattleHud
{
public:
    void OnPlayBegins() override
    {
        // Called only for its side effect of making the manager; the returned reference is not
        // needed.
        GetGaugeManager();
        if (!m_opBattleInfoManager)
            m_opBattleInfoManager.Set(RegisterObject(std::make_unique<CBattleInfoManager>()));
    }
    void ReleaseGauges() override { Tell(&CObject::Release, m_opGaugeManager); }
    void ReleaseOverlay() override { Tell(&CObject::Release, m_opBattleInfoManager); }

    void OnBattleBegins() override { g_comboInfoList = std::make_unique<CComboInfoList>(); }

    void OnBattleReleased() override
    {
        // Clearing comes before the resets because OnBattleCleared skips a combo list that is
        // already gone, and Clear would then not run.
        OnBattleCleared();
        OnBattleEnded();
        g_comboInfoList.reset();
        g_comboTurn.reset();
    }

    void OnBattleReset() override
    {
        if (!HasBattleRules())
            return;
        CMeka* player = GetPlayerUnit();
        // The gauge appears without a slide, as the target was chosen before the reset and is no
        // news.
        if (player && player->GetTarget())
            ShowTarget(*player->GetTarget(), false);
        Gauges(&CGaugeManager::Refresh);
        // Does nothing when the gauge is already open or the mode is practice, so repeated resets
        // do not stack gauges.
        Gauges(&CGaugeManager::OpenStockExpGauge, true);
        Overlay(&CBattleInfoManager::CreateRadar);
        Overlay(&CBattleInfoManager::CreateEncountIcons);
        if (g_battleMode == BattleMode::Checker)
            Overlay(&CBattleInfoManager::ShowCheckerStart);
        // Scripts set up the pair before the battle has its mode.
        if (player && player->m_opPartner)
            OnPartnerSet(*player->m_opPartner);
        if (g_comboInfoList && !g_bAutoPlay)
            g_comboInfoList->Setup();
        if (g_comboTurn)
            g_comboTurn->BuildDisplay();
    }

    void OnBattleCleared() override
    {
        // Closes both main slots. The mini gauges and the stock gauge stay until OnBattleEnded.
        Gauges(&CGaugeManager::CloseAllMainGauges, true);
        Overlay(&CBattleInfoManager::Close);
        if (g_comboInfoList)
            g_comboInfoList->Clear();
    }

    void OnBattleEnded() override
    {
        // Only the player's slot; the target's is left to OnBattleCleared or to a target change.
        Gauges(&CGaugeManager::CloseMainGauge, true);
        Gauges(&CGaugeManager::CloseStockExpGauge, true);
        Gauges(&CGaugeManager::CloseMiniGauges);
    }

    void OnSwitchesChanged() override
    {
        Gauges(&CGaugeManager::Refresh);
        Overlay(&CBattleInfoManager::Refresh);
        // The entries go only if the display mode itself differs from the list's; a change of
        // other switches leaves them on screen.
        if (g_comboInfoList && g_comboInfoList->GetMode() != CBattleCommon::g_battleStatus.comboDisplayMode)
            g_comboInfoList->Clear();
    }

    void OnScriptFight(CMeka& unit, bool isOn) override
    {
        // Goes straight to the manager, past the HasBattleRules test in RefreshUnit below, so a
        // scripted fight gets gauges without battle rules.
        isOn ? Gauges(&CGaugeManager::RefreshUnit, unit) : Gauges(&CGaugeManager::OnUnitLeft, unit);
    }

    // Those who only act in a scene or walk about have no gauges.
    void RefreshUnit(CMeka& unit) override
    {
        if (HasBattleRules())
            Gauges(&CGaugeManager::RefreshUnit, unit);
    }
    void OnUnitArrived(CMeka& unit) override { Overlay(&CBattleInfoManager::AddRadarUnit, unit); }
    void OnUnitLeft(CMeka& unit) override { Gauges(&CGaugeManager::OnUnitLeft, unit); }
    void OnHpChanged(CBattleObject& object) override { Gauges(&CGaugeManager::OnHpSet, object); }
    void OnArmourHit(CMeka& unit) override { Gauges(&CGaugeManager::OnArmourHit, unit); }
    void OnHit(CBattleObject* attacker, CBattleObject& target) override
    {
        // The manager takes a CMeka as attacker, so the object is converted first; null is
        // accepted there.
        Gauges(&CGaugeManager::OnHit, AsUnit(attacker), target);
    }

    void OnDamage(CMeka&, int x, int y, int value) override
    {
        if (CBattleCommon::g_battleStatus.showsDamage)
            Overlay(&CBattleInfoManager::AddDamageValue, Point{x, y}, value);
    }

    void OnFirstTarget(CBattleObject& target) override
    {
        if (HasBattleRules())
            Gauges(&CGaugeManager::OpenMainGauge, target, true);
    }

    void OnTargetChanged(CMeka&, CBattleObject* target) override
    {
        // Losing the target slides its gauge out. A new target is shown only if the slot holds
        // another unit, so reporting the same one twice does not restart the slide.
        if (!target)
            Gauges(&CGaugeManager::CloseGaugeAt, CGaugeManager::Target, true);
        else if (m_opGaugeManager && m_opGaugeManager->GetGaugeUnit(CGaugeManager::Target) != target)
            ShowTarget(*target, true);
    }

    void OnMoveStarted(CMeka& unit, int slot, bool beginsCombo) override
    {
        const std::shared_ptr<AttackMemory>& log = unit.GetAttackMemory();
        if (g_comboInfoList)
        {
            // The update has to precede AddEntry, so that the move which begins a combo is added
            // after it.
            if (beginsCombo)
                g_comboInfoList->Update();
            g_comboInfoList->AddEntry(unit, log);
        }
        // The log may be null. The list is handed it as it is, but the serial can be read only
        // from a real one.
        if (g_comboTurn && log)
            g_comboTurn->Check(log->serial, slot);
    }

    void OnComboGrown(CMeka& unit) override { Overlay(&CBattleInfoManager::ShowComboInfo, unit); }
    void OnComboEnded(CMeka& unit) override { Overlay(&CBattleInfoManager::CloseComboPanels, unit); }

    void OnExciteShortage(CMeka& unit) override { Gauges(&CGaugeManager::SignalExciteShortage, unit); }
    void OnEvasionShortage(CMeka& unit) override { Gauges(&CGaugeManager::SignalEvasionShortage, unit); }
    void OnForceShortage(CMeka& unit) override { Gauges(&CGaugeManager::SignalForceShortage, unit); }
    void OnCallRefused(CMeka& heroine) override { Gauges(&CGaugeManager::SignalCallRefused, heroine); }
    void OnPartnerSet(CMeka& partner) override { Overlay(&CBattleInfoManager::AddPartnerAttackButton, partner); }
    void ShowPracticeMenu(bool isShown) override
    {
        Overlay(isShown ? &CBattleInfoManager::CreatePracticeMenu : &CBattleInfoManager::ReleasePracticeMenu);
    }

private:
    // Arguments are passed on as lvalues, so a unit reaches the manager by reference and is not
    // copied. Default arguments do not work through a member pointer, so callers must spell out
    // all of them.
    template <class Operation, class... Arguments>
    static void Gauges(Operation operation, Arguments&&... arguments)
    {
        if (m_opGaugeManager)
            (m_opGaugeManager.Get()->*operation)(arguments...);
    }

    template <class Operation, class... Arguments>
    static void Overlay(Operation operation, Arguments&&... arguments)
    {
        if (m_opBattleInfoManager)
            (m_opBattleInfoManager.Get()->*operation)(arguments...);
    }

    static void ShowTarget(CBattleObject& target, bool isAnimated)
    {
        // Only the gauge depends on battle rules; the lock cursor is attached in either case.
        if (HasBattleRules())
            Gauges(&CGaugeManager::OpenMainGauge, target, isAnimated);
        Overlay(&CBattleInfoManager::AttachLockCursor, target);
    }
};

} // namespace

void SignUpBattleHud()
{
    // Built on the first call and kept until the program exits, so the registered pointer stays
    // valid, and a second call registers the same object.
    static GameHud hud;
    SetBattleHud(&hud);
}

void HideBattleHud()
{
    Tell(&CObject::Hide, m_opGaugeManager, m_opBattleInfoManager);
}

void ShowBattleHud()
{
    Tell(&CObject::Show, m_opGaugeManager, m_opBattleInfoManager);
}
