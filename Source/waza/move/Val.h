#pragma once

#include <string>

class ToolFields;

// What a start or end value counts from.
enum class ValueBase : int
{
    Zero = 0,
    Previous = 1, // what the object had when the event began
    Start = 2,    // for an end value only
};

// A value that runs from a start to an end over an event's window.
struct CVal
{
    static constexpr const char* kTag = "Source\\CVal";

    ValueBase startType = ValueBase::Zero;
    int startValue = 0;
    ValueBase endType = ValueBase::Zero;
    int endValue = 0;

    std::string GetDescription(int frameLength) const;
    void Fields(ToolFields& f);
};

// The same, with something drawn from 0 to below a range added to either end.
struct CValRandom
{
    static constexpr const char* kTag = "Source\\CValRandom";

    ValueBase startType = ValueBase::Zero;
    int startValue = 0;
    int startRange = 0;
    ValueBase endType = ValueBase::Zero;
    int endValue = 0;
    int endRange = 0;

    std::string GetDescription(int frameLength) const;
    void Fields(ToolFields& f);
};
