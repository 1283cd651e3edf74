/*
 * Times the software drawing of CMemorySurface against SDL on equal pixels. Pictures holds a
 * painted source and a plain target, SdlSurface lets SDL work on such pixels in place, and Measure
 * runs one drawing call per round and turns the rounds into megapixels per second. The Measure...
 * functions prepare everything before the timed loop, so painting and wrapping do not count. The
 * registrations at the end pair "ours" with "peer" by name.
 */
#include "base/Random.h"
#include "engine/graphics/MemorySurface.h"

#include <SDL.h>
#include <benchmark/benchmark.h>

// Whole pictures of 1280 x 720 on one core. What SDL can do as well runs beside it on the same pixels.

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

// A picture with what sprites have: clear, opaque and half-transparent areas, and soft edges between.
void Paint(CMemorySurface& surface)
{
    RandomEngine random(1);
    for (int y = 0; y < surface.GetHeight(); ++y)
        for (int x = 0; x < surface.GetWidth(); ++x)
        {
            // The ramp repeats every 160 columns and runs from -160 to 476 before it is clamped.
            // Columns 0 to 40 are clear, 41 to 103 rise from alpha 4 to 252, and 104 to 159 are
            // opaque.
            const int wave = (x % 160) * 4 - 160;
            // Unsigned, because an alpha of 128 or more shifted by 24 would not fit a signed int.
            const std::uint32_t alpha = std::clamp(wave, 0, 255);
            surface.SetPixel(x, y, alpha << 24 | (random() & 0xFFFFFF));
        }
}

class Pictures
{
public:
    Pictures() : source(kWidth, kHeight), target(kWidth, kHeight)
    {
        Paint(source);
        target.Clear(0xFF406080);
    }

    CMemorySurface source;
    CMemorySurface target;
};

class SdlSurface
{
public:
    // SDL takes the pixels without copying them, so the CMemorySurface has to outlive this object.
    // SDL wants the pitch in bytes; GetPitch() counts pixels of 4 bytes, hence the factor.
    explicit SdlSurface(CMemorySurface& pixels)
        : m_surface(SDL_CreateRGBSurfaceWithFormatFrom(pixels.GetBits(), pixels.GetWidth(), pixels.GetHeight(), 32,
                                                       pixels.GetPitch() * 4, SDL_PIXELFORMAT_ARGB8888))
    {
    }
    ~SdlSurface() { SDL_FreeSurface(m_surface); }
    operator SDL_Surface*() const { return m_surface; }

private:
    SDL_Surface* m_surface;
};

template <class Draw>
void Measure(benchmark::State& state, Draw draw)
{
    for (auto _ : state)
        draw();
    // One round counts as 1280 * 720 / 1e6 = 0.9216 megapixels, and kIsRate divides the sum by the
    // elapsed time. This is right only for draws that fill the whole target.
    state.counters["Mpixel/s"] =
        benchmark::Counter(double(state.iterations()) * kWidth * kHeight / 1e6, benchmark::Counter::kIsRate);
}

void MeasureDraw(benchmark::State& state, DrawFamily family, std::uint32_t mode, int param)
{
    Pictures pictures;
    Measure(state,
            [&] { pictures.source.DrawAs(family, pictures.target, 0, 0, pictures.source.GetRect(), mode, param); });
}

void MeasureSdl(benchmark::State& state, SDL_BlendMode blend)
{
    Pictures pictures;
    const SdlSurface source(pictures.source), target(pictures.target);
    // SDL keeps the blend mode with the source surface, so it is set once here and holds for every
    // blit.
    SDL_SetSurfaceBlendMode(source, blend);
    Measure(state, [&] { SDL_BlitSurface(source, nullptr, target, nullptr); });
}

void MeasureStretch(benchmark::State& state, DrawFamily family)
{
    Pictures pictures;
    // 800 x 450 pixels grow to 1280 x 720, a factor of 1.6 both ways.
    const RectF part{100, 50, 900, 500};
    Measure(state, [&] {
        pictures.source.DrawAs(family, pictures.target, pictures.target.GetRect(), part, DrawMode::Normal, 0);
    });
}

void MeasureRotate(benchmark::State& state, DrawFamily family)
{
    Pictures pictures;
    const RectF whole = pictures.source.GetRect();
    // Large enough to cover the target at any angle.
    const RectF dest{-400, -600, kWidth + 400, kHeight + 600};
    int angle = 0;
    Measure(state, [&] {
        angle += 1500;
        pictures.source.DrawAs(family, pictures.target, dest, whole, {kWidth / 2, kHeight / 2}, {angle},
                               DrawMode::Normal, 0);
    });
}

// A frame full of small pictures.
void MeasureSprites(benchmark::State& state)
{
    Pictures pictures;
    CMemorySurface sprite(64, 64);
    Paint(sprite);
    RandomEngine random(2);
    std::vector<PointF> places(1000);
    // The margin of 64 keeps each sprite wholly inside the target, so nothing is clipped. A sprite
    // 64 wide ends at column 63 of Paint's ramp, where alpha is 92: it has clear and soft pixels
    // but no opaque ones.
    for (PointF& place : places)
        place = {float(random.Between(0, kWidth - 64)), float(random.Between(0, kHeight - 64))};
    for (auto _ : state)
        for (const PointF& place : places)
            sprite.DrawAll(pictures.target, place.x, place.y);
}

} // namespace

BENCHMARK_CAPTURE(MeasureDraw, ours, DrawFamily::Blt, DrawMode::Normal, 0)->Name("Copy/ours");
BENCHMARK_CAPTURE(MeasureSdl, peer, SDL_BLENDMODE_NONE)->Name("Copy/peer");
BENCHMARK_CAPTURE(MeasureDraw, ours, DrawFamily::Draw, DrawMode::Normal, 0)->Name("Blend/ours");
BENCHMARK_CAPTURE(MeasureSdl, peer, SDL_BLENDMODE_BLEND)->Name("Blend/peer");
BENCHMARK_CAPTURE(MeasureDraw, add, DrawFamily::Draw, DrawMode::Add, 200)->Name("Blend/add");
BENCHMARK_CAPTURE(MeasureDraw, tint, DrawFamily::Draw, DrawMode::Tint, 0xFF8040)->Name("Blend/tint");
BENCHMARK_CAPTURE(MeasureStretch, copy, DrawFamily::Blt)->Name("Stretch/copy");
BENCHMARK_CAPTURE(MeasureStretch, blend, DrawFamily::Draw)->Name("Stretch/blend");
BENCHMARK_CAPTURE(MeasureRotate, copy, DrawFamily::Blt)->Name("Rotate/copy");
BENCHMARK_CAPTURE(MeasureRotate, blend, DrawFamily::Draw)->Name("Rotate/blend");
BENCHMARK(MeasureSprites)->Name("Sprites/1000")->Unit(benchmark::kMillisecond);
