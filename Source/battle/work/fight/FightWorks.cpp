/*
 * Ties the event types of a fight to the work classes that play them. Each row pairs a type with
 * the factory that makes its work, and the table goes to SignUpWorkRows in one call. The
 * multi-lock types have a table and a sign-up call of their own.
 */
#include "battle/object/WorkTable.h"
#include "battle/work/Works.h"
#include "battle/work/fight/WorkHit.h"
#include "battle/work/fight/WorkInput.h"
#include "battle/work/fight/WorkUnitState.h"
#include "waza/event/EventKind.h"

namespace
{
constexpr WorkRow kRows[] = {
    {EventType::Hit, MakeWork<CWorkHit>},
    {EventType::At, MakeWork<CWorkAt>},
    {EventType::Nokezori, MakeWork<CWorkNokezori>},
    {EventType::Escape, MakeWork<CWorkEscape>},
    {EventType::CpuButton, MakeWork<CWorkCpuButton>},
    {EventType::Touch, MakeWork<CWorkTouch>},
    {EventType::PrecedeInput, MakeWork<CWorkPrecedeInput>},
    {EventType::PartnerAttack, MakeWork<CWorkPartnerAttack>},
    {EventType::Status, MakeWork<CWorkStatus>},
    {EventType::WeakPoint, MakeWork<CWorkWeakPoint>},
    {EventType::ChangeWeapon, MakeWork<CWorkChangeWeapon>},
    {EventType::WazaToolParam, MakeWork<CWorkWazaToolParam>},
};
} // namespace

void SignUpFightWorks()
{
    SignUpWorkRows(kRows);
}
