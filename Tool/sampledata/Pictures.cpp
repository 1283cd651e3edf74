/*
 * Registers the backgrounds and event pictures as work for later, each a painter and the name of
 * its entry. A job paints, looks through the pixels for transparency and packs a PNG with or
 * without an alpha channel accordingly.
 */
#include "sampledata/Pictures.h"

#include "sampledata/PictureFile.h"

#include <algorithm>

namespace sampledata
{

void WritePictures(const Sources&, Content& content)
{
    static constexpr struct
    {
        const char* name;
        paint::Picture (*paint)();
    } pictures[] = {
        {"BgQuay.png", PaintQuayDay},
        {"BgQuayEvening.png", PaintQuayEvening},
        {"BgQuayNight.png", PaintQuayNight},
        {"BgInn.png", PaintInn},
        {"BgMarket.png", PaintMarket},
        {"BgLighthouse.png", PaintLighthouse},
        {"BgLighthouseStairs.png", PaintLighthouseStairs},
        {"BgForest.png", PaintForest},
        {"BgCave.png", PaintCave},
        {"BgStoneRing.png", PaintStoneRing},
        {"CgDarkLight.png", PaintDarkLight},
        {"CgStoneFaces.png", PaintStoneFaces},
        {"CgStoneFacesOpen.png", PaintOpenEyes},
        {"CgSevenFriends.png", PaintSevenFriends},
        {"CgLightReturns.png", PaintLightReturns},
    };
    for (const auto& [name, painter] : pictures)
        content.AddLater(archive::kPicture, name, [paint = painter] {
            const paint::Picture picture = paint();
            // Needs a name of its own, because ToPng gets a bare pointer into it.
            const std::vector<std::uint32_t> pixels = picture.Pixels();
            // Alpha is the top byte: 0xFF102030 >> 24 is 255 and counts as opaque. A single pixel
            // below that gives the whole picture an alpha channel.
            const bool isOpaque = std::ranges::all_of(pixels, [](std::uint32_t pixel) { return pixel >> 24 == 255; });
            return ToPng({pixels.data(), picture.Width(), picture.Height(), picture.Width()},
                         isOpaque ? PngKind::Color : PngKind::ColorAlpha);
        });
}

} // namespace sampledata
