/*
 * Decides terms and queues what follows from them. A term is a path: each step picks an item in
 * the current group, whose check can leave a number in the shared TermRun for later steps, and
 * whose jump names the next group. A list joins its terms with And or Or. Apply does not ask
 * whether the list holds, so its caller has to use Check first.
 */
#include "battle/term/TermCheck.h"

#include "battle/object/BattleObject.h"
#include "battle/term/TermRun.h"
#include "state/BattleScene.h"
#include "waza/term/TermChange.h"
#include "waza/term/TermManager.h"

#include <algorithm>

namespace
{

// In the restricted pass a path may only lead on into the one allowed group.
bool LeavesRestriction(int step, TermAnswer answer, int nextGroup)
{
    if (nextGroup < 0 || g_termRestrictGroup < 0)
        return false;
    // At the first step a Yes is what leaves; from the second on, it is a next group other than
    // the allowed one.
    return step == 0 ? answer == TermAnswer::Yes : nextGroup != g_termRestrictGroup;
}

TermAnswer Evaluate(const CTerm& term, CBattleObject& subject)
{
    TermRun run{term, subject};
    for (int step = 0, group = term.m_nStartGroupIndex;; ++step)
    {
        const int index = term.GetPathEntry(step);
        const TermItem* item = g_termManager ? g_termManager->GetItem(group, index) : nullptr;
        // RunTermCheck uses the group as an index without testing it, so the bound must be kept
        // here.
        if (!item || group >= kTermCheckCount)
            return TermAnswer::No;
        const TermAnswer answer = RunTermCheck(run, group, index);
        // Only the answer of the last step counts. A No on the way does not stop the walk, but a
        // missing object does.
        if (answer == TermAnswer::NoObject1 || answer == TermAnswer::NoObject2 || item->jump < 0)
            return answer;
        if (LeavesRestriction(step, answer, item->jump))
            return TermAnswer::Restricted;
        group = item->jump;
    }
}

void GoToTurn(const CTerm& action, CBattleObject& subject)
{
    PendingCommand& command = subject.m_move.command;
    // Any other entry leaves a command that is already pending as it is.
    switch (action.GetPathEntry(1))
    {
    case kTurnNext:
        command = PendingCommand::GoToEntry(subject.TakeNextLoopEntry());
        break;
    case kTurnNumber:
        command = PendingCommand::GoToEntry(action.GetValue(0));
        break;
    case kTurnEnd:
        command = PendingCommand::GoToEntry(-1);
        break;
    }
}

} // namespace

TermAnswer Check(const CTerm& term, CBattleObject& subject)
{
    // Returns before the inversion, so a term without a start group is No even when inverted.
    if (term.m_nStartGroupIndex < 0)
        return TermAnswer::No;
    const TermAnswer answer = Evaluate(term, subject);
    if (!term.invert || answer == TermAnswer::NoObject1 || answer == TermAnswer::NoObject2)
        return answer;
    // Restricted becomes No here, so a restricted term does not hold, inverted or not.
    return answer == TermAnswer::No ? TermAnswer::Yes : TermAnswer::No;
}

bool Check(const CTermChange& list, CBattleObject& subject)
{
    const auto holds = [&subject](const CTerm& term) { return Check(term, subject) == TermAnswer::Yes; };
    // Without terms an And list holds and an Or list does not.
    if (list.mode == CTermChange::Mode::And)
        return std::ranges::all_of(list.terms, holds);
    return list.mode == CTermChange::Mode::Or && std::ranges::any_of(list.terms, holds);
}

void Apply(const CTermChange& list, CBattleObject& subject)
{
    const CTerm& action = list.action;
    PendingCommand& command = subject.m_move.command;
    switch (action.GetPathEntry(0))
    {
    case kActionTurn:
        GoToTurn(action, subject);
        break;
    case kActionMove:
        command = PendingCommand::StartMove(action.GetValue(0), action.GetValue(1));
        break;
    case kActionOwnMove:
        command = {PendingCommand::Kind::StartUnitMove, {action.GetValue(0), action.GetValue(1)}};
        break;
    case kActionUnitGroup:
        command = PendingCommand::ChangeMekaGroup(action.GetValue(0));
        break;
    case kActionRemove:
        command = PendingCommand::Remove();
        break;
    }
}
