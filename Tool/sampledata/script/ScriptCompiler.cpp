/*
 * Turns the texts of all scripts into binary files, one for each script that is not common and one
 * for the globals. Names are gathered before code is compiled: first those of common files, then a
 * copy of them with each script's own declarations, then marker names, which scripts may use from
 * one another. CompileScript sends a script's variables, opening and markers through one
 * ScriptCode, so they share variables and constants, while each function gets a fresh one.
 * Functions are queued as calls to them are met.
 */
#include "sampledata/script/ScriptCompiler.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "sampledata/Text.h"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace sampledata
{
namespace
{

// markers and the functions in names point into lines, so lines must not change once declarations
// have been read. variables and opening are copies.
struct Source
{
    std::string file;
    std::string name; // without extension
    bool isCommon = false;
    std::vector<ScriptLine> lines;

    ScriptNames names = {}; // that hold in this script
    std::vector<const ScriptLine*> markers = {};
    std::vector<ScriptLine> variables = {}; // made when the script is loaded
    std::vector<ScriptLine> opening = {};   // code before the first marker
};

// (a, b = 3, c = "")
std::vector<ScriptParameter> TakeParameters(const ScriptNames& names, const ScriptLine& line, ScriptReader& reader)
{
    // Parentheses may be missing, which means no parameters. The default also fixes the type: a
    // has none, so it is needed and counts as a number, and a text parameter has to show a text as
    // its default.
    std::vector<ScriptParameter> parameters;
    if (!reader.Take("("))
        return parameters;
    while (!reader.Take(")"))
    {
        if (!parameters.empty())
            reader.Expect(",");
        ScriptParameter parameter{reader.TakeName(), {}};
        if (reader.Take("="))
            parameter.value = GetFixedValue(names, line, reader.TakeExpression());
        else
            parameter.isNeeded = true;
        parameters.push_back(std::move(parameter));
    }
    return parameters;
}

Expression TakeFixedValue(const ScriptNames& names, const ScriptLine& line, ScriptReader& reader)
{
    reader.Expect("=");
    return GetFixedValue(names, line, reader.TakeExpression());
}

void AddConstant(ScriptNames& names, const ScriptLine& line, const std::string& name, const Expression& value)
{
    if (!names.constants.emplace(name, value).second)
        line.Fail(name + " has a value already");
}

// marker 3 Lighthouse(from = 0)
struct Marker
{
    Marker(const ScriptNames& names, const ScriptLine& line)
    {
        ScriptReader reader(line);
        reader.Expect("marker");
        number = GetFixedValue(names, line, reader.TakeExpression()).number;
        if (!reader.IsAtEnd())
            name = reader.TakeName();
        parameters = TakeParameters(names, line, reader);
        reader.ExpectEnd();
    }

    int number = 0;
    std::string name;
    std::vector<ScriptParameter> parameters;
};

bool IsMarker(const ScriptLine& line)
{
    return !line.isStory && ScriptReader(line).Take("marker");
}

// Takes names that hold in the whole file; false for lines that are code.
bool Declare(ScriptNames& names, const ScriptLine& line, bool isCommon)
{
    if (line.isStory)
        return false;
    ScriptReader reader(line);
    if (reader.Take("const"))
    {
        const std::string name = reader.TakeName();
        AddConstant(names, line, name, TakeFixedValue(names, line, reader));
    }
    else if (reader.Take("alias"))
    {
        const std::string name = reader.TakeName();
        reader.Expect("=");
        // A later alias replaces an earlier one of the same name, where a second constant or
        // function would fail.
        names.aliases[name] = reader.TakeName();
    }
    else if (const bool isText = reader.Take("text"); reader.Take("function"))
    {
        ScriptFunction function{&line, {}, isText ? ValueType::Text : ValueType::Number};
        const std::string name = reader.TakeName();
        function.parameters = TakeParameters(names, line, reader);
        if (!names.functions.emplace(name, std::move(function)).second)
            line.Fail("there are two functions " + name);
    }
    else if (!isText && isCommon && reader.Take("global"))
    {
        const std::string name = reader.TakeName();
        const bool holdsText = TakeFixedValue(names, line, reader).kind == Expression::Text;
        const ValueType type = holdsText ? ValueType::Text : ValueType::Number;
        // Globals of each type are numbered in their order of declaration: after two numbers and
        // one text, the next number gets 2 and the next text 1, each with its flags.
        const auto isSame = [&](const auto& global) { return global.second.type == type; };
        const auto index =
            static_cast<std::uint32_t>(std::count_if(names.globals.begin(), names.globals.end(), isSame));
        names.globals[name] = {index | kGlobalVariable | (holdsText ? kTextVariable : 0), type};
    }
    else
    {
        return false;
    }
    reader.ExpectEnd();
    return true;
}

void WriteTexts(CFile& file, const std::vector<std::string>& texts)
{
    file.WriteDword(static_cast<std::uint32_t>(texts.size()));
    for (const std::string& text : texts)
        file.WriteString(text);
}

template <class T>
void WriteRecords(CFile& file, const std::vector<T>& records)
{
    file.WriteDword(static_cast<std::uint32_t>(records.size()));
    // Records go out as they lie in memory, so a change to the layout of T changes the file
    // format.
    file.Write(records.data(), static_cast<std::uint32_t>(records.size() * sizeof(T)));
}

void WriteCode(CFile& file, const SCRIPTFUNCTION& code)
{
    WriteRecords(file, code.instructions);
    WriteTexts(file, code.constants);
    WriteTexts(file, code.numericNames);
    WriteTexts(file, code.stringNames);
}

std::vector<std::uint8_t> Write(const SCRIPTFILE& script)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    WriteRecords(file, script.initialisation);
    WriteCode(file, script.main);
    WriteRecords(file, script.entries);
    // A function has the same layout as the main code, with its id in front and empty lists for
    // initialisation and entries. No count is written; the functions run to the end of the bytes.
    for (const auto& [id, function] : script.functions)
    {
        file.WriteInt(id);
        WriteRecords<SCRIPTINSTRUCTION>(file, {});
        WriteCode(file, function);
        WriteRecords<SCRIPTENTRY>(file, {});
    }
    return bytes;
}

// The first values of the variables that all scripts share.
std::vector<std::uint8_t> CompileGlobals(const ScriptNames& names, const std::vector<Source>& sources)
{
    SCRIPTFUNCTION globals;
    ScriptProgram program{names};
    ScriptCode code(program, globals);
    for (const Source& source : sources)
    {
        for (const ScriptLine& line : source.lines)
        {
            ScriptReader reader(line);
            if (!source.isCommon || line.isStory || !reader.Take("global"))
                continue;
            const std::string name = reader.TakeName();
            // The index is fixed already, so the name is added by hand. Sources and lines must be
            // visited in the order in which Declare saw them, or names would lie at other places
            // than their indices say.
            const ScriptVariable variable = names.globals.at(name);
            (variable.type == ValueType::Text ? globals.stringNames : globals.numericNames).push_back(name);
            code.BeginLine(line);
            code.Emit(TakeFixedValue(names, line, reader));
            code.Assign(variable);
        }
    }
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    WriteTexts(file, globals.numericNames);
    WriteTexts(file, globals.stringNames);
    WriteTexts(file, globals.constants);
    WriteRecords(file, globals.instructions);
    return bytes;
}

SCRIPTFUNCTION CompileFunction(ScriptProgram& program, const ScriptFunction& function, const ScriptSpeakers& speakers)
{
    SCRIPTFUNCTION result;
    ScriptCode code(program, result);
    ScriptBody body(code, speakers, function.result);
    // The line is begun first, since Declare may fail and reports there. Parameters come before
    // the body, so new names take the first places: (a, b = 3, t = "x") gives the numbers 0 and 1
    // and the text 0.
    code.BeginLine(*function.line);
    for (const ScriptParameter& parameter : function.parameters)
        code.Declare(parameter.name, code.GetType(parameter.value));
    body.Compile(function.line->block);
    body.EndFunction();
    body.Finish();
    return result;
}

// A marker and the variables that take what a jump hands over.
SCRIPTENTRY CompileMarker(const Marker& marker, const ScriptLine& line, ScriptCode& code)
{
    // Parameters are variables of the main code, so two markers with a parameter of the same name
    // share it. One without a default has 0 in entry.defaults.
    SCRIPTENTRY entry{.marker = marker.number};
    if (marker.parameters.size() > std::size(entry.variables))
        line.Fail("a marker takes eight values at most");
    for (std::size_t i = 0; i < marker.parameters.size(); ++i)
    {
        if (code.GetType(marker.parameters[i].value) == ValueType::Text)
            line.Fail("a marker takes only numbers");
        const ScriptParameter& parameter = marker.parameters[i];
        entry.variables[i] = static_cast<std::int32_t>(code.Declare(parameter.name, ValueType::Number).index);
        entry.defaults[i] = parameter.value.number;
    }
    code.BeginMarker(marker.number);
    return entry;
}

// Sorts the lines of a script; its code may use names that stand further down.
void ReadDeclarations(Source& script, const ScriptNames& common)
{
    // The script works on its own copy of the common names, so what it declares stays unknown to
    // the others. A line that is no marker, variable or declaration counts as code and goes to the
    // opening.
    script.names = common;
    for (const ScriptLine& line : script.lines)
    {
        if (IsMarker(line))
            script.markers.push_back(&line);
        else if (!line.isStory && ScriptReader(line).Take("var"))
            script.variables.push_back(line);
        else if (!Declare(script.names, line, false))
            script.opening.push_back(line);
    }
}

SCRIPTFILE CompileScript(const Source& source, const ScriptWorld& world)
{
    const ScriptNames& names = source.names;
    const ScriptSpeakers& speakers = world.speakers;
    SCRIPTFILE script;
    ScriptProgram program{names, world.inspector, source.name};
    // compiled refers to script and to the jump lists of program, which fill up while the code is
    // made. They end with this function, so the inspector may read them during SeeScript but not
    // keep them.
    CompiledScript compiled{source.name, script, program.unusedJumps, program.unansweredJumps, !source.opening.empty(),
                            {}};
    ScriptCode code(program, script.main);
    ScriptBody body(code, speakers);
    body.Compile(source.variables);
    // Variables are compiled into main and their instructions then moved out. Names and constants
    // stay, so both parts use the same indices, while the main code starts at instruction 0.
    script.initialisation = std::exchange(script.main.instructions, {});
    body.Compile(source.opening);
    body.EndScript();
    for (const ScriptLine* line : source.markers)
    {
        const Marker marker(names, *line);
        const auto same = [&](const SCRIPTENTRY& entry) { return entry.marker == marker.number; };
        if (std::any_of(script.entries.begin(), script.entries.end(), same))
            line->Fail("marker " + std::to_string(marker.number) + " stands here twice");
        const std::size_t start = code.Here();
        code.BeginLine(*line);
        script.entries.push_back(CompileMarker(marker, *line, code));
        body.Compile(line->block);
        // A block whose last line is end needs no further ending and gets SIZE_MAX. Otherwise
        // Here() is taken before EndScript adds its code, and so tells where the lines run out.
        const bool hasEnd = !line->block.empty() && line->block.back().text == "end";
        compiled.markers.push_back({*line, marker.number, marker.name, start, hasEnd ? SIZE_MAX : code.Here()});
        if (!hasEnd)
            body.EndScript();
    }
    body.Finish();
    // Nothing may be added to the main code after this, since late variables must lie behind the
    // others. Functions have variables of their own and may follow.
    code.Finish();

    for (const auto& [name, function] : names.functions)
    {
        if (function.line->file == source.file)
            program.GetFunctionId(name); // compiled even when nothing calls it, for the faults in it
    }
    // The list grows while it is walked: if A is the only function so far and calls B, B gets id 1
    // while A is compiled, and its turn comes next. So size() is asked in each round, and an index
    // is used because push_back may move the elements.
    for (std::size_t id = 0; id < program.calledFunctions.size(); ++id)
    {
        const ScriptFunction& function = names.functions.at(program.calledFunctions[id]);
        program.function = &function;
        program.functionId = static_cast<int>(id);
        script.functions[static_cast<int>(id)] = CompileFunction(program, function, speakers);
    }
    if (world.inspector)
        world.inspector->SeeScript(compiled);
    return script;
}

} // namespace

