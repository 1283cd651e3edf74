/*
 * Writes the state of a battle play into bytes, ends or changes the play, reads the bytes back and
 * looks whether the scene is there again. SetScene builds a scene with something of each kind, and
 * Save and Load turn it into bytes and back. Further tests read older, damaged and cut blocks. The
 * last one goes through the whole saved game, where a refused load has to bring back the scene
 * that was running.
 */
#include "command/BattleCommandFixture.h"

#include "battle/rule/BattleEventManager.h"
#include "battle/rule/EncountManager.h"
#include "battle/script/BattleSave.h"
#include "battle/stage/Camera.h"
#include "dressup/model/DressUpUnit.h"
#include "game/SceneState.h"
#include "game/SceneSteps.h"
#include "game/save/History.h"
#include "state/StateMap.h"
#include "waza/asset/SpriteGroupManager.h"

#include <random>

namespace
{

class BattleSave : public BattleCommandFixture
{
protected:
    using Bytes = std::vector<std::uint8_t>;

    ~BattleSave() override
    {
        // These lists are global and the last test fills them. Left as they are, they would act on
        // the scenes of later tests.
        g_slotParts.clear();
        g_sceneResetSteps.clear();
        g_sceneRebuildSteps.clear();
    }

    // Something of everything, in the middle of a walk.
    static void SetScene()
    {
        Call("LoadBattleMap", {22, 0, 0});
        Spawn(kLeaderUnitId, 500, kLeaderGroup, Side::Player);
        Call("ApplyPlayerStatus", {kLeaderUnitId, 0});
        Call("Char_SetItem", {kLeaderUnitId, 10000});
        Spawn(1, 1500);
        Call("SetUnitHp", {1, 33});
        Call("Meka_AddAlgo1", {1, 1300, kKeep, MoveKind::Walk, 4, 1});
        Call("AlgoStart", {1, -1});
        // Made but not spawned, so a record without a unit on the field has to be saved too.
        Call("CreateUnit", {2, Side::Enemy, kSmallFoe, 13});
        Call("CreateMapObj", {5, 8, 0, 900, kFloor, 0, 0});
        Call("EntryMapObj", {5});
        Call("CreateEffect", {7, 0, 15, -1, 2, 0});
        Call("Effect_FollowUnit", {7, 1, -1, 0, 0, 0});
        Call("AddEncountC", {0, 30, 2, 0, kFloor, 0, 1});
        Call("AddBattleEvent", {50, 0, BattleCondition::UnitDown, kLeaderUnitId, 0, 60});
        Call("LockCamera", {1});
        Call("SetScriptSwitchA", {1});
        // Twenty frames bring unit 1 on its way but not to 1300, and the encounter is still
        // pending.
        Run(20);
    }

    static Bytes Save()
    {
        Bytes bytes;
        CFile file(bytes);
        WriteBattleScriptState(file);
        return bytes;
    }

