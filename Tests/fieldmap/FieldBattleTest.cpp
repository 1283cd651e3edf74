/*
 * Plays real battles on top of a loaded field map and checks what passes between the two: health,
 * level and places on the way in, outcome, survivors and remaining health on the way out. The
 * constructor writes the map file and tables, then loads the map and places the party. A test adds
 * enemies, lets the encounter begin, and may end it with Win. Field, battle mode and party are
 * global, so the fixture sets them up anew for each test.
 */
#include "fieldmap/battle/FieldMapBattle.h"

#include "battle/mode/BattleFixture.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/EncountManager.h"
#include "battle/unit/PartyInBattle.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "sampledata/field/FieldPlan.h"
#include "state/LoadRows.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "waza/map/MapGroupManager.h"

namespace
{

using fieldmap::CFieldMapData;
using fieldmap::g_fieldMapManager;
using fieldmap::UnitKind;

// The field on top of real battle play: a cave of two areas that are one room. The leader stands on column 2.
class FieldBattle : public BattleFixture
{
protected:
    FieldBattle()
    {
        g_settings = DefaultSettings();
        g_settings.loadingAnimation = 0;
        ResetStateMap();
        g_mainScript = std::make_unique<CScript>();
        g_battleModes.push_back(fieldmap::g_fieldMapBattleMode);
        ReleaseMapAnvelt();

        // Gives the same plan whatever name it is asked for. Areas 0 and 1 take ten columns each,
        // and the damage floor is at column 3, right beside the leader.
        const auto plan = [](const std::string&) { return "terrain 1\n row 0011\n way 0 1\n room 0 1\n damage 0 3"; };
        const auto bytes = sampledata::MakeFieldMapFile(sampledata::ReadFieldPlan(plan, "plan").map);
        m_folder.Write("Cave.map", {bytes.begin(), bytes.end()});
        g_contentPack->OpenFolder(m_folder / "");
        // Row 0 names the file written above; both must be there before LoadMap(0).
        LoadRows(GetFieldTables().maps, "0\tCave.map\t0\t0\t1\t0\t0\t0\n");
        LoadRows(GetFieldTables().unitTypes, "0\t1\t1\t1\t20\t1\t20\t1\t0\t0\t0\n");
        LoadRows(GetFieldTables().uniqueUnits, "0\t0\t0\t0\t1\t0\t1\t-1\t-1\n");

        fieldmap::CreateFieldMapManager().LoadMap(0);
        g_fieldMapManager->PlaceLeader(kLeaderUnitId, {2, 0}, false);
        g_fieldMapManager->SetPartner(kPartnerUnitId);
        g_fieldMapManager->ShowInfo();
        g_fieldMapManager->RestartUpdate();
        Flush();
    }

    ~FieldBattle() override { g_fieldMapManager->Release(); }

    // Gives the status that the unit on the field shares, so a test can still change it before the
    // battle.
    static fieldmap::UnitStatus& AddEnemy(int column, int level = 1)
    {
        const auto status =
            CFieldMapData::GetInstance().AddUnitStatus(0, -1, UnitKind::Enemy, 0, level, {column, 0}, 0);
        g_fieldMapManager->AddUnit(status);
        return *status;
    }

    static void BeginEncounter()
    {
        // Well past the 32 frames the field takes after a meeting, so its list of fighters is
        // ready when the battle starts.
        Run(100);
        BeginBattle(BattleMode::FieldMap, -1);
        // Foes that act on their own would change the places and health the tests compare.
        g_cpuMoveEnabled = false;
        Flush();
    }

    static std::vector<CMeka*> GetFoes()
    {
        std::vector<CMeka*> foes;
        for (CMeka& unit : GetUnits())
            if (unit.GetSide() == Side::Enemy)
                foes.push_back(&unit);
        return foes;
    }

    static void Win()
    {
        for (CMeka* foe : GetFoes())
            foe->GetRecord().Delete();
        // The foes were deleted without a fight, so the manager is told to look. The battle then
        // gets up to 300 frames to leave its mode, and only after that is the result handed to the
        // field.
        m_lpBattleEventManager->CheckCondition(BattleCondition::AllEnemiesDefeated);
        for (int frame = 0; frame < 300 && g_battleMode == BattleMode::FieldMap; ++frame)
            Run(1);
        ASSERT_EQ(m_lpBattleEventManager->GetDecidingId(), fieldmap::FieldOutcome::Won);
        g_fieldMapManager->EndBattle();
    }

