#pragma once

// New versions of the game on the addresses that its definition names; without any, nobody is asked and nothing is
// sent.

// Asks the player whether the game may look for them; false once he has agreed.
bool AskUpdateCheck();

// Looks for a newer version and offers it. True when the update program has been started: it replaces the game's
// files, so the game has to end.
//
// Takes half a minute at most, whatever the servers do, beside the time that the player takes.
bool RunUpdateCheck();

// The game has given way to the update program, which is no failure to start.
bool HasStartedUpdate();
