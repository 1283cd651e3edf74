#pragma once

#include "sampledata/Sources.h"
#include "sampledata/sprite/SpriteText.h"

#include <map>
#include <string>
#include <vector>

namespace sampledata
{

// What the words of the master data's sources stand for.
class MasterNames
{
public:
    struct Meaning
    {
        std::vector<int> numbers; // a sound is its group and number, a move its group and number, and so on
        std::vector<int> times;   // motions: of each key; animations: of each frame, and of their end
    };

    // A name is UTF-8 and may be given once; the error names `line`, when there is one.
    void Add(const std::string& name, std::vector<int> numbers, const SpriteLine* line = nullptr);
    void AddMotion(const std::string& name, int group, int number, std::vector<int> keyTimes);
    // Every animation of "Sprites/FILE.txt", as GROUP.ANIMATION, and the group itself.
    void AddSprites(const Sources& sources, const std::string& file, const std::string& groupName, int group);

    const Meaning* Find(std::string_view name) const;

    // "3", "-0x10", "1|4", "SE_Swing", "0,Effects.Spark": names give all their numbers.
    std::vector<int> ReadNumbers(const SpriteLine& line, std::string_view text) const;
    int ReadNumber(const SpriteLine& line, std::string_view text) const;

private:
    std::string FindElsewhere(std::string_view name) const;

    std::map<std::string, Meaning, std::less<>> m_meanings;
};

// A source in the language of the sprites (`set`, `define`, `repeat`, sums), with `include` reading from its own
// folder. A line that begins with `+` goes on with the one before it.
std::vector<SpriteLine> ReadMasterText(const SpriteReader& read, const std::string& name);
std::vector<SpriteLine> ReadMasterText(const Sources& sources, const std::string& name);

std::vector<std::string_view> Split(std::string_view text, char separator);

} // namespace sampledata
