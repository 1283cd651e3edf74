/*
 * Lets scripts run the combo trial and open or close gauges. The trial lives in g_comboTurn from
 * its creation to its deletion; between the two, moves can be added and plates cleared.
 */
#include "command/battle/BattleCommands.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/ComboTurn.h"
#include "engine/script/CommandTable.h"

namespace
{

void CreateComboTrial()
{
    // A trial that is already there is kept with its moves; for a fresh one, delete it first.
    if (!g_comboTurn)
        g_comboTurn = std::make_unique<CComboTurn>();
}

void DeleteComboTrial()
{
    g_comboTurn.reset();
}

void AddTrialMove(int slot)
{
    if (g_comboTurn)
        g_comboTurn->AddMove(slot);
}

void ClearTrialPlates()
{
    if (g_comboTurn)
        g_comboTurn->ReleaseAll();
}

void ShowAnveltGauge(int y)
{
    GetGaugeManager().OpenAnveltGauge(y, -1, false, true);
}

void CloseMainGauge()
{
    // With no gauge manager there is nothing to close.
    if (m_opGaugeManager)
        m_opGaugeManager->CloseMainGauge(true);
}

} // namespace

void AddHudCommands()
{
    AddCommands({
        {702, CreateComboTrial},
        {703, DeleteComboTrial},
        {704, AddTrialMove},
        {705, ClearTrialPlates},
        {794, ShowAnveltGauge},
        {795, CloseMainGauge},
    });
}
