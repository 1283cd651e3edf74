/*
 * Draws an eight by eight table in which every kind of shape meets every kind, its own included.
 * Update turns the input into one offset, depth and angle, and Draw applies them to all 64 cells.
 * For each cell DrawPair builds two fresh shapes, places the second, tests them and draws both
 * into the shared m_cell, which is then copied out. Rows choose the still shape and columns the
 * moving one, so two different kinds meet twice with their roles exchanged.
 */
#include "engine/collision/Shapes.h"
#include "engine/graphics/MemorySurface.h"
#include "scenes/Page.h"
#include "scenes/ShapeOutline.h"

#include <cmath>

namespace
{

using namespace collision;

struct Kind
{
    const char* name;
    // Returns a new shape around the origin that the caller owns, so moving or turning it leaves
    // the table untouched.
    std::unique_ptr<CShape> (*make)();
};

// The loops in Draw count to 8 by themselves and have to change along with this table.
const Kind kKinds[] = {
    {"点", [] { return std::unique_ptr<CShape>(new C2DDot(0, 0)); }},
    {"線分", [] { return std::unique_ptr<CShape>(new C2DLineSegment(-14, -10, 14, 10)); }},
    {"円", [] { return std::unique_ptr<CShape>(new CCircle(0, 0, 14)); }},
    {"回転矩形", [] { return std::unique_ptr<CShape>(new CRotatableRect(0, 0, 32, 18, 0x1000)); }},
    {"矩形", [] { return std::unique_ptr<CShape>(new CRect(-15, -10, 15, 10)); }},
    {"球", [] { return std::unique_ptr<CShape>(new CSphere(0, 0, 0, 14)); }},
    {"回転箱",
     [] {
         return std::unique_ptr<CShape>(new CRotatableBox({0, 0, 0}, {32, 18, 20}, 0x1000, 0, 0));
     }},
    {"箱", [] { return std::unique_ptr<CShape>(new CBox(-15, -10, 15, 10, -10, 10)); }},
};

// Every pair of shapes: the light one stands still, the dark one follows the pointer (or circles until
// the mouse moves). The wheel turns it, Up and Down move it in depth. Touching lights the cell, and lying
// wholly inside makes it green.
class ShapesPage final : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        ++m_frame;
        // Once set, this stays set, so the circling does not resume when the mouse rests.
        m_isMouseUsed |= input.now.mouse.position != input.before.mouse.position;
        if (m_isMouseUsed)
        {
            const Point mouse = input.Mouse();
            // Folds the pointer into one cell and measures from its middle, so x runs from -74 to
            // 73. A mouse at x = 332 gives (248 + 14800) % 148 - 74 = 26. The added hundred cells
            // keep the remainder from going negative left of the table.
            m_offset = {(mouse.x - kLeft + kWidth * 100) % kWidth - kWidth / 2,
                        (mouse.y - kTop + kHeight * 100) % kHeight - kHeight / 2};
        }
        else
        {
            const float turn = static_cast<float>(m_frame) / 90;
            // One round takes 2 * pi * 90, or about 565 updates.
            m_offset = {static_cast<int>(42 * std::cos(turn)), static_cast<int>(26 * std::sin(turn))};
        }
        m_angle += input.WheelNotches() * 0x800;
        m_depth += (input.IsDown(host::key::Down) - input.IsDown(host::key::Up));
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(0xFF14181F);
        canvas.Text(8, 6, "奥行 " + std::to_string(m_depth));
        for (int i = 0; i < 8; ++i)
        {
            canvas.Text(kLeft + i * kWidth + 8, 6, kKinds[i].name);
            canvas.Text(8, kTop + i * kHeight + 30, kKinds[i].name);
        }
        for (int row = 0; row < 8; ++row)
        {
            for (int column = 0; column < 8; ++column)
                DrawPair(canvas, row, column);
        }
    }

private:
    static constexpr int kLeft = 84;
    static constexpr int kTop = 28;
    static constexpr int kWidth = 148;
    static constexpr int kHeight = 85;

    void DrawPair(scenes::Canvas& canvas, int row, int column)
    {
        const std::unique_ptr<CShape> still = kKinds[row].make();
        const std::unique_ptr<CShape> moving = kKinds[column].make();
        moving->Rotate(m_angle);
        moving->Move(m_offset.x, m_offset.y, m_depth);
        // Containment is asked first, so its colour wins where both tests hold. Only the moving
        // shape inside the still one counts, not the reverse.
        const std::uint32_t back = moving->IsInside(*still) ? 0xFF2E6048
                                   : moving->IsHit(*still)  ? 0xFF7A5A20
                                                            : 0xFF222A36;

        m_cell.Clear(back);
        // Both shapes shift by the same amount after the tests, from around the origin to the
        // middle of the cell picture, so their position to each other stays as tested.
        still->Move(kWidth / 2, kHeight / 2, 0);
        moving->Move(kWidth / 2, kHeight / 2, 0);
        scenes::DrawShape(m_cell, *still, 0xFFF4ECD8);
        scenes::DrawShape(m_cell, *moving, 0xFF80B8F0);
        // Copying two pixels less each way leaves the canvas background as a line between cells.
        canvas.Copy(kLeft + column * kWidth, kTop + row * kHeight,
                    {m_cell.GetBits(), kWidth - 2, kHeight - 2, m_cell.GetPitch()});
    }

    CMemorySurface m_cell{kWidth, kHeight};
    Point m_offset;
    int m_angle = 0;
    int m_depth = 0;
    int m_frame = 0;
    bool m_isMouseUsed = false;
};

const scenes::PageEntry<ShapesPage> entry("shapes", "Every pair of shapes");

} // namespace
