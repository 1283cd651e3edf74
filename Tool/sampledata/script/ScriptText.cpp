/*
 * Reads the text of a script in two stages. ReadScriptLines cuts it into lines, decides for each
 * whether it is told to the player or is code, and nests them by indentation. ScriptReader then
 * takes expressions from a text by recursive descent: Peek finds the next token without storing
 * it, Take steps over it, and the other methods are built on these two. Much of the rest serves
 * the messages, since full-width characters that an input method left in code should be named as
 * such and not end in a vague complaint.
 */
#include "sampledata/script/ScriptText.h"

#include "sampledata/Text.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <utility>

namespace sampledata
{
namespace
{

// Operators by how strongly they bind, the weakest first.
const std::vector<std::vector<std::string_view>> kOperators = {
    {"or"}, {"and"}, {"==", "!=", "<=", ">=", "<", ">"}, {"|"}, {"^"}, {"&"}, {"<<", ">>"}, {"+", "-"}, {"*", "/", "%"},
};

// Signs of more than one character; every other sign stands alone.
constexpr std::string_view kLongSigns[] = {
    "<<=", ">>=", "==", "!=", "<=", ">=", "<<", ">>", "+=", "-=", "*=", "/=", "%=", "|=", "&=", "^=", "++", "--"};

// Digits count too, so that 12 or 1F is one token. The cast is needed because isalnum is undefined
// for negative values, which the bytes of UTF-8 can be as plain char.
bool IsNameChar(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

constexpr const char* kForPlayer = "; a line for the player begins with a full-width character";

// One byte is enough to tell: in UTF-8 every byte of a character beyond ASCII is 0x80 or more.
bool IsAscii(char c)
{
    return static_cast<unsigned char>(c) < 0x80;
}

// ー − ‐ — ― ─, which an input method makes of the key of -
constexpr char32_t kDashes[] = {0x30FC, 0x2212, 0x2010, 0x2014, 0x2015, 0x2500};

// Where a line of code begins with one of these, it may be only the space behind it that is missing.
constexpr std::string_view kStatements[] = {"alias", "break",  "choose",   "const",  "continue", "else",
                                            "end",   "for",    "function", "global", "goto",     "if",
                                            "label", "marker", "return",   "var",    "while"};

// The sign that was meant where an input method has left this one in a line of code; 0 for all others.
char GetPlainForm(char32_t character)
{
    constexpr char32_t kWideSpace = 0x3000;
    constexpr char32_t kFirstWide = 0xFF01; // for the plain ! and so on
    constexpr char32_t kLastWide = 0xFF5E;
    if (character == kWideSpace)
        return ' ';
    if (std::ranges::count(kDashes, character) > 0)
        return '-';
    // The full-width forms stand in the same order as ASCII from ! to ~. U+FF1D lies 0x1C behind
    // U+FF01, and ! plus 0x1C is =.
    return character >= kFirstWide && character <= kLastWide ? static_cast<char>(character - kFirstWide + '!') : '\0';
}

// Gives what is left behind the leading name, or the whole text where it does not begin with one.
std::string_view SkipName(std::string_view text)
{
    return {std::ranges::find_if_not(text, IsNameChar), text.end()};
}

// Skips only the look-alikes. GetPlainForm gives 0 for the plain - itself, so that one stops the
// loop.
std::string_view SkipDashes(std::string_view text)
{
    while (GetPlainForm(Utf8Character(text).code) == '-')
        text.remove_prefix(Utf8Character(text).bytes.size());
    return text;
}

// `days――` and `3―4日`, but not `days―＝2`.
bool HasDashBehindName(std::string_view text)
{
    const std::string_view dashes = SkipName(text);
    const std::string_view rest = SkipDashes(dashes);
    const char32_t next = Utf8Character(rest).code;
    // A dash followed by an equals sign of either width is a -= typed in the wrong width, and
    // therefore code.
    return rest.size() < dashes.size() && next != '=' && GetPlainForm(next) != '=';
}

// Whether there is something that no line of code holds in any width, outside of its quotes and its comment.
bool HasWords(std::string_view text)
{
    using namespace std::string_view_literals;
    // The leading zero is what GetPlainForm returns for a character without a plain form, such as
    // a kana, and so makes it count as words. It takes the sv suffix to keep it: as a C string
    // this would end at once.
    constexpr std::string_view kOnlyInStory = "\0@{?"sv;
    bool isQuoted = false;
    char last = '\0';
    while (!text.empty())
    {
        const Utf8Character next(text);
        // Judged by its plain form, so that full-width quotes and slashes work like plain ones
        // here.
        const char plain = next.code < 0x80 ? text.front() : GetPlainForm(next.code);
        if (plain == '"')
            isQuoted = !isQuoted;
        else if (!isQuoted && plain == '/' && last == '/')
            return false;
        else if (!isQuoted && (kOnlyInStory.find(plain) != kOnlyInStory.npos || (last == '!' && plain != '=')))
            return true;
        last = plain;
        text.remove_prefix(next.bytes.size());
    }
    // In code a ! is only the start of !=, so one at the very end belongs to a sentence.
    return last == '!';
}

// Everything that is not ASCII is told to the player, and so is text that begins with markup or a value. The first word
// may be ASCII, too, where no line of code goes on like that: `SLが来た。`, `OK！`, `3―4日`.
bool IsStory(std::string_view text)
{
    constexpr std::string_view kOnlyInSentences = "!?~";
    // Looks at the first character unasked, so the text must not be empty.
    if (!IsAscii(text.front()) || text.front() == '@' || text.front() == '{')
        return true;
    const std::string_view rest = SkipName(text);
    // A line that begins with a statement stays code even with `if` and a full-width space behind
    // it. CheckWidth can then name the wrong space, where the line would otherwise be shown to the
    // player.
    if (std::ranges::count(kStatements, text.substr(0, text.size() - rest.size())) > 0)
        return false;
    const char32_t next = Utf8Character(SkipDashes(rest)).code;
    const char plain = GetPlainForm(next);
    // `x＝1` stays code here, since its sign has a plain form that code uses, while ！, ？ and ～ are
    // taken for the end of a word in a sentence.
    if (next >= 0x80 && (plain == '\0' || kOnlyInSentences.find(plain) != std::string_view::npos))
        return true;
    return HasDashBehindName(text) && HasWords(text); // which tell it from `days――`
}

// Cuts a comment off a line of code.
std::string_view RemoveComment(std::string_view text)
{
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        // Steps over the escaped character, so that \" does not end the quotes and a // behind it
        // is still part of the text.
        if (text[i] == '\\' && quoted)
            ++i;
        else if (text[i] == '"')
            quoted = !quoted;
        else if (!quoted && text.substr(i, 2) == "//")
            return text.substr(0, i);
    }
    return text;
}

// Takes the \r as well, so that files with Windows line ends read the same. Tabs stay.
std::string_view TrimEnd(std::string_view text)
{
    const std::size_t last = text.find_last_not_of(" \r");
    return text.substr(0, last == std::string_view::npos ? 0 : last + 1);
}

// The game's files hold CP932, which has no emoji and lacks many other signs.
void CheckCharacters(const ScriptLine& line)
try
{
    // Only the exception matters; the converted text is dropped.
    ToSjis(line.text);
}
catch (const std::runtime_error& error)
{
    line.Fail(error.what());
}

} // namespace

// Never returns. CheckWidth, FailMissing and TakeQuoted count on that and go on behind it as if
// the fault were ruled out.
void ScriptLine::Fail(const std::string& reason) const
{
    throw ScriptError(GetPlace() + ": " + reason);
}

// Keeps a stack of the open indentation levels, each with the list that its lines go into. Indents
// of 0, 4, 4, 0 give two lines at the top, the first with a block of two. Indents of 0, 4, 2 are
// refused, since 2 matches no open level.
std::vector<ScriptLine> ReadScriptLines(const std::string& file, std::string_view text)
{
    struct Level
    {
        std::size_t indent;
        // Points to the block of the last line one level down. That list grows, and may move its
        // lines, only after the levels above it have been popped, so no pointer in the stack is
        // left dangling.
        std::vector<ScriptLine>* lines;
    };
    std::vector<ScriptLine> result;
    std::vector<Level> levels = {{0, &result}};
    // Set for the first line and behind a gap; the next line with content uses it up.
    bool startsNew = true;

    for (int number = 1; !text.empty(); ++number)
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view raw = text.substr(0, end);
        // The last line may have no line break, and then there is nothing to skip behind it.
        text.remove_prefix(std::min(end + 1, text.size()));

        const std::size_t indent = std::min(raw.find_first_not_of(' '), raw.size());
        std::string_view content = TrimEnd(raw.substr(indent));
        ScriptLine line{.file = file, .number = number};
        if (content.starts_with('\t'))
            line.Fail("indent with spaces, not with tabs");
        // Has to come before IsStory, which would take the line for one to the player because of
        // this character.
        if (content.starts_with(reinterpret_cast<const char*>(u8"\u3000")))
            line.Fail("indent with plain spaces, not with full-width ones");
        line.isStory = !content.empty() && IsStory(content);
        // Only code loses its comment here; in a line for the player // is kept.
        if (!line.isStory)
            content = TrimEnd(RemoveComment(content));
        // A line that held nothing but a comment ends up here too, and so counts as a gap like an
        // empty one.
        if (content.empty())
        {
            startsNew = true;
            continue;
        }
        line.text = content;
        // Runs after the comment is gone, so comments may hold characters that CP932 lacks.
        CheckCharacters(line);
        line.startsNew = std::exchange(startsNew, false);

        if (indent > levels.back().indent)
        {
            // Only the outermost list can be empty, as a deeper one gets its first line as soon as
            // it is opened.
            if (levels.back().lines->empty())
                line.Fail("the first line cannot be indented");
            levels.push_back({indent, &levels.back().lines->back().block});
        }
        while (indent < levels.back().indent)
            levels.pop_back();
        if (indent != levels.back().indent)
            line.Fail("this line stands between two levels of indentation");
        levels.back().lines->push_back(std::move(line));
    }
    return result;
}

