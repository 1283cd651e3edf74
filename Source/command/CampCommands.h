#pragma once

// Chapters, the party, the camp and its menus, questions and help, the locations of the map.
void AddCampCommands();
