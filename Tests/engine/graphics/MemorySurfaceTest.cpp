/*
 * Draws a small picture whose pixels carry their own row and column onto a target and reads back
 * which source pixel landed where. The fixture supplies a 6 by 6 picture and a 12 by 12 target,
 * and RowNumbers and ColumnNumbers turn the result into lists that the case tables spell out.
 * Quads and slanted lines are instead compared with a plain pixel by pixel walk over thousands of
 * random shapes. Other tests cover colour mixing, dithering, blur, half-size surfaces and views,
 * and the last one throws extreme coordinates at the draw calls without comparing pixels.
 */
#include "engine/graphics/MemorySurface.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace
{

// A picture whose pixels all differ: 0xFF, then row and column, each counted from 1.
constexpr std::uint32_t At(int x, int y)
{
    // At(2, 0) is 0xFF000103. Counting from 1 keeps the first row and column apart from an
    // untouched 0.
    return 0xFF000000 | (y + 1) << 8 | (x + 1);
}

void FillNumbered(CMemorySurface& surface)
{
    for (int y = 0; y < surface.GetHeight(); ++y)
        for (int x = 0; x < surface.GetWidth(); ++x)
            surface.SetPixel(x, y, At(x, y));
}

// One row or column of a surface as the column or row numbers of the source; 0 where nothing was drawn.
std::vector<int> RowNumbers(CMemorySurface& surface, int y, int from, int to)
{
    std::vector<int> numbers;
    for (int x = from; x < to; ++x)
        numbers.push_back(surface.GetPixel(x, y) & 0xFF);
    return numbers;
}

std::vector<int> ColumnNumbers(CMemorySurface& surface, int x, int from, int to)
{
    std::vector<int> numbers;
    for (int y = from; y < to; ++y)
        numbers.push_back(surface.GetPixel(x, y) >> 8 & 0xFF);
    return numbers;
}

using Numbers = std::vector<int>;

// Each test gets a new fixture, so a clip rectangle or pixels left by one test do not reach the
// next.
class MemorySurface : public testing::Test
{
protected:
    MemorySurface() { FillNumbered(picture); }

    CMemorySurface picture{6, 6};
    CMemorySurface target{12, 12};
};

} // namespace

TEST_F(MemorySurface, IsNeverSmallerThanOnePixel)
{
    CMemorySurface surface(0, -3);
    EXPECT_EQ(surface.GetRect(), (RectF{0, 0, 1, 1}));
    EXPECT_EQ(surface.GetPixel(0, 0), 0u);
    // This place lies just right of the only pixel and the one read below just left of it: writing
    // outside is ignored and reading outside gives 0.
    surface.SetPixel(1, 0, 5);
    EXPECT_EQ(surface.GetPixel(-1, 0), 0u);
}

