/*
 * Turns the sources under Tables/ into entries of the settings archive: System.txt becomes
 * System.dat, and each .tsv listed in kTables becomes a .dat of the same name. ParseDefinition
 * lets the text write through field views straight into a SystemData, and MakeDefinition then
 * writes that out behind a list of its column types. WriteDefinition drives it all: definition
 * first, then the tables, and last the checks across tables, which need every table read. Mistakes
 * start with a line number or no place at all, and At() gives them their file.
 */
#include "sampledata/Definition.h"

#include "base/Sjis.h"
#include "game/party/StartItems.h"
#include "quest/QuestRows.h"
#include "sampledata/Mistakes.h"
#include "sampledata/References.h"
#include "sampledata/Text.h"
#include "sampledata/formats/Table.h"
#include "state/DataTables.h"
#include "state/DiraviRows.h"
#include "state/FieldRows.h"
#include "state/SystemData.h"

#include <algorithm>
#include <charconv>
#include <deque>
#include <sstream>
#include <stdexcept>

namespace sampledata
{
namespace
{

// A member, and how many of its texts or numbers are given already.
struct Member
{
    // Reaches into the SystemData that is being parsed, so writing through it fills that struct.
    SystemField field;
    // Goes on counting from line to line, so a member named again continues where its last line
    // stopped.
    std::size_t filled = 0;
    int line = 0; // the last one that has given any
};

// Takes all of `text` as one value, inner spaces included, and puts it in the next free place. A
// member with several texts therefore needs one line for each.
void Fill(Member& member, const std::string& text)
{
    // Has to come before the write, as the place at `filled` would then lie behind the last one.
    if (member.filled == member.field.texts.size())
        throw std::runtime_error("too many texts");
    member.field.texts[member.filled++] = ToSjis(text);
}

// Splits at white space, so "1024 576  1280 720" fills four numbers in order, and a further line
// of the same member may bring more. A line without words adds none and is no mistake by itself.
void FillNumbers(Member& member, const std::string& text)
{
    std::istringstream words(text);
    for (std::string word; words >> word;)
    {
        if (member.filled == member.field.numbers.size())
            throw std::runtime_error("too many numbers");
        std::int32_t& number = member.field.numbers[member.filled++];
        // std::from_chars stops at the first character that it cannot use and would take "12x" for
        // 12, so the end must also be the end of the word. A number too large for 32 bits comes
        // back as an error.
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || end != word.data() + word.size())
            throw std::runtime_error("no number: " + word);
    }
}

// Nothing at all means something in these: no update, no prefix, the script's beginning.
constexpr std::string_view kMayBeLeftOut[] = {
    "scriptTexts",
    "updateQuestion",
    "updateUrls",
    "updateFailure",
    "discLabel",
    "offerUpdates",
    "restart",
    "configScript.entry",
    "titleScript.entry",
    "menuOpenScript.name",
    "menuOpenScript.entry",
    "menuCloseScript.name",
    "menuCloseScript.entry",
    "cursorShape",
    "timingLocked",
    "namePlatePrefix",
    "namePlateSuffix",
    "showAlternativeName",
    "faceMode",
    "saveMenu.indentTag",
    "saveMenu.tagIndent",
    "saveInfo.messageY",
    "backlog.jump",
};

// Saves lie in that folder of the player's documents, and nowhere else.
bool IsFolderName(std::string_view name)
{
    // The name is CP932 by now (Fill), where the second byte of a character can equal a backslash,
    // so a plain search for that byte could find separators that are none.
    return !name.empty() && name != "." && name != ".." && sjis::FindLastSeparator(name) == name.npos;
}

// Can only run after the last line, because a member may be spread over several. A member that was
// never given has no line to blame, so that mistake carries its name alone.
void CheckMember(const Member& member)
{
    const std::string name = member.field.name;
    if (member.filled == 0 && std::ranges::count(kMayBeLeftOut, name) == 0)
        throw std::runtime_error(name + " is missing");
    // Numbers come as a full list or not at all: where four are wanted, three throw here, and none
    // at all passes only for the names in kMayBeLeftOut.
    if (member.filled != 0 && member.filled < member.field.numbers.size())
        throw LineMistake(member.line, name + " has too few numbers");
    // saveFolder is not in kMayBeLeftOut, so one that was not given has thrown above and texts[0]
    // is there.
    if (name == "saveFolder" && !IsFolderName(member.field.texts[0]))
        throw LineMistake(member.line, "saveFolder is the name of one folder, without separators");
}

// Ties together two readings of one text: `titles` names the cells for the checks, `make` packs
// them for the game. `make` never sees the titles, so a change to the columns of a row type needs
// the same change in `titles`, or the checks look at the wrong cells.
struct Table
{
    const char* file;   // in Tables/, and as the game names it
    const char* titles; // of its columns (ReadTableText)
    Bytes (*make)(std::string_view source);
};

// Says itself what its columns hold.
Bytes MakeFreeTable(std::string_view source)
{
    // WriteDefinition knows a free table by the address of this function, so a table with columns
    // of its own has to use it as its maker.
    return MakeTable(source);
}

// kReferences and kNeverNegative pick columns by these titles, so a column renamed here has to be
// renamed there too. CheckReferences also looks up its tables by these file names and throws when
// one is not in the list.
constexpr Table kTables[] = {
    {"Pack", "name kind", MakeTable<PackRow>},
    {"Character", "character expression face stand standAnimation eyes mouth", MakeTable<CharacterRow>},
    {"StandPosition", "x y isExit", MakeTable<StandPositionRow>},
    {"Visual",
     "toneRed toneGreen toneBlue offsetX offsetY scrollRateX scrollRateY zoomRate picture overlay overlayX overlayY "
     "width height",
     MakeTable<VisualRow>},
    {"VoiceCharacter", "name color voiceSwitch nameHidden requiredValue", MakeTable<VoiceCharacterRow>},
    {"CharacterColor", "name unknownName red green blue", MakeTable<CharacterColorRow>},
    {"Event", "script marker title value - - - character0..7", MakeTable<EventRow>},
    {"Bgm", "file title loopStart volume", MakeTable<BgmRow>},
    {"Mascot", "name anime requiredValue", MakeTable<MascotRow>},
    {"CgGallery", "picture0..31", MakeTable<PictureListRow>},
    {"ScenePicture", "picture0..31", MakeTable<PictureListRow>},
    {"BgmGallery", "bgm", MakeTable<NumberRow>},
    {"SceneGallery", "scene", MakeTable<NumberRow>},
    {"EventGallery", "event", MakeTable<NumberRow>},
    {"CharacterViewer", "group character clothes pose labels ...", MakeFreeTable}, // as many stands as it needs
    {"ViewerBackground", "visual", MakeTable<NumberRow>},
    {"Button", "kind waitMask stateMask setting value x y width pattern0..2 help", MakeTable<ButtonRow>},
    {"SettingsText", "kind quarters firstButton lastButton entry entryWidth text", MakeTable<SettingsTextRow>},
    {"KeyName", "code name", MakeTable<KeyNameRow>},
    {"CharStatus",
     "name maxHp stamina healing strength ore defence evasion luck staminaGrowth healingGrowth strengthGrowth "
     "oreGrowth defenceGrowth evasionGrowth luckGrowth",
     MakeTable<CharStatusRow>},
    {"CharStatusDetail", "text", MakeTable<NameRow>},
    {"StartItems", "heroine slot row", MakeTable<StartItemRow>},
    {"HeroineVoice", "file", MakeTable<NameRow>},
    {"Experience", "experience", MakeTable<NumberRow>},
    {"TrustExperience", "experience", MakeTable<NumberRow>},
    {"EnemyUnitInfo", "unitGroup variant unitFile fieldBehaviour drawFlags baseHp hpPerLevel exciteStart stat0 stat1",
     MakeTable<EnemyUnitInfoRow>},
    {"Location", "name x y veryEasy easy normal hard veryHard", MakeTable<LocationRow>},
    {"Sequence", "text", MakeTable<NameRow>},
    {"FieldMap", "location file enemies chests level weapon command costume", MakeTable<FIELDMAPINFO>},
    {"FieldMapUniqueUnit", "map area offset enemy level mask kind behaviour flags", MakeTable<UNIQUEUNITINFO>},
    {"FieldMapUniqueUnitName", "enemy name", MakeTable<UNIQUEUNITNAME>},
    {"QuestInfo", "script kind text reward place model1 model2", MakeTable<QUESTINFO>},
    {"FieldMapUnitType",
     "range rest wander chase wanderSpeed wanderBalloon chaseSpeed chaseBalloon follows chaseTurns pause",
     MakeTable<UNITTYPEINFO>},
    {"FieldMapPop", "map mask enemy level spread weight difficulties behaviour flags", MakeTable<POPINFO>},
    {"EsBgm", "bgm minFloor", MakeTable<ESBGMINFO>},
    {"EsEnemyData", "enemy cost minFloor mainGroup", MakeTable<ESENEMYINFO>},
    {"EsBossData", "floor enemy count enemy count enemy count enemy count enemy count", MakeTable<ESBOSSINFO>},
    {"CheckerStage",
     "- typePicture description enemy0 count0 enemy1 count1 enemy2 count2 enemy3 count3 enemy4 count4 enemy5 count5 "
     "enemy6 count6 enemy7 count7",
     MakeTable<CheckerStageRow>},
    {"CheckerResultRank", "threshold step", MakeTable<CheckerResultRankRow>},
    {"CheckerResult", "miruse tavina yomeli kaseri rinoha uro text", MakeFreeTable},
    {"Weapon",
     "name owner dressUpItem capacity commandSlots subSlots effect effectParameter openSlots rarity conversionValue "
     "weight minLevel maxLevel",
     MakeTable<WeaponRow>},
    {"DiraviWeapon",
     "name owner dressUpItem capacity commandSlots subSlots effect effectParameter openSlots rarity conversionValue "
     "weight minLevel maxLevel",
     MakeTable<WeaponRow>},
    {"Command",
     "name category owner move cost attack effect0..4 openSlots rarity conversionValue weight minLevel maxLevel",
     MakeTable<CommandRow>},
    {"DiraviCommand",
     "name category owner move cost attack effect0..4 openSlots rarity conversionValue weight minLevel maxLevel",
     MakeTable<CommandRow>},
    {"DiraviDefaultItem",
     "weapon level slot0 level slot1 level slot2 level slot3 level slot4 level slot5 level slot6 level slot7 level "
     "slot8 level slot9 level slot10 level slot11 level slot12 level slot13 level slot14 level slot15 level slot16 "
     "level slot17 level slot18 level slot19 level slot20 level upper level lower level accessory1 level accessory2 "
     "level accessory3 level",
     MakeTable<DiraviDefaultItemRow>},
    {"Costume",
     "name typeMask dressUpItem toughness extremeness effect0..4 openSlots rarity conversionValue weight minLevel "
     "maxLevel unlockValue wearers",
     MakeTable<CostumeRow>},
    {"SkillDetail", "lowest highest text", MakeTable<SkillDetailRow>},
};

} // namespace

