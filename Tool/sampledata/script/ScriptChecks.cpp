/*
 * Checks what scripts ask for, partly while they are read and partly once all of them are known.
 * SeeStory sets a line through MessageReader and refuses bad markup at once. SeeCall and SeeScript
 * mainly collect: calls, markers and the ways between scripts. Finish must come last, because a
 * call may name a marker of a script that is seen later. It first learns from the tables of uses
 * what the parameters of script functions stand for, then checks the arguments of the stored
 * calls, and at last hands jumps, calls and walks to m_ways to look for rounds and missing
 * returns.
 */
#include "sampledata/script/ScriptChecks.h"

#include "base/Sjis.h"
#include "game/party/BattleStatus.h"
#include "host/Text.h"
#include "sampledata/Text.h"
#include "sampledata/script/ScriptEnds.h"
#include "state/BattleScene.h"
#include "state/FieldRows.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>

namespace sampledata
{
namespace
{

// An index into fontSizes that is used without a test, so the definition needs at least four
// sizes.
constexpr int kMessageSize = 3; // of the definition's sizes

// What commands ask for by name or number. A file is called as in Content::Require, a row as in kRowKinds, another
// number as in Content::AddNumber.
struct Use
{
    std::string_view command; // empty: every command with such a parameter
    std::string_view parameter;
    std::string_view kind;
    // The other parameter has to be a number written in the source. With kind 7 the key of
    // AddFieldUnitMove is a named enemy and with 8 an enemy; if kind is a variable, no such row
    // applies and the key stays unchecked.
    std::string_view condition = ""; // only with this value of another parameter
    int value = 0;
};

// Markup is checked for both kinds of text, but only this one is also held against the height of
// the window and the expressions of its speaker.
constexpr std::string_view kMessage = "message"; // in the window
constexpr std::string_view kMarkedText = "text"; // elsewhere
constexpr std::string_view kRule = "rule";       // a number that stands for a file
constexpr std::string_view kUnitGroup = "unit group";
constexpr std::string_view kBattleMap = "battle map";
constexpr std::string_view kItem = "item";
constexpr std::string_view kPrice = "price";
constexpr std::string_view kHelpPage = "page of help";

// Read by GetKinds for commands, not for functions of the scripts. Several rows may fit one
// parameter, and then its value has to pass for each of their kinds. A kind that stands for rows
// must be spelled as in kRowKinds; otherwise CheckNumber takes it for the kind of a name and
// refuses numbers.
constexpr Use kUses[] = {
    {"Message", "text", kMessage},
    {"AddMessage", "text", kMarkedText},
    {"MessageBox", "text", kMarkedText},
    {"ShowInfoMessage", "text", kMarkedText},
    {"AddBalloon", "text", kMarkedText},
    {"AddBalloonMessage", "text", kMarkedText},
    {"SetChoiceEnabled", "text", kMarkedText},

    {"Jump", "file", "script"},
    {"CallScript", "file", "script"},
    {"CreateCallObject", "file", "script"},
    {"CreateFieldCallObject", "file", "script"},
    {"SetMobTalkScript", "script", "script"},
    {"SetRangeEntry", "script", "script"},
    {"PlaySE", "file", "sound"},
    {"PlaySEFile", "file", "sound"},
    {"PlaySEFileEx", "file", "sound"},
    {"PlayVoice", "file", "sound"},
    {"PlayLoopVoice", "file", "sound"},
    {"PlayLoopVoiceEx", "file", "sound"},
    {"PlaySystemVoiceFile", "file", "sound"},
    {"CreateBufferWave", "file", "sound"},
    {"CreateObject", "file", "picture"},
    {"CreateBuffer", "file", "picture"},
    {"CreateObjectAnime", "file", "sprite"},
    {"CreateObjectAnimePattern", "file", "sprite"},
    {"CreateObjectGroup", "file", "sprite"},
    {"CreateBufferAnimeFile", "file", "sprite"},
    {"CreateObjectText", "font", "font"},
    {"CreateObjectChar", "font", "font"},
    {"PlayMovie", "file", "movie"},
    {"CreateObjectMovie", "file", "movie"},
    {"LoadIntTable", "file", "table"},
    {"LoadSystemFile", "file", "table"},
    {"Char_Load", "file", "model"},
    {"Char_SetParts", "file", "model part"},
    {"", "rule", kRule},

    {"", "visual", "visual"},
    {"", "bgm", "tune"},
    {"", "quest", "quest"},
    {"", "objective", "objective"},
    {"", "heroine", "heroine"},
    {"", "base", "location"},
    {"StartCampMenu", "location", "location"},
    {"GetLocationValueA", "row", "location"},
    {"GetLocationValueB", "row", "location"},

    {"", "stand", "place for a stand"},
    {"ChangeStandPosition", "from", "place for a stand"},
    {"ChangeStandPosition", "to", "place for a stand"},
    {"SetVoiceChar", "stand1", "place for a stand"},
    {"SetVoiceChar", "stand2", "place for a stand"},
    {"SetVoiceChar", "stand3", "place for a stand"},
    {"SetVoiceChar", "stand4", "place for a stand"},
    {"SetVoiceChar", "stand5", "place for a stand"},
    {"SetVoiceChar", "stand6", "place for a stand"},
    {"SetVoiceChar", "stand7", "place for a stand"},
    {"SetVoiceChar", "stand8", "place for a stand"},
    {"CreateStand", "row", "stand"},
    {"CreateStandEx", "row", "stand"},
    {"ChangeStand", "row", "stand"},
    {"ChangeStandEx", "row", "stand"},
    {"CreateBufferStand", "row", "stand"},
    {"CreateObjectStandFile", "row", "stand"},
    {"GetCharacterId", "row", "stand"},
    {"Message", "row", "stand"},

    {"Message", "character", "character"},
    {"SetSaveTag", "character", "character"},
    {"GetColorR", "character", "character"},
    {"GetColorG", "character", "character"},
    {"GetColorB", "character", "character"},
    {"PlayVoice", "character", "character"},
    {"PlayLoopVoice", "character", "character"},
    {"PlayLoopVoiceEx", "character", "character"},
    {"PlaySystemVoice", "character", "character"},
    {"AddBalloon", "speaker", "character"},
    {"", "voice", "character"},

    {"JumpToEvent", "event", "event"},
    {"SetEventNumber", "event", "event"},
    {"GetEventTableValue", "event", "event"},
    {"GetEventCharacter", "event", "event"},
    {"ShowEventInfo", "event", "event"},
    {"SetEventFlag", "event", "event"},
    {"GetEventFlag", "event", "event"},
    {"SetCgGroupFlag", "scene", "scene"},
    {"GetCgGroupFlag", "scene", "scene"},

    {"AddWeaponItem", "row", "weapon"},
    {"AddCommandItem", "row", "technique"},
    {"AddCostumeItem", "row", "costume"},
    {"SubEnigmatite", "amount", kPrice},
    {"ShowHelpInfoWindow", "page", kHelpPage},

    {"", "enemy", "enemy"},
    {"GetEnemyInfoA", "row", "enemy"},
    {"GetEnemyInfoB", "row", "enemy"},
    {"Meka_SetEnemyInfo", "row", "enemy"},
    {"LoadBattleMap", "map", kBattleMap},
    {"RequestUnitGroup", "character", kUnitGroup},
    {"ReleaseUnitGroup", "character", kUnitGroup},
    {"CreateUnit", "character", kUnitGroup},
    {"CreateAndSpawnUnit", "character", kUnitGroup},
    {"AddEncountA", "character", kUnitGroup},
    {"SetLeaderChar", "character", kUnitGroup},
    {"ChangeLeaderChar", "character", kUnitGroup},
    {"SetPartnerChar", "character", kUnitGroup},
    {"LoadGroupExtra", "character", kUnitGroup},
    {"ReleaseGroupExtra", "character", kUnitGroup},
    {"AddGroupVoiceSet", "character", kUnitGroup},
    {"RemoveGroupVoiceSet", "character", kUnitGroup},
    {"LoadGroupAnveltSet", "character", kUnitGroup},
    {"ReleaseGroupVoiceAnvelt", "character", kUnitGroup},
    {"SelectGroupCpuEvent", "character", kUnitGroup},
    {"SetGroupVoiceMode", "character", kUnitGroup},
    {"", "item", kItem},

    {"StartFieldMapAt", "map", "field"},
    {"RegenerateFieldGroup", "map", "field"},
    {"RemoveFieldUnitGroup", "map", "field"},
    {"AddFieldUnit", "map", "field"},
    {"RespawnUniqueUnit", "unit", "named enemy"},
    {"ResetUniqueUnit", "unit", "named enemy"},
    {"AddFieldUnitMove", "key", "named enemy", "kind", 7},
    {"AddFieldUnitMove", "key", "enemy", "kind", 8},
    {"AddFieldUnitMove", "key", kUnitGroup, "kind", 10},
    {"AddFieldUnitMove", "key", "named enemy", "kind", 12},
    {"AddFieldUnitMove", "key", "enemy", "kind", 13},
};

// Battle moves, which have a number in their group; the parameter that names the group.
constexpr std::string_view kMoveOf = "move of group ";

// The number itself is always in a parameter called "move"; GetKinds looks for that name and reads
// the group from the parameter given here.
constexpr std::pair<std::string_view, std::string_view> kMoveUses[] = {
    {"CreateMapObj", "moveGroup"},       {"MapObj_AddAlgo18", "moveGroup"}, {"Meka_AddAlgo18", "moveGroup"},
    {"CreateBattleObject", "moveGroup"}, {"CreateEffect", "moveGroup"},     {"LoadAnvelt", "group"},
    {"ReleaseAnvelt", "group"},
};

// Markers, with the parameter that names their script; without one it is the script that runs.
struct MarkerUse
{
    std::string_view command;
    std::string_view parameter;
    std::string_view script = "";
    bool isJump = false; // which does not come back
    bool isTalk = false; // begins on a walk among people
};

// This text is also the tail of kWayTo. A search for it anywhere in a kind therefore finds both
// sorts, while starts_with(kWayTo) picks out the jumps. Changing one of the two texts alone breaks
// CheckNumber and GetKinds.
constexpr std::string_view kMarkerOf = "marker of ";
constexpr std::string_view kWayTo = "way to marker of "; // the game does not come back from there

constexpr MarkerUse kMarkerUses[] = {
    {"Jump", "marker", "file", true},
    {"CallScript", "marker", "file"},
    {"JumpToMarker", "marker", "", true},
    {"CallLabel", "marker"},
    {"SelectButton", "marker"},
    {"CreateCallObject", "runMarker", "file"},
    {"CreateCallObject", "startMarker", "file"},
    {"CreateCallObject", "releaseMarker", "file"},
    {"CreateFieldCallObject", "runMarker", "file"},
    {"CreateFieldCallObject", "startMarker", "file"},
    {"CreateFieldCallObject", "releaseMarker", "file"},
    {"SetMobTalkScript", "marker", "script", true, true},
    {"SetRangeEntry", "marker", "script", true, true},
};

// Compared byte for byte with characters of CP932 text, so these literals have to be compiled in
// that encoding.
constexpr std::string_view kOpeningBrackets[] = {"「", "『", "（"};
constexpr std::string_view kClosingBrackets[] = {"」", "』", "）"};

bool IsAmong(std::string_view name, const auto& names)
{
    return std::ranges::find(names, name) != std::end(names);
}

// Sets a message line by line, as the game's layout does where no rule of type moves a character.
class MessageReader
{
public:
    // The first line begins below the height of a reading: with a rubyHeight of 8 and characters
    // 24 high, a single line gives a height of 32. The text and the room are only referred to and
    // must outlive the reader.
    MessageReader(std::string_view text, const MessageRoom& room)
        : m_rest(text), m_room(room), m_size(room.definition.fontSizes[kMessageSize]), m_y(room.definition.rubyHeight)
    {
    }

