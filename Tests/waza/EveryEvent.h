/*
 * Fills events with made-up values, so that a field lost or swapped between saving and loading
 * shows up. MakeMoveOfEveryEvent adds an event for each kind and hands it to FieldScrambler, which
 * poses as a tool file that is being written: the event's Walk offers its fields, and the
 * scrambler overwrites them where a file would store them. The values come from one running
 * sequence, so they repeat from run to run but depend on the order in which fields are walked.
 */
#pragma once

#include "waza/event/SubEvents.h"
#include "waza/event/show/EventSound.h"
#include "waza/file/ToolFields.h"
#include "waza/move/Waza.h"
#include "waza/term/TermChange.h"

#include <cstring>

// Gives every field of a list a value of its own that is no default, and fills every slot and list.
class FieldScrambler : public ToolFields
{
public:
    void Scramble(CEventObject& event)
    {
        // The lists get their entries before the walk, which can then fill them.
        if (auto* sound = dynamic_cast<CEventSe*>(&event))
            sound->choices.resize(2);
        if (auto* voice = dynamic_cast<CEventVoice*>(&event))
            voice->choices.resize(3);
        event.Walk(*this);
    }

    bool IsReading() const override { return false; }
    bool HasFailed() const override { return false; }
    void SetFailed() override {}
    bool RecordHeader(int) override { return true; }
    void Lenient(const char*, int& value) override { value = Next(); }
    void Lenient(const char*, std::uint32_t& value) override { value = Next(); }
    void Lenient(const char*, std::uint8_t&) override {}
    void Lenient(const char*, float& value) override { value = Next() / 7.0f; }

    void Numbers(const char*, ToolType type, void* elements, std::size_t count) override
    {
        for (std::size_t i = 0; i < count; ++i)
        {
            // A bool may only hold 0 or 1, so it gets a single bit, taken from higher up because
            // the lowest bit of this sequence merely alternates. Two numbers give enough bytes for
            // a type of eight.
            const int numbers[] = {type == ToolType::Bool ? Next() >> 9 & 1 : Next(), Next()};
            const double fraction = numbers[0] / 7.0;
            std::memcpy(static_cast<char*>(elements) + i * GetSize(type),
                        type == ToolType::Double ? static_cast<const void*>(&fraction) : numbers, GetSize(type));
        }
    }

    void Term(const char*, CTerm& term) override
    {
        // The parts get entries first, for the walk in the next line to fill.
        term = CTerm(0, {0, 0, 0}, {0, 0}, {0}, {0, 0});
        (*this)(term);
    }

    void TermList(CTermChange& list) override
    {
        list.terms.resize(2);
        (*this)(list);
    }

    void Slots(SubEvents& slots) override
    {
        // Opening a slot creates what it holds; that is scrambled in the same way, down through
        // its own slots.
        for (const SlotRow& row : slots.GetRows())
            Scramble(slots.Open(row.slot));
    }

protected:
    // A comma, a quote and a character outside ASCII are what a text form can stumble over.
    void Text(const char*, std::string& text) override { text = "表,\"" + std::to_string(Next()); }
    bool BeginBlock(const char*) override { return true; }
    void EndBlock() override {}

private:
    int Next() { return m_number = m_number * 1103515245 + 12345; }

    int m_number = 1;
};

// A move with one scrambled event of every kind, and so of every type, and a loop.
inline CWaza MakeMoveOfEveryEvent()
{
    CWaza move;
    move.name = "全部, \"入り\"";
    move.turns = {{0, 0}, {0, 3}};
    CWazaBlock& block = move.blocks.emplace_back();
    FieldScrambler scrambler;
    for (int kind = 0; kind < kEventKindCount; ++kind)
        scrambler.Scramble(block.AddEvent(static_cast<EventKind>(kind), 0, 0));
    block.SetLoop(EventKind::Speed, 2, 5, -1);
    return move;
}
