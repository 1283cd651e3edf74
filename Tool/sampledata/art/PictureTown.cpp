/*
 * Paints the inn room and the market street, each by day and by night, and returns finished
 * Pictures. Both are built back to front, so the order of calls decides what covers what. The inn
 * is one picture whose window shows a view made by the quay functions; at night a lamp-coloured
 * multiply is laid over it. The market joins two pictures, houses under a given light and a street
 * in daylight colours, and its night darkens the street before joining them and hanging lanterns.
 * Dice are passed on by reference, so the order of draws matters too.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// In the town: the inn on the quay and the market street.

namespace sampledata
{
namespace
{

using namespace paint;

Color Wood(float x, float y, const Color& dark, const Color& bright)
{
    // The grain is stretched along x, 90 against 5 in y, and the inner noise bends its lines.
    // Callers that want it to run the other way swap the arguments, as Boards and the inn's floor
    // do.
    const float grain = Cloudy(x / 90, y / 5 + 2 * Noise(x / 120, y / 40, 3), 4, 51);
    return Mix(dark, bright, grain);
}

// Upright boards.
Brush Boards(float width, const Color& dark, const Color& bright)
{
    // Captures by value, because the brush is returned and must not depend on the colour
    // references passed in.
    return [=](float x, float y) {
        const float board = x / width;
        // Distance in pixels to the nearest edge between boards: with width 44, x 90 gives 2, just
        // past the 1.8 that ends the blend from dark joint to wood.
        const float joint = std::abs(board - std::round(board)) * width;
        const float tone = Noise(std::floor(board + 0.5f) * 3.3f, 1, 4) * 0.3f;
        return Mix(Mix(dark, Hex(0x2A1A20), 0.5f), Mix(Wood(y, x, dark, bright), bright, tone),
                   Ease(0.3f, 1.8f, joint));
    };
}

// Frame, view, bars, sill and curtains are painted in that order, each over the last. Each call
// paints a full quay picture just to provide the view, so it is costly to repeat.
void PaintWindow(Picture& picture, const RectF& area, bool isNight)
{
    // The quay outside, a little smaller than it would be from there.
    const Picture outside = isNight ? PaintQuayNight() : PaintQuayDay();
    picture.Fill(Path::Rectangle({area.left - 16, area.top - 16, area.right + 16, area.bottom + 16}, 4),
                 Brush([](float x, float y) { return Wood(x, y, Hex(0x7E5238), Hex(0xC08E62)); }));
    // u and v run from 0 to 1 across the glass and pick x 330 to 1190 and y 90 to 590 outside, so
    // the middle of the glass shows 760, 340. The brush holds references to outside and area and
    // must not be kept beyond this call.
    picture.Fill(Path::Rectangle(area), Brush([&](float x, float y) {
                     const float u = (x - area.left) / area.Width();
                     const float v = (y - area.top) / area.Height();
                     const Color view = outside.At(static_cast<int>(330 + u * 860), static_cast<int>(90 + v * 500));
                     // By day the view is bleached, by 0.30 at the top and 0.18 at the bottom; at
                     // night it is shown as it is.
                     return isNight ? view : Mix(view, Hex(0xFFFBEA), 0.18f + 0.12f * (1 - v));
                 }));
    const Color frame = Hex(0xA87850);
    for (const float part : {0.25f, 0.5f, 0.75f})
    {
        const float x = area.left + area.Width() * part;
        picture.Fill(Path::Rectangle({x - 4, area.top, x + 4, area.bottom}),
                     Linear({x - 4, 0}, {x + 4, 0}, {Hex(0xD8A878), frame, Hex(0x6E4830)}));
    }
    const float y = area.top + area.Height() * 0.36f;
    picture.Fill(Path::Rectangle({area.left, y - 4, area.right, y + 4}),
                 Vertical(y - 4, y + 4, {Hex(0xD8A878), frame, Hex(0x6E4830)}));
    picture.Fill(Path::Rectangle({area.left - 34, area.bottom + 12, area.right + 34, area.bottom + 30}, 4),
                 Vertical(area.bottom + 12, area.bottom + 30, {Hex(0xE8BE90), Hex(0x8A5C40)}));
    // Curtains, drawn aside.
    for (const float side : {-1.0f, 1.0f})
    {
        // side is -1 on the left and 1 on the right, so adding a multiple of it moves away from
        // the window and subtracting one moves over the glass. One outline thus serves both
        // curtains as mirror images.
        const float edge = side < 0 ? area.left : area.right;
        const Path cloth = Path()
                               .MoveTo(edge + side * 46, area.top - 26)
                               .LineTo(edge - side * 74, area.top - 26)
                               .CurveTo(edge - side * 66, area.top + 120, edge - side * 30, area.top + 200,
                                        edge + side * 2, area.top + 236)
                               .CurveTo(edge - side * 12, area.top + 280, edge - side * 16, area.bottom - 10,
                                        edge - side * 12, area.bottom + 26)
                               .LineTo(edge + side * 46, area.bottom + 26);
        picture.Fill(cloth, Brush([=](float x, float py) {
                         // The sine is brought into the range 0 to 1, which gives a mix between
                         // 0.2 and 0.85. Folds repeat about every 19 pixels, and the inner sine
                         // keeps them from hanging dead straight.
                         const float fold = std::sin((x - edge) * 0.33f + std::sin(py / 60) * 0.8f) * 0.5f + 0.5f;
                         return Mix(Hex(0xB86A58), Hex(0xF4B896), 0.2f + 0.65f * fold);
                     }));
        // The tie sits where the outline above is narrowest, 236 below the window's top, so the
        // two heights belong together.
        picture.Fill(Path::Stroke(Curve({{edge - side * 14, area.top + 232},
                                         {edge + side * 16, area.top + 244},
                                         {edge + side * 46, area.top + 236}}),
                                  {9, 11, 9}),
                     Hex(0xF6E0B0));
    }
    picture.Fill(Path::Stroke({{area.left - 62, area.top - 30}, {area.right + 62, area.top - 30}}, {8}),
                 Vertical(area.top - 34, area.top - 26, {Hex(0xD8A060), Hex(0x7A4C30)}));
}

void PaintShelf(Picture& picture, Dice& dice)
{
    for (const float y : {250.0f, 350.0f})
    {
        picture.Fill(Path::Rectangle({905, y + 3, 1215, y + 20}), Hex(0x4A2A24, 0.35f), 9);
        // Each item moves x on by its width and a gap, 19 to 42 in all, so the loop ends. Width,
        // height, colour and gap are drawn in this order.
        for (float x = 918; x < 1195;)
        {
            // Bottles, jugs and cups in no order.
            const float width = dice.Between(14, 26);
            const float height = dice.Between(26, 62);
            static const Color glass[] = {Hex(0x5E8E7A), Hex(0xC07848), Hex(0x6C7EA8),
                                          Hex(0xE4CFA4), Hex(0xA85A54), Hex(0xD8B060)};
            const Color color = glass[dice.Below(6)];
            const Brush round = Linear({x, 0}, {x + width, 0},
                                       {Mix(color, Hex(0xFFFFFF), 0.45f), color, Mix(color, Hex(0x30202C), 0.55f)});
            picture.Fill(Path::Rectangle({x, y - height, x + width, y}, 5), round);
            // Tall items get a neck, which starts 4 inside the body so that no seam shows. The
            // tallest reaches 62 + 14 = 76 and fits into the 100 between the shelves.
            if (height > 44)
                picture.Fill(
                    Path::Rectangle({x + width * 0.32f, y - height - 14, x + width * 0.68f, y - height + 4}, 2), round);
            x += width + dice.Between(5, 16);
        }
        picture.Fill(Path::Rectangle({900, y, 1220, y + 11}, 2), Vertical(y, y + 11, {Hex(0xD09C6C), Hex(0x8A5A3C)}));
    }
}

void PaintHangingLamp(Picture& picture, PointF place)
{
    // place is the middle of the shade's lower rim. The cord starts above the picture and ends 4
    // below the top of the shade, which is then painted over it.
    picture.Fill(Path::Stroke({{place.x, -5}, {place.x, place.y - 26}}, {2.4f}), Hex(0x3A2A28));
    picture.Fill(Path()
                     .MoveTo(place.x - 34, place.y)
                     .CurveTo(place.x - 30, place.y - 22, place.x - 12, place.y - 28, place.x, place.y - 30)
                     .CurveTo(place.x + 12, place.y - 28, place.x + 30, place.y - 22, place.x + 34, place.y),
                 Linear({place.x - 34, 0}, {place.x + 34, 0}, {Hex(0xD89A58), Hex(0x8E5434)}));
    picture.Fill(Path::Ellipse({place.x, place.y + 4}, 13, 12), Hex(0xFFF4CC));
    picture.Glow({place.x, place.y + 6}, 130, Hex(0xFFC880, 0.35f));
}

void PaintMug(Picture& picture, PointF foot, float size, const Color& color)
{
    // foot is the middle of the base, and size gives both the height and the width of the body;
    // handle, rim and drink are shares of it. The steam rises to 2.3 times size above the foot.
    const Brush round = Linear({foot.x - size / 2, 0}, {foot.x + size / 2, 0},
                               {Mix(color, Hex(0xFFFFFF), 0.5f), color, Mix(color, Hex(0x3A2030), 0.45f)});
    picture.Fill(Path::Ellipse({foot.x + size * 0.2f, foot.y}, size * 0.75f, size * 0.13f), Hex(0x3A1E18, 0.4f), 5);
    // The handle goes before the body, which covers its ends: they lie at 0.4 and 0.42 of size,
    // inside the half width of 0.5.
    picture.Fill(Path::Stroke(Curve({{foot.x + size * 0.4f, foot.y - size * 0.75f},
                                     {foot.x + size * 0.78f, foot.y - size * 0.6f},
                                     {foot.x + size * 0.42f, foot.y - size * 0.25f}}),
                              {size * 0.12f}),
                 round);
    picture.Fill(
        Path::Rectangle({foot.x - size / 2, foot.y - size, foot.x + size / 2, foot.y + size * 0.04f}, size * 0.16f),
        round);
    picture.Fill(Path::Ellipse({foot.x, foot.y - size * 0.95f}, size * 0.5f, size * 0.13f),
                 Mix(color, Hex(0xFFFFFF), 0.35f));
    picture.Fill(Path::Ellipse({foot.x, foot.y - size * 0.94f}, size * 0.41f, size * 0.095f), Hex(0x7A4A2C));
    picture.Fill(Path::Stroke(Curve({{foot.x - 3, foot.y - size * 1.15f},
                                     {foot.x + 5, foot.y - size * 1.5f},
                                     {foot.x - 4, foot.y - size * 1.9f},
                                     {foot.x + 4, foot.y - size * 2.3f}}),
                              {1, 5, 8, 2}),
                 Hex(0xFFFFFF, 0.20f), 8);
}

// Striped cloth over a stall, with what is sold below it.
void PaintStall(Picture& picture, const RectF& area, const Color& stripe, Dice& dice)
{
    // In an area 140 high the roof takes the top 42 and the counter begins 92.4 down. Posts, dark
    // inside, front, goods and cloth follow in that order, so the awning hangs over the rest.
    const float roof = area.Height() * 0.30f;
    const float counter = area.top + area.Height() * 0.66f;
    for (const float x : {area.left + 8, area.right - 8})
        picture.Fill(Path::Rectangle({x - 4, area.top + roof * 0.5f, x + 4, area.bottom}),
                     Linear({x - 4, 0}, {x + 4, 0}, {Hex(0xC89A70), Hex(0x76503C)}));
    picture.Fill(Path::Rectangle({area.left + 8, area.top + roof, area.right - 8, counter}), Hex(0x4A3A50, 0.75f));
    picture.Fill(Path::Rectangle({area.left, counter, area.right, area.bottom}, 3),
                 Boards(area.Width() / 9, Hex(0x93664A), Hex(0xD8A878)));
    for (int basket = 0; basket < 4; ++basket)
    {
        static const Color fruit[] = {Hex(0xE86A4C), Hex(0xF4C04C), Hex(0x8EBE5A),
                                      Hex(0xF0E4C8), Hex(0xB87AC0), Hex(0x7CB8D8)};
        const Color color = fruit[dice.Below(6)];
        const float width = area.Width() * 0.2f;
        // Baskets are a fifth of the stall wide and 0.235 apart. The last ends at 0.955 of the
        // width, so they stay within the stall.
        const float x = area.left + area.Width() * (0.05f + 0.235f * static_cast<float>(basket));
        for (int i = 0; i < 12; ++i)
        {
            // Centres keep 0.12 of the basket's width, one fruit radius, from both sides. Braces
            // are evaluated from left to right, which fixes the order of the two draws.
            const PointF place{x + width * dice.Between(0.12f, 0.88f), counter - width * dice.Between(0.12f, 0.34f)};
            picture.Fill(Path::Ellipse(place, width * 0.12f, width * 0.12f),
                         Radial({place.x - width * 0.04f, place.y - width * 0.05f}, width * 0.2f,
                                {Mix(color, Hex(0xFFFFFF), 0.4f), color, Mix(color, Hex(0x50203C), 0.4f)}));
        }
        // Painted after the fruit, so the basket's front hides the lower ones and the heap seems
        // to lie inside.
        picture.Fill(Path::Polygon({{x, counter - width * 0.16f},
                                    {x + width, counter - width * 0.16f},
                                    {x + width * 0.92f, counter + width * 0.16f},
                                    {x + width * 0.08f, counter + width * 0.16f}}),
                     Brush([](float px, float py) {
                         return Mix(Hex(0x9A7048), Hex(0xE0BC84),
                                    0.5f + 0.5f * std::sin(px * 0.9f) * std::sin(py * 0.9f));
                     }));
    }
    constexpr int stripes = 10;
    for (int i = 0; i < stripes; ++i)
    {
        // Gives the x of stripe edge 0 to 10, spaced evenly. A spread of -6 pulls the top in and
        // 16 pushes the hem out, so stripes widen downwards and neighbours share an edge.
        const auto x = [&](int number, float spread) {
            return std::lerp(area.left - spread, area.right + spread, static_cast<float>(number) / stripes);
        };
        const Color cloth = i % 2 ? Hex(0xFFF6E8) : stripe;
        const float hem = area.top + roof;
        // Half the width of one stripe at the hem: 11.1 for a stall 190 wide.
        const float drop = (x(1, 16) - x(0, 16)) * 0.5f;
        const Path band = Path()
                              .MoveTo(x(i, -6), area.top)
                              .LineTo(x(i + 1, -6), area.top)
                              .LineTo(x(i + 1, 16), hem)
                              .CurveTo(x(i + 1, 16), hem + drop, x(i, 16), hem + drop, x(i, 16), hem);
        picture.Fill(band, Vertical(area.top, hem + drop,
                                    {Mix(cloth, Hex(0xFFFFFF), 0.25f), cloth, Mix(cloth, Hex(0x5A3C60), 0.28f)}));
    }
}

void PaintBunting(Picture& picture, PointF from, PointF to, float sag, Dice& dice)
{
    const std::vector<PointF> line = Curve({from, {(from.x + to.x) / 2, (from.y + to.y) / 2 + sag}, to});
    picture.Fill(Path::Stroke(line, {1.6f}), Hex(0x7A6470, 0.8f));
    static const Color flags[] = {Hex(0xE8705C), Hex(0xF6C95A), Hex(0x6CB4C8), Hex(0xF8F2E4), Hex(0x8CBF78)};
    // Every second point carries a flag, and both ends stay free. Comparing i + 1 avoids size() -
    // 1, which would wrap round for an empty line. The colour index cycles: points 1, 3 and 5 take
    // colours 0, 1 and 2.
    for (std::size_t i = 1; i + 1 < line.size(); i += 2)
        picture.Fill(Path::Polygon({{line[i].x - 8, line[i].y},
                                    {line[i].x + 8, line[i].y},
                                    {line[i].x + dice.Between(-2, 3), line[i].y + 20}}),
                     flags[i / 2 % 5]);
}

void PaintWindowLight(Picture& picture)
{
    for (int pane = 0; pane < 4; ++pane)
    {
        // The step of 118 is close to a quarter of the window's width of 470 in PaintInnRoom,
        // which gives one patch of light for each pane.
        const float x = 300 + static_cast<float>(pane) * 118;
        picture.Fill(Path::Polygon({{x, 585}, {x + 100, 585}, {x + 60, 730}, {x - 70, 730}}), Hex(0xFFE8B0, 0.20f), 9,
                     Blend::Add);
    }
    picture.Fill(Path::Polygon({{262, 120}, {716, 120}, {760, 740}, {120, 740}}),
                 Vertical(120, 740, {Hex(0xFFF2CC, 0.12f), Hex(0xFFF0C0, 0)}), 30, Blend::Add);
}

Picture PaintInnRoom(bool isNight)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    Dice dice(6);
    // Being constexpr, floor can be read in the brushes below without a capture.
    constexpr float floor = 560;
    picture.Fill(Brush([](float x, float y) {
        const float plaster = Cloudy(x / 60, y / 50, 5, 14);
        return Mix(Hex(0xE2C09A), Hex(0xFBEBCF), 0.35f + 0.5f * plaster - 0.25f * Ease(800, 1280, x));
    }));
    picture.Fill(Path::Rectangle({0, 440, kSceneWidth, floor}), Boards(44, Hex(0x8E5C40), Hex(0xC89468)));
    picture.Fill(Path::Rectangle({0, 432, kSceneWidth, 446}), Vertical(432, 446, {Hex(0xE0AC7C), Hex(0x7E5038)}));
    // Floor boards run towards the wall.
    picture.Fill(Path::Rectangle({0, floor, kSceneWidth, 730}), Brush([](float x, float y) {
                     // depth is 0 at the wall and 1 at y 720. The division makes the boards fan
                     // out from x 640: they are 46 wide at the wall and 87.4 at y 720. Joints are
                     // measured in u, before this widening, so they grow along with the boards.
                     const float depth = (y - floor) / 160;
                     const float u = (x - 640) / (1 + depth * 0.9f);
                     const float board = u / 46;
                     const float joint = std::abs(board - std::round(board)) * 46;
                     const Color wood = Wood(y * 2.6f, u, Hex(0x8A5A3E), Hex(0xD8A678));
                     return Mix(Mix(Hex(0x4E3028), wood, Ease(0.3f, 1.8f, joint)), Hex(0x3A2430), 0.25f * (1 - depth));
                 }));
    PaintWindow(picture, {250, 110, 720, 400}, isNight);
    PaintShelf(picture, dice);
    // Beams under the ceiling.
    picture.Fill(Path::Rectangle({0, -5, kSceneWidth, 44}), Brush([](float x, float y) {
                     return Mix(Wood(x, y * 2, Hex(0x5E3C30), Hex(0x9C6C4C)), Hex(0x3A2228), Ease(10, 44, y) * 0.5f);
                 }));
    picture.Fill(Path::Rectangle({0, 40, kSceneWidth, 62}), Hex(0x5A3A34, 0.35f), 14);
    for (const float x : {120.0f, 836.0f})
        picture.Fill(Path::Rectangle({x, -5, x + 44, floor}),
                     Linear({x, 0}, {x + 44, 0}, {Hex(0xB88258), Hex(0x8E5C40), Hex(0x5E3A30)}));
    PaintHangingLamp(picture, {800, 132});
    PaintHangingLamp(picture, {1100, 146});
    // This adds to the colours beneath, so it follows the wall, window and floor. The table comes
    // later and stays free of it.
    if (!isNight)
        PaintWindowLight(picture);

    // The table in front.
    picture.Fill(Path::Ellipse({1010, 712}, 330, 26), Hex(0x2A1620, 0.45f), 20);
    // The table top shares its front corners with the edge painted next. The mugs' feet have to
    // lie between y 606 and 664 to stand on it.
    picture.Fill(Path::Polygon({{760, 606}, {1250, 606}, {1330, 664}, {700, 664}}), Brush([](float x, float y) {
                     return Mix(Wood(x, y, Hex(0xA06C48), Hex(0xECC090)), Hex(0xFFE6B8), 0.3f * Ease(1150, 760, x));
                 }));
    picture.Fill(Path::Polygon({{700, 664}, {1330, 664}, {1330, 684}, {700, 684}}),
                 Brush([](float x, float y) { return Wood(x, y, Hex(0x6E4432), Hex(0xA87250)); }));
    picture.Fill(Path::Rectangle({742, 684, 772, 740}), Hex(0x6A4230));
    PaintMug(picture, {880, 640}, 46, Hex(0x7CA4B8));
    PaintMug(picture, {1000, 628}, 42, Hex(0xE8C27C));
    PaintMug(picture, {1130, 644}, 46, Hex(0xD88478));
    // Darkens the room outwards from 600, 330; the factor 1.3 makes the bright middle wider than
    // it is high. It covers the whole picture, table included, and so comes last.
    picture.Fill(Brush(
        [](float x, float y) { return Hex(0x3A1E34, 0.38f * Ease(480, 860, std::hypot(x - 600, (y - 330) * 1.3f))); }));
    return picture;
}

// The houses on both sides of the street, and the sea at its end.
Picture PaintMarketHouses(const Daylight& light)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    Dice dice(14);
    constexpr float horizon = 300;
    PaintSky(picture, light, horizon);
    picture.Fill(Path::Rectangle({0, horizon, kSceneWidth, 420}),
                 Vertical(horizon, 400, {light.deepFar, Mix(light.deepFar, light.deepNear, 0.5f)}));
    picture.Fill(Path::Rectangle({0, 400, kSceneWidth, 730}), light.Tone(Hex(0xB8A6A0)));
    // The street falls away to the sea; houses stand on both sides like the wings of a stage.
    for (int row = 0; row < 6; ++row)
    {
        const float near = static_cast<float>(row) / 5;
        // Half the width of the street. The square makes it open slowly in the distance and fast
        // near the viewer: 66 in the farthest row, 87.2 in the next and 436 in the nearest.
        const float open = 66 + 330 * near * near + 40 * near;
        const float width = 80 + 170 * near;
        const float base = 388 + 190 * near;
        for (const float side : {-1.0f, 1.0f})
        {
            const float height = width * dice.Between(1.15f, 1.5f);
            const float left = side < 0 ? 640 - open - width * 1.14f : 640 + open;
            PaintHouse(picture, {left, base - height, left + width, base}, 0.85f * (1 - near), light, dice);
            // A second, taller house stands farther out. In the nearest row the left one would
            // span x -381 to -131, outside the picture, so that row goes without.
            if (row < 5)
                PaintHouse(
                    picture,
                    {left + side * width * 1.2f, base - height * 1.25f, left + side * width * 1.2f + width, base},
                    0.85f * (1 - near), light, dice);
        }
        // The steps between this row and the next.
        const float next = base + 38;
        // next is the base of the following row, as 190 / 5 = 38. The overlap of 4 at top and
        // bottom closes the seams, and coming after the houses the steps cover their feet.
        picture.Fill(Path::Polygon({{640 - open - 60, base - 4},
                                    {640 + open + 60, base - 4},
                                    {640 + open + 160, next + 4},
                                    {640 - open - 160, next + 4}}),
                     Mix(light.Tone(Hex(0xE6D6C0)), light.air, 0.5f * (1 - near)));
    }
    return picture;
}

// What stands and hangs between them, by day.
Picture PaintMarketStreet()
{
    // A layer of its own with no background fill, so that the houses show through where nothing is
    // painted.
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    Dice dice(14);
    picture.Fill(Path()
                     .MoveTo(578, 384)
                     .LineTo(702, 384)
                     .CurveTo(770, 460, 1000, 560, 1330, 620)
                     .LineTo(1330, 740)
                     .LineTo(-50, 740)
                     .LineTo(-50, 620)
                     .CurveTo(280, 560, 510, 460, 578, 384),
                 Brush([](float x, float y) {
                     // depth is 0 at y 384 and 1 at y 720; the lower bound keeps a negative
                     // argument out of std::sqrt.
                     const float depth = std::max((y - 384) / 336, 0.001f);
                     // The root crowds the steps in the distance: of 15, the first is about 1.5
                     // pixels high and the last about 43.
                     const float row = std::sqrt(depth) * 15;
                     const float part = row - std::floor(row);
                     const float width = 70 + 120 * depth;
                     const float column = (x - 640) / width + std::floor(row) * 0.37f;
                     const float joint = std::abs(column - std::round(column)) * width;
                     const float tone = Noise(std::floor(column + 0.5f) * 4.1f, std::floor(row) * 2.3f, 18) * 0.4f +
                                        Cloudy(x / 14, y / 8, 3, 19) * 0.3f;
                     const Color tread = Mix(Hex(0xCBB6A2), Hex(0xF6E9D4), tone);
                     const Color riser = Mix(Hex(0x8C7C88), Hex(0xB8A6A0), tone);
                     // The upper 70 percent of each step is tread and the rest riser, with a
                     // narrow blend between them.
                     const Color stone = Mix(tread, riser, Ease(0.70f, 0.74f, part));
                     return Mix(Mix(Hex(0x857684), stone, Ease(0.2f, 2.2f, joint)), kDay.air,
                                0.45f * (1 - Ease(0, 0.45f, depth)));
                 }));
    for (const auto& [x, y, height] : {std::array{528.0f, 436.0f, 84.0f}, {770.0f, 446.0f, 92.0f}})
        PaintTree(picture, {x, y}, height, kDay.Tone(Hex(0x4E7656), 0.7f), kDay.Tone(Hex(0xBCD48C)), dice);
    // The far pair comes before the larger near pair. The stalls draw from one Dice, so swapping
    // calls changes their goods as well as what covers what.
    PaintStall(picture, {250, 420, 440, 560}, Hex(0x64A8B8), dice);
    PaintStall(picture, {850, 426, 1050, 572}, Hex(0xE8B04C), dice);
    PaintStall(picture, {-30, 420, 246, 660}, Hex(0xE07060), dice);
    PaintStall(picture, {1046, 430, 1330, 680}, Hex(0x7EB070), dice);
    PaintBunting(picture, {150, 210}, {1130, 190}, 110, dice);
    PaintBunting(picture, {330, 300}, {950, 290}, 60, dice);
    return picture;
}

void PaintLanterns(Picture& picture, PointF from, PointF to, float sag)
{
    const std::vector<PointF> line = Curve({from, {(from.x + to.x) / 2, (from.y + to.y) / 2 + sag}, to});
    // Given the ends and sag of a bunting, the lanterns follow the same line. They hang at points
    // 2, 6, 10 and so on, while flags use odd points, so the two do not share one.
    for (std::size_t i = 2; i + 1 < line.size(); i += 4)
    {
        const PointF place{line[i].x, line[i].y + 14};
        picture.Glow(place, 54, Hex(0xFFB060, 0.5f));
        picture.Fill(Path::Ellipse(place, 9, 12), Vertical(place.y - 12, place.y + 12, {Hex(0xFFF0C0), Hex(0xFFB45C)}));
        picture.Fill(Path::Rectangle({place.x - 5, place.y - 14, place.x + 5, place.y - 10}, 1), Hex(0x6A4434));
    }
}

} // namespace

Picture PaintInn()
{
    return PaintInnRoom(false);
}

// Only the two lamps light the room.
Picture PaintInnNight()
{
    // Passing true picks the night view for the window and also leaves out the daylight on the
    // floor.
    Picture picture = PaintInnRoom(true);
    // Centred at x 950, halfway between the lamps at 800 and 1100. Multiplying tints the middle
    // warm and darkens the room towards the sides.
    picture.Fill(Radial({950, 160}, 1100, {Hex(0xFFE0B0), Hex(0xD09C80), Hex(0x786078)}), Blend::Multiply);
    return picture;
}

Picture PaintMarket()
{
    Picture picture = PaintMarketHouses(kDay);
    picture.Draw(PaintMarketStreet());
    PaintGull(picture, {700, 120}, 34, Hex(0xFFFFFF));
    PaintGull(picture, {610, 160}, 24, Hex(0xFFFFFF));
    return picture;
}

// The stalls are still open, by the light of their lanterns.
Picture PaintMarketNight()
{
    Picture picture = PaintMarketHouses(kNight);
    Picture street = PaintMarketStreet();
    // Only the street needs this, as the houses are already painted with kNight. It has to happen
    // before the layers are joined and the lantern light is added, or those would be changed too.
    FallNight(street);
    picture.Draw(street);
    // The x values are the middles of the stalls in PaintMarketStreet, such as (250 + 440) / 2 =
    // 345, and have to follow when a stall moves.
    for (const auto& [x, y, reach] : {std::array{345.0f, 490.0f, 150.0f},
                                      {950.0f, 500.0f, 160.0f},
                                      {108.0f, 520.0f, 230.0f},
                                      {1188.0f, 530.0f, 230.0f}})
    {
        picture.Glow({x, y}, reach, Hex(0xFFB060, 0.42f));
        picture.Fill(Path::Ellipse({x, y + reach * 0.75f}, reach * 1.1f, reach * 0.22f), Hex(0xFFB870, 0.16f), 40);
    }
    PaintLanterns(picture, {150, 210}, {1130, 190}, 110);
    PaintLanterns(picture, {330, 300}, {950, 290}, 60);
    return picture;
}

} // namespace sampledata