TEST_F(MemorySurface, PointDrawsAreCutAndMirrored)
{
    struct Case
    {
        float x, y;
        RectF source;
        std::uint32_t mode;
        Numbers row; // of target row 4, columns 0 to 11
    };
    const RectF all{0, 0, 6, 6};
    constexpr std::uint32_t mirrorX = DrawMode::MirrorX;
    // Row 4 shows source row 2. A place of 2.5 rounds to column 3. At -2 the first three columns
    // fall off and column 1 shows source number 4. A source that starts at -2 keeps its offset, so
    // its first real pixel lands at 2 + 2 = 4. Sources that are empty or run backwards draw
    // nothing.
    const Case cases[] = {
        {2, 2, all, 0, {0, 0, 1, 2, 3, 4, 5, 6, 0, 0, 0, 0}},
        {2.5f, 2, all, 0, {0, 0, 0, 1, 2, 3, 4, 5, 6, 0, 0, 0}},
        {2, 2, all, mirrorX, {0, 0, 6, 5, 4, 3, 2, 1, 0, 0, 0, 0}},
        {-2, 2, all, 0, {0, 4, 5, 6, 0, 0, 0, 0, 0, 0, 0, 0}},
        {-2, 2, all, mirrorX, {0, 3, 2, 1, 0, 0, 0, 0, 0, 0, 0, 0}},
        {8, 2, all, 0, {0, 0, 0, 0, 0, 0, 0, 0, 1, 2, 3, 0}},
        {8, 2, all, mirrorX, {0, 0, 0, 0, 0, 0, 0, 0, 6, 5, 4, 0}},
        {2, 2, {2, 0, 9, 6}, 0, {0, 0, 3, 4, 5, 6, 0, 0, 0, 0, 0, 0}},
        {2, 2, {-2, 0, 3, 6}, 0, {0, 0, 0, 0, 1, 2, 3, 0, 0, 0, 0, 0}},
        {2, 2, {4, 0, 2, 6}, 0, Numbers(12)},
        {2, 2, {3, 3, 3, 3}, 0, Numbers(12)},
        {12, 2, all, 0, Numbers(12)},
    };
    // The right end is excluded, so columns 1 to 10 can be drawn and 0 and 11 have to stay 0.
    target.SetClipRect({1, 0, 11, 12});
    for (const Case& each : cases)
    {
        SCOPED_TRACE(testing::Message() << each.x << " from " << each.source.left << " mode " << each.mode);
        target.Clear(0);
        picture.Blt(target, each.x, each.y, each.source, each.mode);
        EXPECT_EQ(RowNumbers(target, 4, 0, 12), each.row);
    }

    target.Clear(0);
    target.SetClipRect({0, 3, 12, 12});
    picture.BltAll(target, 0, 1, DrawMode::MirrorY);
    // Mirrored rows 6 to 1 would fill target rows 1 to 6; the clip takes the first two, and row 3
    // begins with 4.
    EXPECT_EQ(ColumnNumbers(target, 0, 0, 8), (Numbers{0, 0, 0, 4, 3, 2, 1, 0}));
}

TEST_F(MemorySurface, StretchedDrawsSpreadSourcePixelsEvenly)
{
    struct Case
    {
        RectF dest, source;
        std::uint32_t mode;
        Numbers row; // of target row 4, columns 0 to 11
    };
    constexpr std::uint32_t mirrorX = DrawMode::MirrorX;
    // Six source columns on four give steps of 1.5, so 0, 1.5, 3 and 4.5 are cut to the numbers 1,
    // 2, 4 and 5. A destination that starts left of the clip keeps its phase: column 1 is five
    // pixels in, at 2.5, and shows 3. Where the source reaches past the picture, its last column
    // is repeated. A destination that runs backwards or is narrower than one pixel draws nothing.
    const Case cases[] = {
        {{2, 2, 8, 8}, {0, 0, 3, 3}, 0, {0, 0, 1, 1, 2, 2, 3, 3, 0, 0, 0, 0}},
        {{2, 2, 8, 8}, {0, 0, 3, 3}, mirrorX, {0, 0, 3, 3, 2, 2, 1, 1, 0, 0, 0, 0}},
        {{2, 2, 4, 8}, {0, 0, 3, 3}, 0, {0, 0, 1, 2, 0, 0, 0, 0, 0, 0, 0, 0}},
        {{2, 2, 6, 8}, {0, 0, 6, 6}, 0, {0, 0, 1, 2, 4, 5, 0, 0, 0, 0, 0, 0}},
        {{-4, 2, 8, 8}, {0, 0, 6, 3}, 0, {0, 3, 4, 4, 5, 5, 6, 6, 0, 0, 0, 0}},
        {{-4, 2, 8, 8}, {0, 0, 6, 3}, mirrorX, {0, 4, 3, 3, 2, 2, 1, 1, 0, 0, 0, 0}},
        {{-0.5f, 2, 10.4f, 9}, {0, 0, 5, 5}, 0, {0, 1, 1, 2, 2, 3, 3, 4, 4, 0, 0, 0}},
        {{2, 2, 11, 9}, {4, 0, 7, 5}, 0, {0, 0, 5, 5, 5, 6, 6, 6, 6, 6, 6, 0}},
        {{8, 2, 2, 8}, {0, 0, 3, 3}, 0, Numbers(12)},
        {{2, 2, 2.9f, 8}, {0, 0, 3, 3}, 0, Numbers(12)},
    };
    target.SetClipRect({1, 0, 11, 12});
    for (const Case& each : cases)
    {
        SCOPED_TRACE(testing::Message() << each.dest.left << " to " << each.dest.right << " mode " << each.mode);
        target.Clear(0);
        picture.BltStretch(target, each.dest, each.source, each.mode);
        EXPECT_EQ(RowNumbers(target, 4, 0, 12), each.row);
    }

    target.Clear(0);
    // Column 0 is read next, which the clip rectangle above would keep empty.
    target.ResetClipRect();
    picture.BltStretch(target, {0, -2, 6, 6}, {0, 0, 6, 4}, DrawMode::MirrorY);
    // Four rows on eight show each row twice, mirrored as 4, 4, 3, 3 and so on from row -2, so row
    // 0 begins with 3.
    EXPECT_EQ(ColumnNumbers(target, 0, 0, 7), (Numbers{3, 3, 2, 2, 1, 1, 0}));
}

