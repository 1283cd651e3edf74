/*
 * Ties the field's gauges to one object: showing opens the leader's main gauge, the stock and
 * experience gauge and the achievement gauge. The main gauge needs a field manager, a leader and
 * that leader's battle record; the others open without them. Hide closes the achievement gauge
 * itself and leaves the rest to Close.
 */
#include "fieldmap/overlay/Info.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/overlay/AchievementGauge.h"
#include "fieldmap/unit/Unit.h"

namespace fieldmap
{

void CInfo::Show()
{
    const CUnit* leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    CGaugeManager& gauges = GetGaugeManager();
    if (::CUnit* record = leader ? leader->FindBattleRecord() : nullptr)
    {
        gauges.OpenMainGaugeAt(CGaugeManager::Player, *record, true);
        gauges.RefreshMainGauge();
    }
    gauges.OpenStockExpGauge(true);
    OpenAchievementGauge(true);
}

void CInfo::Hide()
{
    CloseAchievementGauge(true);
    Close();
}

void CInfo::Close()
{
    if (!m_opGaugeManager)
        return;
    m_opGaugeManager->CloseMainGauge(true);
    m_opGaugeManager->CloseStockExpGauge(true);
}

} // namespace fieldmap
