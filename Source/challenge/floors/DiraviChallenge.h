#pragma once

// The dungeon-floor challenge is a game of its own, kept in the save slot SaveSlot::Session.
//
// Gives its one heroine what she lacks, from the things that she owns or else from "DiraviDefaultItem.dat", and writes
// the slot. `fromMenu` first takes up the game that was left there: the main script then goes on at marker 1 of
// "DiraviMode.bin". Without such a game the challenge begins with nothing.
void StartDiraviChallenge(bool fromMenu);
