/*
 * Keeps three tables that the two sign-up functions fill and the other functions read. A type row
 * supplies the factory for a work, while a kind row supplies the functions that handle that kind.
 * Signing up a kind also enters it in the set of its pass, so RunEvents can pick its kinds by set
 * operations instead of walking the table. Rows have to be signed up before the first tick that
 * needs them.
 */
#include "battle/object/WorkTable.h"

#include "battle/object/BattleObject.h"
#include "battle/object/EventSlots.h"
#include "waza/event/EventKind.h"

#include <array>

namespace
{

struct PassKinds
{
    KindSet all;
    KindSet always; // those that act without a work, too
};

std::array<std::unique_ptr<CWorkObject> (*)(), kEventTypeCount> g_makers{};
std::array<KindRow, kEventKindCount> g_kinds{};
std::array<PassKinds, static_cast<int>(Pass::Count)> g_passes{};

void RunKind(CBattleObject& object, const KindRow& row)
{
    // A refusal skips idle as well as the works.
    if (row.prepare && !row.prepare(object))
        return;
    if (CWorkObject* work = object.UpdateSlot(row.kind, row.stopsAtFirst))
    {
        if (row.apply)
            row.apply(object, *work);
    }
    else if (row.idle)
    {
        row.idle(object);
    }
}

} // namespace

void SignUpWorkRows(std::span<const WorkRow> rows)
{
    for (const WorkRow& row : rows)
        g_makers.at(static_cast<int>(row.type)) = row.make;
}

std::unique_ptr<CWorkObject> CreateWorkObject(EventType type)
{
    const int index = static_cast<int>(type);
    return index >= 0 && index < kEventTypeCount && g_makers[index] ? g_makers[index]() : nullptr;
}

void SignUpKindRows(std::span<const KindRow> rows)
{
    for (const KindRow& row : rows)
    {
        const int kind = static_cast<int>(row.kind);
        g_kinds.at(kind) = row;
        PassKinds& pass = g_passes.at(static_cast<int>(row.pass));
        pass.all.Add(kind);
        if (row.idle)
            pass.always.Add(kind);
    }
}

std::optional<double> GetBaseValue(EventKind kind, const CBattleObject& object)
{
    const auto read = g_kinds[static_cast<int>(kind)].baseValue;
    return read ? read(object) : std::nullopt;
}

void RunEvents(CBattleObject& object, Pass pass)
{
    const WorkCall call;
    const PassKinds& kinds = g_passes[static_cast<int>(pass)];
    // Fixed before the first kind runs: a kind whose slot becomes used during this pass is not
    // added to it.
    const KindSet due = (object.GetSlots().GetUsedKinds() & kinds.all) | kinds.always;
    due.ForEach([&](int kind) { RunKind(object, g_kinds[kind]); });
}

void RunEvent(CBattleObject& object, EventKind kind)
{
    const WorkCall call;
    // An entry never signed up still holds kind 0, so asking for an empty row 5 does nothing.
    if (const KindRow& row = g_kinds[static_cast<int>(kind)]; row.kind == kind)
        RunKind(object, row);
}
