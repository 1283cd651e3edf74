/*
 * Lets texts start voices and change the speaker's expression through the TextEvents interface,
 * without knowing the scene's objects; the class adds no data of its own.
 */
#pragma once

#include "ui/text/TextEvents.h"

// What texts cause in the story's scene.
class CSceneTextEvents : public TextEvents
{
public:
    bool StartVoice(const TextVoice& voice) override;
    void ReplayVoice(const TextVoice& voice, bool isRecast) override;
    void SetVoicePan(int pan) override;
    bool IsVoicePlaying() const override;

    void ChangeExpression(const std::string& name, bool withStands) override;
    void SetBlink(int number) override;
    void SetLipsync(int number) override;
};
