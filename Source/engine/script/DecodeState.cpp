// How the machine is saved. The code and its texts come back with the script file, the read flags and the
// place in the main code from whoever keeps them.
#include "engine/script/Decode.h"

#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"

#include <algorithm>
#include <cstring>

namespace
{

// These texts are the keys in saved maps: with another one, LoadState would no longer find the
// registers of existing saves and would keep the current values.
constexpr const char* kRegisters = "レジスタ";
constexpr const char* kFrame = "スクリプト内関数呼び出しスタック"; // followed by its depth

// The element count lies under `size` in the map's integers, apart from the contents, so an empty
// table is recorded too. What `values` names differs: a binary for numbers, a child map for texts,
// and for kLocalStrings only the beginning of a key that the index completes.
struct TableKeys
{
    const char* size;
    const char* values;
};

constexpr TableKeys kNumerics = {"数値変数サイズ", "数値変数"};
constexpr TableKeys kStrings = {"文字列変数サイズ", "文字列変数"};
constexpr TableKeys kLocalNumerics = {"スクリプト内関数用数値変数サイズ", "スクリプト内関数用数値変数"};
constexpr TableKeys kLocalStrings = {"スクリプト内関数用文字列変数サイズ", "スクリプト内関数用文字列変数"};
constexpr TableKeys kGlobalNumerics = {"グローバル数値変数サイズ", "グローバル数値変数"};
constexpr TableKeys kGlobalStrings = {"グローバル文字列変数サイズ", "グローバル文字列変数"};

// A sound record has an entry for each variable. A size far above its entries is damage, and would take all memory.
constexpr std::size_t kMaxMissingEntries = 256;

// A negative size counts as zero. With 10 entries present, a size of 266 is still believed, while
// 267 falls back to 10.
std::size_t ReadSize(const CMapData& map, const TableKeys& keys, std::size_t entries)
{
    const auto size = static_cast<std::size_t>(std::max(map.GetInt(keys.size), 0));
    return size > entries + kMaxMissingEntries ? entries : size;
}

// A raw copy of memory: the layout and byte order of the data become part of the save format, also
// for SCRIPTFRAME.
std::vector<std::uint8_t> ToBytes(const void* data, std::size_t size)
{
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    return {bytes, bytes + size};
}

// What the bytes do not fill stays as it was.
void CopyBytes(const std::vector<std::uint8_t>& bytes, void* data, std::size_t size)
{
    // An empty vector may give a null pointer, which memcpy must not get even for zero bytes.
    if (const std::size_t count = std::min(bytes.size(), size); count > 0)
        std::memcpy(data, bytes.data(), count);
}

void SaveNumbers(CMapData& map, const TableKeys& keys, const std::vector<int>& numbers)
{
    map.m_mapInt[keys.size] = static_cast<int>(numbers.size());
    // The map may have been used before; without the erase, the numbers of an earlier save would
    // stay beside a size of 0.
    if (numbers.empty())
        map.m_mapBinary.erase(keys.values);
    else
        map.m_mapBinary[keys.values] = ToBytes(numbers.data(), numbers.size() * sizeof(int));
}

void LoadNumbers(const CMapData& map, const TableKeys& keys, std::vector<int>& numbers)
{
    const std::vector<std::uint8_t>* bytes = map.FindBinary(keys.values);
    // Zeros first, then the stored bytes over them: a size of 5 with 12 bytes gives three stored
    // numbers and two zeros. AddMissing later fills in only behind this size, so those zeros stay.
    numbers.assign(ReadSize(map, keys, bytes ? bytes->size() / sizeof(int) : 0), 0);
    if (bytes)
        CopyBytes(*bytes, numbers.data(), numbers.size() * sizeof(int));
}

// Texts in a map of their own, by index.
void SaveTexts(CMapData& map, const TableKeys& keys, const std::vector<std::string>& texts)
{
    map.m_mapInt[keys.size] = static_cast<int>(texts.size());
    // Cleared first, since a shorter list would otherwise keep the higher indices of an earlier
    // one, and LoadTexts counts the entries to judge the size.
    auto& table = map.m_mapChild[keys.values].m_mapString;
    table.clear();
    for (std::size_t i = 0; i < texts.size(); ++i)
        table[std::to_string(i)] = texts[i];
}

void LoadTexts(const CMapData& map, const TableKeys& keys, std::vector<std::string>& texts)
{
    const CMapData* table = map.FindChild(keys.values);
    texts.assign(ReadSize(map, keys, table ? table->m_mapString.size() : 0), {});
    for (std::size_t i = 0; table && i < texts.size(); ++i)
        texts[i] = table->GetString(std::to_string(i));
}

// Removes what a longer list left behind: `name` followed by `index` and all that follow.
template <class T>
void EraseFrom(NameMap<T>& table, const std::string& name, std::size_t index)
{
    // Stops at the first gap, which is enough because indices are written without one. When three
    // texts replace five, 3 and 4 go and the loop ends at 5.
    while (table.erase(name + std::to_string(index)) > 0)
        ++index;
}

// Variables that the scripts have got since the map was written are as in the beginning.
template <class T>
void AddMissing(std::vector<T>& variables, const std::vector<T>& first)
{
    // Matches by position: with three loaded and five in `first`, the last two of `first` are
    // appended. A longer loaded list is left whole.
    if (variables.size() < first.size())
        variables.insert(variables.end(), first.begin() + variables.size(), first.end());
}

} // namespace

