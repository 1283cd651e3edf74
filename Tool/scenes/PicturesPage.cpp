/*
 * Writes four paintings in ten picture formats each into an archive in the temporary folder, then
 * shows the resulting forty files one after another. Update runs a short queue: on every sixtieth
 * call it takes the front surface as the one to show and asks the surface manager for more, so
 * pictures are requested ahead of the Draw that needs them. Draw completes the load, times that,
 * and paints picture and caption into m_screen before copying it to the canvas. The constructor
 * has to write the files before it opens the archive, and open the archive before the font.
 */
#include "base/Sjis.h"
#include "engine/graphics/GFont.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Clock.h"
#include "host/Glyphs.h"
#include "host/Text.h"
#include "sampledata/art/Font.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/formats/PictureFile.h"
#include "scenes/Page.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

namespace
{

// At four bytes a pixel a 1280 by 720 picture takes 3,686,400 bytes, so four fit into these
// 16,777,216 and a fifth does not.
constexpr std::size_t kBudget = 16 << 20;
constexpr int kFramesPerPicture = 60;
constexpr int kAhead = 2; // pictures that are asked for before they are shown

// One picture in one form of file.
struct Entry
{
    std::string name;
    std::string caption;
};

// Leafs through pictures of all kinds while they load in the background. The bar below shows what the
// cache keeps of pictures that are over, out of its budget; the number is the longest wait for a picture.
class PicturesPage final : public scenes::Page
{
public:
    PicturesPage() : m_surfaces(kBudget), m_screen(1280, 720)
    {
        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "emberquill-scenes";
        WriteFiles(folder);
        m_pack.Open(host::FromUtf8((folder / "Pictures.pac").string()));
        m_font.Open(&m_pack, "Caption.fnt");
    }

