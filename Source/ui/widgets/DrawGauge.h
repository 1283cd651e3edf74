#pragma once

#include <span>

class CSurface;

// Small pictures that show amounts without an object of their own.
class CDrawGauge
{
public:
    // The ten power-up slots of an item in a row: 0 closed, 1 open, else the boost that is in it.
    static void DrawParts(CSurface& target, int x, int y, int cellWidth, int cellHeight,
                          std::span<const int, 10> slots);
};
