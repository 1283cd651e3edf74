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

// For the middle of a scene, which the disk must not hold up: the file is written beside the game, from the next
// frame on. Without g_loadsBesideGame it is written at once.
void SaveConfigFileSoon();
// Once a frame: hands the newest state to a thread of its own, as soon as that has written the last one.
void WriteDueConfigFile();

// Marks a picture, a piece of music or an event as known to the player. What was not known before is written soon.
void MarkAsKnown(CNumberTable& flags, int number);
