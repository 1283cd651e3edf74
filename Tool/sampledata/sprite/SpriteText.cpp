/*
 * Turns the text of a sprite's source into a flat list of lines. Include reads a file, splits it
 * into lines of words and hands them to Run, which goes through them in order. Run puts the names
 * and then the sums into a line, carries it out if it steers the reading, and otherwise appends it
 * to the result. Repeats, blocks and includes lead back into Run; the first two work on copies of
 * the names, while blocks, portraits and the line count are shared by the whole reading. A mistake
 * ends the reading with an exception.
 */
#include "sampledata/sprite/SpriteText.h"

#include "sampledata/Text.h"
#include "sampledata/art/Portrait.h"
#include "sampledata/formats/Table.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>
#include <span>

namespace sampledata
{

namespace
{

// More lines than this come from a mistake: a wrong count, or blocks that use each other without end.
constexpr int kMostLines = 2'000'000;

using Names = std::map<std::string, std::string, std::less<>>;

// The whole text has to be a number: "12px" and an empty text fail. from_chars also accepts "inf"
// and "nan", which the last check turns away.
bool ParseNumber(std::string_view text, double& value)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(value);
}

// Gives six significant digits without trailing zeros: 2.50 becomes "2.5" and 1234567 becomes
// "1.23457e+06", which ParseNumber can read back. Adding 0.0 turns a negative zero into a plain
// one, so that it is not written as "-0".
std::string ToText(double value)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.6g", value + 0.0);
    return text;
}

// What stands between { and }.
class Sum
{
public:
    // Keeps a reference and a view, so the line and the text must outlive the sum.
    Sum(const SpriteLine& line, std::string_view text) : m_line(line), m_rest(text) {}

    // Terms stops at the first thing it cannot use, so a leftover is an error: "3 4" gives 3 and
    // leaves "4". The second check catches results that overflow, such as 1e300*1e300.
    double Value()
    {
        const double value = Terms();
        if (!m_rest.empty())
            m_line.Fail("cannot work out \"" + std::string(m_rest) + "\"");
        if (!std::isfinite(value))
            m_line.Fail("the sum is too large");
        return value;
    }

private:
    // Blanks are dropped even when the sign does not follow. Factor relies on that because
    // from_chars skips no blanks, and so does Value, where a blank at the end would count as a
    // leftover.
    bool Take(std::string_view sign)
    {
        while (m_rest.starts_with(' '))
            m_rest.remove_prefix(1);
        if (!m_rest.starts_with(sign))
            return false;
        m_rest.remove_prefix(sign.size());
        return true;
    }

    // Terms, Factors and Factor call each other by rank, so 2+3*4 is 14. The loop works from left
    // to right, which makes 10-3-2 come to 5.
    double Terms()
    {
        double value = Factors();
        for (;;)
        {
            if (Take("+"))
                value += Factors();
            else if (Take("-"))
                value -= Factors();
            else
                return value;
        }
    }

    // Goes from left to right like Terms: 12/2*3 is 18. fmod also takes fractions and keeps the
    // sign of the left side, so -7%3 is -1.
    double Factors()
    {
        double value = Factor();
        for (;;)
        {
            if (Take("*"))
                value *= Factor();
            else if (Take("/"))
                value /= Divisor();
            else if (Take("%"))
                value = std::fmod(value, Divisor());
            else
                return value;
        }
    }

    double Divisor()
    {
        const double value = Factor();
        if (value == 0)
            m_line.Fail("a division by zero");
        return value;
    }

    // A minus, sin or cos takes in just the factor behind it: "sin 30*2" is the sine of 30
    // degrees, doubled, so 1. A longer angle needs parentheses.
    double Factor()
    {
        if (Take("-"))
            return -Factor();
        if (Take("sin"))
            return std::sin(Factor() * std::numbers::pi / 180);
        if (Take("cos"))
            return std::cos(Factor() * std::numbers::pi / 180);
        if (Take("("))
        {
            const double value = Terms();
            if (!Take(")"))
                m_line.Fail("a ) is missing");
            return value;
        }
        double value = 0;
        // Takes the longest number at the front and leaves the rest to the callers. A number too
        // large for a double ends in the same error as a missing one.
        const auto [end, error] = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), value);
        if (error != std::errc())
            m_line.Fail("a number is missing before \"" + std::string(m_rest) + "\"");
        m_rest.remove_prefix(static_cast<std::size_t>(end - m_rest.data()));
        return value;
    }

    const SpriteLine& m_line;
    std::string_view m_rest;
};

