#pragma once

#include "sampledata/script/ScriptCode.h"

#include <span>

namespace sampledata
{

// Somebody who can speak: the character's number, and its rows of the character table by expression.
struct ScriptSpeaker
{
    int character = -1;
    std::map<std::string, int> rows;
};

using ScriptSpeakers = std::map<std::string, ScriptSpeaker>; // by name

// With her number: rows of the table that carry another one are the usual reason.
inline std::string NoExpression(const ScriptSpeakers::value_type& speaker, const std::string& expression)
{
    return speaker.first + ", character " + std::to_string(speaker.second.character) + ", has no expression " +
           expression + " in Tables/Character.tsv";
}

// Compiles statements, for the main code or for one function.
class ScriptBody
{
public:
    // Without a result it is the main code.
    ScriptBody(ScriptCode& code, const ScriptSpeakers& speakers, std::optional<ValueType> result = {})
        : m_code(code), m_speakers(speakers), m_result(result)
    {
    }

    void Compile(const std::vector<ScriptLine>& block);

    // What happens behind the last line.
    void EndScript();
    void EndFunction();

    // Where a `goto` leads may be known at the end only.
    void Finish();

private:
    struct Statement
    {
        void (ScriptBody::*compile)(const ScriptLine& line, ScriptReader& reader);
        bool hasBlock = false;
    };

    struct Loop
    {
        std::vector<std::size_t> breaks;
        std::vector<std::size_t> continues;
    };

    struct Goto
    {
        const ScriptLine* line;
        std::string label;
        std::size_t jump;
    };

    const ScriptLine& TakeLine();
    void CompileLine(const ScriptLine& line);
    void CompileStory(const ScriptLine& line);
    void CompileChange(const ScriptLine& line);
    void CompileLoop(const ScriptLine& line, std::size_t start, std::optional<ScriptVariable> counter);
    void Call(const char* command, std::vector<Expression> arguments);

    void Var(const ScriptLine& line, ScriptReader& reader);
    void If(const ScriptLine& line, ScriptReader& reader);
    void While(const ScriptLine& line, ScriptReader& reader);
    void For(const ScriptLine& line, ScriptReader& reader);
    void Break(const ScriptLine& line, ScriptReader& reader);
    void Continue(const ScriptLine& line, ScriptReader& reader);
    void Label(const ScriptLine& line, ScriptReader& reader);
    void GoTo(const ScriptLine& line, ScriptReader& reader);
    void Choose(const ScriptLine& line, ScriptReader& reader);
    void Return(const ScriptLine& line, ScriptReader& reader);
    void End(const ScriptLine& line, ScriptReader& reader);

    static const std::map<std::string_view, Statement> s_statements;

    ScriptCode& m_code;
    const ScriptSpeakers& m_speakers;
    std::optional<ValueType> m_result;
    std::span<const ScriptLine> m_rest; // of the block that is being compiled
    std::vector<Loop> m_loops;
    std::map<std::string, std::size_t> m_labels;
    std::vector<Goto> m_gotos;
};

} // namespace sampledata
