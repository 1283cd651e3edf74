/*
 * Paints one person, standing or walking, out of plain shapes in the colours of a small table.
 * PaintFigure reads the words of a line and makes a Figure, which turns the direction into a Stage
 * and the phase into two numbers, a swing and a bounce. The body parts ask the Stage for their
 * places, so no direction needs a drawing of its own. Nothing is sorted by depth while painting:
 * the order of calls in Figure::Paint decides what covers what.
 */
#include "sampledata/sprite/SpriteFigure.h"

#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <cmath>

namespace sampledata
{

namespace
{

using paint::Color;
using paint::Hex;
using paint::Path;

// The rows of kLooks fill this by position, so a new field belongs at the end or into every row.
// Colours are 0xRRGGBB.
struct Look
{
    std::string_view name;
    std::uint32_t hair;
    std::uint32_t dress;
    std::uint32_t trim;
    float hairLength; // of the tail at the back; 0 is cut short
    bool hasBeard = false;
};

// The first value is the word a `figure` line must give, letter for letter. Rows that leave out
// the last value have no beard.
constexpr Look kLooks[] = {
    {"soriha", 0xC8603C, 0x3C6E9C, 0xF0D890, 15}, {"miruse", 0x6A4A38, 0x5C8C5A, 0xE8E0C8, 0},
    {"tabina", 0xE8C878, 0xA84C5C, 0xF8F0E0, 20}, {"yomeri", 0x4C4C70, 0x7C6CA8, 0xD8D0F0, 22},
    {"kaseri", 0x8C5C30, 0xD89040, 0xFFF0D0, 10}, {"rinoha", 0xE87898, 0xF4E8F0, 0xE85878, 18},
    {"uro", 0xB8D0D0, 0x4C7C78, 0xE0F0C0, 24},    {"kiyane", 0xE8E8F0, 0x34486C, 0xC89850, 0, true},
};

constexpr std::uint32_t kSkin = 0xFCE0C8;
constexpr std::uint32_t kLine = 0x3C2C38;
constexpr std::uint32_t kEyes = 0x38283C;

// Turns places of the figure (to its right, forward, up) into places on the picture, seen from above at
// a slant.
class Stage
{
public:
    Stage(PointF origin, float degrees)
        : m_origin(origin), m_sine(std::sin(degrees * paint::kPi / 180)), m_cosine(std::cos(degrees * paint::kPi / 180))
    {
    }

    // With direction 90, 10 forward is 10 to the right on the picture. With 180 it is 4 down, and
    // her right side is on the picture's left. Height is subtracted in full, because y grows
    // downwards.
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

// Keeps references to the picture and the look, so both must outlive it. Heights are pixels above
// the feet.
class Figure
{
public:
    // A phase below 0 stands.
    Figure(paint::Picture& picture, PointF origin, const Look& look, float direction, float phase)
        : m_picture(picture), m_stage(origin, direction), m_look(look),
          m_swing(phase >= 0 ? std::sin(phase * 2 * paint::kPi) : 0),
          m_bounce(phase >= 0 ? std::abs(std::cos(phase * 2 * paint::kPi)) * 1.5f : 0)
    {
    }

