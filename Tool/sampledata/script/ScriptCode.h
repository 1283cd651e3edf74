#pragma once

#include "engine/script/CommandInfo.h"
#include "engine/script/ScriptFile.h"
#include "sampledata/script/ScriptText.h"

#include <map>
#include <optional>
#include <set>

namespace sampledata
{

enum class ValueType
{
    Number,
    Text,
};

struct ScriptVariable
{
    std::uint32_t index = 0; // as instructions name it
    ValueType type = ValueType::Number;
    bool isLate = false; // its index is one of the late variables; it gets a place behind all others
};

struct ScriptParameter
{
    std::string name;
    Expression value; // without an argument; tells the type as well
    bool isNeeded = false;
    std::string formerName = {}; // works as well
};

struct ScriptFunction
{
    const ScriptLine* line = nullptr;
    std::vector<ScriptParameter> parameters;
    ValueType result = ValueType::Number;
};

// What a name stands for, in all scripts or in one.
struct ScriptNames
{
    std::map<std::string, Expression> constants; // a number or a text each
    std::map<std::string, std::string> aliases;  // of commands
    std::map<std::string, ScriptVariable> globals;
    std::map<std::string, ScriptFunction> functions;
};

// The number or text of an expression without variables and calls.
Expression GetFixedValue(const ScriptNames& names, const ScriptLine& line, const Expression& expression);

// A command or a function as a line calls it, with all of its arguments in their order.
struct ScriptCall
{
    const ScriptLine& line;
    std::string script;             // that is being compiled; the line may lie in a common file
    const ScriptFunction* caller;   // the function that holds the line; null outside of functions
    const ScriptFunction* function; // that is called; null for a command
    std::string name;
    std::vector<ScriptParameter> parameters;
    std::vector<Expression> arguments; // with the values of constants in place of their names
};

// Some of the jumps of the code, by the function's id; -1 is the main code.
using ScriptJumps = std::map<int, std::set<std::size_t>>;

// A script whose code is complete.
struct CompiledScript
{
    struct Marker
    {
        const ScriptLine& line;
        int number;
        std::string name;  // may be empty
        std::size_t start; // in the main code
        std::size_t end;   // of its lines, where the script ends by itself; none behind a last `end`
    };

    std::string name;
    const SCRIPTFILE& file;
    const ScriptJumps& unusedJumps;     // that the game never takes
    const ScriptJumps& unansweredJumps; // past a choice that had no answer to take
    bool hasOpening;                    // it can begin without a marker
    std::vector<Marker> markers;
};

// Sees everything that is compiled, and may refuse it.
class ScriptInspector
{
public:
    virtual ~ScriptInspector() = default;
    virtual void SeeStory(const ScriptLine& line) = 0; // of a message, which may have several
    virtual void SeeCall(const ScriptCall& call) = 0;
    virtual void SeeScript(const CompiledScript& script) = 0;
    virtual void Finish() = 0; // all scripts have been seen
};

// The script that is being made.
struct ScriptProgram
{
    // Functions are numbered when something calls them, and compiled in that order.
    int GetFunctionId(const std::string& name);

    const ScriptNames& names;
    ScriptInspector* inspector = nullptr;
    std::string script = {};
    const ScriptFunction* function = nullptr; // that is being compiled, and its id
    int functionId = -1;
    ScriptJumps unusedJumps = {};
    ScriptJumps unansweredJumps = {};
    std::vector<std::string> calledFunctions = {};
    std::uint32_t labelCount = 0; // numbers grow through the whole file
};

// Turns expressions into instructions, for the main code or for one function. Their value arrives in
// register A.
//
// What is held over a call lies in variables, never on the machine's stacks, since a command may make
// the script wait, and a save keeps only variables and registers. Each marker has its own for that, since one can run
// while another waits in the middle of a line: the handler of a choice.
class ScriptCode
{
public:
    ScriptCode(ScriptProgram& program, SCRIPTFUNCTION& function) : m_program(program), m_function(function) {}

    void BeginLine(const ScriptLine& line);
    void SeeStory(const ScriptLine& line) const;
    void BeginMarker(int number);
    void Finish(); // behind the last line
    const ScriptLine& GetLine() const { return *m_line; }
    [[noreturn]] void Fail(const std::string& reason) const { m_line->Fail(reason); }

    // Makes a variable, or finds the one of that name; fails when it has the other type.
    ScriptVariable Declare(const std::string& name, ValueType type);
    std::optional<ScriptVariable> Find(const std::string& name) const;
    ScriptVariable NewVariable(ValueType type); // without a name

    ValueType GetType(const Expression& expression) const;
    ValueType Emit(const Expression& expression);
    void EmitAs(ValueType type, const Expression& expression); // numbers turn into texts, not the other way
    void EmitCall(const Expression& call);                     // whatever it gives
    void Load(const ScriptVariable& variable);
    void Assign(const ScriptVariable& variable) { AddVariable(Opcode::Assign, variable); }

    void Add(Opcode opcode, std::uint32_t operand = 0) { m_function.instructions.push_back({opcode, operand}); }
    void AddLabel() { Add(Opcode::Label, m_program.labelCount++); }

    // Jumps backward to a known place, and forward to one that Land() tells.
    std::size_t Here() const { return m_function.instructions.size(); }
    void JumpBack(std::size_t place) { Land(JumpAhead(Opcode::Jump), place); }
    std::size_t JumpAhead(Opcode opcode);
    void Land(std::size_t jump) { Land(jump, Here()); }
    void Land(std::size_t jump, std::size_t place);
    void MarkUnused(std::size_t jump) { m_program.unusedJumps[m_program.functionId].insert(jump); }
    void MarkUnanswered(std::size_t jump) { m_program.unansweredJumps[m_program.functionId].insert(jump); }

private:
    std::uint32_t GetTextNumber(const std::string& text);
    ValueType EmitName(const std::string& name);
    void EmitOperands(ValueType type, const Expression& left, const Expression& right);
    ValueType EmitBinary(const Expression& expression);
    void EmitEither(const Expression& expression);
    ScriptVariable Hold(ValueType type);
    void AddVariable(Opcode opcode, const ScriptVariable& variable);
    Expression PutConstantsIn(Expression expression) const;
    std::vector<Expression> ArrangeArguments(const Expression& call,
                                             const std::vector<ScriptParameter>& parameters) const;
    const CommandInfo& GetCommand(const std::string& name) const;

    ScriptProgram& m_program;
    SCRIPTFUNCTION& m_function;
    const ScriptLine* m_line = nullptr;
    std::map<std::string, ScriptVariable> m_variables;
    std::map<std::string, std::uint32_t> m_texts;

    // Variables without a name that the last lines have used, and this one. Another marker than the first has late ones
    // in their place, so that all others stay where saves have them.
    std::vector<ScriptVariable> m_free;
    std::vector<ScriptVariable> m_held;
    std::map<std::uint32_t, ScriptVariable> m_own; // of this marker
    std::vector<ValueType> m_late;
    std::vector<std::size_t> m_lateUses; // instructions
};

} // namespace sampledata
