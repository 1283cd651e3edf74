#include "sampledata/sprite/SpriteFigure.h"

#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

namespace sampledata
{

namespace
{

using paint::Color;
using paint::Hex;
using paint::Path;

// What only a large figure shows; her model in Sample/Models/People.txt wears the same.
enum class Hair
{
    Short,
    Tail,
    Mane,
    Bun,
};

enum class Gear
{
    None,
    Headband,
    Glasses,
    Bow,
    Beret,
    Leaves,
    Cap,
};

struct Look
{
    std::string_view name;
    int character;
    std::uint32_t hair;
    std::uint32_t dress;
    std::uint32_t trim;
    std::uint32_t iris;
    float hairLength; // of the tail at the back; 0 is cut short
    Hair style;
    Gear gear;
    bool hasBeard = false;
};

constexpr Look kLooks[] = {
    {"soriha", 28, 0xC8603C, 0x3C6E9C, 0xF0D890, 0xE0A040, 15, Hair::Tail, Gear::None},
    {"miruse", 29, 0x6A4A38, 0x5C8C5A, 0xE8E0C8, 0x6CA060, 0, Hair::Short, Gear::Headband},
    {"tabina", 32, 0xE8C878, 0xA84C5C, 0xF8F0E0, 0x4C88C8, 20, Hair::Tail, Gear::Beret},
    {"yomeri", 30, 0x4C4C70, 0x7C6CA8, 0xD8D0F0, 0x9C80D8, 22, Hair::Mane, Gear::Glasses},
    {"kaseri", 33, 0x8C5C30, 0xD89040, 0xFFF0D0, 0xC87838, 10, Hair::Bun, Gear::Headband},
    {"rinoha", 31, 0xE87898, 0xF4E8F0, 0xE85878, 0x48A0C8, 18, Hair::Tail, Gear::Bow},
    {"uro", 34, 0xB8D0D0, 0x4C7C78, 0xE0F0C0, 0x58B090, 24, Hair::Mane, Gear::Leaves},
    {"kiyane", 35, 0xE8E8F0, 0x34486C, 0xC89850, 0x687898, 0, Hair::Short, Gear::Cap, true},
};

constexpr std::pair<const char*, Mood> kMoods[] = {
    {"normal", Mood::Normal}, {"smile", Mood::Smile}, {"worry", Mood::Worry}, {"surprise", Mood::Surprise}};

constexpr std::uint32_t kSkin = 0xFCE0C8;
constexpr std::uint32_t kLine = 0x3C2C38;
constexpr std::uint32_t kEyes = 0x38283C;
constexpr std::uint32_t kLips = 0xB84848;

// Turns places of the figure (to its right, forward, up) into places on the picture, seen from above at
// a slant.
class Stage
{
public:
    Stage(PointF origin, float degrees)
        : m_origin(origin), m_sine(std::sin(degrees * paint::kPi / 180)), m_cosine(std::cos(degrees * paint::kPi / 180))
    {
    }

    PointF At(float right, float forward, float up) const
    {
        return {m_origin.x + right * m_cosine + forward * m_sine, m_origin.y + 0.4f * Near(right, forward) - up};
    }

    // How much nearer to the viewer than the figure's middle.
    float Near(float right, float forward) const { return right * m_sine - forward * m_cosine; }

private:
    PointF m_origin;
    float m_sine;
    float m_cosine;
};

class Figure
{
public:
    Figure(paint::Picture& picture, PointF origin, const Look& look, const FigurePose& pose)
        : m_picture(picture), m_origin(origin), m_size(pose.size), m_stage(origin, pose.direction), m_look(look),
          m_mood(pose.mood), m_lids(pose.lids), m_jaw(pose.jaw),
          m_swing(pose.phase >= 0 ? std::sin(pose.phase * 2 * paint::kPi) : 0),
          m_bounce(pose.phase >= 0 ? std::abs(std::cos(pose.phase * 2 * paint::kPi)) * 1.5f : 0)
    {
    }