    // Uses up the text, so a reader serves for one call. An at sign at the very end gives ReadCode
    // an empty character, which it blames.
    MessageSurvey Read()
    {
        while (!m_rest.empty())
        {
            const std::string_view character = TakeCharacter();
            if (character == "@")
                ReadCode(m_rest.empty() ? "" : TakeCharacter());
            else if (character.front() != kSomeValue)
            {
                // The character is placed first because CountBrackets tells from m_x whether it
                // was the one that opened the line.
                Place(character.size());
                CountBrackets(character);
            }
        }
        return m_survey;
    }

private:
    std::string_view Take(std::size_t count)
    {
        // substr stops at the end of the text, so a count that is too large takes what is left. A
        // lead byte without its second byte comes out as a single byte.
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(taken.size());
        return taken;
    }

    void Blame(const std::string& mistake)
    {
        // Reading goes on after a mistake, and later ones are often only its consequences; the
        // first is kept.
        if (m_survey.mistake.empty())
            m_survey.mistake = mistake;
    }

    // Needs a text that is not empty. Taking both bytes together matters because the second byte
    // of a CP932 character can be 0x40, which alone would look like an at sign and start a code.
    std::string_view TakeCharacter() { return Take(sjis::IsLead(m_rest.front()) ? 2 : 1); }

