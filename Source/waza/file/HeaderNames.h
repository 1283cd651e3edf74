#pragma once

#include <algorithm>
#include <functional>
#include <string>

// Adds to the number that ends a text and keeps its leading zeros: "A0009" + 1 is "A0010". The number stops at 0;
// a text without one stays as it is.
std::string IncrementTrailingNumber(const std::string& text, int delta);

// The first name behind `start` that is not in use; "0001", "0002" and so on when `start` ends in no number.
std::string NextHeaderName(const std::string& start, const std::function<bool(const std::string&)>& isUsed);

// Inserts into a list of records, or appends when the position is outside it. Answers the position.
template <class List>
int InsertOrAppend(List& list, int position, typename List::value_type item)
{
    if (position < 0 || position > static_cast<int>(list.size()))
        position = static_cast<int>(list.size());
    list.insert(list.begin() + position, std::move(item));
    return position;
}

// False when the position is outside the list.
template <class List>
bool EraseAt(List& list, int position)
{
    if (position < 0 || position >= static_cast<int>(list.size()))
        return false;
    list.erase(list.begin() + position);
    return true;
}

// Gives a record that was just inserted among others a header name of its own, counting on from that of the record
// in front of it or from its own. `nameOf` answers a reference to the header name of an item of the list.
template <class List, class NameOf>
void GiveHeaderName(List& list, int position, bool followsNeighbour, NameOf nameOf)
{
    if (list.size() < 2)
        return;
    const std::string start = nameOf(list[followsNeighbour && position > 0 ? position - 1 : position]);
    nameOf(list[position]) = NextHeaderName(start, [&](const std::string& name) {
        return std::ranges::any_of(list, [&](auto& item) { return nameOf(item) == name; });
    });
}
