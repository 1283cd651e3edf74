#pragma once

#include "sampledata/Mistakes.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

class Portrait;

// One line of a sprite's source: words, parted by blanks or kept together by "quotes".
struct SpriteLine
{
    std::string place; // "Sprites/Cursor.txt:12"
    std::vector<std::string> words;
    std::shared_ptr<const Portrait> portrait = {}; // whom the line draws, if that is somebody of the story

    [[noreturn]] void Fail(const std::string& what) const { throw SourceMistake(place + ": " + what); }
};

// Takes the words of a line one after another; whatever is missing or no number is an error that names
// the line.
class SpriteWords
{
public:
    explicit SpriteWords(const SpriteLine& line) : m_line(line) {}

    bool IsAtEnd() const { return m_next == m_line.words.size(); }
    // The next word without taking it; empty at the end.
    std::string_view Peek() const { return IsAtEnd() ? std::string_view() : m_line.words[m_next]; }
    bool IsNumberNext() const;
    const std::string& GetPlace() const { return m_line.place; }

    const std::string& Word(const char* what);
    float Number(const char* what);
    int Integer(const char* what);
    bool Take(std::string_view word); // true when it was next
    void End();                       // nothing may follow

    [[noreturn]] void Fail(const std::string& what) const { m_line.Fail(what); }

private:
    const SpriteLine& m_line;
    std::size_t m_next = 0;
};

// Gives the text of a source, or of a file that it includes.
using SpriteReader = std::function<std::string(const std::string& name)>;

// Reads a source and works out what is written for it: `set`, `define`, `repeat`, `include`, $names and
// {sums}. docs/sprites.md explains them. `folder` is where files without one are included from.
std::vector<SpriteLine> ReadSpriteText(const SpriteReader& read, const std::string& name,
                                       const std::string& folder = "Sprites/");

} // namespace sampledata
