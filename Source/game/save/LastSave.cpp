/*
 * Tells whether leaving the running game would lose anything, by comparing the party with copies
 * taken when it was saved. One comparison goes byte for byte and finds any change; the other looks
 * at chosen members and finds gains alone. The Remember functions store the copies, and the Has
 * functions only read them.
 */
#include "game/save/LastSave.h"

#include "game/SceneState.h"
#include "state/GlobalState.h"
#include "state/StateMap.h"

#include <algorithm>
#include <cstring>
#include <tuple>
#include <type_traits>

LastSave g_lastSave;

namespace
{

bool g_hadGainsBeforeFight = false;
const GlobalState kState(g_lastSave, g_hadGainsBeforeFight);

// The characters for battles only follow its roles.
PartySave GetParty()
{
    PartySave party = CBattleCommon::g_battleStatus;
    party.leaderCharacter = party.partnerCharacter = 0;
    return party;
}

template <class Part>
bool IsSame(const Part& first, const Part& second)
{
    // Padding bytes may differ between equal values, so memcmp is right only for types that have
    // none.
    static_assert(std::has_unique_object_representations_v<Part>);
    return std::memcmp(&first, &second, sizeof first) == 0;
}

// Wounds and moods come and go.
auto GetGains(const HeroineStatus& heroine)
{
    return std::tie(heroine.level, heroine.experience, heroine.weapon, heroine.commands, heroine.costumes,
                    heroine.isMember, heroine.tensionLevel, heroine.libidoBoosts, heroine.trustExperience,
                    heroine.trustLevel);
}

// Every item that is found, bought or made has its own number.
bool HasSameGains(const std::optional<PartySave>& party)
{
    const PartySave& current = CBattleCommon::g_battleStatus;
    // Without a copy the answer is false, so an empty one never hides a gain.
    return party && party->money == current.money && party->nextItemId == current.nextItemId &&
           party->leader == current.leader && party->partner == current.partner &&
           std::ranges::equal(party->heroines, current.heroines, {}, GetGains, GetGains);
}

} // namespace

void RememberSavedParty()
{
    // The whole record is replaced, so isLost, hasWalkedSince and keptParty fall back to their
    // defaults.
    g_lastSave = {.party = GetParty(), .place = GetPlace(g_stateMap)};
    g_hadGainsBeforeFight = false;
}

void RememberKeptParty()
{
    g_lastSave.keptParty = GetParty();
}

void RememberFormerParty()
{
    RememberKeptParty();
    // Pairs compare by the first number and by the second on a tie: {3, 9} comes before {4, 1}.
    if (GetPlace(g_stateMap) <= g_lastSave.place)
        g_lastSave.party = g_lastSave.keptParty;
}

bool HasBeenSaved()
{
    return g_lastSave.party.has_value();
}

bool HasPartyChangedSinceSave()
{
    return HasBeenSaved() && (g_lastSave.isLost || !IsSame(GetParty(), *g_lastSave.party));
}

bool HasUnsavedGains()
{
    // One copy with the same gains is enough: money 500 in party, but 700 now and in keptParty,
    // gives false if the rest is equal. isLost discounts only the first copy.
    return HasBeenSaved() && (g_lastSave.isLost || !HasSameGains(g_lastSave.party)) &&
           !HasSameGains(g_lastSave.keptParty);
}

void RememberGainsBeforeFight()
{
    g_hadGainsBeforeFight = HasUnsavedGains();
}

bool HadUnsavedGainsBeforeFight()
{
    return g_hadGainsBeforeFight;
}

void NoteWalk()
{
    g_lastSave.hasWalkedSince = true;
}

bool HasPlayedSinceSave()
{
    return HasBeenSaved() &&
           (g_lastSave.hasWalkedSince || GetPlace(g_stateMap) != g_lastSave.place || HasPartyChangedSinceSave());
}
