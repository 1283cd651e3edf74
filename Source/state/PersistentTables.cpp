/*
 * Sizes the persistent number tables to match the loaded game tables and manages text colours. A
 * colour is stored as three numbers from 0 to 16, and ApplyCharColor copies it in packed form to
 * each character that uses it. Code that changes the stored numbers has to call ApplyCharColor for
 * the characters to follow.
 */
#include "state/PersistentTables.h"

#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <algorithm>

PersistentTables g_persistentTables;

namespace
{

constexpr int kSystemValueCount = 1000;

std::uint32_t ToComponent(std::int32_t stored)
{
    // Steps of 16, capped to fit a byte: 8 gives 128, while 16 would give 256 and becomes 255.
    return std::min(std::clamp(stored, 0, 16) * 16, 255);
}

} // namespace

std::vector<CNumberTable*> PersistentTables::List()
{
    return {&systemValues,  &bgmFlags,  &cgFlags,    &sceneFlags, &characterColors,
            &voiceSwitches, &nameKnown, &eventFlags, &colors};
}

void PersistentTables::Reset()
{
    // The counts come from g_gameTables, so the game data must be loaded before this runs.
    const int characters = g_gameTables.voiceCharacters.GetCount();
    systemValues.Resize(kSystemValueCount);
    bgmFlags.Resize(g_gameTables.bgms.GetCount());
    cgFlags.Resize(g_gameTables.visuals.GetCount());
    sceneFlags.Resize(g_gameTables.scenePictures.GetCount());
    characterColors.Resize(characters);
    voiceSwitches.Resize(characters, 1);
    nameKnown.Resize(characters);
    eventFlags.Resize(g_gameTables.events.GetCount());
    colors.Resize(g_gameTables.characterColors.GetCount() * 3);
    // Comes last because it writes into the tables resized above.
    RestoreDefaultVoicesAndColors();
}

std::int32_t GetSystemValue(int index)
{
    return g_persistentTables.systemValues.Get(index);
}

std::uint32_t GetCharTextColorNo(int character)
{
    const bool hasOwn = character >= 0 && character < g_charColorTable.GetCount();
    // A number outside the colour table also falls back to the default character.
    const bool common = g_settings.commonTextColor != 0 || !hasOwn;
    return g_charColorTable.Get(common ? g_systemData.defaultCharacter : character);
}

std::uint32_t GetChosenColor(int color)
{
    const CNumberTable& colors = g_persistentTables.colors;
    // Packed as 0xRRGGBB. Colour 2 reads entries 6, 7 and 8; stored as 16, 8, 0 they give
    // 0xFF8000.
    return ToComponent(colors.Get(color * 3)) << 16 | ToComponent(colors.Get(color * 3 + 1)) << 8 |
           ToComponent(colors.Get(color * 3 + 2));
}

void ApplyCharColor(int color)
{
    const std::uint32_t rgb = GetChosenColor(color);
    int character = 0;
    for (const VoiceCharacterRow& row : g_gameTables.voiceCharacters)
    {
        // Several characters may share a colour row, so the search goes on after a match.
        if (row.color == color)
            g_charColorTable.Set(character, static_cast<std::int32_t>(rgb));
        ++character;
    }
}

void ResetCharColor(int color)
{
    const CharacterColorRow* row = g_gameTables.characterColors.Find(color);
    if (!row)
        return;
    g_persistentTables.colors.Set(color * 3, row->red);
    g_persistentTables.colors.Set(color * 3 + 1, row->green);
    g_persistentTables.colors.Set(color * 3 + 2, row->blue);
    // Must follow the three writes, since it reads them back.
    ApplyCharColor(color);
}

void RestoreDefaultVoicesAndColors()
{
    std::ranges::fill(g_persistentTables.voiceSwitches.GetValues(), 1);
    for (int color = 0; color < g_gameTables.characterColors.GetCount(); ++color)
        ResetCharColor(color);
}

bool IsColorNameKnown(int color)
{
    int character = 0;
    for (const VoiceCharacterRow& row : g_gameTables.voiceCharacters)
    {
        // One character with an open or learnt name is enough; a colour that no character uses
        // stays unknown.
        if (row.color == color && (row.nameHidden == 0 || g_persistentTables.nameKnown.Get(character) != 0))
            return true;
        ++character;
    }
    return false;
}
