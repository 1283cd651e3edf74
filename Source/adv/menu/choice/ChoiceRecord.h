#pragma once

#include <string>
#include <vector>

// What the script finds in its result when nothing was chosen.
namespace ChoiceResult
{
enum : int
{
    Cancelled = -1,
    TimeOut = -2,
};
}

struct OfferedAnswer
{
    std::string text;
    bool isChosen;
};

// A line of the backlog with all that there was to choose from. It belongs to the history point that the caller makes
// next.
void AddChoiceToBacklog(const std::string& heading, const std::vector<OfferedAnswer>& answers);
