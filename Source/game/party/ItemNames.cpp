/*
 * Supplies texts, colours and a sort key for item screens. Names come from fixed lists by index,
 * while equipped items are looked up by the ids in the heroine's status, first in the inventory
 * and then in the row tables. Nothing here changes an item.
 */
#include "game/party/ItemNames.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"

#include <algorithm>

namespace
{

// The index is checked against the list's own length, so a longer list needs no other change.
std::string Pick(std::initializer_list<const char*> names, int index)
{
    return index >= 0 && index < std::ssize(names) ? names.begin()[index] : "";
}

} // namespace

std::string GetStatName(int stat)
{
    return Pick({"体力", "治癒力", "腕力", "鉱力", "防御力", "回避力", "運の良さ"}, stat);
}

std::string GetGemName(int kind)
{
    return Pick({"エニグマタイト（黄）", "エニグマタイト（青）", "エニグマタイト（赤）", "エニグマタイト（白）",
                 "エニグマタイト（緑）", "エニグマタイト（紫）", "スタミナド"},
                kind);
}

std::string GetEquipPositionName(int position)
{
    return Pick({"武器", "上半身", "下半身", "アクセサリ１", "アクセサリ２", "アクセサリ３"}, position);
}

std::string GetEquippedItemName(int heroine, int position)
{
    // The upper bound is inclusive because position 0 is the weapon and the costume slots follow
    // from 1; position 3 reads costumes[2].
    if (!IsHeroine(heroine) || position < 0 || position > HeroineStatus::kCostumeSlots)
        return {};
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines[heroine];
    if (position == 0)
    {
        const WeaponItem& weapon = GetItemStorage().FindWeapon(status.weapon);
        const WeaponRow* const row = weapon.id != 0 ? GetWeaponData(weapon.row) : nullptr;
        return row ? row->name : std::string();
    }
    const CostumeItem& costume = GetItemStorage().FindCostume(status.costumes[position - 1]);
    const CostumeRow* const row = costume.id != 0 ? g_gameTables.costumes.Find(costume.row) : nullptr;
    return row ? row->name : "---";
}

std::uint32_t GetSkillTextColour(const ItemEffect& effect, bool isBright)
{
    // An effect without a row gets the ordinary colour, just like one that can grow.
    const SkillDetailRow* const row = effect.id > 0 ? g_gameTables.skills.Find(effect.id) : nullptr;
    if (row && (row->highest == 0 || row->highest == row->lowest))
        return isBright ? 0xFF4040 : 0xA00000;
    return isBright ? 0xFFFFFF : 0;
}

int GetPowerUpSortKey(const ItemRecord& item)
{
    // At most ten slots can be empty, so one closed slot at 256 outweighs them all. Seven closed
    // and three empty give -1795, seven closed and one empty -1793, six closed and four empty
    // -1540.
    return -static_cast<int>(std::ranges::count(item.slots, PowerupSlot::Empty) +
                             256 * std::ranges::count(item.slots, PowerupSlot::Closed));
}
