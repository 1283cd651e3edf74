/*
 * Moves images across the screen while they fade or replace each other. Both transitions turn a
 * direction number and the shown part into an offset through Move, and draw the scene, the old
 * image or both there. Nothing is kept between frames but the settings, so a frame follows from
 * GetShown alone.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/transition/FadeStyle.h"

#include <cmath>
#include <iterator>

namespace
{

// Clockwise from right, in screens.
constexpr Point kDirections[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

// The screen moved by a part of its size, in whole pixels: two images side by side never part.
RectF Move(int direction, float part)
{
    // An unknown direction uses entry 0, which does not move at all.
    const bool isKnown = direction >= 0 && direction < static_cast<int>(std::size(kDirections));
    const Point way = kDirections[isKnown ? direction : 0];
    const RectF screen = GetScreenRect();
    // Halves are rounded up on both sides of zero, so offsets one screen apart stay so. With a
    // width of 800, 0.5 and -799.5 become 1 and -799; rounding away from zero would give 1 and
    // -800 and leave a gap.
    return screen.Shifted(std::floor(way.x * part * screen.right + 0.5f),
                          std::floor(way.y * part * screen.bottom + 0.5f));
}

class CScrollFade : public CFadeTransition
{
public:
    CScrollFade(int type, int duration, int direction, bool isSkippable)
        : CFadeTransition(type, duration, isSkippable), m_nDirection(direction)
    {
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        const float away = 1 - GetShown();
        // A reveal comes from the side opposite to its direction: at 0.25 shown, direction 1 puts
        // it three quarters of a screen to the left, and another kind as far to the right.
        DrawFaded(target, scene, GetShown(), Move(m_nDirection, GetKind() == Kind::Reveal ? -away : away));
    }

private:
    int m_nDirection;
};

class CScrollCrossFade : public CTransition
{
public:
    CScrollCrossFade(int type, int duration, int outDirection, int inDirection, bool isSkippable)
        : CTransition(Kind::CrossFade, 0, duration, isSkippable), m_bFades(type != 0), m_nOutDirection(outDirection),
          m_nInDirection(inDirection)
    {
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        const RectF in = Move(m_nInDirection, GetShown() - 1);
        const RectF out = Move(m_nOutDirection, GetShown());
        const int strength = ToStrength(m_bFades ? 1 - GetShown() : 1);
        // An old image that neither fades nor moves would hide the scene to the end, so here the
        // scene slides in over it.
        const bool isInOnTop = !m_bFades && m_nOutDirection == 0;
        target.FillRect(GetScreenRect(), GetColor());
        if (!isInOnTop)
            scene.BltAll(target, in.left, in.top);
        GetOldPicture().BltAll(target, out.left, out.top, DrawMode::Alpha, strength);
        if (isInOnTop)
            scene.BltAll(target, in.left, in.top);
    }

private:
    bool m_bFades;
    int m_nOutDirection;
    int m_nInDirection;
};

} // namespace

void StartScrollFade(int type, int duration, int direction, bool isSkippable)
{
    StartTransition<CScrollFade>(type, duration, direction, isSkippable);
}

void StartScrollCrossFade(int type, int duration, int outDirection, int inDirection, bool isSkippable)
{
    // Arguments are evaluated before BeginTransition runs, so the running transition has to end
    // here, before the new one is built and the state is read.
    EndTransition();
    BeginTransition(std::make_unique<CScrollCrossFade>(type, duration, outDirection, inDirection, isSkippable),
                    type == 0 && g_stateMap.GetInt(key::FillDrawn) != 0);
}
