#include "sampledata/Definition.h"
#include "game/party/StartItems.h"

#include "quest/QuestRows.h"
#include "sampledata/Text.h"
#include "sampledata/formats/Table.h"
#include "state/DataTables.h"
#include "state/DiraviRows.h"
#include "state/FieldRows.h"
#include "state/SystemData.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <sstream>
#include <stdexcept>

namespace sampledata
{
namespace
{

// A member, and how many of its texts or numbers are given already.
struct Member
{
    SystemField field;
    std::size_t filled = 0;
};

void Fill(Member& member, const std::string& text)
{
    if (member.filled == member.field.texts.size())
        throw std::runtime_error("too many texts");
    member.field.texts[member.filled++] = ToSjis(text);
}

void FillNumbers(Member& member, const std::string& text)
{
    std::istringstream words(text);
    for (std::string word; words >> word;)
    {
        if (member.filled == member.field.numbers.size())
            throw std::runtime_error("too many numbers");
        std::int32_t& number = member.field.numbers[member.filled++];
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || end != word.data() + word.size())
            throw std::runtime_error("no number: " + word);
    }
}

struct Table
{
    const char* file; // in Tables/, and as the game names it
    Bytes (*make)(std::string_view source);
};

constexpr Table kTables[] = {
    {"Pack", MakeTable<PackRow>},
    {"Character", MakeTable<CharacterRow>},
    {"StandPosition", MakeTable<StandPositionRow>},
    {"Visual", MakeTable<VisualRow>},
    {"VoiceCharacter", MakeTable<VoiceCharacterRow>},
    {"CharacterColor", MakeTable<CharacterColorRow>},
    {"Event", MakeTable<EventRow>},
    {"Bgm", MakeTable<BgmRow>},
    {"Mascot", MakeTable<MascotRow>},
    {"CgGallery", MakeTable<PictureListRow>},
    {"ScenePicture", MakeTable<PictureListRow>},
    {"BgmGallery", MakeTable<NumberRow>},
    {"SceneGallery", MakeTable<NumberRow>},
    {"EventGallery", MakeTable<NumberRow>},
    {"CharacterViewer", [](std::string_view source) { return MakeTable(source); }}, // as many stands as it needs
    {"ViewerBackground", MakeTable<NumberRow>},
    {"Button", MakeTable<ButtonRow>},
    {"SettingsText", MakeTable<SettingsTextRow>},
    {"KeyName", MakeTable<KeyNameRow>},
    {"CharStatus", MakeTable<CharStatusRow>},
    {"CharStatusDetail", MakeTable<NameRow>},
    {"StartItems", MakeTable<StartItemRow>},
    {"HeroineVoice", MakeTable<NameRow>},
    {"Experience", MakeTable<NumberRow>},
    {"TrustExperience", MakeTable<NumberRow>},
    {"EnemyUnitInfo", MakeTable<EnemyUnitInfoRow>},
    {"Location", MakeTable<LocationRow>},
    {"Sequence", MakeTable<NameRow>},
    {"FieldMap", MakeTable<FIELDMAPINFO>},
    {"FieldMapUniqueUnit", MakeTable<UNIQUEUNITINFO>},
    {"FieldMapUniqueUnitName", MakeTable<UNIQUEUNITNAME>},
    {"QuestInfo", MakeTable<QUESTINFO>},
    {"FieldMapUnitType", MakeTable<UNITTYPEINFO>},
    {"FieldMapPop", MakeTable<POPINFO>},
    {"EsBgm", MakeTable<ESBGMINFO>},
    {"EsEnemyData", MakeTable<ESENEMYINFO>},
    {"EsBossData", MakeTable<ESBOSSINFO>},
    {"CheckerStage", MakeTable<CheckerStageRow>},
    {"CheckerResultRank", MakeTable<CheckerResultRankRow>},
    {"CheckerResult", [](std::string_view source) { return MakeTable(source); }},
    {"Weapon", MakeTable<WeaponRow>},
    {"DiraviWeapon", MakeTable<WeaponRow>},
    {"Command", MakeTable<CommandRow>},
    {"DiraviCommand", MakeTable<CommandRow>},
    {"DiraviDefaultItem", MakeTable<DiraviDefaultItemRow>},
    {"Costume", MakeTable<CostumeRow>},
    {"SkillDetail", MakeTable<SkillDetailRow>},
};

} // namespace

SystemData ParseDefinition(std::string_view source)
{
    SystemData data{};
    std::map<std::string, Member> members;
    for (const SystemField& field : SystemFields(data))
        members[field.name] = {field};

    std::istringstream lines{std::string(source)};
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        ++number;
        if (line.empty() || line.starts_with('#'))
            continue;
        const std::string name = line.substr(0, line.find(' '));
        const std::size_t value = line.find_first_not_of(' ', name.size());
        const std::string text = value == line.npos ? std::string() : line.substr(value);
        try
        {
            const auto member = members.find(name);
            if (member == members.end())
                throw std::runtime_error("no member " + name);
            if (member->second.field.texts.empty())
                FillNumbers(member->second, text);
            else
                Fill(member->second, text);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    for (const auto& [name, member] : members)
    {
        if (member.filled != 0 && member.filled < member.field.numbers.size())
            throw std::runtime_error(name + ": too few numbers");
    }
    return data;
}

Bytes MakeDefinition(SystemData data)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    const ColumnTypes types = GetColumnTypes<SystemData>();
    file.WriteDword(static_cast<std::uint32_t>(types.size()));
    for (const ColumnType type : types)
        file.WriteDword(static_cast<std::uint32_t>(type));
    ColumnWalk write([&file]<class Field>(Field& field) {
        if constexpr (std::is_same_v<Field, std::string>)
            file.WriteString(field);
        else
            file.WriteInt(field);
    });
    data.Fields(write);
    return {bytes.begin(), bytes.end()};
}

void WriteDefinition(const Sources& sources, Content& content)
{
    const auto add = [&](const std::string& source, const std::string& entry, auto make) {
        try
        {
            content.Add(archive::kConfig, entry, make(sources.Read("Tables/" + source)));
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error("Tables/" + source + ": " + error.what());
        }
    };
    add("System.txt", "System.dat", [](std::string_view text) { return MakeDefinition(ParseDefinition(text)); });
    for (const Table& table : kTables)
        add(table.file + std::string(".tsv"), table.file + std::string(".dat"), table.make);
}

} // namespace sampledata