    void Paint()
    {
        Draw(Round(m_stage.At(0, 0, 0), 13, 5), Hex(0x1C2030, 0.35f), 4);
        if (m_mood != Mood::None)
        {
            Portrait();
            return;
        }
        // Of each pair, the farther one comes first.
        const float far = m_stage.Near(1, 0) < 0 ? 1 : -1;
        const bool isTailInFront = m_stage.Near(0, -1) > 0.3f;
        Leg(far);
        Leg(-far);
        if (!isTailInFront)
            Tail();
        Arm(far);
        Dress();
        Arm(-far);
        Head();
        if (isTailInFront)
            Tail();
    }

private:
    // Large, and more or less from the front.
    void Portrait()
    {
        BackHair();
        for (const float side : {-1.0f, 1.0f})
        {
            Leg(side);
            Arm(side);
        }
        Dress();
        Head();
        if (!m_look.hasBeard)
            for (const float side : {-1.0f, 1.0f})
                Fill(Lock({{side * 12.2f, -5}, {side * 13.2f, 4}, {side * 11.4f, 13.5f}}, {1, 3.6f, 0.3f}),
                     m_look.hair);
        Headgear();
    }

    // From the middle of the head; x grows towards its back.
    PointF OnHead(PointF place) const
    {
        const PointF centre = m_stage.At(0, 0, 50 + m_bounce);
        const float back = m_stage.At(0, 1, 0).x > m_origin.x ? -1 : 1;
        return {centre.x + back * place.x, centre.y + place.y};
    }

    std::vector<PointF> OnHead(std::initializer_list<PointF> places) const
    {
        std::vector<PointF> points;
        for (const PointF& place : places)
            points.push_back(OnHead(place));
        return points;
    }

    Path Lock(std::initializer_list<PointF> line, std::initializer_list<float> widths) const
    {
        return Path::Stroke(paint::Curve(OnHead(line)), widths);
    }

    Path Patch(std::initializer_list<PointF> outline) const { return Path::Blob(OnHead(outline)); }

    void BackHair()
    {
        const float length = m_look.hairLength;
        if (m_look.style == Hair::Tail)
        {
            Fill(Lock({{10, -11}, {16.5f, -9.5f}, {18.5f, 1}, {16.5f, length * 0.6f}, {18, length}}, {4, 7.5f, 0.4f}),
                 m_look.hair);
            Fill(Round(OnHead(PointF{11.4f, -10.6f}), 2.2f, 2.6f), m_look.trim);
        }
        else if (m_look.style == Hair::Mane)
            Fill(Patch({{-14, -4},
                        {-15.6f, 12},
                        {-14, length},
                        {-8, length - 1},
                        {8, length - 1},
                        {14, length},
                        {15.6f, 12},
                        {14, -4}}),
                 m_look.hair);
        else if (m_look.style == Hair::Bun)
            Fill(Round(OnHead(PointF{12.5f, -9.5f}), 5.6f, 5.6f), m_look.hair);
    }

