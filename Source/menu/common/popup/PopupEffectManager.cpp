/*
 * Creates, replaces and closes the popups, and passes calls on to those that are still there. New
 * ones go to the object manager through RegisterObject, while the members here only point to them.
 * Whether the experience plates are shown is also kept in g_stateMap, from where ShowExperience
 * can bring them back. Closing lets a popup fade or finish in its own way; releasing ends it
 * directly.
 */
#include "menu/common/popup/PopupEffectManager.h"

#include "adv/balloon/NoticeManager.h"
#include "engine/platform/file/MapData.h"
#include "game/party/BattleStatus.h"
#include "menu/common/popup/AddExperienceEffect.h"
#include "menu/common/popup/GetItemEffect.h"
#include "menu/common/popup/GetItemRareEffect.h"
#include "menu/common/popup/PlaceTimeEffect.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

// Part of the state map, so it outlasts the plates themselves.
void RecordExperienceShown(bool isShown)
{
    g_stateMap.m_mapInt[key::ExperienceShown] = isShown;
}

} // namespace

CPopupEffectManager& CPopupEffectManager::GetInstance()
{
    static CPopupEffectManager manager;
    return manager;
}

// Passes over roles without a plate, so callers need no check of their own.
void CPopupEffectManager::ForEachExperience(auto operation)
{
    for (const auto& plate : m_opExperience)
        if (plate)
            operation(*plate);
}

// Leaves the record of shown experience as it is, unlike CloseAll, which clears it through
// HideExperience.
void CPopupEffectManager::ReleaseAll()
{
    Tell(&CObject::Release, m_opPlaceTime, m_opGetItem, m_opGetItemRare, m_opExperience[Leader],
         m_opExperience[Partner]);
    CNoticeManager::GetInstance().CloseShown();
}

void CPopupEffectManager::CloseAll()
{
    Tell(&CObject::Close, m_opPlaceTime, m_opGetItem, m_opGetItemRare);
    HideExperience();
    CNoticeManager::GetInstance().CloseShown();
}

// Place caption and rare notice are not touched.
void CPopupEffectManager::FinishAll()
{
    ForEachExperience([](CAddExperienceEffect& plate) { plate.Finish(); });
    if (m_opGetItem)
        m_opGetItem->Finish();
}

void CPopupEffectManager::ShowPlaceTime(int place, int time)
{
    // Happens during a replay too; only the new caption is left out then.
    CloseAll();
    if (!g_bStateReplay)
        m_opPlaceTime.Set(RegisterObject(std::make_unique<CPlaceTimeEffect>(place, time)));
}

void CPopupEffectManager::ShowGetItemRare(const std::string& title, const std::string& secondLine,
                                          const std::string& description, int heroine)
{
    // An item list and the experience plates may stay beside the notice. The old notice is still
    // fading when the new one takes its pointer, and so does not resume the experience when it
    // goes.
    Tell(&CObject::Close, m_opPlaceTime, m_opGetItemRare);
    if (!g_bStateReplay)
        m_opGetItemRare.Set(
            RegisterObject(std::make_unique<CGetItemRareEffect>(title, secondLine, description, heroine)));
}

void CPopupEffectManager::CloseGetItemRare()
{
    Tell(&CObject::Close, m_opGetItemRare);
}

void CPopupEffectManager::ShowGetItem(int y, int priority)
{
    Tell(&CObject::Close, m_opPlaceTime, m_opGetItem);
    m_opGetItem.Set(RegisterObject(std::make_unique<CGetItemEffect>(y)));
    // The pointer is tested because registering may leave it empty.
    if (m_opGetItem && priority >= 0)
        m_opGetItem->m_nPriority = priority;
}

// Without an open list the line is dropped, as in the two methods below.
void CPopupEffectManager::AddWeaponLine(const WeaponItem& item)
{
    if (m_opGetItem)
        m_opGetItem->AddLine(item);
}

void CPopupEffectManager::AddCommandLine(const CommandItem& item)
{
    if (m_opGetItem)
        m_opGetItem->AddLine(item);
}

void CPopupEffectManager::AddCostumeLine(const CostumeItem& item)
{
    if (m_opGetItem)
        m_opGetItem->AddLine(item);
}

void CPopupEffectManager::CloseGetItem()
{
    Tell(&CObject::Close, m_opGetItem);
}

void CPopupEffectManager::MakeExperience(Role role, int heroine, int priority)
{
    // A role without a heroine gets no plate, and its pointer stays as it was.
    if (!IsHeroine(heroine))
        return;
    CAddExperienceEffect* plate = RegisterObject(std::make_unique<CAddExperienceEffect>(heroine, role == Partner));
    m_opExperience[role].Set(plate);
    if (plate && priority >= 0)
        plate->m_nPriority = priority;
}

void CPopupEffectManager::CloseExperience()
{
    ForEachExperience([](CAddExperienceEffect& plate) { plate.Close(); });
}

void CPopupEffectManager::ShowExperienceTimed(int priority)
{
    RecordExperienceShown(true);
    Tell(&CObject::Close, m_opPlaceTime);
    // The old plates are told to close before MakeExperience points the members to new ones;
    // afterwards they could not be reached from here.
    CloseExperience();
    MakeExperience(Leader, g_battleStatus.leader, priority);
    if (g_battleStatus.IsMember(g_battleStatus.partner))
        MakeExperience(Partner, g_battleStatus.partner, priority);
}

void CPopupEffectManager::ShowExperience()
{
    // CloseAll would not do here: it clears the very record that the next line reads.
    ReleaseAll();
    if (!g_stateMap.GetInt(key::ExperienceShown))
        return;
    MakeExperience(Leader, g_battleStatus.leader, -1);
    MakeExperience(Partner, g_battleStatus.partner, -1);
}

void CPopupEffectManager::HideExperience()
{
    RecordExperienceShown(false);
    CloseExperience();
}

// Adds to plates that are already there and makes none. As the record is cleared first, a later
// ShowExperience will not bring the plates back.
void CPopupEffectManager::SetPendingExperience(int amount)
{
    RecordExperienceShown(false);
    if (m_opExperience[Leader])
        m_opExperience[Leader]->AddPending(amount);
    // The partner's half is rounded up: of 7 the leader's plate gets 7 and the partner's 7 - 3 =
    // 4.
    if (m_opExperience[Partner] && g_battleStatus.IsMember(g_battleStatus.partner))
        m_opExperience[Partner]->AddPending(amount - amount / 2);
}

void CPopupEffectManager::PauseExperience()
{
    ForEachExperience([](CAddExperienceEffect& plate) { plate.SetRunning(false); });
}

void CPopupEffectManager::ResumeExperience()
{
    ForEachExperience([](CAddExperienceEffect& plate) { plate.SetRunning(true); });
}

bool CPopupEffectManager::IsExperienceIdle() const
{
    return std::ranges::all_of(m_opExperience, [](const auto& plate) { return !plate || plate->IsFinished(); });
}