    static CUnit& LeaderRecord() { return *CBattleCommon::FindUnit(kLeaderUnitId); }

private:
    TempFolder m_folder;
};

TEST_F(FieldBattle, BothSidesLineUpOnTheTerrainsMap)
{
    ChangeHp(LeaderRecord(), 123);
    AddEnemy(2, 7).m_nUniqueRow = 0;
    for (int i = 0; i < 6; ++i)
        AddEnemy(6);
    BeginEncounter();

    EXPECT_EQ(m_lpMapGroupManager->m_nCurrentMap, 34);
    EXPECT_EQ(GetPlayerUnit()->m_nX, 1080);
    EXPECT_LT(GetPartnerUnit()->m_nX, 1080);
    EXPECT_EQ(GetPlayerUnit()->m_combat.hp, 123);
    std::vector<int> places;
    for (const CMeka* foe : GetFoes())
        places.push_back(foe->m_nX);
    // The first stands 400 to the right of the leader's 1080 and the next ones 200 apart; from the
    // fifth on they share 2280.
    EXPECT_THAT(places, testing::ElementsAre(1480, 1680, 1880, 2080, 2280, 2280, 2280));
    EXPECT_EQ(CBattleCommon::GetUnitLevel(GetFoes()[0]), 7);
    EXPECT_TRUE(GetFoes()[0]->GetRecord().HasFlag(UnitFlag::Elite));
    EXPECT_FALSE(GetFoes()[1]->GetRecord().HasFlag(UnitFlag::Elite));
}

TEST_F(FieldBattle, EverybodyStaysAsSheIsWhoeverLeads)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    const auto lead = [](int heroine) {
        ChooseForParty(heroine, 1 - heroine);
        PlayAsParty();
        g_fieldMapManager->ChangeLeader();
        g_fieldMapManager->ChangePartner();
        return std::tuple(LeaderRecord().GetHp(), LeaderRecord().GetRecoverableHp(), LeaderRecord().GetForce());
    };
    party.SetAssignment(0, 500, 7000, -1, 60);
    // The force of -1 is read back as 0 once she leads.
    party.SetAssignment(1, 300, -1, -1, 30);
    EXPECT_EQ(lead(1), std::tuple(300, 30, 0));
    // Heroine 0 has been partner in between and gets back exactly what she had.
    EXPECT_EQ(lead(0), std::tuple(500, 60, 7000));

    // Without an assignment she enters with the full health of her level, while heroine 1 keeps
    // her 300.
    party.ClearAssignment(0);
    party.SetHeroineLevel(0, 10, false);
    AddEnemy(2);
    BeginEncounter();
    EXPECT_EQ(GetPlayerUnit()->m_combat.hp, party.heroines[0].hp) << "who is well stays well";
    GetPlayerUnit()->SetHp(400, true);
    Win();
    // Health lost in battle is carried back to the party, and the partner's is left as it was.
    EXPECT_EQ(party.heroines[0].GetHp(), 400);
    EXPECT_EQ(party.heroines[1].GetHp(), 300);
}

TEST_F(FieldBattle, WhoHasNotArrivedYetStaysOnTheField)
{
    AddEnemy(2);
    AddEnemy(10);
    const int lateId = AddEnemy(11).m_nId;
    BeginEncounter();
    // A column of distance costs 60 frames. The enemy at 10 is eight away and due at 480: at 475
    // it is missing, at 505 it is there, and the one at 11 would need 540.
    Run(8 * 60 - 5);
    EXPECT_EQ(GetFoes().size(), 1u);
    Run(30);
    EXPECT_EQ(GetFoes().size(), 2u);
    Win();

    ASSERT_EQ(g_fieldMapManager->GetEnemies().size(), 1u);
    EXPECT_EQ(g_fieldMapManager->GetEnemies()[0]->GetStatus().m_nId, lateId);
    EXPECT_EQ(GetObjectsOfType(ObjectType::Unit).GetCount(), 0);
}

// The game was saved after they had met, and loaded: nobody has told the field who fights.
TEST_F(FieldBattle, WhoHasMetHerIsStillThereAfterALoad)
{
    AddEnemy(2);
    AddEnemy(10);
    // No frames run before this, unlike in BeginEncounter, so the field has gathered nobody. The
    // enemy on her column must fight all the same, the other must be pending, and nothing may be
    // decided yet.
    BeginBattle(BattleMode::FieldMap, -1);
    Flush();
    EXPECT_EQ(GetFoes().size(), 1u);
    EXPECT_EQ(m_lpEncountManager->CountPending(), 1);
    EXPECT_EQ(m_lpBattleEventManager->GetDecidingId(), -1);
}

TEST_F(FieldBattle, ADamageFloorTakesAHundredAndCanEndTheWalk)
{
    CFieldMapData::GetInstance().AddEvent(9, 0, fieldmap::EventKind::Collapse, 0, 0);
    ChangeHp(LeaderRecord(), 160);
    // Holds the key for one frame only, then leaves time for the whole step to finish.
    const auto step = [](std::uint32_t key) {
        Hold(key);
        Run(1);
        Hold(0);
        Run(100);
    };
    step(InputBit::Right);
    EXPECT_EQ(LeaderRecord().GetHp(), 60);
    // Pressing Decide on the damage floor costs nothing, nor does stepping off it to column 4.
    step(InputBit::Decide);
    step(InputBit::Right);
    EXPECT_EQ(LeaderRecord().GetHp(), 60);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);

    step(InputBit::Left);
    // Back on column 3 the hundred exceeds the 60 left: health stops at 0 and the event for a
    // collapse is the result.
    EXPECT_EQ(LeaderRecord().GetHp(), 0);
    EXPECT_EQ(g_fieldMapManager->GetResultEvent(), 9);
}

} // namespace
