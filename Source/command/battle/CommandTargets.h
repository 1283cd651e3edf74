#pragma once

#include "battle/script/ScriptBattleObject.h"

#include <array>
#include <functional>
#include <type_traits>

class CScriptMeka;

// In place of an id.
constexpr int kAllIds = -999;

// What the first argument of a command names; null without it.
CScriptMeka* FindScriptUnit(int id);
CUnit* FindScriptRecord(int id);

template <auto Find, auto Operation, class Result, class... Arguments>
Result CallOnTarget(int id, Arguments... arguments)
{
    auto* const target = Find(id);
    return target ? std::invoke(Operation, *target, arguments...) : Result();
}

template <auto Find, auto Operation, class Result, class Target, class... Arguments>
constexpr auto BindToTarget(Result (Target::*)(Arguments...))
{
    return CallOnTarget<Find, Operation, Result, Arguments...>;
}

template <auto Find, auto Operation, class Result, class Target, class... Arguments>
constexpr auto BindToTarget(Result (Target::*)(Arguments...) const)
{
    return CallOnTarget<Find, Operation, Result, Arguments...>;
}

template <auto Find, auto Operation, class Result, class Target, class... Arguments>
constexpr auto BindToTarget(Result (*)(Target&, Arguments...))
{
    return CallOnTarget<Find, Operation, Result, Arguments...>;
}

// The function of a command whose first argument is an id: `Find` looks it up, and `Operation` (of what was found, or a
// function that takes that first) gets the other arguments. Without a find the answer is 0.
template <auto Find, auto Operation>
constexpr auto On = BindToTarget<Find, Operation>(Operation);

// A command that puts its numbers at the end of an object's list.
template <auto Find, AlgorithmCommand Command, std::size_t Count>
void LineUp(int id, std::array<int, Count> arguments)
{
    if (CScriptBattleObject* const object = Find(id))
        object->AddCommand(Command, arguments);
}
