#pragma once

#include "battle/mode/BattleModes.h"
#include "battle/mode/FightManager.h"
#include "battle/unit/Unit.h"
#include "waza/unit/Loadout.h"

#include <vector>

namespace fieldmap
{

class CUnit;

// The ids of its conditions, which scripts get as the outcome.
namespace FieldOutcome
{
enum : int
{
    Won = 0,
    Lost = 50,
    Removed = 51,
};
}

// What a defeated enemy leaves on the field.
constexpr int kDefeatEffectGroup = 0;
constexpr int kDefeatEffectMove = 197;

// The battle distance of an enemy that joins although no way leads to it.
constexpr int kNoWay = 0x7FFFFFFF;

// The fight that an encounter on the field map leads to. It sets itself up from the field manager: map, party, and the
// enemies of the battle list, of whom those further away come late.
class CFieldMapBattle final : public CFightManager
{
public:
    CFieldMapBattle();

    void Release() override;

private:
    struct HeldGroup
    {
        int charNo;
        MekaAssets assets;
    };

    int Decide() override;

    CMeka* SpawnPlayer(const CUnit* figure, int player, int x);
    void SpawnEnemies(int x);
    void SpawnEnemy(const CUnit& figure, int x);
    void AddConditions();
    void SpareLatecomers();

    std::vector<UnitHandle> m_players;
    std::vector<HeldGroup> m_playerGroups;
    std::vector<UnitHandle> m_spawnedRecords;
    std::vector<HeldGroup> m_loadedGroups;
    std::vector<TObjectPointer<CUnit>> m_encounterMap; // for each encounter, who it is on the field
};

extern const BattleModeRow g_fieldMapBattleMode;

} // namespace fieldmap
