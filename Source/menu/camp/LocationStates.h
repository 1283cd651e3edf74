#pragma once

// A byte for each location, in the state map. Scripts set the bits; the location select shows them.
namespace LocationBit
{
enum : int
{
    Visited = 0x01,
    FirstMark = 0x02,
    SecondMark = 0x04,
    Badge = 0x08,
    Open = 0x80,
};
}

// 0 for a location that nothing was set for.
int GetLocationState(int location);
// Locations outside 0 to 9999 are ignored.
void SetLocationBits(int location, int bits);
void ClearLocationBits(int location, int bits);
