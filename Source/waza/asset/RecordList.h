#pragma once

#include "waza/file/HeaderNames.h"

#include <iterator>

// For the lists inside the records of tables.

// Null for a number outside the list.
template <class List>
auto FindRecord(List& list, int index) -> decltype(&list[0])
{
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

// Inserts, or appends when there is no such place, and gives the record the next free header name behind its
// neighbour's. Answers its place.
template <class List>
int InsertNamed(List& list, int position, typename List::value_type record, bool followsNeighbour = true)
{
    position = InsertOrAppend(list, position, std::move(record));
    GiveHeaderName(list, position, followsNeighbour, [](auto& item) -> std::string& {
        if constexpr (requires { item->headerName; })
            return item->headerName;
        else
            return item.headerName;
    });
    return position;
}

// In place of a position: the whole list.
inline constexpr int kAllRecords = -999;

template <class List>
void RemoveRecords(List& list, int position)
{
    if (position == kAllRecords)
        list.clear();
    else
        EraseAt(list, position);
}
