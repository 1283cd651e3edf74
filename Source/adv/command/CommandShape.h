#pragma once

#include "engine/platform/file/MapData.h"
#include "state/StateMap.h"

#include <array>
#include <cstddef>

// Commands that only hand their numbers on need no function of their own: a template makes it from the
// function that they hand them to.

template <class Result, class... Arguments>
constexpr std::size_t CountArguments(Result (*)(Arguments...))
{
    return sizeof...(Arguments);
}

template <class Result, class Class, class... Arguments>
constexpr std::size_t CountArguments(Result (Class::*)(Arguments...))
{
    return sizeof...(Arguments);
}

// All arguments of a function but the first `Given` and the last `Left`.
template <auto Function, std::size_t Given = 0, std::size_t Left = 0>
using ArgumentsOf = std::array<int, CountArguments(Function) - Given - Left>;

// A record with these values under these keys, in order.
template <const char* const&... Keys>
CMapData NameValues(const std::array<int, sizeof...(Keys)>& values)
{
    CMapData record;
    auto value = values.begin();
    ((record.m_mapInt[Keys] = *value++), ...);
    return record;
}

// A command that only says how something is from now on.
template <const char* const& Key, int Value>
void SetSwitch()
{
    g_stateMap.m_mapInt[Key] = Value;
}
