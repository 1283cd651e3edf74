/*
 * Gathers the pictures of the sample story and hands them to a Content as image files.
 * WritePictures runs through a table of names and paint functions and registers one callback per
 * row, so the painting is left to whoever runs the callback. Such a callback paints the scene,
 * lays it over another one where the row asks for that, and passes both to MakePicture. That adds
 * a thumbnail as a second entry and returns the PNG bytes. The interlace and the floor select
 * background have makers of their own and get no thumbnail.
 */
#include "sampledata/art/Pictures.h"

#include "sampledata/art/OwnPictures.h"
#include "sampledata/formats/PictureFile.h"

#include <algorithm>

namespace sampledata
{

namespace
{

// What save slots show of a scene: a quarter of the size.
Bytes MakeThumbnail(const paint::Picture& picture)
{
    // Whole division drops what is left over at the right and lower edge: 1280 x 720 gives 320 x
    // 180.
    constexpr int step = 4;
    const int width = picture.Width() / step;
    const int height = picture.Height() / step;
    paint::Picture small(width, height);
    small.Fill([&](float x, float y) {
        paint::Color mean{0, 0, 0, 0};
        // One counter walks the 4 x 4 block, column by i % 4 and row by i / 4. The small pixel (2,
        // 1) is the mean of columns 8 to 11 and rows 4 to 7.
        for (int i = 0; i < step * step; ++i)
        {
            const paint::Color color =
                picture.At(static_cast<int>(x) * step + i % step, static_cast<int>(y) * step + i / step);
            mean = {mean.r + color.r, mean.g + color.g, mean.b + color.b, mean.a + color.a};
        }
        constexpr float share = 1.0f / (step * step);
        return paint::Color{mean.r * share, mean.g * share, mean.b * share, mean.a * share};
    });
    const std::vector<std::uint32_t> pixels = small.Pixels();
    return ToBmp({pixels.data(), width, height, width}, 24);
}

// Fine lines over the scene behind menus, as strong as the player wants them.
Bytes MakeInterlace()
{
    constexpr int width = 1280;
    constexpr int height = 720;
    std::vector<std::uint32_t> pixels(width * height);
    // The top byte is alpha, so every third row is a dark blue at 192 of 255, and the two rows
    // after it stay fully transparent.
    for (int y = 0; y < height; ++y)
        std::fill_n(pixels.begin() + y * width, width, y % 3 == 0 ? 0xC0080E20 : 0);
    return ToPng({pixels.data(), width, height, width}, PngKind::ColorAlpha);
}

// Behind the floor select: the stairs of the lighthouse, on their way into the dark.
Bytes MakeFloorSelectBack()
{
    paint::Picture picture = PaintLighthouseStairs();
    picture.Fill(paint::Vertical(0, 720, {paint::Hex(0x101A30, 0.55f), paint::Hex(0x060A18, 0.88f)}));
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), picture.Width(), picture.Height(), picture.Width()}, PngKind::Color);
}

} // namespace

// Adds the thumbnail at once, under a name made from this one: "BgQuay.png" gives "T_BgQuay.bmp".
// The PNG itself is returned, not added, which leaves that to the caller.
Bytes MakePicture(const paint::Picture& picture, const paint::Picture& whole, const std::string& name, Content& content)
{
    content.Add(archive::kPicture, "T_" + name.substr(0, name.rfind('.')) + ".bmp", MakeThumbnail(whole));
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    // A single pixel with alpha below 255 is enough to keep the alpha channel.
    const bool isOpaque = std::ranges::all_of(pixels, [](std::uint32_t pixel) { return pixel >> 24 == 255; });
    return ToPng({pixels.data(), picture.Width(), picture.Height(), picture.Width()},
                 isOpaque ? PngKind::Color : PngKind::ColorAlpha);
}

void WritePictures(const Sources& sources, Content& content)
{
    // Static, because the callbacks below hold references to the rows and may run after this
    // function has returned.
    static constexpr struct
    {
        const char* name;
        paint::Picture (*paint)();
        paint::Picture (*below)() = nullptr; // for a picture that lies over another one
    } pictures[] = {
        {"BgQuay.png", PaintQuayDay},
        {"BgQuayEvening.png", PaintQuayEvening},
        {"BgQuayNight.png", PaintQuayNight},
        {"BgInn.png", PaintInn},
        {"BgInnNight.png", PaintInnNight},
        {"BgMarket.png", PaintMarket},
        {"BgMarketNight.png", PaintMarketNight},
        {"BgLighthouse.png", PaintLighthouse},
        {"BgLighthouseNight.png", PaintLighthouseNight},
        {"BgLighthouseStairs.png", PaintLighthouseStairs},
        {"BgForest.png", PaintForest},
        {"BgCave.png", PaintCave},
        {"BgStoneRing.png", PaintStoneRing},
        {"BgStoneRingWhole.png", PaintWholeRing},
        {"BgRingWay.png", PaintRingWay},
        {"BgRingWayOpen.png", PaintOpenWay},
        {"BgCoast.png", PaintCoast},
        {"CgDarkLight.png", PaintDarkLight},
        {"CgStoneFaces.png", PaintStoneFaces},
        {"CgStoneFacesOpen.png", PaintOpenEyes, PaintStoneFaces},
        {"CgLampAsleep.png", PaintSleepingLamp},
        {"CgLampAwake.png", PaintWakingLamp},
        {"CgLightReturns.png", PaintLightReturns},
    };
    const std::set<std::string> own = ListOwnPictures(sources);
    for (const auto& row : pictures)
    {
        if (own.contains(row.name))
            continue;
        // `content` is held by reference too and must outlive the callback, which calls Add on it
        // through MakePicture.
        content.AddLater(archive::kPicture, row.name, [&row, &content] {
            const paint::Picture picture = row.paint();
            // For the open eyes this becomes the stone faces with the eyes drawn on top. The PNG
            // still holds the eyes alone, and the thumbnail shows both.
            paint::Picture whole = row.below ? row.below() : picture;
            if (row.below)
                whole.Draw(picture);
            return MakePicture(picture, whole, row.name, content);
        });
    }
    content.AddLater(archive::kPicture, "Interlace.png", MakeInterlace);
    content.AddLater(archive::kPicture, "EsSelectStageBG.png", MakeFloorSelectBack);
}

} // namespace sampledata
