#pragma once

#include "base/Geometry.h"
#include "ui/Transition.h"

#include <cstdint>

// The types that most transitions share: where the image comes from or goes to, and how it fades.
struct FadeStyle
{
    CTransition::Kind kind;
    std::uint32_t color;
    std::uint32_t mode; // Dark and Light fade through the image's own shades, Alpha like mist; Normal not at all
};

// An unknown type counts as 0.
const FadeStyle& GetFadeStyle(int type);

// An image that fades in or out, and may move on its way.
class CFadeTransition : public CTransition
{
public:
    CFadeTransition(int type, int duration, bool isSkippable);

protected:
    // Draws the image onto `place`, turned about `center`, and as strong as `shown`; the colour lies around it.
    void DrawFaded(CSurface& target, CSurface& picture, float shown, const RectF& place, PointF center = {},
                   int angle = 0) const;
    void DrawFaded(CSurface& target, CSurface& picture) const;

private:
    const FadeStyle& m_style;
};

// The screen, and a rectangle made larger or smaller around a point.
RectF GetScreenRect();
RectF ScaleAround(const RectF& rect, PointF center, float scaleX, float scaleY);

// The strength of a draw from a part of one.
int ToStrength(float part);
