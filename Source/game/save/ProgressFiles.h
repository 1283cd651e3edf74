#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// "Config.dat", "Script.dat" and "Ranking.dat": what the player has set, won and read in all games together. They are
// written by the way, often beside the game, so nobody there hears of a full disk.

// As WriteFileSafely. What the disk refuses is kept, and written as soon as it takes one of these files again. Any
// thread.
bool WriteProgressFile(const std::string& path, std::span<const std::uint8_t> bytes);

// Newer than the file on the disk; empty when that is the newest.
std::vector<std::uint8_t> GetRefusedFile(const std::string& path);

// Once a frame: the player hears of it once, until all of them are written. Main thread.
void TellRefusedFiles();
// He is reading it.
bool IsTellingRefusedFiles();
