#include "sampledata/field/Fields.h"

#include "engine/platform/file/File.h"
#include "host/Picture.h"
#include "sampledata/art/Paint.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{
namespace
{

constexpr int kBlock = 200;
constexpr int kCell = 20;
constexpr int kCellsOfBlock = kBlock / kCell;

using Records = std::vector<std::vector<int>>;

// By the first word of their lines, which hold the numbers of the file's records.
using Plan = std::map<std::string, Records>;

Plan ReadPlan(const Sources& sources, const std::string& name)
{
    static const std::map<std::string, std::size_t> kCounts = {
        {"blocks", 2}, {"area", 7}, {"object", 4}, {"link", 7}, {"chest", 3}};
    Plan plan;
    for (const SpriteLine& line : ReadSpriteText([&](const std::string& file) { return sources.Read(file); }, name))
    {
        SpriteWords words(line);
        const std::string kind = words.Word("what it is");
        std::vector<int>& record = plan[kind].emplace_back();
        while (!words.IsAtEnd())
            record.push_back(words.Integer("a number"));
        if (kind != "mask" && (!kCounts.contains(kind) || kCounts.at(kind) != record.size()))
            line.Fail("no such line, or a wrong count of numbers");
    }
    if (plan["blocks"].empty())
        throw std::runtime_error(name + ": no size");
    return plan;
}

std::vector<std::uint8_t> MakeMap(Plan plan)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    const auto write = [&](const std::vector<int>& values) {
        for (const int value : values)
            file.WriteInt(value);
    };
    const int width = plan["blocks"][0][0] * kCellsOfBlock;
    const int height = plan["blocks"][0][1] * kCellsOfBlock;
    file.WriteString("MAPDATA VER-1.04");
    write({1, 0});
    file.WriteByte(0);
    write({width, height});
    for (int cell = 0; cell < width * height; ++cell)
        write({0, cell % kCellsOfBlock * kCell, cell / width % kCellsOfBlock * kCell});
    write(std::vector(8, 0));
    file.WriteString("FieldMapChip.png");
    write({0, 0});
    for (const std::string kind : {"area", "object", "link", "chest", "unused", "mask", "room"})
    {
        file.WriteInt(plan[kind].size());
        for (const std::vector<int>& record : plan[kind])
        {
            if (kind == "mask")
                file.WriteInt(record.size());
            write(record);
        }
    }
    return bytes;
}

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
        content.Add(archive::kSprite, "Field" + std::filesystem::path(name).stem().string() + ".map",
                    MakeMap(ReadPlan(sources, name)));
    content.Add(archive::kPicture, "FieldMapChip.png", PaintChipSheet());
}

} // namespace sampledata
