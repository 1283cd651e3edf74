/*
 * Compares drawing a picture directly from its surface with drawing the same picture as a sprite
 * with one chip. Both go to the same place at the original size, so the difference is what the
 * sprite layer adds.
 */
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/sprite/Anime.h"

#include <benchmark/benchmark.h>

namespace
{

// A figure of 64 x 96 pixels, half of them soft.
std::shared_ptr<CMemorySurface> MakePicture()
{
    auto picture = std::make_shared<CMemorySurface>(64, 96);
    for (int y = 0; y < 96; ++y)
    {
        // The top byte grows with the column, from 0 at x = 0 over 128 at x = 32 to 252 at x = 63.
        for (int x = 0; x < 64; ++x)
            picture->SetPixel(x, y, static_cast<std::uint32_t>(x * 4) << 24 | 0x4080C0);
    }
    return picture;
}

void MeasureSurface(benchmark::State& state)
{
    CMemorySurface target(1280, 720);
    const auto picture = MakePicture();
    for (auto _ : state)
        picture->DrawStretch(target, {100, 100, 164, 196}, {0, 0, 64, 96});
}
BENCHMARK(MeasureSurface)->Name("SpriteDraw/surface");

void MeasureSprite(benchmark::State& state)
{
    CMemorySurface target(1280, 720);
    CAnime anime;
    anime.AddChip(anime.AddPattern(), MakePicture(), {0, 0, 64, 96}, {0, 0, 64, 96}, 0, 256);
    for (auto _ : state)
        anime.Draw(target, 0, 100, 100);
}
BENCHMARK(MeasureSprite)->Name("SpriteDraw/sprite");

} // namespace
