#pragma once

#include "game/party/ItemRecords.h"

#include <span>

// The techniques of the dungeon floors are counted behind the common ones, so their rows move whenever the common table
// grows. The state map of every save says how long it was.
void NoteCommonCommands();
// Gives the techniques of a save the rows that they have by now.
void KeepChallengeRows(std::span<CommandItem> saved);
