#pragma once

#include <cstdint>

// Who leads and who helps her. The party has a leader and a partner, heroines whom the camp or the story has chosen.
// Battles and field maps have two players, characters who are usually the same two; a script may put anybody in their
// place. All of it is changed only here. Player 0 is the leader, player 1 the partner. Main thread only.

// Heroines, -1 for nobody. From the next battle play on they are its players.
void ChooseForParty(int leader, int partner);
// They are its players from now on.
void PlayAsParty();

// The party is another one: whoever is new in her role plays as soon as those who stand in a battle are gone, unless
// somebody else is chosen for her until then. The other role stays as it is.
void ChangeParty(int leader, int partner);
void OnPlayersGone();

// Who is still to come, for saves.
int GetPlayersToCome();
void SetPlayersToCome(int players);

// A character number, -1 for nobody; only until PlayAsParty.
void ChooseForBattle(int player, int character);
// PlayAsParty comes back to that character.
void KeepForBattles(int player, int character);

// The heroine whose values and clothes the player has; -1 for a stranger, who has her own.
int GetHeroineInBattle(int player);

// The players are others now: the field follows. Null in a program without field maps.
inline void (*g_onPlayersChanged)() = nullptr;
