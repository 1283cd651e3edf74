/*
 * Grants at most one present per call and returns the notice for it, or nothing when no present
 * can be given now. Each grant sets its mark in the battle status right after the goods are handed
 * over, and that mark keeps later calls from giving it again. The order of the checks is the order
 * in which presents appear.
 */
#include "menu/camp/LinkBonus.h"

#include "base/Format.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/Money.h"
#include "state/ControllerState.h"

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kMoney = 500;

struct WeaponBonus
{
    const char* name;
    int heroine;
};

// By the bit of the add-on.
constexpr WeaponBonus kWeapons[kAddOnWeaponRows.size()] = {
    {"エクスカリバー", 0},     {"ハナサクツエ", 6},
    {"まぐろハンマー", 1},     {"運命雷光刃", 3},
    {"マイクバズーカ", 5},     {"ルペナちゃんのﾚｲﾋﾟｱ＆ｼｰﾙﾄﾞ", 2},
    {"カセリちゃんちの鍵", 4}, {"ドラコニックドヴリンブルー", 0},
    {"氷の死神", 1},
};
constexpr int kAccessoryBit = 9;
constexpr int kAccessoryRows[] = {148, 150, 151, 159, 160};

bool HasAddOn(int bit)
{
    return g_addOnBits >> bit & 1;
}

LinkBonusNotice TellOfItem(const char* name, int heroine)
{
    return {name, "を取得しました！", "フィールドマップ探索中にも\n出現するようになります", heroine};
}

} // namespace

std::optional<LinkBonusNotice> GrantNextLinkBonus()
{
    BATTLESTATUS& party = g_battleStatus;
    ITEMSTORAGE& items = GetItemStorage();
    if (party.previousGameFound && !party.previousGameBonusGiven)
    {
        ReceiveMoney(kMoney);
        party.previousGameBonusGiven = true;
        return LinkBonusNotice{"前作連動特典", "", Format("エニグマタイトを%d個\n取得しました！", kMoney)};
    }

    for (int bit = 0; bit < std::ssize(kWeapons); ++bit)
    {
        const WeaponBonus& bonus = kWeapons[bit];
        const bool isDue = HasAddOn(bit) && !party.addOnWeaponsGiven[bit] && party.IsMember(bonus.heroine);
        const bool hasRoom = items.GetWeaponCount(bonus.heroine) < CItemShelf<WeaponItem>::kCapacity;
        // The checks before AddWeapon stop it from running for a weapon that is not due or has no
        // room. The mark is set only when AddWeapon succeeds, so a weapon that stays out is tried
        // again on the next call, and the loop meanwhile goes on to the others.
        if (isDue && hasRoom && items.AddWeapon(CreateWeaponItem(kAddOnWeaponRows[bit], 1, true)))
        {
            party.addOnWeaponsGiven[bit] = true;
            return TellOfItem(bonus.name, bonus.heroine);
        }
    }

    // One mark covers all five accessories, so they need five free places at once: with four free,
    // none is given.
    const bool hasRoom = items.GetCostumeCount() + std::ssize(kAccessoryRows) <= CItemShelf<CostumeItem>::kCapacity;
    if (!HasAddOn(kAccessoryBit) || party.addOnAccessoriesGiven || !hasRoom)
        return std::nullopt;
    for (const int row : kAccessoryRows)
        items.AddCostume(CreateCostumeItem(row, 1, true));
    party.addOnAccessoriesGiven = true;
    return TellOfItem("アイウェアセット", -1);
}
