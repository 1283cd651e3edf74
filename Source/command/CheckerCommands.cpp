/*
 * Gives scripts four numbered commands for the checker: one opens its result screen, one counts a
 * play of the current stage, and two answer totals from the shared CCheckerRecords.
 */
#include "command/CheckerCommands.h"

#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResult.h"
#include "engine/script/CommandTable.h"
#include "ui/ObjectManager.h"

#include <memory>

namespace
{

void ShowCheckerResult()
{
    // The screen is handed over with its ownership, so nothing here keeps or frees it.
    RegisterObject(std::make_unique<CCheckerResult>());
}

void CountCheckerPlay()
{
    CCheckerRecords::GetInstance().CountPlay(GetCurrentCheckerStage());
}

int GetCheckerTotalPlays()
{
    return CCheckerRecords::GetInstance().GetTotalPlays();
}

int GetCheckerClearedStages()
{
    return CCheckerRecords::GetInstance().GetStagesWithSecondCount();
}

} // namespace

void AddCheckerCommands()
{
    AddCommands({
        {827, ShowCheckerResult},
        {828, CountCheckerPlay},
        {829, GetCheckerTotalPlays},
        {830, GetCheckerClearedStages},
    });
}
