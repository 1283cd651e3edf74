#include "battle/work/fight/WorkUnitState.h"

#include "battle/object/WorkOutputs.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "state/BattleScene.h"

namespace
{
// By weapon number.
constexpr int kWeaponItems[] = {2501, 0, 1000, 2000, 1500, 3000, 2504, 3500, 4000, 4500, 4502, 5000, 5500, 6000, 6500};

StatusModifier MakeModifier(const CEventStatus& event, int change)
{
    // One that never fires holds from the start.
    const bool isSteady =
        event.waitTime < 0 && (event.dataType == StatusModifier::Sets || event.dataType == StatusModifier::Accumulates);
    return {.source = {},
            .endType = event.endType,
            .endCount = event.endTime,
            .mode = event.dataType,
            .value = change,
            .current = isSteady ? change : 0,
            .delay = event.startTime,
            .reload = event.waitTime,
            .priority = event.priority,
            .stacking = event.repeatType};
}
} // namespace

void CWorkStatus::Attach(const CEventObject& played)
{
    CompositeWorkOf::Attach(played);
    if (CWorkObject* effect = m_sub.Update(CEventStatus::kEffect, 1, 0))
    {
        m_nEffectGroup = effect->As<MoveChoiceOutput>().m_group;
        m_nEffectMove = effect->As<MoveChoiceOutput>().m_move;
    }
}

void CWorkStatus::Start()
{
    CMeka* unit = AsUnit(&GetOwner());
    if (m_event->isOnHit || unit == nullptr)
        return;
    Apply(unit, nullptr);
    PlayEffect(*unit);
}

void CWorkStatus::Apply(CMeka* own, CMeka* hit) const
{
    if ((m_event->targets & CEventStatus::kSelf) != 0 && own != nullptr)
        ApplyTo(*own);
    if ((m_event->targets & CEventStatus::kUnitHit) != 0 && hit != nullptr)
        ApplyTo(*hit);
    if ((m_event->targets & CEventStatus::kPartner) != 0 && own != nullptr && own->m_opPartner)
        ApplyTo(*own->m_opPartner);
}

void CWorkStatus::ApplyTo(CMeka& target) const
{
    bool hasChanged = false;
    for (int parameter = 0; parameter < CEventStatus::kParameterCount; ++parameter)
    {
        if (!m_event->uses[parameter])
            continue;
        target.GetRecord().m_pStatus->AddModifier(parameter, MakeModifier(*m_event, m_event->changes[parameter]),
                                                  static_cast<int>(m_event->insertType));
        hasChanged = true;
    }
    if (m_event->hasHighTension)
        target.AddExcite(MulDiv(m_event->highTension, kGaugeStock, 1));
    if (hasChanged)
        PlayEffect(target);
}

void CWorkStatus::PlayEffect(CMeka& target) const
{
    if (!g_battleSpawnEnabled || m_nEffectGroup < 0 || m_nEffectMove < 0)
        return;
    CBattleObjectParam param;
    param.parent = &target;
    param.moveGroup = m_nEffectGroup;
    param.move = m_nEffectMove;
    param.position = target.GetPosition();
    param.direction = GetAngle(target.m_nX, target.m_nY, 0, 0);
    CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
}

int CWorkChangeWeapon::GetItemId() const
{
    return m_event->weapon >= 0 && m_event->weapon < std::ssize(kWeaponItems) ? kWeaponItems[m_event->weapon] : -1;
}

bool CWorkWazaToolParam::Update(int, int, int remaining)
{
    CMeka* unit = AsUnit(&GetOwner());
    if (unit != nullptr && remaining == 0 && m_event->formSwitch == CEventWazaToolParam::kToggle)
        unit->m_nAlternateForm = (unit->m_nAlternateForm + 1) % 2;
    return true;
}

bool CWorkWeakPoint::Update(int frame, int total, int remaining)
{
    CWorkVal::Update(frame, total, remaining);
    int& sum = GetOwner().m_combat.weakPoint;
    sum = Saturate(std::int64_t{sum} + GetIntValue());
    return true;
}