    void Update(const scenes::Input&) override
    {
        // At frame 0 the queue is empty, so nothing is shown and entries 0 and 1 are asked for. At
        // frame 60 entry 0 moves to m_shown and entry 2 joins the queue, which leaves m_next at 3.
        if (m_frame % kFramesPerPicture == 0)
        {
            // Overwriting m_shown also gives up the page's share in the picture that is over.
            m_shown = m_coming.empty() ? nullptr : m_coming.front();
            if (m_shown)
                m_coming.erase(m_coming.begin());
            // m_next keeps growing and is reduced only for the lookup, so entry 0 follows entry
            // 39.
            while (m_coming.size() < kAhead)
                m_coming.push_back(m_surfaces.GetSurface(&m_pack, m_entries[m_next++ % m_entries.size()].name,
                                                         SurfaceType::Texture, true));
        }
        ++m_frame;
        m_surfaces.StartLoader();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        if (m_shown)
        {
            const double before = host::GetMilliseconds();
            // This runs on every Draw, not just the first one of a picture; taking the maximum
            // keeps later short calls from hiding an earlier long one.
            m_shown->FinishLoad();
            m_wait = std::max(m_wait, host::GetMilliseconds() - before);
            m_screen.Clear(0xFF404858);
            m_shown->DrawAll(m_screen, 0, 0);
            // m_next is past the queued entries and the shown one: at frame 60 it is 3, and 3 - 2
            // - 1 gives entry 0. The difference cannot drop below zero, because m_shown is first
            // set in the Update that makes the third request.
            DrawCaption(m_entries[(m_next - kAhead - 1) % m_entries.size()].caption);
        }
        canvas.Copy(0, 0, {m_screen.GetBits(), 1280, 720, m_screen.GetPitch()});
    }

private:
    // Fills m_entries as well as the archive. Both form a file name as painting number plus
    // ending, such as "2a.png", and have to stay alike or the lookup by name fails.
    void WriteFiles(const std::filesystem::path& folder)
    {
        using namespace sampledata;
        static constexpr struct
        {
            const char* title;
            paint::Picture (*paint)();
        } paintings[] = {{"港町の朝", PaintQuayDay},
                         {"つきみ灯台", PaintLighthouse},
                         {"石守の森", PaintForest},
                         {"目をさました石", PaintOpenEyes}};
        static constexpr struct
        {
            const char* title;
            const char* ending;
            Bytes (*write)(const host::PictureView& picture);
        } kinds[] = {
            {"PNG", ".png", [](const host::PictureView& picture) { return ToPng(picture, PngKind::Color); }},
            {"PNG（アルファつき）", "a.png",
             [](const host::PictureView& picture) { return ToPng(picture, PngKind::ColorAlpha); }},
            {"PNG（パレット）", "p.png",
             [](const host::PictureView& picture) { return ToPng(picture, PngKind::Palette); }},
            {"PNG（白黒）", "g.png", [](const host::PictureView& picture) { return ToPng(picture, PngKind::Gray); }},
            {"PNG（白黒、アルファつき）", "ga.png",
             [](const host::PictureView& picture) { return ToPng(picture, PngKind::GrayAlpha); }},
            {"JPEG", ".jpg", [](const host::PictureView& picture) { return ToJpeg(picture, 90); }},
            {"JPEG（白黒）", "g.jpg", [](const host::PictureView& picture) { return ToJpeg(picture, 90, true); }},
            {"BMP（8ビット）", "8.bmp", [](const host::PictureView& picture) { return ToBmp(picture, 8); }},
            {"BMP（24ビット）", "24.bmp", [](const host::PictureView& picture) { return ToBmp(picture, 24); }},
            {"BMP（32ビット）", "32.bmp", [](const host::PictureView& picture) { return ToBmp(picture, 32); }},
        };

        Content content;
        std::set<unsigned> characters;
        // DrawCaption writes the wait with the same font, so digits, point and "ms" must be in it
        // even where no caption uses them.
        for (unsigned code = 0x20; code < 0x7F; ++code)
            characters.insert(code);
        // Kinds run on the outside: all four paintings pass in one format before the next format
        // begins, 0.png to 3.png and then 0a.png.
        for (const auto& kind : kinds)
            for (std::size_t i = 0; i < std::size(paintings); ++i)
            {
                const std::string caption = std::string(paintings[i].title) + "　" + kind.title;
                for (std::size_t at = 0; at < caption.size(); at += sjis::CharLength(caption, at))
                    characters.insert(sjis::CharCode(caption, at));
                m_entries.push_back({std::to_string(i) + kind.ending, caption});
            }
        // Each callback paints once for ten files: it adds nine itself and returns the plain PNG
        // as the file it was registered for. It holds content by reference and so must not run
        // after this function ends; paint and i are copied because the loop moves on.
        for (std::size_t i = 0; i < std::size(paintings); ++i)
            content.AddLater("Pictures", std::to_string(i) + ".png", [&content, paint = paintings[i].paint, i] {
                // The view holds a bare pointer, so the pixels need an owner that lives until the
                // last format is written.
                const std::vector<std::uint32_t> pixels = paint().Pixels();
                const host::PictureView view{pixels.data(), 1280, 720, 1280};
                for (const auto& kind : std::span(kinds).subspan(1))
                    content.Add("Pictures", std::to_string(i) + kind.ending, kind.write(view));
                return kinds[0].write(view);
            });
        content.Add("Pictures", "Caption.fnt",
                    MakeFont("VL ゴシック", 24, host::GlyphFont::kHeavy, {characters.begin(), characters.end()}));
        content.Write(folder);
    }

    void DrawCaption(const std::string& caption)
    {
        m_screen.FillRect({0, 660, 1280, 720}, 0x101828, DrawMode::Alpha, 170);
        m_font.DrawA(m_screen, caption, 24, 677, 0xFFFFFF);

        char wait[32];
        std::snprintf(wait, sizeof wait, "%.1f ms", m_wait);
        // Measured first, so that the text ends at x = 940 whatever its length, 30 pixels before
        // the bar.
        const Rect box = m_font.GetTextRect(wait);
        m_font.DrawA(m_screen, wait, 940 - box.Width(), 677, 0xC8D8E8);

        // With 8 MiB idle this is 0.5, and 140 of the bar's 280 pixels are filled.
        const float full = static_cast<float>(m_surfaces.GetIdleBytes()) / kBudget;
        m_screen.FillRect({970, 682, 1250, 698}, 0x405068);
        m_screen.FillRect({970, 682, 970 + 280 * full, 698}, 0xF0B060);
    }

    std::vector<Entry> m_entries;
    // Surfaces are requested with the address of this pack; declared before m_surfaces, it is
    // destroyed after it.
    CPack m_pack;
    CMemorySurfaceManager m_surfaces;
    CGFont m_font;
    CMemorySurface m_screen;
    std::vector<std::shared_ptr<CSurface>> m_coming;
    std::shared_ptr<CSurface> m_shown;
    std::size_t m_next = 0;
    int m_frame = 0;
    double m_wait = 0;
};

const scenes::PageEntry<PicturesPage> entry("pictures", "Pictures of all kinds, loaded in the background");

} // namespace