// Reads in two passes: each line fills the member that it names, then CheckMember looks at all
// members, given or not. Optional members without a line keep what SystemData starts with.
SystemData ParseDefinition(std::string_view source)
{
    SystemData data{};
    std::map<std::string, Member> members;
    // The views point into `data`, which therefore has to stay where it is until the last line is
    // read.
    for (const SystemField& field : SystemFields(data))
        members[field.name] = {field};

    std::istringstream lines{std::string(source)};
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        // Counted before empty lines and comments are passed over, so that it is the line an
        // editor shows.
        ++number;
        if (line.empty() || line.starts_with('#'))
            continue;
        const std::string name = line.substr(0, line.find(' '));
        // In "windowSizes  1024 576" the name ends at 11 and the value begins at 13, so any number
        // of spaces may stand between. Only spaces part the two; a tab would become part of the
        // name. A name alone hands on an empty text.
        const std::size_t value = line.find_first_not_of(' ', name.size());
        const std::string text = value == line.npos ? std::string() : line.substr(value);
        try
        {
            const auto member = members.find(name);
            if (member == members.end())
                throw std::runtime_error("no member " + name);
            // Kept for CheckMember, which finds a list that is too short only after the loop and
            // then points to the last line of that member.
            member->second.line = number;
            if (member->second.field.texts.empty())
                FillNumbers(member->second, text);
            else
                Fill(member->second, text);
        }
        catch (const std::exception& error)
        {
            // Whatever goes wrong in a line gets its number here, be it an unknown name, a surplus
            // value or text that cannot be converted. At() in ReadDefinition puts the file in
            // front.
            throw LineMistake(number, error.what());
        }
    }
    // The map is in order of names, so of several missing members the first by name is reported,
    // not the first in SystemData.
    for (const auto& [name, member] : members)
        CheckMember(member);
    return data;
}

