#include "sampledata/script/ScriptEnds.h"

#include "engine/script/CommandList.h"
#include "state/BattleScene.h"

#include <algorithm>
#include <set>

namespace sampledata
{
namespace
{

constexpr std::string_view kReturn = "Return";
constexpr std::string_view kLeavingCommands[] = {"Jump", "JumpToEvent", "JumpToMarker", kReturn, "QuitGame"};
constexpr std::string_view kHandingOver[] = {"OpenGameOverMenu", "Load", "Continue"};
constexpr std::string_view kJumps[] = {"Jump", "JumpToMarker"};

// Empty for a function.
std::string_view GetCommand(std::uint32_t call)
{
    return call & kScriptFunction ? "" : FindCommandInfo(static_cast<int>(call & 0x7FFF))->name;
}

bool Contains(const ScriptJumps& jumps, int function, std::size_t at)
{
    const auto found = jumps.find(function);
    return found != jumps.end() && found->second.contains(at);
}

// Where the lines of a marker run out.
struct Standstill
{
    int line = 0;              // that was being run; 0 when they never do
    bool isUnanswered = false; // it was a choice without an answer to take
    int walk = 0;              // line of a walk among people before it; 0 without one
};

class Ways
{
public:
    // When nobody has called the scene, Return() goes on, and `end` leaves the player there.
    Ways(const CompiledScript& script, bool isCalled) : m_script(script), m_isCalled(isCalled) {}

    Standstill FindStandstill(const CompiledScript::Marker& marker)
    {
        std::set<std::size_t> ends;
        for (const CompiledScript::Marker& each : m_script.markers)
            ends.insert(each.end);
        return Follow(-1, marker.start, ends);
    }

private:
    // Follows a function (-1: the main code) from one instruction to wherever it can come. Stops at one of the places,
    // or without places at its end.
    Standstill Follow(int function, std::size_t start, const std::set<std::size_t>& places = {})
    {
        const SCRIPTFUNCTION& code = function < 0 ? m_script.file.main : m_script.file.functions.at(function);
        std::set<std::pair<std::size_t, int>> seen; // behind a walk everything counts anew
        std::vector<std::pair<std::size_t, Standstill>> open = {{start, {}}};
        while (!open.empty())
        {
            auto [at, last] = open.back();
            open.pop_back();
            if (places.contains(at) || (places.empty() && IsReturn(code, at)) ||
                (IsEnd(code, at) && (!m_isCalled || last.walk > 0)))
                return {std::max(last.line, 1), last.isUnanswered, last.walk};
            if (at >= code.instructions.size() || !seen.emplace(at, last.walk).second)
                continue;
            const SCRIPTINSTRUCTION& instruction = code.instructions[at];
            const bool isBranch =
                instruction.opcode == Opcode::JumpIfZero || instruction.opcode == Opcode::JumpIfNotZero;
            if (instruction.opcode == Opcode::Line)
                last = {static_cast<int>(instruction.operand), false, last.walk};
            const bool isUnused = Contains(m_script.unusedJumps, function, at);
            const bool isUnanswered = last.isUnanswered || Contains(m_script.unansweredJumps, function, at);
            if (instruction.opcode == Opcode::Jump || (isBranch && !isUnused && !IsDecided(code, at, false)))
                open.emplace_back(instruction.operand + 1, Standstill{last.line, isUnanswered, last.walk});
            if (HasWalk(code, at))
                last.walk = last.line;
            const bool leaves = instruction.opcode == Opcode::End || instruction.opcode == Opcode::Return ||
                                instruction.opcode == Opcode::Jump || HandsOver(code, at) ||
                                (instruction.opcode == Opcode::Call && Leaves(instruction.operand));
            if (!leaves && !(isBranch && IsDecided(code, at, true)))
                open.emplace_back(at + 1, last);
        }
        return {};
    }

    static bool IsReturn(const SCRIPTFUNCTION& code, std::size_t at)
    {
        return at >= code.instructions.size() || code.instructions[at].opcode == Opcode::Return;
    }

    static bool IsEnd(const SCRIPTFUNCTION& code, std::size_t at)
    {
        return at < code.instructions.size() && code.instructions[at].opcode == Opcode::End;
    }

