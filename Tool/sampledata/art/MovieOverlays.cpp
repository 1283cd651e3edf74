/*
 * Paints four transparent movies that loop without a seam. MakeOverlay starts an empty picture for
 * a frame and tells the painter how far the loop has come. The painters remember nothing between
 * frames. Their motion comes from Swing, which makes whole turns, or from an age that falls back
 * from 1 to 0 while its light is out. Scattered things take their places from Dice that start with
 * the same seed in each frame, so the calls to them must not depend on the time.
 */
#include "sampledata/art/Movies.h"

#include "sampledata/art/Paint.h"

#include <cmath>

// Movies that lie over a scene. Everything in them returns to where it was when they begin anew.

namespace sampledata
{
namespace
{

using namespace paint;

// The painter is a plain function pointer, so it cannot carry values of its own.
Movie MakeOverlay(int width, int height, int frames, void (*paint)(Picture& picture, float round))
{
    Movie movie{width, height, frames, 24, true};
    movie.paint = [=](int frame) {
        Picture picture(width, height);
        // Runs from 0 to just below 1: with 96 frames the last is 95/96. The frame at 1 would be
        // the first one again and would make the loop halt for a moment.
        paint(picture, static_cast<float>(frame) / static_cast<float>(frames));
        return picture.Pixels();
    };
    return movie;
}

// Whole turns, so that it is the same at 0 and 1.
float Swing(float round, int turns, float start)
{
    return std::sin(2 * kPi * (round * static_cast<float>(turns) + start));
}

// A light that can lie over anything.
void Shine(Picture& picture, PointF center, float radius, const Color& color)
{
    // The colour keeps its hue and loses alpha outwards, to 35 percent at 0.3 of the radius and to
    // nothing at the rim, so no edge shows.
    picture.Fill(Path::Ellipse(center, radius, radius),
                 Radial(center, radius, {{0, color}, {0.3f, color.Faded(0.35f)}, {1, color.Faded(0)}}));
}

} // namespace

Movie PaintFirefliesMovie()
{
    return MakeOverlay(480, 270, 96, [](Picture& picture, float round) {
        // The same seed in each frame gives the same 22 fireflies; a seed that changed would make
        // them jump about.
        Dice dice(7);
        for (int i = 0; i < 22; ++i)
        {
            // The margin of 60 at the sides leaves room for a reach of 44 and a light of 15.
            const PointF home{dice.Between(60, 420), dice.Between(50, 220)};
            const float start = dice.Next();
            const int turns = 1 + dice.Below(2);
            const float reach = dice.Between(14, 44);
            // The height makes two turns while the side makes one, or the other way round, which
            // gives a loop in place of a slanting line.
            const PointF place{home.x + reach * Swing(round, turns, start),
                               home.y + reach * 0.6f * Swing(round, 3 - turns, start * 3)};
            // Stays between 0.1 and 1, so a firefly dims but does not go out.
            const float glow = 0.55f + 0.45f * Swing(round, 2 + dice.Below(3), dice.Next());
            const float size = dice.Between(7, 15);
            Shine(picture, place, size, Hex(0xD8FF7A, 0.7f * glow));
            Shine(picture, place, size * 0.35f, Hex(0xFFFFE8, glow));
        }
    });
}

Movie PaintRipplesMovie()
{
    return MakeOverlay(360, 120, 72, [](Picture& picture, float round) {
        for (const auto& [x, y, start] :
             {std::array{110.0f, 66.0f, 0.0f}, {250.0f, 48.0f, 0.4f}, {215.0f, 88.0f, 0.75f}})
            for (int ring = 0; ring < 3; ++ring)
            {
                // Three rings of one centre are a third of the loop apart. With start 0.4 and ring
                // 2, the age at the beginning is 1.067 - 1 = 0.067.
                const float age = std::fmod(round + start + static_cast<float>(ring) / 3, 1.0f);
                const float radius = 6 + 84 * age;
                Path band = Path::Ellipse({x, y}, radius, radius * 0.3f);
                // The inner ellipse runs the other way round, so its cover cancels that of the
                // outer one and leaves a ring. Even at radius 6 its half height is 1.8 - 1.4 =
                // 0.4, still above zero.
                band.Add(Path::Ellipse({x, y + 0.6f}, radius - 2.2f, radius * 0.3f - 1.4f).Reversed());
                // Nothing is seen at age 0 or 1, which hides the leap from the widest ring back to
                // the smallest.
                picture.Fill(band, Hex(0xDDEBFF, 0.75f * (1 - age) * Ease(0, 0.1f, age)), 1);
            }
    });
}

Movie PaintFlameMovie()
{
    return MakeOverlay(120, 180, 48, [](Picture& picture, float round) {
        // All turns are whole numbers, here and below. Mixing 2 with 5 and 3 with 7 makes the
        // flicker look irregular, yet it closes after one loop.
        const float lean = 5 * Swing(round, 2, 0) + 2 * Swing(round, 5, 0.3f);
        const float height = 96 + 9 * Swing(round, 3, 0.1f) + 5 * Swing(round, 7, 0.6f);
        Shine(picture, {60, 118}, 58 + 3 * Swing(round, 3, 0.2f), Hex(0xFFA03A, 0.42f));
        const auto tongue = [&](float width, float share, const Gradient& colors) {
            // The height lies between 82 and 110, so the tip of the largest tongue moves between
            // 78 and 50.
            const float top = 160 - height * share;
            const Path shape =
                Path()
                    .MoveTo(60, 162)
                    .CurveTo(60 - width * 1.3f, 158, 60 - width + lean * 0.3f, 160 - height * share * 0.45f,
                             60 + lean * share, top)
                    .CurveTo(60 + width + lean * 0.3f, 160 - height * share * 0.5f, 60 + width * 1.3f, 156, 60, 162);
            picture.Fill(shape, Vertical(top, 162, colors), 3);
        };
        // From the outside in, since each tongue covers part of the one before. The colours run
        // from the tip down to the foot.
        tongue(25, 1, {Hex(0xFF7A20, 0.5f), Hex(0xFF8C28, 0.95f), Hex(0xF0601C, 0.9f)});
        tongue(17, 0.74f, {Hex(0xFFC040, 0.8f), Hex(0xFFD860), Hex(0xFFA838)});
        tongue(9, 0.45f, {Hex(0xFFF6C8), Hex(0xFFFFF0), Hex(0xA8C8FF, 0.9f)});
    });
}

Movie PaintStoneMovie()
{
    return MakeOverlay(200, 200, 72, [](Picture& picture, float round) {
        // Starting a quarter turn back, the pulse is 0 when the loop begins and 1 in its middle.
        const float pulse = 0.5f + 0.5f * Swing(round, 1, -0.25f);
        const float lift = 5 * Swing(round, 1, 0);
        const PointF center{100, 104 + lift};
        Shine(picture, center, 80 + 14 * pulse, Hex(0x58E0E8, 0.25f + 0.4f * pulse));
        // Corners are given from the centre, so the whole stone rises and sinks with it.
        const auto at = [&](float x, float y) { return PointF{center.x + x, center.y + y}; };
        const auto facet = [&](std::initializer_list<PointF> corners, std::uint32_t dark, std::uint32_t bright) {
            picture.Fill(Path::Polygon(corners), Mix(Hex(dark), Hex(bright), 0.25f + 0.75f * pulse));
        };
        // Neighbouring facets share their corners exactly; whoever moves one must move it in all
        // facets that use it.
        facet({at(0, -52), at(-26, -14), at(-8, 4)}, 0x2F8FA8, 0xA8FFF4);
        facet({at(0, -52), at(-8, 4), at(24, -10)}, 0x246F92, 0x6FF0EC);
        facet({at(-26, -14), at(-20, 30), at(-8, 4)}, 0x1F5F86, 0x58D4E0);
        facet({at(-8, 4), at(-20, 30), at(2, 50), at(10, 26)}, 0x2A7F9E, 0x88F8F0);
        facet({at(-8, 4), at(10, 26), at(24, -10)}, 0x3BA0B4, 0xD0FFFA);
        facet({at(24, -10), at(10, 26), at(2, 50), at(22, 24)}, 0x194E78, 0x40B8D0);
        Dice dice(4);
        for (int i = 0; i < 14; ++i)
        {
            // A spark climbs from 166 to 36 and is dark at both ends, so its return to the bottom
            // is not seen.
            const float age = std::fmod(round + dice.Next(), 1.0f);
            const PointF spark{center.x + dice.Between(-52, 52) + 5 * Swing(round, 2, dice.Next()), 166 - 130 * age};
            Shine(picture, spark, 5, Hex(0xE8FFFC, std::sin(age * kPi)));
        }
    });
}

} // namespace sampledata
