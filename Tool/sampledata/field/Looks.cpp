/*
 * Reads each look into sections of sprite lines and makes pictures and sprites of them. A table
 * with one entry per terrain points to the look that serves it, and several terrains may share
 * one. The files of all looks fill this table together, and it must be complete before the area
 * sprite and the chip sheet are made, since both follow every entry. Pictures that are handed over
 * as functions hold a share of their looks, which therefore outlive the reading.
 */
#include "sampledata/field/Looks.h"

#include "fieldmap/map/Terrain.h"
#include "sampledata/arena/Landscape.h"
#include "sampledata/field/FieldPlan.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/Sprite.h"
#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <span>

namespace sampledata
{
namespace
{

using fieldmap::kBlockSize;
using Lines = std::vector<SpriteLine>;

// A look's picture holds the block of its floor, then a strip of scenery that its areas are cut from.
constexpr int kStripWidth = 1600;

// The sections are keyed by their names in the source; lines above the first heading are kept
// under "Terrains".
struct Look
{
    std::string name;
    std::map<std::string, Lines> sections;

    std::string GetPictureName() const { return "FieldLook" + name + ".png"; }
    std::string GetSpriteName(const std::string& section) const { return "Field" + section + name; }
};

using LooksOfTerrains = std::array<std::shared_ptr<const Look>, fieldmap::kTerrainCount>;

Bytes ToFile(const paint::Picture& picture)
{
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return ToPng({pixels.data(), picture.Width(), picture.Height(), picture.Width()}, PngKind::Color);
}

// It joins itself on all sides. The first line is the ground, on which lower things stand before higher ones.
paint::Picture PaintFloor(const Look& look)
{
    // ReadLook refuses a look with an empty floor, so there is a first line to take.
    const std::span lines(look.sections.at("Floor"));
    paint::Picture picture = PaintLandscape(kBlockSize, kBlockSize, lines.first(1));
    // Every line is painted at nine places, one block apart, so that what sticks out on the left
    // comes in again on the right. The rows of copies go from top to bottom outside the loop over
    // the lines; thus things of the copy below cover those above them across the edge, too.
    for (const float y : {-kBlockSize, 0, kBlockSize})
        for (const SpriteLine& line : lines.subspan(1))
            for (const float x : {-kBlockSize, 0, kBlockSize})
                PaintSpriteLine(picture, {x, y}, line);
    return picture;
}

Bytes PaintLook(const Look& look)
{
    paint::Picture picture(kBlockSize + kStripWidth, kBlockSize);
    picture.Draw(PaintFloor(look));
    // The strip begins right of the floor, which is why MakeAreaSprite adds kBlockSize to its
    // source rectangles.
    picture.Draw(PaintLandscape(kStripWidth, kBlockSize, look.sections.at("Area")), 1, paint::Blend::Over, kBlockSize);
    return ToFile(picture);
}

Bytes PaintChipSheet(const LooksOfTerrains& looks)
{
    // The last block lies in the bottom right corner, so its far corner gives the size: block 29
    // starts at 4 blocks across and 5 down, and the sheet is 5 blocks wide and 6 blocks and a cell
    // high.
    const Point last = GetChipBlockCorner(kChipBlockCount - 1);
    paint::Picture sheet(last.x + kBlockSize, last.y + kBlockSize);
    sheet.Fill(paint::Hex(0));
    // Keyed by look, so that a floor shared by several terrains is painted once.
    std::map<const Look*, paint::Picture> floors;
    for (int terrain = 0; terrain < std::ssize(looks); ++terrain)
    {
        const Look* look = looks[terrain].get();
        if (!floors.contains(look))
            floors.emplace(look, PaintFloor(*look));
        // The plan reader finds the chips of its cells through the same two functions, so both
        // sides must keep using them.
        const Point corner = GetChipBlockCorner(fieldmap::GetChipBlock(terrain));
        sheet.Draw(floors.at(look), 1, paint::Blend::Over, corner.x, corner.y);
    }
    return ToFile(sheet);
}

// An animation for each terrain, a frame for each width; each shows another part of the strip.
std::vector<std::uint8_t> MakeAreaSprite(const LooksOfTerrains& looks)
{
    SpriteFile file;
    for (int terrain = 0; terrain < std::ssize(looks); ++terrain)
    {
        const std::string picture = looks[terrain]->GetPictureName();
        // If the picture is not listed yet, this is the size of the list and thus the index that
        // push_back gives it. Terrains with the same look share one image.
        const int image = static_cast<int>(std::ranges::find(file.images, picture) - file.images.begin());
        if (image == std::ssize(file.images))
            file.images.push_back(picture);
        ANIMESEQUENCE& widths = file.sequences.emplace_back();
        widths.m_nDirMode = 7; // no directions
        // Frames start at index 0, so an area of n blocks has frame n - 1.
        for (int blocks = 1; blocks <= kWidestArea; ++blocks)
        {
            const Rect area{0, 0, blocks * kBlockSize, kBlockSize};
            // The remainder keeps start plus width below kStripWidth, so the area never reaches
            // past the strip; this needs kWidestArea blocks to be narrower than the strip. Terrain
            // 2 gives 770 for one block and 1200 for two before the remainder is taken.
            const int start = (terrain * 170 + blocks * 430) % (kStripWidth - area.right);
            // The frame names the pattern that the next statement appends, so it must come first.
            widths.m_frames.push_back({{static_cast<int>(file.patterns.size())}, 0});
            AddChip(file.patterns.emplace_back(), {.m_nSurface = image,
                                                   .m_rcDest = area,
                                                   .m_rcSrc = area.Shifted(kBlockSize + start, 0),
                                                   .m_nParam = 256});
        }
    }
    return file.Write();
}

std::shared_ptr<const Look> ReadLook(const Sources& sources, const std::string& file)
{
    const auto look = std::make_shared<Look>();
    look->name = std::filesystem::path(file).stem().string();
    // Adding further sections to a std::map does not move this one, so the pointer stays valid. A
    // heading that comes twice continues its earlier section.
    Lines* section = &look->sections["Terrains"];
    for (SpriteLine& line : ReadSpriteText([&](const std::string& name) { return sources.Read(name); }, file))
    {
        if (SpriteWords words(line); words.Take("section"))
            section = &look->sections[words.Word("its name")];
        else
            section->push_back(std::move(line));
    }
    // The lookup creates a section that is absent, so absent and empty ones are refused alike, and
    // later calls of at() find all four.
    for (const std::string name : {"Floor", "Area", "Frame", "Edge"})
        if (look->sections[name].empty())
            throw SourceMistake(file + ": section " + name + " is missing");
    return look;
}

// "terrains NAME NUMBERS": the game asks for their frame and edges by that name.
void ServeTerrains(const std::shared_ptr<const Look>& look, LooksOfTerrains& looks, Content& content)
{
    for (const SpriteLine& line : look->sections.at("Terrains"))
    {
        SpriteWords words(line);
        if (!words.Take("terrains"))
            words.End();
        const std::string& name = words.Word("their name");
        for (const std::string section : {"Frame", "Edge"})
            At(line.place, [&] {
                // With "terrains Forest" in the look Wood, "FieldMapAreaFrameForest.spm" stands
                // for "FieldFrameWood.spm".
                content.AddAlias("FieldMapArea" + section + name + ".spm", look->GetSpriteName(section) + ".spm");
            });
        while (!words.IsAtEnd())
        {
            const int terrain = words.Integer("a terrain");
            // The range is tested before the table is read. The table is common to all files, so a
            // terrain can't be claimed by two looks either.
            if (terrain < 0 || terrain >= std::ssize(looks) || looks[terrain])
                words.Fail("no such terrain, or it has a look already");
            looks[terrain] = look;
        }
    }
}

void AddLook(const std::shared_ptr<const Look>& look, LooksOfTerrains& looks, Content& content)
{
    ServeTerrains(look, looks, content);
    // The function captures the shared pointer, not a reference to the parameter, which is gone
    // once this call returns.
    content.AddLater(archive::kSprite, look->GetPictureName(), [look] { return PaintLook(*look); });
    for (const std::string section : {"Frame", "Edge"})
    {
        const std::string name = look->GetSpriteName(section);
        const auto sheet = std::make_shared<const SpriteSheet>(ReadSprite(look->sections.at(section), name));
        content.Add(archive::kSprite, name + ".spm", sheet->file.Write());
        AddPictures(sheet, content);
    }
}

} // namespace

void WriteLooks(const Sources& sources, Content& content)
{
    LooksOfTerrains looks;
    for (const std::string& file : sources.List("Looks", ".txt"))
    {
        At(file, [&] { AddLook(ReadLook(sources, file), looks, content); });
    }
    // A terrain that no look has claimed still holds a null pointer. This must be ruled out before
    // the next two calls, which follow the pointer of every terrain.
    if (const auto missing = std::ranges::find(looks, LooksOfTerrains::value_type()); missing != looks.end())
        throw SourceMistake("Looks: terrain " + std::to_string(missing - looks.begin()) + " has no look");
    content.Add(archive::kSprite, "FieldMapArea.spm", MakeAreaSprite(looks));
    // Captures a copy of the table, as `looks` itself ends with this function.
    content.AddLater(archive::kPicture, "FieldMapChip.png", [looks] { return PaintChipSheet(looks); });
}

} // namespace sampledata
