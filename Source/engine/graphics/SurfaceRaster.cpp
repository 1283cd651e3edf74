/*
 * Cuts a picture into strips one stored row thick and draws each with its own shift, so that the
 * picture ripples, shakes or leans. The public methods differ in the draw family, in the direction
 * of the strips and in how the rectangles are given; all of them end in DrawStrips. That works out
 * a strip's source row and place from its distance to the first strip and hands both to DrawAs.
 * Jitter takes its numbers from the shared g_rasterRandom, so drawing with jitter moves that
 * generator on.
 */
#include "engine/graphics/Surface.h"

#include "base/FixedMath.h"
#include "base/Random.h"

#include <algorithm>
#include <cstdlib>

// Pictures drawn strip by strip, each strip moved by waves, jitter and shear.

RandomEngine g_rasterRandom;

namespace
{

// A full turn is 65536 table steps, reached after 8192 / frequency positions: with frequency 64
// the wave repeats every 128. The mask brings negative phases and long runs back into the table.
int WaveAt(int phase, int amplitude, int frequency, int position)
{
    const std::int64_t index = phase + std::int64_t{8} * frequency * position;
    // Scales down by 1024, with 512 added first to round to the nearest: a table value of 300 with
    // amplitude 5 gives 2012 >> 10 = 1.
    return static_cast<int>((std::int64_t{g_cosTable[index & 0xFFFF]} * amplitude + 512) >> 10);
}

// The same place with rows and columns exchanged.
RectF Turned(const RectF& rect)
{
    return {rect.top, rect.left, rect.bottom, rect.right};
}

// The size is cut to whole pixels, as DrawStrips does with its own lengths, while x and y keep
// their fractions.
RectF AtOwnSize(const RectF& source, float x, float y)
{
    return {x, y, x + Truncate(source.Width()), y + Truncate(source.Height())};
}

} // namespace

// Written for strips that are rows. For columns everything is turned before, and turned back for the draws.
void CSurface::DrawStrips(DrawFamily family, bool isColumns, CSurface& target, const RectF& dest, const RectF& source,
                          const RasterWave& wave, std::uint32_t mode, int param)
{
    Prepare();
    const RectF from = isColumns ? Turned(source) : source;
    const RectF to = isColumns ? Turned(dest) : dest;
    const RectF clip = isColumns ? Turned(target.GetClipRect()) : target.GetClipRect();
    const int length = Truncate(to.Width());
    const int height = Truncate(to.Height());
    const int sourceLength = Truncate(from.Width());
    const int sourceHeight = Truncate(from.Height());
    // Has to come before the divisions by height below; a rectangle thinner than one pixel draws
    // nothing.
    if (std::min({length, height, sourceLength, sourceHeight}) < 1)
        return;
    const bool isSameSize = length == sourceLength && height == sourceHeight;
    // At equal size the end is counted in whole pixels from the top, so that a leftover fraction
    // adds no strip: a top of 0.5 and a bottom of 11.1 end at 10 instead of 11.
    const float bottom = isSameSize ? to.top + height : to.bottom;

    // One mirror bit turns the order of the strips, the other one, which stays, each strip.
    const std::uint32_t mirror = isColumns ? DrawMode::MirrorX : DrawMode::MirrorY;
    const int thickness = m_bHalf ? 2 : 1; // one stored row
    const int step = mode & mirror ? -1 : 1;
    // Starts pickAmplitude early, and `end` lies as far beyond the bottom, because the pick wave
    // can bring rows of the source to strips outside `dest`. Strips that find no row there are
    // skipped in the loop.
    const int first = Truncate(to.top - wave.pickAmplitude);
    // Mirrored, the first strip takes the last row and the count runs down: a source from 0 to 100
    // without a pick wave starts at row 99.
    const int firstSource =
        step < 0 ? Truncate(from.bottom + wave.pickAmplitude - thickness) : Truncate(from.top - wave.pickAmplitude);

    // Strips outside the clip rectangle are passed over, so that a draw never takes longer than the target is high.
    const std::int64_t passed = std::max<std::int64_t>(std::int64_t{Truncate(clip.top)} * thickness - first, 0);
    const int end = std::min(Truncate(bottom + wave.pickAmplitude), (Truncate(clip.bottom) + 1) * thickness);
    const std::int64_t leaning = std::int64_t{length} * wave.shear;
    // Rounding down to a whole strip keeps the strips on the same grid however the target is
    // clipped: first = -7, thickness 2 and a clip top of 0 give passed = 7, so i starts at 6 and
    // the strip at -1.
    for (std::int64_t i = passed / thickness * thickness; first + i < end; i += thickness)
    {
        const int strip = static_cast<int>(first + i);
        // Depends on i alone, not on the strip before, so passing over strips leaves the others
        // where they were. Multiplying before dividing keeps the scale: 50 source rows on a height
        // of 100 give row 15 for i = 31.
        const float sourceStrip = firstSource + step * (i * sourceHeight / height) -
                                  WaveAt(wave.pickPhase, wave.pickAmplitude, wave.pickFrequency, strip);
        if (sourceStrip < from.top || sourceStrip >= from.bottom)
            continue;

        // The shear turns about the middle of the height. With length 100 and shear 256, `leaning`
        // is 25600: the first strip moves by -50, and one at i = height by -50 + 100 = 50. A
        // negative shear mirrors this, which is why the absolute value is divided and the sign put
        // back below.
        const std::int64_t lean = i * std::abs(leaning) / (std::int64_t{height} * 256);
        float left = to.left - wave.widening -
                     WaveAt(wave.slidePhase, wave.slideAmplitude, wave.slideFrequency, strip) - leaning / 512 +
                     (leaning > 0 ? lean : -lean);
        // The shift runs from -jitter to jitter - 1, so 3 gives -3 to 2. Testing jitter first
        // keeps the remainder from dividing by zero.
        if (wave.jitter > 0 && g_rasterRandom() % 100 <= wave.jitterChance)
            left += g_rasterRandom() % (2 * std::int64_t{wave.jitter}) - wave.jitter;

        // `left` has already moved out by the widening, so adding it twice here moves the right
        // end out by as much; the same source pixels are stretched over the longer strip.
        const RectF place{left, float(strip), left + length + 2 * wave.widening, float(strip + thickness)};
        const RectF pixels{from.left, sourceStrip, from.right, sourceStrip + thickness};
        // The order of the strips has done the work of the removed mirror bit; left in, it would
        // mirror again within each strip.
        DrawAs(family, target, isColumns ? Turned(place) : place, isColumns ? Turned(pixels) : pixels, mode & ~mirror,
               param);
    }
}

