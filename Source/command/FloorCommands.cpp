/*
 * Opens the floor select for scripts and answers what they ask about floors. g_selectStage holds
 * the screen, and opening releases the former one first.
 */
#include "command/FloorCommands.h"

#include "challenge/floors/SelectStage.h"
#include "engine/script/CommandTable.h"
#include "game/FieldTables.h"
#include "game/SceneSteps.h"
#include "ui/ObjectManager.h"

namespace
{

// In place of the one that is there.
template <bool IsAfterRun>
void OpenSelectStage()
{
    ReleaseFloorSelect({});
    g_selectStage = RegisterObject(std::make_unique<CISelectStage>(IsAfterRun));
}

} // namespace

void AddFloorCommands()
{
    AddCommands({
        {831, OpenSelectStage<false>},
        {832, OpenSelectStage<true>},
        {833, GetFloorNo},
        {834, GetBossRowCount},
    });
}

// The reset's content isn't read, which is why OpenSelectStage can pass an empty one.
void ReleaseFloorSelect(const SceneReset&)
{
    if (g_selectStage)
        g_selectStage->Release();
}