bool IsNameLetter(char c, bool digitsOnly)
{
    return (c >= '0' && c <= '9') || (!digitsOnly && ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')));
}

// Puts the values of $names in. A name is made of letters and digits; $1, $2 and so on end with the digits.
std::string Replace(const SpriteLine& line, std::string_view text, const Names& names)
{
    // A single pass over the text: a $ inside an inserted value is not looked up again.
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] != '$')
        {
            result += text[i];
            continue;
        }
        std::size_t end = i + 1;
        // The first character decides how far the name goes: "$1st" is the name 1 followed by
        // "st", while "$x1" is the name x1.
        const bool isNumber = end < text.size() && text[end] >= '0' && text[end] <= '9';
        while (end < text.size() && IsNameLetter(text[end], isNumber))
            ++end;
        const auto name = names.find(text.substr(i + 1, end - i - 1));
        if (name == names.end())
            line.Fail("nothing is called " + std::string(text.substr(i, end - i)));
        result += name->second;
        i = end - 1;
    }
    return result;
}

// Text outside the braces is copied as it stands: "a{1+2}b" becomes "a3b". The first } closes a
// sum, so braces do not nest.
std::string WorkOut(const SpriteLine& line, const std::string& text)
{
    std::string result;
    std::size_t from = 0;
    for (std::size_t open; (open = text.find('{', from)) != std::string::npos;)
    {
        const std::size_t close = text.find('}', open);
        if (close == std::string::npos)
            line.Fail("a } is missing");
        result += text.substr(from, open - from) +
                  ToText(Sum(line, std::string_view(text).substr(open + 1, close - open - 1)).Value());
        from = close + 1;
    }
    return result + text.substr(from);
}

// Blanks inside quotes and braces part nothing. A # with a blank behind it, or at the end, begins a remark.
std::vector<std::string> SplitWords(const SpriteLine& line, std::string_view text)
{
    std::vector<std::string> words;
    std::string word;
    bool inWord = false;
    bool quoted = false;
    int braces = 0;
    // Without a begun word this adds nothing, so several blanks in a row make no empty words.
    const auto finish = [&] {
        if (inWord)
            words.push_back(std::move(word));
        word.clear();
        inWord = false;
    };
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const char c = text[i];
        const bool blank = c == ' ' || c == '\t' || c == '\r';
        // Only a # where a word could begin starts a remark. The colour "#C0D0E0" passes because
        // no blank follows its #.
        if (!quoted && !inWord && c == '#' && (i + 1 == text.size() || text[i + 1] == ' '))
            break;
        if (c == '"')
        {
            quoted = !quoted;
            // The quotes themselves are dropped. Marking the word as begun here lets "" yield an
            // empty word instead of none.
            inWord = true;
        }
        else if (blank && !quoted && braces == 0)
            finish();
        else
        {
            // Braces between quotes do not count, so they cannot hold back the parting of later
            // words.
            braces += quoted ? 0 : (c == '{') - (c == '}');
            word += c;
            inWord = true;
        }
    }
    if (quoted)
        line.Fail("a \" is missing");
    finish();
    return words;
}

class Expander
{
public:
    Expander(const SpriteReader& read, const std::string& folder) : m_read(read), m_folder(folder) {}

