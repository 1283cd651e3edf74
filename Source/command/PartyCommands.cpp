#include "command/CampCommands.h"

#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/camp/TensionUpWindow.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFirstBonusFlag = 248; // two for each heroine, set when she has had that bonus

void PartyJoin(int heroine)
{
    BATTLESTATUS& party = g_battleStatus;
    if (!IsHeroine(heroine))
        return;
    party.heroines[heroine].isMember = true;
    if (party.leader < 0)
        party.leader = heroine;
    else if (party.leader == 0 && party.partner < 0 && heroine != 0)
        party.partner = heroine;
}

void PartyLeave(int heroine)
{
    BATTLESTATUS& party = g_battleStatus;
    if (!IsHeroine(heroine))
        return;
    party.heroines[heroine].isMember = false;
    if (heroine == party.leader)
        party.leader = std::max(party.partner, 0);
    else if (heroine != party.partner)
        return;
    const int former = std::exchange(party.partner, -1);
    for (int other = 0; other < kHeroineCount && party.partner < 0; ++other)
        if (party.IsMember(other) && other != former && other != party.leader)
            party.partner = other;
}

void ShowTensionUpWindow(int heroine)
{
    if (!IsHeroine(heroine))
        return;
    HeroineStatus& status = g_battleStatus.heroines[heroine];
    status.tensionLevel = std::min(status.tensionLevel + 1, BATTLESTATUS::kMaxTensionLevel);
    status.libido = 0;
    g_battleStatus.RecalcHeroine(heroine);
    if (!g_bStateReplay)
        RegisterObject(std::make_unique<CTensionUpWindow>(heroine));
}

bool IsHeroineBonusReady(int heroine)
{
    if (!IsHeroine(heroine))
        return false;
    const int level = g_battleStatus.heroines[heroine].tensionLevel;
    const int flag = kFirstBonusFlag + 2 * heroine;
    return !GetScriptFlag(flag) ? level >= 5 : !GetScriptFlag(flag + 1) && level >= 10;
}

void AddWeaponItem(int row, int level, bool isNew)
{
    GetItemStorage().AddWeapon(CreateWeaponItem(row, level, isNew));
}

void AddCommandItem(int row, int level, bool isNew)
{
    GetItemStorage().AddCommand(CreateCommandItem(row, level, isNew));
}

void AddCostumeItem(int row, int level, bool isNew)
{
    GetItemStorage().AddCostume(CreateCostumeItem(row, level, isNew));
}

// Scripts may take more than there is.
void ChangeMoney(std::int64_t amount)
{
    constexpr std::int64_t most = BATTLESTATUS::kMaxMoney;
    g_battleStatus.money = static_cast<std::int32_t>(std::clamp(g_battleStatus.money + amount, -most, most));
}

void AddEnigmatite(int amount)
{
    ChangeMoney(amount);
}

void SubEnigmatite(int amount)
{
    ChangeMoney(-std::int64_t{amount});
}

int GetEnigmatite()
{
    return g_battleStatus.money;
}

} // namespace

void AddPartyCommands()
{
    AddCommands({
        {462, PartyJoin},
        {463, PartyLeave},
        {784, ShowTensionUpWindow},
        {785, IsHeroineBonusReady},
        {791, AddWeaponItem},
        {792, AddCommandItem},
        {793, AddCostumeItem},
        {796, AddEnigmatite},
        {797, SubEnigmatite},
        {798, GetEnigmatite},
    });
}