namespace
{

// One target row of a quad: its outermost columns, both included, and the source places there in
// 256ths of a pixel. The start values let the first pixel set both ends, and a row that is never
// reached keeps left greater than right and so counts as empty.
struct Span
{
    int left = 9999;
    int right = -9999;
    Point leftSource, rightSource;
};

// The outline of a quad pixel by pixel.
void WalkEdge(std::vector<Span>& spans, Point from, Point to, Point source, Point sourceEnd)
{
    const int dx = to.x - from.x, dy = to.y - from.y;
    // At least 1, so that an edge without length does not divide by zero and still marks its one
    // pixel.
    const int stepsX = std::max(std::abs(dx), 1), stepsY = std::max(std::abs(dy), 1);
    const bool isSteep = stepsX < stepsY;
    const int steps = isSteep ? stepsY : stepsX;
    // Places count in 65536ths and source places in 256ths, so the slopes work in whole numbers.
    int x = from.x * 65536, y = from.y * 65536, u = source.x * 256, v = source.y * 256;
    const int du = !isSteep && dx == 0 ? 0 : (sourceEnd.x - source.x) * 256 / steps;
    const int dv = !isSteep && dx == 0 ? 0 : (sourceEnd.y - source.y) * 256 / steps;
    // The end point is left out, because the next edge starts there.
    for (int i = 0; i < steps; ++i, u += du, v += dv)
    {
        // Rows above or below the target are skipped, but the walk goes on, so the edge comes back
        // in at the right place.
        if (y >= 0 && y >> 16 < int(spans.size()))
        {
            Span& span = spans[y >> 16];
            // Strictly less: when several pixels share the outermost column, the first one met
            // decides the source place. The right end works the same way, so the order of the
            // edges matters.
            if (x >> 16 < span.left)
            {
                span.left = x >> 16;
                span.leftSource = {u, v};
            }
            if (x >> 16 > span.right)
            {
                span.right = x >> 16;
                span.rightSource = {u, v};
            }
        }
        // The longer axis moves a whole pixel and the other one a fraction that is cut off. For dx
        // = 3 and dy = 2 y grows by 131072 / 3 = 43690, which gives rows 0, 0 and 1.
        x += isSteep ? dx * 65536 / steps : (dx < 0 ? -65536 : 65536);
        y += isSteep ? (dy < 0 ? -65536 : 65536) : dy * 65536 / steps;
    }
}

} // namespace

