/*
 * Checks that the data tables fit together, once all of them are read. CheckReferences takes each
 * row of kReferences and sends the cells of the columns it means through CheckCell, which looks up
 * a row of another table at once, but leaves files and item numbers to Content as demands to be
 * settled later. Then come the rules that such a list cannot express: numbers that may not be
 * negative, archives and the items a heroine starts with. The first mistake ends the check with a
 * SourceMistake that names table and line.
 */
#include "sampledata/References.h"

#include "game/party/BattleStatus.h"
#include "game/party/StartItems.h"
#include "sampledata/Heroines.h"
#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "state/FieldRows.h"

#include <algorithm>
#include <charconv>

namespace sampledata
{
namespace
{

// Says what the cells of a column point to. A target that is not among the tables read is taken
// for a kind of file, so a misspelt table name would turn its numbers into demands for files.
struct Reference
{
    std::string_view table;
    std::string_view column;       // without the number at its end
    std::string_view target;       // another table, or a kind of file (Content::Require)
    std::string_view further = ""; // whose rows are counted behind those of the first
};

constexpr std::string_view kBehind = "..."; // ends the name of a column behind which all others are meant

constexpr std::string_view kItem = "item"; // of Models/

// One column can need two rows: in CharacterViewer "labels" itself names a sprite, while
// everything behind it holds rows of Character. Each table in the first place has to be in kTables
// as well.
constexpr Reference kReferences[] = {
    {"Bgm", "file", "sound"},
    {"BgmGallery", "bgm", "Bgm"},
    {"CgGallery", "picture", "Visual"},
    {"Character", "character", "VoiceCharacter"},
    {"Character", "stand", "sprite"},
    {"CharacterViewer", "labels", "sprite"},
    {"CharacterViewer", "labels...", "Character"},
    {"CheckerResult", "miruse", "Character"},
    {"CheckerResult", "tavina", "Character"},
    {"CheckerResult", "yomeli", "Character"},
    {"CheckerResult", "kaseri", "Character"},
    {"CheckerResult", "rinoha", "Character"},
    {"CheckerResult", "uro", "Character"},
    {"CheckerStage", "enemy", "EnemyUnitInfo"},
    {"Command", "effect", "SkillDetail"},
    {"Command", "owner", "VoiceCharacter"},
    {"Costume", "dressUpItem", kItem},
    {"Costume", "effect", "SkillDetail"},
    {"DiraviCommand", "effect", "SkillDetail"},
    {"DiraviCommand", "owner", "VoiceCharacter"},
    {"DiraviDefaultItem", "accessory", "Costume"},
    {"DiraviDefaultItem", "lower", "Costume"},
    {"DiraviDefaultItem", "slot", "Command", "DiraviCommand"},
    {"DiraviDefaultItem", "upper", "Costume"},
    {"DiraviDefaultItem", "weapon", "DiraviWeapon"},
    {"DiraviWeapon", "dressUpItem", kItem},
    {"DiraviWeapon", "effect", "SkillDetail"},
    {"DiraviWeapon", "owner", "CharStatus"},
    {"EnemyUnitInfo", "fieldBehaviour", "FieldMapUnitType"},
    {"EnemyUnitInfo", "unitFile", "model"},
    {"EsBgm", "bgm", "Bgm"},
    {"EsBossData", "enemy", "EnemyUnitInfo"},
    {"EsEnemyData", "enemy", "EnemyUnitInfo"},
    {"Event", "character", "VoiceCharacter"},
    {"EventGallery", "event", "Event"},
    {"FieldMap", "file", "field map"},
    {"FieldMap", "location", "Location"},
    {"FieldMapPop", "behaviour", "FieldMapUnitType"},
    {"FieldMapPop", "enemy", "EnemyUnitInfo"},
    {"FieldMapPop", "map", "FieldMap"},
    {"FieldMapUniqueUnit", "behaviour", "FieldMapUnitType"},
    {"FieldMapUniqueUnit", "enemy", "EnemyUnitInfo"},
    {"FieldMapUniqueUnit", "map", "FieldMap"},
    {"FieldMapUniqueUnitName", "enemy", "EnemyUnitInfo"},
    {"HeroineVoice", "file", "sound"},
    {"Mascot", "anime", "sprite"},
    {"QuestInfo", "model", "model"},
    {"QuestInfo", "script", "script"},
    {"ScenePicture", "picture", "Visual"},
    {"SceneGallery", "scene", "ScenePicture"},
    {"SettingsText", "firstButton", "Button"},
    {"SettingsText", "lastButton", "Button"},
    {"StartItems", "heroine", "CharStatus"},
    {"ViewerBackground", "visual", "Visual"},
    {"Visual", "overlay", "picture"},
    {"Visual", "picture", "picture"},
    {"VoiceCharacter", "color", "CharacterColor"},
    {"Weapon", "dressUpItem", kItem},
    {"Weapon", "effect", "SkillDetail"},
    {"Weapon", "owner", "CharStatus"},
};

// Prices and the like, in whatever table they stand.
constexpr std::string_view kNeverNegative[] = {"capacity",        "commandSlots", "subSlots", "openSlots",
                                               "conversionValue", "cost",         "reward",   "weight"};

constexpr int kNotInThumbnail = 0x40000000; // marks a picture of a gallery

// Never fails: std::from_chars leaves the 0 alone when the cell does not begin with a number or
// the number is too large, and "12x" gives 12.
int GetNumber(std::string_view cell)
{
    int number = 0; // as an empty cell
    std::from_chars(cell.data(), cell.data() + cell.size(), number);
    return number;
}

std::string GetPlace(std::string_view table, const TableText::Row& row)
{
    return "Tables/" + std::string(table) + ".tsv:" + std::to_string(row.line);
}

void CheckCell(const Reference& reference, std::string_view cell, const std::string& place, const TableTexts& tables,
               Content& content)
{
    const auto target = tables.find(std::string(reference.target));
    // Comes before the test for a missing table, because "item" is no table either and would be
    // asked for as a file. A number below 0 asks for nothing, but an empty cell counts as 0 and
    // asks for item 0.
    if (reference.target == kItem)
        return GetNumber(cell) < 0 ? void() : content.RequireNumber("item", GetNumber(cell), place);
    if (target == tables.end())
    {
        // An empty cell names no file. Others are converted, since entry names are CP932.
        if (!cell.empty())
            content.Require(ToSjis(cell), place, reference.target);
        return;
    }
    const int number = GetNumber(cell);
    // Numbers below 0, and those from FieldMapNo::OfQuest on, are not looked up, whatever the
    // table. An empty cell counts as 0, so it needs row 0 to exist.
    if (number < 0 || number >= FieldMapNo::OfQuest || target->second.HasRow(number & ~kNotInThumbnail))
        return;
    const auto further = tables.find(std::string(reference.further));
    // Rows of the further table go on counting where the first ends: with 100 rows in Command,
    // slot number 105 is row 5 of DiraviCommand. Most references have no further table; the empty
    // name is not found, and the number is a mistake.
    if (further == tables.end() || !further->second.HasRow(number - std::ssize(target->second.rows)))
        throw SourceMistake(place + ": " + target->first + ".tsv has no row " + std::string(cell) + " (" +
                            std::string(reference.column) + ')');
}

// A plain name is compared with the title less the digits at its end, so "effect" means effect0 to
// effect4, but "picture" does not mean typePicture. With kBehind the named column only marks the
// beginning: for "labels..." with labels at 4, column 4 is not meant, but 5 and all later ones
// are.
bool IsMeant(std::string_view reference, const std::vector<std::string_view>& titles, std::size_t column)
{
    if (!reference.ends_with(kBehind))
        return titles[column].substr(0, titles[column].find_last_not_of("0123456789") + 1) == reference;
    reference.remove_suffix(kBehind.size());
    return std::find(titles.begin(), titles.begin() + column, reference) != titles.begin() + column;
}

// Compares whole titles, digits included, unlike IsMeant. Rows may be shorter than the titles, and
// cells that are not there pass.
void CheckNumbers(const std::string& name, const TableText& table)
{
    for (std::size_t column = 0; column < table.titles.size(); ++column)
        for (const TableText::Row& row : table.rows)
            if (std::ranges::count(kNeverNegative, table.titles[column]) > 0 && column < row.cells.size() &&
                GetNumber(row.cells[column]) < 0)
                throw SourceMistake(GetPlace(name, row) + ": " + std::string(table.titles[column]) + " is 0 at least");
}

// An archive that may be missing may also be one that comes later.
void CheckPacks(const TableText& packs)
{
    // A kind other than 0 demands that the name is in archive::kContent, which leaves out the
    // settings archive; with kind 0 any name passes. A row has to have either no cells or at least
    // two.
    for (const TableText::Row& row : packs.rows)
        if (!row.cells.empty() && GetNumber(row.cells[1]) != 0 &&
            std::ranges::count(archive::kContent, row.cells[0]) == 0)
            throw SourceMistake(GetPlace("Pack", row) + ": there is no archive " + std::string(row.cells[0]));
}

// A heroine can only wield her own weapons, and use her own techniques and everybody's. Rows below 0 are nothing.
void CheckStartItems(const TableTexts& tables)
{
    // Both positions follow the titles in kTables, "name owner ..." and "name category owner ...",
    // and have to change with them.
    constexpr std::size_t kOwner = 1; // in Weapon.tsv
    constexpr std::size_t kUser = 2;  // in Command.tsv
    for (const TableText::Row& row : tables.at("StartItems").rows)
    {
        if (row.cells.empty() || GetNumber(row.cells[0]) < 0 || GetNumber(row.cells[2]) < 0)
            continue;
        if (const int slot = GetNumber(row.cells[1]); slot >= CommandSlot::Count)
            throw SourceMistake(GetPlace("StartItems", row) + ": there is no slot " + std::to_string(slot) + ", only " +
                                std::to_string(StartItemRow::kWeaponSlot) + " for the weapon and 0 to " +
                                std::to_string(CommandSlot::Count - 1) + " for techniques");
        const int heroine = GetNumber(row.cells[0]);
        const int number = GetNumber(row.cells[2]);
        const bool isWeapon = GetNumber(row.cells[1]) == StartItemRow::kWeaponSlot;
        const std::string name = isWeapon ? "Weapon" : "Command";
        const TableText& items = tables.at(name);
        // Has to come first, as the number is an index into the rows below.
        if (!items.HasRow(number))
            throw SourceMistake(GetPlace("StartItems", row) + ": " + name + ".tsv has no row " +
                                std::to_string(number) + " (row)");
        // The two tables count owners differently: Weapon has the heroine's own number, Command
        // her character number. For heroine 2 a weapon needs owner 2, a technique 32 or anything
        // below 0, which is everybody. An empty owner is 0, not everybody.
        const int owner = GetNumber(items.rows[number].cells[isWeapon ? kOwner : kUser]);
        const bool isHers = isWeapon ? owner == heroine
                                     : owner < 0 || (heroine >= 0 && heroine < std::ssize(kHeroineCharacters) &&
                                                     owner == kHeroineCharacters[heroine]);
        if (!isHers)
            throw SourceMistake(GetPlace("StartItems", row) + ": row " + std::to_string(number) + " of " + name +
                                ".tsv belongs to somebody else than heroine " + std::to_string(heroine) +
                                "; new rows go to the end of that table");
    }
}

} // namespace

void CheckReferences(const TableTexts& tables, Content& content)
{
    for (const Reference& reference : kReferences)
    {
        const TableText& table = tables.at(std::string(reference.table));
        // Goes column by column, so the mistake reported first need not be the one on the lowest
        // line.
        for (std::size_t column = 0; column < table.titles.size(); ++column)
            for (const TableText::Row& row : table.rows)
                if (column < row.cells.size() && IsMeant(reference.column, table.titles, column))
                    CheckCell(reference, row.cells[column], GetPlace(reference.table, row), tables, content);
    }
    for (const auto& [name, table] : tables)
        CheckNumbers(name, table);
    CheckPacks(tables.at("Pack"));
    // Which table the last column of StartItems means depends on the slot beside it. kReferences
    // has no way to say that, so the lookup of the row happens in here.
    CheckStartItems(tables);
}

} // namespace sampledata
