/*
 * Answers questions about a settings file and changes single values in it, holding nothing but the
 * path between calls. Each call reads the file into lines, narrows them to the section and looks
 * there for the key; where a section or key stands twice, the first one counts. A write changes or
 * adds one line in that list and then puts the whole list back on the disk.
 */
#include "engine/platform/file/IniFile.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <charconv>
#include <ranges>

namespace
{

constexpr std::size_t kMaxValue = 255;

std::string_view Trim(std::string_view text)
{
    const std::size_t start = text.find_first_not_of(" \t\r");
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(" \t\r") - start + 1);
}

bool IsSame(std::string_view a, std::string_view b)
{
    return sjis::ToLower(Trim(a)) == sjis::ToLower(Trim(b));
}

bool IsSectionNamed(std::string_view line, std::string_view name)
{
    const std::string_view text = Trim(line);
    // A text that passes both bracket tests has at least two characters, so size() - 2 cannot
    // wrap.
    return text.starts_with('[') && text.ends_with(']') && IsSame(text.substr(1, text.size() - 2), name);
}

// A section from its name to the next one; empty at the end without it.
auto FindSection(std::vector<std::string>& lines, std::string_view name)
{
    const auto isNamed = [name](const std::string& line) { return IsSectionNamed(line, name); };
    const auto isAny = [](const std::string& line) { return Trim(line).starts_with('['); };
    const auto head = std::ranges::find_if(lines, isNamed);
    // The range includes the heading line, so it is empty only when the section is missing. The
    // search for the next heading starts one line later, or it would stop at this one.
    return std::ranges::subrange(head, std::find_if(head == lines.end() ? head : head + 1, lines.end(), isAny));
}

auto FindKey(auto section, std::string_view key)
{
    return std::ranges::find_if(section, [key](const std::string& line) {
        const std::size_t equals = sjis::Find(line, '=');
        return equals != line.npos && IsSame(std::string_view(line).substr(0, equals), key);
    });
}

} // namespace

CINIFile::Lines CINIFile::ReadLines() const
{
    Lines lines;
    CFile file;
    if (!file.Open(m_path))
        return lines;
    std::string text(file.GetSize(), '\0');
    text.resize(file.Read(text.data(), static_cast<std::uint32_t>(text.size())));
    for (std::size_t start = 0; start < text.size();)
    {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        lines.push_back(text.substr(start, end - start));
        // WriteString() ends its lines with "\r\n", so a '\r' kept here would be doubled with
        // every change.
        if (lines.back().ends_with('\r'))
            lines.back().pop_back();
        start = end + 1;
    }
    return lines;
}

std::string CINIFile::GetString(std::string_view section, std::string_view key, std::string_view missing) const
{
    Lines lines = ReadLines();
    const auto found = FindSection(lines, section);
    const auto line = FindKey(found, key);
    std::string_view value = missing;
    if (line != found.end())
    {
        value = Trim(std::string_view(*line).substr(sjis::Find(*line, '=') + 1));
        // The size test keeps a lone quote from being its own partner. Spaces inside the quotes
        // survive, as trimming came first.
        if (value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0])
            value = value.substr(1, value.size() - 2);
    }
    return std::string(sjis::Truncate(value, kMaxValue));
}

int CINIFile::GetInt(std::string_view section, std::string_view key, int missing) const
{
    const std::string value = GetString(section, key, std::to_string(missing));
    int number = 0;
    // Where no number can be read, or it does not fit an int, `number` stays 0: "12px" gives 12,
    // "+5" gives 0. A key with an empty value therefore gives 0 and not `missing`.
    std::from_chars(value.data(), value.data() + value.size(), number);
    return number;
}

bool CINIFile::WriteString(std::string_view section, std::string_view key, std::string_view value) const
{
    std::string line = std::string(key) + '=' + std::string(value);
    // A line break in the value would split it into further lines at the next read.
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');

    Lines lines = ReadLines();
    if (FindSection(lines, section).empty())
        lines.push_back('[' + std::string(section) + ']');
    // Searched again, because push_back() may have moved the lines.
    const auto found = FindSection(lines, section);
    auto place = FindKey(found, key);
    if (place != found.end())
    {
        *place = std::move(line);
    }
    else
    {
        // A new key goes above the blank lines that end the section. The loop stops at the heading
        // at the latest, which is never blank.
        while (Trim(place[-1]).empty())
            --place;
        lines.insert(place, std::move(line));
    }

    CFile file;
    if (!file.Open(m_path, host::OpenMode::Write))
        return false;
    for (const std::string& text : lines)
        file.Write((text + "\r\n").data(), static_cast<std::uint32_t>(text.size() + 2));
    return file.Close();
}

// Value, key, section: the reverse of WriteString(), and the compiler does not notice when the two
// texts are swapped.
bool CINIFile::WriteInt(int value, std::string_view key, std::string_view section) const
{
    return WriteString(section, key, std::to_string(value));
}
