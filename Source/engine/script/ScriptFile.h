#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CFile;

// Compiled scripts as they lie in their files. docs/scripts.md tells the source language; its assembler
// (Tool/sampledata) and the machine (Decode.h) share these records.

// What an instruction does. A and B are the machine's two registers; binary operations take B on the
// left and A on the right, and leave their result in A. A text is handled by its reference: 0 and more
// is a constant of the running code, negative a variable (kTextVariable).
enum class Opcode : std::uint32_t
{
    SetA = 0,         // A = operand
    PushRegister = 4, // operand 0: A, 1: B, as in all instructions that name a register
    PushArgument = 5, // operand 0: the number A, 1: the text A
    PopRegister = 6,
    Call = 7,         // MakeCall()
    LoadVariable = 8, // register = the variable whose number it holds
    Add = 9,          // operand 1: joins the texts B and A
    Subtract = 10,
    Multiply = 11,
    Divide = 12,
    Remainder = 13,
    Assign = 14, // variable operand = A; operand -1: variable A = B
    LogicalOr = 15,
    LogicalAnd = 16,
    BitOr = 17,
    BitAnd = 18,
    BitXor = 19,
    BitNot = 20, // of A
    GreaterOrEqual = 21,
    LessOrEqual = 22,
    Greater = 23,
    Less = 24,
    Equal = 25,    // operand 1: compares texts
    NotEqual = 26, // operand 1: compares texts
    Marker = 27,   // entry point for jumps, also from other scripts
    End = 28,
    Label = 29,     // place in the story; the numbers grow through the file
    Increment = 34, // of the variable operand; operand -1: of the variable A
    Decrement = 35,
    LogicalNot = 43, // of A
    Line = 44,       // line of the source, for messages
    ShiftRight = 45,
    ShiftLeft = 46,
    AddTo = 47, // variable operand += A; operand -1: variable A += B, as in all that follow
    SubtractFrom = 48,
    MultiplyBy = 49,
    DivideBy = 50,
    RemainderBy = 51,
    OrTo = 52,
    AndTo = 53,
    XorTo = 54,
    ShiftRightBy = 55,
    ShiftLeftBy = 56,
    NumberToText = 61, // of a register
    Return = 62,       // operand 1: with the text A
    Jump = 63,         // the instruction behind the operand comes next
    JumpIfZero = 64,
    JumpIfNotZero = 65,
    TextToNumber = 66, // of a register
};

// Variables are numbered for each scope: globals, the script's own, those of the running function.
inline constexpr std::uint32_t kGlobalVariable = 0x40000000;
inline constexpr std::uint32_t kTextVariable = 0x80000000;

// Operand of assignments whose variable is named by register A.
inline constexpr std::uint32_t kTargetInA = 0xFFFFFFFF;

// Operand of Opcode::Call: a command by its id, or a function of the script.
inline constexpr std::uint32_t kScriptFunction = 0x8000;
constexpr std::uint32_t MakeCall(std::uint32_t id, std::uint32_t argumentCount)
{
    return id | argumentCount << 16;
}

struct SCRIPTINSTRUCTION
{
    Opcode opcode = Opcode::SetA;
    std::uint32_t operand = 0;
};
static_assert(sizeof(SCRIPTINSTRUCTION) == 8);

// Which variables take the values that a jump to a marker hands over, and what they get without one.
struct SCRIPTENTRY
{
    std::int32_t marker = 0;
    std::int32_t variables[8] = {-1, -1, -1, -1, -1, -1, -1, -1}; // a negative one ends the list
    std::int32_t defaults[8] = {};
};
static_assert(sizeof(SCRIPTENTRY) == 68);

// Code with the texts and variables that it refers to: the main code, or one function. Names are for
// messages; the code counts.
struct SCRIPTFUNCTION
{
    std::vector<SCRIPTINSTRUCTION> instructions;
    std::vector<std::string> constants;
    std::vector<std::string> numericNames; // parameters first, in order
    std::vector<std::string> stringNames;
};

// "<script>.bin".
struct SCRIPTFILE
{
    std::vector<SCRIPTINSTRUCTION> initialisation; // runs once after loading, with the main code's texts
    SCRIPTFUNCTION main;
    std::vector<SCRIPTENTRY> entries;
    std::map<std::int32_t, SCRIPTFUNCTION> functions;

    // False when the data are damaged or cut.
    bool Read(CFile& file);

    // One more than the highest label number.
    std::size_t GetLabelCount() const;
};

// "__GLOBAL.bin": the variables that all scripts share, and the code that gives them their first values.
struct GLOBALSCRIPTFILE
{
    SCRIPTFUNCTION code;

    bool Read(CFile& file);
};
