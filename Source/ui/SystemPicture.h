#pragma once

#include "base/Geometry.h"

#include <cstdint>

class CSurface;

// An animation of the system's sprite that a screen shows: a window frame, a mark, a gauge. Numbers come from
// the game's definition; -1, and one that the sprite lacks, shows nothing.
class SystemPicture
{
public:
    explicit SystemPicture(int anime = -1) : m_anime(anime) {}

    // Another animation begins at its start.
    void SetAnime(int anime);
    // One frame further.
    void Step() { ++m_time; }

    // Pattern that shows now; -1 none.
    int GetPattern() const;
    // What it covers when it is drawn at (0, 0).
    Rect GetBounds() const;
    int GetWidth() const { return GetBounds().Width(); }
    int GetHeight() const { return GetBounds().Height(); }

    void Draw(CSurface& target, int x, int y, int alpha = 256) const;
    // `mode` and `param` as in CSurface.
    void DrawAs(CSurface& target, int x, int y, std::uint32_t mode, int param) const;
    // `part` lies around its origin, like its bounds.
    void DrawPart(CSurface& target, int x, int y, const Rect& part, int alpha) const;

private:
    int m_anime;
    int m_time = 0;
};
