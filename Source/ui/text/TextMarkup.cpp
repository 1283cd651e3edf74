// What the codes in a text do. docs/texts.md lists them for writers.

#include "ui/text/TextLayout.h"

#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/text/Glyph.h"
#include "ui/text/TextCode.h"

#include <algorithm>
#include <iterator>

// Ties the letters behind an "@" to handlers and carries them out. FindCode picks the row of a
// letter, ReadArgument moves the position past what follows it, and the row's member function
// changes the layout's state for what is laid out next. Codes that end a pass leave a word in
// g_nWaitWord and set m_isStopped. Voices and faces go through g_textEvents, which starts out as a
// plain TextEvents, so the handlers call it without a null check.
std::unique_ptr<TextEvents> g_textEvents = std::make_unique<TextEvents>();

namespace
{

constexpr std::uint32_t kAll = ~0u;
constexpr std::uint32_t kMessage = TextKind::Message;
constexpr std::uint32_t kSpoken = TextKind::Message | TextKind::Complete;

constexpr bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

} // namespace

// FindCode takes the first row with a letter, so a letter may stand here only once; "v" and "V"
// are two codes. Rows that leave out the last values get option 0 and do not end the line. For the
// form Text the position stays right behind the letter.
const TextLayout::Code TextLayout::kCodes[] = {
    // Lines and characters.
    {'n', kAll, Code::Alone, &TextLayout::BreakLine, 0, true},
    {'c', kAll, Code::Alone, &TextLayout::Center},
    {'+', kAll, Code::Alone, &TextLayout::HangBrackets, true},
    {'-', kAll, Code::Alone, &TextLayout::HangBrackets, false},
    {'s', TextKind::Typeset | TextKind::Sample, Code::Digits4, &TextLayout::SetSize},
    {'i', kAll, Code::Digits2, &TextLayout::SetColor},
    {'r', kAll, Code::Text, &TextLayout::LayoutRuby},
    {'g', kAll, Code::Text, &TextLayout::LayoutExternal},
    {'@', kAll, Code::Text, &TextLayout::LayoutAt},

    // Time.
    {'m', kMessage, Code::Digits2, &TextLayout::SetSpeed},
    {'f', kMessage, Code::Digits2, &TextLayout::SetFade},
    {'w', kMessage, Code::Digits4, &TextLayout::Pause},
    {'k', kMessage, Code::Alone, &TextLayout::SetWait, WaitWord::Run},
    {'a', kMessage, Code::Alone, &TextLayout::SetWait, WaitWord::MessageAuto},
    {'e', kMessage, Code::Alone, &TextLayout::SetWait, WaitWord::MessageVoice},
    {'p', kMessage, Code::Alone, &TextLayout::StopPage, 0, true},
    {'t', kMessage, Code::Digits4, &TextLayout::WaitForVoice, 0, true},

    // The speaker's voice and looks.
    {'v', kAll, Code::Name, &TextLayout::Speak, false},
    {'V', kAll, Code::Name, &TextLayout::Speak, true},
    {'l', kAll, Code::Alone, &TextLayout::SpeakForNobody},
    {'o', kAll, Code::Digits3, &TextLayout::SetVolume},
    {'q', kAll, Code::Number, &TextLayout::SetPan},
    {'h', kMessage, Code::Name, &TextLayout::SetExpression, true},
    {'H', kMessage, Code::Name, &TextLayout::SetExpression, false},
    {'j', kMessage, Code::LetterNumber, &TextLayout::SetStand},

    // The whole message.
    {'d', kSpoken, Code::Alone, &TextLayout::Hide},
    {'b', kAll, Code::Alone, &TextLayout::Ignore}, // keeps it out of the backlog
};

// Null when the "@" at that position is only a character.
const TextLayout::Code* TextLayout::FindCode(std::size_t position) const
{
    if (position + 1 >= m_text.size() || m_text[position] != '@')
        return nullptr;
    const auto code = std::ranges::find(kCodes, m_text[position + 1], &Code::letter);
    return code == std::end(kCodes) ? nullptr : code;
}

// A text that ends too early gives what is there.
TextLayout::Argument TextLayout::ReadArgument(const Code& code, std::size_t& position) const
{
    const auto hasMore = [&] { return position < m_text.size(); };
    Argument argument{.option = code.option};
    switch (code.form)
    {
    case Code::Alone:
    case Code::Text:
        break;
    case Code::Digits2:
    case Code::Digits3:
    case Code::Digits4:
        // The count rests on the order of the enum: Digits2 gives 2, Digits4 gives 4. What is no
        // digit is passed over too and counts as 0, so "1x" gives 10, while a text that ends
        // behind the "1" gives 1.
        for (int i = code.form - Code::Digits2 + 2; i > 0 && hasMore(); --i, ++position)
            argument.number = argument.number * 10 + (IsDigit(m_text[position]) ? m_text[position] - '0' : 0);
        break;
    case Code::LetterNumber:
        if (hasMore())
            argument.letter = m_text[position++];
        [[fallthrough]];
    case Code::Number:
    {
        const bool isNegative = hasMore() && m_text[position] == '-';
        if (hasMore() && (isNegative || m_text[position] == '+'))
            ++position;
        // The limit keeps the number at 999999 or less, yet all its digits are passed over:
        // 1234567 gives 99999 * 10 + 7 = 999997.
        for (; hasMore() && IsDigit(m_text[position]); ++position)
            argument.number = std::min(argument.number, 99999) * 10 + (m_text[position] - '0');
        if (isNegative)
            argument.number = -argument.number;
        break;
    }
    case Code::Name:
        argument.name = ReadTextName(m_text, position);
        position += argument.name.size();
        break;
    }
    return argument;
}

