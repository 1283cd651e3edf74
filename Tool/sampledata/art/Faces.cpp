#include "sampledata/art/Faces.h"

#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/Table.h"
#include "sampledata/sprite/SpriteFigure.h"
#include "state/DataTables.h"

#include <set>

namespace sampledata
{
namespace
{

constexpr const char* kFaceFolder = "Face"; // as in Tables/System.txt
constexpr int kSide = 144;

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

} // namespace

void WriteFaces(const Sources& sources, Content& content)
{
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
