#pragma once

#include "engine/platform/window/Input.h"

#include <array>

// Keys that the game itself gives to the first player, in the tables of CInput that follow the one with his own choice.
using FixedKeys = std::array<CInput::KeyTable, CInput::kKeyTables - 1>;

// They hold until the next ones. A key that the player has chosen for something means only that, also when he chooses
// it later; but Enter as a hotkey stays what it is here.
void SetFixedKeys(const FixedKeys& keys);
