#pragma once

#include <string>

// A heroine's lines outside a fight, drawn at random: one of six for a new level, one of three for growing trust.
// File names without extension; empty for nobody, and when the player has switched her voice off.
std::string GetAttackVoiceName(int heroine);
std::string GetBattleVoiceName(int heroine);
