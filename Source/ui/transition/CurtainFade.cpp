/*
 * Draws the scene and lays a coloured curtain over it from both sides, open at shown 1 and closed
 * at 0; the draw mode of the style plays no part.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "ui/transition/FadeStyle.h"

namespace
{

// Two halves of a curtain, each with a soft hem.
class CCurtainFade : public CFadeTransition
{
public:
    using CFadeTransition::CFadeTransition;

    void Compose(CSurface& target, CSurface& scene) override
    {
        constexpr int kHem = 48;
        const RectF screen = GetScreenRect();
        // The hem is added to half the screen so that the solid parts meet in the middle at shown
        // 0. On a width of 800, shown 0.5 gives 224: solid up to 176, hem from there on.
        const int drawn = RoundHalfAway((1 - GetShown()) * (screen.right / 2 + kHem)); // of each half
        scene.BltAll(target, 0, 0);
        for (int i = 0; i < kHem; ++i)
            FillBoth(target, drawn - i - 1, drawn - i, ToStrength((i + 0.5f) / kHem));
        FillBoth(target, 0, drawn - kHem, 256);
    }

private:
    void FillBoth(CSurface& target, int from, int to, int strength) const
    {
        const RectF screen = GetScreenRect();
        if (to <= 0)
            return;
        target.FillRect({float(from), 0, float(to), screen.bottom}, GetColor(), DrawMode::Alpha, strength);
        target.FillRect({screen.right - to, 0, screen.right - from, screen.bottom}, GetColor(), DrawMode::Alpha,
                        strength);
    }
};

} // namespace

void StartCurtainFade(int type, int duration, bool isSkippable)
{
    StartTransition<CCurtainFade>(type, duration, isSkippable);
}
