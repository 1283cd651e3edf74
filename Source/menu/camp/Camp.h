#pragma once

#include "adv/menu/MenuTable.h"
#include "game/save/SaveSlots.h"

// How the camp's menus are made: MenuType::Party, Status, Help or Location.
MenuMaker GetCampMenuMaker(int type);

// A step of rebuilding the scene: a game that was saved in the camp or on the map goes on there.
void RebuildCamp();
// A step of the frame, behind the one that shows a loaded scene.
void ReopenCamp();

// The player leaves the game. What he has won, bought or done is saved, and how far he has read, since he could not
// know when the game would have done so by itself. A game without a save was only tried out, and does not take the
// place of the one to go on with.
void SaveLeftGame();

// He goes back, or loads another game in place of this one, from a slot that must still be there then. What was won or
// bought is saved; where he only reads, there is nothing to lose. The slot to go on with stays the same, however many
// games he leaves so: he may regret this one. Only a game that the disk has refused before is the one to go on with,
// and so is its slot. Answers where it is, or SaveSlot::Session when nothing was saved.
int SaveReplacedGame(int slot = SaveSlot::Session);
