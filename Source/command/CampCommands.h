#pragma once

// Chapters, the camp and its menus, questions and help, the locations of the map.
void AddCampCommands();
// Who is in the party, and what it is given: tension, items, money.
void AddPartyCommands();

// A MenuCompanion: the player has left the script's load menu without loading.
void EndScriptLoad(bool keepsBase);
