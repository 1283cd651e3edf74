#pragma once

#include <cstdint>
#include <string>

struct ItemEffect;
struct ItemRecord;

// Words, colours and orders for the screens that list items. Numbers that name nothing give an empty text.

std::string GetStatName(int stat);
std::string GetGemName(int kind);
// 0 is the weapon, 1 to 5 are the costume slots.
std::string GetEquipPositionName(int position);
// "---" for an empty costume slot.
std::string GetEquippedItemName(int heroine, int position);

// Red for an effect that never grows.
std::uint32_t GetSkillTextColour(const ItemEffect& effect, bool isBright);
// The lower, the more slots are still closed, and then the more are open but empty.
int GetPowerUpSortKey(const ItemRecord& item);