    void Paint()
    {
        // The shadow lies at height 0 and ignores the bounce, so the body rises and falls above
        // it.
        Draw(Path::Ellipse(m_stage.At(0, 0, 0), 13, 5), Hex(0x1C2030, 0.35f), 4);
        // Of each pair, the farther one comes first.
        const float far = m_stage.Near(1, 0) < 0 ? 1 : -1;
        // Near(0, -1) is the cosine of the direction, so the tail comes last while she is turned
        // less than about 72 degrees from "away". Otherwise the arms, dress and head are painted
        // over it.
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
    void Draw(const Path& shape, const paint::Brush& brush, float softness = 0, paint::Blend blend = paint::Blend::Over)
    {
        m_picture.Fill(shape, brush, softness, blend);
    }

    // A shape with a dark line around it, lit from above.
    void Fill(const Path& shape, std::uint32_t color)
    {
        // The line runs along the outline, and the shape painted next hides its inner half. In the
        // other order it would eat into thin limbs.
        Draw(EdgeOf(shape, 2.2f), Hex(kLine));
        const RectF area = shape.Bounds();
        Draw(shape,
             paint::Vertical(area.top, area.bottom,
                             {Mix(Hex(color), Hex(0xFFFFFF), 0.18f), Hex(color), Mix(Hex(color), Hex(kLine), 0.25f)}));
    }

    void Leg(float side)
    {
        // The sides have opposite signs, so one foot goes forward as the other goes back. At swing
        // 0.5 the right foot is 3 in front and lifted by 1, the left one 3 behind and on the
        // ground.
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
        // Against the leg of the same side, as people walk. The hand also rises at both ends of
        // its swing, by 2.1 at most.
        const float reach = -side * m_swing * 7;
        const PointF shoulder = m_stage.At(side * 6, 0, 32 + m_bounce);
        const PointF hand = m_stage.At(side * 11, reach, 20 + m_bounce + std::abs(reach) * 0.3f);
        Fill(Path::Stroke({shoulder, hand}, {6, 5}), m_look.dress);
        Fill(Path::Ellipse(hand, 2.6f, 2.6f), kSkin);
    }

    void Dress()
    {
        const PointF neck = m_stage.At(0, 0, 36 + m_bounce);
        // The hem takes half of the bounce and the neck all of it, so the dress stretches a little
        // with each step.
        const PointF hem = m_stage.At(0, -m_swing * 0.5f, 12 + m_bounce * 0.5f);
        // Added to x on the picture, not through the Stage, so the hem sways sideways whatever the
        // direction.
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
        // A scarf, since it is windy on the cape.
        Fill(Path::Ellipse({neck.x, neck.y + 2}, 8, 3.5f), m_look.trim);
    }

    void Tail()
    {
        // Length 0 must leave here, since the stroke below would still paint a short tail.
        if (m_look.hairLength == 0)
            return;
        // The places are behind the head, and the sway doubles from the middle to the end. With
        // length 20 and no bounce, the tail goes from height 56 over 43 down to 30.
        const PointF top = m_stage.At(0, -10, 56 + m_bounce);
        const PointF middle = m_stage.At(m_swing * 1.5f, -16, 53 + m_bounce - m_look.hairLength * 0.5f);
        const PointF end = m_stage.At(m_swing * 3, -14, 50 + m_bounce - m_look.hairLength);
        Fill(Path::Stroke(paint::Curve({top, middle, end}), {6, 10, 2}), m_look.hair);
    }

    void Head()
    {
        const PointF center = m_stage.At(0, 0, 50 + m_bounce);
        const float facing = m_stage.Near(0, 1); // 1: towards the viewer
        Fill(Path::Ellipse(center, 14.5f, 14), m_look.hair);

        // The face is a window in the hair that wanders around the head.
        const PointF face = m_stage.At(0, 7, 47.5f + m_bounce);
        // Facing is minus the cosine of the direction, so the face shows beyond 60 degrees to
        // either side of "away"; before that there is only hair.
        if (facing > -0.5f)
        {
            // 11.5 towards the viewer, about 8.7 from the side, and 6.8 where the face just comes
            // into view.
            const float width = 11.5f * std::sqrt(std::clamp(0.35f + 0.65f * (facing + 0.5f) / 1.5f, 0.0f, 1.0f));
            // The term 2.8 * facing takes back what the slant adds for 7 forward (0.4 * 7), so the
            // face wanders sideways but keeps its height.
            const Path skin =
                Path::Ellipse({center.x + (face.x - center.x) * 0.8f, face.y + 1 - 2.8f * facing}, width, 9.5f);
            Draw(skin, paint::Vertical(face.y - 9, face.y + 9, {Hex(0xF4CDB4), Hex(kSkin), Hex(0xF8D0B8)}), 0,
                 paint::Blend::Inside);
            for (const float side : {-1.0f, 1.0f})
            {
                // Leaves out the eye and cheek on the far side: at direction 90 the left one has
                // -4.6 and is skipped, the right one 4.6.
                if (m_stage.Near(side * 4.6f, 8) < -1.5f)
                    continue;
                Eye(m_stage.At(side * 4.6f, 8, 48.9f + m_bounce));
                const PointF cheek = m_stage.At(side * 6, 7, 44 + m_bounce);
                Draw(Path::Ellipse(cheek, 2.2f, 1.3f), Hex(0xF08C84, 0.5f), 1, paint::Blend::Inside);
            }
            if (m_look.hasBeard)
                Beard();
            Fringe(center, facing);
            // Goes around the head once more, as face, beard and fringe may have covered the first
            // line.
            Draw(EdgeOf(Path::Ellipse(center, 15, 14.5f), 1.1f), Hex(kLine));
        }
        // Light on the hair.
        Draw(Path::Stroke(
                 paint::Curve(
                     {{center.x - 8, center.y - 7}, {center.x - 1, center.y - 10.5f}, {center.x + 6, center.y - 8.5f}}),
                 {0.6f, 2.4f, 0.6f}),
             Hex(0xFFFFFF, 0.35f), 1, paint::Blend::Inside);
    }

    void Eye(PointF eye)
    {
        Draw(Path::Ellipse(eye, 1.7f, 2.9f), Hex(kEyes));
        Draw(Path::Ellipse({eye.x - 0.5f, eye.y - 1.1f}, 0.7f, 0.9f), Hex(0xFFFFFF));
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

    void Fringe(PointF center, float facing)
    {
        // Painted after the eyes and beard, so the locks fall over them.
        const PointF front = m_stage.At(0, 10, 56 + m_bounce);
        const float width = 6 + 5 * std::max(facing, 0.0f);
        for (const float lock : {-1.0f, -0.35f, 0.35f, 1.0f})
        {
            // The outer locks hang lower than the inner ones, 7.5 against 5.55, which makes the
            // fringe an arch over the face.
            const PointF tip{front.x + lock * width, front.y + 4.5f + std::abs(lock) * 3};
            const PointF root{center.x + lock * width * 0.5f, center.y - 11};
            Draw(Path::Stroke(paint::Curve({root, {(root.x + tip.x) / 2 + lock * 1.5f, (root.y + tip.y) / 2}, tip}),
                              {7, 6.5f, 1}),
                 Hex(m_look.hair), 0, paint::Blend::Inside);
        }
    }

    paint::Picture& m_picture;
    Stage m_stage;
    const Look& m_look;
    float m_swing;  // -1 to 1: the right leg is behind or in front
    float m_bounce; // pixels up
};

} // namespace

void PaintFigure(paint::Picture& picture, PointF origin, SpriteWords& words)
{
    const std::string& name = words.Word("the name");
    const auto look = std::ranges::find(kLooks, name, &Look::name);
    if (look == std::end(kLooks))
        words.Fail("no figure is called " + name);
    const float direction = words.Number("the direction");
    const float phase = words.Number("the phase");
    // Comes before painting, so a line with words left over fails with the picture untouched.
    words.End();
    Figure(picture, origin, *look, direction, phase).Paint();
}

} // namespace sampledata
