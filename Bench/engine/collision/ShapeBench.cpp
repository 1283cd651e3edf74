/*
 * Measures hit tests between collision shapes of eight kinds. MakeShapes lays out a reproducible
 * mix, and the benchmark tests its first hundred shapes against its second hundred.
 */
#include "engine/collision/Shapes.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

using namespace collision;

namespace
{

// Shapes of all kinds, close enough that about every other pair touches.
std::vector<std::unique_ptr<CShape>> MakeShapes(int count)
{
    // A fixed seed, and the standard prescribes the numbers of mt19937, so the same shapes come up
    // in each run and results stay comparable.
    std::mt19937 random(3);
    const auto place = [&] { return static_cast<int>(random() % 200); };
    const auto size = [&] { return static_cast<int>(20 + random() % 80); };
    std::vector<std::unique_ptr<CShape>> shapes;
    for (int i = 0; i < count; ++i)
    {
        // Drawn one by one into constants, because the order in which function arguments are
        // evaluated isn't fixed, and another order would give other shapes.
        const int x = place();
        const int y = place();
        const int width = size();
        const int height = size();
        const int angle = static_cast<int>(random() & 0xFFFF);
        // The kinds take turns, so 200 shapes hold 25 of each. Both halves contain all eight
        // kinds, and with them each pairing occurs in both orders.
        switch (i % 8)
        {
        case 0:
            shapes.push_back(std::make_unique<C2DDot>(x, y));
            break;
        case 1:
            shapes.push_back(std::make_unique<C2DLineSegment>(x, y, x + width, y + height));
            break;
        case 2:
            shapes.push_back(std::make_unique<CCircle>(x, y, width / 2));
            break;
        case 3:
            shapes.push_back(std::make_unique<CRotatableRect>(x, y, width, height, angle));
            break;
        case 4:
            shapes.push_back(std::make_unique<CRect>(x, y, x + width, y + height));
            break;
        case 5:
            shapes.push_back(std::make_unique<CSphere>(x, y, 0, width / 2));
            break;
        case 6:
            shapes.push_back(
                std::make_unique<CRotatableBox>(std::array{x, y, 0}, std::array{width, height, 50}, angle, 99, 0));
            break;
        case 7:
            shapes.push_back(std::make_unique<CBox>(x, y, x + width, y + height, 0, 50));
            break;
        }
    }
    return shapes;
}

// 100 x 100 pairs of all kinds.
void MeasurePairs(benchmark::State& state)
{
    const std::vector<std::unique_ptr<CShape>> shapes = MakeShapes(200);
    for (auto _ : state)
    {
        int hits = 0;
        for (int a = 0; a < 100; ++a)
        {
            // The second half starts where the first ends: no shape meets itself, and no pair is
            // tested twice.
            for (int b = 100; b < 200; ++b)
                hits += shapes[a]->IsHit(*shapes[b]);
        }
        // Keeps the compiler from dropping the tests, whose results nobody else reads.
        benchmark::DoNotOptimize(hits);
    }
    state.SetItemsProcessed(state.iterations() * 10000);
}
BENCHMARK(MeasurePairs)->Name("ShapePairs/10000")->Unit(benchmark::kMicrosecond);

} // namespace
