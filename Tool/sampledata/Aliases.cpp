#include "sampledata/Aliases.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"

#include <sstream>

namespace sampledata
{

void WriteAliases(const Sources& sources, Content& content)
{
    std::istringstream text(sources.Read("Aliases.tsv"));
    std::string line;
    for (int number = 1; std::getline(text, line); ++number)
    {
        if (line.empty() || line.front() == '#')
            continue;
        const std::string place = "Aliases.tsv:" + std::to_string(number);
        const std::size_t tab = line.find('\t');
        if (tab == std::string::npos)
            throw SourceMistake(place + ": two names and a tab between them");
        At(place, [&] { content.AddAlias(ToSjis(line.substr(0, tab)), ToSjis(line.substr(tab + 1))); });
    }
}

} // namespace sampledata
