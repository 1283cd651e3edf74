/*
 * Runs a script on a small machine with two registers, A and B, a stack for values and one for
 * arguments. Load() first runs the initialisations to their end, then puts the main code in place.
 * Execute() runs on from there until a command was called, the budget is used up or the script
 * ends. m_code and m_counter depend on the call stack, so EnterScope() must follow each change to
 * it. Registers hold a text as a number: from 0 up it is a constant of the running code, below 0 a
 * text variable or work buffer.
 */
#include "engine/script/Decode.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "host/Text.h"

#include <boost/lexical_cast/try_lexical_convert.hpp>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <utility>

namespace
{

// Instructions for one frame, and what a command counts as. A tenth of a second at most.
constexpr int kBudget = 20'000'000;
constexpr int kCommandCost = 200;
// 200 skipped waits use up a whole frame.
constexpr int kSkippedWaitCost = 100'000;
constexpr int kLoadCost = 100'000;
constexpr int kLoadCostOfInstruction = 4;
constexpr int kTextPerInstruction = 64; // bytes of text that are handled in the time of one

// No script needs more; a loop without end would fill the memory with them.
constexpr std::size_t kMaxTextSize = 65'536;
constexpr std::size_t kMaxStackSize = 65'536;

// Kept apart from the three buffers that take turns, so each converted number overwrites the one
// before.
constexpr int kNumberBuffer = 4; // the work buffer for numbers that became texts

// Division where every pair of numbers has an answer: by zero it leaves `unchanged`.
int Divide(int left, int right, int unchanged)
{
    if (right == 0)
    {
        TraceDetail("ゼロ除算を行なおうとしました(%d / %d)", left, right);
        return unchanged;
    }
    return right == -1 ? -left : left / right;
}

int Remainder(int left, int right, int unchanged)
{
    if (right == 0)
    {
        TraceDetail("ゼロ除算を行なおうとしました(%d %% %d)", left, right);
        return unchanged;
    }
    // Any number divides by -1 without remainder, and the smallest int % -1 would overflow.
    return right == -1 ? 0 : left % right;
}

// What would become too long stays as it was.
void Append(std::string& text, const std::string& more)
{
    // The addition is dropped whole, not cut to fit.
    if (text.size() + more.size() <= kMaxTextSize)
        text += more;
}

std::string Join(std::string text, const std::string& more)
{
    Append(text, more);
    return text;
}

template <class T>
void Push(std::vector<T>& stack, T value)
{
    // A full stack silently drops the new value.
    if (stack.size() < kMaxStackSize)
        stack.push_back(std::move(value));
}

int ShiftRight(int value, int count)
{
    // C++ leaves shifts by 32 or more undefined. The mask turns 33 into 1 and -1 into 31.
    return value >> (count & 31);
}

int ShiftLeft(int value, int count)
{
    return value << (count & 31);
}

// Unlike ScriptValue::GetInt(), a text that is no number leaves `number` as it was.
void ConvertToNumber(const std::string& text, int& number)
{
    // A bare "0x" falls through to the decimal conversion, which takes only a text that is a
    // number throughout, so "12a" fails.
    if (text.size() > 2 && text.starts_with("0x"))
    {
        std::uint32_t value = 0;
        // "0x1F" gives 1, then 1 * 16 + 15 = 31. Of longer numbers the last eight digits remain,
        // and "0xFFFFFFFF" ends as -1.
        for (const unsigned char c : std::string_view(text).substr(2))
            value = value * 16 + (std::isdigit(c) ? c - '0' : std::islower(c) ? c - 'a' + 10 : c - 'A' + 10);
        number = static_cast<int>(value);
    }
    else if (int value = 0; boost::conversion::try_lexical_convert(text, value))
    {
        number = value;
    }
    else
    {
        TraceDetail("文字列 \"%s\" を数値に変換しようとしました。", text.c_str());
    }
}

} // namespace

