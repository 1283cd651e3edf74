#include "sampledata/script/ScriptChecks.h"

#include "base/Sjis.h"
#include "sampledata/Text.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>

namespace sampledata
{
namespace
{

constexpr int kMessageSize = 3; // of the definition's sizes

// They take the name of a file that need not be there, or that lies outside the game.
constexpr std::string_view kAskingCommands[] = {"FileExists",         "FileSize",         "GetFileHash",
                                                "RegistryFileExists", "RegistryFileSize", "ShellExecute"};
constexpr std::string_view kFileParameters[] = {"file", "script", "font"};

constexpr std::string_view kOpeningBrackets[] = {"「", "『", "（"};
constexpr std::string_view kClosingBrackets[] = {"」", "』", "）"};

bool IsAmong(std::string_view name, const auto& names)
{
    return std::ranges::find(names, name) != std::end(names);
}

// Sets a message line by line, as the game's layout does where no rule of type moves a character.
class MessageReader
{
public:
    MessageReader(std::string_view text, const MessageRoom& room)
        : m_rest(text), m_room(room), m_size(room.definition.fontSizes[kMessageSize]), m_y(room.definition.rubyHeight)
    {
    }

    MessageSurvey Read()
    {
        while (!m_rest.empty())
        {
            const std::string_view character = TakeCharacter();
            if (character == "@" && !m_rest.empty())
                ReadCode(Take(1).front());
            else
            {
                Place(character.size());
                CountBrackets(character);
            }
        }
        return m_survey;
    }

private:
    std::string_view Take(std::size_t count)
    {
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(taken.size());
        return taken;
    }

    std::string_view TakeCharacter() { return Take(sjis::IsLead(m_rest.front()) ? 2 : 1); }

    std::string_view TakeWhile(bool (*belongs)(unsigned char))
    {
        return Take(std::ranges::find_if_not(m_rest, belongs) - m_rest.begin());
    }

    int TakeNumber(std::size_t digits)
    {
        const std::string_view text = Take(digits);
        int number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number);
        return number;
    }

    std::string_view TakeName()
    {
        return TakeWhile([](unsigned char c) { return c < 0x80 && (std::isalnum(c) || c == '_'); });
    }

    void ReadCode(char letter)
    {
        switch (letter)
        {
        case 'n':
            StartLine();
            break;
        case 's':
            ChangeSize();
            break;
        case 'r':
            ReadRuby();
            break;
        case 'g':
            if (!m_rest.empty())
                TakeCharacter();
            Place(2);
            break;
        case '@':
            Place(1);
            break;
        case 'v':
        case 'V':
            m_survey.voices.emplace_back(TakeName());
            break;
        case 'h':
        case 'H':
            TakeName();
            break;
        case 'j':
            Take(1);
            [[fallthrough]];
        case 'q':
            TakeWhile([](unsigned char c) { return c == '-' || std::isdigit(c); });
            break;
        case 'i':
        case 'm':
        case 'f':
            Take(2);
            break;
        case 'o':
            Take(3);
            break;
        case 'w':
        case 't':
            Take(4);
            break;
        }
    }

    void ChangeSize()
    {
        const int width = TakeNumber(2);
        const int height = TakeNumber(2);
        if (width > 0)
            m_size = {width, height, m_size.letterSpacing, m_size.lineSpacing};
        else if (height < std::ssize(m_room.definition.fontSizes))
            m_size = m_room.definition.fontSizes[height];
    }

    // The words count, their reading does not.
    void ReadRuby()
    {
        for (const bool isReading : {false, true})
        {
            while (!m_rest.empty())
            {
                const std::string_view character = TakeCharacter();
                if (character == "@")
                    break;
                if (!isReading)
                    Place(character.size());
            }
        }
    }

    void Place(std::size_t halves)
    {
        const int width = m_size.width * static_cast<int>(halves) / 2;
        if (m_x + width > m_room.width)
            StartLine();
        m_x += width + m_size.letterSpacing;
        m_lineHeight = std::max(m_lineHeight, m_size.height);
        m_survey.height = std::max(m_survey.height, m_y + m_lineHeight);
    }

    // Behind a quotation that has opened a line, the next lines begin one cell further in.
    void CountBrackets(std::string_view character)
    {
        const bool isFirst = m_x == m_size.width + m_size.letterSpacing;
        if (isFirst && m_room.definition.bracketIndent && IsAmong(character, kOpeningBrackets))
            ++m_openBrackets;
        else if (m_openBrackets > 0 && IsAmong(character, kClosingBrackets))
            --m_openBrackets;
    }

    void StartLine()
    {
        m_y += std::max(m_lineHeight, m_size.height) + m_size.lineSpacing;
        m_x = m_openBrackets > 0 ? m_size.width + m_size.letterSpacing : 0;
        m_lineHeight = 0;
    }

    std::string_view m_rest;
    const MessageRoom& m_room;
    SystemData::FontSize m_size;
    int m_x = 0;
    int m_y;
    int m_lineHeight = 0;
    int m_openBrackets = 0;
    MessageSurvey m_survey;
};

// The pieces of a text that stand in the source, joined.
std::string GetWrittenText(const Expression& text)
{
    if (text.kind == Expression::Binary && text.text == "+")
        return GetWrittenText(text.operands[0]) + GetWrittenText(text.operands[1]);
    return text.kind == Expression::Text ? text.text : "";
}

} // namespace

MessageRoom::MessageRoom(const SystemData& data)
    : definition(data), width(data.messageTextWidth),
      height(data.baseHeight - data.messageWindow.y - data.messageText.y)
{
}

MessageSurvey SurveyMessage(std::string_view text, const MessageRoom& room)
{
    return MessageReader(text, room).Read();
}

void CheckCommand(const ScriptCommandCall& call, const MessageRoom& room, Content& content)
{
    const std::string place = call.line.GetPlace();
    for (std::size_t i = 0; i < call.arguments.size(); ++i)
    {
        const std::string& parameter = call.parameters[i].name;
        const Expression& argument = call.arguments[i];
        const bool isWritten = argument.kind == Expression::Text && !argument.text.empty();
        if (isWritten && IsAmong(parameter, kFileParameters) && !IsAmong(call.command, kAskingCommands))
            content.Require(ToSjis(argument.text), place);
        if (call.command != "Message" || parameter != "text")
            continue;

        const MessageSurvey survey = SurveyMessage(ToSjis(GetWrittenText(argument)), room);
        if (survey.height > room.height)
            call.line.Fail("the message runs out of its window");
        for (const std::string& voice : survey.voices)
            if (!voice.empty())
                content.Require(voice, place);
    }
}

} // namespace sampledata