    std::string_view TakeWhile(bool (*belongs)(unsigned char))
    {
        return Take(std::ranges::find_if_not(m_rest, belongs) - m_rest.begin());
    }

    // A value may stand for some of the digits.
    int TakeNumber(char letter, std::size_t digits)
    {
        // Looks for a value only among the next digits. With 4 digits wanted and "12", a value and
        // "AB" ahead, the value is at 2, so three bytes are taken and "AB" stays as text.
        const std::size_t value = m_rest.substr(0, digits).find(kSomeValue);
        const std::string_view text = Take(value == m_rest.npos ? digits : value + 1);
        int number = 0;
        const char* const end = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
        // A number that ends in a value is accepted as it is, since the value may bring the
        // missing digits. Otherwise reading must have stopped exactly behind the last digit: "12"
        // where 4 are wanted is blamed, and 12 is still returned.
        if (!text.ends_with(kSomeValue) && end != text.data() + digits)
            Blame(std::string("@") + letter + " needs " + std::to_string(digits) + " digits");
        return number;
    }

    std::string_view TakeName()
    {
        // The test for 0x80 ends the name at a lead byte, so the second byte of that character,
        // which may look like a letter, is not drawn into it.
        return TakeWhile([](unsigned char c) { return c < 0x80 && (std::isalnum(c) || c == '_'); });
    }

