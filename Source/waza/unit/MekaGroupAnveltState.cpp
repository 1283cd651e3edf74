/*
 * Clears a group's asset state and carries it to and from a saved game. Write and Read must handle
 * the fields in the same order, as the data has no names. Lists are stored as a count followed by
 * their values.
 */
#include "waza/unit/MekaGroupAnveltState.h"

#include "engine/platform/file/File.h"

#include <algorithm>
#include <span>

namespace
{

// Every use is loaded one by one, so a saved game may not ask for any number.
constexpr int kMaxSavedUses = 1000;

void WriteList(CFile& file, std::span<const int> values)
{
    file.WriteInt(static_cast<int>(values.size()));
    for (const int value : values)
        file.WriteInt(value);
}

std::vector<int> ReadList(CFile& file)
{
    return file.ReadArray<int>(file.ReadCount(sizeof(int)));
}

std::vector<int> ReadUses(CFile& file)
{
    std::vector<int> uses = ReadList(file);
    // A saved 5000 becomes 1000 and -3 becomes 0.
    for (int& count : uses)
        count = std::clamp(count, 0, kMaxSavedUses);
    return uses;
}

} // namespace

void CMekaGroupAnveltState::Clear()
{
    // The number of move sets outlasts the reset; with 12 sets, 12 zero counts remain.
    const std::size_t sets = wazaUses.size();
    *this = {};
    wazaUses.resize(sets);
}

void CMekaGroupAnveltState::Write(CFile& file) const
{
    file.WriteDword(maskUnion);
    file.WriteDword(loadedKinds);
    WriteList(file, kindUses);
    WriteList(file, motionMasks);
    WriteList(file, voices);
    WriteList(file, cpus);
    WriteList(file, wazaUses);
}

void CMekaGroupAnveltState::Read(CFile& file)
{
    maskUnion = file.ReadDword();
    loadedKinds = file.ReadDword();
    std::vector<int> kinds = ReadUses(file);
    // Fits the list to the fixed array, so a longer one cannot overrun it and missing kinds count
    // as 0.
    kinds.resize(kindUses.size());
    std::ranges::copy(kinds, kindUses.begin());
    motionMasks = ReadList(file);
    voices = ReadList(file);
    cpus = ReadList(file);
    wazaUses = ReadUses(file);
}
