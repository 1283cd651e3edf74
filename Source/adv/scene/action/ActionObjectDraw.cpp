/*
 * Works out where an action object lies on the screen, draws it there and tells whether a point
 * hits it. Draw takes the place from GetDrawOffset, repeats the picture where it is tiled, and
 * leaves each copy to DrawPicture, which picks the surface, the split surface or the sprite. Zoom,
 * rotation, distortion and draw parameter are read from the current values of m_tracks.
 * GetDestRect uses the same GetPictureRect and GetPivot as the drawing of surfaces, so a change to
 * either also moves what the hit tests and clipping see.
 */
#include "adv/scene/action/ActionObject.h"

#include "adv/scene/sound/Bgm.h"
#include "base/FixedMath.h"
#include "base/FloatRect.h"
#include "engine/graphics/SplitSurface.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/Trace.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Pinboke.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/Units.h"

#include <algorithm>
#include <cstdint>
#include <type_traits>

// Where an action object is on the screen, and how it looks there.

namespace
{

using enum ActionTrack;

// A factor of one in 8-bit fixed point: 128 is half the size, 512 is double.
constexpr int kOne = 256;

// Whole numbers are rounded down.
template <class Number>
Number Scale(Number length, int zoom)
{
    // The shift rounds towards minus infinity, where a division would cut towards zero: -3 at zoom
    // 128 gives -2, while the float version gives -1.5. The product is taken in 64 bits so that it
    // can't overflow.
    if constexpr (std::is_integral_v<Number>)
        return static_cast<Number>(std::int64_t{length} * zoom >> 8);
    else
        return length * zoom / kOne;
}

// Unlike %, gives a result from 0 to size - 1 for negative values too: -30 with size 100 gives 70.
// The size must be above zero, which Draw checks before it asks for a tiled area.
int Modulo(int value, int size)
{
    return (value % size + size) % size;
}

} // namespace

// A surface or split surface goes before the sprite, in the same order as in DrawPicture.
bool CActionObject::IsAnime() const
{
    return m_anime && !m_surface && !m_splitSurface;
}

int CActionObject::GetZoomX() const
{
    const int zoom = GetValue(ActionTrack::ZoomX);
    // A running cycle is applied on top of the eased zoom instead of replacing it, so both actions
    // can work at once.
    return m_tracks[CycleZoomX].IsAtEnd() ? zoom : GetShare(zoom, GetValue(CycleZoomX));
}

int CActionObject::GetZoomY() const
{
    const int zoom = GetValue(ActionTrack::ZoomY);
    return m_tracks[CycleZoomY].IsAtEnd() ? zoom : GetShare(zoom, GetValue(CycleZoomY));
}

Rotation CActionObject::GetRotation() const
{
    // Only the low 16 bits count, so angles that have run on past a full turn come back into
    // range: 65536 gives 0 and -16384 gives 49152.
    return {GetValue(Angle) & 0xFFFF, GetValue(TurnX) & 0xFFFF, GetValue(TurnY) & 0xFFFF};
}

// How large the viewer sees the scene around the object.
int CActionObject::GetViewFactor() const
{
    // Objects in front of the scene and those of the interface don't follow the zoom of the view.
    if (m_nAttributes & (ActionAttribute::SceneFront | ActionAttribute::Ui))
        return kOne;
    // The object's own ViewZoom is the view zoom at which it appears in plain size: with the view
    // at 512, an object at 256 gets 512, or double, and one at 512 gets 256. The lower bound
    // avoids a division by zero.
    return g_screenEffectTracks.viewZoom.GetValue() * kOne / std::max(GetValue(ActionTrack::ViewZoom), 1);
}

int CActionObject::GetDrawParam() const
{
    int param = GetValue(ActionTrack::Fade);
    // A parameter of 0 counts as full strength as long as no Fade has been started and the mode is
    // Normal. After a Fade, 0 stays 0.
    if (param == 0 && !m_bFaded && m_nDrawMode == DrawMode::Normal)
        param = kOne; // the parts of a sprite have modes of their own
    return m_tracks[ActionTrack::Blink].IsAtEnd() ? param : GetShare(param, GetValue(ActionTrack::Blink));
}

