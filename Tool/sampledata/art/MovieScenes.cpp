/*
 * Films two painted pictures by reading them anew for each frame. The picture is painted once,
 * when the movie is made, and kept as a Plate, which the frame function shares. For a frame, Shoot
 * asks a function for the colour of each pixel; that function decides which place of the plate to
 * read and what light to add. The results are opaque.
 */
#include "sampledata/art/Movies.h"

#include "sampledata/art/Pictures.h"

#include <algorithm>
#include <cmath>
#include <memory>

// Movies that fill the screen: a painted picture that lives.

namespace sampledata
{
namespace
{

using namespace paint;

// A picture that can be read between its pixels.
class Plate
{
public:
    explicit Plate(const Picture& picture)
        : m_width(picture.Width()), m_height(picture.Height()), m_pixels(picture.Pixels())
    {
    }

    Color At(float x, float y) const
    {
        // The limit lies a little more than one pixel before the end, because the pixels to the
        // right and below are read too. At a width of 1280, x ends at 1278.99 and reads columns
        // 1278 and 1279. Places outside repeat the edge.
        x = std::clamp(x, 0.0f, static_cast<float>(m_width) - 1.01f);
        y = std::clamp(y, 0.0f, static_cast<float>(m_height) - 1.01f);
        const std::uint32_t* const upper =
            &m_pixels[static_cast<std::size_t>(y) * m_width + static_cast<std::size_t>(x)];
        const std::uint32_t* const lower = upper + m_width;
        const float across = x - std::floor(x);
        const float down = y - std::floor(y);
        // At a whole coordinate the neighbour has no part in the colour, so a still picture is
        // read quickly and stays sharp.
        const Color color = across == 0 ? Read(upper[0]) : Mix(Read(upper[0]), Read(upper[1]), across);
        return down == 0 ? color : Mix(color, Mix(Read(lower[0]), Read(lower[1]), across), down);
    }

private:
    // Drops the alpha, so the plate counts as opaque everywhere.
    static Color Read(std::uint32_t pixel) { return Hex(pixel & 0xFFFFFF); }

    int m_width;
    int m_height;
    std::vector<std::uint32_t> m_pixels;
};

std::uint32_t ToPixel(const Color& color)
{
    const auto byte = [](float value) {
        // Light may push a channel above 1, which the clamp takes back. Adding 0.5 rounds to the
        // nearest value: 0.5 becomes 128.
        return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
    };
    return 0xFF000000 | byte(color.r) << 16 | byte(color.g) << 8 | byte(color.b);
}

template <class Shade>
std::vector<std::uint32_t> Shoot(int width, int height, Shade shade)
{
    std::vector<std::uint32_t> pixels;
    pixels.reserve(std::size_t(width) * height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.push_back(ToPixel(shade(static_cast<float>(x), static_cast<float>(y))));
    return pixels;
}

// How much of a turning beam is seen at a place, from its lamp on. It is short and wide when it looks at us.
float BeamAt(float dx, float dy, float turn)
{
    // The beam turns level and is seen from the side, so the cosine tells which side of the lamp
    // it points to and how long it looks. Places on the other side get nothing.
    const float along = dx * std::cos(turn);
    if (along <= 0)
        return 0;
    const float reach = std::abs(std::cos(turn));
    const float width = 5 + along * (0.10f + 0.25f * (1 - reach));
    // Measured from a middle line that sinks by 7 in 100; 1 is the rim of the beam.
    const float across = std::abs(dy - 0.07f * along) / width;
    // Pointing straight sideways, the middle of the beam has half its strength at 740 pixels: 1 /
    // (1 + 740 / 740). Pointing at us, it has that after 40.
    return across >= 1 ? 0 : (1 - across * across) / (1 + along / (700 * reach + 40));
}

} // namespace

Movie PaintLighthouseMovie()
{
    // Shared, so that copies of the frame function do not copy the plate.
    const auto night = std::make_shared<Plate>(PaintQuayNight());
    Movie movie{1280, 720, 110, 20};
    movie.paint = [night](int frame) {
        const float second = static_cast<float>(frame) / 20;
        // Half light in frames 20, 21, 24 and 25, dark between them; from 1.4 seconds on the lamp
        // comes up slowly and stays.
        const bool flickers = second > 0.9f && second < 1.4f && frame % 4 < 2;
        const float light = flickers ? 0.5f : Ease(1.4f, 2.2f, second);
        const float turn = 2.6f + second * 1.5f;
        const PointF lamp{1095, 178};

        // The light around the lamp, by distance; it is large when the beam passes over us.
        const float glance = std::pow(std::max(std::sin(turn), 0.0f), 12.0f);
        std::vector<float> glow;
        // One entry for each whole distance, so the exponentials are not worked out for each
        // pixel. The corner farthest from the lamp is about 1221 away, within the 1400 entries; a
        // lamp or a picture of other measures needs this checked again.
        for (float far = 0; far < 1400; ++far)
            glow.push_back(1.1f * std::exp(-far / 16) +
                           (0.16f + 0.5f * glance) * std::exp(-far / (120 + 260 * glance)));

        return Shoot(1280, 720, [&](float x, float y) {
            // Open water moves; the quay, its lamp and the boats lie still.
            const float fromLamp = std::abs(x - 178);
            float wave = 0;
            if (y > 440 && (x > 790 || (x < 560 && y < 606 && fromLamp > 14)))
            {
                // Falls to 0 at the borders of the water, so that no seam shows between moving and
                // still pixels. Ease with its ends swapped falls instead of rising.
                const float edge =
                    x > 790 ? Ease(790, 850, x) : Ease(560, 500, x) * Ease(606, 580, y) * Ease(14, 30, fromLamp);
                wave = 2.4f * edge * Ease(440, 500, y) * std::sin(y * 0.32f + 3 * std::sin(y * 0.05f) - second * 4.2f);
            }
            const Color base = night->At(x + wave, y);
            if (light == 0)
                return base;
            const float dx = x - lamp.x;
            const float dy = y - lamp.y;
            // Two beams point opposite ways, one for each side of the lamp.
            const float beams = BeamAt(dx, dy, turn) + BeamAt(dx, dy, turn + kPi);
            const float shine = light * (0.42f * beams + glow[static_cast<std::size_t>(std::sqrt(dx * dx + dy * dy))]);
            // Less green and blue than red makes the light warm. Sums above 1 are cut off in
            // ToPixel.
            return Color{base.r + shine, base.g + shine * 0.92f, base.b + shine * 0.74f};
        });
    };
    return movie;
}

Movie PaintMarketMovie()
{
    const auto market = std::make_shared<Plate>(PaintMarket());
    Movie movie{640, 360, 100, 25};
    movie.paint = [market](int frame) {
        // Divided by 99, not 100, so that the last frame is exactly 1.
        const float part = static_cast<float>(frame) / 99;
        // Pixels of the plate for one of the movie, from about 1.95 down to 1.20. The easing
        // begins before 0 and ends after 1, so the walk is already under way in the first frame
        // and has not stopped in the last.
        const float zoom = 2 - 0.85f * Ease(-0.2f, 1.2f, part);
        const float step = 2.5f * std::sin(part * 8 * kPi); // somebody walks
        return Shoot(640, 360, [&](float x, float y) {
            // The steps grow as the view comes closer: their factor rises from about 0.05 to 0.80.
            return market->At(640 + (x - 320) * zoom, 352 + (y - 180) * zoom + step * (2 - zoom));
        });
    };
    return movie;
}

} // namespace sampledata
