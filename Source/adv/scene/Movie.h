#pragma once

#include "ui/Object.h"

#include <memory>
#include <string>

class CVostrelMovie;

// A movie in place of the game's picture: an opening, an event. It plays once and releases itself at its end.
//
// Whoever makes one puts it into g_currentMovie; as long as that is there the game draws nothing else. A movie that
// cannot be opened releases itself at once.
class CMovie final : public CObject
{
public:
    // `volume` in percent. `isSkippable`: ends when the player skips.
    CMovie(const std::string& name, int volume, int startMs, bool isSkippable);

    void Update() override;
    // The picture of this moment alone, `m_nWidth` and `m_nHeight` large. A movie larger than the game's screen is
    // made smaller.
    void Draw(CSurface& target, int x, int y) override;

    bool IsSkippable() const { return m_bSkippable; }

    // The picture of this moment in its own size, as a BMP file.
    bool SaveScreenshot(const std::string& path);

private:
    std::shared_ptr<CVostrelMovie> m_movie;
    bool m_bSkippable;
};

// Whether the script's wait for the movie is over. The player can end it, or have it skipped.
bool HasMovieEnded();

// The largest part of an area that has the shape of a picture, in its middle.
Rect FitInto(const Rect& area, int width, int height);