std::map<std::string, std::vector<std::uint8_t>> CompileScripts(const std::vector<ScriptSource>& sources,
                                                                const ScriptWorld& world)
{
    std::vector<Source> scripts;
    for (const ScriptSource& source : sources)
    {
        const std::string name = std::filesystem::path(source.file).stem().string();
        // Names are compared without case, as two such files would be one on a file system that
        // ignores it. Folders do not count, since the stem alone names the output. Common files
        // give no file of their own and are left out.
        const auto other = std::ranges::find_if(scripts, [&](const Source& each) {
            return sjis::ToLower(each.name) == sjis::ToLower(name) && !each.isCommon && !source.isCommon;
        });
        if (other != scripts.end())
            throw ScriptError(source.file + ":1: there is another script of that name, " + other->file);
        scripts.push_back({.file = source.file,
                           .name = name,
                           .isCommon = source.isCommon,
                           .lines = ReadScriptLines(source.file, source.text)});
    }

    ScriptNames common;
    for (const auto& [name, number] : world.numbers)
        common.constants[name] = {.number = number};
    // Values are fixed as soon as a line is read, so a constant must stand above the line that
    // uses it in a const, global or default, or in a common file given earlier.
    for (const Source& script : scripts)
    {
        for (const ScriptLine& line : script.lines)
        {
            if (script.isCommon && !Declare(common, line, true))
                line.Fail("a common file holds only names, variables and functions");
        }
    }
    for (Source& script : scripts)
    {
        if (!script.isCommon)
            ReadDeclarations(script, common);
    }

    // A marker has a name in its script, and one for all others.
    for (Source& script : scripts)
    {
        for (const ScriptLine* line : script.markers)
        {
            const Marker marker(script.names, *line);
            if (marker.name.empty())
                continue;
            // Marker 3 Lighthouse in the script Harbour becomes Lighthouse there and
            // Harbour.Lighthouse in all scripts, both with the value 3. This has to be done before
            // the first script is compiled, since its code may name markers of later ones.
            AddConstant(script.names, *line, marker.name, {.number = marker.number});
            for (Source& other : scripts)
                AddConstant(other.names, *line, script.name + "." + marker.name, {.number = marker.number});
        }
    }

    std::map<std::string, std::vector<std::uint8_t>> files;
    files["__GLOBAL.bin"] = CompileGlobals(common, scripts);
    for (const Source& script : scripts)
    {
        if (!script.isCommon)
            files[script.name + ".bin"] = Write(CompileScript(script, world));
    }
    if (world.inspector)
        world.inspector->Finish();
    return files;
}

} // namespace sampledata