TEST_F(MemorySurface, QuadsFollowTheirOutline)
{
    // A fixed seed, so that a failing round comes again on the next run.
    std::mt19937 random(3);
    // Reaches past the target on all sides; corners drawn this way also make quads that are flat
    // or cross themselves.
    const auto corner = [&] { return std::uniform_int_distribution(-15, 30)(random); };
    target.SetClipRect({1, 2, 11, 10});
    for (int round = 0; round < 3000; ++round)
    {
        const Point points[] = {{corner(), corner()}, {corner(), corner()}, {corner(), corner()}, {corner(), corner()}};
        // Corners stand for the outermost pixels, so they end at 5, although the source rectangle
        // passed to BltQuad ends at 6.
        const Point sources[] = {{0, 0}, {5, 0}, {5, 5}, {0, 5}};
        std::vector<Span> spans(12);
        Quad quad;
        for (int i = 0; i < 4; ++i)
        {
            quad[i] = {float(points[i].x), float(points[i].y)};
            // The modulo closes the outline from the last corner back to the first.
            WalkEdge(spans, points[i], points[(i + 1) % 4], sources[i], sources[(i + 1) % 4]);
        }
        target.Clear(0);
        picture.BltQuad(target, quad, {0, 0, 6, 6});
        for (int y = 0; y < 12; ++y)
            for (int x = 0; x < 12; ++x)
            {
                const Span& span = spans[y];
                std::uint32_t expected = 0;
                // The limits are those of the clip rectangle with its right and bottom ends
                // excluded: columns 1 to 10, rows 2 to 9.
                if (x >= std::max(span.left, 1) && x <= std::min(span.right, 10) && y >= 2 && y < 10)
                {
                    const int length = span.right + 1 - span.left;
                    // Dividing before multiplying is intended here: the step is cut to a whole
                    // 256th and then repeated. Over a length of 12, 1280 gives 106 per pixel and
                    // 1166 at the last one, where multiplying first would give 1173.
                    const int u =
                        span.leftSource.x + (span.rightSource.x - span.leftSource.x) / length * (x - span.left);
                    const int v =
                        span.leftSource.y + (span.rightSource.y - span.leftSource.y) / length * (x - span.left);
                    // Adding 128 rounds to the nearest source pixel: (1166 + 128) >> 8 = 5.
                    expected = At((u + 128) >> 8, (v + 128) >> 8);
                }
                ASSERT_EQ(target.GetPixel(x, y), expected) << "round " << round << " at " << x << ", " << y;
            }
    }
}

TEST_F(MemorySurface, RotatesAboutACenter)
{
    // A quarter turn clockwise: what was the left column is the top row.
    picture.BltRotate(target, {2, 2, 8, 8}, {0, 0, 6, 6}, {5, 5}, {16384});
    // 16384 is a quarter of the 65536 units in a full turn. Target column 3 is the second of the
    // turned picture and shows the second source row from the bottom, number 5.
    EXPECT_EQ(ColumnNumbers(target, 3, 2, 8), Numbers(6, 5));
    EXPECT_EQ(RowNumbers(target, 4, 2, 8), Numbers(6, 3));

    // Seen from the side the near edge is longer; a corner behind the viewer leaves nothing to see.
    const std::optional<ProjectedQuad> turned = ProjectQuad({-10, -10, 10, 10}, {0, 0}, {0, 8192, 0});
    ASSERT_TRUE(turned);
    // 8192 is 45 degrees, with sine and cosine both sqrt(0.5). The near corner is divided by 1 -
    // 0.2357 = 0.7643 and lands at about -9.25; the far one has a depth of 1.2357.
    EXPECT_FLOAT_EQ(turned->corners[0].x, -10 * std::sqrt(0.5f) / (1 - std::sqrt(0.5f) / 3));
    EXPECT_GT(turned->corners[3].y, turned->corners[2].y);
    EXPECT_FLOAT_EQ(turned->depth[1], 1 + std::sqrt(0.5f) / 3);
    EXPECT_FALSE(ProjectQuad({30, -10, 50, 10}, {0, 0}, {0, -16384, 0}));
    // A rectangle without any size gives no quad either.
    EXPECT_FALSE(ProjectQuad({5, 5, 5, 5}, {5, 5}, {0, 100, 0}));
}

