#pragma once

#include "game/party/BattleStatus.h"

#include <optional>
#include <utility>

// What the running game has that no save has: for whoever leaves it, loads another one or goes back. Main thread only.

// The save of the running game to which つづきから leads.
struct LastSave
{
    std::optional<PartySave> party; // without one, the game has no save
    std::pair<int, int> place;
    bool isLost = false; // no slot has it after all
    bool hasWalkedSince = false;
    std::optional<PartySave> keptParty = {}; // what it has won by then is in another slot
};

extern LastSave g_lastSave;

// The running game was saved, or comes from a save.
void RememberSavedParty();
// What the party has won so far is in a slot, to which つづきから need not lead.
void RememberKeptParty();
// The same behind a way back. Where つづきから leads further, that is the game to go on with until something is won
// anew.
void RememberFormerParty();
// The running game has a save, or had one.
bool HasBeenSaved();
// Whoever equips, buys or converts something changes the party, too, and so does a step or a new objective. Never true
// before the game's first save.
bool HasPartyChangedSinceSave();
// No slot has what the party has won, bought or put on. For whoever loads another game or goes back, again and again.
bool HasUnsavedGains();
// A fight begins, and may begin again from here.
void RememberGainsBeforeFight();
// Whether there were unsaved ones when it began.
bool HadUnsavedGainsBeforeFight();
// The party has done something on its walk that neither it nor the script need know of, such as a step.
void NoteWalk();
// As above, or the story or a walk has gone on.
bool HasPlayedSinceSave();