bool CActionObject::IsDistorted() const
{
    return GetValue(RasterAmplitude) > 0 || GetValue(WaveAmplitude) > 0 || GetValue(ActionTrack::Noise) > 0 ||
           GetValue(ActionTrack::Stretch) != 0;
}

RasterWave CActionObject::GetDistortion() const
{
    const int amplitude = GetValue(RasterAmplitude);
    // Widening is used only if the picture is exactly as large as the base screen along the chosen
    // axis.
    const bool fillsScreen = m_nAxis == 0 ? m_nWidth == g_nBaseScreenWidth : m_nHeight == g_nBaseScreenHeight;
    return {.slidePhase = m_raster.phase,
            .slideAmplitude = amplitude,
            .slideFrequency = m_raster.length,
            .widening = fillsScreen ? std::max(amplitude, 0) : 0, // no border shows
            .pickPhase = m_wave.phase,
            .pickAmplitude = GetValue(WaveAmplitude),
            .pickFrequency = m_wave.length,
            .jitter = GetValue(ActionTrack::Noise),
            .jitterChance = GetValue(NoiseRate),
            .shear = GetValue(ActionTrack::Stretch)};
}

// The zoomed picture, blurred edges included, with the corner of the plain one at (x, y).
template <class Number>
TRect<Number> CActionObject::GetPictureRect(Number x, Number y) const
{
    // The zoom centre keeps its place and each edge moves by its scaled distance from it. With x =
    // 100, a centre of 50, a width of 100, no margin and zoom 512, the left edge is 100 + 50 - 100
    // = 50 and the right one 100 + 50 + 100 = 250.
    const int zoomX = GetZoomX();
    const int zoomY = GetZoomY();
    const Number centerX = m_zoomCenter.x;
    const Number centerY = m_zoomCenter.y;
    TRect<Number> rect{x + centerX - Scale(centerX + m_margin.x, zoomX),
                       y + centerY - Scale(centerY + m_margin.y, zoomY),
                       x + centerX + Scale(m_nWidth + m_margin.x - centerX, zoomX),
                       y + centerY + Scale(m_nHeight + m_margin.y - centerY, zoomY)};

    const int factor = GetViewFactor();
    if (factor == kOne)
        return rect;
    // There may be no object manager, in which case the view isn't shifted.
    const Point drawOffset = g_objectManager ? g_objectManager->m_drawOffset : Point{};
    const Number viewX = g_screenEffectTracks.viewCenterX.GetValue() + drawOffset.x;
    const Number viewY = g_screenEffectTracks.viewCenterY.GetValue() + drawOffset.y;
    // Scales the distance from the centre of the view: an edge at 540 with the centre at 640 and a
    // factor of 512 moves to 440.
    const auto move = [factor](Number& edge, Number center) { edge = center - (center - edge) * factor / kOne; };
    move(rect.left, viewX);
    move(rect.right, viewX);
    move(rect.top, viewY);
    move(rect.bottom, viewY);
    return rect;
}

// The rotation centre is zoomed around the zoom centre, so it stays on the same spot of the
// picture. With x = 0, a zoom centre of 50, a rotation centre of 80 and zoom 512, it lies at 50 +
// 60 = 110.
PointF CActionObject::GetPivot(int x, int y) const
{
    const Point& center = m_zoomCenter;
    return {x + center.x + Scale<float>(m_rotationCenter.x - center.x, GetZoomX()),
            y + center.y + Scale<float>(m_rotationCenter.y - center.y, GetZoomY())};
}

// How far the music has carried the object.
Point CActionObject::GetBgmOffset() const
{
    const auto& [start, end, move] = m_bgmLink;
    // A length of zero or less would make the division below impossible, so it counts as no music.
    if (move == Point{} || !g_currentBgm || g_currentBgm->GetLengthMs() <= 0)
        return {};
    // The position in thousandths of the whole length, the unit of start and end: 30 seconds into
    // 120 give 250.
    const int now = static_cast<int>(std::int64_t{g_currentBgm->GetPositionMs()} * 1000 / g_currentBgm->GetLengthMs());
    if (now <= start)
        return {};
    if (now >= end)
        return move;
    // Reached only with start < now < end, so the divisor is above zero. With start 200, end 400,
    // now 250 and a way of 80, the object has gone 80 * 50 / 200 = 20.
    const auto part = [&](int way) { return static_cast<int>(std::int64_t{way} * (now - start) / (end - start)); };
    return {part(move.x), part(move.y)};
}

