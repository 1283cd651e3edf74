#include "sampledata/art/Faces.h"

#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/Table.h"
#include "sampledata/sprite/SpriteFigure.h"
#include "state/DataTables.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace sampledata
{
namespace
{

constexpr const char* kFaceFolder = "Face"; // as in Tables/System.txt
constexpr int kSide = 144;
constexpr int kHeroineCharacters[] = {28, 29, 32, 30, 33, 31, 34};

Bytes MakeFace(const CharacterRow& row, int side)
{
    const float edge = static_cast<float>(side);
    const float scale = edge / kSide;
    paint::Picture picture(side, side);
    PaintFigure(picture, {74 * scale, 274 * scale}, row.character,
                {.direction = 165, .size = 4 * scale, .mood = FindMood(row.expression)});
    const paint::Path corners = paint::Path::Rectangle({-4, -4, edge + 4, edge + 4})
                                    .Add(paint::Path::Rectangle({0, 0, edge, edge}, 7).Reversed());
    picture.Fill(corners, paint::Color{}, 0, paint::Blend::Erase);
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), side, side, side}, PngKind::ColorAlpha);
}

// In the status menu she stands in a pool of lamp light, above the figures of the character bar.
Bytes MakeStatusStand(int heroine)
{
    constexpr int width = 440;
    constexpr int height = 580;
    constexpr PointF feet{width / 2, 415};
    paint::Picture picture(width, height);
    picture.Fill([&](float x, float y) {
        const float far = std::hypot(x - feet.x, y - 215) / 215;
        return paint::Color{1, 0.84f, 0.47f, 0.4f * std::max(1 - far * far, 0.0f)};
    });
    PaintFigure(picture, feet, kHeroineCharacters[heroine], {.direction = 160, .size = 5.4f, .mood = Mood::Smile});
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), width, height, width}, PngKind::ColorAlpha);
}

} // namespace

void WriteFaces(const Sources& sources, Content& content)
{
    for (int heroine = 0; heroine < std::ssize(kHeroineCharacters); ++heroine)
        content.AddLater(archive::kPicture, "StatusMenuStand0" + std::to_string(heroine) + ".png",
                         [heroine] { return MakeStatusStand(heroine); });

    std::set<std::string> written;
    for (const CharacterRow& row : ReadRows<CharacterRow>(sources.Read("Tables/Character.tsv")))
    {
        if (row.face.empty() || !written.insert(row.face).second)
            continue;
        content.AddLater(archive::kPicture, kFaceFolder + row.face, [row] { return MakeFace(row, kSide); });
        content.AddLater(archive::kPicture, row.face, [row] { return MakeFace(row, kSide / 2); });
    }
}

} // namespace sampledata
