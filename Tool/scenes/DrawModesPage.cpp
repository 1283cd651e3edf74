/*
 * Paints one picture in a grid of cells, one cell for each combination of drawing family and mode,
 * so that the results can be compared side by side. The template parameter picks the geometry of
 * the drawing call at compile time, and three page entries at the end register the three variants.
 * Update changes only the strength; Draw walks the mode table and hands each cell to DrawCell,
 * which composes it on a small shared surface and copies that to the canvas.
 */
#include "scenes/Page.h"
#include "scenes/SurfacePictures.h"
#include "scenes/Surfaces.h"

#include <algorithm>

namespace
{

struct Mode
{
    const char* name;
    std::uint32_t mode;
    // True where the parameter of the drawing call is a colour; such cells get a fixed colour and
    // don't react to the strength.
    bool takesColor;
};

// Draw picks the fading modes by their index in this table, so a row inserted before Alpha would
// shift what they show.
constexpr Mode modes[] = {
    {"Normal", DrawMode::Normal, false},     {"Color", DrawMode::Color, true},
    {"Gray", DrawMode::Gray, false},         {"ColorHalf", DrawMode::ColorHalf, true},
    {"Dither", DrawMode::Dither, false},     {"Dark", DrawMode::Dark, false},
    {"Light", DrawMode::Light, false},       {"Half", DrawMode::Half, false},
    {"Alpha", DrawMode::Alpha, false},       {"Add", DrawMode::Add, false},
    {"Dec", DrawMode::Dec, false},           {"Tint", DrawMode::Tint, true},
    {"AddColor", DrawMode::AddColor, true},  {"Sepia", DrawMode::Sepia, true},
    {"AddTint", DrawMode::AddTint, true},    {"DecTint", DrawMode::DecTint, true},
    {"Negative", DrawMode::Negative, false}, {"Blur", DrawMode::Blur, false},
    {"Shadow", DrawMode::Shadow, false},     {"Multiply", DrawMode::Multiply, false},
    {"AlphaAdd", DrawMode::AlphaAdd, false},
};

enum class Shape
{
    Point,
    Stretched,
    Turned
};

// One picture in every mode of the three families. Up and Down change the strength.
template <Shape shape>
class DrawModesPage final : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        // IsDown makes the strength run while the key is held, 2 for each update, and the limits
        // keep it within 0 to 256.
        if (input.IsDown(host::key::Up))
            m_strength = std::min(m_strength + 2, 256);
        if (input.IsDown(host::key::Down))
            m_strength = std::max(m_strength - 2, 0);
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(0xFF14161C);
        int cell = 0;
        for (const DrawFamily family : {DrawFamily::Blt, DrawFamily::Draw})
        {
            for (const Mode& mode : modes)
                DrawCell(canvas, cell++, family, mode, mode.takesColor ? 0xFF8048 : m_strength);
            // Leaves one cell empty. The 21 modes and this gap fill two rows of 11, so the next
            // family starts at the left edge again.
            ++cell;
        }
        // Indices 5, 6 and 8 are Dark, Light and Alpha. Three steps give strengths 64, 128 and
        // 192; five give 42, 85, 128, 170 and 213. Together they make 11 cells, one full row.
        for (const auto& [mode, strengths] : {std::pair(5, 3), std::pair(6, 3), std::pair(8, 5)})
            for (int i = 1; i <= strengths; ++i)
                DrawCell(canvas, cell++, DrawFamily::Fade, modes[mode], i * 256 / (strengths + 1));
    }

private:
    static constexpr int kColumns = 11;
    static constexpr int kCellWidth = 116;
    static constexpr int kCellHeight = 144;

    void DrawCell(scenes::Canvas& canvas, int cell, DrawFamily family, const Mode& mode, int param)
    {
        // Indexed by the value of DrawFamily, so the order must match that of the enumeration.
        static constexpr const char* families[] = {"Blt", "Draw", "Fade"};
        // Cell 25 lies in column 3 of row 2, which puts it at x = 3 * 116 + 5 = 353 and y = 2 *
        // 144 + 2 = 290.
        const int x = cell % kColumns * kCellWidth + 5;
        const int y = cell / kColumns * kCellHeight + 2;
        std::string name = std::string(families[int(family)]) + " " + mode.name;
        if (family == DrawFamily::Fade)
            name += " " + std::to_string(param);
        canvas.Text(x, y, name, 0xFFC8CCD8, 12);

        // The backdrop wipes what the previous cell left on the shared surface, and the cell has
        // to be shown before the next one is painted.
        m_backdrop->BltAll(*m_cell, 0, 0);
        const RectF source = m_quill->GetRect();
        // A square of 96 pixels in the centre of the 110 by 124 cell.
        const RectF middle{7, 14, 103, 110};
        if constexpr (shape == Shape::Point)
            m_quill->DrawAs(family, *m_cell, middle.left, middle.top, source, mode.mode, param);
        else if constexpr (shape == Shape::Stretched)
            m_quill->DrawAs(family, *m_cell, RectF{-30, 4, 140, 120}, source, mode.mode | DrawMode::MirrorX, param);
        else
            m_quill->DrawAs(family, *m_cell, {15, 22, 95, 102}, source, {55, 62}, {5000, 6000, 3000}, mode.mode, param);
        scenes::Show(canvas, x, y + 14, *m_cell);
    }

    const std::shared_ptr<CSurface> m_quill = scenes::PaintQuill(96);
    const std::shared_ptr<CSurface> m_backdrop = scenes::PaintBackdrop(kCellWidth - 6, kCellHeight - 20);
    const std::shared_ptr<CSurface> m_cell = scenes::NewSurface(kCellWidth - 6, kCellHeight - 20);
    int m_strength = 160;
};

const scenes::PageEntry<DrawModesPage<Shape::Point>> point("modes", "Every drawing mode");
const scenes::PageEntry<DrawModesPage<Shape::Stretched>> stretched("modes-stretched",
                                                                   "Every drawing mode, stretched and mirrored");
const scenes::PageEntry<DrawModesPage<Shape::Turned>> turned("modes-turned", "Every drawing mode, turned in space");

} // namespace
