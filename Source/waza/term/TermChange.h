#pragma once

#include "waza/term/Term.h"

// The first path entry of an action term.
enum ChangeAction : int
{
    kActionTurn = 0,      // the second entry is a TurnChoice
    kActionMove = 1,      // values: move group, move
    kActionOwnMove = 2,   // the second value is a move of the running group
    kActionUnitGroup = 3, // the unit becomes another
    kActionRemove = 4,
};

enum TurnChoice : int
{
    kTurnNext = 0,
    kTurnNumber = 1, // the value
    kTurnEnd = 2,    // the move ends
};

// A condition of several terms, and what to do when it holds.
struct CTermChange
{
    static constexpr const char* kTag = "Source\\CTermChange";

    enum class Mode : int
    {
        And = 0, // holds without terms
        Or = 1,
    };

    std::vector<CTerm> terms;
    CTerm action;
    Mode mode = Mode::And;

    bool IsEndingAction() const;
    int GetActionValue(int index) const { return action.GetValue(index); }
    void RegisterAnvelt(CAnvelt& set) const;

    // Editing. Inserting outside the list appends; removing what is not there does nothing.
    void Add(CTerm term) { terms.push_back(std::move(term)); }
    void InsertAt(int index, CTerm term);
    void RemoveAt(int index);
    void Remove(const CTerm& term);
    void Clear() { terms.clear(); }

    // Its owner lists it with f.TermList().
    void Fields(ToolFields& f);
    bool operator==(const CTermChange&) const = default;
};
