#pragma once

#include "battle/term/TermCheck.h"

// One evaluation of a term: what a step of its path leaves for the next. Only for the checks of this folder.
struct TermRun
{
    const CTerm& term;
    CBattleObject& subject;
    int value = 0;
    int percentBase = 0; // what is 100 percent of the value; 0 when nothing is

    // For a step that decides nothing, and only gives a number to compare.
    TermAnswer Load(int number, int base = 0)
    {
        value = number;
        percentBase = base;
        return TermAnswer::No;
    }
};

constexpr TermAnswer Verdict(bool holds)
{
    return holds ? TermAnswer::Yes : TermAnswer::No;
}

// The check of a group below kTermCheckCount. An item that it does not know answers No and changes nothing.
TermAnswer RunTermCheck(TermRun& run, int group, int item);

// Distances, angles and speeds.
TermAnswer CheckGeometry(TermRun& run, int item);
