/*
 * Carries one frame through a chain of full-screen effects. It begins as a cleared surface for the
 * visible part of the scene. Apart from the afterimage, which is blended straight in, an effect
 * draws the frame into a second surface from the pool, which then becomes the current one.
 * Ripples, defocus and mosaic work on the whole visible part; the zoom then fits it to the screen.
 * The strengths come from the shared screen effect tracks at the moment of drawing.
 */
#include "ui/ScenePicture.h"

#include "base/FixedMath.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Surface.h"
#include "state/SystemData.h"
#include "ui/PicturePool.h"
#include "ui/Pinboke.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>

namespace
{

constexpr int kOne = 256;

const ScreenEffectTracks& tracks = g_screenEffectTracks;

std::uint32_t PackColor(const std::array<CCounter, 3>& channels)
{
    // The first channel ends up in bits 16 to 23: {255, 128, 0} gives 0xFF8000. Without the clamp
    // a larger value would spill into its neighbour.
    std::uint32_t color = 0;
    for (const CCounter& channel : channels)
        color = color << 8 | std::clamp(channel.GetValue(), 0, 255);
    return color;
}

// A value between the whole ones, so that slow zooms do not stumble.
float GetFineValue(const CCounter& counter)
{
    // Both ends are scaled by 256 first, so whole-number interpolation keeps eight bits of
    // fraction: half way from 256 to 257 gives 256.5.
    return counter.Interpolate(counter.GetFrom() * 256, counter.GetTo() * 256) / 256.0f;
}

struct FineZoom
{
    float x = std::max(GetFineValue(g_screenZoom.x), 1.0f) / kOne; // 1 = as it is
    float y = std::max(GetFineValue(g_screenZoom.y), 1.0f) / kOne;
    PointF center{GetFineValue(g_screenZoom.centerX), GetFineValue(g_screenZoom.centerY)};
};

// Widens one side of the screen to the part of the scene that the zoom shows; half size is the limit.
void Widen(int& from, int& to, float center, float zoom)
{
    // With a centre of 400 on a side of 800, zoom 0.5 gives -400 to 1200. Rounding goes outwards
    // so that no edge pixel is missing.
    const float factor = std::max(zoom, 0.5f);
    if (factor >= 1)
        return;
    from = static_cast<int>(std::floor(center - (center - from) / factor));
    to = static_cast<int>(std::ceil(center + (to - center) / factor));
}

bool IsOn(const RippleTracks& ripple)
{
    return ripple.amplitude.GetValue() != 0;
}

bool IsOn(const NoiseTracks& noise)
{
    return noise.value.GetValue() > 0 && noise.rate.GetValue() > 0;
}

RasterWave MakeWave(const RippleTracks& raster, const RippleTracks& wave, const NoiseTracks& noise)
{
    const int amplitude = raster.amplitude.GetValue();
    return {.slidePhase = raster.phase,
            .slideAmplitude = amplitude,
            .slideFrequency = raster.length,
            .widening = std::abs(amplitude), // no border shows
            .pickPhase = wave.phase,
            .pickAmplitude = wave.amplitude.GetValue(),
            .pickFrequency = wave.length,
            .jitter = noise.value.GetValue(),
            .jitterChance = noise.rate.GetValue()};
}

} // namespace

Rect CScenePicture::GetVisibleArea()
{
    Rect area{0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight};
    const FineZoom zoom;
    Widen(area.left, area.right, zoom.center.x, zoom.x);
    Widen(area.top, area.bottom, zoom.center.y, zoom.y);
    return area;
}

CScenePicture::CScenePicture(CPicturePool& pool, const Rect& area) : m_pool(pool), m_area(area)
{
    m_surface = TakeSurface();
    if (m_surface)
        m_surface->Clear(0xFF000000 | PackColor(tracks.background));
}

// All frames that show more than the screen are of one size, however far the zoom has come.
std::shared_ptr<CSurface> CScenePicture::TakeSurface()
{
    // The pool matches exact sizes, so a new size for every zoom step would pile up surfaces; the
    // clip rectangle marks the part in use.
    const int scale = m_area.Width() > g_nBaseScreenWidth || m_area.Height() > g_nBaseScreenHeight ? 2 : 1;
    const auto surface = m_pool.Take(scale * g_nBaseScreenWidth, scale * g_nBaseScreenHeight);
    if (surface)
        surface->SetClipRect(GetRect());
    return surface;
}

RectF CScenePicture::GetRect() const
{
    return {0, 0, float(m_area.Width()), float(m_area.Height())};
}

