#pragma once

#include "GameFixture.h"
#include "TempFolder.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapChange.h"
#include "battle/script/AlgorithmCommands.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/work/Works.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "sampledata/Definition.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/master/Moves.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"
#include "sampledata/sprite/Sprite.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaLoader.h"

#include <filesystem>

// The sample game's tables, master data, models and sprites, written once for all tests of a program. There are no
// sounds, sprites have no pictures, and the maps are bare.
class BattleContent
{
public:
    // Of every map, in pixels.
    static constexpr int kMapWidth = 2560;
    static constexpr int kMapHeight = 880;
    static constexpr int kFloor = -760;
    static constexpr int kSpawnX[] = {500, 1000, 1500, 2000};
    static constexpr int kSurvivalX = 700;

    // For a program that draws: set it before the first fixture is made.
    static inline bool s_paintsSprites = false;

    static MapFile MakeBareMap()
    {
        MapFile map;
        MapLayerData& layer = map.layers.emplace_back();
        layer.columns = kMapWidth / kMapCellSize;
        layer.rows = kMapHeight / kMapCellSize;
        layer.cells.resize(layer.columns * layer.rows);
        map.ranges = {{0, 0, kMapWidth, kMapHeight}};
        map.groundLine = -kFloor;
        for (const int x : kSpawnX)
            map.spawnPoints.push_back({x, map.groundLine});
        map.survivalPoints = {{kSurvivalX, map.groundLine}, {900, map.groundLine}};
        return map;
    }

protected:
    // Before the globals are set up, since the writers borrow them.
    BattleContent() { GetFolder(); }

    static void OpenContent()
    {
        const std::filesystem::path former = std::filesystem::current_path();
        std::filesystem::current_path(GetFolder() / "game");
        EXPECT_TRUE(LoadGameData("System.dat"));
        std::filesystem::current_path(former);
        g_contentPack->Open(GetFolder() / "game/Sprite.pac");
    }

private:
    static const TempFolder& GetFolder()
    {
        static const TempFolder folder;
        [[maybe_unused]] static const bool isWritten = (Write(folder), true);
        return folder;
    }

    static void Write(const TempFolder& folder)
    {
        const sampledata::Sources sources("Sample");
        sampledata::Content content;
        sampledata::WriteSprites(sources, content);
        if (!s_paintsSprites)
            content.TakeLater();
        for (const auto write : {sampledata::WriteDefinition, sampledata::WriteMasterData, sampledata::WriteModels,
                                 sampledata::WriteMotions})
            write(sources, content);

        std::vector<std::uint8_t> map;
        CFile file(map);
        MakeBareMap().Save(file);
        for (const std::string& name : sources.List("Arenas", ".txt"))
            content.Add(sampledata::archive::kSprite, "Arena" + std::filesystem::path(name).stem().string() + ".map",
                        map);
        content.Write(folder / "game");
    }
};

// Battle play as the game sets it up: a script battle on map 0, without anybody on it.
//
//     CMeka& player = AddPlayer(1000);
//     CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 1100);
//     BeginFight();
//     Hold(InputBit::Right);
//     Run(10);
//     CBattleObject* effect = Play("0-9 Speed 4\n9 Change End");
//
// Tests that use it belong to the floor of battle/mode or a higher one.
template <class Base>
class BattleFixtureOn : protected BattleContent, public GameFixtureOn<Base>
{
protected:
    // Unit groups of the sample.
    static constexpr int kLeaderGroup = 28;
    static constexpr int kPartnerGroup = 29;
    static constexpr int kSmallFoe = 51;
    static constexpr int kGuardian = 59;

    BattleFixtureOn()
    {
        OpenContent();
        CBattleCommon::g_battleStatus.Initialize(false);
        CBattleCommon::g_battleStatus.RecalcAllHeroines();
        g_battleModes = {g_scriptBattleMode, g_adventureBattleMode, g_checkerBattleMode};
        g_nControllerState = ControllerState::Play;
        CMekaLoader::s_waitsInPoll = true;
        SignUpWorks();
        SignUpAlgorithmCommands();
        InitBattleSystem();
        EnterBattlePlay();
    }

    ~BattleFixtureOn() override { ReleaseBattleSystem(); }

    static void EnterBattlePlay()
    {
        InitBattleMode();
        CreateBattleManager(BattleMode::Script, -1);
        ChangeMap(0);
        GameFixtureOn<Base>::Flush();
    }

    // The battle's steps of so many frames. Buttons stay held.
    static void Run(int frames)
    {
        for (; frames > 0; --frames)
        {
            CBattleCommon::UpdateBattleView();
            g_objectManager->Update(0);
            CBattleCommon::RunBattlePostUpdate();
            FollowScriptUnits();
            GameFixtureOn<Base>::Flush();
            PollBattleLoaders();
            g_inputState.trigger = {};
        }
    }

    // InputBit; from the next frame on, in place of what was held.
    static void Hold(std::uint32_t bits)
    {
        g_inputState.trigger[0] = bits & ~g_inputState.held[0];
        g_inputState.held[0] = bits;
    }

    // A unit on the floor, with its group loaded; it looks to the right. Nobody steers it until a fight begins.
    static CMeka& AddUnit(int group, int teamSlot, int x, int id = CBattleCommon::NextFreeUnitId(),
                          int algorithm = MekaAssets::kFirst)
    {
        m_lpScriptManager->RequestUnitGroup(group, {MekaAssets::kAllMotions, MekaAssets::kFirst, algorithm});
        m_lpMekaLoader->LoadNow(group);
        CUnit* record = CBattleCommon::CreateUnitRecord(id, teamSlot, -1, group, CUnit::kRelativeTension);
        CMeka& unit = *record->CreateLiveUnit(x, kFloor, 0, 270);
        GameFixtureOn<Base>::Flush();
        return unit;
    }

    static CMeka& AddPlayer(int x)
    {
        CMeka& unit = AddUnit(kLeaderGroup, Side::Player, x, kLeaderUnitId, MekaAssets::kEquipment);
        unit.GetRecord().ApplyAsLeader(0);
        return unit;
    }

    static CMeka& AddPartner(int x)
    {
        CMeka& unit = AddUnit(kPartnerGroup, Side::Player, x, kPartnerUnitId, MekaAssets::kAsPartner);
        unit.GetRecord().ApplyAsPartner(0);
        return unit;
    }

    // A fight of the story that no condition ends. Computer units stand still unless they are `active`.
    static void BeginFight(bool active = false)
    {
        BeginBattle(BattleMode::Adventure, -1);
        g_cpuMoveEnabled = active;
    }

    // Appends a move, written as in Sample/Moves/, to a group; answers its number.
    static int AddMove(const std::string& text, int group = 0)
    {
        CWazaGroup& moves = *g_wazaGroupManager->Get(group);
        const int number = moves.GetWazaCount();
        moves.SetWaza(number, sampledata::ReadMove(text));
        return number;
    }

    // An effect that plays the move; null when that ends at once.
    static CBattleObject* Play(const std::string& text, int x = 1000, int y = kFloor)
    {
        CBattleObjectParam param;
        param.moveGroup = 0;
        param.move = AddMove(text);
        param.position = {x, y, 0};
        CBattleObject* object =
            CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
        GameFixtureOn<Base>::Flush();
        return object;
    }
};

using BattleFixture = BattleFixtureOn<testing::Test>;