TEST_F(MemorySurface, FillsRoundTheirPlaceAndCutTheirSize)
{
    CMemorySurface surface(30, 30);
    surface.FillRect({10.4f, 10.6f, 20.4f, 20.6f}, 0x123456);
    // The place rounds to (10, 11) and the size is 10 by 10, so columns 10 to 19 and rows 11 to 20
    // are filled. The colour has no alpha, but the fill comes out opaque.
    EXPECT_EQ(surface.GetPixel(10, 11), 0xFF123456u);
    EXPECT_EQ(surface.GetPixel(19, 20), 0xFF123456u);
    // One point just outside each side: left, top, right and bottom.
    for (const Point outside : {Point{9, 11}, {10, 10}, {20, 20}, {19, 21}})
        EXPECT_EQ(surface.GetPixel(outside.x, outside.y), 0u);
}

// Lines differ in the alpha that they leave, and in where two colours run into each other.
TEST_F(MemorySurface, FillsAndLinesMixAsTheirModeSays)
{
    struct Case
    {
        std::uint32_t mode;
        int param;
        std::uint32_t fill, across, down, slanted, acrossGradient, downGradient;
    };
    // The two line colours differ only in alpha, so a gradient between them keeps one colour and
    // its expected value does not depend on the place.
    constexpr std::uint32_t below = 0x40808080, color = 0x20FF4001, end = 0x00FF4001;
    // Red mixes 0x80 with 0xFF. Half gives 0xBF, Alpha at 64 gives 128 + 31 = 0x9F, and AlphaAdd
    // at 64 adds another 63 for 0xDE. Negative inverts the target and ignores the colour. Dark
    // draws nothing here, and Dither works for fills but not for lines.
    const Case cases[] = {
        {DrawMode::Normal, 0, 0xFFFF4001, 0xFFFF4001, 0xFFFF4001, 0x20FF4001, 0x00FF4001, 0x00FF4001},
        {DrawMode::Half, 0, 0xFFBF6040, 0xFFBF6040, 0xFFBF6040, 0x00BF6040, 0x00BF6040, 0x00BF6040},
        {DrawMode::Alpha, 128, 0xFFBF6040, 0xFFBF6040, 0xFFBF6040, 0x00BF6040, 0x00BF6040, 0x00BF6040},
        {DrawMode::Alpha, 64, 0xFF9F7060, 0xFF9F7060, 0xFF9F7060, 0x009F7060, 0x009F7060, 0x009F7060},
        {DrawMode::Alpha, 256, 0xFFFF4001, 0xFFFF4001, 0xFFFF4001, 0x00FF4001, 0xFFFF4001, 0xFFFF4001},
        {DrawMode::Alpha, 0, below, below, below, 0x00808080, below, below},
        {DrawMode::Add, 128, 0xFFFFA080, 0xFFFFA080, 0xFFFFA080, 0x00FFA080, 0x00FFA080, 0x00FFA080},
        {DrawMode::Add, 0, below, below, below, 0x00808080, below, below},
        {DrawMode::Dec, 256, 0xFF00407F, 0xFF00407F, 0x0000407F, 0x0000407F, 0x0000407F, 0x0000407F},
        {DrawMode::Negative, 0, 0xFF7F7F7F, 0xFF7F7F7F, 0xBF7F7F7F, 0xBF7F7F7F, below, below},
        {DrawMode::AlphaAdd, 64, 0xFFDE8060, 0xFFDE8060, 0xFFDE8060, 0x00DE8060, 0x00DE8060, 0x00DE8060},
        {DrawMode::Dark, 64, below, below, below, below, below, below},
        {DrawMode::Dither, 255, 0xFFFF4001, below, below, below, below, below},
    };
    for (const Case& each : cases)
    {
        SCOPED_TRACE(testing::Message() << "mode " << each.mode << " param " << each.param);
        // Clears, draws, makes sure that a far corner is untouched and returns (4, 4), a pixel
        // that all six draws cross.
        const auto drawn = [&](auto draw) {
            target.Clear(below);
            draw();
            EXPECT_EQ(target.GetPixel(0, 0), below);
            return target.GetPixel(4, 4);
        };
        const LineColor two(color, end);
        EXPECT_EQ(drawn([&] { target.FillRect({3, 3, 6, 6}, color, each.mode, each.param); }), each.fill);
        EXPECT_EQ(drawn([&] { target.DrawHLine(4, 8, 4, color, each.mode, each.param); }), each.across);
        EXPECT_EQ(drawn([&] { target.DrawVLine(4, 4, 8, color, each.mode, each.param); }), each.down);
        EXPECT_EQ(drawn([&] { target.DrawLine(2, 3, 6, 5, color, each.mode, each.param); }), each.slanted);
        EXPECT_EQ(drawn([&] { target.DrawHLine(4, 8, 4, two, each.mode, each.param); }), each.acrossGradient);
        EXPECT_EQ(drawn([&] { target.DrawVLine(4, 4, 8, two, each.mode, each.param); }), each.downGradient);
    }

    target.Clear(0);
    target.DrawHLine(2, 5, 0, {0x000000, 0xFFFFFF});
    // Both ends are drawn, so there are four pixels and the colour moves by 255 / 4 = 63.75 for
    // each: 0, 63, 127, 191. The end colour itself is never reached.
    EXPECT_EQ(RowNumbers(target, 0, 1, 7), (Numbers{0, 0, 63, 127, 191, 0}));
    target.DrawVLine(0, 2, 5, {0xFFFFFF, 0x000000});
    EXPECT_EQ(ColumnNumbers(target, 0, 1, 7), (Numbers{0, 255, 191, 127, 63, 0}));
}

