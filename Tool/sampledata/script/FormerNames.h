#pragma once

#include <string_view>

namespace sampledata
{

// Parameters of commands that had other names once, in the order of the command list. Scripts may go on using them.
struct FormerNames
{
    int command;
    std::string_view parameters;
};

constexpr FormerNames kFormerNames[] = {
    {461, "items1 items2 items3 count"},
    {662, "effect a b c"},
    {663, "effect unit value a b c"},
    {664, "effect a b"},
    {665, "effect a b"},
    {666, "effect x y"},
    {667, "effect value"},
    {668, "effect a b"},
    {669, "effect a b"},
    {670, "effect a b"},
    {671, "effect x y"},
    {672, "effect a b"},
    {673, "effect a b"},
    {674, "effect a b"},
    {675, "effect a b"},
    {676, "effect a b"},
    {677, "effect a b"},
    {678, "effect a b"},
    {679, "effect a b c"},
    {680, "effect a b c"},
    {711, "object"},
    {712, "object"},
    {726, "group"},
    {728, "group"},
    {729, "type value a b"},
    {730, "a b c d e"},
    {735, "unit a b c d"},
    {786, "item"},
};

} // namespace sampledata