bool Expression::HasCall() const
{
    const auto hasCall = [](const Expression& operand) { return operand.HasCall(); };
    return kind == Call || std::any_of(operands.begin(), operands.end(), hasCall);
}

// Moves m_position over the spaces, also when the token is not taken afterwards. Take, TakeNumber
// and the messages rely on it standing at the token's first character. Returns an empty view at
// the end.
std::string_view ScriptReader::Peek()
{
    while (m_position < m_text.size() && m_text[m_position] == ' ')
        ++m_position;
    const std::string_view rest = m_text.substr(m_position);
    if (rest.empty())
        return rest;
    // Taken whole, so that a name like `order` is never mistaken for the operator `or`.
    if (IsNameChar(rest.front()))
        return rest.substr(0, std::find_if_not(rest.begin(), rest.end(), IsNameChar) - rest.begin());
    // The first match wins, so longer signs have to stand before their own beginnings: <<= before
    // <<.
    for (const std::string_view sign : kLongSigns)
    {
        if (rest.starts_with(sign))
            return rest.substr(0, sign.size());
    }
    return rest.substr(0, 1);
}

bool ScriptReader::IsAtEnd()
{
    return Peek().empty();
}

// What is for the game is ASCII. An input method easily leaves something there that looks nearly the same.
void ScriptReader::CheckWidth()
{
    // Called only to step over the spaces.
    Peek();
    const Utf8Character next(m_text.substr(m_position));
    if (next.code < 0x80)
        return;
    const std::string character(next.bytes);
    const char plain = GetPlainForm(next.code);
    // The line was read as code, but it may be a sentence that begins with ASCII; then the message
    // also tells how to mark it as one.
    const bool mayBeStory = !m_line.isStory && (HasWords(m_line.text) || HasDashBehindName(m_line.text));
    const std::string orForPlayer = mayBeStory ? kForPlayer : "";
    // Has a message of its own because the character would be invisible in the general one.
    if (plain == ' ')
        m_line.Fail("a full-width space stands here; write a plain one" + orForPlayer);
    if (plain != '\0')
        m_line.Fail(character + " is a full-width character; write " + plain + orForPlayer);
    m_line.Fail(character + " cannot stand here; what is not ASCII stands in \"quotes\"" + kForPlayer);
}

