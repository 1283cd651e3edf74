#pragma once

#include "game/party/ItemRecords.h"

#include <cstdint>
#include <string>

// What the screens call items, their effects and the heroines' values. A number that names nothing gives the empty
// text.

// By ItemKind. An item's icon is the pattern of its row.
std::string GetItemIconSheetName(int kind);
// The name of a row of the weapons, techniques or costumes of the running game mode.
std::string GetItemRecord(int kind, int row);
// What an effect does, with its values filled in.
std::string BuildItemParameterText(const ItemEffect& effect);
// 0xRRGGBB for that text, on a dark ground with `isBright`: red for an effect that never grows.
std::uint32_t GetSkillTextColour(const ItemEffect& effect, bool isBright);
// The more power-ups an item can still take, the lower.
int GetPowerUpSortKey(const ItemRecord& item);

// By Stat.
std::string GetStatName(int stat);
std::string GetGemName(int gem);

// 0 is the weapon, 1 to 5 are the costume slots.
inline constexpr int kEquipPositions = 6;
std::string GetEquipPositionName(int position);
// "---" where she has nothing.
std::string GetEquippedItemName(int heroine, int position);

// As the party calls her.
std::string GetHeroineName(int heroine);
// The same where a game's tables have named her anew.
std::string GetFullHeroineName(int heroine);
// Who goes down the floors in the dungeon-floor challenge.
inline constexpr const char* kDiraviHeroineName = "ruzev";