TEST_F(MemorySurface, NoLineIsDrawnOnAFractionalClipEnd)
{
    // Hides the larger target of the fixture.
    CMemorySurface target(4, 4);
    target.Clear(0);
    target.SetClipRect({0, 0, 2.25f, 2.25f});
    // 2.25 would be cut to pixel row 2, part of which the clip still covers. The place is compared
    // as a fraction, though, and the end is excluded, so nothing may appear.
    target.DrawHLine(0, 1, 2.25f, 0xFFFFFFFF);
    target.DrawVLine(2.25f, 0, 1, 0xFFFFFFFF);
    EXPECT_EQ(target.GetPixel(0, 2), 0u);
    EXPECT_EQ(target.GetPixel(2, 0), 0u);
    // The same pixel row, reached from a place below the clip end, is drawn.
    target.DrawHLine(0, 1, 2, 0xFFFFFFFF);
    EXPECT_NE(target.GetPixel(0, 2), 0u);
}

TEST_F(MemorySurface, SlantedLinesStepAlongTheirLongerAxis)
{
    // Walks the line from its start, also outside the clip rectangle.
    const auto walk = [](Point from, Point to, const Rect& clip) {
        std::vector<Point> pixels;
        const int dx = std::abs(to.x - from.x), dy = std::abs(to.y - from.y);
        const int longer = std::max(dx, dy), shorter = std::min(dx, dy);
        Point at = from;
        // Both ends are included, which makes longer + 1 pixels.
        for (int step = 0, error = 0; step <= longer; ++step)
        {
            // Pixels outside are dropped only after they were stepped through: cutting a line must
            // not change which pixels the rest of it takes.
            if (clip.Contains(at.x, at.y))
                pixels.push_back(at);
            error += shorter;
            // Moves aside once half the longer side, rounded up, is reached. From (2, 3) to (6, 5)
            // the limit is 2, and the line runs through (3, 4), (4, 4) and (5, 5).
            const bool isAside = error >= (longer + 1) / 2;
            // When both sides are equally long, y counts as the longer one, and the error makes x
            // move on each step too.
            if (dx > dy || isAside)
                at.x += to.x < from.x ? -1 : 1;
            if (dx <= dy || isAside)
                at.y += to.y < from.y ? -1 : 1;
            if (isAside)
                error -= longer;
        }
        return pixels;
    };
    std::mt19937 random(9);
    const auto place = [&] { return std::uniform_int_distribution(-20, 30)(random); };
    const Rect clip{1, 2, 11, 10};
    target.SetClipRect({1, 2, 11, 10});
    for (int round = 0; round < 2000; ++round)
    {
        const Point from{place(), place()}, to{place(), place()};
        // One entry for each of the 12 by 12 pixels; drawn is filled by CopyFromPixels below.
        std::vector<std::uint32_t> expected(144), drawn;
        for (const Point& each : walk(from, to, clip))
            expected[each.y * 12 + each.x] = 7;
        target.Clear(0);
        target.DrawLine(from.x, from.y, to.x, to.y, 7);
        target.CopyFromPixels(drawn);
        ASSERT_EQ(drawn, expected) << from.x << ", " << from.y << " to " << to.x << ", " << to.y;
    }
}

