/*
 * Draws one pattern of a sprite on a target surface, chip by chip. The public methods choose a
 * surface function and pass it down through DrawStretched, DrawTurned or DrawRaster, or bring
 * their own painting step. On each of these paths DrawChips finds a chip's image and settles its
 * mirror bits, mode and opacity, while the position comes from Placement or from the method
 * itself. Scales are fixed point with 256 as full size, and 0x10000 is a full turn. Clipped draws
 * either narrow the target's clip rectangle for the length of the call or cut the chips
 * themselves.
 */
#include "engine/graphics/sprite/Anime.h"

#include "base/FloatRect.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/LateImages.h"
#include "engine/platform/Trace.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

using DrawMode::MirrorMask;
using DrawMode::MirrorX;
using DrawMode::MirrorY;

namespace
{

constexpr int kFullScale = 256;

// Turns places around a pattern's origin into places on the target.
struct Placement
{
    float x;
    float y;
    float scaleX;
    float scaleY;
    std::uint32_t mirror;

    // Mirror bits of the pattern and the caller cancel out: a pattern stored with MirrorX and
    // drawn with MirrorX stands unmirrored. The other flag bits are carried along but not looked
    // at here.
    Placement(const ANIMEPATTERN& pattern, float x, float y, int scaleX, int scaleY, std::uint32_t flags)
        : x(x), y(y), scaleX(scaleX / 256.0f), scaleY(scaleY / 256.0f), mirror(pattern.m_nFlags ^ flags)
    {
    }