template <class Draw>
void CScenePicture::Redraw(Draw draw)
{
    // Needs a frame in m_surface. That one is still held here, so the pool cannot hand it out
    // again as the target. Without memory the effect is skipped and the frame stays as it was.
    const std::shared_ptr<CSurface> next = TakeSurface();
    if (!next)
        return;
    draw(*m_surface, *next);
    m_surface = next;
}

void CScenePicture::CloseGaps(Point shake)
{
    if (shake == Point{})
        return;
    const RectF whole = GetRect();
    const RectF kept = whole.Shifted(shake.x, shake.y).Intersected(whole);
    if (kept.IsEmpty())
        return;
    Redraw([&](CSurface& from, CSurface& to) {
        // The column and the row at the gaps, each over the whole screen; the frame leaves of them what it needs.
        const float x = shake.x > 0 ? kept.left : kept.right - 1;
        const float y = shake.y > 0 ? kept.top : kept.bottom - 1;
        // The order matters: the row fills the whole frame, corners included, the column covers
        // the height that is kept, and the picture goes on top. With a shake of (5, 0), column 5
        // shows in columns 0 to 4.
        if (shake.y != 0)
            from.BltStretch(to, whole, {kept.left, y, kept.right, y + 1});
        if (shake.x != 0)
            from.BltStretch(to, {whole.left, kept.top, whole.right, kept.bottom}, {x, kept.top, x + 1, kept.bottom});
        from.Blt(to, kept.left, kept.top, kept);
    });
}

// The afterimage has to follow the zoom, because it lays the last frame over a frame of screen
// size.
void CScenePicture::ApplyEffects(CSurface* before)
{
    Ripple();
    Defocus();
    Mosaic();
    Zoom();
    if (before)
        AddAfterimage(*before);
}

void CScenePicture::Ripple()
{
    // Where the strips leave a gap, the frame itself lies below.
    if (IsOn(tracks.rasterX) || IsOn(tracks.waveX) || IsOn(tracks.noiseX))
        Redraw([&](CSurface& from, CSurface& to) {
            from.Blt(to, 0, 0, GetRect());
            from.BltRaster(to, 0, 0, GetRect(), MakeWave(tracks.rasterX, tracks.waveX, tracks.noiseX));
        });
    if (IsOn(tracks.rasterY) || IsOn(tracks.waveY) || IsOn(tracks.noiseY))
        Redraw([&](CSurface& from, CSurface& to) {
            from.Blt(to, 0, 0, GetRect());
            from.BltRasterV(to, 0, 0, GetRect(), MakeWave(tracks.rasterY, tracks.waveY, tracks.noiseY));
        });
}

void CScenePicture::Defocus()
{
    const auto copies = GetPinbokeCopies(tracks.pinbokeType, tracks.pinbokeValue.GetValue(),
                                         tracks.pinbokeDistance.GetValue(), tracks.pinbokeCount.GetValue());
    if (copies.empty())
        return;
    Redraw([&](CSurface& from, CSurface& to) {
        from.Blt(to, 0, 0, GetRect());
        // The copies come from the untouched frame, so the blur does not build up from ring to
        // ring.
        for (const PinbokeCopy& copy : copies)
            from.Blt(to, copy.offset.x, copy.offset.y, GetRect(), DrawMode::Alpha, copy.strength);
    });
}

void CScenePicture::Mosaic()
{
    const int block = tracks.mosaic.GetValue();
    if (block > 1)
        Redraw([&](CSurface& from, CSurface& to) { DrawMosaic(m_pool, from, to, GetRect(), block); });
}

void CScenePicture::Zoom()
{
    const FineZoom zoom;
    const Rotation rotation{tracks.angle.GetValue() & 0xFFFF, tracks.turnX.GetValue() & 0xFFFF,
                            tracks.turnY.GetValue() & 0xFFFF};
    if (zoom.x == 1 && zoom.y == 1 && rotation.IsNone())
        return;

    const auto [x, y] = zoom.center;
    // Maps the area about the zoom centre: -400 to 1200 at zoom 0.5 about 400 becomes 0 to 800.
    const RectF dest{x + (m_area.left - x) * zoom.x, y + (m_area.top - y) * zoom.y, x + (m_area.right - x) * zoom.x,
                     y + (m_area.bottom - y) * zoom.y};
    // Taken before m_area changes: the source has the old size, while the new surface and its clip
    // rectangle go by the new one.
    const RectF source = GetRect();
    m_area = {0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight};
    Redraw([&](CSurface& from, CSurface& to) {
        to.Clear(0xFF000000 | PackColor(tracks.background));
        if (rotation.IsNone())
            from.BltStretch(to, dest, source);
        else
            from.BltRotate(to, dest, source, zoom.center, rotation);
    });
}