TEST_F(MemorySurface, DithersByLevelAndPlace)
{
    // Counts in a 4 by 4 field. Pixels of the picture are never 0, so any value other than 0 was
    // drawn.
    const auto count = [&] {
        int pixels = 0;
        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < 4; ++x)
                pixels += target.GetPixel(x, y) != 0;
        return pixels;
    };
    for (int level = 0; level < 16; ++level)
    {
        target.Clear(0);
        // The param is the highest of its level: level 3 is 63 and sets three of the sixteen
        // pixels. Level 0 sets none, and level 15 sets all sixteen instead of fifteen.
        picture.BltAll(target, 0, 0, DrawMode::Dither, level * 16 + 15);
        EXPECT_EQ(count(), level == 15 ? 16 : level);
    }
    // The pattern stays where it is when the picture moves.
    for (const float x : {0.0f, 1.0f, 2.0f})
    {
        target.Clear(0);
        picture.BltAll(target, x, 0, DrawMode::Dither | DrawMode::MirrorX, 16);
        // Param 16 is level 1, one pixel in sixteen. It has to stay at target pixel (2, 3)
        // although the picture is moved and mirrored.
        EXPECT_NE(target.GetPixel(2, 3), 0u);
        EXPECT_EQ(target.GetPixel(3, 3), 0u);
    }
}

TEST_F(MemorySurface, BlursWithTheFourNeighbours)
{
    CMemorySurface dot(3, 3);
    dot.Clear(0xFF000000);
    dot.SetPixel(1, 1, 0xFFFFFFFF);
    dot.BltAll(target, 0, 0, DrawMode::Blur | DrawMode::MirrorX);
    // The dot keeps about half of its 255 and a direct neighbour receives about a quarter. The
    // corner touches it only diagonally and gets nothing. On this empty target the results have an
    // alpha of 0.
    EXPECT_EQ(target.GetPixel(1, 1), 0x7F7F7Fu);
    EXPECT_EQ(target.GetPixel(1, 0), 0x3F3F3Fu);
    EXPECT_EQ(target.GetPixel(0, 1), 0x3F3F3Fu);
    EXPECT_EQ(target.GetPixel(0, 0), 0u);
}

TEST_F(MemorySurface, CanBeDrawnOntoItself)
{
    picture.BltAll(picture, 1, 1);
    // Source and target overlap by all but one row and column. Copying left to right in place
    // would read pixels already overwritten and spread the 1 over the whole row.
    EXPECT_EQ(RowNumbers(picture, 3, 0, 6), (Numbers{1, 1, 2, 3, 4, 5}));
    EXPECT_EQ(ColumnNumbers(picture, 3, 0, 6), (Numbers{1, 1, 2, 3, 4, 5}));
}

