/*
 * Changes the party for scripts: who belongs to it and who leads, the heroines' tension, the items
 * in the storage and the money. Nearly all of it lands in the shared g_battleStatus. Joining and
 * leaving update the membership first and then hand new roles to ChangeRoles, where a role below 0
 * is empty.
 */
#include "command/CampCommands.h"

#include "battle/unit/Meka.h"
#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/PartyRoles.h"
#include "menu/camp/TensionUpWindow.h"
#include "state/StateMap.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

// Heroine 3, for example, has the flags 254 and 255.
constexpr int kFirstBonusFlag = 248; // two for each heroine, set when she has had that bonus

// On a field the figures change at once. Those who stand in a battle play on.
void ChangeRoles(int leader, int partner)
{
    ChangeParty(leader, partner);
    if (!GetPlayerUnit())
        OnPlayersGone();
}

// A newcomer only fills a gap. She leads if nobody does, and becomes partner only if heroine 0
// leads alone; otherwise she is just marked as a member.
void PartyJoin(int heroine)
{
    const auto [leader, partner] = std::pair(g_battleStatus.leader, g_battleStatus.partner);
    if (!IsHeroine(heroine))
        return;
    g_battleStatus.heroines[heroine].isMember = true;
    if (leader < 0)
        ChangeRoles(heroine, partner);
    else if (leader == 0 && partner < 0 && heroine != 0)
        ChangeRoles(leader, heroine);
}

void PartyLeave(int heroine)
{
    // Both roles are copied first, as the choice below compares with who held them before.
    const auto [formerLeader, formerPartner] = std::pair(g_battleStatus.leader, g_battleStatus.partner);
    if (!IsHeroine(heroine))
        return;
    g_battleStatus.heroines[heroine].isMember = false;
    if (heroine != formerLeader && heroine != formerPartner)
        return;
    // When the leader goes, the partner moves up; std::max turns an empty partner, -1, into
    // heroine 0.
    const int leader = heroine == formerLeader ? std::max(formerPartner, 0) : formerLeader;
    int partner = 0;
    // Takes the lowest-numbered member who is neither the former partner nor the new leader. If 0
    // leads 2 and 2 leaves while 1 and 3 are members, 1 becomes partner. If nobody is left, the
    // count runs past the last heroine and the role becomes -1.
    while (partner < kHeroineCount &&
           (!g_battleStatus.IsMember(partner) || partner == formerPartner || partner == leader))
        ++partner;
    ChangeRoles(leader, IsHeroine(partner) ? partner : -1);
}

void ShowTensionUpWindow(int heroine)
{
    if (!IsHeroine(heroine))
        return;
    HeroineStatus& status = g_battleStatus.heroines[heroine];
    status.tensionLevel = std::min(status.tensionLevel + 1, BATTLESTATUS::kMaxTensionLevel);
    status.libido = 0;
    // Comes after the level and libido are set, so that the recalculation sees the new values.
    g_battleStatus.RecalcHeroine(heroine);
    // A replay repeats the change itself but not its window.
    if (!g_bStateReplay)
        ShowTensionUp(heroine);
}

bool IsHeroineBonusReady(int heroine)
{
    if (!IsHeroine(heroine))
        return false;
    const int level = g_battleStatus.heroines[heroine].tensionLevel;
    const int flag = kFirstBonusFlag + 2 * heroine;
    // The first bonus waits for level 5, the second for level 10 and the first flag. At level 10
    // with neither flag set, it is still the first that is ready. The flags are only read here.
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
    // The sum is made in 64 bits, so it can't overflow before it is clamped. Debt is allowed: 100
    // less 300 leaves -200, if the limit permits.
    g_battleStatus.money = static_cast<std::int32_t>(std::clamp(g_battleStatus.money + amount, -most, most));
}

void AddEnigmatite(int amount)
{
    ChangeMoney(amount);
}

void SubEnigmatite(int amount)
{
    // Widened before the sign changes, since the lowest int has no positive counterpart.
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
