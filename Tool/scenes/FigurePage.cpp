/*
 * Generates two walking figures, writes them to disk as sprite files, loads them back through the
 * engine's own loader and moves them about. One follows a point on an ellipse, the other follows
 * the pointer, and the outlines of their collision shapes change colour while they touch. Each
 * Walker turns its movement into a direction, an animation and a pattern in StepTo; Body and the
 * drawing code then read that state. The lower part of the picture draws the first figure once for
 * each way of drawing a sprite.
 */
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/Sprite.h"
#include "scenes/Page.h"
#include "scenes/ShapeOutline.h"
#include "scenes/Surfaces.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>

namespace
{

// The values are indices of animations and follow the order of the anime blocks in kSource.
enum Animation
{
    Walk,
    Stand,
};

// Describes 8 steps of 5 sides each and then 5 standing sides. The sides of one step follow one
// another, which DrawVariants relies on when it adds a side to a pattern index. Sides 0 to 4 stand
// for 0 to 180 degrees in steps of 45, and the animations make eight directions of them. NAME is a
// placeholder that Load replaces.
const char* const kSource = R"(
repeat step 8
    repeat side 5
        pattern walk$step-$side -24 -76 24 10
            figure NAME {$side*45} {$step/8}
            shape 0 turned 0 -32 22 60 0
    end
end
repeat side 5
    pattern stand$side -24 -76 24 10
        figure NAME {$side*45} -1
        shape 0 turned 0 -32 22 60 0
end
anime walk directions 8 sides
    repeat step 8
        frame 5 walk$step-0
    end
anime stand directions 8 sides
    frame 1 stand0
)";

// Somebody who walks: a place, a direction and the time of the animation.
struct Walker
{
    CAnime anime;
    float x = 640;
    float y = 260;
    int degrees = 180;
    int time = 0;
    // Stays -1 until the first StepTo chooses a pattern.
    int pattern = -1;
    std::uint32_t flags = 0;

    // Writes the sprite and its pictures and loads them as the game does.
    void Load(CSurfaceManager& surfaces, const std::string& name)
    {
        std::string text = kSource;
        // Each search starts from the beginning again, so the name itself must not contain NAME,
        // or the loop would never end.
        for (std::size_t at; (at = text.find("NAME")) != std::string::npos;)
            text.replace(at, 4, name);
        const sampledata::SpriteSheet sheet =
            sampledata::ReadSprite([&](const std::string&) { return text; }, name + ".txt");

        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "emberquill-scenes";
        std::filesystem::create_directories(folder);
        const std::vector<std::uint8_t> file = sheet.file.Write();
        // The stream is a temporary, closed at the end of the statement, so the file is complete
        // before anime.Load opens it. The same holds for the pictures below, which go into the
        // same folder under the names the sheet gives them.
        std::ofstream(folder / (name + ".spm"), std::ios::binary)
            .write(reinterpret_cast<const char*>(file.data()), std::ssize(file));
        for (int i = 0; i < std::ssize(sheet.pictures); ++i)
        {
            const sampledata::SpritePicture& picture = sheet.pictures[i];
            const std::vector<std::uint32_t> pixels = sheet.Paint(i);
            std::ofstream(folder / picture.name, std::ios::binary) << sampledata::ToPng(
                {pixels.data(), picture.width, picture.height, picture.width}, sampledata::PngKind::ColorAlpha);
        }
        anime.Load(surfaces, nullptr, (folder / (name + ".spm")).string(), SurfaceType::Texture);
    }

    void StepTo(float toX, float toY, float speed)
    {
        const float way = std::hypot(toX - x, toY - y);
        // Walks only when the target is farther than one step. This prevents overshooting, and
        // also a division by zero when the target is already reached.
        const bool walks = way > speed;
        if (walks)
        {
            // Measures clockwise from straight up, with y growing downwards: a target above gives
            // 0, one to the right 90 and one below 180. While standing, the last direction is
            // kept.
            degrees = static_cast<int>(std::atan2(toX - x, y - toY) * 57.29578f);
            x += (toX - x) * speed / way;
            y += (toY - y) * speed / way;
        }
        const int animation = walks ? Walk : Stand;
        // The result is dropped; the call is there for the time, which nothing else here advances
        // and which GetFrameIndex reads below.
        anime.GetPattern(time, animation, 1, 0, true);
        // Cleared so that flags from the previous direction don't carry over into this one.
        flags = 0;
        pattern = anime.GetPatternByAngle(flags, degrees, animation, anime.GetFrameIndex(animation, time));
    }

    // Shapes of the current pattern, moved to the walker's place. The list is empty when the
    // pattern yields no shape, and then nothing touches it.
    collision::CShapeList Body() const
    {
        collision::CShapeList shapes;
        if (anime.GetCollisionShape(shapes, pattern, 0, flags, 256, 256, 256, 0))
            shapes.Move(static_cast<int>(x), static_cast<int>(y), 0);
        return shapes;
    }
};

// ソリハ walks her round, ミルセ goes where the pointer is; their shapes light up when they touch. Below,
// the ways to draw a sprite.
class FigurePage final : public scenes::Page
{
public:
    FigurePage()
    {
        m_soriha.Load(*m_surfaces, "soriha");
        m_miruse.Load(*m_surfaces, "miruse");
        m_miruse.x = 300;
    }

