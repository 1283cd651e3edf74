/*
 * Keeps the bits of each location in one byte array of the state map. Only setting bits creates or
 * lengthens the array; reading and clearing leave its size alone and pass over locations beyond
 * its end.
 */
#include "menu/camp/LocationStates.h"

#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

constexpr int kMostLocations = 10000;

// The pointer leads into the array, so it must not be kept across a SetLocationBits, which may
// move it.
std::uint8_t* FindState(int location)
{
    const auto states = g_stateMap.m_mapBinary.find(key::LocationStates);
    const bool isThere =
        states != g_stateMap.m_mapBinary.end() && location >= 0 && location < std::ssize(states->second);
    return isThere ? &states->second[location] : nullptr;
}

} // namespace

int GetLocationState(int location)
{
    const std::uint8_t* state = FindState(location);
    return state ? *state : 0;
}

void SetLocationBits(int location, int bits)
{
    if (location < 0 || location >= kMostLocations)
        return;
    std::vector<std::uint8_t>& states = g_stateMap.m_mapBinary[key::LocationStates];
    if (location >= std::ssize(states))
        states.resize(location + 1);
    states[location] |= bits;
}

void ClearLocationBits(int location, int bits)
{
    if (std::uint8_t* state = FindState(location))
        *state &= ~bits;
}