void ScriptReader::ExpectEnd()
{
    if (IsAtEnd())
        return;
    CheckWidth();
    m_line.Fail("does not belong here: " + std::string(m_text.substr(m_position)));
}

// Compares whole tokens: Take("-") leaves `-=` and `--` alone.
bool ScriptReader::Take(std::string_view token)
{
    if (Peek() != token)
        return false;
    m_position += token.size();
    return true;
}

void ScriptReader::FailMissing(const std::string& what)
{
    CheckWidth();
    const std::string rest(IsAtEnd() ? "" : m_text.substr(m_position));
    // Nothing has been taken yet and the text is not all ASCII, so it was perhaps meant for the
    // player.
    const bool isWholeLine = m_position == 0 && !std::ranges::all_of(rest, IsAscii);
    m_line.Fail(what + " is missing" + (rest.empty() ? "" : " before ") + rest + (isWholeLine ? kForPlayer : ""));
}

void ScriptReader::Expect(std::string_view token)
{
    if (!Take(token))
        FailMissing("'" + std::string(token) + "'");
}

std::string ScriptReader::TakeName()
{
    const std::string name(Peek());
    if (name.empty() || !IsNameChar(name.front()) || std::isdigit(static_cast<unsigned char>(name.front())))
        FailMissing("a name");
    m_position += name.size();
    return name;
}

