#pragma once

#include "state/ControllerState.h"

// Holds the wait word for as long as a window, notice or effect lives, so that the script stands still.
//
// Several may hold it at once: the word shows what the newest of them wants, and when the last one ends
// it becomes what it was before the first. Whoever writes the word meanwhile wins. The owner ends its hold
// in Release; a hold that is only destroyed, or dropped by a load, changes nothing. Main thread only.
class CWaitHold
{
public:
    enum class After
    {
        GiveBack, // the word from before
        GoOn,     // the script runs
    };

    CWaitHold() = default;
    ~CWaitHold() { Drop(); }
    CWaitHold(const CWaitHold&) = delete;
    CWaitHold& operator=(const CWaitHold&) = delete;

    void Begin(int word, After after = After::GiveBack);
    void End();

    // What a save keeps: the word under all holds.
    static int GetWordBelow();
    static void DropAll();

private:
    void Drop();

    int m_word = 0;
    After m_after = After::GiveBack;
};
