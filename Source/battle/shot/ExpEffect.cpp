/*
 * Pays a coin's money into the party's account at the moment the coin is released, whatever ended
 * it. SetCoin picks the size, and so the amount, beforehand; a coin made without a parent has no
 * owner unit and inherits no attack.
 */
#include "battle/shot/ExpEffect.h"

#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"

#include <algorithm>

namespace
{

void Pay(int amount)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    party.AddMoney(0, amount);
    if (party.moneyStatistics != PartySave::kCountMoney)
        return;
    // Diravi mode keeps its own counts at index 1; other modes share index 0.
    MoneyStatistics& counts = party.moneyCounts[g_gameMode == GameMode::Diravi ? 1 : 0];
    counts.total += amount;
    counts.shortTotal += amount;
    counts.running += amount;
    counts.mostRunning = std::max(counts.mostRunning, counts.running);
}

} // namespace

CExpEffect::CExpEffect(const CBattleObjectParam& param) : CBattleObject(param, ObjectType::Coin)
{
    if (!param.parent)
        return;
    SetLink(Link::Owner, param.parent->GetOwnerUnit());
    InheritAttack(*param.parent);
}

void CExpEffect::SetCoin(bool paysOut, int size)
{
    m_paysOut = paysOut;
    m_nSize = std::clamp(size, 0, kSizeCount - 1);
}

bool CExpEffect::IsPlayerControlled() const
{
    return GetOwnerUnit() && GetOwnerUnit()->IsPlayerControlled();
}

void CExpEffect::Release()
{
    // Without this test a second release would pay again.
    if (IsReleased())
        return;
    if (m_paysOut && g_gameMode != GameMode::Checker)
        Pay(kValues[m_nSize]);
    CBattleObject::Release();
}
