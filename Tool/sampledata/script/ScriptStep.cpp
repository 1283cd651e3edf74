/*
 * Builds what the content gets from Scripts/: the .txt files are compiled and the .tsv files
 * become .dat tables. WriteScripts drives it. It gathers the sources, then the names that scripts
 * may use, then the facts to check them against: the room in the message window, the rows of the
 * data tables, and the scripts that the definition, the events and the quests start. The checks
 * travel to the compiler as the inspector of the world, so they have to be set before
 * CompileScripts runs. Names of speakers and of starting scripts are turned into UTF-8 on the way,
 * like the text of the scripts.
 */
#include "sampledata/script/ScriptStep.h"

#include "host/Text.h"
#include "quest/QuestRows.h"
#include "sampledata/Definition.h"
#include "sampledata/formats/Table.h"
#include "sampledata/script/ScriptChecks.h"
#include "sampledata/sprite/Sprite.h"
#include "state/DataTables.h"
#include "state/SystemData.h"

#include <algorithm>

namespace sampledata
{
namespace
{

template <class Row>
std::vector<Row> ReadTable(const Sources& sources, const std::string& name)
{
    const std::string file = "Tables/" + name + ".tsv";
    return At(file, [&] { return ReadRows<Row>(sources.Read(file)); });
}

// "BgQuay.png" gives BgQuay.
std::string GetStem(const std::string& file)
{
    // Without a dot the name stays whole, since substr accepts npos as a length. Only the last
    // ending goes: `a.b.png` gives a.b.
    return file.substr(0, file.rfind('.'));
}

// Where the smaller one of the two message windows ends, below its upper edge.
int GetWindowHeight(const Sources& sources, const SystemData& definition)
{
    // Starts with the room from the window down to baseHeight, and each chip that ends higher
    // lowers it. A baseHeight of 720 and a window at 500 give 220; chips that end at 180 and 200
    // make it 180.
    int height = definition.baseHeight - definition.messageWindow.y;
    const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
    const std::string source = "Sprites/" + GetStem(definition.cursorSprite) + ".txt";
    // Looked up before ReadSprite, so that a missing sprite is reported at the place in the
    // definition that names it.
    if (std::ranges::count(sources.List("Sprites", ".txt"), source) == 0)
        throw SourceMistake(GetMemberPlace(sources.Read(kDefinition), "cursorSprite") + ": there is no " + source);
    const SpriteFile sprite = ReadSprite(read, source).file;
    for (const SystemData::WindowLook& look : definition.messageLooks)
    {
        // A look without a sequence or without a frame has no say in the height. Of the others
        // only the first frame counts.
        if (look.base < 0 || look.base >= std::ssize(sprite.sequences) || sprite.sequences[look.base].m_frames.empty())
            continue;
        for (const int pattern : sprite.sequences[look.base].m_frames[0].m_layers)
            if (pattern >= 0)
                for (const ANIMECHIP& chip : sprite.patterns[pattern].m_chips)
                    height = std::min(height, chip.m_rcDest.bottom);
    }
    return height;
}

ScriptRows ReadRowNumbers(const Sources& sources)
{
    ScriptRows rows;
    const auto read = [&](const RowKind& kind, const std::string& name) {
        const std::string file = "Tables/" + name + ".tsv";
        const std::string source = sources.Read(file);
        const TableText table = At(file, [&] { return ReadTableText(source, "..."); });
        // Both tables of a kind fill one list: behind 3 rows of kind.table, row 0 of kind.further
        // is entry 3. Each row gets an entry, whatever HasRow says, so that the index stays the
        // row number.
        for (int row = 0; row < std::ssize(table.rows); ++row)
            rows[kind.name].push_back(table.HasRow(row));
    };
    for (const RowKind& kind : kRowKinds)
    {
        rows[kind.name]; // also without any
        read(kind, kind.table);
        if (kind.further)
            read(kind, kind.further);
    }
    return rows;
}

// The scripts that the definition names, and those of events and quests.
std::vector<SceneStart> ReadStarts(const Sources& sources, SystemData definition, Content& content)
{
    std::vector<SceneStart> starts;
    const auto add = [&](const std::string& name, std::optional<int> marker, const std::string& place) {
        content.Require(name, place, "script");
        starts.push_back({host::ToUtf8(GetStem(name)), marker, place});
    };
    const std::string text = sources.Read(kDefinition);
    const std::vector<SystemField> fields = SystemFields(definition);
    // The field behind a script's name is read as its marker, so the two have to stay neighbours
    // in SystemFields. The bound leaves out the last field, which has none behind it, and does not
    // wrap around when there are no fields.
    for (std::size_t i = 0; i + 1 < fields.size(); ++i)
    {
        const std::string_view name = fields[i].name;
        if (!name.ends_with("Script.name") || fields[i].texts[0].empty())
            continue;
        add(fields[i].texts[0], fields[i + 1].numbers[0], GetMemberPlace(text, name));
        starts.back().isTitle = name.starts_with("start") || name.starts_with("title");
    }
    // Read once as text, for the line numbers in messages, and once as rows, for the values. Entry
    // i has to be the same row in both.
    const std::string events = sources.Read("Tables/Event.tsv");
    const TableText lines = ReadTableText(events, "...");
    const std::vector<EventRow> rows = ReadTable<EventRow>(sources, "Event");
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (!rows[i].script.empty())
            add(rows[i].script, rows[i].marker, "Tables/Event.tsv:" + std::to_string(lines.rows[i].line));
    for (const QUESTINFO& quest : ReadTable<QUESTINFO>(sources, "QuestInfo"))
        if (!quest.ScriptName.empty())
            starts.push_back({host::ToUtf8(GetStem(quest.ScriptName)), {}, "Tables/QuestInfo.tsv"});
    return starts;
}

} // namespace

ScriptWorld ReadScriptWorld(const Sources& sources)
{
    ScriptWorld world;
    const auto speakers = ReadTable<VoiceCharacterRow>(sources, "VoiceCharacter");
    // The row number is the character's number, which the Character table refers to below. Of two
    // rows with the same name the later one counts.
    for (int i = 0; i < std::ssize(speakers); ++i)
        world.speakers[host::ToUtf8(speakers[i].name)].character = i;

    const auto expressions = ReadTable<CharacterRow>(sources, "Character");
    for (int i = 0; i < std::ssize(expressions); ++i)
    {
        const CharacterRow& row = expressions[i];
        const std::string name = GetStem(row.stand);
        // The picture's stem stands for the character, and stem and expression together for the
        // row. With `Mia.png`, `smile` and character 2 in row 5, Mia is 2 and Mia_smile is 5.
        world.numbers[name] = row.character;
        world.numbers.emplace(name + "_" + row.expression, i); // the first of rows that are repeated
        // A row whose character is not in VoiceCharacter keeps its names in numbers but belongs to
        // no speaker.
        if (row.character >= 0 && row.character < std::ssize(speakers))
            world.speakers[host::ToUtf8(speakers[row.character].name)].rows.emplace(row.expression, i);
    }

    // emplace leaves a name that is already taken, so the order decides: characters come before
    // pictures, pictures before music, and earlier rows before later ones.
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
        scripts.push_back({name, sources.Read(name), isCommon});
    }
    const SystemData definition = ReadDefinition(sources);
    // The height counts from the window's upper edge. Without the part above the text, 180 less 30
    // for example, 150 remain for the lines.
    const MessageRoom room{definition, definition.messageTextWidth,
                           GetWindowHeight(sources, definition) - definition.messageText.y};
    ScriptWorld world = ReadScriptWorld(sources);
    ScriptChecks checks(room, world.speakers, ReadRowNumbers(sources), ReadStarts(sources, definition, content),
                        content);
    // Possible only now, since the checks are built from world.speakers. It points to a local that
    // outlives the call of CompileScripts.
    world.inspector = &checks;
    for (const auto& [name, bytes] : CompileScripts(scripts, world))
        content.Add(archive::kScript, name, bytes);

    // Tables of numbers that scripts load for themselves.
    for (const std::string& name : sources.List(kFolder, ".tsv"))
    {
        At(name, [&] {
            const std::string text = sources.Read(name);
            // Called only for the faults it finds: its result is dropped, and MakeIntTable starts
            // from the text again.
            ReadTableText(text, "...", true);
            // The folder is dropped along with the ending: `Scripts/Shop/Prices.tsv` becomes
            // Prices.dat.
            content.Add(archive::kScript, GetStem(name.substr(name.rfind('/') + 1)) + ".dat", MakeIntTable(text));
        });
    }
}

} // namespace sampledata
