#pragma once

// The states of quests, their effects and windows.
void AddQuestCommands();