    void Headgear()
    {
        switch (m_look.gear)
        {
        case Gear::Headband:
            Fill(Lock({{-13, -6}, {-7.5f, -10.4f}, {0, -11.6f}, {7.5f, -10.4f}, {13, -6}}, {1.6f, 2.8f, 1.6f}),
                 m_look.trim);
            break;
        case Gear::Glasses:
            for (const float side : {-1.0f, 1.0f})
                Draw(EdgeOf(Round(m_stage.At(side * 4.6f, 8, 48.9f + m_bounce), 3.7f, 3.5f), 0.45f), Hex(0x8C6C48));
            Arc(m_stage.At(0, 8, 49.4f + m_bounce), 0.9f, 0.3f, 0.6f, 0x8C6C48);
            break;
        case Gear::Bow:
            Fill(Patch({{9, -12}, {2.5f, -13}, {4.5f, -18.5f}}), 0xFFF6E0);
            Fill(Patch({{9, -12}, {15.5f, -12.5f}, {12.5f, -6.5f}}), 0xFFF6E0);
            Fill(Round(OnHead(PointF{9, -12}), 1.5f, 1.5f), m_look.trim);
            break;
        case Gear::Beret:
            Fill(Patch({{-12, -9.5f}, {-8, -15.5f}, {4, -17.5f}, {14, -12.5f}, {13.5f, -7}, {1, -10.2f}}),
                 m_look.dress);
            Fill(Round(OnHead(PointF{2, -18}), 1.3f, 1.3f), m_look.trim);
            break;
        case Gear::Leaves:
            Fill(Patch({{8, -10}, {8.5f, -15}, {12.5f, -17.5f}, {12, -12.5f}}), 0x8CC880);
            Fill(Patch({{8.5f, -9.5f}, {12.5f, -11.5f}, {17, -9.5f}, {12.5f, -7.5f}}), 0x6CB08C);
            Fill(Round(OnHead(PointF{8, -9.6f}), 1.5f, 1.5f), 0xFFD678);
            break;
        case Gear::Cap:
            Fill(Patch({{-13, -7.5f}, {-13.5f, -14}, {0, -17.5f}, {13.5f, -14}, {13, -7.5f}, {0, -8.5f}}),
                 m_look.dress);
            Fill(Lock({{-13.5f, -6.5f}, {-2, -7.6f}, {12.5f, -7}}, {1.6f, 3, 1.2f}), 0x202838);
            Fill(Round(OnHead(PointF{-2, -12.6f}), 1.7f, 1.7f), m_look.trim);
            break;
        case Gear::None:
            break;
        }
    }

    void Draw(const Path& shape, const paint::Brush& brush, float softness = 0, paint::Blend blend = paint::Blend::Over)
    {
        const auto scaled = [&](float x, float y) {
            return brush(m_origin.x + (x - m_origin.x) / m_size, m_origin.y + (y - m_origin.y) / m_size);
        };
        m_picture.Fill(shape.Scaled(m_origin, m_size, m_size), scaled, softness * m_size, blend);
    }

    // As round as its size asks for.
    Path Round(PointF centre, float radiusX, float radiusY) const
    {
        return Path::Ellipse(centre, radiusX * m_size, radiusY * m_size).Scaled(centre, 1 / m_size, 1 / m_size);
    }

    float Line(float width) const { return width / std::sqrt(m_size); }

    // A shape with a dark line around it, lit from above.
    void Fill(const Path& shape, std::uint32_t color)
    {
        Draw(EdgeOf(shape, Line(2.2f)), Hex(kLine));
        const RectF area = shape.Bounds();
        Draw(shape,
             paint::Vertical(area.top, area.bottom,
                             {Mix(Hex(color), Hex(0xFFFFFF), 0.18f), Hex(color), Mix(Hex(color), Hex(kLine), 0.25f)}));
    }

    void Leg(float side)
    {
        const float step = side * m_swing * 6;
        const float lift = std::max(0.0f, side * m_swing) * 2;
        const PointF hip = m_stage.At(side * 4, 0, 16 + m_bounce);
        const PointF foot = m_stage.At(side * 4, step, 3 + lift);
        Fill(Path::Stroke({hip, foot}, {6, 5}), kSkin);
        const PointF toe = m_stage.At(side * 4, step + 3, 2 + lift);
        Fill(Path::Stroke({foot, toe}, {7, 6}), 0x74483C);
    }

    void Arm(float side)
    {
        const float reach = -side * m_swing * 7;
        const PointF shoulder = m_stage.At(side * 6, 0, 32 + m_bounce);
        const PointF hand = m_stage.At(side * 11, reach, 20 + m_bounce + std::abs(reach) * 0.3f);
        Fill(Path::Stroke({shoulder, hand}, {6, 5}), m_look.dress);
        Fill(Round(hand, 2.6f, 2.6f), kSkin);
    }

