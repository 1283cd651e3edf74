#pragma once

class CNumberTable;

// "Save\Config.dat": the player's settings, what stays from game to game, and the parts that others keep
// there (g_settingsParts). Main thread only.

// Sets everything to its defaults, then reads the file. False when there is no file of this game that can
// be read; the defaults then hold, and a file that was refused is kept as "Save\Config.bak".
bool LoadConfigFile();

// Writes the file at once. False when it could not be written, and before LoadConfigFile has run: nothing
// is written over settings that nobody has read.
bool SaveConfigFile();

// Marks a picture, a piece of music or an event as known to the player. What was not known before is on the
// disk at once.
void MarkAsKnown(CNumberTable& flags, int number);