// The work buffers exist before any script is loaded, so that StoreWorkBuffer() always has a place
// to write to.
CDecode::CDecode() : m_stringVars(kWorkBufferCount)
{
    RefillBudget();
    EnterScope();
}

void CDecode::RefillBudget()
{
    m_nBudget = kBudget;
}

bool CDecode::Load(const std::string& fileName, const CPack* pack)
{
    m_nBudget -= kLoadCost;
    CFile file;
    GLOBALSCRIPTFILE globals;
    // Globals are set up while both tables are empty; later scripts find them as the earlier ones
    // left them.
    const bool withGlobals = m_globalNumericVars.empty() && m_globalStringVars.empty();
    // A missing file only means that there are no globals, while a damaged one makes the load
    // fail. Both files are read before anything changes, so after a failure the old script is
    // still in place.
    if (withGlobals && file.OpenFromPack(pack, "__GLOBAL.bin") && !globals.Read(file))
        return false;

    SCRIPTFILE script;
    if (!file.OpenFromPack(pack, fileName) || !script.Read(file))
    {
        Trace("the script %s is missing or damaged", fileName.c_str());
        return false;
    }

    if (withGlobals)
    {
        m_globalNumericVars.resize(globals.code.numericNames.size());
        m_globalStringVars.resize(globals.code.stringNames.size());
        SCRIPTFILE start;
        start.main = std::move(globals.code);
        // The code of the globals runs as if it were the main code of a script with nothing else
        // in it.
        Start(std::move(start));
        RunToEnd();
        // Remembers the first values before the script's own initialisation can change them.
        m_firstGlobalNumerics = m_globalNumericVars;
        m_firstGlobalStrings = m_globalStringVars;
    }

    m_strName = fileName;
    // The initialisation takes the place of the main code for a while, so that it runs with the
    // script's own functions and variables. The main code waits in mainCode.
    std::vector<SCRIPTINSTRUCTION> mainCode = std::exchange(script.main.instructions, script.initialisation);
    Start(std::move(script));
    RunToEnd();
    m_nBudget -= static_cast<int>(mainCode.size()) * kLoadCostOfInstruction;
    // Only the instructions are exchanged. The variables keep what the initialisation gave them,
    // and Rewind() sets the counter to the start of the real code.
    m_file.main.instructions = std::move(mainCode);
    m_readFlags.assign(m_file.GetLabelCount(), 0);
    Rewind();
    return true;
}

void CDecode::Start(SCRIPTFILE script)
{
    // From here until Rewind() at the end, m_code and m_counter may point into the old script, so
    // nothing may run in between.
    m_file = std::move(script);
    m_entries.clear();
    for (const SCRIPTENTRY& entry : m_file.entries)
        m_entries.emplace(entry.marker, entry); // the first one of a marker counts
    m_readFlags.clear();
    m_numericVars.assign(m_file.main.numericNames.size(), 0);
    // The work buffers lie behind the named variables, and are therefore counted from the end of
    // the table.
    m_stringVars.assign(m_file.main.stringNames.size() + kWorkBufferCount, {});
    m_argumentStack.clear();
    m_valueStack.clear();
    m_bRetry = false;
    m_nRegisterA = 0;
    m_nRegisterB = 0;
    m_nWorkBuffer = 1;
    Rewind();
}

void CDecode::Rewind()
{
    m_nProgramCounter = 0;
    m_nCurrentLabel = -1;
    m_nLine = 0;
    ClearCallStack();
}

// An initialisation always runs whole, however little of the frame's budget is left; what it takes counts.
void CDecode::RunToEnd()
{
    // Runs with a full budget of its own and then charges what was spent: with 5,000,000 left and
    // 1,000,000 used, 4,000,000 remain. An initialisation that needs more than a full budget is
    // cut off there.
    const int left = std::exchange(m_nBudget, kBudget);
    while (Run() == Stop::Command)
    {
    }
    m_nBudget = std::max(left - (kBudget - m_nBudget), 0);
}

