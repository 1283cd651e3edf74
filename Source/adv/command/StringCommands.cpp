#include "adv/command/UtilityCommands.h"

#include "base/Sjis.h"
#include "engine/script/CommandTable.h"

#include <string_view>

namespace
{

constexpr std::size_t kMaxTextSize = 65'536; // as for texts that a script joins itself

// A first byte without its second one ends a text; it would swallow whatever is put behind it.
std::string_view WholeChars(std::string_view text)
{
    for (std::size_t at = 0; at < text.size(); at += sjis::CharLength(text, at))
        if (at + 1 == text.size() && sjis::IsLead(text[at]))
            return text.substr(0, at);
    return text;
}

// Bytes of the first so many characters, or of all that there are.
std::size_t CharsToBytes(std::string_view text, int count)
{
    std::size_t at = 0;
    for (; count > 0 && at < text.size(); --count)
        at += sjis::CharLength(text, at);
    return at;
}

struct Pieces
{
    std::string_view before;
    std::string_view middle;
    std::string_view after;
};

Pieces Split(std::string_view text, int start, int count)
{
    text = WholeChars(text);
    const std::size_t begin = CharsToBytes(text, start);
    const std::size_t length = CharsToBytes(text.substr(begin), count);
    return {text.substr(0, begin), text.substr(begin, length), text.substr(begin + length)};
}

std::string StrInsert(std::string text, int position, std::string insertion)
{
    if (text.size() + insertion.size() > kMaxTextSize)
        return text;
    const Pieces pieces = Split(text, position, 0);
    return std::string(pieces.before).append(WholeChars(insertion)).append(pieces.after);
}

std::string StrDelete(std::string text, int start, int count)
{
    const Pieces pieces = Split(text, start, count);
    return std::string(pieces.before).append(pieces.after);
}

std::string StrMid(std::string text, int start, int count)
{
    return std::string(Split(text, start, count).middle);
}

// -1 when it is not there.
int StrFind(std::string text, std::string pattern)
{
    const std::string_view wanted = WholeChars(pattern);
    std::string_view rest = text;
    for (int position = 0; rest.size() >= wanted.size(); ++position)
    {
        if (rest.starts_with(wanted))
            return position;
        rest.remove_prefix(sjis::CharLength(rest, 0));
    }
    return -1;
}

int StrLen(std::string text)
{
    return static_cast<int>(sjis::CountChars(WholeChars(text)));
}

// A byte, and its position counts bytes.
int GetChar(std::string text, int position)
{
    return ScriptValueHook(position >= 0 && position < std::ssize(text) ? static_cast<unsigned char>(text[position])
                                                                        : 0);
}

// Its text would reach nobody, so none is made.
void Format(std::string, std::array<int, 8>) {}

} // namespace

void AddStringCommands()
{
    AddCommands({
        {10, Format},
        {51, GetChar},
        {438, StrInsert, StrInsert},
        {439, StrDelete, StrDelete},
        {440, StrMid, StrMid},
        {441, StrFind, StrFind},
        {442, StrLen, StrLen},
    });
}
