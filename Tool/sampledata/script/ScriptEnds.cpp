#include "sampledata/script/ScriptEnds.h"

#include "engine/script/CommandList.h"

#include <algorithm>
#include <set>

namespace sampledata
{
namespace
{

constexpr std::string_view kLeavingCommands[] = {"Jump", "JumpToEvent", "JumpToMarker", "Return", "QuitGame"};

class Ways
{
public:
    explicit Ways(const CompiledScript& script) : m_script(script) {}

    // Follows a function (-1: the main code) from one instruction to wherever it can come. Answers the line that was
    // being run when it came to one of the places, or without places to its end; 0 when it never does.
    int Follow(int function, std::size_t start, const std::set<std::size_t>& places = {})
    {
        const SCRIPTFUNCTION& code = function < 0 ? m_script.file.main : m_script.file.functions.at(function);
        const auto unused = m_script.unusedJumps.find(function);
        std::set<std::size_t> seen;
        std::vector<std::pair<std::size_t, int>> open = {{start, 0}};
        while (!open.empty())
        {
            auto [at, line] = open.back();
            open.pop_back();
            if (places.contains(at) || (places.empty() && IsReturn(code, at)))
                return std::max(line, 1);
            if (at >= code.instructions.size() || !seen.insert(at).second)
                continue;
            const SCRIPTINSTRUCTION& instruction = code.instructions[at];
            const bool isBranch =
                instruction.opcode == Opcode::JumpIfZero || instruction.opcode == Opcode::JumpIfNotZero;
            if (instruction.opcode == Opcode::Line)
                line = static_cast<int>(instruction.operand);
            const bool isUnused = unused != m_script.unusedJumps.end() && unused->second.contains(at);
            if (instruction.opcode == Opcode::Jump || (isBranch && !isUnused && !IsDecided(code, at, false)))
                open.emplace_back(instruction.operand + 1, line);
            const bool leaves = instruction.opcode == Opcode::End || instruction.opcode == Opcode::Return ||
                                instruction.opcode == Opcode::Jump ||
                                (instruction.opcode == Opcode::Call && Leaves(instruction.operand));
            if (!leaves && !(isBranch && IsDecided(code, at, true)))
                open.emplace_back(at + 1, line);
        }
        return 0;
    }

private:
    static bool IsReturn(const SCRIPTFUNCTION& code, std::size_t at)
    {
        return at >= code.instructions.size() || code.instructions[at].opcode == Opcode::Return;
    }

    // `while 1` has a number that stands in the source: the branch always jumps, or never.
    static bool IsDecided(const SCRIPTFUNCTION& code, std::size_t branch, bool jumps)
    {
        const SCRIPTINSTRUCTION& value = code.instructions[branch - 1];
        const bool jumpsAtZero = code.instructions[branch].opcode == Opcode::JumpIfZero;
        return value.opcode == Opcode::SetA && ((value.operand == 0) == jumpsAtZero) == jumps;
    }

    // A function that is still being looked at may return.
    bool Leaves(std::uint32_t call)
    {
        const int id = static_cast<int>(call & 0x7FFF);
        if (!(call & kScriptFunction))
            return std::ranges::count(kLeavingCommands, FindCommandInfo(id)->name) > 0;
        const auto [known, isNew] = m_leavingFunctions.emplace(id, false);
        if (isNew)
            m_leavingFunctions[id] = Follow(id, 0) == 0;
        return m_leavingFunctions[id];
    }

    const CompiledScript& m_script;
    std::map<int, bool> m_leavingFunctions;
};

} // namespace

void CheckEnds(const CompiledScript& script)
{
    std::set<std::size_t> ends;
    for (const CompiledScript::Marker& marker : script.markers)
        ends.insert(marker.end);
    Ways ways(script);
    for (const CompiledScript::Marker& marker : script.markers)
    {
        if (const int line = ways.Follow(-1, marker.start, ends))
            throw ScriptError(marker.line.file + ':' + std::to_string(line) +
                              ": the scene stands still behind this line. Jump, JumpToMarker, Return or QuitGame lead "
                              "on; what runs beside a scene ends with `end`");
    }
}

} // namespace sampledata
