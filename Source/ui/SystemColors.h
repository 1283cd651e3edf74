#pragma once

#include "state/SystemData.h"

#include <cstdint>

// The colours that the game's definition gives the story's menus.
enum class SystemColor
{
    Highlight = 0, // the light of the focus
    ChoiceTaken = 1,
    Choice = 2,
    Backlog = 3,
    SlotTag = 6,
    SlotComment = 7,
    SlotDate = 8,
    SlotNoData = 9,
    SlotHint = 10,
    SlotRule = 11,
    SlotEvent = 12,
};

// 0xRRGGBB.
inline std::uint32_t GetSystemColor(SystemColor color)
{
    return g_systemData.colors[static_cast<int>(color)].Rgb();
}