// The At() of its own matters when a caller is inside another one: the mistake leaves here as a
// SourceMistake, which the outer At() passes on unchanged, so it names System.txt and not the
// caller's file.
SystemData ReadDefinition(const Sources& sources)
{
    return At(kDefinition, [&] { return ParseDefinition(sources.Read(kDefinition)); });
}

// Lays out the number of columns, then one type code for each, then the values, with 32 bits for
// the count and each code. GetColumnTypes and Fields have to go through the members in the same
// order, or the codes do not fit the values behind them.
Bytes MakeDefinition(SystemData data)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    const ColumnTypes types = GetColumnTypes<SystemData>();
    file.WriteDword(static_cast<std::uint32_t>(types.size()));
    for (const ColumnType type : types)
        file.WriteDword(static_cast<std::uint32_t>(type));
    // Whatever is not exactly a std::string is written as an integer, so a member of another kind
    // needs a branch here.
    ColumnWalk write([&file]<class Field>(Field& field) {
        if constexpr (std::is_same_v<Field, std::string>)
            file.WriteString(field);
        else
            file.WriteInt(field);
    });
    data.Fields(write);
    return {bytes.begin(), bytes.end()};
}

// The source must have the member at the beginning of a line with a space behind it. Of several
// such lines the first one counts.
std::string GetMemberPlace(std::string_view source, std::string_view name)
{
    const std::string text = '\n' + std::string(source);
    const std::size_t line = text.find('\n' + std::string(name) + ' ');
    return kDefinition + (':' + std::to_string(1 + std::count(text.begin(), text.begin() + line, '\n')));
}

