/*
 * Gives the words of the sources their numbers and reads the sources as lines of words.
 * MasterNames has to know a name before a text that uses it is read, because ReadNumbers()
 * resolves at once and fails on unknown words. ReadMasterText() joins continued lines, so its
 * callers see one line for each entry.
 */
#include "sampledata/master/MasterSources.h"

#include "sampledata/sprite/Sprite.h"

#include <charconv>

namespace sampledata
{
namespace
{

bool ParseInteger(std::string_view text, int& value)
{
    // Digits are read as unsigned, so 0xFFFFFFFF fits and gives -1, and -0x10 gives 0 - 16 = -16.
    // Anything beyond 32 bits fails.
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    const bool isHex = text.starts_with("0x");
    text.remove_prefix(isHex ? 2 : 0);
    unsigned digits = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), digits, isHex ? 16 : 10);
    // value is written even if the text is no number, so it counts only when the result is true.
    value = static_cast<int>(isNegative ? 0 - digits : digits);
    return error == std::errc() && end == text.data() + text.size();
}

} // namespace

void MasterNames::Add(const std::string& name, std::vector<int> numbers, const SpriteLine* line)
{
    if (m_meanings.emplace(name, Meaning{std::move(numbers), {}}).second)
        return;
    const std::string what = "two things are called " + name;
    if (line)
        line->Fail(what);
    throw std::runtime_error(what);
}

void MasterNames::AddMotion(const std::string& name, int group, int number, std::vector<int> keyTimes)
{
    // Add() comes first, so a name given twice fails before its times could be overwritten.
    Add(name, {group, number});
    m_meanings[name].times = std::move(keyTimes);
}

void MasterNames::AddSprites(const Sources& sources, const std::string& file, const std::string& groupName, int group)
{
    Add(groupName, {group});
    const SpriteSheet sheet =
        ReadSprite([&](const std::string& name) { return sources.Read(name); }, "Sprites/" + file + ".txt");
    for (const auto& [anime, number] : sheet.animes)
    {
        // A frame lasts its duration plus one, and the last entry is the end: durations 3 and 5
        // give 0, 4 and 10.
        std::vector<int> times = {0};
        for (const ANIMEFRAME& frame : sheet.file.sequences.at(number).m_frames)
            times.push_back(times.back() + frame.m_nDuration + 1);
        AddMotion(groupName + '.' + anime, group, number, std::move(times));
    }
}

const MasterNames::Meaning* MasterNames::Find(std::string_view name) const
{
    const auto found = m_meanings.find(name);
    return found != m_meanings.end() ? &found->second : nullptr;
}

// GROUP.NAME that stands in another group; its line may have come below the wrong `group`.
std::string MasterNames::FindElsewhere(std::string_view name) const
{
    // Names are compared from their first dot on, so Hero.Run brings up a known Rival.Run. A name
    // without a dot gets no hint.
    const std::size_t dot = name.find('.');
    for (const auto& [known, meaning] : m_meanings)
        if (dot != name.npos && known.find('.') != known.npos && known.substr(known.find('.')) == name.substr(dot))
            return "; there is " + known;
    return "";
}

std::vector<int> MasterNames::ReadNumbers(const SpriteLine& line, std::string_view text) const
{
    std::vector<int> numbers;
    for (const std::string_view part : Split(text, ','))
    {
        int value = 0;
        // Commas are cut before bars, so 1|4,2 gives 5 and 2. Between bars a name must stand for
        // one number.
        if (part.find('|') != std::string_view::npos)
        {
            for (const std::string_view bits : Split(part, '|'))
                value |= ReadNumber(line, bits);
            numbers.push_back(value);
        }
        else if (ParseInteger(part, value))
            numbers.push_back(value);
        else if (const Meaning* meaning = Find(part))
            numbers.insert(numbers.end(), meaning->numbers.begin(), meaning->numbers.end());
        else
            line.Fail("\"" + std::string(part) + "\" is no whole number, and nothing is called so" +
                      FindElsewhere(part));
    }
    return numbers;
}

int MasterNames::ReadNumber(const SpriteLine& line, std::string_view text) const
{
    const std::vector<int> numbers = ReadNumbers(line, text);
    if (numbers.size() != 1)
        line.Fail("\"" + std::string(text) + "\" should be one number");
    return numbers[0];
}

std::vector<SpriteLine> ReadMasterText(const SpriteReader& read, const std::string& name)
{
    std::vector<SpriteLine> lines;
    // Includes come from the first folder of the path, Moves/ for Moves/Hero.txt. Without a slash,
    // npos + 1 is 0 and the folder is empty.
    for (SpriteLine& line : ReadSpriteText(read, name, name.substr(0, name.find('/') + 1)))
    {
        // The words of a continuing line are added to the line before, so later errors in them are
        // reported through that line.
        if (line.words[0] != "+")
            lines.push_back(std::move(line));
        else if (lines.empty())
            line.Fail("there is no line to go on with");
        else
            lines.back().words.insert(lines.back().words.end(), line.words.begin() + 1, line.words.end());
    }
    return lines;
}

std::vector<SpriteLine> ReadMasterText(const Sources& sources, const std::string& name)
{
    return ReadMasterText([&](const std::string& file) { return sources.Read(file); }, name);
}

std::vector<std::string_view> Split(std::string_view text, char separator)
{
    // Even an empty text gives one part, so callers may use parts[0] without asking. Empty parts
    // are kept, as in a,,b, and the parts point into `text`, which must outlive them.
    std::vector<std::string_view> parts;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

} // namespace sampledata