    // docs/texts.md lists the codes.
    void ReadCode(std::string_view character)
    {
        // These codes take nothing behind them and change nothing that the survey measures; they
        // are listed so that they are not blamed.
        constexpr std::string_view kAlone = "c+-kaepldb";
        // Letter and count of digits. The digits are checked and skipped, and their value is not
        // used here.
        constexpr std::pair<char, std::size_t> kNumbers[] = {{'i', 2}, {'m', 2}, {'f', 2},
                                                             {'o', 3}, {'w', 4}, {'t', 4}};

        // A character of two bytes, or none at all, becomes '\0', so its first byte cannot pass
        // for a letter. A g with nothing behind it fails its own branch and ends in the blame at
        // the bottom.
        const char letter = character.size() == 1 ? character.front() : '\0';
        const auto number = std::ranges::find(kNumbers, letter, &std::pair<char, std::size_t>::first);
        if (number != std::end(kNumbers))
            TakeNumber(letter, number->second);
        else if (letter == 'n')
            StartLine();
        else if (letter == 's')
            ChangeSize();
        else if (letter == 'r')
            ReadRuby();
        else if (letter == 'g' && !m_rest.empty())
            Place(TakeCharacter().size());
        else if (letter == '@')
            Place(1);
        else if (letter == 'v' || letter == 'V')
            m_survey.voices.emplace_back(TakeName());
        else if (letter == 'h' || letter == 'H')
            m_survey.expressions.emplace_back(TakeName());
        else if (letter == 'j' || letter == 'q')
        {
            // The bool serves as a count: j has one more byte before its number, q has none.
            Take(letter == 'j');
            TakeWhile([](unsigned char c) { return c == '-' || c == '+' || std::isdigit(c); });
        }
        else if (letter == '\0' || kAlone.find(letter) == kAlone.npos)
            Blame('@' + host::ToUtf8(std::string(character)) + " means nothing; an at sign is written @@");
    }

    void ChangeSize()
    {
        // Two digits for the width and two for the height. 2432 sets characters 24 wide and 32
        // high and keeps the current spacing; 0003 has no width, so 3 is an index into the
        // definition's sizes. An index beyond them leaves the size as it is.
        const int digits = TakeNumber('s', 4);
        const int width = digits / 100;
        const int height = digits % 100;
        if (width > 0)
            m_size = {width, height, m_size.letterSpacing, m_size.lineSpacing};
        else if (height < std::ssize(m_room.definition.fontSizes))
            m_size = m_room.definition.fontSizes[height];
    }

    // The words count, their reading does not.
    void ReadRuby()
    {
        // The first round takes the words up to an at sign, the second their reading up to the
        // next one. From "@rAB@cd@" only A and B are placed. Since an at sign ends either part, no
        // other code can stand inside.
        for (const bool isReading : {false, true})
        {
            bool isWhole = false;
            while (!isWhole && !m_rest.empty())
            {
                const std::string_view character = TakeCharacter();
                isWhole = character == "@";
                if (!isReading && !isWhole)
                    Place(character.size());
            }
            // If the first at sign is missing, the text is already used up and the second round
            // blames it as well; Blame keeps one of them.
            if (!isWhole)
                Blame("@r needs an @ behind the words, and one behind their reading");
        }
    }

