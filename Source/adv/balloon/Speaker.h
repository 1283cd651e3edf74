#pragma once

#include "base/Geometry.h"

#include <array>
#include <cstdint>
#include <optional>

class CDressUpUnit;

// The head of a figure, as balloons aim at it.
class SpeakerHead
{
public:
    // `origin`: where the model stands.
    SpeakerHead(CDressUpUnit& model, Point origin);

    // The corner next to a balloon whose tail has these mirror bits: MirrorX for one on the left, MirrorY below.
    Point GetCorner(std::uint32_t flags) const;
    Point GetCenter() const;

private:
    std::array<Point, 4> m_corners; // clockwise from the top left
};

// Of the figure with that character number, in the scene; none when there is no such figure.
std::optional<SpeakerHead> FindSpeakerHead(int charId);

// The mirror bits of a tail, by where its balloon lies as seen from the speaker.
std::uint32_t GetTailFlags(bool isLeft, bool isBelow);

// The number for the colour and the voice of a figure's words. Figures without a colour of their own share one.
int GetSpeakerNumber(int charId);