    // Whether it is a walk among people, or calls a function that comes back from one. The mode is the first value, and
    // stands behind the label of the command.
    bool HasWalk(const SCRIPTFUNCTION& code, std::size_t at)
    {
        const auto [opcode, operand] = code.instructions[at];
        if (opcode != Opcode::Call)
            return false;
        if (operand & kScriptFunction)
            return GetReturn(operand).walk > 0;
        if (GetCommand(operand) != "SetBattleMode")
            return false;
        while (code.instructions[at].opcode != Opcode::Label)
            --at;
        const SCRIPTINSTRUCTION& mode = code.instructions[at + 1];
        return mode.opcode == Opcode::SetA && mode.operand == BattleMode::FreeAction &&
               code.instructions[at + 2].opcode == Opcode::PushArgument;
    }

    // A command that gives the game to the player, with `end` behind it: a menu or a load needs no script.
    bool HandsOver(const SCRIPTFUNCTION& code, std::size_t at) const
    {
        const auto [opcode, operand] = code.instructions[at];
        if (opcode != Opcode::Call || std::ranges::count(kHandingOver, GetCommand(operand)) == 0)
            return false;
        do
            ++at;
        while (at < code.instructions.size() &&
               (code.instructions[at].opcode == Opcode::Line || code.instructions[at].opcode == Opcode::Label));
        return IsEnd(code, at);
    }

    // `while 1` has a number that stands in the source: the branch always jumps, or never.
    static bool IsDecided(const SCRIPTFUNCTION& code, std::size_t branch, bool jumps)
    {
        const SCRIPTINSTRUCTION& value = code.instructions[branch - 1];
        const bool jumpsAtZero = code.instructions[branch].opcode == Opcode::JumpIfZero;
        return value.opcode == Opcode::SetA && ((value.operand == 0) == jumpsAtZero) == jumps;
    }

    bool Leaves(std::uint32_t call)
    {
        if (const std::string_view command = GetCommand(call); !command.empty())
            return std::ranges::count(kLeavingCommands, command) > 0 && (m_isCalled || command != kReturn);
        return GetReturn(call).line == 0;
    }

    // Where a function returns. One that is still being looked at may.
    Standstill GetReturn(std::uint32_t call)
    {
        const int id = static_cast<int>(call & 0x7FFF);
        const auto [known, isNew] = m_returns.emplace(id, Standstill{1});
        if (isNew)
            m_returns[id] = Follow(id, 0);
        return m_returns[id];
    }

    const CompiledScript& m_script;
    const bool m_isCalled;
    std::map<int, Standstill> m_returns;
};

} // namespace

void CheckEnds(const CompiledScript& script)
{
    Ways ways(script, true);
    for (const CompiledScript::Marker& marker : script.markers)
    {
        const auto [line, isUnanswered, walk] = ways.FindStandstill(marker);
        if (line == 0)
            continue;
        if (walk > 0)
            throw ScriptError(marker.line.file + ':' + std::to_string(walk) +
                              ": a loaded game goes on behind this walk, and the scene stands still there; put "
                              "`while 1` around the walk");
        const std::string reason = isUnanswered ? "when no answer can be taken, " : "";
        throw ScriptError(marker.line.file + ':' + std::to_string(line) + ": " + reason +
                          "the scene stands still behind this line. Jump, JumpToMarker and QuitGame lead on, Return "
                          "only where a script was called (a Jump behind it serves both); what runs beside a scene "
                          "ends with `end`");
    }
}

int FindEndWithoutCaller(const CompiledScript& script, const CompiledScript::Marker& marker)
{
    return Ways(script, false).FindStandstill(marker).line;
}

int FindOnlyJump(const CompiledScript& script, const CompiledScript::Marker& marker)
{
    const std::vector<SCRIPTINSTRUCTION>& code = script.file.main.instructions;
    int line = 0;
    std::set<std::size_t> seen;
    for (std::size_t at = marker.start; at < code.size() && at != marker.end && seen.insert(at).second; ++at)
    {
        const auto [opcode, operand] = code[at];
        if (opcode == Opcode::Line)
            line = static_cast<int>(operand);
        else if (opcode == Opcode::Jump)
            at = operand;
        else if (opcode == Opcode::Call)
            return std::ranges::count(kJumps, GetCommand(operand)) > 0 ? line : 0;
        else if (opcode == Opcode::JumpIfZero || opcode == Opcode::JumpIfNotZero || opcode == Opcode::End)
            return 0;
    }
    return 0;
}

} // namespace sampledata
