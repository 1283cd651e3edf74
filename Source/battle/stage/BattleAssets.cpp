/*
 * Loads and releases the assets of a unit group, either at once or through the unit loader. Both
 * ways resolve the role to a character number, find its group and pass along a loadout, which
 * TakeLoadout gathers from the command slots and the party's equipment at the time of the call.
 */
#include "battle/stage/BattleAssets.h"

#include "battle/stage/BattleCommon.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

namespace
{

Loadout::Slots TakeSlots(int player)
{
    Loadout::Slots slots;
    for (int i = 0; i < Loadout::kCommandSlots; ++i)
    {
        // A slot outside the battle's table keeps its default value.
        if (const CommandSlotRecord* record = CBattleCommon::FindCommandSlot(player, i))
            slots[i] = {record->move, record->level};
    }
    return slots;
}

} // namespace

Loadout TakeLoadout()
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    Loadout loadout;
    loadout.leaderHeroine = GetHeroineInBattle(0);
    loadout.leaderSlots = TakeSlots(0);
    loadout.partnerSlots = TakeSlots(1);
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        // Heroines without a set are left out, so an entry is known by its character and not by
        // its index.
        if (const EquipmentSet* set = party.FindEquipmentSet(CharNoFromHeroineIndex(heroine)))
            loadout.equipment.push_back({set->character, set->moves});
    }
    return loadout;
}

void CBattleCommon::LoadMechaGroupForBattle(int charNo, const MekaAssets& assets, bool viaLoader, bool waitForLoader)
{
    const int number = ResolveCharNo(charNo);
    CMekaGroup* group = FindMekaGroup(number);
    if (!group)
        return;
    if (viaLoader && m_lpMekaLoader)
    {
        // This only places a request; the group need not be loaded on return.
        m_lpMekaLoader->RequestLoad(number, assets, TakeLoadout());
        return;
    }
    if (waitForLoader && m_lpMekaLoader)
        m_lpMekaLoader->WaitLoaded(number);
    group->LoadAll(assets, TakeLoadout());
}

void CBattleCommon::ReleaseMechaGroupForBattle(int charNo, const MekaAssets& assets, bool viaLoader)
{
    const int number = ResolveCharNo(charNo);
    CMekaGroup* group = FindMekaGroup(number);
    if (!group)
        return;
    // Without a unit loader the release is done directly, as the load was.
    if (viaLoader && m_lpMekaLoader)
        m_lpMekaLoader->RequestRelease(number, assets, TakeLoadout());
    else
        group->ReleaseAll(assets, TakeLoadout());
}
