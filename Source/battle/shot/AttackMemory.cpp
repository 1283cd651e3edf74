/*
 * Attacks add up their hits in shared memories listed in one registry, and CarryAttackMemory
 * counts the holders to decide when an entry leaves it.
 */
#include "battle/shot/AttackMemory.h"

#include "game/party/BattleStatus.h"

namespace
{
constexpr int kRollingComboList = 2;

std::vector<std::shared_ptr<AttackMemory>> g_attackMemories;
} // namespace

void AttackMemory::AddHit(int hitDamage)
{
    // Damage of 30, 0 and 20 makes two hits and 50 damage.
    if (hitDamage > 0)
        ++hits;
    damage += hitDamage;
}

std::shared_ptr<AttackMemory> CreateAttackMemory(int commandSlot, int serial)
{
    return g_attackMemories.emplace_back(std::make_shared<AttackMemory>(AttackMemory{commandSlot, serial}));
}

void RemoveAttackMemory(const std::shared_ptr<AttackMemory>& memory)
{
    // A copy: the argument may be an entry of the registry itself.
    std::erase(g_attackMemories, std::shared_ptr<AttackMemory>(memory));
}

void ClearAttackMemories()
{
    g_attackMemories.clear();
}

const std::vector<std::shared_ptr<AttackMemory>>& GetAttackMemories()
{
    return g_attackMemories;
}

void CarryAttackMemory(std::shared_ptr<AttackMemory>& carried, std::shared_ptr<AttackMemory> next)
{
    // Counted before the old one is dropped, so carrying the same memory again goes from 1 to 2 to
    // 1 and keeps it listed.
    if (next)
        ++next->holders;
    if (carried && --carried->holders < 1 && CBattleCommon::g_battleStatus.comboDisplayMode != kRollingComboList)
        RemoveAttackMemory(carried);
    carried = std::move(next);
}
