#pragma once

#include <cstdint>
#include <span>
#include <string>

// "Config.dat", "Script.dat" and "Ranking.dat": what the player has set, won and read in all games together. They are
// written by the way, often beside the game, so nobody there hears of a full disk.

// As WriteFileSafely. Any thread.
bool WriteProgressFile(const std::string& path, std::span<const std::uint8_t> bytes);

// Once a frame: the player hears that one was refused, and then not again until one is written. Main thread.
void TellRefusedFiles();
