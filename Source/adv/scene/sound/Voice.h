#pragma once

#include "adv/scene/sound/SoundObject.h"

#include <string>
#include <vector>

// A spoken line.
//
//     g_currentVoice = RegisterObject(std::make_unique<CVoice>("Soriha0012", character, volume, 0, 100));
//
// It ends with its sound. A kept voice outlives the message that it was spoken in: it goes on until it has
// ended, or until a voice that is not kept does. Without its file there is no voice.
//
// The player may hear voices faster; times here are those of the line as it was recorded.
class CVoice final : public CSoundObject
{
public:
    // `character` -1: nobody's.
    CVoice(const std::string& name, int character, int volume, int pan, int speed);

    void Update() override;
    void Release() override;

    // A kept voice does not fade, and a fading one goes on as it does.
    void FadeOut(int duration);
    void SetKeep(bool keep);

    int GetCharacter() const { return m_nId; }

    // Milliseconds.
    int GetPosition() const;
    int GetLength() const;
    void Seek(int position);

    // How loud it is right now, for moving lips.
    int GetLevel() const;

private:
    int ToMilliseconds(std::uint32_t bytes) const;

    int m_nTempo; // tenths of the recorded one
    bool m_bKept = false;
};

// The line that is being spoken; null without one.
extern TObjectPointer<CVoice> g_currentVoice;

// In the order in which they were kept.
extern std::vector<TObjectPointer<CVoice>> g_keptVoices;

// Lets the current line fade away; there is none afterwards.
void StopCurrentVoice();

// False for characters whose voice the player has turned off.
bool IsVoiceSwitchedOn(int character);
// The same, and false for everybody while he skips without voices.
bool IsVoiceWanted(int character);
// Nobody is heard while the player hurries through the story.
bool AreVoicesSuppressed();

// Speaks a line in place of the current one.
void SpeakLine(const std::string& name, int character, int volume, int pan, int speed, bool keep);