    // Names set at the top level of an included file land in m_globals and stay after it. The file
    // sees those names alone, not the counter or the $1 of a repeat or block that includes it. All
    // its lines are split before the first one runs.
    void Include(const std::string& name)
    {
        // Only files still being read are in m_open, so the same file may be included twice in a
        // row, but not from within itself, even by way of another.
        if (std::ranges::count(m_open, name))
            throw std::runtime_error(name + " includes itself");
        m_open.push_back(name);
        const std::string text = m_read(name);
        std::vector<SpriteLine> lines;
        std::size_t from = 0;
        for (int number = 1; from < text.size(); ++number)
        {
            const std::size_t end = std::min(text.find('\n', from), text.size());
            // The place is set before the words are split, so that a mistake in the splitting can
            // already name it. Numbers go up for empty lines too.
            SpriteLine line{name + ":" + std::to_string(number), {}};
            line.words = SplitWords(line, std::string_view(text).substr(from, end - from));
            for (const std::string& word : line.words)
                At(line.place, [&] { ToSjis(word); }); // the game's files hold nothing else
            // Lines without words are left out, which is why FindEnd and Run may use words[0]
            // unchecked.
            if (!line.words.empty())
                lines.push_back(std::move(line));
            from = end + 1;
        }
        Run(lines, m_globals);
        m_open.pop_back();
    }

    std::vector<SpriteLine> result;

private:
    // The lines of the block that begins behind `open`, and the place of its `end`.
    static std::size_t FindEnd(std::span<const SpriteLine> lines, std::size_t open)
    {
        // Looks at the words as written, before names are put in, so `define`, `repeat` and `end`
        // must stand there literally. An inner block raises the depth and its `end` lowers it
        // again.
        int depth = 1;
        for (std::size_t i = open + 1; i < lines.size(); ++i)
        {
            const std::string& word = lines[i].words[0];
            depth += (word == "define" || word == "repeat") - (word == "end");
            if (depth == 0)
                return i;
        }
        lines[open].Fail("its end is missing");
    }

    // `names` is changed in place: a `set` holds for the lines after it and, if the caller passed
    // its own table, for the caller too.
    void Run(std::span<const SpriteLine> lines, Names& names)
    {
        for (std::size_t i = 0; i < lines.size(); ++i)
        {
            CountLine(lines[i]);
            if (lines[i].words[0] == "define")
            {
                // Handled before anything is replaced, so the body is stored raw and its $1 gets a
                // value at each use. The stored lines lack the `define` and its `end`. A later
                // block of the same name takes the place of the earlier one.
                const std::size_t end = FindEnd(lines, i);
                SpriteWords words(lines[i]);
                words.Take("define");
                m_blocks[words.Word("the name of the block")] = {lines.begin() + i + 1, lines.begin() + end};
                i = end;
                continue;
            }

            // Builds a new line, since the raw one may run again in a repeat. Names go in first,
            // as text, so they can be part of a sum: with x as 3, "{$x*2}" becomes "{3*2}" and
            // then "6". With x as "1+2" the result is 5, not 6.
            SpriteLine line{lines[i].place, {}};
            for (const std::string& word : lines[i].words)
                line.words.push_back(WorkOut(line, Replace(line, word, names)));
            SpriteWords words(line);
            if (words.Take("set"))
            {
                const std::string name = words.Word("a name");
                names[name] = words.Word("a value");
                words.End();
            }
            else if (words.Take("count"))
            {
                const std::string name = words.Word("a name");
                names[name] = std::to_string(CountRows(words.Word("a table")));
                words.End();
            }
            else if (words.Take("include"))
            {
                // A name without a slash is looked for in m_folder; one with a slash is used as it
                // stands.
                const std::string& file = words.Word("a file");
                At(line.place, [&] { Include(file.find('/') == std::string::npos ? m_folder + file : file); });
            }
            else if (words.Take("repeat"))
            {
                const std::string counter = words.Word("the name of the counter");
                const int count = words.Integer("how often");
                const std::size_t end = FindEnd(lines, i);
                // Copied once for all turns: what the body sets carries over to the next turn but
                // is gone after the `end`. The counter runs from 0 to count - 1 and is written
                // anew each turn, so setting it in the body does not change the number of turns.
                // With a count of 0 or less the body is skipped.
                Names inner = names;
                for (int number = 0; number < count; ++number)
                {
                    // Counts the turn itself, so that a repeat with an empty body also reaches the
                    // limit.
                    CountLine(line);
                    inner[counter] = std::to_string(number);
                    Run(lines.subspan(i + 1, end - i - 1), inner);
                }
                i = end;
            }
            else if (const auto block = m_blocks.find(line.words[0]); block != m_blocks.end())
                RunBlock(line, block->second, names);
            else
            {
                // Words that mean nothing to the steps above end up here and are passed on
                // unchecked. The portrait has to be found before the line is moved into the
                // result, as `words` reads from that line.
                if (words.Take("drawn"))
                    At(line.place, [&] { line.portrait = FindPortrait(words); });
                result.push_back(std::move(line));
            }
        }
    }

