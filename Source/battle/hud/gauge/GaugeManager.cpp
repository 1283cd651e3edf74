/*
 * Creates the gauges as its children, finds the ones that concern a unit and passes events on to
 * them. Main gauges sit in two slots, mini gauges in a list searched by unit. The pointers empty
 * themselves when a gauge is released, so they are tested before use, and Update sweeps empty mini
 * entries. Main and stock gauges opened while m_bHidden is set are told to hide at once, so they
 * match those already hidden for a menu.
 */
#include "battle/hud/gauge/GaugeManager.h"

#include "battle/hud/gauge/ExciteGauge.h"
#include "battle/hud/gauge/HpGauge.h"
#include "battle/hud/gauge/LevelUpEffect.h"
#include "battle/hud/gauge/MainGauge.h"
#include "battle/hud/gauge/MiniGauge.h"
#include "battle/hud/gauge/MoneyGauges.h"
#include "battle/hud/gauge/RoundGauges.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <algorithm>
#include <utility>

using namespace hud;
using CBattleCommon::g_battleStatus;

namespace
{

// The order must match GaugeSprite, whose values index the loaded sprites.
constexpr const char* kSpriteFiles[] = {"HpGauge.spm", "ForceGauge.spm", "LibidoGauge.spm", "WeakPointGauge.spm",
                                        "ExciteGauge.spm"};
constexpr Point kMoneyPlace{150, 72};
constexpr int kComboListMargin = 200;

// The holder is empty at once, also while the gauge slides out.
void Dismiss(CObjectPointer& gauge, bool isAnimated)
{
    // The gauge must be told before the holder is emptied. An empty holder lets a successor take
    // the place while the old gauge is still sliding out.
    Tell(isAnimated ? &CObject::Close : &CObject::Release, gauge);
    gauge.Set(nullptr);
}

} // namespace

CGaugeManager& GetGaugeManager()
{
    if (!m_opGaugeManager)
        m_opGaugeManager.Set(RegisterObject(std::make_unique<CGaugeManager>()));
    return *m_opGaugeManager;
}

CGaugeManager::CGaugeManager()
{
    ReloadSprites();
}

void CGaugeManager::ReloadSprites()
{
    m_sprites = {};
    std::ranges::transform(kSpriteFiles, m_sprites.begin(), LoadSpriteWithPictures);
}

void CGaugeManager::Update()
{
    // The only place where the list shrinks; until then closed gauges leave empty entries, which
    // the other loops have to expect.
    std::erase_if(m_miniGauges, [](const auto& gauge) { return !gauge; });
    for (const auto& effect : m_levelUps)
    {
        if (effect && effect->GetEntryCount() == 0)
            effect->Release();
    }
}

void CGaugeManager::Refresh()
{
    Tell(&CObject::Refresh, m_mainGauges[Player], m_mainGauges[Target], m_stockExpGauge);
    for (const auto& gauge : m_miniGauges)
        Tell(&CObject::Refresh, gauge);
}

void CGaugeManager::Show()
{
    // Swapping the flag makes a repeated call do nothing, so the slide is not started again. Mini
    // gauges are not told.
    if (std::exchange(m_bHidden, false))
        Tell(&CObject::Show, m_mainGauges[Player], m_mainGauges[Target], m_stockExpGauge);
}

void CGaugeManager::Hide()
{
    if (!std::exchange(m_bHidden, true))
        Tell(&CObject::Hide, m_mainGauges[Player], m_mainGauges[Target], m_stockExpGauge);
}

// Main gauges

void CGaugeManager::Open(Slot slot, const GaugeSubject& subject, bool isAnimated)
{
    // The former gauge has to be dismissed before its slot is overwritten, or nothing here could
    // reach it to close it.
    CloseGaugeAt(slot, isAnimated);
    // While hidden, the gauge is made as an animated one whatever the caller asked for, and then
    // told to hide.
    m_mainGauges[slot].Set(MakeChild<CMainGauge>(*this, subject, isAnimated || m_bHidden));
    if (m_bHidden)
        Tell(&CObject::Hide, m_mainGauges[slot]);
}

void CGaugeManager::OpenMainGauge(CBattleObject& object, bool isAnimated)
{
    const Slot slot = &object == GetPlayerUnit() ? Player : Target;
    // A unit that already has this slot keeps its gauge, so calling this again does not replay the
    // slide.
    if (GetGaugeUnit(slot) != &object)
        Open(slot, GaugeSubject(&object), isAnimated);
}

void CGaugeManager::OpenMainGaugeAt(Slot slot, CUnit& record, bool isAnimated)
{
    // Unlike OpenMainGauge, the caller picks the slot, and a gauge that shows the same unit is
    // replaced too.
    Open(slot, GaugeSubject(record.GetLiveUnit(), &record), isAnimated);
}