void CDecode::SaveState(CMapData& map) const
{
    // LoadState tells the two registers apart only by this order.
    const int registers[] = {m_nRegisterA, m_nRegisterB};
    map.m_mapBinary[kRegisters] = ToBytes(registers, sizeof registers);
    SaveNumbers(map, kNumerics, m_numericVars);
    SaveTexts(map, kStrings, m_stringVars);
    SaveCallStack(map);
}

void CDecode::SaveCallStack(CMapData& map) const
{
    SaveNumbers(map, kLocalNumerics, m_localNumerics);
    map.m_mapInt[kLocalStrings.size] = static_cast<int>(m_localStrings.size());
    for (std::size_t i = 0; i < m_localStrings.size(); ++i)
        map.m_mapString[kLocalStrings.values + std::to_string(i)] = m_localStrings[i];
    EraseFrom(map.m_mapString, kLocalStrings.values, m_localStrings.size());

    for (std::size_t i = 0; i < m_callStack.size(); ++i)
        map.m_mapBinary[kFrame + std::to_string(i)] = ToBytes(&m_callStack[i], sizeof(SCRIPTFRAME));
    // LoadCallStack reads frames until a key is absent, so a frame left from a deeper stack could
    // come back as a running function.
    EraseFrom(map.m_mapBinary, kFrame, m_callStack.size());
}

// Needs the script loaded already: the present variables serve as the defaults, and the call stack
// is checked against the functions of that script.
void CDecode::LoadState(const CMapData& map)
{
    if (const std::vector<std::uint8_t>* bytes = map.FindBinary(kRegisters))
    {
        int registers[] = {m_nRegisterA, m_nRegisterB};
        CopyBytes(*bytes, registers, sizeof registers);
        m_nRegisterA = registers[0];
        m_nRegisterB = registers[1];
    }
    // Copied before LoadNumbers overwrites them, to supply the variables that the map lacks.
    const std::vector<int> firstNumerics = m_numericVars;
    LoadNumbers(map, kNumerics, m_numericVars);
    AddMissing(m_numericVars, firstNumerics);
    std::vector<std::string> firstStrings = m_stringVars;
    LoadTexts(map, kStrings, m_stringVars);
    AddMissingStrings(std::move(firstStrings));
    LoadCallStack(map);
}

// The work buffers stay the last ones.
void CDecode::AddMissingStrings(std::vector<std::string> first)
{
    // Fewer than four texts cannot even hold the work buffers, so the present ones are taken
    // whole. Otherwise the new variables go in before the buffers: with 6 loaded and 9 in `first`,
    // first[2] to first[4] are inserted at index 2, and the four loaded buffers end up at 5 to 8.
    if (m_stringVars.size() < kWorkBufferCount)
        m_stringVars = std::move(first);
    else if (m_stringVars.size() < first.size())
        m_stringVars.insert(m_stringVars.end() - kWorkBufferCount,
                            first.begin() + (m_stringVars.size() - kWorkBufferCount), first.end() - kWorkBufferCount);
    m_stringVars.resize(std::max<std::size_t>(m_stringVars.size(), kWorkBufferCount));
}

