#pragma once

#include "base/Geometry.h"

#include <cstdint>

// One character of a text: where it stands, and how it appears. It waits for its turn, then fades in.
struct CChar
{
    unsigned code = 0;       // CP932, a two-byte character with its lead byte in the high byte
    bool isExternal = false; // drawn by the game itself, not by a font
    Point position;          // left top corner of its cell, from the text's position
    int width = 0;           // of a full-width cell; half-width characters take half of it
    int height = 0;
    std::uint32_t color = 0; // 0xRRGGBB
    int line = 0;
    int previous = -1; // the character before it; -1 none

    int delay = 0; // eighths of a frame until its turn
    int fadeStep = 0;
    int fadeFrames = 1;

    // What it covers in the text's bitmap; empty for spaces.
    Rect picture;
    bool isRendered = false;

    int GetCellWidth() const { return code > 0xFF ? width : width / 2; }
    Rect GetCell() const { return {position.x, position.y, position.x + GetCellWidth(), position.y + height}; }
    bool IsSpace() const { return code == ' ' || code == 0x8140; }
    bool IsShown() const { return fadeStep >= fadeFrames; }
    int GetAlpha() const { return fadeStep * 256 / fadeFrames; }
};
