#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The seven friends on the quay wall, looking out to the lighthouse in the evening.

namespace sampledata
{
namespace
{

using namespace paint;

struct Friend
{
    Color hair;
    Color coat;
    float height;
    enum Style
    {
        Ponytail,
        Braids,
        Short,
        Long,
        Buns,
        Waves,
        Hood
    } style;
    float lean; // towards her neighbour
};

// Seen from behind, sitting. `seat` is the middle of what she sits on.
void PaintFriend(Picture& picture, PointF seat, const Friend& girl)
{
    const float size = girl.height;
    const auto at = [&](float x, float y) {
        return PointF{seat.x + (x + girl.lean * y * 0.25f) * size, seat.y - y * size};
    };
    const Color hair = kEvening.Tone(girl.hair, 1.05f);
    const Color hairDark = kEvening.Tone(girl.hair, 0.55f);
    const Color coat = kEvening.Tone(girl.coat, 1.1f);
    const Color coatDark = kEvening.Tone(girl.coat, 0.5f);
    const Color rim = kEvening.side;
    const auto lit = [&](const Color& dark, const Color& bright) {
        return Linear(at(-0.3f, 0.5f), at(0.3f, 0.5f),
                      {{0.0f, dark}, {0.55f, bright}, {0.86f, bright}, {1.0f, Mix(bright, rim, 0.75f)}});
    };
    const auto lock = [&](std::initializer_list<PointF> points, std::initializer_list<float> widths) {
        std::vector<PointF> line;
        for (const PointF& point : points)
            line.push_back(at(point.x, point.y));
        picture.Fill(Path::Stroke(Curve(line), widths), lit(hairDark, hair));
    };

    picture.Fill(Path::Ellipse(at(0.02f, -0.01f), size * 0.36f, size * 0.05f), Hex(0x17142E, 0.5f), 6);
    // Skirt, back and arms, and a collar.
    picture.Fill(Path::Blob({at(-0.27f, 0.0f), at(-0.24f, 0.10f), at(-0.11f, 0.20f), at(0.11f, 0.20f), at(0.24f, 0.10f),
                             at(0.27f, 0.0f), at(0, -0.035f)}),
                 lit(coatDark, Mix(coat, coatDark, 0.3f)));
    for (const float side : {-1.0f, 1.0f})
        picture.Fill(Path::Stroke(Curve({at(side * 0.115f, 0.42f), at(side * 0.185f, 0.25f), at(side * 0.215f, 0.03f)}),
                                  {size * 0.08f, size * 0.068f, size * 0.045f}),
                     lit(coatDark, Mix(coat, coatDark, 0.15f)));
    picture.Fill(Path::Blob({at(-0.115f, 0.08f), at(-0.12f, 0.25f), at(-0.135f, 0.42f), at(-0.06f, 0.485f),
                             at(0.06f, 0.485f), at(0.135f, 0.42f), at(0.12f, 0.25f), at(0.115f, 0.08f)}),
                 lit(coatDark, coat));
    picture.Fill(Path::Stroke({at(0, 0.45f), at(0, 0.58f)}, {size * 0.085f}), kEvening.Tone(Hex(0xF4CDB4), 0.6f));
    picture.Fill(Path::Stroke(Curve({at(-0.10f, 0.455f), at(0, 0.425f), at(0.10f, 0.455f)}),
                              {size * 0.02f, size * 0.05f, size * 0.02f}),
                 lit(Mix(coat, coatDark, 0.3f), Mix(coat, Hex(0xFFFFFF), 0.45f)));

    if (girl.style == Friend::Long)
        picture.Fill(Path::Blob({at(-0.19f, 0.72f), at(-0.19f, 0.45f), at(-0.14f, 0.17f), at(-0.05f, 0.20f),
                                 at(0.03f, 0.14f), at(0.14f, 0.20f), at(0.19f, 0.45f), at(0.19f, 0.72f)}),
                     lit(hairDark, hair));
    if (girl.style == Friend::Waves)
        for (const float x : {-0.15f, -0.05f, 0.05f, 0.15f})
            lock({{x, 0.70f}, {x * 1.5f - 0.02f, 0.52f}, {x * 1.2f + 0.03f, 0.36f}, {x * 1.5f, 0.24f}},
                 {size * 0.13f, size * 0.12f, size * 0.09f, size * 0.03f});

    // The head, with strands that end in points at the neck.
    const Path head = Path::Blob({at(-0.205f, 0.72f), at(-0.18f, 0.89f), at(0, 0.99f), at(0.18f, 0.89f),
                                  at(0.205f, 0.72f), at(0.16f, 0.59f), at(0, 0.555f), at(-0.16f, 0.59f)});
    picture.Fill(head, lit(hairDark, hair));
    if (girl.style == Friend::Short || girl.style == Friend::Ponytail)
        for (int strand = -3; strand <= 3; ++strand)
        {
            const float x = static_cast<float>(strand) * 0.052f;
            lock({{x, 0.66f},
                  {x * 1.08f, 0.56f},
                  {x * 0.95f, 0.50f - 0.015f * std::abs(static_cast<float>(strand % 2))}},
                 {size * 0.07f, size * 0.055f, 0.8f});
        }
    for (const float x : {-0.13f, -0.07f, 0.0f, 0.07f, 0.13f})
        picture.Fill(Path::Stroke(Curve({at(x * 0.4f, 0.95f), at(x * 1.25f, 0.79f), at(x * 1.1f, 0.62f)}),
                                  {0.8f, size * 0.011f, 0.8f}),
                     hairDark.Faded(0.45f));
    picture.Fill(Path::Stroke(Curve({at(-0.12f, 0.865f), at(0, 0.885f), at(0.12f, 0.862f)}), {1, size * 0.035f, 1}),
                 Mix(hair, Hex(0xFFE8DC), 0.55f).Faded(0.5f), 3);
    // Evening light along the side of the sun.
    picture.Fill(Path::Stroke(Curve({at(0.09f, 0.955f), at(0.185f, 0.86f), at(0.20f, 0.72f), at(0.165f, 0.61f)}),
                              {0.6f, size * 0.016f, size * 0.014f, 0.6f}),
                 rim.Faded(0.8f), 1);

    const Color ribbon = kEvening.Tone(Hex(0xFFF2E0), 0.95f);
    switch (girl.style)
    {
    case Friend::Ponytail:
        lock({{0.0f, 0.84f}, {0.13f, 0.80f}, {0.17f, 0.60f}, {0.10f, 0.36f}},
             {size * 0.09f, size * 0.14f, size * 0.12f, size * 0.02f});
        picture.Fill(Path::Ellipse(at(0.02f, 0.845f), size * 0.035f, size * 0.05f), ribbon);
        break;
    case Friend::Braids:
        for (const float side : {-1.0f, 1.0f})
        {
            for (int knot = 0; knot < 6; ++knot)
                picture.Fill(Path::Ellipse(at(side * (0.135f - 0.008f * static_cast<float>(knot)),
                                              0.57f - 0.062f * static_cast<float>(knot)),
                                           size * 0.044f, size * 0.042f),
                             lit(hairDark, hair));
            picture.Fill(Path::Ellipse(at(side * 0.095f, 0.205f), size * 0.026f, size * 0.022f), ribbon);
        }
        break;
    case Friend::Buns:
        for (const float side : {-1.0f, 1.0f})
            picture.Fill(Path::Ellipse(at(side * 0.16f, 0.955f), size * 0.075f, size * 0.07f), lit(hairDark, hair));
        break;
    case Friend::Hood:
        picture.Fill(
            Path::Blob({at(-0.22f, 0.66f), at(-0.20f, 0.87f), at(-0.05f, 1.03f), at(0.05f, 1.03f), at(0.20f, 0.87f),
                        at(0.22f, 0.66f), at(0.15f, 0.46f), at(0, 0.41f), at(-0.15f, 0.46f)}),
            lit(coatDark, coat));
        break;
    default:
        break;
    }
}

} // namespace

Picture PaintSevenFriends()
{
    Picture picture = PaintQuaySide();
    const Friend friends[] = {
        {Hex(0x8A5A3C), Hex(0x7FB0E0), 196, Friend::Braids, 0.10f},
        {Hex(0xE8C878), Hex(0x86C47A), 184, Friend::Short, -0.06f},
        {Hex(0xB04C40), Hex(0xF0A050), 190, Friend::Ponytail, 0.05f},
        {Hex(0x4C4668), Hex(0xB89CE0), 188, Friend::Long, -0.10f},
        {Hex(0xD89058), Hex(0xF4DC70), 176, Friend::Buns, 0.12f},
        {Hex(0xE8A0B4), Hex(0xF080A8), 192, Friend::Waves, -0.05f},
        {Hex(0x9ED0C4), Hex(0x58B8A0), 172, Friend::Hood, -0.08f},
    };
    float x = 232;
    for (const Friend& girl : friends)
    {
        PaintFriend(picture, {x, 642}, girl);
        x += 136;
    }
    return picture;
}

} // namespace sampledata
