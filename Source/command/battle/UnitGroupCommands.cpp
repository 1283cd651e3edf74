/*
 * Loads and releases what a unit group needs, such as motions, voices, moves and CPU events, and
 * fills the players' command slots. Requests go to the script manager by character number; the
 * other group commands resolve the number with Find and work on the CMekaGroup directly. Loads and
 * releases come in pairs that take the same arguments.
 */
#include "command/battle/BattleCommands.h"

#include "battle/cpu/Cpu.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/Meka.h"
#include "command/battle/CommandTargets.h"
#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

namespace
{

// A group that the loader still has in its queue is finished first.
CMekaGroup* Find(int charNo)
{
    const int number = CBattleCommon::ResolveCharNo(charNo);
    // Without a script manager the answer is null even for a known group. The loader is given the
    // resolved number, not the one the script passed.
    CMekaGroup* const group = GetScriptManager() ? FindMekaGroup(number) : nullptr;
    if (group)
        m_lpMekaLoader->LoadNow(number);
    return group;
}

template <auto Change>
void ChangeRequests(int charNo, int motionMask, int voice, int cpu)
{
    if (CScriptManager* const scripts = GetScriptManager())
        (scripts->*Change)(charNo, {motionMask, voice, cpu});
}

// Units that were made before their group had any.
void GiveFirstAlgorithm(const CMekaGroup& group)
{
    for (CMeka& unit : GetUnits())
        if (unit.m_pMekaGroup == &group && unit.m_pCpu && !unit.m_pCpu->HasAlgorithm())
            unit.m_pCpu->SetAlgorithmNo(0);
}

void LoadMoves(CMekaGroup& group, int selector, int level)
{
    group.LoadWeaponWazaAnvelt(selector, level, TakeLoadout());
    // Just the kAsPartner selector brings CPU events along. They have to be loaded before the
    // waiting units are given algorithm 0 from them.
    if (selector != MekaAssets::kAsPartner)
        return;
    group.LoadCpuEvent();
    GiveFirstAlgorithm(group);
}

void ReleaseMoves(CMekaGroup& group, int selector, int level)
{
    group.ReleaseWeaponWazaAnvelt(selector, level, TakeLoadout());
    if (selector == MekaAssets::kAsPartner)
        group.ReleaseCpuEvent();
}

void LoadAlgorithm(CMekaGroup& group, int algorithm)
{
    group.LoadCpuEventAnvelt(algorithm, TakeLoadout());
    GiveFirstAlgorithm(group);
}

void ReleaseAlgorithm(CMekaGroup& group, int algorithm)
{
    group.ReleaseCpuEventAnvelt(algorithm, TakeLoadout());
}

void Equip(int player, int slot, int move, int level)
{
    // A slot's move and its item are kept by two separate calls; going through here keeps them in
    // step.
    CBattleCommon::SetEquipSlot(player, slot, move);
    CBattleCommon::SetCommandSlotItem(player, slot, move, level);
}

void SetEquipSlot(int player, int slot, int move, int level)
{
    // The move has to be an index into weaponLevels: with 40 entries, 0 to 39 pass while -1 and 40
    // are dropped. std::ssize is signed, so the comparison with an int stays signed.
    if (CBattleCommon::FindCommandSlot(player, slot) && move >= 0 &&
        move < std::ssize(CBattleCommon::g_battleStatus.weaponLevels))
        Equip(player, slot, move, level);
}

void ClearEquipSlots()
{
    for (int player = 0; player < kPlayerCount; ++player)
        for (int slot = 0; slot < kCommandSlotCount; ++slot)
            Equip(player, slot, -1, 0);
}

void ApplyEquipment()
{
    // This serves player 0 alone, and the weapon is renewed after the set it depends on has been
    // applied.
    CBattleCommon::ApplyEquipmentSet(0);
    CBattleCommon::RenewWeapon(0, true);
}

} // namespace

void AddUnitGroupCommands()
{
    AddCommands({
        {543, ChangeRequests<&CScriptManager::RequestUnitGroup>},
        {544, ChangeRequests<&CScriptManager::ReleaseUnitGroup>},
        {545, On<Find, LoadMoves>},
        {546, On<Find, ReleaseMoves>},
        {547, SetEquipSlot},
        {548, ClearEquipSlots},
        {549, ApplyEquipment},
        {550, On<Find, &CMekaGroup::AddMotionMask>},
        {551, On<Find, &CMekaGroup::RemoveMotionMask>},
        {552, On<Find, &CMekaGroup::LoadVoiceAnvelt>},
        {553, On<Find, &CMekaGroup::ReleaseVoiceAnvelt>},
        {554, On<Find, LoadAlgorithm>},
        {555, On<Find, ReleaseAlgorithm>},
    });
}
