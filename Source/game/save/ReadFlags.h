#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class CDecode;

// What the player has read, and which choices he took, in all games together: "Save\Script.dat".
//
// A running script keeps its own flags; they are taken back before another one is loaded. Main thread only.
class CReadFlags
{
public:
    // A missing or damaged file means that nothing was read.
    void Load();
    // False when the file could not be written, and before Load: nothing is written over what nobody has read. A thread
    // may save a copy; whoever saves elsewhere meanwhile waits for it first.
    bool Save() const;

    void TakeFrom(const CDecode& script);
    void GiveTo(CDecode& script);

    // One bit for each choice at a label.
    bool IsChoiceTaken(const CDecode& script, int choice) const;
    void SetChoiceTaken(const CDecode& script, int choice);

private:
    bool Read();

    struct Script
    {
        std::vector<std::uint8_t> flags;              // by label
        std::map<std::int32_t, std::int32_t> choices; // by label
    };

    std::map<std::string, Script> m_scripts;
    bool m_bLoaded = false;
};

extern CReadFlags g_readFlags;