void CDecode::CountSkippedWait()
{
    // Without this charge a loop of skipped waits could hold up the frame for long.
    m_nBudget = std::max(m_nBudget - kSkippedWaitCost, 0);
}

bool CDecode::Execute()
{
    // True means that a command was called and the caller may go on in the same frame. After the
    // end or an empty budget it is false, and the budget is filled up for the next frame.
    const Stop stop = Run();
    m_bEnded = stop == Stop::End;
    if (stop != Stop::Command)
        RefillBudget();
    return stop == Stop::Command;
}

void CDecode::ExecuteAside()
{
    // The run gets a full budget, and the interrupted one pays just the price of one command for
    // it, however much was used.
    const int left = std::exchange(m_nBudget, kBudget);
    Execute();
    m_nBudget = std::max(left - kCommandCost, 0);
}

CDecode::Stop CDecode::Run()
{
    int& a = m_nRegisterA;
    int& b = m_nRegisterB;
    std::uint32_t operand = 0;

    // What an assignment changes, and with what: its operand and A, or A and B.
    const auto target = [&] { return operand == kTargetInA ? static_cast<std::uint32_t>(a) : operand; };
    const auto value = [&] { return operand == kTargetInA ? b : a; };
    const auto variable = [&]() -> int& { return GetNumericVariable(target()); };
    // The counter goes to the instruction behind the target: operand 40 continues at 41. With
    // m_bFollowJumps off, jumps do nothing and the code is walked through from top to bottom.
    const auto jump = [&](bool condition) {
        if (condition && m_bFollowJumps)
            *m_counter = static_cast<int>(operand) + 1;
    };

    // The budget is checked between instructions only. An expensive one still finishes and may
    // take it below 0.
    while (m_nBudget > 0)
    {
        --m_nBudget;
        // The end of a function's code works like a return; the end of the main code ends the
        // script and leaves its last label.
        if (IsAtEnd())
        {
            if (m_callStack.empty())
            {
                LeaveLabel();
                return Stop::End;
            }
            ReturnFromFunction();
            continue;
        }

        // The counter moves on before the instruction is carried out. Jumps overwrite it,
        // functions return to the instruction after their call, and RetryCommand() takes this one
        // step back.
        const SCRIPTINSTRUCTION& instruction = m_code->instructions[(*m_counter)++];
        operand = instruction.operand;
        switch (instruction.opcode)
        {
        case Opcode::SetA:
            a = operand;
            break;
        case Opcode::PushRegister:
            Push(m_valueStack, GetRegister(operand));
            break;
        case Opcode::PopRegister:
            // With an empty stack the register keeps its value.
            if (!m_valueStack.empty())
            {
                GetRegister(operand) = m_valueStack.back();
                m_valueStack.pop_back();
            }
            break;
        case Opcode::LoadVariable:
            // The register holds the variable's index before and its value after.
            GetRegister(operand) = GetNumericVariable(GetRegister(operand));
            break;
        case Opcode::NumberToText:
            GetRegister(operand) = StoreWorkBuffer(kNumberBuffer, std::to_string(GetRegister(operand)));
            break;
        case Opcode::TextToNumber:
            ConvertToNumber(ResolveString(GetRegister(operand)), GetRegister(operand));
            break;

        case Opcode::Add:
            // B is the left side and A the right one. An operand other than 0 means texts, and A
            // then gets a reference to the joined text.
            a = operand == 0 ? b + a : StoreWorkBuffer(0, Join(ResolveString(b), ResolveString(a)));
            break;
        case Opcode::Subtract:
            a = b - a;
            break;
        case Opcode::Multiply:
            a = b * a;
            break;
        case Opcode::Divide:
            // By zero A stays as it is, which is 0.
            a = Divide(b, a, a);
            break;
        case Opcode::Remainder:
            a = Remainder(b, a, a);
            break;
        case Opcode::ShiftRight:
            a = ShiftRight(b, a);
            break;
        case Opcode::ShiftLeft:
            a = ShiftLeft(b, a);
            break;
        case Opcode::BitOr:
            a = b | a;
            break;
        case Opcode::BitAnd:
            a = b & a;
            break;
        case Opcode::BitXor:
            a = b ^ a;
            break;
        case Opcode::BitNot:
            a = ~a;
            break;
        case Opcode::LogicalOr:
            a = b != 0 || a != 0;
            break;
        case Opcode::LogicalAnd:
            a = b != 0 && a != 0;
            break;
        case Opcode::LogicalNot:
            a = a == 0;
            break;
        case Opcode::GreaterOrEqual:
            a = b >= a;
            break;
        case Opcode::LessOrEqual:
            a = b <= a;
            break;
        case Opcode::Greater:
            a = b > a;
            break;
        case Opcode::Less:
            a = b < a;
            break;
        case Opcode::Equal:
            a = operand == 0 ? b == a : ResolveString(b) == ResolveString(a);
            break;
        case Opcode::NotEqual:
            a = operand == 0 ? b != a : ResolveString(b) != ResolveString(a);
            break;

        case Opcode::Assign:
            // The text bit of the target decides, not the kind of value: a text is resolved and
            // copied, a number stored as it is.
            if (target() & kTextVariable)
                GetStringVariable(target()) = ResolveString(value());
            else
                variable() = value();
            break;
        case Opcode::AddTo:
            if (target() & kTextVariable)
                Append(GetStringVariable(target()), ResolveString(value()));
            else
                variable() += value();
            break;
        case Opcode::Increment:
            ++variable();
            break;
        case Opcode::Decrement:
            --variable();
            break;
        case Opcode::SubtractFrom:
            variable() -= value();
            break;
        case Opcode::MultiplyBy:
            variable() *= value();
            break;
        case Opcode::DivideBy:
            // By zero the variable keeps its value.
            variable() = Divide(variable(), value(), variable());
            break;
        case Opcode::RemainderBy:
            variable() = Remainder(variable(), value(), variable());
            break;
        case Opcode::OrTo:
            variable() |= value();
            break;
        case Opcode::AndTo:
            variable() &= value();
            break;
        case Opcode::XorTo:
            variable() ^= value();
            break;
        case Opcode::ShiftRightBy:
            variable() = ShiftRight(variable(), value());
            break;
        case Opcode::ShiftLeftBy:
            variable() = ShiftLeft(variable(), value());
            break;

        case Opcode::Label:
            // A label counts as read when the script leaves it for the next one, not when it gets
            // there.
            LeaveLabel();
            m_nCurrentLabel = operand;
            break;
        case Opcode::Marker:
            break; // only a place
        case Opcode::Line:
            m_nLine = operand;
            break;
        case Opcode::Jump:
            jump(true);
            break;
        case Opcode::JumpIfZero:
            jump(a == 0);
            break;
        case Opcode::JumpIfNotZero:
            jump(a != 0);
            break;

        case Opcode::PushArgument:
            // For a text the stack gets what A refers to instead of the bare number, so that
            // CallFunction() can tell the two kinds apart.
            Push(m_argumentStack, operand == 0 ? ScriptValue(a) : ResolveString(a));
            break;
        case Opcode::Call:
            // The low bits of the operand are the id, one bit tells script functions from
            // commands, and the upper 16 bits count the arguments. A command ends this run, while
            // a function goes on in the same loop.
            if ((operand & kScriptFunction) == 0)
            {
                CallCommand(operand & (kScriptFunction - 1), operand >> 16);
                return Stop::Command;
            }
            CallFunction(operand & (kScriptFunction - 1), operand >> 16);
            break;
        case Opcode::Return:
            // A constant's number also means another text once the caller's code is current again;
            // a work buffer reference stays the same everywhere.
            if (operand != 0)
                a = StoreWorkBuffer(0, ResolveString(a)); // outlives the function's variables
            ReturnFromFunction();
            break;
        case Opcode::End:
            // While jumps aren't followed, the code behind an End is still of interest, so the
            // walk goes on.
            if (!m_bFollowJumps)
                break;
            // Only an End that is the last instruction of the main code completes the label.
            if (m_callStack.empty() && IsAtEnd())
                LeaveLabel();
            return Stop::End;
        }
    }
    return Stop::Budget;
}

