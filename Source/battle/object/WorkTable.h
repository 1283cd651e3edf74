#pragma once

#include "battle/object/WorkObject.h"

#include <memory>
#include <optional>
#include <span>

enum class EventKind;
enum class EventType;

// Two tables that battle/work fills at start-up (SignUpWorks there): which work plays an event type, and what the
// object does with the works of an event kind. What has no row is silent.

struct WorkRow
{
    EventType type;
    std::unique_ptr<CWorkObject> (*make)();
};

template <class Work>
std::unique_ptr<CWorkObject> MakeWork()
{
    return std::make_unique<Work>();
}

void SignUpWorkRows(std::span<const WorkRow> rows);
// Null for a type without a work.
std::unique_ptr<CWorkObject> CreateWorkObject(EventType type);

// The moments of a tick at which the object takes up events; within one, by kind.
enum class Pass
{
    None, // the object updates that slot by itself
    Screen,
    Sprite,
    Vector,
    Frame,
    ScreenEffect,
    Count,
};

// Each function may be null.
struct KindRow
{
    EventKind kind;
    Pass pass = Pass::None;
    // With the active work.
    void (*apply)(CBattleObject&, CWorkObject&) = nullptr;
    // What a track of this kind starts from; none leaves it at 0.
    std::optional<double> (*baseValue)(const CBattleObject&) = nullptr;
    // On a tick without an active work, also when the block has no such event.
    void (*idle)(CBattleObject&) = nullptr;
    // Before the works are updated; false leaves the kind out on this tick.
    bool (*prepare)(CBattleObject&) = nullptr;
    // False: all works in their window act, not only the first.
    bool stopsAtFirst = true;
};

void SignUpKindRows(std::span<const KindRow> rows);
std::optional<double> GetBaseValue(EventKind kind, const CBattleObject& object);
void RunEvents(CBattleObject& object, Pass pass);
// One kind, outside its pass.
void RunEvent(CBattleObject& object, EventKind kind);
