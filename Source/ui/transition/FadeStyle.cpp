/*
 * Turns a type number into a direction, a colour and a draw mode, and draws images by them. The
 * constructor of CFadeTransition looks the style up once and keeps a reference into the constant
 * table; DrawFaded then uses its mode with the place, angle and strength it is given. The helpers
 * below supply these values to other transitions too.
 */
#include "ui/transition/FadeStyle.h"

#include "engine/graphics/Surface.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace
{

constexpr std::uint32_t kBlack = 0x000000;
constexpr std::uint32_t kWhite = 0xFFFFFF;

// The type is the index of its row, so the order must stay: type 3 covers with white in Light
// mode.
constexpr FadeStyle kStyles[] = {
    {CTransition::Kind::Reveal, kBlack, DrawMode::Dark},   {CTransition::Kind::Reveal, kWhite, DrawMode::Light},
    {CTransition::Kind::Cover, kBlack, DrawMode::Dark},    {CTransition::Kind::Cover, kWhite, DrawMode::Light},
    {CTransition::Kind::Reveal, kWhite, DrawMode::Alpha},  {CTransition::Kind::Cover, kWhite, DrawMode::Alpha},
    {CTransition::Kind::Reveal, kWhite, DrawMode::Normal}, {CTransition::Kind::Cover, kWhite, DrawMode::Normal},
};

} // namespace

const FadeStyle& GetFadeStyle(int type)
{
    return kStyles[type >= 0 && type < static_cast<int>(std::size(kStyles)) ? type : 0];
}

CFadeTransition::CFadeTransition(int type, int duration, bool isSkippable)
    : CTransition(GetFadeStyle(type).kind, GetFadeStyle(type).color, duration, isSkippable), m_style(GetFadeStyle(type))
{
}

void CFadeTransition::DrawFaded(CSurface& target, CSurface& picture) const
{
    DrawFaded(target, picture, GetShown(), GetScreenRect());
}

void CFadeTransition::DrawFaded(CSurface& target, CSurface& picture, float shown, const RectF& place, PointF center,
                                int angle) const
{
    const RectF screen = GetScreenRect();
    // An upright image that fills the screen leaves no bare parts, so the fill is needed only for
    // Alpha, which mixes with what lies below.
    const bool isPlain = place == screen && angle == 0;
    if (!isPlain || m_style.mode == DrawMode::Alpha)
        target.FillRect(screen, GetColor());
    const auto draw = [&](std::uint32_t mode, float part) {
        picture.BltRotate(target, place, screen, center, {angle}, mode, ToStrength(part));
    };
    if (m_style.mode == DrawMode::Light)
    {
        // As when the eye meets too much light: what is bright already is lost first.
        const float light = 1 - shown;
        // These strengths fall as the image appears, against those of the other modes: shown 0.5
        // gives 32 for Light and 64 for Add, shown 1 gives 0 for both.
        draw(DrawMode::Light, light * light * light);
        draw(DrawMode::Add, light * light);
    }
    else
        draw(m_style.mode, shown);
}

RectF GetScreenRect()
{
    return {0, 0, float(g_nBaseScreenWidth), float(g_nBaseScreenHeight)};
}

RectF ScaleAround(const RectF& rect, PointF center, float scaleX, float scaleY)
{
    // In sixteenths of a pixel: draws cut sizes down to whole ones, and a rounding error would cost one.
    const auto scale = [](float edge, float middle, float factor) {
        // With the middle at 400 and a factor of 1.5, an edge at 0 goes to -200. A result of
        // 799.9999 becomes 800 again.
        return std::round((middle + (edge - middle) * factor) * 16) / 16;
    };
    return {scale(rect.left, center.x, scaleX), scale(rect.top, center.y, scaleY), scale(rect.right, center.x, scaleX),
            scale(rect.bottom, center.y, scaleY)};
}

int ToStrength(float part)
{
    // 256 is full strength, so 0.5 gives 128; parts outside 0 to 1 are held at the ends.
    return std::clamp(RoundHalfAway(part * 256), 0, 256);
}