// Corners of the first picture, and behind the last one: there is more than one where it is tiled.
Rect CActionObject::GetDrawOffset(int x, int y) const
{
    const Point place{GetX() + m_shake.GetOffset().x + m_drawOffset.x, GetY() + m_shake.GetOffset().y + m_drawOffset.y};
    // One unit wide and high, so that the loops in Draw run exactly once if nothing is tiled.
    Rect area{place.x + x, place.y + y, place.x + x + 1, place.y + y + 1};
    if (m_bTileX)
    {
        // The first tile begins left of x by at most one width: a place of -30 or of 270 with
        // width 100 both begin at x - 30. From there the area reaches at least one width past the
        // far side of the screen.
        area.left = x + Modulo(place.x, m_nWidth) - m_nWidth;
        area.right = area.left + 2 * m_nWidth + g_nBaseScreenWidth;
    }
    if (m_bTileY)
    {
        area.top = y + Modulo(place.y, m_nHeight) - m_nHeight;
        area.bottom = area.top + 2 * m_nHeight + g_nBaseScreenHeight;
    }

    // Added after the wrapping, so these offsets shift the tiled area as a whole.
    const Point polar = MoveAlong(GetValue(PolarRadius), GetValue(PolarAngle));
    const Point music = GetBgmOffset();
    return area.Shifted(polar.x + music.x, polar.y + music.y);
}

void CActionObject::Draw(CSurface& target, int x, int y)
{
    // A tiled picture without size has to be turned away here, or Modulo would divide by zero.
    if (!m_bVisible || (m_bTileX && m_nWidth <= 0) || (m_bTileY && m_nHeight <= 0))
        return;
    if (m_movie)
        m_movie->Update();
    const Rect area = GetDrawOffset(x, y);
    const std::uint32_t mode = m_nDrawMode | m_nMirror;
    const int param = GetDrawParam();
    const std::vector<PinbokeCopy> copies =
        GetPinbokeCopies(m_nPinbokeType, GetValue(PinbokeValue), GetValue(PinbokeDistance), GetValue(PinbokeCount));
    // The copies are drawn with only a share of the parameter, so in Normal mode they are switched
    // to Alpha.
    const std::uint32_t copyMode = m_nDrawMode == DrawMode::Normal ? mode | DrawMode::Alpha : mode;
    // Scripts can put it so far away that the next tile would be beyond all numbers.
    for (std::int64_t left = area.left; left < area.right; left += std::max(m_nWidth, 1))
    {
        for (std::int64_t top = area.top; top < area.bottom; top += std::max(m_nHeight, 1))
        {
            // Inside the loops both counters are below the int bounds of the area, so nothing is
            // lost here. Only the step past the last tile needs 64 bits.
            const Point place{static_cast<int>(left), static_cast<int>(top)};
            DrawPicture(target, place.x, place.y, mode, param);
            for (const PinbokeCopy& copy : copies)
                DrawPicture(target, place.x + copy.offset.x, place.y + copy.offset.y, copyMode,
                            GetShare(copy.strength, param));
        }
    }
}

void CActionObject::DrawPicture(CSurface& target, int x, int y, std::uint32_t mode, int param)
{
    const bool isOpaque = m_nAttributes & ActionAttribute::Opaque;
    if (m_surface)
        DrawSurface(target, x, y, mode, param);
    else if (m_splitSurface && isOpaque)
        m_splitSurface->DrawWhole(target, x, y, mode, param);
    else if (m_splitSurface)
        m_splitSurface->BlendWhole(target, x, y, mode, param);
    else if (m_anime)
        DrawAnime(target, x, y, mode, param);
}

