#pragma once

#include "adv/menu/MenuTable.h"

// How the camp's menus are made: MenuType::Party, Status, Help or Location.
MenuMaker GetCampMenuMaker(int type);

// A step of rebuilding the scene: a game that was saved in the camp or on the map goes on there.
void RebuildCamp();
// A step of the frame, behind the one that shows a loaded scene.
void ReopenCamp();

// The player leaves the game. What was done in a camp, in the menu over the map or on a walk is saved, and how far he
// has read, since he could not know that only their end would do so. A game without a save was only tried out, and does
// not take the place of the one to go on with.
void SaveLeftCamp();

// He loads another game in place of this one, from a slot that must still be there then. What was won or bought is
// saved; where he only reads, there is nothing to lose. The slot to go on with stays the same: he may regret this game.
void SaveReplacedGame(int slot);