// Reads everything that binds at least as strongly as this level of kOperators. Both sides come
// from the next level, so `1 + 2 * 3` keeps 2 * 3 together, and the loop groups from the left: `10
// - 3 - 2` is 5. Unlike in C++, & binds more strongly than ==, so `a & 1 == 0` compares the result
// of the &.
Expression ScriptReader::TakeBinary(int level)
{
    if (level == std::ssize(kOperators))
        return TakeUnary();
    Expression left = TakeBinary(level + 1);
    while (true)
    {
        const std::string sign(Peek());
        const auto& signs = kOperators[level];
        // Also ends at signs that are no operators, such as ) or +=, and leaves them to the
        // caller.
        if (std::find(signs.begin(), signs.end(), sign) == signs.end())
            return left;
        Take(sign);
        Expression right = TakeBinary(level + 1);
        left = {.kind = Expression::Binary, .text = sign, .operands = {std::move(left), std::move(right)}};
    }
}

// Binds more strongly than all binary operators, `not` included: `not a == b` compares `not a`
// with b. A negative number is a Unary around a positive one.
Expression ScriptReader::TakeUnary()
{
    for (const std::string_view sign : {"-", "~", "not"})
    {
        if (Take(sign))
            return {.kind = Expression::Unary, .text = std::string(sign), .operands = {TakeUnary()}};
    }
    return TakeValue();
}

Expression ScriptReader::TakeValue()
{
    if (Take("("))
    {
        // Parentheses leave no node of their own; the shape of the tree holds the grouping.
        Expression inner = TakeExpression();
        Expect(")");
        return inner;
    }
    const std::string_view next = Peek();
    if (next == "\"")
        return TakeQuoted();
    // Has to come before TakeName, which refuses a leading digit.
    if (!next.empty() && std::isdigit(static_cast<unsigned char>(next.front())))
        return TakeNumber();

    Expression value{.kind = Expression::Name, .text = TakeName()};
    if (Take(".")) // a marker of another script
        value.text += "." + TakeName();
    if (Take("("))
        TakeArguments(value);
    return value;
}

// Fills operands and names in step, with an empty name for an argument without one: `f(1, time:
// 2)` gives 1 and 2 with \"\" and `time`. A missing ) cannot loop forever, since Expect or
// TakeExpression fails at the end of the text.
void ScriptReader::TakeArguments(Expression& call)
{
    call.kind = Expression::Call;
    while (!Take(")"))
    {
        if (!call.operands.empty())
            Expect(",");
        Expression argument = TakeExpression();
        std::string name;
        // Only the colon shows that the name just read was a label, so the value is read anew
        // behind it.
        if (argument.kind == Expression::Name && Take(":"))
        {
            name = argument.text;
            argument = TakeExpression();
        }
        call.operands.push_back(std::move(argument));
        call.names.push_back(std::move(name));
    }
}