    RectF operator()(const Rect& part) const
    {
        // Mirroring reflects around the origin, so the old right edge becomes the new left one. A
        // part from 10 to 30 at x = 100 and half scale starts at 100 + 0.5 * -30 = 85 and, 10
        // wide, ends at 95.
        const float left = x + scaleX * float(mirror & MirrorX ? -part.right : part.left);
        const float top = y + scaleY * float(mirror & MirrorY ? -part.bottom : part.top);
        return {left, top, left + scaleX * float(part.Width()), top + scaleY * float(part.Height())};
    }
};

// The target's clip rectangle in the coordinates that draws take: a half-size surface stores half of them.
RectF GetClip(const CSurface& target)
{
    const RectF& clip = target.GetClipRect();
    // A stored clip of 0 to 320 on a half-size surface is 0 to 640 here, and so compares directly
    // with places from Placement.
    const float size = target.IsHalf() ? 2 : 1;
    return {clip.left * size, clip.top * size, clip.right * size, clip.bottom * size};
}

// What a clip rectangle around the pattern's origin leaves of the target. Here only the caller's mirror
// bits count.
RectF GetVisiblePart(const CSurface& target, const Rect& bound, float x, float y, int scaleX, int scaleY,
                     const Rect& clip, std::uint32_t flags)
{
    // The product is taken in 64 bits so that large edges cannot overflow. The shift rounds down
    // for negative edges too: -3 at scale 128 is -384 >> 8 = -2.
    const auto scaled = [](int edge, int scale) { return float(std::int64_t{edge} * scale >> 8); };
    // Clip and bound are intersected before scaling, so the clip is given in the pattern's
    // unscaled units: at scale 512 a clip edge of 10 lies 20 from the origin.
    const float left = scaled(std::max(clip.left, bound.left), scaleX);
    const float top = scaled(std::max(clip.top, bound.top), scaleY);
    const float right = scaled(std::min(clip.right, bound.right), scaleX);
    const float bottom = scaled(std::min(clip.bottom, bound.bottom), scaleY);
    const bool mirrorX = flags & MirrorX;
    const bool mirrorY = flags & MirrorY;
    // Mirroring negates the edges and swaps them, which keeps left below right: 10 to 30 becomes
    // -30 to -10.
    const RectF part{x + (mirrorX ? -right : left), y + (mirrorY ? -bottom : top), x + (mirrorX ? -left : right),
                     y + (mirrorY ? -top : bottom)};
    return part.Intersected(GetClip(target));
}

// Turns a point around the center; a positive angle carries the x axis towards the y axis, so at
// 0x4000 the offset (1, 0) becomes (0, 1). The quarter-turn cases match only angles already
// brought into 0 to 0xFFFF.
PointF Turn(PointF point, PointF center, int angle)
{
    const float x = point.x - center.x;
    const float y = point.y - center.y;
    switch (angle) // quarter turns are exact
    {
    case 0x4000:
        return {center.x - y, center.y + x};
    case 0x8000:
        return {center.x - x, center.y - y};
    case 0xC000:
        return {center.x + y, center.y - x};
    }
    // 0x8000 is half a turn, so 0x2000 gives pi / 4. Quarter turns must not come this way: the
    // sine of a rounded pi is not quite zero and would leave straight edges slightly slanted.
    const double radians = angle * std::numbers::pi / 0x8000;
    const auto sine = static_cast<float>(std::sin(radians));
    const auto cosine = static_cast<float>(std::cos(radians));
    return {center.x + x * cosine - y * sine, center.y + y * cosine + x * sine};
}

using StretchDraw = void (CSurface::*)(CSurface&, const RectF&, const RectF&, std::uint32_t, int);
using RotateDraw = void (CSurface::*)(CSurface&, const RectF&, const RectF&, PointF, const Rotation&, std::uint32_t,
                                      int);
using RasterDraw = void (CSurface::*)(CSurface&, const RectF&, const RectF&, const RasterWave&, std::uint32_t, int);

// Calls paint(image, chip, mode, param) for every chip whose image is there.
template <class Paint>
void DrawChips(CAnime& anime, const CSurface& target, int pattern, std::uint32_t flags, int alpha, const Paint& paint)
{
    const ANIMEPATTERN& drawn = anime.Pattern(pattern);
    const std::uint32_t mode = flags & ~MirrorMask;
    for (const ANIMECHIP& chip : drawn.m_chips)
    {
        const bool isLive = &target == g_livePicture;
        CSurface* image = isLive ? RequestImage(anime, chip.m_nSurface) : anime.EnsureSurface(chip.m_nSurface);
        // On the live picture, a chip that gets no image is passed over quietly as long as the
        // sprite knows a surface of that number. Only an unknown number goes on to the trace
        // below.
        if (!image && isLive && anime.FindSurface(chip.m_nSurface))
            continue;
        if (!image)
        {
            // A missing image costs only its own chip; the rest of the pattern is still drawn.
            Trace("サーフェースの読み込みに失敗(%s)", anime.GetSurfaceName(chip.m_nSurface).c_str());
            continue;
        }
        // Chip, pattern and caller each may mirror, and two mirrorings undo each other: a chip and
        // a pattern that both have MirrorX show the image unmirrored when the caller adds none.
        const std::uint32_t mirror = (chip.m_nMode ^ drawn.m_nFlags ^ flags) & MirrorMask;
        // Any mode bit from the caller replaces the chip's mode and leaves its parameter out of
        // account. Otherwise the chip's own mode holds and its parameter scales the alpha: 128
        // with a parameter of 128 gives 64.
        if (mode != 0)
            paint(*image, chip, mode | mirror, alpha);
        else
            paint(*image, chip, (chip.m_nMode & ~MirrorMask) | mirror, alpha * chip.m_nParam / 256);
    }
}

// Calls paint(image, dest, source, mode, param) with the place of every chip on the target.
template <class Paint>
void DrawPlaced(CAnime& anime, const CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                std::uint32_t flags, int alpha, const Paint& paint)
{
    // Mirroring is asked for by flags, not by negative scales, so such scales draw nothing.
    if (scaleX <= 0 || scaleY <= 0)
        return;
    // The place follows the mirror bits of pattern and caller only. A chip's own mirror bit flips
    // the image inside its place without moving it, and reaches the surface through the mode.
    const Placement place(anime.Pattern(pattern), x, y, scaleX, scaleY, flags);
    DrawChips(anime, target, pattern, flags, alpha,
              [&](CSurface& image, const ANIMECHIP& chip, std::uint32_t mode, int param) {
                  paint(image, place(chip.m_rcDest), ToFloat(chip.m_rcSrc), mode, param);
              });
}

// At full size, a pattern whose bound lies outside the clip rectangle is left out and loads no images.
void DrawStretched(CAnime& anime, StretchDraw draw, CSurface& target, int pattern, float x, float y, int scaleX,
                   int scaleY, std::uint32_t flags, int alpha)
{
    if (scaleX == kFullScale && scaleY == kFullScale)
    {
        const ANIMEPATTERN& drawn = anime.Pattern(pattern);
        // The bound goes through the same placement as the chips, mirroring included, so the test
        // below looks where they would really land.
        const RectF bound = Placement(drawn, x, y, scaleX, scaleY, flags)(drawn.m_rcBound);
        const RectF clip = GetClip(target);
        // Strict comparisons: a bound that just touches the clip rectangle is still drawn.
        if (bound.right < clip.left || bound.left > clip.right || bound.bottom < clip.top || bound.top > clip.bottom)
            return;
    }
    DrawPlaced(anime, target, pattern, x, y, scaleX, scaleY, flags, alpha,
               [&](CSurface& image, const RectF& dest, const RectF& source, std::uint32_t mode, int param) {
                   (image.*draw)(target, dest, source, mode, param);
               });
}

// Chips are placed as if unturned, and each is given (x, y) as its center, so that the pattern
// turns as one piece. The roll is wrapped to one turn: -0x4000 becomes 0xC000. Yaw and pitch pass
// through as they are.
void DrawTurned(CAnime& anime, RotateDraw draw, CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                const Rotation& rotation, std::uint32_t flags, int alpha)
{
    DrawPlaced(anime, target, pattern, x, y, scaleX, scaleY, flags, alpha,
               [&](CSurface& image, const RectF& dest, const RectF& source, std::uint32_t mode, int param) {
                   (image.*draw)(target, dest, source, {x, y}, {rotation.roll & 0xFFFF, rotation.yaw, rotation.pitch},
                                 mode, param);
               });
}

void DrawRaster(CAnime& anime, RasterDraw draw, CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                const RasterWave& wave, std::uint32_t flags, int alpha)
{
    DrawPlaced(anime, target, pattern, x, y, scaleX, scaleY, flags, alpha,
               [&](CSurface& image, const RectF& dest, const RectF& source, std::uint32_t mode, int param) {
                   (image.*draw)(target, dest, source, wave, mode, param);
               });
}

} // namespace

