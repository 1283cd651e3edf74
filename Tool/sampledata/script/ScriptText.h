#pragma once

#include "sampledata/Mistakes.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// The source language of scripts as text: lines and expressions. docs/scripts.md tells what they mean.
namespace sampledata
{

// "Harbour.txt:12: what is wrong"
struct ScriptError : SourceMistake
{
    using SourceMistake::SourceMistake;
};

// One line of a script, without comment and indentation, and the lines that stand below it further in.
struct ScriptLine
{
    std::string file = {};
    int number = 0;
    std::string text = {};
    bool isStory = false;  // something that is said or told
    bool startsNew = true; // an empty line stands before it
    std::vector<ScriptLine> block = {};

    std::string GetPlace() const { return file + ":" + std::to_string(number); }
    [[noreturn]] void Fail(const std::string& reason) const;
};

std::vector<ScriptLine> ReadScriptLines(const std::string& file, std::string_view text);

// A value that a script computes.
struct Expression
{
    enum Kind
    {
        Number,
        Text,
        Name,
        Call,  // text: what is called; operands: the arguments
        Unary, // text: the operator
        Binary,
    };

    Kind kind = Number;
    int number = 0;
    std::string text = {};
    std::vector<Expression> operands = {};
    std::vector<std::string> names = {}; // of the arguments of a call; empty for those without

    bool HasCall() const;
    bool operator==(const Expression&) const = default;
};

// Reads a line from left to right.
class ScriptReader
{
public:
    explicit ScriptReader(const ScriptLine& line) : m_line(line), m_text(line.text) {}
    ScriptReader(const ScriptLine& line, std::string_view text) : m_line(line), m_text(text) {}

    bool IsAtEnd();
    void ExpectEnd();

    // Takes the word or sign when it comes next.
    bool Take(std::string_view token);
    void Expect(std::string_view token);

    std::string TakeName(); // fails without one
    Expression TakeExpression() { return TakeBinary(0); }

    // A text with `{expressions}` in it.
    static Expression ParseText(const ScriptLine& line, std::string_view text);

private:
    std::string_view Peek();
    void CheckWidth();
    [[noreturn]] void FailMissing(const std::string& what);
    Expression TakeBinary(int level);
    Expression TakeUnary();
    Expression TakeValue();
    Expression TakeQuoted();
    Expression TakeNumber();
    void TakeArguments(Expression& call);

    const ScriptLine& m_line;
    std::string_view m_text;
    std::size_t m_position = 0;
};

} // namespace sampledata
