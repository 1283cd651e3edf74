/*
 * Builds a tree of property maps out of indented text. MakeMapData goes through the lines and
 * keeps a stack of open maps, one for each level of indentation. ReadLine stores a line's entry in
 * the map at that level and hands back the child when the line opens one, which then goes onto the
 * stack for the lines below it. A line that ReadLine refuses, or that stands deeper than the open
 * maps allow, ends in an exception.
 */
#include "sampledata/formats/MapData.h"

#include "sampledata/Text.h"

#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace sampledata
{

namespace
{

bool ParseInt(const std::string& text, std::int32_t& value)
{
    std::istringstream digits(text);
    return static_cast<bool>(digits >> value);
}

std::vector<std::uint8_t> ParseBytes(const std::string& text)
{
    std::istringstream digits(text);
    std::vector<std::uint8_t> bytes;
    for (unsigned byte = 0; digits >> std::hex >> byte;)
        bytes.push_back(static_cast<std::uint8_t>(byte));
    return bytes;
}

// One line of a map; false when it is none. `child` gets the map that it opens.
bool ReadLine(CMapData& map, const std::string& line, CMapData*& child)
{
    const std::size_t space = line.find(' ');
    const std::string kind = line.substr(0, space);
    const std::string rest = space < line.size() ? line.substr(space + 1) : "";
    const std::size_t equals = rest.find(" =");
    const std::string name = ToSjis(rest.substr(0, equals));
    // With "a = 5", `equals` is 1 and the value starts at 4. Without " =", `equals` is npos and
    // adding 3 wraps round to 2, so the second test is needed.
    const std::string value = equals + 3 < rest.size() && equals != rest.npos ? rest.substr(equals + 3) : "";
    if (kind == "id")
        return ParseInt(rest, map.m_nId);
    if (kind == "int")
        return ParseInt(value, map.m_mapInt[name]);
    if (kind == "text")
        map.m_mapString[name] = ToSjis(value);
    else if (kind == "bytes")
        map.m_mapBinary[name] = ParseBytes(value);
    else if (kind == "map")
        child = &map.m_mapChild[name];
    else
        return false;
    return true;
}

} // namespace

CMapData MakeMapData(std::string_view source)
{
    CMapData root;
    std::vector<CMapData*> open{&root}; // one for each level
    std::istringstream lines{std::string(source)};
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        ++number;
        const std::size_t indent = line.find_first_not_of(' ');
        if (indent == line.npos || line[indent] == '#')
            continue;
        const std::size_t level = indent / 2;
        CMapData* child = nullptr;
        if (level >= open.size() || !ReadLine(*open[level], line.substr(indent), child))
            throw std::runtime_error("line " + std::to_string(number) + ": " + line);
        // Closes the maps of deeper levels: after a line at level 0 only the root is left.
        open.resize(level + 1);
        if (child)
            open.push_back(child);
    }
    return root;
}

} // namespace sampledata