    void Dress()
    {
        const PointF neck = m_stage.At(0, 0, 36 + m_bounce);
        const PointF hem = m_stage.At(0, -m_swing * 0.5f, 12 + m_bounce * 0.5f);
        const float sway = m_swing * 1.2f;
        Fill(Path::Blob({{neck.x, neck.y},
                         {neck.x + 6, neck.y + 4},
                         {neck.x + 7, neck.y + 12},
                         {hem.x + 13 + sway, hem.y - 1},
                         {hem.x + sway, hem.y + 3},
                         {hem.x - 13 + sway, hem.y - 1},
                         {neck.x - 7, neck.y + 12},
                         {neck.x - 6, neck.y + 4}}),
             m_look.dress);
        Draw(Path::Stroke(
                 paint::Curve(
                     {{hem.x - 12 + sway, hem.y - 3}, {hem.x + sway, hem.y + 0.5f}, {hem.x + 12 + sway, hem.y - 3}}),
                 {2.2f}),
             Hex(m_look.trim), 0, paint::Blend::Inside);
        if (m_mood != Mood::None)
            Buttons();
        // A scarf, since it is windy on the cape.
        Fill(Round({neck.x, neck.y + 2}, 8, 3.5f), m_look.trim);
    }

    void Buttons()
    {
        if (m_stage.Near(0, 1) < 0.5f)
            return;
        for (const float up : {28.5f, 24.5f, 20.5f})
            Fill(Round(m_stage.At(0, 5, up + m_bounce), 0.7f, 0.7f), m_look.trim);
    }

    void Tail()
    {
        if (m_look.hairLength == 0)
            return;
        const PointF top = m_stage.At(0, -10, 56 + m_bounce);
        const PointF middle = m_stage.At(m_swing * 1.5f, -16, 53 + m_bounce - m_look.hairLength * 0.5f);
        const PointF end = m_stage.At(m_swing * 3, -14, 50 + m_bounce - m_look.hairLength);
        Fill(Path::Stroke(paint::Curve({top, middle, end}), {6, 10, 2}), m_look.hair);
    }

    void Head()
    {
        const PointF centre = m_stage.At(0, 0, 50 + m_bounce);
        const float facing = m_stage.Near(0, 1); // 1: towards the viewer
        Fill(Round(centre, 14.5f, 14), m_look.hair);

        // The face is a window in the hair that wanders around the head.
        const PointF face = m_stage.At(0, 7, 47.5f + m_bounce);
        if (facing > -0.5f)
        {
            const float width = 11.5f * std::sqrt(std::clamp(0.35f + 0.65f * (facing + 0.5f) / 1.5f, 0.0f, 1.0f));
            const Path skin = Round({centre.x + (face.x - centre.x) * 0.8f, face.y + 1 - 2.8f * facing}, width, 9.5f);
            Draw(skin, paint::Vertical(face.y - 9, face.y + 9, {Hex(0xF4CDB4), Hex(kSkin), Hex(0xF8D0B8)}), 0,
                 paint::Blend::Inside);
            for (const float side : {-1.0f, 1.0f})
            {
                if (m_stage.Near(side * 4.6f, 8) < -1.5f)
                    continue;
                Eye(m_stage.At(side * 4.6f, 8, 48.9f + m_bounce));
                const PointF cheek = m_stage.At(side * 6, 7, 44 + m_bounce);
                Draw(Round(cheek, 2.2f, 1.3f), Hex(0xF08C84, 0.5f), 1, paint::Blend::Inside);
            }
            if (m_look.hasBeard)
                Beard();
            if (m_mood != Mood::None)
                Mouth(m_stage.At(0, 8.5f, 43 + m_bounce));
            Fringe(centre, facing);
            if (m_mood != Mood::None)
                Brows();
            Draw(EdgeOf(Round(centre, 15, 14.5f), Line(1.1f)), Hex(kLine));
        }
        // Light on the hair.
        Draw(Path::Stroke(
                 paint::Curve(
                     {{centre.x - 8, centre.y - 7}, {centre.x - 1, centre.y - 10.5f}, {centre.x + 6, centre.y - 8.5f}}),
                 {0.6f, 2.4f, 0.6f}),
             Hex(0xFFFFFF, 0.35f), 1, paint::Blend::Inside);
    }

