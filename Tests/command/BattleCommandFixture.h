#pragma once

#include "battle/mode/BattleFixture.h"
#include "command/battle/BattleCommands.h"
#include "engine/script/CallCommand.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"

// Battle play on the bare map, with the commands of scripts.
class BattleCommandFixture : public BattleFixture
{
protected:
    static constexpr int kAll = -999;
    static constexpr int kKeep = -998;
    static constexpr int kOwnSpeed = -999;

    BattleCommandFixture()
    {
        if (!FindCommand(469))
            AddBattleCommands();
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Run;
    }

    static CMeka& Spawn(int id, int x, int group = kSmallFoe, int team = Side::Enemy)
    {
        Call("RequestUnitGroup", {group, MekaAssets::kAllMotions, -1, -1});
        Call("CreateAndSpawnUnit", {id, team, group, CUnit::kRelativeTension, x, kFloor, 0, 90});
        Flush();
        return *CBattleCommon::FindBattleUnitById(id);
    }

    // Answers the frames that it took; `limit` when the script still waits.
    static int RunWhileWaiting(int limit = 600)
    {
        int frames = 0;
        for (; frames < limit && g_nWaitWord != WaitWord::Run; ++frames)
            Run(1);
        return frames;
    }
};