    // One byte is half a cell and two bytes are a whole one, so at a width of 24 they take 12 and
    // 24.
    void Place(std::size_t halves)
    {
        // The line is broken before a character that would cross the edge; one that just reaches
        // it stays. In a room of 240, without letter spacing, ten characters of 24 fit and the
        // eleventh opens a new line. The spacing behind a character is not part of this test.
        const int width = m_size.width * static_cast<int>(halves) / 2;
        if (m_x + width > m_room.width)
            StartLine();
        m_x += width + m_size.letterSpacing;
        m_lineHeight = std::max(m_lineHeight, m_size.height);
        // The height grows only when a character is placed, so line breaks at the end of a message
        // do not make it higher.
        m_survey.height = std::max(m_survey.height, m_y + m_lineHeight);
    }

    // Behind a quotation that has opened a line, the next lines begin one cell further in.
    void CountBrackets(std::string_view character)
    {
        // True only for a character of a whole cell that began at 0. On an indented line the first
        // character ends further right, so a quotation that opens there is not counted.
        const bool isFirst = m_x == m_size.width + m_size.letterSpacing;
        if (isFirst && m_room.definition.bracketIndent && IsAmong(character, kOpeningBrackets))
            ++m_openBrackets;
        else if (m_openBrackets > 0 && IsAmong(character, kClosingBrackets))
            --m_openBrackets;
    }

    void StartLine()
    {
        // A line without characters still takes the height of the current size. With characters 24
        // high and a line spacing of 6, the next line begins 30 lower.
        m_y += std::max(m_lineHeight, m_size.height) + m_size.lineSpacing;
        // The indent is one cell, however many brackets are open.
        m_x = m_openBrackets > 0 ? m_size.width + m_size.letterSpacing : 0;
        m_lineHeight = 0;
    }

