/*
 * Takes over the PNG and SVG files that lie directly in the picture folder. FindOwnPictures maps
 * entry names to source paths, and both public functions rest on it, so the list that other
 * painters consult agrees with what is written. Files are read while the entries are registered;
 * decoding or drawing them waits until the work runs.
 */
#include "sampledata/art/OwnPictures.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/art/Drawing.h"
#include "sampledata/art/Pictures.h"

#include <cmath>
#include <filesystem>
#include <map>

namespace sampledata
{
namespace
{

// Files that lie in Pictures/ itself, by the names of their entries.
std::map<std::string, std::string> FindOwnPictures(const Sources& sources)
{
    std::map<std::string, std::string> pictures;
    for (const char* const ending : {".png", ".svg"})
        for (const std::string& path : sources.List("Pictures", ending))
            if (const std::filesystem::path file = path; file.parent_path() == "Pictures")
                if (!pictures.emplace(ToSjis(file.stem().string()) + ".png", path).second)
                    throw SourceMistake(path + ": there is a PNG file of this name, too");
    return pictures;
}

paint::Picture ReadPicture(const std::string& bytes, const std::string& path)
{
    if (path.ends_with(".png"))
        return ReadPng(bytes, path);
    const Drawing drawing(bytes, path);
    // A drawing has fractional measures; they are rounded to whole pixels, and it is painted at
    // its own scale.
    paint::Picture picture(static_cast<int>(std::lround(drawing.GetSize().x)),
                           static_cast<int>(std::lround(drawing.GetSize().y)));
    drawing.Paint(picture, {0, 0}, 1);
    return picture;
}

} // namespace

std::set<std::string> ListOwnPictures(const Sources& sources)
{
    std::set<std::string> names;
    for (const auto& [name, path] : FindOwnPictures(sources))
        names.insert(name);
    return names;
}

void WriteOwnPictures(const Sources& sources, Content& content)
{
    const std::map<std::string, std::string> pictures = FindOwnPictures(sources);
    std::set<std::string> read;
    // Stems as they stand in the source paths, not the entry names, which have been converted to
    // another encoding.
    for (const auto& [name, path] : pictures)
        read.insert(std::filesystem::path(path).stem().string());
    std::vector<std::string> files = sources.List("Pictures", "");
    // The list also holds files from folders below, which are not pictures of one's own.
    std::erase_if(files, [](const std::filesystem::path& file) { return file.parent_path() != "Pictures"; });
    CheckPassedOver(files, "png svg jpg jpeg gif bmp webp tif tiff", read,
                    "A picture of one's own is a PNG or SVG file and ends with .png or .svg, in small letters");
    for (const auto& [name, path] : pictures)
        content.AddLater(archive::kPicture, name, [name, path, bytes = sources.Read(path), &content] {
            const paint::Picture picture = ReadPicture(bytes, path);
            return MakePicture(picture, picture, name, content);
        });
}

} // namespace sampledata
