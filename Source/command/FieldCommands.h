#pragma once

// The commands with which scripts explore field maps, and those of the free walk among people.
void AddFieldCommands();
void AddTalkCommands();
