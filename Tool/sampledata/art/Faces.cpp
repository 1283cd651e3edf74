/*
 * Makes the face pictures and the heroines' status menu pictures out of the portraits in
 * Pictures/Figures. WriteFaces loads the portraits, then goes through the character table and, for
 * each picture name not yet seen, checks at once that a source exists. The painting itself is
 * handed to the content as a job for later, so mistakes in the table show up before that job runs.
 * A picture of that name in Pictures/ takes precedence, and then nothing is added here.
 */
#include "sampledata/art/Faces.h"

#include "sampledata/Heroines.h"
#include "sampledata/Mistakes.h"
#include "sampledata/art/OwnPictures.h"
#include "sampledata/art/Portrait.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/Table.h"
#include "state/DataTables.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <set>

namespace sampledata
{
namespace
{

constexpr const char* kCharacters = "Tables/Character.tsv";
constexpr const char* kFaceFolder = "Face"; // as in Tables/System.txt
constexpr int kSide = 144;

Bytes ToPng(const paint::Picture& picture)
{
    // Kept in a variable because the view passed on below only points at the pixels.
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), picture.Width(), picture.Height(), picture.Width()}, PngKind::ColorAlpha);
}

Bytes MakeFace(const Portrait& portrait, const std::string& expression, int side)
{
    const float edge = static_cast<float>(side);
    paint::Picture picture(side, side);
    portrait.PaintFace(picture, {edge / 2, edge / 2}, edge, {.expression = expression});
    // A frame with a rounded hole: the reversed inner path cuts the face out of the larger
    // rectangle, so erasing clears just the corners. The 4 extra pixels keep the outer edge off
    // the picture.
    const paint::Path corners = paint::Path::Rectangle({-4, -4, edge + 4, edge + 4})
                                    .Add(paint::Path::Rectangle({0, 0, edge, edge}, 7).Reversed());
    picture.Fill(corners, paint::Color{}, 0, paint::Blend::Erase);
    return ToPng(picture);
}

// In the status menu she stands in a pool of lamp light, and fades out above the figures of the character bar.
Bytes MakeStatusStand(const Portrait& portrait)
{
    constexpr int width = 440;
    constexpr int height = 580;
    constexpr PointF foot{width / 2, 460};
    paint::Picture picture(width, height);
    picture.Fill([&](float x, float y) {
        // Distance from the light's centre as a part of its radius of 215 pixels. Opacity is 0.4
        // at the centre, 0.3 halfway out and 0 from the rim on.
        const float far = std::hypot(x - foot.x, y - 215) / 215;
        return paint::Color{1, 0.84f, 0.47f, 0.4f * std::max(1 - far * far, 0.0f)};
    });
    // Painted on a picture of her own, so that the fade below erases her and not the light behind
    // her.
    paint::Picture figure(width, height);
    portrait.Paint(figure, foot, 0.67f, {.expression = "smile"});
    // The fade ends at 450, just above her feet at 460.
    figure.Fill(paint::Vertical(340, 450, {paint::Color{0, 0, 0, 0}, paint::Color{}}), paint::Blend::Erase);
    picture.Draw(figure);
    return ToPng(picture);
}

} // namespace

void WriteFaces(const Sources& sources, Content& content)
{
    const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
    // Shared, because the jobs given to AddLater() hold on to a portrait after this function has
    // returned.
    std::map<std::string, std::shared_ptr<const Portrait>> portraits;
    for (const std::string& path : sources.List("Pictures/Figures", ".svg"))
    {
        const std::string name = std::filesystem::path(path).stem().string();
        portraits[name] = std::make_shared<const Portrait>(read, name);
    }
    const std::set<std::string> own = ListOwnPictures(sources);
    std::set<std::string> written;
    const std::string table = sources.Read(kCharacters);
    const std::vector<CharacterRow> rows = At(kCharacters, [&] { return ReadRows<CharacterRow>(table); });
    // Read from the same text as `rows`, so that equal indexes mean the same row; this one knows
    // the line numbers for errors.
    const TableText lines = At(kCharacters, [&] { return ReadTableText(table, "..."); });
    // `side` is that of a face, 0 for other pictures.
    const auto add = [&](const CharacterRow& row, const std::string& name, int side, auto make) {
        // The first row that names a picture decides its expression; later rows with that name are
        // skipped without any check.
        if (!written.insert(name).second)
            return;
        // `row` must be an element of `rows` itself, not a copy, since its address gives the
        // index.
        const std::string place = kCharacters + (':' + std::to_string(lines.rows[&row - rows.data()].line));
        if (own.contains(name) && side > 0)
            content.RequireSize(name, place, side, side);
        if (own.contains(name))
            return;
        const auto portrait = portraits.find(std::filesystem::path(row.stand).stem().string());
        if (portrait == portraits.end())
            throw SourceMistake(place + ": character " + std::to_string(row.character) + " needs Pictures/" + name +
                                ", or a drawing in Pictures/Figures/ for her stand " + row.stand);
        if (side > 0 && !portrait->second->HasFace())
            throw SourceMistake(place + ": there is no Pictures/" + name + ", and " +
                                Portrait::GetSource(portrait->first) + " has no square called face to cut it out of");
        // Captures by value, as the job may outlive the row and the name.
        content.AddLater(archive::kPicture, name, [=, portrait = portrait->second] { return make(*portrait); });
    };
    for (const CharacterRow& row : rows)
    {
        const auto heroine = std::ranges::find(kHeroineCharacters, row.character);
        // The file is numbered by the character's position in kHeroineCharacters, not by the
        // character number.
        if (heroine != std::end(kHeroineCharacters))
            add(row, "StatusMenuStand0" + std::to_string(heroine - kHeroineCharacters) + ".png", 0, MakeStatusStand);
        if (row.face.empty())
            continue;
        const auto makeFace = [&](int side) {
            // Copies the expression, since the finished function is kept for later while `rows`
            // ends with this call.
            return [expression = row.expression, side](const Portrait& portrait) {
                return MakeFace(portrait, expression, side);
            };
        };
        // Two names, two sizes: 144 pixels under the face folder and 72 under the plain name, each
        // painted afresh from the drawing rather than scaled.
        add(row, kFaceFolder + row.face, kSide, makeFace(kSide));
        add(row, row.face, kSide / 2, makeFace(kSide / 2));
    }
}

} // namespace sampledata
