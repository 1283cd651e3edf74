/*
 * Shows twelve ways of drawing a surface side by side, each in its own titled cell, all moving
 * with one frame counter. Update only counts; Draw goes through a table of titles and member
 * functions, lets each function paint into the one shared cell surface and copies that to its
 * place on the canvas before the next one starts. What is drawn depends on m_frame alone, so the
 * same frame number gives the same picture.
 */
#include "base/Random.h"
#include "scenes/Page.h"
#include "scenes/SurfacePictures.h"
#include "scenes/Surfaces.h"

#include <cmath>

namespace
{

// What surfaces can do with a picture besides mixing it, in motion.
class SurfacePage final : public scenes::Page
{
public:
    // The members are initialised before this body runs. The 96 wide quill sits in the middle of
    // the 128 wide tile: (128 - 96) / 2 = 16.
    SurfacePage() { m_quill->DrawAll(*m_tile, 16, 0); }

    void Update(const scenes::Input&) override { ++m_frame; }

    void Draw(scenes::Canvas& canvas) override
    {
        struct Cell
        {
            const char* title;
            void (SurfacePage::*draw)();
        };
        static constexpr Cell cells[] = {
            {"左右・上下の反転", &SurfacePage::DrawMirrored},
            {"切り取り", &SurfacePage::DrawClipped},
            {"拡大と縮小", &SurfacePage::DrawStretched},
            {"回転", &SurfacePage::DrawTurned},
            {"奥行きのある回転", &SurfacePage::DrawTurnedInSpace},
            {"横の波", &SurfacePage::DrawRows},
            {"縦の波", &SurfacePage::DrawColumns},
            {"傾きと揺れ", &SurfacePage::DrawShaken},
            {"端からの続き", &SurfacePage::DrawWrapped},
            {"ぼかし", &SurfacePage::DrawBlurred},
            {"なめらかな縮小（右）", &SurfacePage::DrawSmooth},
            {"線と塗り", &SurfacePage::DrawLines},
        };
        // Seeded on every Draw, so the random numbers don't depend on how often the page was
        // drawn. Frames 0 to 3 share a seed and frame 4 gets the next one, which makes the jitter
        // change every fourth frame.
        g_rasterRandom.Seed(m_frame / 4);
        canvas.Clear(0xFF14161C);
        int index = 0;
        for (const Cell& cell : cells)
        {
            // Four columns of 320 and three rows of 240 fill the canvas. Cell 5 lands at x = 1 *
            // 320 + 4 = 324 and y = 1 * 240 + 2 = 242; its picture starts 18 lower, under the
            // title.
            const int x = index % 4 * 320 + 4;
            const int y = index / 4 * 240 + 2;
            ++index;
            // As large as the cell, so it wipes what the function before left there.
            m_backdrop->BltAll(*m_cell, 0, 0);
            (this->*cell.draw)();
            // DrawClipped leaves its clip rectangle set. Without this the next cell's backdrop
            // would be cut to it as well.
            m_cell->ResetClipRect();
            canvas.Text(x, y, cell.title, 0xFFC8CCD8, 14);
            scenes::Show(canvas, x, y + 18, *m_cell);
        }
    }

private:
    static constexpr int kWidth = 312;
    static constexpr int kHeight = 216;

    // Swings between -size and size, `period` frames for both.
    float Swing(float size, int period) const { return size * std::sin(m_frame * 6.2831853f / period); }

    void DrawMirrored()
    {
        // Bit 0 of i picks the column and the horizontal mirroring, bit 1 the row and the vertical
        // one: i = 2 is drawn at (56, 110) with MirrorY only.
        for (int i = 0; i < 4; ++i)
            m_quill->DrawAll(*m_cell, i % 2 * 100 + 56, i / 2 * 104 + 6,
                             (i % 2 ? DrawMode::MirrorX : 0) | (i / 2 ? DrawMode::MirrorY : 0));
    }

    void DrawClipped()
    {
        m_cell->SetClipRect({90, 50, 222, 166});
        m_cell->FillAll(0x000000, DrawMode::Alpha, 90);
        // The swing of 60 takes the quill from x = 48 to 168, past both sides of the clip
        // rectangle at 90 and 222. The second quill passes its top and bottom in the same way.
        m_quill->DrawAll(*m_cell, 108 + Swing(60, 240), 60);
        m_quill->DrawAll(*m_cell, 108, 60 + Swing(50, 180), DrawMode::MirrorX);
    }

    void DrawStretched()
    {
        // Between 12 and 100, so the rectangles never become empty or turn inside out. The first
        // quill keeps its proportions at 24 to 200 pixels; the second stays 100 wide and changes
        // only in height.
        const float half = 56 + Swing(44, 240);
        m_quill->DrawStretch(*m_cell, {90 - half, 108 - half, 90 + half, 108 + half}, m_quill->GetRect());
        m_quill->DrawStretch(*m_cell, {200, 108 - half, 300, 108 + half}, {0, 0, 96, 96}, DrawMode::MirrorX);
    }

    void DrawTurned()
    {
        // The point given is near the lower left corner of the rectangle, not in its middle at
        // (156, 98). The three angles stay 21845 apart because they advance by the same 120 per
        // frame.
        for (int i = 0; i < 3; ++i)
            m_quill->DrawRotate(*m_cell, {108, 50, 204, 146}, m_quill->GetRect(), {110, 142},
                                {m_frame * 120 + i * 21845});
    }