void CSurface::BltRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Blt, false, target, dest, source, wave, mode, param);
}

void CSurface::BltRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                         std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Blt, false, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::BltRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    BltRaster(target, x, y, GetRect(), wave, mode, param);
}

// Here the strips are columns: the waves run along x, slide, jitter and widening act up and down,
// and MirrorX turns the order.
void CSurface::BltRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                 std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Blt, true, target, dest, source, wave, mode, param);
}

void CSurface::BltRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                          std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Blt, true, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::BltRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    BltRasterV(target, x, y, GetRect(), wave, mode, param);
}

// In normal mode this family blends by the picture's own alpha, where Blt replaces what the target
// holds.
void CSurface::DrawRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                 std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Draw, false, target, dest, source, wave, mode, param);
}

void CSurface::DrawRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                          std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Draw, false, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::DrawRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    DrawRaster(target, x, y, GetRect(), wave, mode, param);
}

void CSurface::DrawRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                  std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Draw, true, target, dest, source, wave, mode, param);
}

void CSurface::DrawRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                           std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Draw, true, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::DrawRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    DrawRasterV(target, x, y, GetRect(), wave, mode, param);
}

// For this family the GPU rules take `param` as the point from 0 to 255 that a sweep through the
// picture's alpha has reached.
void CSurface::FadeRasterStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                 std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Fade, false, target, dest, source, wave, mode, param);
}

void CSurface::FadeRaster(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                          std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Fade, false, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::FadeRasterAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    FadeRaster(target, x, y, GetRect(), wave, mode, param);
}

void CSurface::FadeRasterVStretch(CSurface& target, const RectF& dest, const RectF& source, const RasterWave& wave,
                                  std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Fade, true, target, dest, source, wave, mode, param);
}

void CSurface::FadeRasterV(CSurface& target, float x, float y, const RectF& source, const RasterWave& wave,
                           std::uint32_t mode, int param)
{
    DrawStrips(DrawFamily::Fade, true, target, AtOwnSize(source, x, y), source, wave, mode, param);
}

void CSurface::FadeRasterVAll(CSurface& target, float x, float y, const RasterWave& wave, std::uint32_t mode, int param)
{
    FadeRasterV(target, x, y, GetRect(), wave, mode, param);
}
