#pragma once

// What all commands that offer a choice share.

// The player has chosen already, and the story is only told again up to a later place.
bool IsChoiceRecorded();
// `timeLimit` in hundredths of a second.
void StoreChoiceRules(int first, bool isCancelable, bool isRecorded, int timeLimit);