void CDecode::Fail(const std::string& reason)
{
    const std::string message = m_strName + "(" + std::to_string(m_nLine) + "): " + reason + "\n";
    std::fputs(host::ToUtf8(message).c_str(), stderr);
    End();
}

void CDecode::End()
{
    // Makes the main code current again, whose counter then stands behind its last instruction.
    // The next run stops there at once.
    ClearCallStack();
    m_nProgramCounter = static_cast<int>(m_file.main.instructions.size());
}

// Calls

void CDecode::CallCommand(int id, int argumentCount)
{
    m_nBudget -= kCommandCost;
    // The arguments stay in m_args while the command runs, where RetryCommand() finds them. The
    // outer ones are put back afterwards, because a command may lead to another call on the same
    // object.
    ScriptArgs outer = std::exchange(m_args, ScriptArgs(TakeArguments(argumentCount)));
    const ScriptValue result = CallBuiltin(id, m_args);
    m_args = std::move(outer);
    // A text result goes into a work buffer, and A gets the reference to it.
    m_nRegisterA = result.IsInt() ? result.GetInt() : StoreWorkBuffer(0, result.GetString());
}

void CDecode::RetryCommand()
{
    // Restores the stack and the counter to where they were before the call, so that the next run
    // carries out the same command again. This works only from inside the command, while m_args
    // and the counter still belong to it.
    m_argumentStack.insert(m_argumentStack.end(), m_args.GetValues().begin(), m_args.GetValues().end());
    --*m_counter;
    m_bRetry = true;
}