// Takes the functions that the loaded script still has, from the outermost on, with exactly their variables.
void CDecode::LoadCallStack(const CMapData& map)
{
    LoadNumbers(map, kLocalNumerics, m_localNumerics);
    // These texts share the map with other strings, so the entry count is only a rough upper
    // limit; the resize at the end cuts the list to what the accepted frames use.
    m_localStrings.assign(ReadSize(map, kLocalStrings, map.m_mapString.size()), {});
    for (std::size_t i = 0; i < m_localStrings.size(); ++i)
        m_localStrings[i] = map.GetString(kLocalStrings.values + std::to_string(i));

    // The sum of the variables of all frames accepted so far, which is where the next frame must
    // begin.
    std::size_t numericEnd = 0;
    std::size_t stringEnd = 0;
    m_callStack.clear();
    while (m_callStack.size() < kMaxCallDepth)
    {
        SCRIPTFRAME frame;
        const std::vector<std::uint8_t>* bytes = map.FindBinary(kFrame + std::to_string(m_callStack.size()));
        if (!bytes || bytes->size() < sizeof frame)
            break;
        CopyBytes(*bytes, &frame, sizeof frame);
        const auto found = m_file.functions.find(frame.function);
        // If the first function has three numbers and one text, the second frame must have the
        // bases 3 and 1. A function whose variable count has changed thus shuts out the frames
        // above it, and a negative base, huge after the cast, never fits.
        if (found == m_file.functions.end() || frame.programCounter < 0 ||
            static_cast<std::size_t>(frame.numericBase) != numericEnd ||
            static_cast<std::size_t>(frame.stringBase) != stringEnd ||
            numericEnd + found->second.numericNames.size() > m_localNumerics.size() ||
            stringEnd + found->second.stringNames.size() > m_localStrings.size())
            break;
        numericEnd += found->second.numericNames.size();
        stringEnd += found->second.stringNames.size();
        m_callStack.push_back(frame);
    }
    m_localNumerics.resize(numericEnd);
    m_localStrings.resize(stringEnd);
    // The stack was rebuilt, so m_code and m_counter must be set anew before anything runs.
    EnterScope();
    if (!m_callStack.empty())
        MoveBehindCall(m_callStack.front().function);
}

// Saves without a position: the main code goes on behind the next call of the function that was running.
void CDecode::MoveBehindCall(int function)
{
    const std::vector<SCRIPTINSTRUCTION>& code = m_file.main.instructions;
    const auto calls = [&](const SCRIPTINSTRUCTION& instruction) {
        // Only the low 16 bits name the function; the rest of the operand plays no part in the
        // comparison.
        return instruction.opcode == Opcode::Call && (instruction.operand & 0xFFFF) == (kScriptFunction | function);
    };
    // Begins one instruction before the counter, which may already stand behind the call: with the
    // call at 7 and the counter at 8, the search finds 7 and the counter stays 8.
    const std::size_t start = std::min<std::size_t>(std::max(m_nProgramCounter, 1) - 1, code.size());
    const auto call = std::find_if(code.begin() + start, code.end(), calls);
    // Without such a call the counter lands at the end of the main code, and nothing more is
    // added.
    m_nProgramCounter = static_cast<int>(call - code.begin()) + (call != code.end());
}

void CDecode::SavePosition(CMapData& map) const
{
    map.m_mapInt[key::ScriptLabel] = m_nCurrentLabel;
    map.m_mapInt[key::ScriptPosition] = m_nProgramCounter;
}

void CDecode::LoadPosition(const CMapData& map)
{
    // Has to come after LoadState, which fills the call stack. With no function running, the place
    // reached by the label jump stands.
    if (m_callStack.empty())
        return;
    // A map without these keys keeps the present values, among them the counter that
    // MoveBehindCall worked out.
    m_nCurrentLabel = map.GetInt(key::ScriptLabel, m_nCurrentLabel);
    m_nProgramCounter = map.GetInt(key::ScriptPosition, m_nProgramCounter);
}

void CDecode::SaveGlobals(CMapData& map) const
{
    SaveNumbers(map, kGlobalNumerics, m_globalNumericVars);
    SaveTexts(map, kGlobalStrings, m_globalStringVars);
}

void CDecode::LoadGlobals(const CMapData& map)
{
    LoadNumbers(map, kGlobalNumerics, m_globalNumericVars);
    LoadTexts(map, kGlobalStrings, m_globalStringVars);
    if (m_globalNumericVars.empty() && m_globalStringVars.empty())
        return; // the next script that is loaded makes them all
    AddMissing(m_globalNumericVars, m_firstGlobalNumerics);
    AddMissing(m_globalStringVars, m_firstGlobalStrings);
}

// Holds values without names or indices, so comparing two results makes sense only for the same
// script and marker.
ScriptMemory CDecode::GetMemory(int marker) const
{
    ScriptMemory memory{m_globalNumericVars, m_globalStringVars};
    const auto entry = m_entries.find(marker);
    const auto isParameter = [&](std::size_t variable) {
        // An unknown marker excludes nothing. Only numbers are tested, as the parameters handed to
        // a marker are integers.
        return entry != m_entries.end() && std::ranges::count(entry->second.variables, static_cast<int>(variable)) > 0;
    };
    const std::vector<std::string>& numbers = m_file.main.numericNames;
    // Loaded variables may be more or fewer than the script's names, hence the smaller of the two
    // counts.
    for (std::size_t i = 0; i < std::min(numbers.size(), m_numericVars.size()); ++i)
        if (!numbers[i].empty() && !isParameter(i))
            memory.numbers.push_back(m_numericVars[i]);
    const std::vector<std::string>& texts = m_file.main.stringNames;
    for (std::size_t i = 0; i < std::min(texts.size(), m_stringVars.size()); ++i)
        if (!texts[i].empty())
            memory.texts.push_back(m_stringVars[i]);
    return memory;
}
