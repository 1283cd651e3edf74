#pragma once

#include <cstdint>
#include <span>
#include <string>

// Where the player's files lie: the game's folder among the documents, with a separator at its end.
// Settings, saves and screenshots stand in folders below it.
extern std::string g_userDataFolder;

// That folder by the game's definition, which g_systemData holds. Nothing is created.
std::string FindUserDataFolder();

// Writes a file that a player would miss: completely beside the old one first, as `temporary` (without
// one, under the file's name with the ending "tmp"), then in its place. A write that fails, or a program
// that ends in the middle, leaves the old file. Missing folders are created. Any thread.
bool WriteFileSafely(const std::string& path, std::span<const std::uint8_t> bytes, const std::string& temporary = {});

// For a file of the player that exists and could not be read: it is renamed to "NAME.bak" (or "NAME2.bak" and so on,
// never over another one). As long as that does not succeed, WriteFileSafely refuses to write over it.
void KeepUnreadFile(const std::string& path);
