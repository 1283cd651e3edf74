#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Numbers by number; one outside the table reads 0 and is never written.
class CNumberTable
{
public:
    void Resize(int count, std::int32_t initial = 0) { m_values.assign(count > 0 ? count : 0, initial); }
    int GetCount() const { return static_cast<int>(m_values.size()); }

    std::int32_t Get(int index) const { return Holds(index) ? m_values[index] : 0; }

    // True when the value was another one; the caller then saves the settings file.
    bool Set(int index, std::int32_t value)
    {
        if (!Holds(index) || m_values[index] == value)
            return false;
        m_values[index] = value;
        return true;
    }

    std::span<std::int32_t> GetValues() { return m_values; }
    std::span<const std::int32_t> GetValues() const { return m_values; }

private:
    bool Holds(int index) const { return index >= 0 && index < GetCount(); }

    std::vector<std::int32_t> m_values;
};

// What a player keeps from game to game, in "Save\Config.dat". Main thread only.
struct PersistentTables
{
    CNumberTable systemValues;    // 1000 values of the scripts
    CNumberTable bgmFlags;        // heard, by BGM
    CNumberTable cgFlags;         // seen, by visual
    CNumberTable sceneFlags;      // seen, by scene
    CNumberTable characterColors; // text colour 0xRRGGBB of each character
    CNumberTable voiceSwitches;   // 0: the player turned that voice off
    CNumberTable nameKnown;       // the player knows the character's name
    CNumberTable eventFlags;      // seen, by event
    CNumberTable colors;          // red, green, blue from 0 to 16 of each character colour

    // In the order of the file.
    std::vector<CNumberTable*> List();

    // Sizes every table by the game's data, with the values that a player starts with.
    void Reset();
};

extern PersistentTables g_persistentTables;

inline CNumberTable& g_charColorTable = g_persistentTables.characterColors;

std::int32_t GetSystemValue(int index);

// The colour of a character's texts. Everybody has the default character's when the player wants one
// common colour, and so has a number without a row.
std::uint32_t GetCharTextColorNo(int character);

// A row of the character colours as the player has chosen it: 0xRRGGBB.
std::uint32_t GetChosenColor(int color);

// Gives all texts of characters with this colour the colour that the player has chosen.
void ApplyCharColor(int color);

// The same with the colour that the game gave them.
void ResetCharColor(int color);

// What the settings menu changes in these tables is as a player finds it.
void RestoreDefaultVoicesAndColors();

// Whether the player knows who a character colour belongs to.
bool IsColorNameKnown(int color);