void CDecode::CallFunction(int id, int argumentCount)
{
    // Taken off before the checks below, so that a call that does nothing leaves no arguments
    // behind.
    std::vector<ScriptValue> arguments = TakeArguments(argumentCount);
    const auto found = m_file.functions.find(id);
    if (found == m_file.functions.end() || found->second.instructions.empty())
        return;
    const auto runs = [&](const SCRIPTFRAME& frame) { return frame.function == id; };
    // Without jumps a recursive function could not get round its own call and would never come to
    // an end, so a function that is already running is passed over.
    if (!m_bFollowJumps && std::any_of(m_callStack.begin(), m_callStack.end(), runs))
        return;
    if (m_callStack.size() >= kMaxCallDepth)
    {
        Fail("関数の呼び出しが深すぎます");
        return;
    }

    SCRIPTFRAME frame{.function = id};
    // The locals of all running functions share two tables, each call using the part from its base
    // on. With 5 numbers in the table, a function with 3 gets the places 5 to 7, which start at 0.
    frame.numericBase = static_cast<std::int32_t>(m_localNumerics.size());
    frame.stringBase = static_cast<std::int32_t>(m_localStrings.size());
    m_localNumerics.resize(m_localNumerics.size() + found->second.numericNames.size());
    m_localStrings.resize(m_localStrings.size() + found->second.stringNames.size());

    // Numbers and texts go to the variables of their kind, each in order; what finds none is dropped.
    std::size_t numeric = frame.numericBase;
    std::size_t string = frame.stringBase;
    for (const ScriptValue& argument : arguments)
    {
        if (argument.IsText() && string < m_localStrings.size())
            m_localStrings[string++] = argument.GetString();
        else if (!argument.IsText() && numeric < m_localNumerics.size())
            m_localNumerics[numeric++] = argument.GetInt();
    }
    m_callStack.push_back(frame);
    // push_back() may have moved the frames, so m_counter has to be fetched anew even apart from
    // the change of function.
    EnterScope();
}

