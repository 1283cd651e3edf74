#pragma once

#include "state/SystemData.h"
#include "ui/text/Character.h"
#include "ui/text/TextEvents.h"
#include "ui/text/TextKind.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// How a text is set.
struct TextFormat
{
    int width = 0; // pixels that a line may take; below 1 lines end only where the text says so
    std::uint32_t color = 0xFFFFFF;
    bool isCentered = false; // in the width; without one around the text's position
    int character = -1;      // who speaks; -1 nobody
    Rect clip = {};          // part of the screen that it stays in; empty: all of it
};

// Turns a text with markup into placed characters.
//
// Lines are filled by the rules of Japanese type: closing brackets and points never begin one, opening brackets
// never end one, and what somebody says hangs under its opening bracket. docs/texts.md lists the markup.
//
// A pass goes up to the end of the text, or to a code that waits for the player or for a voice. The next pass
// goes on behind it.
class TextLayout
{
public:
    TextLayout(std::uint32_t kind, std::string text, const TextFormat& format);

    void Append(std::string_view text) { m_text += text; }
    // What is laid out from now on is typed as that kind is, and its codes do what they do there.
    void SetKind(std::uint32_t kind);
    void Run();
    bool IsFinished() const { return m_position >= m_text.size(); }

    // Until the next line begins, it ends with whatever character fits: what stands there already is not moved.
    void KeepLine() { m_looksAhead = false; }

    const std::string& GetText() const { return m_text; }
    // What the player reads, without markup; as much of it as the backlog keeps.
    const std::string& GetPlainText() const { return m_plainText; }

    const std::vector<CChar>& GetChars() const { return m_chars; }
    std::vector<CChar>& GetChars() { return m_chars; }
    // The last one that is no reading; null without any.
    const CChar* GetLastChar() const { return m_previous < 0 ? nullptr : &m_chars[m_previous]; }

    // From the text's position to the end of its longest and lowest line.
    int GetWidth() const;
    int GetHeight() const;
    int GetLineY() const { return m_lineY; } // top of the last line
    // Of the characters that would come next.
    const SystemData::FontSize& GetCharSize() const { return m_size; }

    // Two for each character of the last pass: how long it takes to read.
    int GetReadingTime() const { return m_readingTime; }
    // Eighths of a frame that the last pass takes to appear.
    int GetTypingTime() const { return m_delay; }

    const TextVoice& GetVoice() const { return m_voice; }
    bool HasStartedVoice() const { return m_hasStartedVoice; }
    // What is spoken now counts as the text's own voice.
    void TakeVoice() { m_hasStartedVoice = true; }
    int GetVoiceTempo() const { return m_voiceTempo; } // the player's voice speed when it was spoken
    bool IsHidden() const { return m_isHidden; }

private:
    // What stands behind a code.
    struct Argument
    {
        int number = 0;
        char letter = 0;
        std::string name = {};
        int option = 0; // of codes that do the same in two ways
    };

    struct Code
    {
        enum Form
        {
            Alone,
            Digits2,
            Digits3,
            Digits4,
            Number, // with a sign, as long as it is
            LetterNumber,
            Name, // letters, digits and "_"
            Text, // read by the code itself
        };

        char letter;
        std::uint32_t kinds; // in other texts only its argument is passed over
        Form form;
        void (TextLayout::*run)(const Argument& argument);
        int option = 0;
        bool endsLine = false; // nothing of the line follows
    };

    static const Code kCodes[];
    const Code* FindCode(std::size_t position) const;
    Argument ReadArgument(const Code& code, std::size_t& position) const;
    static void ChangeSize(SystemData::FontSize& size, int digits);

    void BreakLine(const Argument&);
    void Center(const Argument&);
    void HangBrackets(const Argument& isOn);
    void SetSize(const Argument& digits);
    void SetColor(const Argument& character);
    void LayoutRuby(const Argument&);
    void LayoutExternal(const Argument&);
    void LayoutAt(const Argument&);
    void SetSpeed(const Argument& speed);
    void SetFade(const Argument& hundredths);
    void Pause(const Argument& hundredths);
    void SetWait(const Argument& word);
    void StopPage(const Argument&);
    void WaitForVoice(const Argument& hundredths);
    void Speak(const Argument& name);
    void SpeakForNobody(const Argument&);
    void SetVolume(const Argument& percent);
    void SetPan(const Argument& pan);
    void SetExpression(const Argument& name);
    void SetStand(const Argument& number);
    void Hide(const Argument&);
    void Ignore(const Argument&) {}

    void LayoutChar(bool isExternal);
    CChar& AddChar(unsigned code, int x, int y, const SystemData::FontSize& size);
    void AddToPlainText(unsigned code, bool isExternal);
    void CountBrackets(unsigned code);
    // What a code with two texts holds, each closed by "@".
    std::string_view ReadGroup(std::size_t& position) const;

    bool HasRuby() const; // on the first line
    bool IsAtLineStart() const { return m_lineStart == m_chars.size(); }
    int GetNextWidth() const;
    bool EndFullLine(std::size_t last);
    bool CanEndLater(std::size_t last, int cells) const;
    void StartLine();
    void CenterLine();
    void JustifyLine();

    std::uint32_t m_kind;
    const int m_width;
    std::string m_text;
    std::size_t m_position = 0; // in the text, of what is laid out next
    bool m_isStopped = false;   // a code has ended the pass
    std::string m_plainText;
    std::size_t m_plainTextLimit;

    std::vector<CChar> m_chars;
    int m_previous = -1;         // last character that is no reading
    std::size_t m_lineStart = 0; // first character of the line
    int m_line = 0;
    int m_penX = 0;
    int m_lineY = 0;
    int m_centerShift = 0; // by which the line has been moved so far

    SystemData::FontSize m_size;
    std::uint32_t m_color;
    bool m_isCentered;
    bool m_isHidden = false;
    bool m_hasWrapped = false; // the last character was the last of its line
    bool m_looksAhead;         // for the best place to end the line
    bool m_hangsBrackets = true;
    std::array<int, 3> m_openBrackets{}; // that began a line, by their kind

    bool m_isInstant; // its own timing does not count
    int m_speed = 32;
    int m_fadeFrames;
    int m_delay = 0;
    int m_readingTime = 0;

    TextVoice m_voice;
    bool m_hasStartedVoice = false;
    int m_voiceTempo;
};