// Full scale in both directions also brings the test against the clip rectangle in DrawStretched
// into play.
void CAnime::Draw(CSurface& target, int pattern, float x, float y, std::uint32_t flags, int alpha)
{
    DrawScaled(target, pattern, x, y, kFullScale, kFullScale, flags, alpha);
}

void CAnime::DrawOpaque(CSurface& target, int pattern, float x, float y, std::uint32_t flags, int alpha)
{
    DrawOpaqueScaled(target, pattern, x, y, kFullScale, kFullScale, flags, alpha);
}

void CAnime::DrawScaled(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, std::uint32_t flags,
                        int alpha)
{
    DrawStretched(*this, &CSurface::DrawStretch, target, pattern, x, y, scaleX, scaleY, flags, alpha);
}

// Differs from DrawScaled only in handing down BltStretch; placement, mirroring and the choice of
// mode are the same.
void CAnime::DrawOpaqueScaled(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                              std::uint32_t flags, int alpha)
{
    DrawStretched(*this, &CSurface::BltStretch, target, pattern, x, y, scaleX, scaleY, flags, alpha);
}

void CAnime::DrawClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, std::uint32_t flags,
                         int alpha)
{
    DrawScaledClipped(target, pattern, x, y, kFullScale, kFullScale, clip, flags, alpha);
}

void CAnime::DrawOpaqueClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, std::uint32_t flags,
                               int alpha)
{
    const RectF part = GetVisiblePart(target, Pattern(pattern).m_rcBound, x, y, kFullScale, kFullScale, clip, flags);
    if (part.IsEmpty())
        return;
    // Must be a named object: a temporary would be gone before the draw starts. The part was
    // already cut to the target's present clip rectangle, so it cannot reach beyond it.
    const ClipScope scope(target, part);
    DrawOpaque(target, pattern, x, y, flags, alpha);
}

