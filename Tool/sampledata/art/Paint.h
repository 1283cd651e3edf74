#pragma once

#include "base/Geometry.h"

#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

// A small painting kit for the sample game's pictures: shapes with smooth edges, gradients, noise, light.
//
//     paint::Picture picture(64, 64);
//     picture.Fill(paint::Path::Ellipse({32, 32}, 20, 20), paint::Radial({26, 26}, 30, {paint::Hex(0xFFF2D0),
//     paint::Hex(0xD08030)}));
//
// Coordinates are pixels, (0, 0) is the picture's top left corner. The same calls always give the same
// picture. Each picture belongs to one thread; many can be painted at once.
namespace paint
{

constexpr float kPi = 3.14159265f;

struct Color;

// The colour at a place. A Color is a brush too: it is the same everywhere.
using Brush = std::function<Color(float x, float y)>;

struct Color
{
    float r = 0; // 0 to 1, not multiplied by alpha
    float g = 0;
    float b = 0;
    float a = 1;

    Color operator()(float, float) const { return *this; }
    Color Faded(float opacity) const { return {r, g, b, a * opacity}; }
};

Color Hex(std::uint32_t rgb, float alpha = 1);
Color Mix(const Color& from, const Color& to, float part);

// 0 below `from`, 1 above `to`, an even curve between them; `from` may be the larger one.
float Ease(float from, float to, float x);

// Colours in equal steps over 0 to 1, or at the places given.
class Gradient
{
public:
    struct Stop
    {
        float place;
        Color color;
    };

    Gradient(std::initializer_list<Color> colors);
    Gradient(std::initializer_list<Stop> stops) : m_stops(stops) {}

    Color At(float place) const;

private:
    std::vector<Stop> m_stops;
};

Brush Linear(PointF from, PointF to, Gradient gradient);
Brush Vertical(float top, float bottom, Gradient gradient);
Brush Radial(PointF center, float radius, Gradient gradient);

// Random numbers that are the same on every machine.
class Dice
{
public:
    explicit Dice(std::uint32_t seed) : m_state(seed * 747796405u + 2891336453u) {}

    float Next(); // 0 to 1
    float Between(float low, float high) { return low + (high - low) * Next(); }
    int Below(int count) { return static_cast<int>(Next() * static_cast<float>(count)); }
    bool Chance(float probability) { return Next() < probability; }

private:
    std::uint32_t m_state;
};

// Smooth random hills, one unit apart, 0 to 1. Cloudy() adds finer and finer ones.
float Noise(float x, float y, std::uint32_t seed = 0);
float Cloudy(float x, float y, int octaves, std::uint32_t seed = 0);

// A shape made of straight lines and curves. Where parts of it overlap, it stays full; a part that turns
// the other way cuts a hole.
class Path
{
public:
    Path& MoveTo(float x, float y);
    Path& LineTo(float x, float y);
    Path& CurveTo(float x1, float y1, float x2, float y2, float x, float y);
    Path& Add(const Path& other);

    static Path Polygon(std::span<const PointF> points);
    static Path Polygon(std::initializer_list<PointF> points)
    {
        return Polygon(std::span(points.begin(), points.size()));
    }
    // A round shape through all the points.
    static Path Blob(std::span<const PointF> points);
    static Path Blob(std::initializer_list<PointF> points) { return Blob(std::span(points.begin(), points.size())); }
    static Path Rectangle(const RectF& area, float roundness = 0);
    static Path Ellipse(PointF center, float radiusX, float radiusY);
    // A line with round ends that may swell and taper: its width changes evenly from point to point.
    static Path Stroke(std::span<const PointF> points, std::initializer_list<float> widths);
    static Path Stroke(std::initializer_list<PointF> points, std::initializer_list<float> widths)
    {
        return Stroke(std::span(points.begin(), points.size()), widths);
    }

    Path Moved(float dx, float dy) const;
    Path Scaled(PointF center, float scaleX, float scaleY) const;
    Path Turned(PointF center, float angle) const;
    Path Reversed() const; // for holes

    RectF Bounds() const;
    const std::vector<std::vector<PointF>>& Outlines() const { return m_outlines; }

private:
    std::vector<std::vector<PointF>> m_outlines; // closed
};

// Points on a smooth curve through the given ones, for Path::Stroke.
std::vector<PointF> Curve(std::span<const PointF> points);
inline std::vector<PointF> Curve(std::initializer_list<PointF> points)
{
    return Curve(std::span(points.begin(), points.size()));
}

enum class Blend
{
    Over,
    Inside,   // only where the picture is painted already: shading on a figure
    Behind,   // only where it is not
    Add,      // light
    Multiply, // shade
    Erase,
};

class Picture
{
public:
    Picture(int width, int height);

    int Width() const { return m_width; }
    int Height() const { return m_height; }

    // `softness` is the width of the edge in pixels; 0 is sharp and smooth.
    void Fill(const Path& shape, const Brush& brush, float softness = 0, Blend blend = Blend::Over);
    void Fill(const Brush& brush, Blend blend = Blend::Over);
    void Draw(const Picture& picture, float opacity = 1, Blend blend = Blend::Over, int x = 0, int y = 0);

    // A soft light, brightest in its centre.
    void Glow(PointF center, float radius, const Color& color);

    void Blur(float radius);

    // Only what differs from another picture of the same size; the rest is transparent.
    Picture WithoutSame(const Picture& other) const;

    Color At(int x, int y) const;

    // 0xAARRGGBB, rows from the top. Steps between the 256 shades are hidden in a fine grain.
    std::vector<std::uint32_t> Pixels() const;

private:
    using Pixel = std::array<float, 4>; // red, green and blue multiplied by alpha

    static void Mix(Pixel& below, const Color& above, float cover, Blend blend);

    int m_width;
    int m_height;
    std::vector<Pixel> m_pixels;
};

} // namespace paint
