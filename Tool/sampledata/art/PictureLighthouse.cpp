/*
 * Builds finished pictures in code, each layer painted over the ones before it, so the order of
 * the calls decides what hides what. The outdoor scenes start from one shared base of sky, far
 * land and water, and a Daylight passed down through the helpers sets their colours. The day
 * picture adds the meadow and the buildings, while the dusk and night pictures share one helper
 * and differ only in that light. The stairs are painted on their own, and the two lamp pictures
 * come from one painter with a flag. Positions are fixed scene coordinates with y growing
 * downwards, so shapes that touch must be moved together.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The lighthouse on the cape: outside by day, in the night when it went dark, its stairs and its lamp.

namespace sampledata
{
namespace
{

using namespace paint;

// Sky, water and harbour all take their level from this one value. The far land in PaintSeaside
// has its heights written out as plain numbers, so it has to be moved by hand if this changes.
constexpr float kHorizon = 430;

Picture PaintSeaside(const Daylight& light)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    PaintSky(picture, light, kHorizon);
    // The outline reaches down to y 450, which is 20 below the horizon. The water starts at 430
    // and is painted next, over that lower edge, so the land meets the sea in a level line.
    picture.Fill(Path::Blob({{700, 440}, {860, 408}, {1060, 400}, {1300, 384}, {1340, 450}}),
                 light.Tone(Hex(0x7F9A92), 0.7f, 1));
    PaintWater(picture, Path::Rectangle({-10, kHorizon, 1290, 730}), light, kHorizon, [](float) { return kHorizon; });
    return picture;
}

// The top of the cape: grass with the path to the door.
void PaintMeadow(Picture& picture, const Daylight& light)
{
    // Cliff and grass leave the left edge at the same point, but the grass turns down earlier. At
    // the bottom the cliff ends at x 1090 and the grass at 930, and the strip between them is the
    // bare rock that stays in view.
    const Path cliff = Path()
                           .MoveTo(-20, 470)
                           .CurveTo(200, 448, 520, 452, 760, 500)
                           .CurveTo(880, 524, 930, 600, 1010, 640)
                           .CurveTo(1060, 664, 1080, 700, 1090, 740)
                           .LineTo(-20, 740);
    // One noise value drives both the colour and the brightness, so pale patches of rock are also
    // the lit ones. A value of 0.4 gives a tone of 0.35 + 0.5 * 0.4 = 0.55.
    picture.Fill(cliff, Brush([&light](float x, float y) {
                     const float stone = Cloudy(x / 22, y / 60, 4, 5);
                     return light.Tone(Mix(Hex(0x77707C), Hex(0xC9B7AA), stone), 0.35f + 0.5f * stone);
                 }));
    const Path grass = Path()
                           .MoveTo(-20, 470)
                           .CurveTo(200, 448, 520, 452, 750, 498)
                           .CurveTo(850, 522, 862, 580, 900, 612)
                           .CurveTo(930, 640, 900, 690, 930, 740)
                           .LineTo(-20, 740);
    // The noise is stretched with nearness to give depth: where near is 0 a tuft measures about 18
    // by 5, where it is 1 about 68 by 19. Far grass also takes up to 12 percent of the light's
    // side colour.
    picture.Fill(grass, Brush([&light](float x, float y) {
                     const float near = Ease(450, 730, y);
                     const float tuft = Cloudy(x / (18 + 50 * near), y / (5 + 14 * near), 4, 41);
                     const Color green = light.Tone(Mix(Hex(0x5E8A50), Hex(0xBFD080), tuft), 0.5f + 0.5f * tuft);
                     return Mix(green, light.side, 0.12f * (1 - near));
                 }),
                 2);
    const Path path = Path()
                          .MoveTo(362, 500)
                          .CurveTo(420, 540, 560, 560, 520, 610)
                          .CurveTo(490, 650, 380, 670, 350, 740)
                          .LineTo(640, 740)
                          .CurveTo(640, 690, 680, 640, 660, 590)
                          .CurveTo(640, 540, 470, 530, 398, 498);
    picture.Fill(path, Brush([&light](float x, float y) {
                     return light.Tone(Mix(Hex(0xB09A78), Hex(0xEEDDBC), Cloudy(x / 30, y / 9, 4, 42)), 0.8f);
                 }),
                 10);
    // One dice serves the whole loop and is handed on to PaintGrass as well. An added or dropped
    // draw therefore changes the tufts that follow it.
    Dice dice(21);
    for (int i = 0; i < 120; ++i)
    {
        // The root moves tufts towards the viewer: a draw of 0.25 becomes 0.5, which puts the foot
        // at y 610 rather than 550. Size follows the same number, so lower tufts are also larger.
        const float near = std::sqrt(dice.Next());
        const PointF foot{dice.Between(-10, 860), 490 + near * 240};
        // Keeps the path free of grass. The gap widens to the left as the path does, from x 330 at
        // the far end to 270 at the front. Skipped tufts are not replaced, so fewer than 120 may
        // appear.
        if (foot.x > 330 - near * 60 && foot.x < 690)
            continue;
        PaintGrass(picture, foot, 10 + 34 * near, light.Tone(Hex(0x47703F), 0.6f), light.Tone(Hex(0xBFD27C)), dice);
        // The blossom sits a little below the size given to the grass, 36 against 44 at the front,
        // so that it stays among the blades.
        if (dice.Chance(0.35f))
            picture.Fill(Path::Ellipse({foot.x, foot.y - 10 - 26 * near}, 1.5f + 2.5f * near, 1.5f + 2.5f * near),
                         light.Tone(dice.Chance(0.5f) ? Hex(0xFFFFFF) : Hex(0xFFC8D4)));
    }
}

// Seen from the gallery's height: the tower runs out of the picture.
Picture PaintDarkLamp(const Daylight& light)
{
    Picture picture = PaintSeaside(light);
    // With its foot at y 1010 and a height of 960 the tower's top comes to about y 50, and the
    // foot lies below the water's last row at 730.
    PaintTower(picture, {420, 1010}, 960, light, false);
    // The dark veil goes on last so that it dims tower, sea and sky alike.
    picture.Fill(Hex(0x060A22, 0.18f));
    return picture;
}

} // namespace

Picture PaintLighthouse()
{
    Picture picture = PaintSeaside(kDay);
    PaintMeadow(picture, kDay);
    // The shadow has to be down before the tower, which then covers its near part. Its centre lies
    // 52 to the right of the tower's foot.
    picture.Fill(Path::Ellipse({430, 512}, 150, 16), kDay.shadow.Faded(0.45f), 14);
    PaintTower(picture, {378, 512}, 500, kDay, false);
    // The door, and the keeper's cottage.
    picture.Fill(Path::Rectangle({358, 452, 398, 511}, 20), kDay.Tone(Hex(0x8A5A4C), 0.5f));
    // The panel is inset by 5 at the sides and the top of the darker frame, but both end at 511,
    // just above the tower's foot at 512. Moving the tower means moving both.
    picture.Fill(Path::Rectangle({363, 457, 393, 511}, 16), kDay.Tone(Hex(0xB67A58), 0.8f));
    Dice dice(2);
    // These tufts stand at y 512 to 518 and are painted after the tower and the door, so they
    // break up the hard line where the wall meets the ground.
    for (int i = 0; i < 16; ++i)
        PaintGrass(picture, {dice.Between(318, 440), dice.Between(512, 518)}, dice.Between(10, 20),
                   kDay.Tone(Hex(0x47703F), 0.6f), kDay.Tone(Hex(0xA8C468)), dice);
    PaintHouse(picture, {96, 420, 226, 500}, 0.1f, kDay, dice);
    PaintTree(picture, {262, 506}, 96, kDay.Tone(Hex(0x48704E), 0.6f), kDay.Tone(Hex(0xB4CC80)), dice);
    // Each entry is x, y and span. The span shrinks as a gull comes closer to the horizon, from 46
    // at y 150 to 18 at y 300, which makes the lower ones look farther away.
    for (const auto& [x, y, span] :
         {std::array{640.0f, 150.0f, 46.0f}, {720.0f, 206.0f, 32.0f}, {560.0f, 250.0f, 22.0f}, {980.0f, 300.0f, 18.0f}})
        PaintGull(picture, {x, y}, span, kDay.Tone(Hex(0xFFFFFF)));
    PaintBoat(picture, {1010, 520}, 60, kDay);
    return picture;
}

Picture PaintDarkLight()
{
    return PaintDarkLamp(kDusk);
}

Picture PaintLighthouseNight()
{
    return PaintDarkLamp(kNight);
}

Picture PaintLighthouseStairs()
{
    // The layers run from the back to the front: wall, window and its shaft of light, far steps,
    // column, near steps. The cool tint and the dark border follow, and the lantern comes after
    // both so that its warm colours are not changed by them.
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    const PointF window{900, 190};
    // The round wall: bricks grow narrow towards the sides.
    picture.Fill(Brush([=](float x, float y) {
        // Turns x into an angle on a cylinder of radius 760 around x 640. The clamp keeps the
        // argument within the range asin accepts, for x beyond -120 or 1400.
        const float around = std::asin(std::clamp((x - 640) / 760, -1.0f, 1.0f));
        const float depth = std::cos(around);
        // Courses are 30 high and sag in the middle, where depth is 1. At x 1280 depth is about
        // 0.54, so the same course lies some 18 higher there.
        const float row = (y - 40 * depth) / 30;
        // There are nine bricks to a radian, which makes one about 84 wide in the middle and about
        // 46 at x 1280. Every other course is shifted by half a brick.
        const float column = around * 9 + std::floor(row) * 0.5f;
        // Joints lie at whole numbers of row and column. The value is 0 on a joint and reaches 1
        // about 3 pixels away from it, where the mix below shows the full brick colour.
        const float joint = std::min(std::abs(row - std::round(row)) * 10, std::abs(column - std::round(column)) * 24);
        const float tone = Noise(std::floor(column + 0.5f) * 5.1f, std::floor(row + 0.5f) * 3.7f, 8) * 0.4f +
                           Cloudy(x / 12, y / 10, 4, 9) * 0.5f;
        // The brightest spot is at 780, 320, down and to the left of the window, where the shaft
        // of light passes. It fades to about 37 percent at 420 to the side or 330 up or down.
        const float lit = std::exp(-std::hypot((x - window.x + 120) / 420, (y - window.y - 130) / 330));
        const Color brick = Mix(Hex(0x6C6276), Hex(0xD9C9B8), tone);
        return Mix(Hex(0x231F36), Mix(Mix(brick, Hex(0x4A4258), 0.6f), brick, Ease(0.15f, 1.0f, joint)),
                   0.25f + 0.35f * depth + 0.45f * lit);
    }));
    // The window: sky, and light that falls in.
    picture.Fill(Path::Rectangle({850, 88, 950, 300}, 50), Hex(0x4B4258));
    const Path pane = Path::Rectangle({864, 102, 938, 290}, 37);
    // The factor 3 squeezes a wide piece of sky into the narrow pane: x 864 to 938 reads from 792
    // to 1014. The lowest row reads y 320, still above the horizon of 330 that is passed in.
    picture.Fill(pane, Brush([](float x, float y) { return SkyAt(kNight, 330, x * 3 - 1800, y + 30); }));
    picture.Fill(Path::Rectangle({898, 102, 903, 290}), Hex(0x5A4E60));
    picture.Fill(Path::Rectangle({864, 196, 938, 201}), Hex(0x5A4E60));
    // Painted before the stairs, so the steps and the column stand in front of the shaft.
    picture.Fill(Path::Polygon({{866, 110}, {936, 110}, {560, 760}, {250, 760}}),
                 Vertical(100, 760, {Hex(0xC8D8FF, 0.16f), Hex(0xC8D8FF, 0.02f)}), 26, Blend::Add);

    // The stair winds around the column; the steps behind it come first, the highest over the lower ones.
    const PointF axis{640, 0};
    // Paints one step. Eighteen steps make a full turn, so each one turns 20 degrees and rises 23.
    // Step 0 lies at y 800 and step 39 at -97, so the stair runs from below the scene to above it.
    const auto step = [&](int number) {
        const float turn = static_cast<float>(number) * 2 * kPi / 18 + 0.5f;
        // Each step reaches 4 percent into the next one, which closes the seams between them.
        const float next = turn + 2 * kPi / 18 * 1.04f;
        const float y = 800 - static_cast<float>(number) * 23;
        // Gives a point of the step in the picture. The factor 0.30 flattens the circle as if seen
        // at a slant, and a positive sine means nearer to the viewer. A negative lift moves the
        // point down.
        const auto at = [&](float angle, float radius, float lift) {
            return PointF{axis.x + std::cos(angle) * radius, y + std::sin(angle) * radius * 0.30f - lift};
        };
        // Reaches 1 for a turn of -0.6, which is behind the column and to the right, on the
        // window's side. Steps there get the palest tops.
        const float toWindow = 0.5f + 0.5f * std::cos(turn + 0.6f);
        const Color top = Mix(Hex(0x6A5A60), Hex(0xF0DCBC), 0.25f + 0.55f * toWindow);
        // The whole body goes first in the darkest shade, then the outer edge, the side and the
        // top over it. The body is 26 deep against a rise of 23, so a step reaches below the top
        // of the one before it.
        picture.Fill(Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(next, 430, 0), at(next, 40, 0),
                                    at(next, 40, -26), at(next, 430, -26), at(turn, 430, -26), at(turn, 40, -26)}),
                     Mix(top, Hex(0x2B2438), 0.72f));
        picture.Fill(Path::Polygon({at(turn, 430, 0), at(next, 430, 0), at(next, 430, -26), at(turn, 430, -26)}),
                     Mix(top, Hex(0x2B2438), 0.5f));
        picture.Fill(Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(turn, 430, -26), at(turn, 40, -26)}),
                     Mix(top, Hex(0x2B2438), 0.6f));
        picture.Fill(
            Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(next, 430, 0), at(next, 40, 0)}),
            Brush([=](float px, float py) { return Mix(top, Hex(0x8A7468), Cloudy(px / 40, py / 5, 3, 4) * 0.35f); }));
    };
    // Tests the middle of the step: 0.67 is the starting angle 0.5 plus about half a step. Steps 8
    // to 16 and 26 to 34 lie behind the column, the others in front.
    const auto isBehind = [](int number) { return std::sin(static_cast<float>(number) * 2 * kPi / 18 + 0.67f) < 0; };
    for (int number = 0; number < 40; ++number)
        if (isBehind(number))
            step(number);
    // The column has to come between the two loops. It is 44 wide to each side and the steps begin
    // at radius 40, so it covers the inner ends of the far steps, while the near ones are painted
    // over it.
    picture.Fill(Path::Rectangle({596, -10, 684, 740}), Brush([](float x, float y) {
                     const float around = (x - 640) / 44;
                     return Mix(Hex(0x2E2740), Mix(Hex(0xB9A89C), Hex(0xE8D8C4), Cloudy(x / 9, y / 26, 4, 6)),
                                0.25f + 0.7f * Ease(-0.9f, 0.75f, around) * Ease(1.25f, 0.6f, around));
                 }));
    for (int number = 0; number < 40; ++number)
        if (!isBehind(number))
            step(number);
    picture.Fill(Hex(0x989CD0), Blend::Multiply);
    // Darkens the scene away from a point near the middle. Heights count more than widths in the
    // distance, so the clear area is wider than it is high.
    picture.Fill(Brush([](float x, float y) {
        return Hex(0x14102A, 0.55f * Ease(420, 780, std::hypot((x - 700) * 0.9f, (y - 330) * 1.35f)));
    }));
    // A lantern hangs from the steps above.
    const PointF flame{770, 236};
    // The wide glow lies under the lantern and lights the wall and the steps around it. The small
    // glow at the end goes over the glass and the bars instead, so the lantern itself seems to
    // shine.
    picture.Glow(flame, 520, Hex(0xFFA050, 0.42f));
    picture.Fill(Path::Stroke({{flame.x, 76}, {flame.x, 196}}, {3}), Hex(0x1C1830));
    picture.Fill(
        Path::Stroke(Curve({{flame.x - 15, 210}, {flame.x - 10, 194}, {flame.x + 10, 194}, {flame.x + 15, 210}}), {3}),
        Hex(0x3C2C38));
    picture.Fill(Path::Polygon({{flame.x - 22, 216}, {flame.x - 9, 203}, {flame.x + 9, 203}, {flame.x + 22, 216}}),
                 Linear({flame.x - 22, 0}, {flame.x + 22, 0}, {Hex(0x6C4C48), Hex(0xD8A868), Hex(0x5C3C40)}));
    picture.Fill(Path::Rectangle({flame.x - 17, 216, flame.x + 17, 262}, 3),
                 Radial(flame, 32, {Hex(0xFFFBE0), Hex(0xFFD080), Hex(0xE08848)}));
    for (const float x : {-17.0f, 0.0f, 17.0f})
        picture.Fill(Path::Stroke({{flame.x + x, 216}, {flame.x + x, 262}}, {x == 0 ? 2.0f : 3.0f}), Hex(0x4C3440));
    picture.Fill(Path::Rectangle({flame.x - 21, 260, flame.x + 21, 268}, 3),
                 Linear({flame.x - 21, 0}, {flame.x + 21, 0}, {Hex(0x6C4C48), Hex(0xD8A868), Hex(0x5C3C40)}));
    picture.Glow(flame, 70, Hex(0xFFE0A0, 0.6f));
    return picture;
}

namespace
{

// The great lamp at the top of the stairs: a stone between rings of glass, and the night outside.
Picture PaintGreatLamp(bool isAwake)
{
    // The flag changes colours, the face, the beams and the sparks, while the shapes of the room
    // and the lamp stay the same. A part added for one state should leave the other picture as it
    // is.
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    PaintSky(picture, kNight, kHorizon);
    PaintWater(picture, Path::Rectangle({-10, kHorizon, 1290, 730}), kNight, kHorizon, [](float) { return kHorizon; });
    // Far below, the harbour at the foot of its hill.
    Dice dice(14);
    // Gives the height of the slope without its roughness: y 436 from x 430 onwards, rising to 374
    // at x 90 and beyond.
    const auto hill = [](float x) { return kHorizon + 6 - 62 * Ease(430, 90, x); };
    Path land;
    land.MoveTo(-20, kHorizon + 8);
    for (float x = -20; x <= 440; x += 20)
        land.LineTo(x, hill(x) - 5 * Noise(x / 30, 0, 5));
    land.LineTo(440, kHorizon + 8);
    picture.Fill(land, Vertical(360, kHorizon, {Hex(0x1C2A54), Hex(0x141E44)}), 1);
    for (int i = 0; i < 80; ++i)
    {
        const float x = dice.Between(-10, 400);
        // The power crowds the lights near the water, and the factor 0.8 holds them under the
        // ridge. At the high end a draw of 0.5 becomes 0.33, which puts the window at about y 419.
        const PointF window{x, kHorizon + 4 - std::pow(dice.Next(), 1.6f) * (kHorizon - hill(x)) * 0.8f};
        picture.Fill(Path::Rectangle({window.x - 1.5f, window.y - 2, window.x + 1.5f, window.y + 1.5f}), Hex(0xFFDC98));
        picture.Glow(window, dice.Between(4, 9), Hex(0xFFB060, 0.6f));
    }
    const PointF heart{640, 290};
    // The beams go in before posts, roof and glass, so those stand out in front of the light. Each
    // widens from 60 at the lamp to 320 at its far end.
    if (isAwake)
    {
        // Two beams leave over the sea.
        for (const float side : {-1.0f, 1.0f})
            picture.Fill(Path::Polygon({{heart.x, heart.y - 30},
                                        {heart.x + side * 760, heart.y - 190},
                                        {heart.x + side * 760, heart.y + 130},
                                        {heart.x, heart.y + 30}}),
                         Hex(0xFFE8B0, 0.42f), 40, Blend::Add);
    }
    const Color iron = isAwake ? Hex(0x5A4440) : Hex(0x232A48);
    const Color ironEdge = isAwake ? Hex(0xFFD898) : Hex(0x5C70A8);
    // Paints a post and a bright line on the side that faces the lamp. The line covers 0.26 to
    // 0.46 of the width from the middle, so it stays inside the post's edge at 0.5.
    const auto beam = [&](PointF from, PointF to, float width) {
        picture.Fill(Path::Stroke({from, to}, {width}), iron);
        const float toHeart = from.x < heart.x ? 1.0f : -1.0f;
        picture.Fill(Path::Stroke({{from.x + toHeart * width * 0.36f, from.y}, {to.x + toHeart * width * 0.36f, to.y}},
                                  {width * 0.2f}),
                     ironEdge.Faded(0.8f));
    };
    // The posts run from y 40 to 540 so that the roof and the floor, painted afterwards, cover
    // both ends. The outer pair is thicker and seems nearer.
    for (const float x : {-560.0f, -330.0f, 330.0f, 560.0f})
        beam({heart.x + x, 40}, {heart.x + x * 1.02f, 540}, std::abs(x) > 400 ? 20 : 13);
    for (const float y : {214.0f, 372.0f})
        picture.Fill(Path::Stroke(Curve({{-20, y + 8}, {320, y}, {640, y - 3}, {960, y}, {1300, y + 8}}), {6}), iron);
    // The roof above, and the floor with its rail.
    picture.Fill(Path().MoveTo(-20, -20).LineTo(1300, -20).LineTo(1300, 74).CurveTo(980, 40, 300, 40, -20, 74),
                 Vertical(0, 74, {Mix(iron, Hex(0x0C1024), 0.6f), iron}));
    picture.Fill(Path::Stroke(Curve({{-20, 74}, {300, 50}, {640, 44}, {980, 50}, {1300, 74}}), {5}),
                 ironEdge.Faded(0.7f));
    picture.Fill(Path().MoveTo(-20, 510).CurveTo(300, 530, 980, 530, 1300, 510).LineTo(1300, 740).LineTo(-20, 740),
                 Vertical(510, 720, {Mix(iron, ironEdge, 0.22f), Mix(iron, Hex(0x0C1024), 0.5f)}));
    picture.Fill(Path::Stroke(Curve({{-20, 510}, {300, 525}, {640, 529}, {980, 525}, {1300, 510}}), {5}),
                 ironEdge.Faded(0.7f));

    // The shine runs across from left to right only, so each caller passes the sides of its own
    // part. With other limits the bright band would slip off the metal.
    const auto brass = [&](float left, float right) {
        return Linear({left, 0}, {right, 0},
                      isAwake ? Gradient{Hex(0x9C6430), Hex(0xFFE8A8), Hex(0xE0A850), Hex(0x8C5428)}
                              : Gradient{Hex(0x3C3850), Hex(0xA89078), Hex(0x6C5C60), Hex(0x2C2C48)});
    };
    // The cushion and the stone on it.
    if (isAwake)
        picture.Glow(heart, 430, Hex(0xFFC070, 0.6f));
    else
        picture.Glow(heart, 250, Hex(0x58C8D0, 0.30f));
    // The glass body lies behind the cushion and the stone. The rings and the streak of light come
    // later, over the stone, which places it inside the lamp.
    const Path glass = Path::Blob({{460, 180},
                                   {520, 96},
                                   {640, 74},
                                   {760, 96},
                                   {820, 180},
                                   {832, 290},
                                   {820, 400},
                                   {760, 474},
                                   {640, 490},
                                   {520, 474},
                                   {460, 400},
                                   {448, 290}});
    picture.Fill(glass, Radial(heart, 250,
                               isAwake ? Gradient{Hex(0xFFF0C0, 0.9f), Hex(0xF8C878, 0.7f), Hex(0xC87848, 0.6f)}
                                       : Gradient{Hex(0x5C98B8, 0.45f), Hex(0x344C80, 0.5f), Hex(0x243060, 0.62f)}));
    picture.Fill(
        Path::Blob({{520, 408}, {560, 388}, {640, 396}, {720, 388}, {760, 408}, {748, 446}, {640, 456}, {532, 446}}),
        Vertical(386, 456, {isAwake ? Hex(0xF09078) : Hex(0x8C4C64), isAwake ? Hex(0xA84C4C) : Hex(0x4C2C4C)}), 1);
    const auto at = [=](float x, float y) { return PointF{heart.x + x, heart.y + y}; };
    const Path stone = Path::Blob({at(-88, 112), at(-106, 40), at(-84, -62), at(-30, -118), at(34, -118), at(86, -60),
                                   at(106, 42), at(86, 112), at(0, 126)});
    // The light is centred 24 to the left of and 34 above the heart of the stone and fades out to
    // 150, with soft clouds added so that the surface looks uneven.
    picture.Fill(stone, Brush([=](float x, float y) {
                     const float round = Ease(150, 10, std::hypot(x - heart.x + 24, y - heart.y + 34));
                     const float cloud = Cloudy(x / 70, y / 90, 3, 17) - 0.5f;
                     const float light = round + cloud * 0.5f;
                     return isAwake ? Mix(Hex(0xF4A050), Hex(0xFFF4D0), light)
                                    : Mix(Hex(0x24506C), Hex(0x90CCCC), light);
                 }),
                 1.5f);
    // Where it was broken from the rock, it is cut like a crystal.
    const std::initializer_list<std::initializer_list<PointF>> facets = {
        {at(-30, -117), at(4, -84), at(34, -117)},
        {at(-30, -117), at(4, -84), at(-52, -60), at(-78, -70)},
        {at(34, -117), at(4, -84), at(58, -56), at(80, -72)},
        {at(-104, 52), at(-70, 84), at(-60, 119), at(-88, 110)},
        {at(104, 52), at(72, 82), at(56, 119), at(86, 112)},
    };
    // The value is lowered before it is used, so the five facets get 0.29, 0.24, 0.19, 0.14 and
    // 0.09. Their order therefore sets their brightness, and a seventh facet would fall below
    // zero.
    float gleam = 0.34f;
    for (const std::initializer_list<PointF>& facet : facets)
        picture.Fill(Path::Polygon(facet), Hex(isAwake ? 0xFFFFFF : 0xC8F8F0, gleam -= 0.05f), 1);
    const Color line = isAwake ? Hex(0x8C4C30) : Hex(0x1C3450);
    for (const float side : {-1.0f, 1.0f})
    {
        if (isAwake)
        {
            picture.Fill(Path::Ellipse(at(side * 38, -2), 13, 17), line, 1);
            // The offset of -4 is not multiplied by side, so both eyes catch the light on the same
            // side instead of mirroring each other.
            picture.Fill(Path::Ellipse(at(side * 38 - 4, -8), 5, 6), Hex(0xFFFFFF), 1);
        }
        else
            picture.Fill(
                Path::Stroke(Curve({at(side * 38 - 18, -4), at(side * 38, 8), at(side * 38 + 18, -4)}), {3, 5.5f, 3}),
                line, 0.8f);
        picture.Fill(Path::Ellipse(at(side * 64, 28), 16, 9), isAwake ? Hex(0xFF8C70, 0.5f) : Hex(0xD88CA0, 0.25f), 8);
    }
    if (isAwake)
        picture.Fill(Path::Blob({at(-17, 32), at(0, 36), at(17, 32), at(11, 50), at(0, 55), at(-11, 50)}), line, 1);
    else
        picture.Fill(Path::Ellipse(at(4, 42), 8, 7), line, 1); // it snores

    // Rings of glass above and below; the middle is clear.
    for (int ring = 0; ring < 6; ++ring)
        for (const float side : {-1.0f, 1.0f})
        {
            const float up = 128 + static_cast<float>(ring) * 14;
            // The rings shorten towards the ends of the lamp, from a half width of about 165 at up
            // 128 to about 104 at up 198. The value up must not pass 226, or the root is taken of
            // a negative number; with steps of 14 that allows rings 0 to 7.
            const float half = 182 * std::sqrt(1 - std::pow(up / 226, 3.0f));
            const float y = heart.y + side * up - 6;
            picture.Fill(Path::Stroke(Curve({{heart.x - half, y},
                                             {heart.x - half * 0.5f, y + 9},
                                             {heart.x, y + 12},
                                             {heart.x + half * 0.5f, y + 9},
                                             {heart.x + half, y}}),
                                      {3, 6, 3}),
                         isAwake ? Hex(0xFFFFF0, 0.6f) : Hex(0xA8C8F0, 0.34f), 1);
        }
    picture.Fill(Path::Stroke(Curve({{484, 200}, {474, 290}, {486, 380}}), {4, 11, 4}),
                 Hex(0xFFFFFF, isAwake ? 0.7f : 0.3f), 3);
    for (const float x : {-184.0f, 184.0f})
        picture.Fill(Path::Stroke(Curve({{heart.x + x * 0.72f, 92},
                                         {heart.x + x, 180},
                                         {heart.x + x * 1.05f, 290},
                                         {heart.x + x, 400},
                                         {heart.x + x * 0.72f, 482}}),
                                  {10}),
                     brass(heart.x + x - 8, heart.x + x + 12));
    picture.Fill(Path::Blob({{500, 104}, {540, 66}, {640, 48}, {740, 66}, {780, 104}, {640, 92}}), brass(500, 780));
    picture.Fill(Path::Stroke({{640, 56}, {640, 30}}, {16, 12}), brass(630, 650));
    picture.Fill(Path::Rectangle({492, 470, 788, 502}, 12), brass(492, 788));
    picture.Fill(Path::Polygon({{530, 502}, {750, 502}, {790, 740}, {490, 740}}), brass(490, 790));
    // The grooves follow the slanted sides of the foot, which widens by 40 over 238, or about 0.17
    // for each unit of height. At y 612 a groove starts at 513.3, just inside the edge at 511.5.
    for (const float y : {520.0f, 612.0f, 630.0f})
        picture.Fill(Path::Stroke({{532 - (y - 502) * 0.17f, y}, {748 + (y - 502) * 0.17f, y}}, {5}),
                     Hex(0x2C2038, 0.45f), 1);
    // Nine rivets 32 apart run from x 512 to 768, which leaves 20 free at each end of the plate.
    for (int rivet = 0; rivet < 9; ++rivet)
        picture.Fill(Path::Ellipse({512 + static_cast<float>(rivet) * 32, 486}, 4, 4),
                     isAwake ? Hex(0xFFF4C8) : Hex(0xC0AC94), 1);

    // The sparks take their draws after the harbour has taken its own, so the town looks the same
    // whether the lamp is awake or asleep. Draws that depend on the flag belong after the harbour
    // for the same reason.
    if (isAwake)
    {
        picture.Glow(heart, 620, Hex(0xFFB860, 0.28f));
        for (int i = 0; i < 50; ++i)
            picture.Glow({dice.Between(140, 1140), dice.Between(90, 520)}, dice.Between(3, 9),
                         Hex(0xFFECB0, dice.Between(0.3f, 0.9f)));
    }
    return picture;
}

} // namespace

Picture PaintSleepingLamp()
{
    return PaintGreatLamp(false);
}

Picture PaintWakingLamp()
{
    return PaintGreatLamp(true);
}

} // namespace sampledata