    void Eye(PointF eye)
    {
        if (m_mood == Mood::None)
        {
            Draw(Round(eye, 1.7f, 2.9f), Hex(kEyes));
            Draw(Round({eye.x - 0.5f, eye.y - 1.1f}, 0.7f, 0.9f), Hex(0xFFFFFF));
        }
        else if (m_mood == Mood::Smile)
            Arc(eye, 2, 1.8f, 1, kEyes);
        else if (m_lids >= 2)
            Arc({eye.x, eye.y + 1.2f}, 2, -0.8f, 0.8f, kEyes);
        else
            OpenEye(eye);
    }

    // A lid that comes down presses the eye against its lower edge.
    void OpenEye(PointF eye)
    {
        const float width = m_mood == Mood::Surprise ? 2.05f : 1.8f;
        const float open = m_mood == Mood::Surprise ? 2.9f : 2.6f;
        const float height = m_lids == 0 ? open : open * 0.55f;
        const PointF middle{eye.x, eye.y + open - height};
        Draw(Round(middle, width, height), Hex(kEyes));
        Draw(Round({middle.x, middle.y + height * 0.12f}, width * 0.8f, height * 0.76f),
             paint::Vertical(middle.y - height * 0.6f, middle.y + height,
                             {Hex(kEyes), Hex(m_look.iris), Mix(Hex(m_look.iris), Hex(0xFFFFFF), 0.55f)}));
        Draw(Round(middle, width * 0.38f, height * 0.42f), Hex(kEyes));
        Arc({middle.x, middle.y - height * 0.72f}, width * 1.2f, height * 0.42f, 0.9f, kEyes);
        Draw(Round({middle.x - width * 0.35f, middle.y - height * 0.35f}, 0.6f, height * 0.26f), Hex(0xFFFFFF));
        Draw(Round({middle.x + width * 0.4f, middle.y + height * 0.45f}, 0.26f, 0.26f), Hex(0xFFFFFF, 0.8f));
    }

    void Mouth(PointF mouth)
    {
        const float jaw = static_cast<float>(m_jaw);
        if (m_mood == Mood::Smile)
            OpenMouth(Path::Blob({{mouth.x - 1.7f, mouth.y - 0.5f},
                                  {mouth.x + 1.7f, mouth.y - 0.5f},
                                  {mouth.x, mouth.y + 0.6f + jaw * 0.6f}}));
        else if (m_mood == Mood::Surprise)
            OpenMouth(Round({mouth.x, mouth.y + jaw * 0.2f}, 0.7f + jaw * 0.2f, 0.7f + jaw * 0.3f));
        else if (m_jaw > 0)
            OpenMouth(Round({mouth.x, mouth.y + jaw * 0.2f}, 1 + jaw * 0.15f, jaw * 0.55f));
        else
            Arc(mouth, 1.4f, m_mood == Mood::Worry ? 0.5f : -0.6f, 0.6f, kLips);
    }

    void OpenMouth(const Path& shape)
    {
        const RectF area = shape.Bounds();
        Draw(shape, paint::Vertical(area.top, area.bottom, {Hex(0x7C2C38), Hex(kLips), Hex(0xF09088)}));
    }

    // A short line that rises to its middle.
    void Arc(PointF middle, float width, float rise, float thickness, std::uint32_t color)
    {
        const float end = middle.y + rise / 2;
        const std::vector<PointF> line =
            paint::Curve({{middle.x - width, end}, {middle.x, end - rise}, {middle.x + width, end}});
        Draw(Path::Stroke(line, {thickness / 2, thickness, thickness / 2}), Hex(color));
    }