TEST_F(MemorySurface, HalfSizeOnesTakeFullSizeCoordinates)
{
    CMemoryHalfSurface half, screen;
    half.Create(13, 13, 0);
    screen.Create(24, 24, 0);
    // An odd size is cut to an even one: 13 becomes 12, stored as 6 physical pixels.
    EXPECT_EQ(half.GetWidth(), 12);
    EXPECT_EQ(half.GetPhysicalWidth(), 6);
    // SetPixel and GetPixel count physical pixels, while the draw calls take full-size
    // coordinates.
    for (int y = 0; y < 6; ++y)
        for (int x = 0; x < 6; ++x)
            half.SetPixel(x, y, At(x, y));

    half.BltAll(screen, 4, 4);
    // The place 4 is halved, so the picture starts in physical column 2.
    EXPECT_EQ(RowNumbers(screen, 4, 1, 9), (Numbers{0, 1, 2, 3, 4, 5, 6, 0}));
    screen.Clear(0);
    half.BltRotate(screen, {4, 4, 16, 16}, {0, 0, 12, 12}, {10, 10}, {32768});
    // 32768 is half a turn, so the numbers run backwards. The turned picture covers seven columns,
    // 2 to 8, for six source columns, so two numbers appear twice.
    EXPECT_EQ(RowNumbers(screen, 5, 1, 10), (Numbers{0, 6, 5, 5, 4, 3, 2, 2, 0}));
    screen.FillAll(0x05);
    EXPECT_EQ(RowNumbers(screen, 11, 0, 12), Numbers(12, 5));
    screen.DrawVLine(10, 0, 9, 0x06);
    // x = 10 becomes column 5, and the end at 9 becomes row 4, so row 5 keeps the fill.
    EXPECT_EQ(screen.GetPixel(5, 4), 0xFF000006u);
    EXPECT_EQ(screen.GetPixel(5, 5), 0xFF000005u);
}

TEST_F(MemorySurface, ViewsDrawOnTheSurfaceTheyShow)
{
    // Set before the view is made: drawing through the view is cut by it after column 2.
    target.SetClipRect({0, 0, 3, 12});
    {
        CMemorySurfaceSupport view(target);
        picture.BltAll(view, 0, 0);
    }
    EXPECT_EQ(RowNumbers(target, 0, 0, 5), (Numbers{1, 2, 3, 0, 0}));
}

// Whatever numbers arrive from data: nothing is touched outside the pixels (the sanitizer watches), nothing
// takes long.
TEST_F(MemorySurface, SurvivesAnyCoordinates)
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    // Includes fractions around pixel borders, values beyond the range of int such as 3e9, both
    // infinities and NaN. Converting these last kinds to int unchecked is undefined in C++.
    static constexpr float odd[] = {
        0,    -0.5f, 0.5f, 5.5f,  11.5f, 12,        -1,       3,
        1e4f, -1e4f, 3e9f, -3e9f, 1e30f, -infinity, infinity, std::numeric_limits<float>::quiet_NaN()};
    std::mt19937 random(1);
    const auto any = [&] { return odd[random() % std::size(odd)]; };
    const auto rect = [&] { return RectF{any(), any(), any(), any()}; };
    static constexpr std::uint32_t modes[] = {DrawMode::Normal, DrawMode::Alpha, DrawMode::Dither, DrawMode::Blur,
                                              DrawMode::Color};
    for (int round = 0; round < 60000; ++round)
    {
        // Adds one of the four combinations of bits 28 and 29 to the mode.
        const std::uint32_t mode = modes[random() % std::size(modes)] | (random() % 4) << 28;
        const int param = 100;
        // A clip rectangle stays for eight rounds. Half of them are the whole target, so that odd
        // ones do not keep hiding the drawing code for long.
        if (round % 8 == 0)
            target.SetClipRect(random() % 2 ? RectF{0, 0, 12, 12} : rect());
        // The order in which arguments are evaluated is up to the compiler, so the same seed can
        // give other coordinates elsewhere.
        picture.Blt(target, any(), any(), rect(), mode, param);
        picture.DrawStretch(target, rect(), rect(), mode, param);
        picture.BltQuad(target, {PointF{any(), any()}, {any(), any()}, {any(), any()}, {any(), any()}}, rect(), mode,
                        param);
        // Angles come from the whole range of int, negative ones included, far beyond one turn.
        picture.DrawRotate(target, rect(), rect(), {any(), any()}, {int(random()), int(random()), int(random())}, mode,
                           param);
        target.FillRect(rect(), 5, mode, param);
        target.DrawHLine(any(), any(), any(), {1, 2}, mode, param);
        target.DrawVLine(any(), any(), any(), 5, mode, param);
        target.DrawLine(any(), any(), any(), any(), 5, mode, param);
    }
}
