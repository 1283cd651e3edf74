#pragma once

#include <vector>

// What the main script can wait for, one row for each value of the wait word. Whoever owns the thing that is
// waited for signs up; a word without a row is ended by the thing itself.
struct ScriptWait
{
    int word;           // WaitWord
    bool (*hasEnded)(); // asked once a frame, more often while the game skips; may be cut short by the player
};

extern std::vector<ScriptWait> g_scriptWaits;

// Rows for what this floor and those below it know.
bool HasTimePassed();       // WaitWord::Time
bool IsFrameDrawn();        // DrawnFrame
bool HasEffectEnded();      // Effect
bool HasSystemSeEnded();    // SystemSe
bool HasSystemVoiceEnded(); // SystemVoice

// Lets the main script wait. Commands call it last; while the state is being replayed nothing waits.
void BeginWait(int word, int kind = 0, int id = -1);

// Ends the main script's wait when it is over, and runs the script until it waits again.
void UpdateWait();

// The player wants to get on: a click, the decide or cancel button, or the wheel turned down.
bool IsCutShortByInput();
