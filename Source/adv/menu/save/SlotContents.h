#pragma once

#include "game/save/SaveFile.h"
#include "ui/SystemColors.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

class CSurface;

// What the beginning of a slot's file says, as its button and its chip show it.
struct SlotContents
{
    explicit SlotContents(int slot);

    bool HasData() const { return result > 0; }
    // What stands in the place of a save that is not there, or cannot be read.
    const char* GetEmptyText() const;
    std::string GetDate() const;
    // The saved message or the player's comment, in at most `limit` bytes.
    std::string GetComment(int limit, bool forEditing = false) const;
    // That of the speaker, or `nobody`.
    std::uint32_t GetTextColor(SystemColor nobody) const;

    SaveHeader header;
    const int result; // of ReadSaveSlotHeader
};

// Null when the pixels are those of a picture of another size.
std::shared_ptr<CSurface> MakeThumbnail(std::span<const std::uint32_t> pixels, int width, int height);
