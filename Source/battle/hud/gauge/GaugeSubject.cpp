/*
 * Reads the values that a gauge shows from the object on the field or from the unit record. The
 * constructor settles side and roles once, while the value getters look at the two pointers anew
 * and fall back to the other source or a default when one is null. GetForce builds on
 * IsBetweenFights and GetMaxForce.
 */
#include "battle/hud/gauge/GaugeSubject.h"

#include "battle/hud/HudKit.h"
#include "battle/stage/Team.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"

#include <algorithm>

GaugeSubject::GaugeSubject(CBattleObject* object, CUnit* record)
    : m_object(object), m_record(record || !object ? record : object->GetUnitRecord())
{
    if (object)
    {
        m_isFighter = object->IsUnit();
        m_isOfPlayersSide = object->GetSide() == Side::Player;
        m_isPlayer = object == GetPlayerUnit();
    }
    else if (record)
    {
        m_isOfPlayersSide = record->GetSide() == Side::Player;
        m_isPlayer = record->m_nHeroine >= 0;
    }
}

CMeka* GaugeSubject::GetUnit() const
{
    return AsUnit(m_object.Get());
}

int GaugeSubject::GetHp() const
{
    // The record comes first here, but the object in GetMaxHp; negative hit points count as 0.
    return std::max(m_record ? m_record->GetHp() : m_object ? m_object->m_combat.hp : 0, 0);
}

int GaugeSubject::GetMaxHp() const
{
    return std::max(m_object ? m_object->m_combat.maxHp : m_record ? m_record->GetMaxHp() : 0, 0);
}

int GaugeSubject::GetRecoverableHp() const
{
    return m_record ? m_record->GetRecoverableHp() : m_object ? m_object->m_combat.recoverableHp : 0;
}

int GaugeSubject::GetArmour() const
{
    const CMeka* unit = GetUnit();
    return unit ? unit->GetArmourSum() : 0;
}

bool GaugeSubject::IsBetweenFights() const
{
    return m_record && m_record->m_nHeroine >= 0 && !GetUnit() && !m_record->GetLiveUnit();
}

int GaugeSubject::GetForce() const
{
    int force = m_record ? m_record->GetForce() : 0;
    // The first force of the next fight is added in advance but capped: with a maximum of 300, a
    // force of 250 and a first force of 100 give 300.
    if (IsBetweenFights())
        force =
            std::min(force + CMeka::GetFirstForce(m_record->m_nHeroine, m_record->GetQvGaugeCount()), GetMaxForce());
    return std::max(force, 0);
}

int GaugeSubject::GetMaxForce() const
{
    const CMeka* unit = GetUnit();
    return (unit ? unit->m_nForceStocks : m_record ? m_record->GetQvGaugeCount() : 0) * kGaugeStock;
}

int GaugeSubject::GetGroup() const
{
    const CMeka* unit = GetUnit();
    return unit ? unit->m_nMekaGroupNo : m_record && m_isFighter ? m_record->GetMekaGroupNo() : -1;
}

int GaugeSubject::GetMiniSwitchOffset() const
{
    return m_isPlayer ? 0 : m_isOfPlayersSide ? HudSwitch::MiniAlly : HudSwitch::MiniEnemy;
}

bool IsBeingRemoved(const CMeka* unit)
{
    return unit && unit->IsDead() && unit->m_nDownTimer > 0;
}
