#include "command/CheckerCommands.h"

#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResult.h"
#include "engine/script/CommandTable.h"
#include "ui/ObjectManager.h"

#include <memory>

namespace
{

// The records belong to no save: going back in the story must not count a run again.
void ShowCheckerResult()
{
    if (!g_bStateReplay)
        RegisterObject(std::make_unique<CCheckerResult>());
}

void CountCheckerPlay()
{
    if (!g_bStateReplay)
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
