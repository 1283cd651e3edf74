#pragma once

#include <string>

// The sound file of something that a heroine says, drawn at random from her nine rows of "HeroineVoice.dat". Empty
// when the player has turned her voice off.

// One of the first six: something has gone well.
std::string GetAttackVoiceName(int heroine);
// One of the last three: a great success.
std::string GetBattleVoiceName(int heroine);