    void Update(const scenes::Input& input) override
    {
        ++m_frame;
        const float turn = static_cast<float>(m_frame) / 120;
        // The point moves at most 360 / 120 = 3 pixels a frame, which is also her speed, so she
        // can keep up with it. One round takes about 754 frames.
        m_soriha.StepTo(640 + 360 * std::cos(turn), 280 + 130 * std::sin(turn), 3);
        const Point mouse = input.Mouse();
        m_miruse.StepTo(static_cast<float>(mouse.x), static_cast<float>(std::clamp(mouse.y, 90, 430)), 4);
    }

    void Draw(scenes::Canvas& canvas) override
    {
        // Repaints the full height, so nothing of the last frame remains. On the ground the green
        // part grows by one every 24 lines, by 18 at most, too little to spill into red.
        for (int y = 0; y < canvas.Height(); ++y)
            m_picture->DrawHLine(0, 1279, static_cast<float>(y), y < 450 ? 0xFF4C7058 + (y / 24 << 8) : 0xFF303848);
        const bool touch = m_soriha.Body().IsHit(m_miruse.Body());
        Walker* const both[] = {&m_soriha, &m_miruse};
        // Draws the figure with the smaller y first, so the one nearer the viewer covers the
        // other. The two conditions are opposites, so both are drawn exactly once even when y is
        // equal.
        for (Walker* walker : {both[m_soriha.y > m_miruse.y], both[m_soriha.y <= m_miruse.y]})
        {
            walker->anime.Draw(*m_picture, walker->pattern, walker->x, walker->y, walker->flags);
            // Kept in a local because Body returns a new list, which has to live as long as the
            // loop over its shapes.
            const collision::CShapeList body = walker->Body();
            for (const auto& shape : body.GetShapes())
                scenes::DrawShape(*m_picture, *shape, touch ? 0xFFFFD060 : 0xFF90B0A0);
        }
        DrawVariants();
        scenes::Show(canvas, 0, 0, *m_picture);
        canvas.Text(12, 10, touch ? "ふれた" : "ポインターに近づけてください", touch ? 0xFFFFE0A0 : 0xFFE8F0E8, 18);
        for (int i = 0; i < std::ssize(kTitles); ++i)
            canvas.Text(20 + i * 105, 684, kTitles[i], 0xFFC8D0E0, 14);
    }

private:
    static constexpr const char* kTitles[] = {"ふつう",   "消える",   "加算",         "影", "拡大",   "回転",
                                              "奥へ回転", "切り取り", "枠に合わせる", "波", "縦の波", "置き換え"};

    // One column of the lower half for each of the titles.
    void DrawVariants()
    {
        CAnime& anime = m_soriha.anime;
        // A new step every 5 frames and a new side every 40, after a whole walk. Frame 97 gives
        // step 19 % 8 = 3 and side 97 / 40 = 2, the pattern walk3-2.
        const int pattern = anime.GetPatternIndex(Walk, m_frame / 5 % 8) + m_frame / 40 % 5;
        // Swings between -128 and 128, so 128 + swing stays within 0 to 256 and the scales within
        // 172 to 428.
        const int swing = static_cast<int>(128 * std::sin(static_cast<float>(m_frame) / 30));
        const int turn = m_frame * 300;
        const RasterWave wave{m_frame * 700, 6, 300};
        constexpr float y = 640;
        float x = -55;
        const auto next = [&] { return x += 105; };
        anime.Draw(*m_picture, pattern, next(), y);
        anime.Draw(*m_picture, pattern, next(), y, 0, 128 + swing);
        anime.Draw(*m_picture, pattern, next(), y, DrawMode::Add, 255);
        anime.DrawRotatedScaledClipped(*m_picture, pattern, next(), y, 256, 256, 256, 110, 0x1800, DrawMode::Shadow,
                                       140);
        anime.DrawScaled(*m_picture, pattern, next(), y, 300 + swing, 300 - swing);
        anime.DrawRotated(*m_picture, pattern, next(), y - 30, 256, 256, {turn});
        anime.DrawRotated(*m_picture, pattern, next(), y, 256, 256, {0, turn, 0});
        anime.DrawClipped(*m_picture, pattern, next(), y, {-30, -70 + swing / 4, 30, -30 + swing / 4});
        const int left = static_cast<int>(next()) - 30;
        anime.DrawToRect(*m_picture, pattern, {left, 560, left + 60 + swing / 4, 650});
        anime.DrawParamC(*m_picture, pattern, next(), y, 256, 256, wave);
        anime.DrawParamD(*m_picture, pattern, next(), y, 256, 256, wave);
        anime.DrawOpaque(*m_picture, pattern, next(), y);
    }

    // Declared before the walkers so that it is destroyed after them and their loaded sprites.
    const std::unique_ptr<CSurfaceManager> m_surfaces = scenes::NewSurfaceManager(0);
    Walker m_soriha;
    Walker m_miruse;
    const std::shared_ptr<CSurface> m_picture = scenes::NewSurface(1280, 720);
    int m_frame = 0;
};

const scenes::PageEntry<FigurePage> entry("figures", "Sprites: walking, turning, touching, and every way to draw them");

} // namespace
