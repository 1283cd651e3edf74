#include "sampledata/References.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"

#include <charconv>

namespace sampledata
{
namespace
{

struct Reference
{
    std::string_view table;
    std::string_view column; // without the number at its end
    std::string_view target; // another table, or a kind of file (Content::Require)
};

constexpr Reference kReferences[] = {
    {"Bgm", "file", "sound"},
    {"BgmGallery", "bgm", "Bgm"},
    {"CgGallery", "picture", "Visual"},
    {"Character", "character", "VoiceCharacter"},
    {"Character", "stand", "sprite"},
    {"CheckerStage", "enemy", "EnemyUnitInfo"},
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
    {"ViewerBackground", "visual", "Visual"},
    {"Visual", "overlay", "picture"},
    {"Visual", "picture", "picture"},
};

constexpr int kNotInThumbnail = 0x40000000; // marks a picture of a gallery
constexpr int kNoRow = 0x7FFFFFFE;          // and above: the map of the hunt, the dungeon floors

void CheckCell(const Reference& reference, std::string_view cell, const std::string& place,
               const std::map<std::string, TableText>& tables, Content& content)
{
    const auto target = tables.find(std::string(reference.target));
    if (target == tables.end())
    {
        if (!cell.empty())
            content.Require(ToSjis(cell), place, reference.target);
        return;
    }
    int row = 0; // as an empty cell
    std::from_chars(cell.data(), cell.data() + cell.size(), row);
    if (row >= 0 && row < kNoRow && (row & ~kNotInThumbnail) >= std::ssize(target->second.rows))
        throw SourceMistake(place + ": " + target->first + ".tsv has no row " + std::string(cell) + " (" +
                            std::string(reference.column) + ')');
}

} // namespace

void CheckReferences(const std::map<std::string, TableText>& tables, Content& content)
{
    for (const Reference& reference : kReferences)
    {
        const TableText& table = tables.at(std::string(reference.table));
        for (std::size_t column = 0; column < table.titles.size(); ++column)
        {
            const std::string_view title = table.titles[column];
            if (title.substr(0, title.find_last_not_of("0123456789") + 1) != reference.column)
                continue;
            for (const TableText::Row& row : table.rows)
                if (column < row.cells.size())
                    CheckCell(reference, row.cells[column],
                              "Tables/" + std::string(reference.table) + ".tsv:" + std::to_string(row.line), tables,
                              content);
        }
    }
}

} // namespace sampledata
