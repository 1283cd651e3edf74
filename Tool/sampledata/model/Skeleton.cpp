/*
 * Reads the body plan and the other model sources from text lines. ReadSkeleton goes through the
 * skeleton source from top to bottom and adds each column to the plan as soon as its line is read,
 * so a later line can name an earlier column as its parent or give it looks. ReadFolder joins the
 * lines of the remaining sources in a folder.
 */
#include "sampledata/model/Skeleton.h"

#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>

namespace sampledata
{

namespace
{

const std::string kSkeletonSource = "Models/Skeleton.txt";

std::vector<SpriteLine> ReadLines(const Sources& sources, const std::string& name)
{
    return ReadSpriteText([&](const std::string& file) { return sources.Read(file); }, name);
}

Skeleton::Column ReadColumn(const Skeleton& skeleton, SpriteWords& words)
{
    // The column is added after this function returns, so the size is the number it must carry:
    // the third column line says 2. For the same reason `under` cannot find the column itself or a
    // later one, which keeps each parent's index below its child's.
    if (words.Integer("the number") != std::ssize(skeleton.columns))
        words.Fail("columns count up from 0");
    Skeleton::Column column;
    column.name = words.Word("the name");
    while (!words.IsAtEnd())
    {
        if (words.Take("under"))
            column.parent = skeleton.Take(words);
        else if (words.Take("at"))
            column.joint = ReadPoint(words);
        else if (words.Take("kind"))
            column.kind = words.Integer("the kind");
        else if (words.Take("order"))
            column.order = words.Integer("the draw order");
        else if (words.Take("variants"))
            column.variants = std::max(words.Integer("their number"), 1);
        else if (words.Take("hidden"))
            column.isHidden = true;
        else if (words.Take("elbow"))
            column.bendsForward = true;
        else
            words.End();
    }
    return column;
}

} // namespace

int Skeleton::Find(std::string_view name) const
{
    const auto column = std::ranges::find(columns, name, &Column::name);
    return column != columns.end() ? static_cast<int>(column - columns.begin()) : -1;
}

int Skeleton::Take(SpriteWords& words) const
{
    const std::string& name = words.Word("a column");
    const int column = Find(name);
    if (column < 0)
        words.Fail("no column is called " + name);
    return column;
}

Skeleton ReadSkeleton(const Sources& sources)
{
    Skeleton skeleton;
    for (const SpriteLine& line : ReadLines(sources, kSkeletonSource))
    {
        SpriteWords words(line);
        if (words.Take("column"))
        {
            skeleton.columns.push_back(ReadColumn(skeleton, words));
        }
        else if (words.Take("looks"))
        {
            // The column must have been read already. A second `looks` line for it adds to the
            // names of the first.
            std::vector<std::string>& looks = skeleton.columns[skeleton.Take(words)].looks;
            while (!words.IsAtEnd())
                looks.push_back(words.Word("a name"));
        }
        words.End();
    }
    return skeleton;
}

std::vector<SpriteLine> ReadFolder(const Sources& sources, const std::string& folder)
{
    std::vector<SpriteLine> lines;
    for (const std::string& name : sources.List(folder, ".txt"))
    {
        // ReadSkeleton reads this one, and its lines have a form of their own.
        if (name != kSkeletonSource)
            std::ranges::move(ReadLines(sources, name), std::back_inserter(lines));
    }
    return lines;
}

} // namespace sampledata
