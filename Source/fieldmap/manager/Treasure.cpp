/*
 * Draws what a treasure chest holds and hands it over. PayTreasure fixes the level once, then lets
 * GiveItem pick a kind by the map's boosted drop rates until Give has stored an item or the draws
 * run out. Give shows an item only after the storage has taken it.
 */
#include "fieldmap/manager/Treasure.h"

#include "base/Random.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/unit/Tension.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

// From here on each level is kept only by luck.
constexpr int kRareLevel = 80;
constexpr int kLuck = 10;
constexpr int kHighestLevel = 100000;

constexpr int kMostDraws = 1000;
constexpr int kPopupY = 320;
constexpr int kPopupYUnderGauge = 540;

// Effects of the leader's equipment, in percent.
constexpr int kMoreWeapons = 121;
constexpr int kMoreCostumes = 122;
constexpr int kMoreCommands = 123;

DropRates BoostDropRates(const DropRates& rates)
{
    // A rate of 200 with an effect of 50 becomes 300. The product is made in 64 bits and clamped,
    // so it cannot overflow, and an effect below -100 gives 0.
    const auto boost = [](std::int64_t rate, int effect) {
        const int percent =
            100 + CBattleCommon::g_battleStatus.GetSkillEffectValue(GetPartyHeroine(UnitKind::Leader), -1, effect);
        return static_cast<std::int32_t>(std::clamp<std::int64_t>(rate * percent / 100, 0, INT32_MAX));
    };
    return {boost(rates.weapon, kMoreWeapons), boost(rates.command, kMoreCommands),
            boost(rates.costume, kMoreCostumes)};
}

// What a draw has come to.
enum class Find
{
    Nothing, // there is none of that kind at this level
    NoRoom,
    Kept,
};

// The list of what was found appears with the item.
template <class Item>
Find Give(const Item& item, bool (ITEMSTORAGE::*store)(const Item&), void (CPopupEffectManager::*show)(const Item&))
{
    if (item.id == 0)
        return Find::Nothing;
    if (!(GetItemStorage().*store)(item))
        return Find::NoRoom;
    const bool hasGauge = m_opGaugeManager && m_opGaugeManager->IsMainGaugeOpen();
    CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
    popups.ShowGetItem(hasGauge ? kPopupYUnderGauge : kPopupY, -1);
    (popups.*show)(item);
    return Find::Kept;
}

Find GiveItem(const DropRates& rates, std::int64_t roll, int level)
{
    // With rates of 50, 30 and 20, rolls 0 to 49 give a weapon, 50 to 79 a command and the rest a
    // costume. Subtracting avoids a 32-bit sum of two rates.
    if (roll < rates.weapon)
        return Give(CreateRandomWeapon(level), &ITEMSTORAGE::AddWeapon, &CPopupEffectManager::AddWeaponLine);
    if (roll - rates.weapon < rates.command)
        return Give(CreateRandomCommand(level), &ITEMSTORAGE::AddCommand, &CPopupEffectManager::AddCommandLine);
    return Give(CreateRandomCostume(level), &ITEMSTORAGE::AddCostume, &CPopupEffectManager::AddCostumeLine);
}

} // namespace

int DrawTreasureLevel(int mapNo, int value)
{
    const int base = std::clamp(AddGameLevelBonus(GetMapLevel(mapNo) + value, GetGameLevel()), 0, kHighestLevel);
    // A base of 100 gives 75 to 124. For a base of 0 or 1 the divisor is held at 1.
    int level = base * 75 / 100 + g_randomEngine() % std::max(base / 2, 1);
    // Each level is rolled for anew: 100 stays with a chance of 10 in 100, 80 with 10 in 80. The
    // fall ends at 79 at the latest.
    while (level >= kRareLevel && g_randomEngine() % level >= kLuck)
        --level;
    return level;
}

void PayTreasure(int mapNo, int value)
{
    const int level = DrawTreasureLevel(mapNo, value);
    const DropRates rates = BoostDropRates(GetDropRates(mapNo));
    const std::int64_t sum = std::int64_t{rates.weapon} + rates.command + rates.costume;
    bool lacksRoom = false;
    // A sum of 0 skips the loop, which also keeps the modulo below from dividing by zero.
    for (int draws = 0; sum > 0 && draws < kMostDraws; ++draws)
    {
        const Find find = GiveItem(rates, g_randomEngine() % sum, level);
        if (find == Find::Kept)
            return;
        lacksRoom |= find == Find::NoRoom;
    }
    if (lacksRoom)
        ReportLoss("持ち物がいっぱいで、宝箱の中身を持てませんでした");
}

} // namespace fieldmap