void CGaugeManager::RefreshMainGauge()
{
    // The subject is copied first, because Open releases the gauge that owns it before making the
    // new one.
    if (const CMainGauge* gauge = GetMainGauge(Player))
        Open(Player, GaugeSubject(gauge->GetSubject()), false);
}

void CGaugeManager::CloseGaugeAt(Slot slot, bool isAnimated)
{
    Dismiss(m_mainGauges[slot], isAnimated);
}

void CGaugeManager::CloseAllMainGauges(bool isAnimated)
{
    CloseGaugeAt(Player, isAnimated);
    CloseGaugeAt(Target, isAnimated);
}

CMainGauge* CGaugeManager::GetMainGauge(Slot slot) const
{
    return m_mainGauges[slot].Get();
}

CBattleObject* CGaugeManager::GetGaugeUnit(Slot slot) const
{
    // Null for an empty slot, and also when the gauge's subject has no live object.
    return m_mainGauges[slot] ? m_mainGauges[slot]->GetSubject().GetObject() : nullptr;
}

// Mini gauges

CMiniGauge* CGaugeManager::FindMiniGauge(const CBattleObject& object) const
{
    // Gauges that are closing do not count, so a unit that returns during the slide gets a new
    // one.
    const auto gauge = std::ranges::find_if(m_miniGauges, [&](const auto& mini) {
        return mini && !mini->IsClosing() && mini->GetSubject().GetObject() == &object;
    });
    return gauge != m_miniGauges.end() ? gauge->Get() : nullptr;
}

// One that was made before its unit became the player's, or after it, shows the wrong gauges.
void CGaugeManager::OpenMiniGauge(CBattleObject& object)
{
    CMiniGauge* former = FindMiniGauge(object);
    // A gauge is kept only if its player flag still fits. One made before the unit became the
    // player's is replaced.
    if (former && former->GetSubject().IsPlayer() == (&object == GetPlayerUnit()))
        return former->Refresh();
    if (former)
        former->Release();
    // Animated only for a unit that had no gauge; a replacement appears at once where the released
    // one stood.
    m_miniGauges.emplace_back(MakeChild<CMiniGauge>(*this, object, !former));
}

void CGaugeManager::CloseMiniGauges()
{
    for (const auto& gauge : m_miniGauges)
        Tell(&CObject::Close, gauge);
}

// Money and experience

void CGaugeManager::OpenStockExpGauge(bool isAnimated)
{
    // At most one at a time: an open gauge is left as it is rather than restarted.
    if (m_stockExpGauge || g_battleMode == BattleMode::Practice)
        return;
    m_stockExpGauge.Set(MakeChild<CStockExpGauge>(*this, isAnimated || m_bHidden, true, kMoneyPlace.x, kMoneyPlace.y));
    if (m_bHidden)
        Tell(&CObject::Hide, m_stockExpGauge);
}

void CGaugeManager::CloseStockExpGauge(bool isAnimated)
{
    Dismiss(m_stockExpGauge, isAnimated);
}

bool CGaugeManager::IsStockExpGaugeVisible() const
{
    return m_stockExpGauge && m_stockExpGauge->m_bEnabled;
}

void CGaugeManager::OpenAnveltGauge(int y, int priority, bool isRight, bool isAnimated)
{
    // The former gauge slides out even if the new one is to appear without animation.
    Dismiss(m_anveltGauge, true);
    // Leaves 200 pixels for the combo list, judged once at opening; the gauge is not told when the
    // list comes or goes later.
    const int margin = g_comboInfoList && g_comboInfoList->IsOnScreen() ? kComboListMargin : 0;
    m_anveltGauge.Set(MakeChild<CAnveltGauge>(*this, y, isRight, isAnimated, margin));
    if (m_anveltGauge && priority >= 0)
        m_anveltGauge->m_nPriority = priority;
}

void CGaugeManager::AddExperience(int heroine, int amount)
{
    for (const int receiver : ShareExperience(heroine, amount))
    {
        // The comparison is the index: false gives 0 for the leader, true gives 1 for anybody
        // else.
        TObjectPointer<CLevelUpEffect>& effect = m_levelUps[receiver != g_battleStatus.battleLeader];
        // Levels gained while an effect still has entries join it. A new effect gets its first
        // entry in this same call, before Update could release it as empty.
        if (!effect)
            effect.Set(MakeChild<CLevelUpEffect>(*this, IsHudBattle() ? GetPlayerUnit() : nullptr));
        if (effect)
            effect->AddEntry();
    }
}

