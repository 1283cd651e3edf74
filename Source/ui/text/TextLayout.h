#pragma once

#include "state/SystemData.h"
#include "ui/text/Character.h"
#include "ui/text/TextEvents.h"
#include "ui/text/TextKind.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// How a text is set.
struct TextFormat
{
    int width = 0; // pixels that a line may take; below 1 lines end only where the text says so
    std::uint32_t color = 0xFFFFFF;
    bool isCentered = false;
    int character = -1; // who speaks; -1 nobody
    Rect clip;          // part of the screen that it stays in; empty: all of it
};

// Turns a text with markup into placed characters.
//
// Lines are full by the rules of Japanese type: closing brackets and points never begin one, opening brackets
// never end one, and what a speaker says hangs under his opening bracket. docs/texts.md lists the markup.
//
// A pass goes up to the end of the text, or to a code that waits for the player or a voice. The next pass goes
// on behind it.
class TextLayout
{
public:
    TextLayout(std::uint32_t kind, std::string text, const TextFormat& format);

    void Append(const std::string& text) { m_text += text; }
    void Run();
    bool IsFinished() const { return m_position >= m_text.size(); }

    const std::string& GetText() const { return m_text; }
    // What the player reads, without markup; as much of it as the backlog keeps.
    const std::string& GetPlainText() const { return m_plainText; }

    const std::vector<CChar>& GetChars() const { return m_chars; }
    std::vector<CChar>& GetChars() { return m_chars; }

    // From the text's position to the end of its longest and lowest line.
    int GetWidth() const;
    int GetHeight() const { return m_lowestY + m_size.height; }
    // Bottom of a line's first character that is no space; -1 for a line of spaces.
    int GetLineBottom(int line) const;

    // Readings stand above the first line.
    bool HasRuby() const;

    // Two for each character of the last pass: how long it takes to read.
    int GetReadingTime() const { return m_readingTime; }
    // Eighths of a frame that the last pass takes to appear.
    int GetTypingTime() const { return m_delay; }

    const TextVoice& GetVoice() const { return m_voice; }
    bool HasStartedVoice() const { return m_hasStartedVoice; }
    int GetVoiceTempo() const { return m_voiceTempo; } // the player's voice speed when it was spoken
    bool IsHidden() const { return m_isHidden; }

private:
    struct Code;
    struct Unit;

    static const Code* FindCode(char letter);

    // What codes do; each leaves the position behind its parameters.
    void SetWait(int word);
    void StopPage(int);
    void WaitForVoice(int);
    void BreakLine(int);
    void Center(int);
    void Hide(int);
    void SetBracketIndent(int isOn);
    void SetColor(int character);
    void SetSize(int digits);
    void SetSpeed(int speed);
    void SetFade(int hundredths);
    void Pause(int hundredths);
    void SetVoiceVolume(int percent);
    void SetVoicePan(int);
    void MuteSpeaker(int);
    void SpeakLine(int isKept);
    void SetExpression(int withStands);
    void SetStandNumber(int);
    void LayoutExternal(int);
    void LayoutRuby(int);
    void Ignore(int) {}

    int ReadDigits(int count);
    int ReadNumber();
    std::string ReadName();

    void LayoutChar(bool isExternal);
    CChar MakeChar(unsigned code, bool isExternal) const;
    void AddToPlainText(unsigned code, bool isExternal);
    void CountBrackets(unsigned code);
    int GetDelay(unsigned code) const;

    bool ReadUnit(std::size_t& position, Unit& unit) const;
    bool EndsLine() const;
    void StartLine();
    void CenterLine();
    void JustifyLine();

    const std::uint32_t m_kind;
    const TextFormat m_format;
    std::string m_text;
    std::string m_plainText;
    std::size_t m_plainTextLimit;
    std::size_t m_position = 0; // in the text, of what is laid out next
    bool m_isStopped = false;   // a code has ended the pass

    std::vector<CChar> m_chars;
    std::size_t m_lineStart = 0; // first character of the line
    int m_line = 0;
    int m_penX = 0;
    int m_lineY = 0;
    int m_lowestY = 0;

    SystemData::FontSize m_size;
    std::uint32_t m_color;
    bool m_isCentered;
    bool m_isHidden = false;
    bool m_isAtLineStart = true;
    bool m_hasWrapped = false; // the last character was the last of its line
    bool m_looksAhead = false; // for a better place to end the line
    bool m_hangsBrackets = true;
    std::array<int, 3> m_openBrackets{}; // that began a line, by kind

    bool m_isInstant; // ignores its own timing
    int m_speed;
    int m_fadeFrames;
    int m_delay = 0;
    int m_readingTime = 0;

    TextVoice m_voice;
    bool m_hasStartedVoice = false;
    int m_voiceTempo;
};
