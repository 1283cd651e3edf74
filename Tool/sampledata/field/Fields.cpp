#include "sampledata/field/Fields.h"

#include "host/Picture.h"
#include "sampledata/art/Paint.h"
#include "sampledata/field/FieldPlan.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{
namespace
{

constexpr int kBlock = 200;

// Treetops, which repeat without a seam.
Bytes PaintChipSheet()
{
    paint::Picture picture(kBlock, kBlock);
    picture.Fill(paint::Hex(0x14282C));
    paint::Dice dice(1);
    for (int tree = 0; tree < 40; ++tree)
    {
        const PointF at{dice.Between(0, kBlock), dice.Between(0, kBlock)};
        const paint::Color colour = paint::Mix(paint::Hex(0x183434), paint::Hex(0x284C44), dice.Next());
        for (const int dx : {-kBlock, 0, kBlock})
            for (const int dy : {-kBlock, 0, kBlock})
                picture.Fill(paint::Path::Ellipse({at.x + dx, at.y + dy}, 26, 20), colour, 3);
    }
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), kBlock, kBlock, kBlock}, PngKind::Color);
}

} // namespace

void WriteFields(const Sources& sources, Content& content)
{
    for (const std::string& name : sources.List("Fields", ".txt"))
    {
        const FieldPlan plan = ReadFieldPlan([&](const std::string& file) { return sources.Read(file); }, name);
        content.Add(archive::kSprite, "Field" + std::filesystem::path(name).stem().string() + ".map",
                    MakeFieldMapFile(plan.map, plan.version));
    }
    content.Add(archive::kPicture, "FieldMapChip.png", PaintChipSheet());
}

} // namespace sampledata