// 12, 0x1F, or seconds: 1.5s are 150 hundredths.
Expression ScriptReader::TakeNumber()
{
    const std::size_t start = m_position;
    m_position += Peek().size();
    // Peek stops at the dot, so a second reader measures what follows: 1, the dot and `5s` make
    // `1.5s`.
    if (m_text.substr(m_position).starts_with('.'))
        m_position += 1 + ScriptReader(m_line, m_text.substr(m_position + 1)).Peek().size();
    const std::string_view text = m_text.substr(start, m_position - start);
    const char* end = text.data() + text.size();

    Expression value;
    std::from_chars_result result{};
    if (text.ends_with('s'))
    {
        double seconds = 0;
        result = std::from_chars(text.data(), --end, seconds);
        // The half rounds to the nearest hundredth. 0.29 * 100 comes out just below 29 and would
        // be cut to 28 without it.
        value.number = static_cast<int>(seconds * 100 + 0.5);
    }
    else
    {
        const bool isHex = text.starts_with("0x");
        unsigned number = 0;
        // from_chars does not know the 0x, so it is skipped. Being unsigned, 0xFFFFFFFF still fits
        // and becomes -1 as an int.
        result = std::from_chars(text.data() + (isHex ? 2 : 0), end, number, isHex ? 16 : 10);
        value.number = static_cast<int>(number);
    }
    // Everything up to the end has to be used, which refuses `12abc` and also `1.5` without its s.
    if (result.ec != std::errc() || result.ptr != end)
        m_line.Fail("no number: " + std::string(text));
    return value;
}

Expression ScriptReader::TakeQuoted()
{
    const std::size_t start = ++m_position;
    bool inExpression = false; // which may hold texts of its own
    while (m_position < m_text.size() && (inExpression || m_text[m_position] != '"'))
    {
        if (m_text[m_position] == '{' || m_text[m_position] == '}')
            inExpression = m_text[m_position] == '{';
        // Steps over an escaped character, so neither \" nor \{ counts. This can pass the end,
        // hence the >= below.
        m_position += m_text[m_position] == '\\' ? 2 : 1;
    }
    if (m_position >= m_text.size())
        m_line.Fail("the text has no closing \"");
    return ParseText(m_line, m_text.substr(start, m_position++ - start));
}

// Turns \"{days} left\" into a chain of +: an empty text, then days, then ` left`. Texts and
// expressions alternate in pieces, beginning and ending with a text, so that plain characters can
// go to the last piece at any time.
Expression ScriptReader::ParseText(const ScriptLine& line, std::string_view text)
{
    std::vector<Expression> pieces = {{.kind = Expression::Text}};
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] == '{')
        {
            // The first } ends the expression; braces do not nest.
            const std::size_t end = text.find('}', i);
            if (end == std::string_view::npos)
                line.Fail("the { has no }");
            ScriptReader reader(line, text.substr(i + 1, end - i - 1));
            pieces.push_back(reader.TakeExpression());
            // Between the braces stands exactly one expression, with nothing behind it.
            reader.ExpectEnd();
            pieces.push_back({.kind = Expression::Text});
            i = end;
        }
        else if (text[i] == '\\' && i + 1 < text.size())
        {
            ++i;
            pieces.back().text += text[i] == 'n' ? '\n' : text[i];
        }
        else
        {
            pieces.back().text += text[i];
        }
    }

    // The first text stays even when empty. In \"{a}{b}\" it makes a and b join a text one after
    // the other, where they would otherwise be the two sides of one +.
    Expression joined = std::move(pieces.front());
    for (auto piece = pieces.begin() + 1; piece != pieces.end(); ++piece)
    {
        if (piece->kind != Expression::Text || !piece->text.empty())
            joined = {.kind = Expression::Binary, .text = "+", .operands = {std::move(joined), std::move(*piece)}};
    }
    return joined;
}

} // namespace sampledata