    void DrawTurnedInSpace()
    {
        // Here the points are the exact middles of the rectangles: (14 + 142) / 2 = 78 and (44 +
        // 140) / 2 = 92.
        m_tile->DrawRotate(*m_cell, {14, 44, 142, 140}, m_tile->GetRect(), {78, 92}, {0, m_frame * 200, 0});
        m_tile->DrawRotate(*m_cell, {170, 44, 298, 140}, m_tile->GetRect(), {234, 92}, {m_frame * 60, 0, 8000});
    }

    void DrawRows()
    {
        m_tile->BltRasterStretch(*m_cell, {30, 12, 286, 204}, m_tile->GetRect(), {m_frame * 700, 10, 130});
    }

    void DrawColumns()
    {
        m_tile->BltRasterV(*m_cell, 20, 60, m_tile->GetRect(), {m_frame * 700, 12, 150});
        m_quill->DrawRaster(*m_cell, 180, 60, m_quill->GetRect(),
                            {.pickPhase = m_frame * 500, .pickAmplitude = 14, .pickFrequency = 180});
    }

    void DrawShaken()
    {
        m_quill->DrawRaster(*m_cell, 40, 60, m_quill->GetRect(), {.shear = int(Swing(200, 160))});
        m_quill->DrawRaster(*m_cell, 176, 60, m_quill->GetRect(), {.jitter = 9, .jitterChance = 40});
    }

    void DrawWrapped()
    {
        // The source window is as large as the tile and slides over its edges, x by one each frame
        // and y by one every second frame. Starting over at 128 and 96 is seamless, since the tile
        // repeats at just these distances. Frame 130 gives x = 2 and y = 65.
        const float x = static_cast<float>(m_frame % 128), y = static_cast<float>(m_frame / 2 % 96);
        m_tile->DrawWrap(*m_cell, {28, 12, 284, 204}, {x, y, x + 128, y + 96});
    }

    void DrawBlurred()
    {
        // A new surface on each call, so the blurred quills of the last frame don't pile up under
        // these.
        const std::shared_ptr<CSurface> soft = scenes::NewSurface(kWidth, kHeight);
        m_quill->DrawBlurAll(*soft, 24, 60, 2, 2);
        // From 0 to 10 and never negative. The cast cuts toward zero, so a swing of -4.9 gives a
        // radius of 1.
        const int radius = 5 + int(Swing(5, 200));
        m_quill->DrawBlurAll(*soft, 176, 60, radius, radius);
        soft->DrawAll(*m_cell, 0, 0);
    }

    void DrawSmooth()
    {
        // Both sides shrink the same backdrop from 312 by 216 to 128 by 88, so the way of
        // shrinking is the only difference to see.
        m_backdrop->BltStretch(*m_cell, {16, 60, 144, 148}, m_backdrop->GetRect());
        m_backdrop->BltSmooth(*m_cell, {168, 60, 296, 148}, m_backdrop->GetRect());
    }

    void DrawLines()
    {
        for (int i = 0; i < 24; ++i)
        {
            // 24 steps of 15 degrees make a full circle. The star turns by 0.004 a frame, about 65
            // frames for one step.
            const float angle = i * 0.2617994f + m_frame * 0.004f;
            m_cell->DrawLine(78, 108, 78 + 66 * std::cos(angle), 108 + 66 * std::sin(angle), 0xFFFFE0A0,
                             i % 2 ? DrawMode::Alpha : DrawMode::Normal, 120);
        }
        static constexpr std::uint32_t modes[] = {DrawMode::Normal,   DrawMode::Half,    DrawMode::Alpha,
                                                  DrawMode::Add,      DrawMode::Dec,     DrawMode::Dither,
                                                  DrawMode::Negative, DrawMode::AlphaAdd};
        for (int i = 0; i < 8; ++i)
        {
            // Four to a row: mode 5 goes to x = 160 + 36 = 196 and y = 20 + 50 = 70. Colour and
            // strength are the same for all, so only the mode differs.
            const float x = static_cast<float>(160 + i % 4 * 36), y = static_cast<float>(20 + i / 4 * 50);
            m_cell->FillRect({x, y, x + 30, y + 42}, 0x4080D0, modes[i], 120);
            m_cell->FrameRect({x, y, x + 30, y + 42}, 0xFFFFFF, DrawMode::Alpha, 160);
        }
        for (int i = 0; i < 30; ++i)
            m_cell->DrawHLine(160, 298, 130.0f + i, {0x301860, 0xFFC860});
        // 138 columns from 160 to 297, the same width as the horizontal lines above.
        for (int i = 0; i < 138; ++i)
            m_cell->DrawVLine(160.0f + i, 168, 196, {0xFFFFFF, 0x206090});
    }

    const std::shared_ptr<CSurface> m_quill = scenes::PaintQuill(96);
    const std::shared_ptr<CSurface> m_backdrop = scenes::PaintBackdrop(kWidth, kHeight);
    const std::shared_ptr<CSurface> m_tile = scenes::PaintBackdrop(128, 96);
    const std::shared_ptr<CSurface> m_cell = scenes::NewSurface(kWidth, kHeight);
    int m_frame = 0;
};

const scenes::PageEntry<SurfacePage> entry("surfaces", "Mirrored, clipped, stretched, turned, rippled");

} // namespace