void CAnime::DrawScaledClipped(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                               const Rect& clip, std::uint32_t flags, int alpha)
{
    // Zero and negative scales need no test of their own, as DrawPlaced turns them away.
    const RectF part = GetVisiblePart(target, Pattern(pattern).m_rcBound, x, y, scaleX, scaleY, clip, flags);
    if (part.IsEmpty())
        return;
    const ClipScope scope(target, part);
    DrawScaled(target, pattern, x, y, scaleX, scaleY, flags, alpha);
}

void CAnime::DrawRotated(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                         const Rotation& rotation, std::uint32_t flags, int alpha)
{
    // Without rotation the stretching draw does the work, and with it comes the early way out for
    // patterns outside the clip. DrawTurned has none, since a turned pattern can reach beyond its
    // upright bound.
    if (rotation.IsNone())
        return DrawScaled(target, pattern, x, y, scaleX, scaleY, flags, alpha);
    DrawTurned(*this, &CSurface::DrawRotate, target, pattern, x, y, scaleX, scaleY, rotation, flags, alpha);
}

void CAnime::DrawOpaqueRotated(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                               const Rotation& rotation, std::uint32_t flags, int alpha)
{
    if (rotation.IsNone())
        return DrawOpaqueScaled(target, pattern, x, y, scaleX, scaleY, flags, alpha);
    DrawTurned(*this, &CSurface::BltRotate, target, pattern, x, y, scaleX, scaleY, rotation, flags, alpha);
}

// A clip rectangle on the target cannot turn with the pattern, so the chips themselves are cut.
void CAnime::DrawRotatedClipped(CSurface& target, int pattern, float x, float y, const Rect& clip, int scaleX,
                                int scaleY, int angle, std::uint32_t flags, int alpha)
{
    if (angle == 0)
        return DrawScaledClipped(target, pattern, x, y, scaleX, scaleY, clip, flags, alpha);
    if (scaleX <= 0 || scaleY <= 0)
        return;
    const Placement place(Pattern(pattern), x, y, scaleX, scaleY, flags);
    DrawChips(
        *this, target, pattern, flags, alpha,
        [&](CSurface& image, const ANIMECHIP& chip, std::uint32_t mode, int param) {
            const Rect& whole = chip.m_rcDest;
            // The clip is compared with the chip's place as stored in the pattern, before
            // mirroring, scaling and turning.
            const Rect part = whole.Intersected(clip);
            if (part.IsEmpty())
                return;
            // How much the clip takes off each side. It comes off the source pixel for pixel, so
            // both stay matched when source and place are equally large. A place of 0 to 40
            // clipped to 10 to 35 loses 10 on the left and 5 on the right.
            Rect cut{part.left - whole.left, part.top - whole.top, whole.right - part.right,
                     whole.bottom - part.bottom};
            // A chip with its own mirror bit shows the right edge of its source on the left, so
            // the cuts change sides: with the numbers above, a source of 100 to 140 becomes 105 to
            // 130. Mirror bits of pattern and caller need no swap, because they move the place
            // along with the image.
            if (chip.m_nMode & MirrorX)
                std::swap(cut.left, cut.right);
            if (chip.m_nMode & MirrorY)
                std::swap(cut.top, cut.bottom);
            const Rect& src = chip.m_rcSrc;
            const Rect source{src.left + cut.left, src.top + cut.top, src.right - cut.right, src.bottom - cut.bottom};
            image.DrawRotate(target, place(part), ToFloat(source), {x, y}, {angle & 0xFFFF}, mode, param);
        });
}

