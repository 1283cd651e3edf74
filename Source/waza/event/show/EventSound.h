#pragma once

#include "waza/event/EventObject.h"

#include <vector>

// One of the sounds or voices among which an event draws.
struct SoundChoice
{
    int group = 0;
    int number = 0;
    int chance = 0;       // percent
    int followsSpeed = 0; // sound effects only: slow motion slows it too
};

// The choice on which a draw from 0 to 99 falls; null when the chances do not reach it.
const SoundChoice* ChooseSound(const std::vector<SoundChoice>& choices, int draw);

// Plays a sound effect: once, or in a loop when its window is longer than one frame.
struct CEventSe : EventOf<CEventSe>
{
    static constexpr const char* kTag = "Source\\event\\CEventSe";

    std::vector<SoundChoice> choices;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
    std::string GetDescription() const override;
};

// Lets the unit speak.
struct CEventVoice : EventOf<CEventVoice>
{
    static constexpr const char* kTag = "Source\\event\\CEventVoice";

    // Any other value plays like OwnTable, and registers nothing.
    enum class Source : int
    {
        Choices = 0,
        OwnTable = 1,
    };

    Source source = Source::Choices;
    int category = 0; // of the unit's own voice table
    int priority = 8; // the lower number wins
    std::vector<SoundChoice> choices;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
    std::string GetDescription() const override;
};
