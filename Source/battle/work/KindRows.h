#pragma once

#include "battle/object/BattleObject.h"
#include "battle/object/WorkTable.h"
#include "waza/event/EventKind.h"

// Short ways to write the rows of the kind table.

using BaseValue = std::optional<double>;

// The value of the track goes into a member of one of the object's records, and starts from there.
template <auto Record, auto Member>
constexpr KindRow TrackRow(EventKind kind, Pass pass)
{
    return {kind, pass, [](CBattleObject& object, CWorkObject& work) { object.*Record.*Member = work.GetIntValue(); },
            [](const CBattleObject& object) -> BaseValue { return object.*Record.*Member; }};
}

// The same for a track that always starts from 0.
template <auto Record, auto Member>
constexpr KindRow FreshTrackRow(EventKind kind, Pass pass)
{
    return {kind, pass, TrackRow<Record, Member>(kind, pass).apply};
}

// All works in their window act by themselves.
constexpr KindRow ActingRow(EventKind kind, Pass pass)
{
    return {.kind = kind, .pass = pass, .stopsAtFirst = false};
}

// A track in pixels or degrees, for a member that is held times 1024.
inline int GetFixedValue(const CWorkObject& work)
{
    return Truncate(work.GetValue() * kFixedOne);
}

inline double FromFixed(int value)
{
    return static_cast<double>(value) / kFixedOne;
}
