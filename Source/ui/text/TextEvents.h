#pragma once

#include <memory>
#include <string>

// A line that is spoken while its text is shown.
struct TextVoice
{
    std::string name;       // of the sound file; empty: the text has none
    int character = -1;     // who says the text; -1 nobody
    bool isNobodys = false; // it comes from somewhere else, and no lips move
    int volume = 100;       // percent
    int pan = 0;            // -100 left to 100 right
    int speed = 100;        // percent
    bool isKept = false;    // goes on when the message has ended
};

// What a text causes outside of itself while it is laid out. The story scene answers; where there is none, a
// text is only a text.
class TextEvents
{
public:
    virtual ~TextEvents() = default;

    // Speaks a line in place of the current one. False when it stays silent.
    virtual bool StartVoice(const TextVoice&) { return false; }
    // The player wants to hear it again. `isRecast`: the voice speed has changed since it was spoken.
    virtual void ReplayVoice(const TextVoice&, [[maybe_unused]] bool isRecast) {}
    virtual void SetVoicePan([[maybe_unused]] int pan) {}
    virtual bool IsVoicePlaying() const { return false; }

    // The speaker looks different: the face beside the message, and the stands too when asked for.
    virtual void ChangeExpression([[maybe_unused]] const std::string& name, [[maybe_unused]] bool withStands) {}
    // The speaker's stands blink, or move their lips, in another way.
    virtual void SetBlink([[maybe_unused]] int number) {}
    virtual void SetLipsync([[maybe_unused]] int number) {}
};

// Never null.
extern std::unique_ptr<TextEvents> g_textEvents;
