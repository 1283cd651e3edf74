#include "battle/work/fight/WorkInput.h"

#include "battle/cpu/Cpu.h"
#include "battle/object/InputHistory.h"
#include "battle/term/CheckArea.h"
#include "battle/term/TermCheck.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/UnitEffects.h"
#include "waza/event/EventVal.h"

namespace
{
constexpr UnitSound kPromptSound{16, 7};
constexpr UnitSound kSupportSound{10, 16};

// Trust for a support attack.
constexpr int kOneKeyBonus = 30;
constexpr int kTwoKeyBonus = 60;

// 0 for the keys of two buttons.
std::uint32_t GetKeyMask(WazaKey key)
{
    return key == WazaKey::A   ? BattleButton::A
           : key == WazaKey::B ? BattleButton::B
           : key == WazaKey::C ? BattleButton::C
                               : 0u;
}
} // namespace

bool CWorkCpuButton::Update(int, int, int)
{
    CBattleObject& object = GetOwner();
    if (object.IsManuallyControlled())
        return true;
    const collision::CShapeList area = BuildShape(m_event->area, object);
    bool isAnybodyInside = false;
    for (const CMeka& unit : GetUnits())
        isAnybodyInside = isAnybodyInside || (unit.m_nTeamSlot != object.m_nTeamSlot && IsInside(area, unit));

    const std::uint16_t buttons = isAnybodyInside ? m_event->buttonsInside : m_event->buttonsOutside;
    object.m_input.pressed = object.m_input.held =
        ((buttons & CEventCpuButton::kAttack) != 0 ? BattleButton::A : 0u) |
        ((buttons & CEventCpuButton::kBoost) != 0 ? BattleButton::Boost : 0u);
    return true;
}

bool CWorkEscape::Update(int, int, int)
{
    CBattleObject& attacker = GetOwner();
    const collision::CShapeList area = BuildShape(m_event->area, attacker);
    for (CMeka& unit : GetUnits())
    {
        const bool knowsWorse = unit.m_bAttackWarning && unit.m_nWarningPriority <= m_event->priority;
        if (unit.m_nTeamSlot == attacker.m_nTeamSlot || knowsWorse || !IsInside(area, unit))
            continue;
        unit.m_bAttackWarning = true;
        unit.m_nWarningPriority = m_event->priority;
        unit.m_nWarningKinds = m_event->dangers;
        unit.m_nCounterAngle = GetDodgeDirection(unit);
        unit.m_opClaimTarget.Set(&attacker);
    }
    return true;
}

// Away from the line of the attack, to the side on which the opponent stands.
int CWorkEscape::GetDodgeDirection(CMeka& opponent) const
{
    CBattleObject& attacker = GetOwner();
    const int line = ToWhole(GetDirection(m_event->area.direction, attacker, &opponent)) + m_event->area.correction;
    const CEventTerm* term = m_event->sub.Get<CEventTerm>(CEventEscape::kDirection);
    const int base = term != nullptr ? ToWhole(GetDirection(term->term, attacker, &opponent)) : 0;
    if (m_event->angle == 0 || m_event->angle == 180)
        return base + m_event->angle;

    const int bearing = ToWhole(GetAngle(attacker.m_nX, attacker.m_nY, opponent.m_nX, opponent.m_nY));
    const int offLine = Wrap(bearing - line + 179, 360) - 179;
    const int remembered = opponent.m_pCpu ? opponent.m_pCpu->m_nSideSign : 0;
    const int side = offLine < 0 ? 1 : offLine > 0 ? -1 : remembered;
    if (opponent.m_pCpu)
        opponent.m_pCpu->m_nSideSign = side;
    return base + side * m_event->angle;
}

bool CWorkPrecedeInput::Update(int, int, int)
{
    if (!GetOwner().IsUnit())
        return false;
    m_nPressed = GetOwner().m_input.pressed & GetKeyMask(m_event->key);
    return true;
}

CMeka* CWorkPartnerAttack::GetAttackingPartner() const
{
    CMeka* unit = AsUnit(&GetOwner());
    return unit != nullptr && unit->IsPartnerAttacking() && unit->m_opPartner ? unit : nullptr;
}

void CWorkPartnerAttack::Start()
{
    CMeka* unit = GetAttackingPartner();
    if (unit != nullptr && !unit->m_opPartner->IsBursting() && !unit->HasFlag(ObjectFlag::SupportUsed))
        RequestUnitSound(*unit, kPromptSound);
}

bool CWorkPartnerAttack::IsKeyPressed(const CMeka& leader) const
{
    const WazaKey key = m_event->key;
    if (key == WazaKey::AB || key == WazaKey::BC)
        return leader.GetInputHistory().GetButtonPair() == (key == WazaKey::AB ? ButtonPair::AB : ButtonPair::BC);
    return GetKeyMask(key) == 0 || (leader.m_input.pressed & GetKeyMask(key)) != 0;
}

bool CWorkPartnerAttack::Update(int frame, int total, int remaining)
{
    CMeka* unit = GetAttackingPartner();
    if (unit == nullptr)
        return false;
    // In a burst she goes on by herself.
    if (const CMeka& leader = *unit->m_opPartner; !leader.IsBursting())
    {
        if (unit->HasFlag(ObjectFlag::SupportUsed))
            return false;
        unit->m_bPartnerPrompt = true;
        unit->m_nPartnerPromptKind = static_cast<int>(m_event->key);
        unit->m_nPartnerPromptLen = total * (GetLastFrame() - GetFirstFrame() + 1);
        unit->m_nPartnerPromptPos = total * (frame - GetFirstFrame()) + (remaining > 0 ? total - remaining : 0);
        if (!IsKeyPressed(leader))
            return false;
    }
    if (!Check(m_event->change, *unit))
        return false;

    unit->m_bPartnerPrompt = false;
    unit->m_nPartnerPromptKind = -1;
    RequestUnitSound(*unit, kSupportSound);
    AddBattleBonusPoints(m_event->key == WazaKey::A ? kOneKeyBonus : m_event->key == WazaKey::AB ? kTwoKeyBonus : 0);
    Apply(m_event->change, *unit);
    return true;
}