    static bool Load(const Bytes& bytes)
    {
        CFile file;
        file.OpenMemory(bytes);
        const bool isLoaded = ReadBattleScriptState(file);
        // Reading only asks for maps, units and models. The loaders have to finish before anyone
        // looks at the scene.
        Flush();
        return isLoaded;
    }
};

TEST_F(BattleSave, TheSceneComesBackAsItWas)
{
    SetScene();
    const int x = Call("Meka_GetX", {1});
    const Bytes saved = Save();
    Call("EndBattleMode");
    // Wiped by hand, so that the 1 found below can only have come out of the saved bytes.
    g_scriptSwitches = {};
    ASSERT_TRUE(Load(saved));

    EXPECT_EQ(m_opMap->GetMapIndex(), 22);
    EXPECT_EQ(g_scriptSwitches.contact, 1);
    EXPECT_EQ(Call("Meka_GetX", {1}), x);
    EXPECT_EQ(Call("GetUnitHp", {1}), 33);
    EXPECT_TRUE(Call("UnitRecordExists", {2}) && !Call("ScriptUnitIsSpawned", {2}));
    ASSERT_TRUE(GetPlayerUnit());
    EXPECT_EQ(GetPlayerUnit()->m_model.unit->GetSlotItem(2), 10000);
    EXPECT_EQ(Call("MapObj_GetHpPercent", {5}), 100);
    EXPECT_EQ(m_opCamera->GetLockedObject(), CBattleCommon::FindBattleUnitById(1));
    EXPECT_EQ(m_lpEncountManager->CountPending(), 1);

    // It keeps its pose and its list, which the script has to start again.
    Run(5);
    EXPECT_EQ(CBattleCommon::FindBattleUnitById(1)->m_motionNo, MotionNo::Sprite);
    Call("AlgoStart", {1, -1});
    Call("BattleRequest1", {1});
    EXPECT_LT(RunWhileWaiting(), 100);
    EXPECT_EQ(Call("Meka_GetX", {1}), 1300);
    // The emitter was saved as well and makes new effects.
    EXPECT_GT(GetObjectsOfType(ObjectType::Effect).GetCount(), 0);
}

TEST_F(BattleSave, OnlyAMoveThatIsNotOverBeginsAgain)
{
    const auto isMoving = [] { return CBattleCommon::FindBattleUnitById(1)->IsInWaza(); };
    Call("LoadBattleMap", {22, 0, 0});
    Spawn(1, 1500);
    Call("Meka_AddAlgo17Index", {1, 0});
    Call("AlgoStart", {1, -1});
    Run(3);
    ASSERT_TRUE(isMoving());
    const Bytes during = Save();
    // The limit of 600 frames keeps a move without end from hanging the test, and the ASSERT
    // behind it reports that.
    for (int frame = 0; frame < 600 && isMoving(); ++frame)
        Run(1);
    ASSERT_FALSE(isMoving());
    const Bytes after = Save();

    for (const Bytes* saved : {&during, &after})
    {
        Call("EndBattleMode");
        ASSERT_TRUE(Load(*saved));
        Run(3);
        // Loaded from the bytes taken during the move, the unit is in a move again after three
        // frames. From the later bytes it stays still.
        EXPECT_EQ(isMoving(), saved == &during);
    }
}

TEST_F(BattleSave, WhatAScriptHasLoadedForAMoveIsThereAgain)
{
    constexpr int kWisp = 49; // no battle has loaded it
    const auto isLoaded = [] { return g_spriteGroupManager->GetSprite(kWisp) != nullptr; };
    g_wazaGroupManager->LoadGroup(0); // it keeps the new move
    const int move = AddMove("0-99 Sprite 49,0,0");
    Call("LoadAnvelt", {0, move});
    Call("LoadAnvelt", {0, move});
    // Both loads are in the saved bytes as a count, so after loading the first release must leave
    // the sprites there and the second must free them.
    const Bytes saved = Save();
    Call("EndBattleMode");
    ASSERT_FALSE(isLoaded());
    ASSERT_TRUE(Load(saved));
    for (const bool staysLoaded : {true, false})
    {
        Call("ReleaseAnvelt", {0, move});
        EXPECT_EQ(isLoaded(), staysLoaded);
    }
}

// The first kept no assets of moves, the second not who is still to come.
TEST_F(BattleSave, EarlierVersionsCanBeRead)
{
    // No moves are loaded and nobody is to come, so both later additions are a single number each
    // at the end of the block.
    const Bytes saved = Save();
    for (const auto& [version, missingNumbers] : {std::pair{1, 2}, {2, 1}})
    {
        Bytes older = saved;
        // The first byte is the version. Version 1 loses the last two numbers, 8 bytes, and
        // version 2 the last one, 4 bytes.
        older[0] = version;
        older.resize(older.size() - missingNumbers * sizeof(std::int32_t));
        EXPECT_TRUE(Load(older)) << version;
    }
}

TEST_F(BattleSave, TheHeroineOfTheDungeonIsKnownAgain)
{
    constexpr int kDungeonCharacter = 63;
    g_gameMode = GameMode::Diravi;
    Call("SetLeaderChar", {kDungeonCharacter});
    const Bytes saved = Save();
    // Another mode is set before loading, so the block has to bring its own. The character is
    // taken for heroine 0 only in the mode of the dungeon, so the mode must be known before the
    // leader is.
    g_gameMode = GameMode::Story;
    ASSERT_TRUE(Load(saved));
    EXPECT_EQ(g_gameMode, GameMode::Diravi);
    EXPECT_EQ(CBattleCommon::g_battleStatus.battleLeader, 0);
}

TEST_F(BattleSave, WithoutABattleItEndsTheRunningOne)
{
    Call("EndBattleMode");
    // Saved after the battle mode has ended, this block says that there is no battle.
    const Bytes saved = Save();
    EnterBattlePlay();
    SetScene();
    ASSERT_TRUE(Load(saved));
    EXPECT_FALSE(g_battleModeReady || m_opMap);
    EXPECT_TRUE(g_unitRecords.empty());
}

TEST_F(BattleSave, ADamagedBlockLoadsWithoutHarmOrLeavesNoBattle)
{
    SetScene();
    const Bytes saved = Save();
    // A fixed seed gives the same damage on each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 80; ++round)
    {
        Bytes damaged = saved;
        const bool isCut = round % 5 == 0;
        // The length lies between 1 and one byte less than the whole, so a cut block is neither
        // empty nor complete.
        if (isCut)
            damaged.resize(1 + random() % (saved.size() - 1));
        // The other rounds get four changed bytes. Half of them become 0xFF on average, which
        // makes counts and numbers negative or huge.
        for (int i = 0; !isCut && i < 4; ++i)
            damaged[random() % damaged.size()] = random() % 2 ? 0xFF : random();
        if (Load(damaged))
        {
            // Changed bytes may still make a scene that can be read, but a cut block must be
            // refused.
            EXPECT_FALSE(isCut) << damaged.size();
            Run(5);
            // A scene that was accepted has to hold together well enough to run and to be saved
            // again.
            Save();
        }
        else
        {
            EXPECT_FALSE(g_battleModeReady);
            EXPECT_EQ(GetAllBattleObjects().GetCount(), 0);
        }
    }
    // Eighty damaged loads must not have left anything behind that keeps a good block from
    // loading.
    EXPECT_TRUE(Load(saved));
}

TEST_F(BattleSave, ARefusedGameLeavesTheRunningSceneAsItWas)
{
    g_slotParts = {g_partyPart, g_battlePart};
    g_sceneResetSteps = {{"", ReleaseBattleScene}};
    g_sceneRebuildSteps = {{"", RebuildWaits}, {"", RebuildBattle}};

    // Another scene, which is read almost to its end.
    Call("LoadBattleMap", {25, 0, 0});
    Spawn(9, 700, kGuardian);
    HISTORYENTRY damaged = TakeGame();
    Bytes parts;
    CFile whole(parts);
    WriteParts(whole, g_slotParts);
    parts.resize(parts.size() - 6);
    // The cut is made before packing, so the block unpacks without complaint and the lack shows
    // only when the last part is read.
    damaged.gameData = CPackedBlock::Pack(parts);
    Call("EndBattleMode");

    EnterBattlePlay();
    SetScene();
    const int x = Call("Meka_GetX", {1});
    // The script is waiting when the load is refused, so the wait has to be rebuilt together with
    // the scene.
    Call("BattleRequest1", {1});
    ASSERT_FALSE(RestoreGame(damaged));
    Flush();

    EXPECT_EQ(m_opMap->GetMapIndex(), 22);
    EXPECT_FALSE(Call("UnitRecordExists", {9}));
    // The damaged game had asked for the group of its unit 9. That request must be taken back with
    // the rest.
    EXPECT_EQ(m_lpScriptManager->GetGroupCount(kGuardian), 0);
    EXPECT_EQ(Call("Meka_GetX", {1}), x);
    EXPECT_EQ(Call("GetUnitHp", {1}), 33);
    EXPECT_EQ(Call("MapObj_GetHpPercent", {5}), 100);
    EXPECT_EQ(m_opCamera->GetLockedObject(), CBattleCommon::FindBattleUnitById(1));
    EXPECT_EQ(m_lpEncountManager->CountPending(), 1);
    EXPECT_EQ(g_scriptSwitches.contact, 1);
    EXPECT_TRUE(GetPlayerUnit());
    // The wait refers to a unit that was made anew, so it must find its end and not hang.
    EXPECT_LT(RunWhileWaiting(), 10);
}

} // namespace