// What happens to the units

std::vector<CHpGauge*> CGaugeManager::FindHpGauges(const CBattleObject* object) const
{
    // A unit with a main and a mini gauge yields two results. Mini gauges that are closing are
    // included, unlike in FindMiniGauge. The pointers are bare, so use them at once and do not
    // keep them.
    std::vector<CHpGauge*> found;
    const auto collect = [&](const auto& gauges) {
        for (const auto& gauge : gauges)
        {
            if (gauge && gauge->GetHpGauge() && (!object || gauge->GetSubject().GetObject() == object))
                found.push_back(gauge->GetHpGauge());
        }
    };
    collect(m_mainGauges);
    collect(m_miniGauges);
    return found;
}

void CGaugeManager::RefreshUnit(CMeka& unit)
{
    // Being the player's unit is not enough: while it stands on another side it gets no main gauge
    // here.
    if (&unit == GetPlayerUnit() && unit.GetSide() == Side::Player)
        OpenMainGauge(unit, true);
    OpenMiniGauge(unit);
    // Comes after the opening, so that gauges made just now are updated as well.
    for (CHpGauge* gauge : FindHpGauges(&unit))
        gauge->UpdateMaxHp();
}

void CGaugeManager::OnHit(CMeka* attacker, CBattleObject& target)
{
    for (CHpGauge* gauge : FindHpGauges(&target))
    {
        // The attacker stays noted on the gauge after this call; OnHpSet uses it to tell whether a
        // combo is running.
        gauge->SetAttacker(attacker);
        gauge->SpawnArmourShards();
    }
    for (const Slot slot : {Player, Target})
    {
        // Refreshes the gauges of both sides of the hit. An empty slot is ruled out first, as its
        // null would otherwise equal a null attacker.
        if (const CBattleObject* shown = GetGaugeUnit(slot); shown && (shown == attacker || shown == &target))
            m_mainGauges[slot]->Refresh();
    }
}

void CGaugeManager::OnArmourHit(const CMeka& unit)
{
    for (CHpGauge* gauge : FindHpGauges(&unit))
        gauge->SpawnArmourShards();
}

// In the middle of a combo the layers go on, or its damage would never be seen.
void CGaugeManager::OnHpSet(const CBattleObject& object)
{
    for (CHpGauge* gauge : FindHpGauges(&object))
    {
        // Without an attacker the change is no part of a combo, so the tracks start afresh. The
        // maximum is updated in both cases.
        if (!gauge->GetAttacker())
            gauge->ResetTracks();
        gauge->UpdateMaxHp();
    }
}

void CGaugeManager::OnUnitLeft(const CMeka& unit)
{
    // Searches the gauges of all units, because the one that leaves may be noted as attacker on
    // anybody's. Left there, it would make OnHpSet believe that the combo goes on.
    for (CHpGauge* gauge : FindHpGauges(nullptr))
    {
        if (gauge->GetAttacker() == &unit)
            gauge->ReleaseAttacker();
    }
    for (const Slot slot : {Player, Target})
    {
        // The slot is free at once, while the gauge slides out.
        if (GetGaugeUnit(slot) == &unit)
            CloseGaugeAt(slot, true);
    }
    if (CMiniGauge* gauge = FindMiniGauge(unit))
        gauge->Close();
}

void CGaugeManager::SignalExciteShortage(const CMeka& unit)
{
    // A match with the unit's address proves that the slot is filled, so the gauge may be used
    // right after it. Shortages of other units are ignored.
    if (GetGaugeUnit(Player) == &unit && m_mainGauges[Player]->GetExciteGauge())
        m_mainGauges[Player]->GetExciteGauge()->OnActionFailed();
}

void CGaugeManager::SignalEvasionShortage(const CMeka& unit)
{
    // Uses the form that lets a running flash end, so repeated attempts do not restart the sound.
    if (GetGaugeUnit(Player) == &unit && m_mainGauges[Player]->GetExciteGauge())
        m_mainGauges[Player]->GetExciteGauge()->OnActionFailedOnce();
}

void CGaugeManager::SignalForceShortage(const CMeka& unit)
{
    if (GetGaugeUnit(Player) == &unit && m_mainGauges[Player]->GetForceGauge())
        m_mainGauges[Player]->GetForceGauge()->OnActionFailedOnce();
}

void CGaugeManager::SignalCallRefused(const CMeka& unit)
{
    // The libido gauge is tested on its own, since a main gauge may be without one.
    if (GetGaugeUnit(Player) == &unit && m_mainGauges[Player]->GetLibidoGauge())
        m_mainGauges[Player]->GetLibidoGauge()->OnCallRefused();
}
