/*
 * Calls script commands of battle play by name and compares what they return with what they leave
 * on the field. A battle play is running when a test begins. Call works at once and Run lets
 * frames pass, so what units, effects and waits make of a command is looked at after Run.
 * RunWhileWaiting gives back how many frames the script still waited, or its limit if the wait did
 * not end. The tests with senseless numbers share CallAll, which sends one pair of numbers through
 * a long row of commands. Unit records and the status of the heroines are global, so the steps
 * within a test build on one another.
 */
#include "command/BattleCommandFixture.h"

#include "TraceNotes.h"
#include "battle/mode/FightManager.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/script/BattleSave.h"
#include "battle/stage/Camera.h"
#include "command/CampCommands.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"
#include "game/party/PartyRoles.h"
#include "host/Text.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/unit/MekaGroupManager.h"

#include <climits>

namespace
{

using BattleCommands = BattleCommandFixture;
using testing::ElementsAre;

// The two ranges include their ends, and 477 is a gap in the first: 705 and 813 pass, 477 and 706
// do not.
bool IsBattleCommand(int id)
{
    return (id >= 469 && id <= 705 && id != 477) || (id >= 813 && id <= 824);
}

// All but those that begin and end battle play, each with the same number for all arguments behind the first.
void CallAll(int first, int others, const std::function<void(const CommandInfo&, int)>& check)
{
    for (const auto list : kCommandLists)
    {
        for (const CommandInfo& command : list)
        {
            // 469 to 471 and 480 pass IsBattleCommand and have to be dropped here, or the battle
            // play would change under the commands that follow.
            if (!IsBattleCommand(command.id) || command.id <= 471 || command.id == 480)
                continue;
            SCOPED_TRACE(command.name);
            const ScriptCommand* const bound = FindCommand(command.id);
            // A failed ASSERT leaves CallAll and not the test that called it, so the rest of the
            // commands would go uncalled while the test runs on.
            ASSERT_NE(bound, nullptr);
            // The binding knows how many arguments it takes. With first 1 and others -1, a command
            // of three gets 1, -1, -1, and one without arguments gets an empty list, which has no
            // place for first.
            std::vector<ScriptValue> arguments(bound->run.GetKinds().size(), others);
            if (!arguments.empty())
                arguments[0] = first;
            check(command, bound->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetInt());
        }
    }
}

TEST_F(BattleCommands, OutsideBattlePlayNothingIsMadeAndNobodyWaits)
{
    Call("EndBattleMode");
    Flush();
    // The check runs right after each command, so a command that makes the script wait is named by
    // the trace, not found at the end.
    CallAll(1, 1, [](const CommandInfo&, int) { EXPECT_EQ(g_nWaitWord, WaitWord::Run); });
    // Adventure mode is no battle play either: after two frames there are still no objects, no map
    // and no battle.
    Call("SetBattleMode", {BattleMode::Adventure, -1});
    Run(2);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_EQ(GetAllBattleObjects().GetCount(), 0);
    EXPECT_FALSE(m_opMap || m_opBattle);
    // -999 is the answer for a unit that does not exist, so a script can tell it from a unit with
    // 0 hit points.
    EXPECT_EQ(Call("GetUnitHp", {1}), -999);
    EXPECT_EQ(Call("GetBattleOutcome"), -1);
}

TEST_F(BattleCommands, WhoLeavesThePartyFightsThisFightToItsEnd)
{
    // The command table outlasts a single test, so the party commands are added only if 463 is not
    // bound yet.
    if (!FindCommand(463))
        AddPartyCommands();
    Call("PartyJoin", {3});
    AddPlayer(1000);
    // With a player unit on the field the departure is put off: heroine 0 keeps her place until
    // ResetBattle, and then 3 moves up.
    Call("PartyLeave", {0});
    EXPECT_EQ(GetHeroineInBattle(0), 0);
    Call("ResetBattle", {0}); // a walk goes on with the others
    EXPECT_EQ(GetHeroineInBattle(0), 3);

    Call("PartyJoin", {0});
    // ResetBattle has taken the fighters away, so this departure counts at once and needs no
    // second reset.
    Call("PartyLeave", {3}); // nobody is fighting
    EXPECT_EQ(GetHeroineInBattle(0), 0);
}

TEST_F(BattleCommands, ANewBattlePlayFindsEverybodyWellUnlessAScriptRemembers)
{
    HeroineStatus& heroine = CBattleCommon::g_battleStatus.heroines[3];
    // Heroine 3 is hurt before anything is remembered: 500 hit points, and 60 that she can
    // recover.
    CBattleCommon::g_battleStatus.SetHp(3, 500, 60);
    Call("SaveAssignments", {3});
    // Starting battle play fills her up to her maximum. SaveAssignments must come before it, or
    // there would be nothing but full health to remember.
    Call("StartBattleMode", {0, 0});
    EXPECT_EQ(heroine.GetHp(), heroine.hp);
    Call("RestoreAssignments", {kAll});
    EXPECT_EQ(std::pair(heroine.GetHp(), heroine.GetRecoverableHp()), std::pair(500, 60));
}

TEST_F(BattleCommands, NumbersThatNameNothingDoNoHarm)
{
    // The row has small negative numbers, one too large for an id, and both ends of int, where a
    // careless sum or negation overflows.
    for (const int number : {-1, -5, 77777, INT_MAX, INT_MIN})
    {
        CallAll(number, number, [](const CommandInfo&, int) {
            Run(1);
            // Fewer than five frames means that the wait ended by itself. A command that waits for
            // a unit nobody has made would use up the limit and return 5.
            EXPECT_LT(RunWhileWaiting(5), 5);
        });
        EXPECT_TRUE(g_unitRecords.empty());
    }
}

TEST_F(BattleCommands, WhoeverMakesTheGameIsToldOfAMapOrUnitGroupThatThereIsNot)
{
    const TraceNotes notes;
    Call("LoadBattleMap", {999, 0, 0});
    for (const int group : {500, -2 /* there is no partner */, kSmallFoe})
        Call("RequestUnitGroup", {group, 0, -2, -1});
    // ElementsAre wants exactly these two notes in this order, so -2 and kSmallFoe must pass
    // without one. Take also empties the list for the checks below.
    EXPECT_THAT(notes.Take(), ElementsAre("there is no battle map 999", "there is no unit group 500"));

    // Whoever only stands about has no algorithms. That is no fault, unless the script names one.
    const auto isOfAlgorithm = testing::HasSubstr(host::ToUtf8("存在しないアルゴリズム番号"));
    // kNone gives the unit no assets, so it stands there without algorithms.
    CMeka& bystander = AddUnit(kGuardian, Side::Enemy, 1000, 1, MekaAssets::kNone);
    bystander.ChangeMekaGroup(kGuardian);
    EXPECT_THAT(notes.Take(), testing::Not(testing::Contains(isOfAlgorithm)));
    bystander.SelectCpuAlgorithm(3);
    EXPECT_THAT(notes.Take(), ElementsAre(isOfAlgorithm));
}

TEST_F(BattleCommands, AnyValueForAUnitDoesNoHarm)
{
    for (const int value : {0, -1, kKeep, INT_MAX, INT_MIN})
    {
        // Unit 1 exists here, so the values get past the search for the unit and reach the code
        // that uses them.
        CallAll(1, value, [](const CommandInfo& command, int) {
            // Commands that add to the list of a unit do nothing with their values until it is
            // started. The two frames let the unit try them.
            Call("AlgoStart", {1, -1});
            Run(2);
            // A command may have left the script waiting for something that does not come, so the
            // wait is lifted by hand before the next one.
            g_nWaitWord = WaitWord::Run;
            if (command.id < 531)
                return;
            // The command may have deleted or changed unit 1. The old one has to go first, because
            // an id that is in use is not given again.
            Call("DeleteUnit", {kAll});
            Call("CreateAndSpawnUnit", {1, Side::Enemy, kSmallFoe, 13, 1000, kFloor, 0, 90});
            Call("CreateEffect", {1, 0, 15, -1, 1, 0});
        });
        // Leaving and entering battle play keeps the damage done with one value from reaching the
        // round of the next.
        Call("EndBattleMode");
        EnterBattlePlay();
    }
}

TEST_F(BattleCommands, AnIdIsGivenOnce)
{
    const CMeka& first = Spawn(1, 500);
    // Id 1 is taken, so both ways of making a unit leave the first one alone: there is still one
    // record, and it leads to the same object.
    Call("CreateAndSpawnUnit", {1, Side::Enemy, kGuardian, 13, 900, kFloor, 0, 90});
    Call("CreateUnit", {1, Side::Enemy, kGuardian, 13});
    EXPECT_EQ(g_unitRecords.size(), 1u);
    EXPECT_EQ(CBattleCommon::FindBattleUnitById(1), &first);
}

TEST_F(BattleCommands, UnitsAreDeletedByTheirRole)
{
    // Starts afresh for each key with the player as 1, a companion on the player's side as 2 and
    // an enemy as 3, and returns the ids that outlive the deletion. "13" means that 2 was deleted.
    const auto remaining = [](int key) {
        Call("DeleteUnit", {kAll});
        Spawn(1, 300, kLeaderGroup, Side::Player);
        Call("ApplyPlayerStatus", {1, 0});
        Spawn(2, 600, kSmallFoe, Side::Player);
        Spawn(3, 900);
        Call("DeleteUnit", {key});
        std::string ids;
        for (const int id : {1, 2, 3})
            ids += Call("UnitRecordExists", {id}) ? std::to_string(id) : "";
        return ids;
    };
    // -1 stands for the player, -2 for the partner, -3 for the others on the player's side and -4
    // for the enemies. There is no partner here, so -2 deletes nobody.
    EXPECT_EQ(remaining(-1), "23");
    EXPECT_EQ(remaining(-2), "123");
    EXPECT_EQ(remaining(-3), "13");
    EXPECT_EQ(remaining(-4), "12");
    EXPECT_EQ(remaining(2), "13");

    // This takes the unit off the field but keeps its record, so SpawnUnit can bring the same id
    // back at another place.
    Call("DeleteBattleUnits", {3});
    EXPECT_TRUE(Call("UnitRecordExists", {3}));
    EXPECT_FALSE(Call("ScriptUnitIsSpawned", {3}));
    Call("SpawnUnit", {3, 700, kFloor, 0, 90});
    EXPECT_EQ(Call("Meka_GetX", {3}), 700);
}

TEST_F(BattleCommands, HitPoints)
{
    Spawn(1, 500);
    Call("SetUnitMaxHp", {1, 1000});
    Call("SetUnitHpPercent", {1, 50});
    EXPECT_EQ(Call("GetUnitHp", {1}), 500);
    // The percentage does not refer to the 1000 set above, which would give 100. Ten percent make
    // 200 here, and the 500 hit points are cut down to the new maximum.
    Call("SetUnitMaxHpPercent", {1, 10});
    EXPECT_EQ(Call("GetUnitMaxHp", {1}), 200);
    EXPECT_EQ(Call("GetUnitHp", {1}), 200);
    // Whom a blow has hurt is not healed by a lower maximum.
    CBattleCommon::FindBattleUnitById(1)->AddHp(-150, true);
    // 200 less the blow of 150 leaves 50, which lies below the new maximum of 100 and so stays as
    // it is.
    Call("SetUnitMaxHp", {1, 100});
    EXPECT_EQ(Call("GetUnitHp", {1}), 50);
    Call("SetUnitMaxHp", {1, 200});
    Call("SetUnitHp", {1, 1});
    // 1 of 200 is half a percent. One command reports 1, so that a living unit does not look dead,
    // and the other cuts it off to 0.
    EXPECT_EQ(Call("GetUnitHpPercent", {1}), 1);
    EXPECT_EQ(Call("Meka_GetHpPercent", {1}), 0);
}

TEST_F(BattleCommands, AGroupStaysUntilEachRequestIsReleased)
{
    const CMekaGroup& group = *FindMekaGroup(kGuardian);
    for (int i = 0; i < 2; ++i)
        Call("RequestUnitGroup", {kGuardian, 127, -1, -1});
    // The requests are carried out before the first release, so that the counting is tried on a
    // group that is really there.
    Call("FlushLoaders");
    // Two requests were made, so one release leaves the group in use. The second empties it by the
    // next frame.
    Call("ReleaseUnitGroup", {kGuardian, 127, -1, -1});
    Run(1);
    EXPECT_GT(group.GetWazaCount(), 0);
    Call("ReleaseUnitGroup", {kGuardian, 127, -1, -1});
    Run(1);
    EXPECT_EQ(group.GetWazaCount(), 0);
}

TEST_F(BattleCommands, AUnitGoesThroughItsListWhileTheScriptWaits)
{
    const CMeka& unit = Spawn(1, 1000);
    // The first entry walks to the place 900, the last one dashes 300 on from wherever the unit is
    // by then: 900 + 300 = 1200.
    Call("Meka_AddAlgo1", {1, 900, kKeep, MoveKind::Walk, kOwnSpeed, 1});
    Call("Meka_AddAlgo30", {1, 10});
    Call("Meka_AddAlgo2", {1, 300, kKeep, MoveKind::Dash, 10, 1});
    // Filling the list does not start it, so five frames leave the unit where it was.
    Run(5);
    EXPECT_EQ(unit.m_nX, 1000);

    Call("AlgoStart", {1, -1});
    Run(20);
    EXPECT_EQ(unit.m_motionNo, MotionNo::Walk);
    EXPECT_LT(unit.m_nX, 1000);
    // This wait ends with the list. The one below lasts until the unit stands again, since the end
    // of the dash can outlive the last entry.
    Call("BattleRequest1", {1});
    EXPECT_LT(RunWhileWaiting(), 200);
    EXPECT_EQ(unit.m_nX, 1200);
    EXPECT_TRUE(IsFacingRight(unit.GetDirection()));
    Call("BattleRequest2", {1});
    EXPECT_LT(RunWhileWaiting(), 100);
    EXPECT_EQ(unit.m_motionNo, MotionNo::Stand);
}

TEST_F(BattleCommands, ALoopRunsItsCountAndCanBeEnteredAgain)
{
    const CMeka& unit = Spawn(1, 1000);
    // Each pass of this entry moves the unit by 10. The first loop goes back to it twice, which
    // makes three passes, and the second goes back once more.
    Call("Meka_AddAlgo4", {1, 2, 10, 0, 0});
    Call("Meka_AddAlgo0", {1, 0, 2});
    Call("Meka_AddAlgo0", {1, 0, 1});
    // The entry keeps three numbers though the command gave two behind the unit: the count is
    // there twice, so one can run down while the other fills it up again.
    EXPECT_THAT(unit.m_algorithms[1]->m_arguments, ElementsAre(0, 2, 2));
    Call("AlgoStart", {kAll, kAll});
    Call("BattleRequest1", {-1});
    RunWhileWaiting();
    // The inner loop has its full count again on the second entry: 2 times 3 passes of 10 make 60.
    // With its count used up it would be 4 passes and 1040.
    EXPECT_EQ(unit.m_nX, 1060);
}

TEST_F(BattleCommands, AJumpIsWaitedFor)
{
    const CMeka& unit = Spawn(1, 1000);
    Call("Meka_Launch", {1, 270, 0, 0, 150, 100});
    Call("BattleRequest4", {1});
    // The wait is already on while the unit rises, so it must not take the start of the jump for
    // its end.
    Run(8);
    EXPECT_GT(unit.m_nY, kFloor + 30);
    EXPECT_LT(RunWhileWaiting(), 120);
    EXPECT_EQ(unit.m_nY, kFloor);
}

TEST_F(BattleCommands, AWaitEndsWhenItsUnitGoes)
{
    Spawn(1, 1000);
    Call("BattleRequest7", {1, 3});
    // With a limit of 10, a result of 10 says that the wait was still on. It does not end by
    // itself as long as the unit is there.
    EXPECT_EQ(RunWhileWaiting(10), 10);
    Call("DeleteUnit", {1});
    // The next frame notices that the unit is gone. Otherwise the script would hang for good.
    EXPECT_EQ(RunWhileWaiting(), 1);
}

TEST_F(BattleCommands, AnEmitterMakesItsCountAroundItsUnit)
{
    Spawn(1, 1000);
    // The move lasts about a hundred frames without moving, so after 30 frames the first effect is
    // still there when the third has come.
    Call("CreateEffect", {7, 0, AddMove("0-99 Speed 0\n99 Change End"), 3, 4, 0});
    Call("Effect_FollowUnit", {7, 1, -1, 20, 50, 0});
    Run(30);
    std::vector<std::pair<int, int>> places;
    for (const CBattleObject& effect : GetObjectsOfType(ObjectType::Effect))
        places.emplace_back(effect.m_nX, effect.m_nY);
    // Three effects, each at 1000 + 20 and 50 above the floor, so the offsets count from the unit.
    EXPECT_EQ(places, decltype(places)(3, {1020, kFloor + 50}));
    Call("Effect_SetFree", {7, 1, 2, 3}); // it has gone
    Call("ClearFieldObjects");
    EXPECT_EQ(GetObjectsOfType(ObjectType::Effect).GetCount(), 0);
}

TEST_F(BattleCommands, AnEmitterGoesWithTheEffects)
{
    const int move = AddMove("99 Change End");
    for (const char* const clear : {"ClearFieldObjects", "ResetBattle", "LoadBattleMap"})
    {
        Call("DeleteEffect", {kAll});
        // A count of -1 makes the emitter go on without end.
        Call("CreateEffect", {7, 0, move, -1, 1, 0});
        Run(3);
        ASSERT_GT(GetObjectsOfType(ObjectType::Effect).GetCount(), 0) << clear;
        Call(clear);
        // It is not enough that the effects are gone at once. An emitter left behind would have
        // made new ones within these three frames.
        Run(3);
        EXPECT_EQ(GetObjectsOfType(ObjectType::Effect).GetCount(), 0) << clear;
    }
}

TEST_F(BattleCommands, AnEmitterHandsItsSettingsOn)
{
    using Made = const CBattleObject&;
    // One row for each setter: its arguments, with emitter 7 in front, a function that reads the
    // touched fields of the made object, and what they must hold.
    const struct
    {
        const char* setter;
        std::vector<ScriptValue> arguments;
        std::vector<int> (*read)(Made);
        std::vector<int> expected;
    } kCases[] = {
        {"Effect_SetFree",
         {7, 40, kKeep, 60},
         [](Made o) {
             // The emitter follows a unit at 1000 when this setter comes, yet x is 40: it lets go
             // of the unit. kKeep leaves y at 0.
             return std::vector{o.m_nX, o.m_nY, o.m_nZ};
         },
         {40, 0, 60}},
        {"Effect_SetParamsC",
         {7, 100, kKeep},
         [](Made o) {
             // 256 is full size, so kKeep in the second place leaves the height unscaled.
             return std::vector{o.m_look.scale.x, o.m_look.scale.y};
         },
         {100, 256}},
        {"Effect_SetPoint",
         {7, 10, 20},
         [](Made o) {
             // These two are added to the full size: 256 + 10 and 256 + 20. Likewise
             // Effect_SetPoint2 adds its 30 to the 90 degrees of the object, where
             // Effect_SetParamsF replaces them.
             return std::vector{o.m_look.scale.x, o.m_look.scale.y};
         },
         {266, 276}},
        {"Effect_SetParamsE",
         {7, 50, 70},
         [](Made o) {
             return std::vector{o.m_look.bodyScale.x, o.m_look.bodyScale.y};
         },
         {50, 70}},
        {"Effect_SetParamsF", {7, 30, 0}, [](Made o) { return std::vector{ToDegrees(o.GetDirection())}; }, {30}},
        {"Effect_SetPoint2", {7, 30, 0}, [](Made o) { return std::vector{ToDegrees(o.GetDirection())}; }, {120}},
        {"Effect_SetModeG0",
         {7, 200, 0},
         [](Made o) { return std::vector{ToDegrees(o.m_vectors.direction.angle)}; },
         {200}},
        {"Effect_SetParamsH", {7, 6, 0}, [](Made o) { return std::vector{o.m_vectors.speed}; }, {6 * 1024}},
        {"Effect_SetParamsJ", {7, 80, 0}, [](Made o) { return std::vector{o.m_vectors.mass}; }, {80}},
        {"Effect_SetParamsL",
         {7, 256, 99, 0},
         [](Made o) {
             return std::vector{int(o.m_nDrawMode), o.m_nAlpha};
         },
         {256, 99}},
        {"Effect_SetParamsM",
         {7, 5, 40, 8},
         [](Made o) {
             return std::vector{o.m_look.quake.amplitude, o.m_look.quake.duration, int(o.m_look.quake.mode)};
         },
         {5, 40, 8}},
        {"Effect_SetValueN", {7, 77}, [](Made o) { return std::vector{o.m_look.shadowDensity}; }, {77}},
        {"Effect_SetValueO", {7, 25}, [](Made o) { return std::vector{o.m_move.slowRate}; }, {25}},
    };
    Spawn(1, 1000, kLeaderGroup);
    const int move = AddMove("99 Change End");
    for (const auto& [setter, arguments, read, expected] : kCases)
    {
        // Effects and emitter of the row before have to go, because id 7 is used again and exactly
        // one effect is expected.
        Call("ClearFieldObjects");
        Call("DeleteEffect", {kAll});
        Call("CreateEffect", {7, 0, move, 1, 1, 0});
        Call("Effect_FollowUnit", {7, 1, -1, 0, 0, 0});
        // The setter comes before the first frame, since the emitter hands its settings to an
        // object when it makes it.
        Call(setter, arguments);
        Run(2);
        ASSERT_EQ(GetObjectsOfType(ObjectType::Effect).GetCount(), 1) << setter;
        EXPECT_EQ(read(*GetObjectsOfType(ObjectType::Effect).GetFirst()), expected) << setter;
    }
}

TEST_F(BattleCommands, AFreeObjectIsOfTheKindOfItsGroup)
{
    for (const auto& [group, type] :
         {std::pair{0, ObjectType::Effect}, {3, ObjectType::Bullet}, {6, ObjectType::Laser}})
    {
        Call("CreateBattleObject", {group, AddMove("0-99 Speed 0", group), 500, kFloor + 100, 0, 90, 0, 100});
        EXPECT_EQ(GetObjectsOfType(type).GetCount(), 1) << group;
    }
    // Group 8 makes no object, so the three from above are still the whole field.
    Call("CreateBattleObject", {8, 0});
    EXPECT_EQ(GetAllBattleObjects().GetCount(), 3);
}

TEST_F(BattleCommands, TheAssetsOfAMoveStayUntilEachLoadIsReleased)
{
    constexpr int kWispSprite = 49;
    const auto isLoaded = [] { return g_spriteGroupManager->GetSprite(kWispSprite) != nullptr; };
    const int move = AddMove("0-99 Sprite " + std::to_string(kWispSprite) + ",0,0");
    const int other = AddMove("0-99 Variable 1");
    // The test says something only if nobody else has loaded the sprites of this group.
    ASSERT_FALSE(isLoaded());
    Call("LoadAnvelt", {0, move});
    Call("LoadAnvelt", {0, move});
    Call("CreateBattleObject", {0, move, 500, kFloor, 0, 90, 0, 100});
    EXPECT_GE(GetObjectsOfType(ObjectType::Effect).GetFirst()->m_nPattern, 0) << "it can be seen";

    // Releasing the other move takes nothing from this one. Of its two loads the second release
    // ends the last, and a third does no harm. The object made above does not count as a load.
    for (const auto& [released, staysLoaded] : {std::pair{other, true}, {move, true}, {move, false}, {move, false}})
    {
        Call("ReleaseAnvelt", {0, released});
        EXPECT_EQ(isLoaded(), staysLoaded);
    }
    Call("LoadAnvelt", {0, move});
    // Ending the battle mode gives back what the script has loaded and not released.
    Call("EndBattleMode");
    EXPECT_FALSE(isLoaded());
}

TEST_F(BattleCommands, OnlyBoundMapObjectsAreDeleted)
{
    for (const int id : {1, 2, 3})
        Call("CreateMapObj", {id, 8, 0, 400 * id, kFloor, 0, 0});
    Call("EntryMapObj", {1});
    Call("EntryMapObj", {2});
    // This unbinds object 2 and does not delete it. Of the three only object 1 is still bound when
    // everything is deleted.
    Call("DeleteEntryMapObj", {2});
    Call("DeleteMapObj", {kAll});
    EXPECT_FALSE(CBattleCommon::FindMapObject2ById(1));
    EXPECT_TRUE(CBattleCommon::FindMapObject2ById(2) && CBattleCommon::FindMapObject2ById(3));
}

TEST_F(BattleCommands, TheCameraKeepsItsUnitForAnUnknownId)
{
    const CMeka& unit = Spawn(1, 1000);
    Call("LockCamera", {1});
    // There is no unit 2, so the camera stays with unit 1. Only -1 lets it go.
    Call("LockCamera", {2});
    EXPECT_EQ(m_opCamera->GetLockedObject(), &unit);
    Call("LockCamera", {-1});
    EXPECT_EQ(m_opCamera->GetLockedObject(), nullptr);
}

TEST_F(BattleCommands, TheOutcomeOfAStageThatWasLeft)
{
    Call("SetBattleEndFlags", {1, 1});
    // Outside the checker the flags are not asked, and the answer is the same as for no outcome.
    // In the checker the second flag decides between 99999 and 99998.
    EXPECT_EQ(Call("GetBattleOutcome"), -1);
    g_gameMode = GameMode::Checker;
    EXPECT_EQ(Call("GetBattleOutcome"), 99999);
    Call("SetBattleEndFlags", {1, 0});
    EXPECT_EQ(Call("GetBattleOutcome"), 99998);
}

TEST_F(BattleCommands, AUnitsModelIsDressedAndPosedByItsId)
{
    CMeka& unit = Spawn(1, 1000, kLeaderGroup, Side::Player);
    CDressUpUnit& model = *unit.m_model.unit;
    constexpr int kTop = 2;
    Call("Char_SetItem", {1, 10000});
    EXPECT_EQ(model.GetSlotItem(kTop), 10000);
    Call("Char_RemoveItemSlot", {1, kTop});
    EXPECT_EQ(model.GetSlotItem(kTop), -1);

    constexpr int kEyeVariants = 5;
    const CDressUpParts& eyes = *model.GetPart(GetModelTypeManager().FindPart(0, PartKind::Eyes));
    // An eye pattern is five times the motion number plus a variant from 0 to 4. The variant
    // belongs to the face and has to survive a change of motion.
    const int variant = eyes.GetPattern() % kEyeVariants;
    Call("Char_SetMotionNo", {1, 2, 0, 0, 0});
    EXPECT_EQ(eyes.GetPattern(), 2 * kEyeVariants + variant);
    // The low part, 1, gives 5 plus the variant, and the bit 0x1000 adds 10000.
    Call("Char_SetMotionNo", {1, 0x1001, 0, 0, 0});
    EXPECT_EQ(eyes.GetPattern(), 10000 + kEyeVariants + variant);

    // There is no frame 999, so the unit keeps standing. With a frame that exists it takes the
    // pose.
    Call("Char_SetMotionFrame", {1, 1100, 999, 0});
    EXPECT_EQ(unit.m_motionNo, MotionNo::Stand);
    Call("Char_SetMotionFrame", {1, 1100, 0, 0});
    EXPECT_EQ(unit.m_motionNo, MotionNo::Sprite);

    // The new file is read into the same model, so the reference from above stays good.
    Call("Char_Load", {1, "002_MIRUSE.unt"});
    EXPECT_EQ(model.GetFileName(), "002_MIRUSE.unt");
    EXPECT_EQ(Call("Char_GetWeaponItem", {7}), -1);
}

TEST_F(BattleCommands, WhomAScriptMadeTheLeaderStaysWhenThePartnerChanges)
{
    if (!FindCommand(463))
        AddPartyCommands();
    Call("ChangeLeaderChar", {29});
    Call("PartyJoin", {3});
    // 3 joins without taking the lead that the script gave to 29, and the partner's place goes to
    // 30.
    EXPECT_EQ(Call("GetLeaderChar"), 29);
    EXPECT_EQ(Call("GetPartnerChar"), 30);
    Call("PartyLeave", {3});
    EXPECT_EQ(Call("GetLeaderChar"), 29);
}

// The leader leaves the party while she fights.
class PartingInBattle : public BattleCommandFixture
{
protected:
    PartingInBattle()
    {
        if (!FindCommand(463))
            AddPartyCommands();
        Call("LoadBattleMap", {22, 0, 0});
        Call("PartyJoin", {3});
        Spawn(kLeaderUnitId, 500, kLeaderGroup, Side::Player);
        Call("ApplyPlayerStatus", {kLeaderUnitId, 0});
        // The departure has to come after the player unit is on the field, or it would count at
        // once and nothing would be put off.
        Call("PartyLeave", {0});
    }
};

TEST_F(PartingInBattle, SheIsGoneAfterTheFightAlsoInALoadedGame)
{
    std::vector<std::uint8_t> saved;
    CFile file(saved);
    g_partyPart.write(file);
    WriteBattleScriptState(file);

    // This carries out the departure in the running game, so whatever the checks below find
    // pending has come out of the saved bytes.
    Call("EndBattleMode");
    CFile loaded;
    loaded.OpenMemory(saved);
    // The parts are read in the order they were written, as both lie one behind the other in the
    // same bytes.
    ASSERT_TRUE(g_partyPart.read(loaded));
    ASSERT_TRUE(ReadBattleScriptState(loaded));
    Flush();
    EXPECT_EQ(GetHeroineInBattle(0), 0);
    Call("ResetBattle", {0});
    EXPECT_EQ(GetHeroineInBattle(0), 3);
}

TEST_F(PartingInBattle, SheIsGoneWhenTheBattleModeEnds)
{
    EXPECT_EQ(GetHeroineInBattle(0), 0);
    Call("EndBattleMode");
    EXPECT_EQ(GetHeroineInBattle(0), 3);
}

} // namespace