void CDecode::ReturnFromFunction()
{
    if (m_callStack.empty())
        return;
    // Cuts off the locals of the function that ends. A isn't touched and carries its result to the
    // caller.
    m_localNumerics.resize(m_callStack.back().numericBase);
    m_localStrings.resize(m_callStack.back().stringBase);
    m_callStack.pop_back();
    EnterScope();
}

void CDecode::ClearCallStack()
{
    m_callStack.clear();
    m_localNumerics.clear();
    m_localStrings.clear();
    EnterScope();
}

void CDecode::ClearStacks()
{
    m_argumentStack.clear();
    m_valueStack.clear();
}

void CDecode::EnterScope()
{
    // at() finds the function, since CallFunction() has looked it up before it pushed the frame.
    m_code = m_callStack.empty() ? &m_file.main : &m_file.functions.at(m_callStack.back().function);
    m_counter = m_callStack.empty() ? &m_nProgramCounter : &m_callStack.back().programCounter;
}

std::vector<ScriptValue> CDecode::TakeArguments(int count)
{
    std::vector<ScriptValue> arguments(std::min<std::size_t>(count, ScriptArgs::kMaxCount));
    // The last argument lies on top, so the list fills from its end. With 3 wanted and only 8 and
    // 9 on the stack, they become the second and third, and the first keeps its default. Arguments
    // beyond the maximum are taken off too, but dropped.
    for (int i = count - 1; i >= 0 && !m_argumentStack.empty(); --i)
    {
        if (i < static_cast<int>(arguments.size()))
            arguments[i] = std::move(m_argumentStack.back());
        m_argumentStack.pop_back();
    }
    return arguments;
}

// Places in the story

int CDecode::GetStoryLabel() const
{
    // Searches backwards from the main code's counter, even inside a function. m_nCurrentLabel can
    // differ, as a jump doesn't change it and a function may pass labels of its own.
    const std::vector<SCRIPTINSTRUCTION>& code = m_file.main.instructions;
    for (std::size_t i = std::min<std::size_t>(m_nProgramCounter, code.size()); i > 0; --i)
        if (code[i - 1].opcode == Opcode::Label)
            return static_cast<int>(code[i - 1].operand);
    return -1;
}

bool CDecode::JumpTo(Opcode opcode, int number)
{
    const std::vector<SCRIPTINSTRUCTION>& code = m_file.main.instructions;
    const auto place = std::find_if(code.begin(), code.end(), [&](const SCRIPTINSTRUCTION& instruction) {
        return instruction.opcode == opcode && instruction.operand == static_cast<std::uint32_t>(number);
    });
    // A place that isn't found changes nothing: counter, calls and retry stay as they were.
    if (place == code.end())
        return false;
    // Stands on the place itself, unlike a jump within the script. Running functions are given up,
    // since the new place is in the main code.
    m_nProgramCounter = static_cast<int>(place - code.begin());
    m_bRetry = false;
    ClearCallStack();
    return true;
}

bool CDecode::JumpToLabel(int label)
{
    if (!JumpTo(Opcode::Label, label))
        return false;
    m_nCurrentLabel = label;
    return true;
}

bool CDecode::JumpToMarker(int marker)
{
    const bool isThere = JumpTo(Opcode::Marker, marker);
    // A negative marker fails without a message.
    if (!isThere && marker >= 0)
        Trace("%s has no marker %d", m_strName.c_str(), marker);
    return isThere;
}

void CDecode::SetCallParameters(int marker, const CallParameters& values, int omitted)
{
    const auto found = m_entries.find(marker);
    if (found == m_entries.end())
        return;
    const SCRIPTENTRY& entry = found->second;
    // The first negative variable ends the list of parameters. With `omitted` = -1, the values 5
    // and -1 give the first variable 5 and the second its default. Start() resets these variables,
    // so the call belongs after Load().
    for (std::size_t i = 0; i < values.size() && entry.variables[i] >= 0; ++i)
    {
        if (static_cast<std::size_t>(entry.variables[i]) < m_numericVars.size())
            m_numericVars[entry.variables[i]] = values[i] == omitted ? entry.defaults[i] : values[i];
    }
}

