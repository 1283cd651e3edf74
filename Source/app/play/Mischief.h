#pragma once

#include "base/Random.h"
#include "engine/script/CommandInfo.h"

#include <cstdint>
#include <string>
#include <vector>

class CMapData;

// What no player can do, but a faulty script or a forged save can: the game has to live through it. For RandomPlayer.
class Mischief
{
public:
    explicit Mischief(std::uint32_t seed) : m_random(seed) {}

    // In some rounds all commands have their turn before the first comes again. The others stay for a while with a few
    // neighbours in the list, which then meet what they have done to the same thing, in a scene that lasts.
    void BeginRound();

    // Calls a command with odd arguments, often about something that exists. Tells the call before it is made, so that
    // a crash can be read from the log.
    void CallCommand();

    // Saves the running game with a few wrong values behind a good checksum, and loads that.
    void LoadForgedSave();

private:
    void ChooseFamily();
    void CallNext();
    void ReplayCommands();
    const CommandInfo& TakeCommand();
    int MakeNumber();
    std::string MakeText();
    void Forge(CMapData& map);
    void Forge(std::vector<std::uint8_t>& bytes, const char* name);
    void ForgePart(std::vector<std::uint8_t>& bytes, const char* name);

    RandomEngine m_random;
    std::vector<const CommandInfo*> m_commands; // that have yet to be called
    std::vector<const CommandInfo*> m_family;
    bool m_staysInFamily = false;
    int m_frames = 0; // of this round
};
