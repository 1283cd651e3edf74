/*
 * Looks up the name of a random sound file for a heroine; the two public functions differ only in
 * which part of her nine rows they draw from.
 */
#include "menu/common/HeroineVoices.h"

#include "adv/scene/sound/Voice.h"
#include "base/Random.h"
#include "game/party/Heroines.h"
#include "state/DataTables.h"
#include "state/GameData.h"

namespace
{

constexpr int kAttackVoices = 6;
constexpr int kVoices = 9;

std::string PickVoice(int heroine, int first, int last)
{
    if (!IsHeroine(heroine) || !IsVoiceSwitchedOn(CharNoFromHeroineIndex(heroine)))
        return "";
    DataTable<NameRow> voices;
    LoadTableFile("HeroineVoice.dat", voices);
    // For heroine 2, a draw from 0 to 5 gives rows 18 to 23.
    const NameRow* row = voices.Find(heroine * kVoices + g_randomEngine.Between(first, last));
    return row ? row->name : "";
}

} // namespace

std::string GetAttackVoiceName(int heroine)
{
    return PickVoice(heroine, 0, kAttackVoices - 1);
}

std::string GetBattleVoiceName(int heroine)
{
    return PickVoice(heroine, kAttackVoices, kVoices - 1);
}