    std::size_t CountRows(const std::string& table) const
    {
        const std::string file = "Tables/" + table + ".tsv";
        return At(file, [&] {
            const std::string source = m_read(file);
            return ReadTableText(source, "...").rows.size();
        });
    }

    // Each name is loaded once and then shared by the lines that draw it. `portrait` refers to the
    // entry in the map, so filling it also fills the store.
    std::shared_ptr<const Portrait> FindPortrait(SpriteWords& words)
    {
        const std::string& name = words.Word("a name");
        std::shared_ptr<const Portrait>& portrait = m_portraits[name];
        if (!portrait)
            portrait = std::make_shared<const Portrait>(m_read, name);
        return portrait;
    }

    // Counts over all files, turns and blocks together, not per file.
    void CountLine(const SpriteLine& line)
    {
        if (++m_lineCount > kMostLines)
            line.Fail("this makes more than " + std::to_string(kMostLines) + " lines");
    }

    // $1, $2 and so on are the words behind the block's name.
    void RunBlock(const SpriteLine& line, const std::vector<SpriteLine>& block, const Names& names)
    {
        // m_depth counts blocks running inside one another, so fifty may be open and the next one
        // fails.
        if (m_depth == 50)
            line.Fail("the block uses itself");
        // The block sees the names of its caller but cannot change them. A $2 of an outer block
        // stays visible if this line has fewer words.
        Names inner = names;
        for (std::size_t i = 1; i < line.words.size(); ++i)
            inner[std::to_string(i)] = line.words[i];
        ++m_depth;
        Run(block, inner);
        --m_depth;
    }

    const SpriteReader& m_read;
    const std::string& m_folder;
    std::vector<std::string> m_open; // files, each included by the one before it
    Names m_globals;
    std::map<std::string, std::vector<SpriteLine>> m_blocks;
    std::map<std::string, std::shared_ptr<const Portrait>> m_portraits;
    int m_depth = 0;
    int m_lineCount = 0;
};

} // namespace

bool SpriteWords::IsNumberNext() const
{
    double value = 0;
    return ParseNumber(Peek(), value);
}

// The reference points into the line and is good only as long as the line is. `what` names the
// missing thing in the message.
const std::string& SpriteWords::Word(const char* what)
{
    if (IsAtEnd())
        Fail(std::string(what) + " is missing");
    return m_line.words[m_next++];
}

float SpriteWords::Number(const char* what)
{
    double value = 0;
    const std::string& word = Word(what);
    if (!ParseNumber(word, value))
        Fail(std::string(what) + " should be a number, not \"" + word + "\"");
    if (std::abs(value) > INT_MAX)
        Fail(std::string(what) + " is too large");
    return static_cast<float>(value);
}

// Rounds to the nearest whole number, halves away from zero: 2.5 gives 3 and -2.5 gives -3.
int SpriteWords::Integer(const char* what)
{
    return static_cast<int>(std::lround(Number(what)));
}

bool SpriteWords::Take(std::string_view word)
{
    // Peek gives an empty text at the end, so without the second check an empty `word` would match
    // there and m_next would pass the end.
    if (Peek() != word || IsAtEnd())
        return false;
    ++m_next;
    return true;
}

void SpriteWords::End()
{
    if (!IsAtEnd())
        Fail("\"" + std::string(Peek()) + "\" has no meaning here");
}

// `folder` is not put before `name` itself, only before included files. std::move is needed
// because a member of a local object would otherwise be copied on return.
std::vector<SpriteLine> ReadSpriteText(const SpriteReader& read, const std::string& name, const std::string& folder)
{
    Expander expander(read, folder);
    expander.Include(name);
    return std::move(expander.result);
}

} // namespace sampledata
