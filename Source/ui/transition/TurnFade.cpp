/*
 * Turns the scene about the middle of the screen while it brightens or darkens. Angle and
 * brightness both come from GetShown: at 0 the image stands a quarter turn away, at 1 it lies flat
 * at full strength. Even types reveal, odd ones cover.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "ui/transition/FadeStyle.h"

namespace
{

// The image turns to or from its edge, into the dark.
class CTurnFade : public CTransition
{
public:
    CTurnFade(int type, int duration, int direction, bool isSkippable)
        : CTransition(type % 2 == 0 ? Kind::Reveal : Kind::Cover, 0, duration, isSkippable), m_nDirection(direction)
    {
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        constexpr int kQuarterTurn = 16384;
        const RectF screen = GetScreenRect();
        const int sign = m_nDirection % 2 == 0 ? 1 : -1;
        // Half shown gives 8192, an eighth of a turn; odd directions turn the other way.
        const int angle = RoundHalfAway((1 - GetShown()) * kQuarterTurn) * sign;
        // The turned image no longer covers the whole screen, so the rest is filled first.
        target.FillRect(screen, GetColor());
        scene.BltRotate(target, screen, screen, {screen.right / 2, screen.bottom / 2},
                        m_nDirection < 2 ? Rotation{0, angle, 0} : Rotation{0, 0, angle}, DrawMode::Dark,
                        ToStrength(GetShown()));
    }

private:
    int m_nDirection;
};

} // namespace

void StartTurnFade(int type, int duration, int direction, bool isSkippable)
{
    StartTransition<CTurnFade>(type, duration, direction, isSkippable);
}