    void Brows()
    {
        const float lift = m_mood == Mood::Surprise ? 0.9f : 0;
        const float slant = m_mood == Mood::Worry ? 1.4f : 0;
        for (const float side : {-1.0f, 1.0f})
        {
            const float up = 53.4f + lift + m_bounce;
            const PointF inner = m_stage.At(side * 2.8f, 8, up + slant);
            const PointF middle = m_stage.At(side * 4.6f, 8, up + 0.45f);
            const PointF outer = m_stage.At(side * 6.4f, 7.5f, up - 0.3f);
            Draw(Path::Stroke(paint::Curve({inner, middle, outer}), {0.5f, 0.5f, 0.25f}),
                 Mix(Hex(m_look.hair), Hex(kLine), 0.65f));
        }
    }

    void Beard()
    {
        const PointF chin = m_stage.At(0, 7, 38 + m_bounce);
        Fill(Path::Blob({{chin.x - 9, chin.y - 6},
                         {chin.x, chin.y - 2.2f},
                         {chin.x + 9, chin.y - 6},
                         {chin.x + 6, chin.y + 4},
                         {chin.x, chin.y + 8},
                         {chin.x - 6, chin.y + 4}}),
             m_look.hair);
    }

    void Fringe(PointF centre, float facing)
    {
        const PointF front = m_stage.At(0, 10, 56 + m_bounce);
        const float width = 6 + 5 * std::max(facing, 0.0f);
        for (const float lock : {-1.0f, -0.35f, 0.35f, 1.0f})
        {
            const PointF tip{front.x + lock * width, front.y + (m_mood == Mood::None ? 4.5f : 2) + std::abs(lock) * 3};
            const PointF root{centre.x + lock * width * 0.5f, centre.y - 11};
            Draw(Path::Stroke(paint::Curve({root, {(root.x + tip.x) / 2 + lock * 1.5f, (root.y + tip.y) / 2}, tip}),
                              {7, 6.5f, 1}),
                 Hex(m_look.hair), 0, paint::Blend::Inside);
        }
    }

    paint::Picture& m_picture;
    PointF m_origin;
    float m_size;
    Stage m_stage;
    const Look& m_look;
    Mood m_mood;
    int m_lids;
    int m_jaw;
    float m_swing;  // -1 to 1: the right leg is behind or in front
    float m_bounce; // pixels up
};

} // namespace

Mood FindMood(std::string_view expression)
{
    const auto mood = std::ranges::find_if(kMoods, [&](const auto& row) { return row.first == expression; });
    return mood != std::end(kMoods) ? mood->second : Mood::None;
}

void PaintFigure(paint::Picture& picture, PointF origin, int character, const FigurePose& pose)
{
    const auto look = std::ranges::find(kLooks, character, &Look::character);
    if (look == std::end(kLooks))
        throw std::runtime_error("character " + std::to_string(character) + " has no figure");
    Figure(picture, origin, *look, pose).Paint();
}

void PaintFigure(paint::Picture& picture, PointF origin, SpriteWords& words)
{
    const std::string& name = words.Word("the name");
    const auto look = std::ranges::find(kLooks, name, &Look::name);
    if (look == std::end(kLooks))
        words.Fail("no figure is called " + name);
    FigurePose pose;
    pose.direction = words.Number("the direction");
    pose.phase = words.Number("the phase");
    pose.size = words.Take("size") ? words.Number("how many times as large") : 1;
    pose.mood = FindMood(words.Peek());
    if (pose.mood != Mood::None)
        words.Word("the expression");
    pose.lids = words.Take("lids") ? words.Integer("how far the eyes are closed") : 0;
    pose.jaw = words.Take("jaw") ? words.Integer("how far the mouth is open") : 0;
    if (words.Take("at"))
    {
        origin.x += words.Number("x");
        origin.y += words.Number("y");
    }
    words.End();
    Figure(picture, origin, *look, pose).Paint();
}

} // namespace sampledata
