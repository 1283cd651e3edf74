/*
 * Reads pairs of names from a table and enters each pair as an alias in the content. Both names
 * take the ending of the author's own sound where one replaces the target. Empty lines and those
 * that start with # are skipped.
 */
#include "sampledata/Aliases.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/sound/OwnSounds.h"

#include <filesystem>
#include <sstream>

namespace sampledata
{
namespace
{

// The game looks for a sound under both endings. One of the author's own takes the place of a written one that may have
// the other.
void AddSecondName(std::filesystem::path name, std::filesystem::path target,
                   const std::map<std::string, std::string>& ownSounds, Content& content)
{
    if (name.extension() == ".ogg" && ownSounds.contains(name.stem().string()))
        return;
    // If the target is "Gull.ogg" and the author's own file is "Gull.wav", both names change to
    // .wav; otherwise the alias would point to a file that nobody makes.
    if (const auto own = ownSounds.find(target.stem().string()); target.extension() == ".ogg" && own != ownSounds.end())
    {
        const std::filesystem::path ending = std::filesystem::path(own->second).extension();
        name.replace_extension(ending);
        target.replace_extension(ending);
    }
    content.AddAlias(ToSjis(name.string()), ToSjis(target.string()));
}

} // namespace

void WriteAliases(const Sources& sources, Content& content)
{
    const std::map<std::string, std::string> ownSounds = FindOwnSounds(sources);
    std::istringstream text(sources.Read("Aliases.tsv"));
    std::string line;
    // Skipped lines are counted, too, so the number in a complaint is the one an editor shows.
    for (int number = 1; std::getline(text, line); ++number)
    {
        if (line.empty() || line.front() == '#')
            continue;
        const std::string place = "Aliases.tsv:" + std::to_string(number);
        const std::size_t tab = line.find('\t');
        if (tab == std::string::npos)
            throw SourceMistake(place + ": two names and a tab between them");
        At(place, [&] { AddSecondName(line.substr(0, tab), line.substr(tab + 1), ownSounds, content); });
    }
}

} // namespace sampledata