// What the last frame leaves behind: the story's afterimage, or the battle's when that is stronger.
void CScenePicture::AddAfterimage(CSurface& before)
{
    int cover = tracks.afterimageLevel.GetValue();
    int angle = tracks.afterimageAngle.GetValue();
    int speed = tracks.afterimageSpeed.GetValue();
    int grow = tracks.afterimageZoom.GetValue();
    const int battleCover = GetBattleAfterimageLevel();
    // The lower level is the stronger. The getters go crosswise: the battle's zoom is how far the
    // old picture moves, in pixels and so scaled to 256ths, and its speed is how much it grows.
    if (battleCover > 0 && battleCover < cover)
    {
        cover = battleCover;
        angle = GetBattleAfterimageAngle();
        speed = std::min(GetBattleAfterimageZoom(), 24) * kOne;
        grow = std::max(GetBattleAfterimageSpeed(), -24);
    }
    if (cover >= kOne)
        return;

    const float x = float(speed) * g_cosTable[angle & 0xFFFF] / kFixedOne / kOne;
    const float y = float(speed) * g_sinTable[angle & 0xFFFF] / kFixedOne / kOne;
    const RectF dest{x - grow, y - grow, x + grow + g_nBaseScreenWidth, y + grow + g_nBaseScreenHeight};
    // A cover of 192 leaves the last frame at 64 of 256, a quarter.
    before.BltStretch(*m_surface, dest, GetRect(), DrawMode::Alpha, kOne - cover);
}

void CScenePicture::ApplyFilter()
{
    // The first filter value serves twice: as the strength of Dark and Light, and as the red of
    // the colour for Tint and AddColor. Settings that would change nothing, such as a white tint,
    // take no new surface.
    const int strength = GetFilterParam1();
    const std::uint32_t color = PackColor(tracks.filter);
    const auto draw = [&](std::uint32_t mode, int param) {
        Redraw([&](CSurface& from, CSurface& to) { from.BltAll(to, 0, 0, mode, param); });
    };
    if (tracks.filterType == FilterType::Dark && strength < kOne)
        draw(DrawMode::Dark, std::max(strength, 0));
    else if (tracks.filterType == FilterType::Light && strength > 0)
        draw(DrawMode::Light, std::min(strength, kOne));
    else if (tracks.filterType == FilterType::Tint && color != 0xFFFFFF)
        draw(DrawMode::Tint, color);
    else if (tracks.filterType == FilterType::AddColor && color != 0)
        draw(DrawMode::AddColor, color);
}

// Shrinks the frame to one pixel a block and stretches that up again. `block` must not be 0, since
// it is a divisor.
void DrawMosaic(CPicturePool& pool, CSurface& from, CSurface& to, const RectF& area, int block)
{
    const auto cells = pool.Take(from.GetWidth(), from.GetHeight());
    if (!cells)
        return;
    // The blocks are laid from the middle of the frame.
    const auto firstEdge = [&](float side) { return float(int(side) / 2 % block - block); };
    // Block 30 on a side of 800 starts at 400 % 30 - 30 = -20, so an edge falls on 400, and
    // ceil(820 / 30) = 28 blocks reach past the end.
    const auto count = [&](float side) { return std::ceil((side - firstEdge(side)) / block); };
    const RectF small{0, 0, count(area.Width()), count(area.Height())};
    const RectF large = RectF{0, 0, small.right * block, small.bottom * block}.Shifted(firstEdge(area.Width()),
                                                                                       firstEdge(area.Height()));
    // Off for hard block edges; it has to be on again at the end, because later draws share
    // g_draw.
    if (g_draw)
        g_draw->SetFilter(false);
    // Each shows the mean of four of its pixels, so that moving frames do not flicker.
    const int near = block / 4;
    const int far = block - 1 - near;
    // Weights of 256, 128, 85 and 64 make a running mean in which the four samples count about
    // equally. The first, being opaque, covers whatever the pooled surface held.
    int samples = 0;
    for (const Point place : {Point{near, near}, Point{far, far}, Point{far, near}, Point{near, far}})
        from.BltStretch(*cells, small, large.Shifted(place.x, place.y), DrawMode::Alpha, 256 / ++samples);
    cells->BltStretch(to, large, small);
    if (g_draw)
        g_draw->SetFilter(true);
}
