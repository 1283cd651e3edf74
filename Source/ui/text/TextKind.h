#pragma once

#include "state/SystemData.h"

#include <cstdint>

// What a text is for. That decides its layer and priority, the size of its characters, and how it appears.
namespace TextKind
{
enum : std::uint32_t
{
    Message = 0x1,  // the story's message: typed, and its waits hold the script
    Complete = 0x2, // the same, there at once and holding nothing: system balloons, a restored message
    Measure = 0x4,  // laid out only to learn its size
    Name = 0x8,
    Choice = 0x10,
    Backlog = 0x20,
    Help = 0x40,
    Notice = 0x80, // titles of music too

    // Save slots, and the chip beside them.
    SlotTag = 0x100,
    SlotComment = 0x200,
    SlotDate = 0x400,
    SlotNoData = 0x800,
    SaveEvent = 0x1000,
    SaveMessage = 0x2000,
    SaveDate = 0x4000,
    SaveHint = 0x8000,

    EventInfo = 0x10000,
    Setting = 0x20000,
    Box = 0x40000,
    Sample = 0x80000, // shows what the text settings do

    Story = Message | Complete | Name,                // there at once while the game skips
    Typeset = Message | Complete | Measure | Backlog, // hanging brackets, no punctuation at the start of a line
};
}

// How texts of a kind are shown.
struct TextLook
{
    std::uint32_t layer;
    int priority;
    int fontSize;   // of the definition's sizes
    bool isTyped;   // as fast as the player reads
    int fadeFrames; // of a character, and of the whole text
};

// As the settings want it now.
TextLook GetTextLook(std::uint32_t kind);
// Of the characters of a kind of text.
const SystemData::FontSize& GetFontSize(std::uint32_t kind);