void CActionObject::DrawSurface(CSurface& target, int x, int y, std::uint32_t mode, int param)
{
    const bool isOpaque = m_nAttributes & ActionAttribute::Opaque;
    const DrawFamily family = isOpaque ? DrawFamily::Blt : DrawFamily::Draw;
    const RectF source = m_surface->GetRect();
    // Rotation goes before distortion: a turned surface is drawn without raster, wave, noise or
    // stretch. It also keeps fractions of a pixel, while the other cases use whole ones.
    if (const Rotation rotation = GetRotation(); !rotation.IsNone())
    {
        m_surface->DrawAs(family, target, GetPictureRect<float>(x, y), source, GetPivot(x, y), rotation, mode, param);
        return;
    }

    const Rect rect = GetPictureRect<int>(x, y);
    const RectF dest = ToFloat(rect);
    if (IsDistorted())
    {
        // The index is 2 for opaque plus 1 for a non-zero axis, so the order has to stay Draw,
        // Draw vertical, Blt, Blt vertical.
        static constexpr auto draws = std::array{&CSurface::DrawRasterStretch, &CSurface::DrawRasterVStretch,
                                                 &CSurface::BltRasterStretch, &CSurface::BltRasterVStretch};
        (m_surface.get()->*draws[2 * isOpaque + (m_nAxis != 0)])(target, dest, source, GetDistortion(), mode, param);
    }
    else if (dest.Width() == source.Width() && dest.Height() == source.Height())
    {
        m_surface->DrawAs(family, target, dest.left, dest.top, source, mode, param);
    }
    else
    {
        m_surface->DrawAs(family, target, dest, source, mode, param);
    }
}

void CActionObject::DrawAnime(CSurface& target, int x, int y, std::uint32_t mode, int param)
{
    const bool isOpaque = m_nAttributes & ActionAttribute::Opaque;
    const int zoomX = GetZoomX();
    const int zoomY = GetZoomY();
    const Rotation rotation = GetRotation();
    if (rotation.IsNone() && IsDistorted())
    {
        // Indexed as in DrawSurface, which is why C and D for blending come before A and B for
        // opaque drawing.
        static constexpr auto draws =
            std::array{&CAnime::DrawParamC, &CAnime::DrawParamD, &CAnime::DrawParamA, &CAnime::DrawParamB};
        (m_anime.get()->*draws[2 * isOpaque + (m_nAxis != 0)])(target, m_nPattern, x, y, zoomX, zoomY, GetDistortion(),
                                                               mode, param);
    }
    else if (m_bOwnClip && rotation.IsNone() && zoomX == kOne && zoomY == kOne && !GetClip().IsEmpty())
    {
        // The object's own clip takes effect only here, for a sprite that is neither turned,
        // distorted nor zoomed.
        const auto draw = isOpaque ? &CAnime::DrawOpaqueClipped : &CAnime::DrawClipped;
        (m_anime.get()->*draw)(target, m_nPattern, x, y, GetClip(), mode, param);
    }
    else
    {
        const auto draw = isOpaque ? &CAnime::DrawOpaqueRotated : &CAnime::DrawRotated;
        (m_anime.get()->*draw)(target, m_nPattern, x, y, zoomX, zoomY, rotation, mode, param);
    }
}

