#include "sampledata/script/ScriptStep.h"

#include "host/Text.h"
#include "sampledata/Definition.h"
#include "sampledata/formats/Table.h"
#include "sampledata/script/ScriptChecks.h"
#include "state/DataTables.h"
#include "state/SystemData.h"

namespace sampledata
{
namespace
{

template <class Row>
std::vector<Row> ReadTable(const Sources& sources, const std::string& name)
{
    return ReadRows<Row>(sources.Read("Tables/" + name + ".tsv"));
}

// "BgQuay.png" gives BgQuay.
std::string GetStem(const std::string& file)
{
    return file.substr(0, file.rfind('.'));
}

} // namespace

ScriptWorld ReadScriptWorld(const Sources& sources)
{
    ScriptWorld world;
    const auto speakers = ReadTable<VoiceCharacterRow>(sources, "VoiceCharacter");
    for (int i = 0; i < std::ssize(speakers); ++i)
        world.speakers[host::ToUtf8(speakers[i].name)].character = i;

    const auto expressions = ReadTable<CharacterRow>(sources, "Character");
    for (int i = 0; i < std::ssize(expressions); ++i)
    {
        const CharacterRow& row = expressions[i];
        const std::string name = GetStem(row.stand);
        world.numbers[name] = row.character;
        world.numbers.emplace(name + "_" + row.expression, i); // the first of rows that are repeated
        if (row.character >= 0 && row.character < std::ssize(speakers))
            world.speakers[host::ToUtf8(speakers[row.character].name)].rows.emplace(row.expression, i);
    }

    const auto visuals = ReadTable<VisualRow>(sources, "Visual");
    for (int i = 0; i < std::ssize(visuals); ++i)
        world.numbers.emplace(GetStem(visuals[i].picture), i);
    const auto tunes = ReadTable<BgmRow>(sources, "Bgm");
    for (int i = 0; i < std::ssize(tunes); ++i)
        world.numbers.emplace(GetStem(tunes[i].file), i);
    return world;
}

void WriteScripts(const Sources& sources, Content& content)
{
    constexpr std::string_view kFolder = "Scripts/";
    std::vector<ScriptSource> scripts;
    for (const std::string& name : sources.List(kFolder, ".txt"))
    {
        const bool isCommon = name.starts_with("Scripts/Common/");
        scripts.push_back({name.substr(kFolder.size()), sources.Read(name), isCommon});
    }
    const SystemData definition = ParseDefinition(sources.Read("Tables/System.txt"));
    const MessageRoom room(definition);
    ScriptWorld world = ReadScriptWorld(sources);
    world.inspect = [&](const ScriptCommandCall& call) { CheckCommand(call, room, content); };
    for (const auto& [name, bytes] : CompileScripts(scripts, world))
        content.Add(archive::kScript, name, bytes);

    // Tables of numbers that scripts load for themselves.
    for (const std::string& name : sources.List(kFolder, ".tsv"))
        content.Add(archive::kScript, GetStem(name.substr(name.rfind('/') + 1)) + ".dat",
                    MakeTable(sources.Read(name)));
}

} // namespace sampledata
