#pragma once

#include "game/save/History.h"

#include <cstdint>
#include <span>
#include <vector>

// "Save\Save001.dat" and its like. Compressed blocks, in this order: the header that the menus show, two small
// pictures of the scene, the state map, the backlog, the history, its restore points, party and items. A checksum of
// all that ends the file.

struct SaveThumbnails
{
    std::vector<std::uint32_t> small; // beside the slot
    std::vector<std::uint32_t> large; // in its chip
};

struct SaveHeader
{
    CMapData texts;
    SaveThumbnails thumbnails;
};

// What a slot brings back.
struct SavedGame
{
    SaveHeader header;
    HISTORYENTRY game;
    std::deque<HISTORYENTRY> history;
    RestorePoints restorePoints;
};

std::vector<std::uint8_t> WriteSaveFile(const SavedGame& saved);
// False when the file is cut, damaged or belongs to another game.
bool ReadSaveFile(std::span<const std::uint8_t> bytes, SavedGame& saved);
// Only its beginning; the rest may be damaged.
bool ReadSaveHeader(std::span<const std::uint8_t> bytes, SaveHeader& header);
bool ReadSaveHeader(CFile& file, SaveHeader& header);
// The same file with another header; empty when the file is damaged.
std::vector<std::uint8_t> ReplaceSaveHeader(std::span<const std::uint8_t> bytes, const SaveHeader& header);