// After a character that was the last of its line, the new line is there already.
void TextLayout::BreakLine(const Argument&)
{
    if (!m_hasWrapped)
        StartLine();
}

void TextLayout::Center(const Argument&)
{
    m_isCentered = true;
}

void TextLayout::HangBrackets(const Argument& isOn)
{
    m_hangsBrackets = isOn.option;
}

// Width and height; a width of 0 takes a size of the game's definition instead, spacing included.
void TextLayout::ChangeSize(SystemData::FontSize& size, int digits)
{
    // 2840 sets width 28 and height 40 and leaves the other fields alone; 3 copies entry 3 of
    // fontSizes, and a number past that table changes nothing. The digits must not be negative,
    // which Digits4 ensures.
    const int number = digits % 100;
    if (digits >= 100)
    {
        size.width = digits / 100;
        size.height = number;
    }
    else if (number < static_cast<int>(std::size(g_systemData.fontSizes)))
    {
        size = g_systemData.fontSizes[number];
    }
}

// Characters of different sizes share the bottom of their line.
void TextLayout::SetSize(const Argument& digits)
{
    const int oldHeight = m_size.height;
    ChangeSize(m_size, digits.number);
    // From height 24 to 32 the top goes up by 8, so the bottom stays. A line without characters
    // has nothing to match, and its top stays.
    if (!IsAtLineStart())
        m_lineY += oldHeight - m_size.height;
}

void TextLayout::SetColor(const Argument& character)
{
    const std::uint32_t color = GetCharTextColorNo(character.number);
    if (m_kind & TextKind::Story || !IsInk(color)) // the backlog repeats balloons on a dark ground
        m_color = color;
}

void TextLayout::LayoutExternal(const Argument&)
{
    LayoutChar(true);
}

void TextLayout::LayoutAt(const Argument&)
{
    // The position is behind both "@" by now; one step back makes the second one the character to
    // lay out.
    m_position -= 1;
    LayoutChar(false);
}

void TextLayout::SetSpeed(const Argument& speed)
{
    if (!m_isInstant)
        m_speed = std::min(speed.number, 32);
}

void TextLayout::SetFade(const Argument& hundredths)
{
    // At 60 frames a second, 50 hundredths are 30 frames. 0 and 1 would give no frame at all and
    // are raised to 1.
    if (!m_isInstant)
        m_fadeFrames = std::max(1, hundredths.number * 3 / 5);
}

void TextLayout::Pause(const Argument& hundredths)
{
    // Counted in eighths of a frame: 100 hundredths add 480, which is 60 frames.
    if (!m_isInstant)
        m_delay += hundredths.number * 24 / 5;
}

void TextLayout::SetWait(const Argument& word)
{
    // The pass goes on. A later StopPage replaces this word, while WaitForVoice saves it as the
    // one to return to.
    g_nWaitWord = word.option;
}

void TextLayout::StopPage(const Argument&)
{
    g_nWaitWord = WaitWord::MessagePage;
    m_isStopped = true;
}

// Without a voice the player turns the page, unless his click was used up in this frame.
void TextLayout::WaitForVoice(const Argument& hundredths)
{
    const bool isSpoken = g_textEvents->IsVoicePlaying();
    // Has to happen before g_nWaitWord is overwritten below, or the word of an earlier code would
    // be lost.
    g_wait.returnWord = g_nWaitWord;
    g_wait.voicePosition = isSpoken ? hundredths.number * 10 : 0;
    g_nWaitWord = isSpoken || g_inputState.swallowed ? WaitWord::VoicePosition : WaitWord::MessagePage;
    m_isStopped = true;
}

void TextLayout::Speak(const Argument& name)
{
    // Noted in texts of other kinds too, so that GetVoice() has the name where nothing is played.
    // StartVoice gets m_voice as it stands, so codes for volume, pan and nobody must come earlier
    // to count for it.
    m_voice.name = name.name;
    m_voice.isKept = name.option;
    if (!(m_kind & kSpoken) || !g_textEvents->StartVoice(m_voice))
        return;
    m_hasStartedVoice = true;
    m_voiceTempo = g_settings.voiceSpeed;
}

void TextLayout::SpeakForNobody(const Argument&)
{
    m_voice.isNobodys = true;
}

void TextLayout::SetVolume(const Argument& percent)
{
    m_voice.volume = percent.number;
}

void TextLayout::SetPan(const Argument& pan)
{
    m_voice.pan = std::clamp(pan.number, -100, 100);
    if (m_kind & kSpoken)
        g_textEvents->SetVoicePan(m_voice.pan);
}

void TextLayout::SetExpression(const Argument& name)
{
    g_textEvents->ChangeExpression(name.name, name.option);
}

void TextLayout::SetStand(const Argument& number)
{
    // Other letters do nothing, though their number has been passed over.
    if (number.letter == 'e')
        g_textEvents->SetBlink(number.number);
    else if (number.letter == 'm')
        g_textEvents->SetLipsync(number.number);
}

void TextLayout::Hide(const Argument&)
{
    m_isHidden = true;
}