    std::string_view m_rest;
    const MessageRoom& m_room;
    SystemData::FontSize m_size;
    // Where the next character would begin, with the letter spacing of the last one included.
    int m_x = 0;
    // The upper edge of the current line.
    int m_y;
    // The tallest character so far on this line, and 0 until one is placed.
    int m_lineHeight = 0;
    // Only quotations that opened a line raise this, and it does not fall below 0.
    int m_openBrackets = 0;
    MessageSurvey m_survey;
};

// The pieces of a text that stand in the source, joined.
std::string GetWrittenText(const Expression& text)
{
    // "Hello " + name + "!" becomes "Hello ", one kSomeValue and "!". Whatever is neither a text
    // nor a sum, a number too, also becomes a single kSomeValue.
    if (text.kind == Expression::Binary && text.text == "+")
        return GetWrittenText(text.operands[0]) + GetWrittenText(text.operands[1]);
    return text.kind == Expression::Text ? text.text : std::string(1, kSomeValue);
}

const Expression* FindArgument(const ScriptCall& call, std::string_view parameter)
{
    // Relies on arguments and parameters having the same order and count. The pointer leads into
    // the call and is null when it has no such parameter.
    const auto found = std::ranges::find(call.parameters, parameter, &ScriptParameter::name);
    return found == call.parameters.end() ? nullptr : &call.arguments[found - call.parameters.begin()];
}

// The script whose marker a call asks for; empty when the source does not tell.
std::string GetScript(const ScriptCall& call, const MarkerUse& use)
{
    const Expression* const script = FindArgument(call, use.script);
    // Without a parameter for the script, or with an empty name, the marker belongs to the script
    // that makes the call.
    if (!script || (script->kind == Expression::Text && script->text.empty()))
        return call.script;
    // Drops the ending, so "Harbour.txt" gives "Harbour", the form in which m_markers is keyed. A
    // name that is put together or held in a variable gives an empty result, and callers then
    // leave the marker unchecked.
    return script->kind == Expression::Text ? script->text.substr(0, script->text.find('.')) : "";
}

// Among people, until a talk begins.
bool IsWalk(const ScriptCall& call)
{
    // Only a mode that is written as a number counts; one from a variable is not taken for a walk.
    const Expression* const mode = call.name == "SetBattleMode" ? FindArgument(call, "mode") : nullptr;
    return mode && mode->kind == Expression::Number && mode->number == BattleMode::FreeAction;
}

// Whether a value is the variable, or a text that is made with it.
bool IsPiece(const Expression& value, const std::string& name)
{
    const auto isPiece = [&](const Expression& operand) { return IsPiece(operand, name); };
    if (value.kind == Expression::Name)
        return value.text == name;
    // Looks into sums and the arguments of calls, at any depth. For a variable x, "a" + x is made
    // with it, but x * 2 is not.
    const bool isMade = value.kind == Expression::Call || (value.kind == Expression::Binary && value.text == "+");
    return isMade && std::ranges::any_of(value.operands, isPiece);
}

// Whether the lines give another value to the variable.
bool IsChanged(const std::vector<ScriptLine>& lines, const std::string& name)
{
    return std::ranges::any_of(lines, [&](const ScriptLine& line) {
        // The block is searched before the line itself, so a change inside nested blocks is found
        // too.
        if (IsChanged(line.block, name))
            return true;
        ScriptReader reader(line);
        reader.Take("for");
        // A line that begins with the name, or with "for" and the name, and goes on with anything
        // but an opening bracket counts as a change. The bracket means a call of that name. Story
        // lines are text, so a name at their beginning means nothing.
        return !line.isStory && reader.Take(name) && !reader.IsAtEnd() && !reader.Take("(");
    });
}

} // namespace

MessageSurvey SurveyMessage(std::string_view text, const MessageRoom& room)
{
    return MessageReader(text, room).Read();
}

// Markup ends with its line: the code that parts it from the next one would else be taken for the end of a reading.
void ScriptChecks::SeeStory(const ScriptLine& line)
{
    const Expression text = ScriptReader::ParseText(line, line.text);
    // Only the markup is judged here; the height, voices and expressions of the survey are not
    // used.
    if (const std::string mistake = SurveyMessage(ToSjis(GetWrittenText(text)), m_room).mistake; !mistake.empty())
        line.Fail(mistake);
}

void ScriptChecks::SeeCall(const ScriptCall& call)
{
    // Kept until Finish, when the markers of all scripts and the kinds of all parameters are
    // known. The functions that a call points to must live as long.
    m_calls.push_back(call);
}

void ScriptChecks::SeeScript(const CompiledScript& script)
{
    CheckEnds(script);
    m_ways.AddScript(script);
    // Makes an entry even for a script without markers. RequireMarker lets scripts without an
    // entry pass, so this is what gets a wrong marker refused there.
    std::set<int>& markers = m_markers[script.name];
    // The opening of a script can be asked for as marker 0.
    if (script.hasOpening)
        markers.insert(0);
    for (const CompiledScript::Marker& marker : script.markers)
        markers.insert(marker.number);
}

void ScriptChecks::RequireMarker(const std::string& script, int marker, const std::string& place) const
{
    const auto markers = m_markers.find(script);
    // A script that has not been seen passes. In one with the markers 0 and 10, asking for 20
    // throws.
    if (markers != m_markers.end() && !markers->second.contains(marker))
        throw SourceMistake(place + ": " + script + " has no marker " + std::to_string(marker));
}

ScriptChecks::Kinds ScriptChecks::GetKinds(const ScriptCall& call, std::size_t parameter) const
{
    const std::string& name = call.parameters[parameter].name;
    if (call.function)
    {
        // Holds what Finish has learned so far, so the answer for a function can grow from one
        // round to the next.
        const auto known = m_parameters.find({call.function, name});
        Kinds kinds = known == m_parameters.end() ? Kinds() : known->second;
        const ScriptParameter& own = call.parameters[parameter];
        // An optional marker that is left at this default asks for nothing. Without this step it
        // would be looked up as marker 0, and a script without an opening would be refused. Both
        // sorts of marker kinds go, since the longer text contains the shorter.
        if (!own.isNeeded && own.value == Expression() && call.arguments[parameter] == own.value) // 0 is none
            std::erase_if(kinds, [](const std::string& kind) { return kind.find(kMarkerOf) != kind.npos; });
        return kinds;
    }
    Kinds kinds;
    const auto isNumber = [&](std::string_view other, int value) {
        const Expression* const argument = FindArgument(call, other);
        return argument && argument->kind == Expression::Number && argument->number == value;
    };
    for (const Use& use : kUses)
        if (use.parameter == name && (use.command.empty() || use.command == call.name) &&
            (use.condition.empty() || isNumber(use.condition, use.value)))
            kinds.emplace(use.kind);
    // A group written as 5 gives the kind "move of group 5, number", which is also the name under
    // which the content looks the number up. With a group from a variable the move has no kind and
    // is not checked.
    for (const auto& [command, group] : kMoveUses)
        if (const Expression* const number =
                command == call.name && name == "move" ? FindArgument(call, group) : nullptr)
            if (number->kind == Expression::Number)
                kinds.insert(std::string(kMoveOf) + std::to_string(number->number) + ", number");
    for (const MarkerUse& use : kMarkerUses)
    {
        if (use.command != call.name || use.parameter != name)
            continue;
        if (const std::string script = GetScript(call, use); !script.empty())
            kinds.insert(std::string(use.isJump ? kWayTo : kMarkerOf) + script);
    }
    return kinds;
}

void ScriptChecks::Finish()
{
    // A function's parameter is for whatever the function hands it on to.
    for (bool isNew = true; isNew;)
    {
        // The rounds go on until one learns nothing. If f hands x to g and g hands it to PlaySE,
        // the call in f may come before g's parameter is known as a sound, and the next round
        // carries it on to f. Kinds are only added, from a limited stock, so this comes to an end.
        isNew = false;
        for (const ScriptCall& call : m_calls)
        {
            // Only calls inside a function teach something, as only there can an argument come
            // from a parameter.
            for (std::size_t i = 0; call.caller && i < call.arguments.size(); ++i)
            {
                Kinds more = GetKinds(call, i);
                // Part of a file name is no file name, so in PlaySE("se" + x) nothing is learned
                // about x. A part of marked text is marked text itself and can be checked alone.
                if (call.arguments[i].kind != Expression::Name) // a piece of a longer text
                    more = more.contains(std::string(kMarkedText)) ? Kinds{std::string(kMarkedText)} : Kinds();
                for (const ScriptParameter& own : call.caller->parameters)
                {
                    Kinds& kinds = m_parameters[{call.caller, own.name}];
                    // includes is also true when there is nothing to add, which keeps isNew false
                    // and lets the loop end. A parameter that the function sets anew is left out,
                    // because its use no longer tells what the caller must give.
                    if (!IsPiece(call.arguments[i], own.name) || std::ranges::includes(kinds, more) ||
                        IsChanged(call.caller->line->block, own.name))
                        continue;
                    kinds.insert(more.begin(), more.end());
                    isNew = true;
                }
            }
        }
    }
    // Runs only when the kinds are settled, so that calls of functions are checked with all that
    // was learned about them.
    for (const ScriptCall& call : m_calls)
        for (std::size_t i = 0; i < call.arguments.size(); ++i)
            for (const std::string& kind : GetKinds(call, i))
                CheckValue(call, call.arguments[i], kind);
    CheckWays();
}

void ScriptChecks::CheckWays()
{
    for (const SceneStart& start : m_starts)
        if (start.marker)
            RequireMarker(start.script, *start.marker, start.place);
    std::set<std::string> walks; // scripts that have one
    // All walks are gathered before any marker is looked at, because the call that starts a walk
    // may stand behind the one that makes its talks known.
    for (const ScriptCall& call : m_calls)
    {
        if (!IsWalk(call))
            continue;
        walks.insert(call.script);
        m_ways.AddWay(call, call.script, {}, true); // its talks begin there, whichever marker has made them known
    }
    for (const ScriptCall& call : m_calls)
    {
        if (call.function)
            AddFunctionWays(call);
        for (const MarkerUse& use : kMarkerUses)
        {
            if (call.function || use.command != call.name)
                continue;
            // Used without a test for null, so a command in kMarkerUses must have the parameter
            // that is named there.
            const Expression* const marker = FindArgument(call, use.parameter);
            const bool isWritten = marker->kind == Expression::Number;
            // The walk of another script may have been called, and then a talk comes back.
            const bool isJump = use.isJump && (!use.isTalk || walks.contains(call.script));
            // A marker below 0 asks for none and makes no way. One that is not written as a number
            // still makes a way, with its marker left open.
            if (!isWritten || marker->number >= 0)
                m_ways.AddWay(call, GetScript(call, use), isWritten ? std::optional(marker->number) : std::nullopt,
                              isJump);
        }
    }
    m_ways.CheckRounds();
    if (!m_room.definition.restart) // such a game begins anew where a script ends
        m_ways.CheckReturns(m_starts);
}

// The function, and the markers that it hands on to a jump.
void ScriptChecks::AddFunctionWays(const ScriptCall& call)
{
    m_ways.AddFunctionCall(call);
    for (std::size_t i = 0; i < call.arguments.size(); ++i)
    {
        const Expression& marker = call.arguments[i];
        // Takes jumps only, and of these the markers written as numbers. The kind "way to marker
        // of Harbour" with the argument 20 becomes a way to marker 20 of Harbour.
        for (const std::string& kind : GetKinds(call, i))
            if (kind.starts_with(kWayTo) && marker.kind == Expression::Number && marker.number >= 0)
                m_ways.AddWay(call, kind.substr(kWayTo.size()), marker.number, true);
    }
}

void ScriptChecks::CheckValue(const ScriptCall& call, const Expression& value, const std::string& kind) const
{
    // Text kinds go first, since their value may be a sum and need not be a plain text. For other
    // kinds, a variable, a sum or an empty text cannot be looked up and passes.
    if (kind == kMessage || kind == kMarkedText)
        CheckText(call, value, kind == kMessage);
    else if (value.kind == Expression::Text && !value.text.empty())
        m_content.Require(ToSjis(value.text), call.line.GetPlace(), kind);
    else if (value.kind == Expression::Number)
        CheckNumber(call, value.number, kind);
}

void ScriptChecks::CheckNumber(const ScriptCall& call, int number, const std::string& kind) const
{
    constexpr std::string_view kNumbers[] = {kUnitGroup, kBattleMap, kItem};
    // Finds markers that are called as well as those jumped to, and takes the script from behind
    // the words they share.
    if (const std::size_t marker = kind.find(kMarkerOf); marker != kind.npos)
    {
        if (number >= 0)
            RequireMarker(kind.substr(marker + kMarkerOf.size()), number, call.line.GetPlace());
    }
    else if (kind.starts_with(kMoveOf) || IsAmong(kind, kNumbers))
    {
        // Numbers below 0 mean none for items, unit groups and moves, but a battle map is looked
        // up whatever its number.
        if (number >= 0 || kind == kBattleMap)
            m_content.RequireNumber(kind, number, call.line.GetPlace());
    }
    else if (const auto rows = std::ranges::find(kRowKinds, kind, &RowKind::name); rows != std::end(kRowKinds))
    {
        // at throws for a kind without rows, so the rows given to the constructor must cover all
        // names in kRowKinds.
        const std::vector<bool>& known = m_rows.at(rows->name);
        // Below 0 the table of kinds decides: a location of -1 passes, an enemy of -1 does not.
        // Fields from OfQuest on are not rows of the table and pass as well.
        const bool isNone = number < 0 ? rows->hasNone : number >= FieldMapNo::OfQuest && kind == "field";
        // Tables may have gaps: if only rows 0 and 2 of three exist, 2 passes while 1 and 3 are
        // refused.
        if (!isNone && (number < 0 || number >= std::ssize(known) || !known[number]))
            call.line.Fail("there is no " + kind + ' ' + std::to_string(number) + " in Tables/" + rows->table + ".tsv");
    }
    else if (kind == kRule)
    {
        // Only the lower 16 bits choose the file, and files count from 1: 4 and 65540 both ask for
        // Rule05.fil, 9 for Rule10.fil.
        const int file = (number & 0xFFFF) + 1;
        m_content.Require((file < 10 ? "Rule0" : "Rule") + std::to_string(file) + ".fil", call.line.GetPlace());
    }
    else if (kind == kPrice)
    {
        if (number < 0)
            call.line.Fail("a price is 0 at least");
    }
    else if (kind == kHelpPage)
    {
        if (number < 0 || number >= PartyConfig::kHelpPages)
            call.line.Fail("there is no page of help " + std::to_string(number) + ", only 0 to " +
                           std::to_string(PartyConfig::kHelpPages - 1));
    }
    else
        call.line.Fail(call.name + " asks for the name of a " + kind + ", and this is a number");
}

void ScriptChecks::CheckText(const ScriptCall& call, const Expression& text, bool isMessage) const
{
    const MessageSurvey survey = SurveyMessage(ToSjis(GetWrittenText(text)), m_room);
    // Comes first, because a code that was misread can also spoil the names and the height found
    // behind it.
    if (!survey.mistake.empty())
        call.line.Fail(survey.mistake);
    // A voice code without a name leaves an empty entry, which asks for no file.
    for (const std::string& voice : survey.voices)
        if (!voice.empty())
            m_content.Require(voice, call.line.GetPlace(), "sound");
    if (!isMessage)
        return;
    // Values count as empty, so a message that passes here can still turn out longer in the game.
    if (survey.height > m_room.height)
        call.line.Fail("the message runs out of its window");
    const Expression* const name = FindArgument(call, "name");
    // A speaker that is not in the table has no rows to compare with, and its expressions are left
    // unchecked.
    const auto speaker = m_speakers.find(name ? name->text : "");
    for (const std::string& expression : survey.expressions)
        if (speaker != m_speakers.end() && !speaker->second.rows.contains(expression))
            call.line.Fail(NoExpression(*speaker, expression));
}

} // namespace sampledata
