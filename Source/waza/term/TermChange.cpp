/*
 * Keeps the terms of a condition together with its action, for editing, listing and collecting
 * their assets.
 */
#include "waza/term/TermChange.h"

#include "waza/file/HeaderNames.h"
#include "waza/file/ToolFields.h"

// The paths {4} and {0, 2} end the move, {0, 1} does not; an empty path gives kUnset and so false.
bool CTermChange::IsEndingAction() const
{
    const int kind = action.GetPathEntry(0);
    return kind == kActionRemove || (kind == kActionTurn && action.GetPathEntry(1) == kTurnEnd);
}

void CTermChange::RegisterAnvelt(CAnvelt& set) const
{
    for (const CTerm& term : terms)
        term.RegisterAnvelt(set);
    action.RegisterAnvelt(set);
}

void CTermChange::InsertAt(int index, CTerm term)
{
    InsertOrAppend(terms, index, std::move(term));
}

void CTermChange::RemoveAt(int index)
{
    EraseAt(terms, index);
}

// Searches by address, so of two equal terms the one passed in goes. A copy is not found; the
// index is then the list's size, and nothing is removed.
void CTermChange::Remove(const CTerm& term)
{
    const auto found = std::ranges::find_if(terms, [&](const CTerm& own) { return &own == &term; });
    RemoveAt(static_cast<int>(found - terms.begin()));
}

void CTermChange::Fields(ToolFields& f)
{
    // Seven numbers of 4 bytes: the start, four list counts and two flags, with all lists empty.
    constexpr int kSmallestTermBytes = 28;
    f.Items(terms, f.Count("数", terms.size(), kSmallestTermBytes), [&](CTerm& term) { f.Term("if", term); });
    f.Term("do", action);
    f("And or Or", mode);
}