namespace
{

// The files and rows that members name.
void CheckMembers(std::string_view source, SystemData data, const TableTexts& tables, Content& content)
{
    // The numbers of these members are rows of the table beside them; numbers below 0 are not
    // looked up.
    constexpr std::pair<std::string_view, const char*> kRows[] = {{"galleryBackgrounds", "Visual"},
                                                                  {"defaultCharacter", "VoiceCharacter"},
                                                                  {"systemVoiceCharacter", "VoiceCharacter"}};
    for (const SystemField& field : SystemFields(data))
    {
        const std::string_view name = field.name;
        // The member's name alone decides: one that ends in "Table" asks for a table, one with
        // "Sprite" anywhere in it for a sprite, and other texts are not checked. A new member of
        // SystemData that names a file has to follow this to be covered. The texts are CP932
        // already, as Require wants them.
        for (const std::string& text : field.texts)
            if (const bool isTable = name.ends_with("Table"); isTable || name.find("Sprite") != name.npos)
                if (!text.empty())
                    content.Require(text, GetMemberPlace(source, name), isTable ? "table" : "sprite");
        // For a member that is not in kRows the span is empty, and the loop does nothing.
        for (const auto& [member, table] : kRows)
            for (const int number : name == member ? field.numbers : std::span<std::int32_t>())
                if (number >= 0 && !tables.at(table).HasRow(number))
                    throw SourceMistake(GetMemberPlace(source, name) + ": " + table + ".tsv has no row " +
                                        std::to_string(number));
    }
}

// A picture behind the scene fills the screen, and its row says how large it is; below 0 the picture itself does.
void CheckVisuals(const SystemData& definition, const std::string& source, const TableText& lines, Content& content)
{
    // Reads the rows a second time, as typed values; `lines` has the same rows as cells, with
    // their line numbers. Both count rows alike, so one index serves for both.
    const std::vector<VisualRow> rows = ReadRows<VisualRow>(source);
    for (int i = 0; i < std::ssize(rows); ++i)
    {
        // One side below 0 is enough to leave the whole row out, also when the other has a size.
        if (!lines.HasRow(i) || rows[i].width < 0 || rows[i].height < 0)
            continue;
        const std::string place = "Tables/Visual.tsv:" + std::to_string(lines.rows[i].line);
        if (rows[i].width < definition.baseWidth || rows[i].height < definition.baseHeight)
            throw SourceMistake(place + ": a picture fills the screen, at least " +
                                std::to_string(definition.baseWidth) + " x " + std::to_string(definition.baseHeight) +
                                " pixels");
        // Only puts down the demand, since pictures are painted later. The screen is a lower
        // limit, but this size has to be met exactly.
        content.RequireSize(rows[i].picture, place, rows[i].width, rows[i].height);
    }
}

} // namespace

void WriteDefinition(const Sources& sources, Content& content)
{
    const SystemData definition = ReadDefinition(sources);
    // Nothing is parsed here, but Content reports an entry made twice with the places of both,
    // which come from At().
    At(kDefinition, [&] { content.Add(archive::kConfig, "System.dat", MakeDefinition(definition)); });
    // A deque, because adding to it leaves the earlier strings where they are. In a vector they
    // would move as it grows, and the cells, which are views, would point to freed memory. It also
    // has to live as long as `tables`.
    std::deque<std::string> texts; // that the cells lie in
    TableTexts tables;
    for (const Table& table : kTables)
    {
        const std::string name = table.file;
        At("Tables/" + name + ".tsv", [&] {
            const std::string& text = texts.emplace_back(sources.Read("Tables/" + name + ".tsv"));
            tables[name] = ReadTableText(text, table.titles, table.make == MakeFreeTable);
            content.Add(archive::kConfig, name + ".dat", table.make(text));
        });
    }
    // Has to wait for the whole loop, because a table may refer to one further down the list, as
    // Character does to VoiceCharacter. No At() surrounds these checks, so they put the place into
    // their mistakes themselves.
    CheckReferences(tables, content);
    CheckMembers(sources.Read(kDefinition), definition, tables, content);
    CheckVisuals(definition, sources.Read("Tables/Visual.tsv"), tables.at("Visual"), content);
}

} // namespace sampledata