void CDecode::LeaveLabel()
{
    if (m_bMarksRead)
        MarkLabelRead();
}

void CDecode::MarkLabelRead()
{
    // Before the first label the number is -1, which becomes a huge index and marks nothing.
    if (static_cast<std::size_t>(m_nCurrentLabel) < m_readFlags.size())
        m_readFlags[m_nCurrentLabel] = 1;
}

bool CDecode::IsLabelRead(int label) const
{
    // Inside a function every label counts as read.
    return !m_callStack.empty() || (static_cast<std::size_t>(label) < m_readFlags.size() && m_readFlags[label] != 0);
}

bool CDecode::SetReadFlags(std::span<const std::uint8_t> flags)
{
    // Too few flags are refused and change nothing; surplus ones are ignored.
    if (flags.size() < m_readFlags.size())
        return false;
    std::copy_n(flags.begin(), m_readFlags.size(), m_readFlags.begin());
    return true;
}

// Registers, variables and texts

int& CDecode::GetNumericVariable(std::uint32_t index)
{
    std::vector<int>& table = index & kGlobalVariable ? m_globalNumericVars
                              : m_callStack.empty()   ? m_numericVars
                                                      : m_localNumerics;
    std::size_t position = index & ~kGlobalVariable;
    // Indexes of locals count from the start of the running function's part.
    if (&table == &m_localNumerics)
        position += m_callStack.back().numericBase;
    // An index out of range leads to a spare variable, so that reading and writing do no harm to
    // others. It may still hold an earlier stray value.
    return position < table.size() ? table[position] : m_nScratch;
}

std::string& CDecode::GetStringVariable(std::uint32_t index)
{
    // As an unsigned number -2 is 0xFFFFFFFE, and its negation 2 is the second place from the end.
    // The buffers always lie in the main table, so a reference to one holds inside functions as
    // well.
    if (const std::uint32_t fromEnd = -index; fromEnd <= kWorkBufferCount) // -1 to -4
        return m_stringVars[m_stringVars.size() - fromEnd];

    std::vector<std::string>& table = index & kGlobalVariable ? m_globalStringVars
                                      : m_callStack.empty()   ? m_stringVars
                                                              : m_localStrings;
    std::size_t position = index & ~(kGlobalVariable | kTextVariable);
    if (&table == &m_localStrings)
        position += m_callStack.back().stringBase;
    return position < table.size() ? table[position] : m_strScratch;
}

const std::string& CDecode::ResolveString(int reference)
{
    const std::vector<std::string>& constants = m_code->constants;
    // Constants belong to the running code, so the same number can mean another text in another
    // function.
    const std::string& text = reference < 0                                            ? GetStringVariable(reference)
                              : static_cast<std::size_t>(reference) < constants.size() ? constants[reference]
                                                                                       : m_strScratch;
    // Long texts cost more: the longest that Append() allows, 65,536 bytes, takes 1,024
    // instructions. The returned reference is to be used before its variable or buffer changes.
    m_nBudget -= static_cast<int>(text.size() / kTextPerInstruction);
    return text;
}

int CDecode::StoreWorkBuffer(int number, std::string text)
{
    if (number == 0) // the next of the three for results
    {
        number = m_nWorkBuffer;
        // The number goes 1, 2, 3 and back to 1. The last three results stay valid together, and a
        // fourth overwrites the oldest.
        m_nWorkBuffer = m_nWorkBuffer % 3 + 1;
    }
    // The text came by value, so it may stem from the very buffer that is overwritten here.
    m_stringVars[m_stringVars.size() - number] = std::move(text);
    return -number;
}