void CAnime::DrawRotatedScaledClipped(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY,
                                      int screenScaleX, int screenScaleY, int angle, std::uint32_t flags, int alpha)
{
    if (screenScaleX <= 0 || screenScaleY <= 0)
        return;
    // Without a turn both scales act along the same axes and can be multiplied: 128 and 512 give
    // 128 * 512 / 256 = 256.
    if (angle == 0)
        return DrawScaled(target, pattern, x, y, scaleX * screenScaleX / 256, scaleY * screenScaleY / 256, flags,
                          alpha);
    DrawPlaced(
        *this, target, pattern, x, y, scaleX, scaleY, flags, alpha,
        [&](CSurface& image, const RectF& dest, const RectF& source, std::uint32_t mode, int param) {
            // The screen scale acts after the turn, along the target's axes, and can slant the
            // rectangle. That is why four corners are passed instead of a rectangle and an angle.
            // They run around the rectangle from the top left; mirroring stays in the mode and
            // does not change their order.
            Quad corners{
                {{dest.left, dest.top}, {dest.right, dest.top}, {dest.right, dest.bottom}, {dest.left, dest.bottom}}};
            for (PointF& corner : corners)
            {
                const PointF turned = Turn(corner, {x, y}, angle & 0xFFFF);
                // Only the offset from (x, y) is scaled, so the origin stays put: an offset of (0,
                // 100) at a screenScaleY of 128 becomes (0, 50).
                corner = {x + (turned.x - x) * float(screenScaleX) / 256,
                          y + (turned.y - y) * float(screenScaleY) / 256};
            }
            image.DrawQuad(target, corners, source, mode, param);
        });
}

void CAnime::DrawToRect(CSurface& target, int pattern, const Rect& dest, std::uint32_t flags, int alpha)
{
    const Rect bound = Pattern(pattern).m_rcBound;
    // Both sizes are divisors below.
    if (bound.Width() == 0 || bound.Height() == 0)
        return;
    const std::uint32_t mirror = Pattern(pattern).m_nFlags ^ flags;
    const auto width = float(std::abs(dest.Width()));
    const auto height = float(std::abs(dest.Height()));
    // Maps the bound linearly onto the destination: with a bound of 10 to 30 and a destination 40
    // wide from 100, edge 20 lands on 100 + 10 * 40 / 20 = 120.
    const auto placeX = [&](int edge) {
        return float(dest.left) + float(edge - bound.left) * width / float(bound.Width());
    };
    const auto placeY = [&](int edge) {
        return float(dest.top) + float(edge - bound.top) * height / float(bound.Height());
    };
    DrawChips(*this, target, pattern, flags, alpha,
              [&](CSurface& image, const ANIMECHIP& chip, std::uint32_t mode, int param) {
                  Rect part = chip.m_rcDest;
                  // Reflects within the bound, not around the origin as Placement does, so the
                  // pattern keeps filling the same rectangle. In a bound of 10 to 30, a part from
                  // 10 to 15 moves to 25 to 30.
                  if (mirror & MirrorX)
                      part = {bound.left + bound.right - part.right, part.top, bound.left + bound.right - part.left,
                              part.bottom};
                  if (mirror & MirrorY)
                      part = {part.left, bound.top + bound.bottom - part.bottom, part.right,
                              bound.top + bound.bottom - part.top};
                  image.DrawStretch(target,
                                    {placeX(part.left), placeY(part.top), placeX(part.right), placeY(part.bottom)},
                                    ToFloat(chip.m_rcSrc), mode, param);
              });
}

// This method and the three after it differ only in the surface function: A and B take the Blt
// pair, as the opaque draws do, C and D the Draw pair, and B and D the V form of each.
void CAnime::DrawParamA(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                        std::uint32_t flags, int alpha)
{
    DrawRaster(*this, &CSurface::BltRasterStretch, target, pattern, x, y, scaleX, scaleY, wave, flags, alpha);
}

void CAnime::DrawParamB(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                        std::uint32_t flags, int alpha)
{
    DrawRaster(*this, &CSurface::BltRasterVStretch, target, pattern, x, y, scaleX, scaleY, wave, flags, alpha);
}

void CAnime::DrawParamC(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                        std::uint32_t flags, int alpha)
{
    DrawRaster(*this, &CSurface::DrawRasterStretch, target, pattern, x, y, scaleX, scaleY, wave, flags, alpha);
}

void CAnime::DrawParamD(CSurface& target, int pattern, float x, float y, int scaleX, int scaleY, const RasterWave& wave,
                        std::uint32_t flags, int alpha)
{
    DrawRaster(*this, &CSurface::DrawRasterVStretch, target, pattern, x, y, scaleX, scaleY, wave, flags, alpha);
}