Rect CActionObject::GetDestRect(int x, int y, bool withPinboke) const
{
    if (IsAnime())
    {
        if (m_anime->HasPattern(m_nPattern))
            return m_anime->GetDestRect(m_nPattern, GetX() + m_drawOffset.x + x, GetY() + m_drawOffset.y + y);
        // A page the sprite doesn't have is reported and gives an empty rectangle instead of being
        // looked up.
        Trace("【CActionObject::GetDestRect】%s に存在しないページ(%d)を参照しようとしました",
              m_anime->GetFileName().c_str(), m_nPattern);
        return {};
    }

    // From here on x and y are the place of the picture itself, which GetPivot further down needs
    // as well.
    x += GetX() + m_shake.GetOffset().x + m_drawOffset.x;
    y += GetY() + m_shake.GetOffset().y + m_drawOffset.y;
    Rect rect = GetPictureRect<int>(x, y);

    const int stretch = GetValue(ActionTrack::Stretch);
    // The blurred copies count for hit tests but not for the rectangle from which a clip starts.
    const int distance = withPinboke ? GetValue(PinbokeDistance) : 0;
    const int reach = GetValue(RasterAmplitude) + GetValue(ActionTrack::Noise);
    rect.left -= GetShare(rect.Width(), stretch) + reach;
    rect.top -= GetShare(rect.Height(), stretch) + reach;
    rect.right += GetShare(rect.Width(), stretch) + reach;
    rect.bottom += GetShare(rect.Height(), stretch) + reach;
    rect = {rect.left - distance, rect.top - distance, rect.right + distance, rect.bottom + distance};

    const Rotation rotation = GetRotation();
    if (rotation.IsNone())
        return rect;
    const RectF flat = ToFloat(rect);
    const std::optional<ProjectedQuad> turned = ProjectQuad(flat, GetPivot(x, y), rotation);
    // If the turned picture can't be projected, the rectangle is empty and so can't be hit.
    if (!turned)
        return {};
    // The upright box around the turned corners, so it also takes in areas beside the picture.
    const auto [left, right] = std::ranges::minmax(turned->corners, {}, &PointF::x);
    const auto [top, bottom] = std::ranges::minmax(turned->corners, {}, &PointF::y);
    return {Truncate(left.x), Truncate(top.y), Truncate(right.x), Truncate(bottom.y)};
}

Rect CActionObject::GetClip() const
{
    return {GetValue(ClipLeft), GetValue(ClipTop), GetValue(ClipRight), GetValue(ClipBottom)};
}

Rect CActionObject::GetClipRect() const
{
    // An own clip is applied in DrawAnime, so the caller gets an empty rectangle and doesn't cut a
    // second time.
    return m_bOwnClip ? Rect{} : GetClip();
}

// What a clip rectangle would have to be to show everything.
Rect CActionObject::GetUnclippedRect() const
{
    // An own clip is measured in the coordinates of the sprite's pattern, others in those of the
    // screen.
    if (m_bOwnClip && IsAnime())
        return m_anime->Pattern(m_nPattern).m_rcBound;
    const Point origin = GetOrigin();
    return GetDestRect(origin.x, origin.y, false);
}

Point CActionObject::GetOrigin() const
{
    return g_objectManager ? g_objectManager->GetDrawOrigin(*this) : Point{};
}

bool CActionObject::HitTestPixel(int x, int y) const
{
    if (!IsAnime())
        return HitTestRect(x, y);
    const Point origin = GetOrigin();
    const int left = GetX() + origin.x;
    const int top = GetY() + origin.y;
    // The most exact test asked for comes first: the drawn pixels, then a collision shape if the
    // pattern has one, and otherwise IsInside.
    if (m_bHitsDrawnPixels)
        return m_anime->IsInsideDrawSprite(m_nPattern, x, y, left, top);
    if (m_anime->GetCollision(m_nPattern, 0))
        return m_anime->HitTestShape(m_nPattern, 0, x, y, left, top, 0, kOne, kOne, 0);
    return m_anime->IsInside(m_nPattern, x, y, left, top);
}

bool CActionObject::HitTestRect(int x, int y) const
{
    const Point origin = GetOrigin();
    const Rect rect = GetDestRect(origin.x, origin.y, true);
    if (!rect.Contains(x, y))
        return false;
    if (!m_bHitsDrawnPixels || !m_surface)
        return true;
    const int width = m_surface->GetWidth();
    const int height = m_surface->GetHeight();
    // Maps the point back to the unzoomed picture: with a rectangle from 50 to 250 and a surface
    // 100 wide, x = 150 is column 50. Contains has succeeded, so the divisors are above zero.
    const int column = static_cast<int>(std::int64_t{x - rect.left} * width / rect.Width());
    const int row = static_cast<int>(std::int64_t{y - rect.top} * height / rect.Height());
    // A mirrored picture is read from the other side, so column 50 of 100 becomes 49. The point
    // hits if the top eight bits, the alpha, aren't zero.
    return m_surface->GetPixel(m_nMirror & DrawMode::MirrorX ? width - 1 - column : column,
                               m_nMirror & DrawMode::MirrorY ? height - 1 - row : row) >>
           24;
}
