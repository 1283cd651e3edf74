/*
 * Turns numbers from the item, effect and heroine data into words and sort or colour values for
 * the screens. Names come either from the fixed arrays through Pick or from rows of the game
 * tables through GetName, and both answer an unknown number with empty text. Effect texts are
 * templates: BuildItemParameterText fetches one and ReplaceTag puts the values into its tags.
 */
#include "menu/common/ItemText.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>

namespace
{

constexpr const char* kStatNames[] = {"体力", "治癒力", "腕力", "鉱力", "防御力", "回避力", "運の良さ"};
constexpr const char* kGemNames[] = {
    "エニグマタイト（黄）", "エニグマタイト（青）", "エニグマタイト（赤）", "エニグマタイト（白）",
    "エニグマタイト（緑）", "エニグマタイト（紫）", "スタミナド",
};
constexpr const char* kPositionNames[kEquipPositions] = {"武器",         "上半身",       "下半身",
                                                         "アクセサリ１", "アクセサリ２", "アクセサリ３"};
constexpr const char* kFullNames[] = {"月見 ソリハ", "舟木 ミルセ", "早瀬 タビナ", "文倉 ヨメリ",
                                      "鴎田 カセリ", "歌川 リノハ", "石守 ウロ"};
constexpr const char* kNothing = "---";

std::string Pick(std::span<const char* const> names, int index)
{
    return index >= 0 && index < std::ssize(names) ? names[index] : "";
}

template <class Row>
std::string GetName(const Row* row)
{
    return row ? row->name : "";
}

// What the letter of a tag makes of a value; nothing for a letter without a meaning.
std::optional<std::string> Describe(char letter, int value)
{
    switch (letter)
    {
    case 'L':
        // Below 2 the words are empty but still count as a result, so the tag vanishes from the
        // text; std::nullopt would leave it standing.
        return value < 2 ? "" : "Level." + std::to_string(value);
    case 'M':
        return GetGemName(value);
    case 'S':
        return GetStatName(value);
    default:
        return std::nullopt;
    }
}

// The first "[param1]", or "[param1:L]" with a letter.
void ReplaceTag(std::string& text, const std::string& opening, int value)
{
    const std::size_t start = text.find(opening);
    if (start == std::string::npos)
        return;
    // The opening comes without its bracket, so one search finds both forms, and the next three
    // characters tell them apart. With the value 3, "[param1:L]" becomes "Level.3"; with -5,
    // "[param1]" becomes "5".
    const std::string rest = text.substr(start + opening.size(), 3);
    // Widened before std::abs, because the lowest int has no positive counterpart in 32 bits.
    if (rest.starts_with(']'))
        text.replace(start, opening.size() + 1, std::to_string(std::abs(std::int64_t{value})));
    else if (const auto words = rest.size() == 3 ? Describe(rest[1], value) : std::nullopt)
        text.replace(start, opening.size() + rest.size(), *words);
}

} // namespace

std::string GetItemIconSheetName(int kind)
{
    // Built anew on each call, since the weapon sheet depends on the game mode of the moment.
    const char* const sheets[] = {g_gameMode == GameMode::Diravi ? "DiraviWeaponIcon.spm" : "WeaponIcon.spm",
                                  "CommandIcon.spm", "CostumeIcon.spm"};
    return Pick(sheets, kind);
}

std::string GetItemRecord(int kind, int row)
{
    switch (kind)
    {
    case ItemKind::Weapon:
        return GetName(GetWeaponData(row));
    case ItemKind::Command:
        return GetName(GetCommandData(row));
    case ItemKind::Costume:
        return GetName(g_gameTables.costumes.Find(row));
    default:
        return "";
    }
}

std::string BuildItemParameterText(const ItemEffect& effect)
{
    const SkillDetailRow* row = g_gameTables.skills.Find(effect.id);
    if (!row)
        return "";
    std::string text = row->text;
    ReplaceTag(text, "[param1", effect.level);
    ReplaceTag(text, "[param2", effect.parameter);
    return text;
}

std::uint32_t GetSkillTextColour(const ItemEffect& effect, bool isBright)
{
    const SkillDetailRow* row = effect.id > 0 ? g_gameTables.skills.Find(effect.id) : nullptr;
    if (row && (row->highest == 0 || row->highest == row->lowest))
        return isBright ? 0xFF4040 : 0xA00000;
    return isBright ? 0xFFFFFF : 0;
}

int GetPowerUpSortKey(const ItemRecord& item)
{
    const auto count = [&](std::int32_t slot) { return static_cast<int>(std::ranges::count(item.slots, slot)); };
    // One closed slot outweighs up to 255 empty ones. Two empty slots and one closed give -2 - 256
    // = -258, which sorts before three empty slots with -3.
    return -count(PowerupSlot::Empty) - 256 * count(PowerupSlot::Closed);
}

std::string GetStatName(int stat)
{
    return Pick(kStatNames, stat);
}

std::string GetGemName(int gem)
{
    return Pick(kGemNames, gem);
}

std::string GetEquipPositionName(int position)
{
    return Pick(kPositionNames, position);
}

std::string GetEquippedItemName(int heroine, int position)
{
    // Checked first, because both numbers are used as array indexes below.
    if (!IsHeroine(heroine) || position < 0 || position >= kEquipPositions)
        return "";
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines[heroine];
    const auto name = [](int kind, const ItemRecord& item) {
        // An id of 0 stands for no item, so its row is not looked up.
        return item.id != 0 ? GetItemRecord(kind, item.row) : kNothing;
    };
    if (position == 0)
        return name(ItemKind::Weapon, GetItemStorage().FindWeapon(status.weapon));
    // The weapon takes position 0, so position 1 is costumes[0].
    return name(ItemKind::Costume, GetItemStorage().FindCostume(status.costumes[position - 1]));
}

std::string GetHeroineName(int heroine)
{
    return GetName(g_gameTables.charStatus.Find(heroine));
}

std::string GetFullHeroineName(int heroine)
{
    const std::string fullName = Pick(kFullNames, heroine);
    const std::string name = GetHeroineName(heroine);
    // The built-in full name holds only while it ends with the name in the table; otherwise the
    // table's name wins. Without a row that name is empty, which every text ends with, so the full
    // name stays.
    return fullName.ends_with(name) ? fullName : name;
}
