/*
 * Plays the field frame by frame with simulated keys and checks where the party, the view and the
 * map's areas end up. Enter builds a map from a plan and starts it; Hold, Step and Run then let
 * frames pass, so that many expected numbers follow from the pace of eight frames a column. Data()
 * outlives a release of the field, which is how the tests tell what is remembered from what is
 * built anew. Other tests cover the stored routes, healing, changes of the party and presses that
 * come in the middle of a step.
 */
#include "fieldmap/FieldFixture.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/overlay/AchievementGauge.h"
#include "state/StateKeys.h"
#include "ui/ScreenAccess.h"

namespace fieldmap
{
namespace
{

using CBattleCommon::g_battleStatus;
using testing::ElementsAre;

class Walk : public FieldFixture
{
protected:
    static Point Scroll() { return {GetScrollXClamped(true), GetScrollYClamped(true)}; }
    // There must be a partner: GetPartner gives null when no second heroine is chosen.
    static CUnit& Partner() { return *Field().GetPartner(); }
};

TEST_F(Walk, AHeldKeyWalksAColumnInEightFramesAndThePartnerFollows)
{
    Enter("row 0011\n way 0 1", {2, 0});
    Hold(InputBit::Right, 15);
    // A column is 40 wide, so the middle of column 2 is at 2 * 40 + 20 = 100. At 5 a frame, eight
    // frames cross one column.
    EXPECT_EQ(Leader().GetX(), 100 + 15 * 5);
    EXPECT_EQ(Partner().GetX(), 120); // ミルセ lets her go ahead for so long
    // The key stays down during Run. With the 15 frames before, this makes 32, or four columns
    // from 2 to 6.
    Run(4 * 8 - 15);
    Hold(0, 30);
    EXPECT_EQ(Place(), (GridPlace{6, 0}));
    EXPECT_EQ((Point{Partner().GetX(), Partner().GetY()}), (Point{240, 155}));
    // The partner is not listed among a column's units, even where she has the same column as the
    // leader.
    EXPECT_THAT(At(6).units, ElementsAre(&Leader()));

    Hold(InputBit::Left, 200);
    EXPECT_EQ(Leader().GetX(), 20);
    EXPECT_EQ(Partner().GetX(), 40);
}

TEST_F(Walk, UpAndDownAreTakenOnceForEachPressAndFoundFromNearby)
{
    Enter("row 00\n row 11\n row 22\n way 0 1 4\n way 1 2 4", {1, 2});
    Hold(InputBit::Up, 40);
    EXPECT_EQ(Place(), (GridPlace{1, 2})); // three columns away
    // From column 2 the way at column 4 is two columns off, which is near enough. Holding the key
    // for 80 frames still takes her up one row, not two.
    Step(InputBit::Right);
    Hold(InputBit::Up, 80);
    EXPECT_EQ(Place(), (GridPlace{4, 1}));
    // Going from one arrow straight to the other is not a new press here; the keys have to be
    // released first.
    Hold(InputBit::Down, 20);
    EXPECT_EQ(Place(), (GridPlace{4, 1}));
    Hold(0);
    Step(InputBit::Up);
    EXPECT_EQ(Place(), (GridPlace{4, 0}));
    Step(InputBit::Down, 2);
    EXPECT_EQ(Place(), (GridPlace{4, 2}));
}

TEST_F(Walk, LinksLeadOverGapsAndOneWayOnesNotBack)
{
    Enter("row 0.1\n row ...\n row ..2\n way 0 1\n way 1 2 0 oneway", {4, 0});
    Step(InputBit::Right);
    Run(50);
    EXPECT_EQ(Place(), (GridPlace{10, 0}));
    Step(InputBit::Down);
    Run(20);
    Step(InputBit::Up);
    EXPECT_EQ(Place(), (GridPlace{10, 2}));
}

TEST_F(Walk, AnExitEndsTheFieldWhenAScriptWaitsForIt)
{
    const struct
    {
        const char* exit;
        int column;
        std::uint32_t key;
    } cases[] = {{"left", 0, InputBit::Left},
                 {"right", 4, InputBit::Right},
                 {"up 2", 2, InputBit::Up},
                 {"down 2", 2, InputBit::Down}};
    for (const auto& each : cases)
    {
        SCOPED_TRACE(each.exit);
        // The event for exit 3 from the case before would otherwise start at the first press,
        // where none is expected yet.
        Data().ClearEvents();
        Enter(std::string("row 0\n exit 3 0 ") + each.exit, {each.column, 0});
        Data().AddEvent(11, 0, EventKind::Exit, 2, 0);
        Step(each.key);
        EXPECT_FALSE(IsScriptsTurn());
        Data().AddEvent(12, 0, EventKind::Exit, 3, 0);
        Step(each.key);
        EXPECT_TRUE(IsScriptsTurn());
        EXPECT_EQ(Field().GetResultEvent(), 12);
        EXPECT_EQ(Place().column, each.column);
    }
}

TEST_F(Walk, AScriptCanKeepThePartyOutOfKnownAreas)
{
    Enter("row 01\n way 0 1", {4, 0});
    Data().AddEvent(6, 0, EventKind::IntoKnownArea, 0, 0);
    Step(InputBit::Right);
    EXPECT_FALSE(IsScriptsTurn());
    // Area 0 is known by now, so the event starts at its border. She turns towards it but stays in
    // column 5, whereas area 1 was new and let her in.
    Step(InputBit::Left);
    EXPECT_EQ(Field().GetResultEvent(), 6);
    EXPECT_EQ(Place().column, 5);
    EXPECT_FALSE(Leader().IsFacingRight());
}

TEST_F(Walk, APassiveUnitChangesPlacesWithTheLeader)
{
    Enter("row 00");
    CUnit& other = AddUnit({1, 0}, 5, 1, UnitKind::Script);
    Run(5);
    Step(InputBit::Right);
    Run(60);
    EXPECT_EQ(Place().column, 1);
    EXPECT_EQ(other.GetColumn()->column, 0);
    EXPECT_TRUE(other.IsFacingRight()); // it looks after her
}

TEST_F(Walk, AreasAreRevealedWithTheirLinks)
{
    Enter("row 0123\n way 0 1\n way 1 2 secret\n way 2 3\n secret 2", {4, 0});
    // This reference ends with the field, so the link is looked up again after the release below.
    const CLink& secret = *At(9).links.at(0);
    EXPECT_TRUE(At(4).links.at(0)->IsAreaVisible());
    EXPECT_FALSE(Area(1).IsRevealed());
    EXPECT_EQ(g_achievementGauge->GetPercent(), 25);

    Step(InputBit::Right, 5);
    EXPECT_TRUE(Area(1).IsVisited());
    EXPECT_EQ(Area(1).GetFadeAlpha(), 256);
    EXPECT_FALSE(secret.IsAreaVisible() || At(14).links.at(0)->IsAreaVisible());
    // Column 10 is the first of the secret area. Entering it shows the secret link and the one
    // beyond it, and three known areas of four make 75 percent.
    Step(InputBit::Right);
    EXPECT_TRUE(secret.IsAreaVisible() && At(14).links.at(0)->IsAreaVisible());
    Step(InputBit::Left);
    EXPECT_EQ(g_achievementGauge->GetPercent(), 75);

    // On the next visit they are known, but dim.
    Field().Release();
    Start({0, 0});
    Run(10);
    EXPECT_EQ(g_achievementGauge->GetPercent(), 75);
    EXPECT_TRUE(At(9).links.at(0)->IsAreaVisible());
    EXPECT_EQ(Area(1).GetFadeAlpha(), 128);
}

TEST_F(Walk, AGroupRoomIsRevealedAndLitAsAWhole)
{
    Enter("row 012\n row .33\n way 0 1\n room 1 2 3", {4, 0});
    const CGroupRoom& room = *Area(3).GetGroupRoom();
    // A character of the plan is 200 wide and 200 high. The room starts after one character and
    // spans two each way, which gives 400 by 400.
    EXPECT_EQ((Rect{room.m_nX, room.m_nY, room.m_nWidth, room.m_nHeight}), (Rect{200, 0, 400, 400}));
    Step(InputBit::Right);
    EXPECT_TRUE(room.IsAreaVisible() && Area(3).IsRevealed() && !Area(3).IsVisited());
    EXPECT_EQ(Area(3).GetFadeAlpha(), 256);
    EXPECT_EQ(g_achievementGauge->GetPercent(), 100);
    Step(InputBit::Left, 2);
    EXPECT_EQ(Area(3).GetFadeAlpha(), 128);
}

TEST_F(Walk, TheViewFollowsAndLooksAroundInsideTheMap)
{
    Enter("row ..........\n row ..........\n row 0000011111\n row ..........\n row ..........\n way 0 1", {15, 2});
    // The scroll position is the middle of the view. The map is 2000 by 1000, so x stays within
    // 640 and 1360 and y within 360 and 640. Column 15 is at 620, and the view stops at 640.
    EXPECT_EQ(Scroll(), (Point{640, 560}));
    Step(InputBit::Right, 5);
    EXPECT_EQ(Scroll(), (Point{820, 560}));

    Hold(InputBit::Decide);
    Hold(InputBit::Decide | InputBit::Right, 10);
    // The view gains 2 in speed each frame up to 16: 2 + 4 + ... + 16 = 72 takes eight frames, and
    // the other two run at full speed.
    EXPECT_EQ(Scroll().x, 820 + 72 + 2 * 16);
    Hold(InputBit::Decide | InputBit::Right | InputBit::Up, 60);
    EXPECT_EQ(Scroll(), (Point{1360, 360}));
    Hold(InputBit::Decide | InputBit::Left | InputBit::Down, 90);
    EXPECT_EQ(Scroll(), (Point{640, 640}));
    EXPECT_EQ(Place().column, 20);

    // The view glides back instead of jumping, so after five frames it is still on its way.
    Hold(0, 5);
    EXPECT_LT(Scroll().x, 820);
    Run(20);
    EXPECT_EQ(Scroll(), (Point{820, 560}));
}

// A step takes eight frames, and most presses fall between two.
TEST_F(Walk, APressOnTheWayCountsAtTheEndOfTheStep)
{
    // The key goes down after the given number of frames while she runs, stays for two, and the
    // arrow is held for ten frames in all. The number must be from 1 to 8.
    const auto press = [](std::uint32_t key, int frame) {
        Hold(InputBit::Right, frame);
        Hold(InputBit::Right | key, 2);
        Hold(InputBit::Right, 8 - frame);
    };
    int& mode = g_battleStatus.miniMapMode;
    Enter("row 00\n chest 0 4", {0, 0});
    for (int frame = 1; frame < 8; ++frame)
    {
        // A leader who is placed lies down first, and the 20 frames let her get up before the next
        // round.
        Field().PlaceLeader(kLeaderId, {0, 0}, false);
        Run(20);
        const int former = mode;
        press(InputBit::Fourth, frame);
        EXPECT_NE(mode, former) << frame;
        Hold(0, 10);
    }

    // An arrow that follows at once is meant for what the press opens.
    Field().PlaceLeader(kLeaderId, {0, 0}, false);
    Run(20);
    const int former = mode;
    Hold(InputBit::Right, 2);
    Hold(InputBit::Fourth, 2);
    Hold(InputBit::Down, 2);
    Hold(0, 10);
    EXPECT_NE(mode, former);
}

TEST_F(Walk, AWayUpIsTakenAlsoByAPressThatComesBeforeSheStands)
{
    Enter("row 00\n row 11\n row 22\n way 0 1 4\n way 1 2 4", {5, 2});
    for (int frame = 1; frame < 8; ++frame)
    {
        Field().PlaceLeader(kLeaderId, {5, 2}, false);
        Run(20);
        Hold(InputBit::Left, frame);
        Hold(InputBit::Up);
        Hold(0, 60);
        EXPECT_EQ(Place(), (GridPlace{4, 1})) << frame;
    }

    // A key that repeats while it is held is still one press, and she runs on while an arrow to the side is held.
    Hold(InputBit::Up, 3);
    for (int frame = 0; frame < 20; ++frame)
    {
        // The trigger is written directly, because Hold keeps a key down as a single press and
        // would not show a repeat.
        g_inputState.trigger[0] = InputBit::Up;
        Run(1);
    }
    Hold(0, 40);
    EXPECT_EQ(Place(), (GridPlace{4, 0}));
    Field().PlaceLeader(kLeaderId, {5, 2}, false);
    Run(20);
    // These 25 frames carry her about three columns, and so past the way at column 4 without
    // taking it.
    Hold(InputBit::Left, 3);
    Hold(InputBit::Left | InputBit::Up, 2);
    Hold(InputBit::Left, 20);
    EXPECT_EQ(Place().row, 2);
}

TEST_F(Walk, ARememberedTalkKeyLooksAroundOnlyWhileItIsHeld)
{
    Enter("row ..........\n row ..........\n row 0000011111\n row ..........\n row ..........\n way 0 1", {15, 2});
    Hold(InputBit::Right, 2);
    Hold(InputBit::Right | InputBit::Decide, 2);
    Hold(InputBit::Right, 60);
    EXPECT_GT(Place().column, 17); // nothing was there, so she walks on

    Hold(0, 20);
    const int column = Place().column;
    Hold(InputBit::Left, 2);
    // The step that has begun is finished, which is the one column. After that the held key turns
    // the arrow into a look to the left.
    Hold(InputBit::Left | InputBit::Decide, 60);
    EXPECT_EQ(Place().column, column - 1);
    EXPECT_LT(Scroll().x, Leader().GetX() - 100);
}

TEST_F(Walk, APressIsForgottenWhenTheStepEndsInAnEvent)
{
    Enter("row 00", {0, 0});
    Data().AddEvent(7, 0, EventKind::OnColumn, 1, 0);
    const int mode = g_battleStatus.miniMapMode;
    Hold(InputBit::Right, 2);
    Hold(InputBit::Right | InputBit::Fourth, 2);
    Hold(0, 10);
    ASSERT_TRUE(IsScriptsTurn());
    // She still stands in column 1, so the event has to go before the field resumes, or it could
    // start again.
    Data().ClearEvents();
    Resume();
    Run(30);
    EXPECT_EQ(g_battleStatus.miniMapMode, mode);
}

TEST_F(Walk, AWarpedLeaderGetsUpBeforeSheWalks)
{
    Enter("row 0.1");
    // There is no column here, so the call changes nothing and she stays in column 0.
    Field().PlaceLeader(kLeaderId, {7, 0}, false); // between the areas
    EXPECT_EQ(Place().column, 0);
    Field().PlaceLeader(kLeaderId, {12, 0}, false);
    EXPECT_TRUE(Leader().IsDown() && Area(1).IsRevealed());
    EXPECT_EQ(Partner().GetColumn(), &At(12));
    EXPECT_THAT(At(0).units, ElementsAre());
    Run(20);
    EXPECT_EQ(Area(0).GetFadeAlpha(), 128);
    Step(InputBit::Right);
    // Area 1 begins at column 10, and she has stepped from 12 to 13, so the offset is 3 within the
    // area.
    EXPECT_EQ(Field().GetLeaderOffset(), 3);
}

TEST_F(Walk, ALeaderWithoutAPlaceBeginsAtTheLastKnownSavePoint)
{
    Enter("row 012\n way 0 1\n save 0 1\n save 1 2\n save 2 2", {4, 0});
    Step(InputBit::Right);
    Start({-1, -1});
    // Area 1 begins at column 5, so its save point is in column 7. The one in area 2 comes later
    // but is not known yet, and the one in area 0 is earlier.
    EXPECT_EQ(Place(), (GridPlace{7, 0}));
    EXPECT_TRUE(Field().IsLeaderOnSavePoint());
}

TEST_F(Walk, ARouteIsStoredFromItsEndAndWalkedOnAfterALoad)
{
    Enter("row 00");
    for (const int column : {1, 2, 3})
        Leader().SetDestination(At(column));
    Field().StoreUnitStates();
    CMapData& record = g_stateMap.m_mapChild["フィールドマップ上のユニットリスト"].m_mapChild["99999"];
    // The first goal, column 1, has the highest number, and column 3 is in list 1. An entry is two
    // integers of four bytes, column and row, lowest byte first.
    EXPECT_THAT(record.m_mapBinary["ユニットの移動リスト3"], ElementsAre(1, 0, 0, 0, 0, 0, 0, 0));
    EXPECT_EQ(record.m_mapBinary["ユニットの固定長情報"].size(), 60u);

    const auto restore = [] {
        Field().PlaceLeader(kLeaderId, {0, 0}, false);
        Leader().ReturnToIdle();
        Field().RestoreUnitStates();
        Run(40);
    };
    // Three columns take 24 frames, so the 40 in restore are enough to reach the end of the route.
    restore();
    EXPECT_EQ(Place().column, 3);

    // Column 99 lies outside the map, and the fixed part is cut from 60 bytes to 10. Such a record
    // must neither move her nor keep her from walking afterwards.
    record.m_mapBinary["ユニットの移動リスト1"][0] = 99;
    record.m_mapBinary["ユニットの固定長情報"].resize(10);
    restore();
    EXPECT_EQ(Place().column, 0);
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 1);
}

TEST_F(Walk, AnotherAreaHealsFromTheReserve)
{
    for (const int heroine : {0, 1, 2, 3})
    {
        HeroineStatus& status = g_battleStatus.heroines[heroine];
        status.hp = 500;
        status.currentHp = heroine == 3 ? 0 : 100;
        status.reserveHp = 12;
        status.recovery = 20;
    }
    const auto getHp = [](int heroine) { return g_battleStatus.heroines[heroine].currentHp; };
    Enter("row 01\n way 0 1", {3, 0});
    Step(InputBit::Right);
    EXPECT_EQ(getHp(2), 100);
    Step(InputBit::Right);
    // Nothing happens within area 0; crossing into area 1 heals. The leader and her partner gain
    // nothing, nor does the one who has no points left.
    EXPECT_THAT((std::vector{getHp(0), getHp(1), getHp(2), getHp(3)}), ElementsAre(100, 100, 109, 0));
    Step(InputBit::Left);
    // The reserve of 12 gave 9 at the first crossing, so just 3 are left for the second.
    EXPECT_EQ(getHp(2), 112);
}

TEST_F(Walk, OtherHeroinesTakeOverWhereThePartyStands)
{
    Enter("row 00", {3, 0});
    ChooseForBattle(0, CharNoFromHeroineIndex(4));
    ChooseForBattle(1, -1);
    Field().ChangeLeader();
    Field().ChangePartner();
    // The heroine changes but the id does not, so whatever refers to the leader by her id still
    // finds her.
    EXPECT_EQ(std::pair(Leader().GetStatus().m_nEnemyNo, Leader().GetStatus().m_nId), std::pair(4, kLeaderId));
    EXPECT_THAT(At(3).units, ElementsAre(&Leader()));
    EXPECT_FALSE(Field().GetPartner() || Data().FindPartyStatus(UnitKind::Partner));

    ChooseForBattle(1, CharNoFromHeroineIndex(0));
    Field().ChangePartner();
    EXPECT_EQ(Partner().GetStatus().m_nId, 319);
    EXPECT_EQ(Partner().GetColumn(), &At(3));
}

TEST_F(Walk, OnlyNamedEnemiesOutlastTheField)
{
    Enter("row 00");
    AddUnit({5, 0});
    AddUnit({6, 0}, 5, 1, UnitKind::Script);
    // A row number makes this enemy a named one, and so it is the one of the three that is there
    // again after the release.
    AddUnit({7, 0}).GetStatus().m_nUniqueRow = 0;
    Field().Release();
    EXPECT_FALSE(g_fieldMapManager || g_achievementGauge || Data().FindPartyStatus(UnitKind::Leader));
    EXPECT_EQ(g_battleStatus.fieldMap, -1);
    Start({0, 0});
    ASSERT_EQ(Field().GetEnemies().size(), 1u);
    EXPECT_EQ(Field().GetEnemies()[0]->GetColumn(), &At(7));
}

} // namespace
} // namespace fieldmap
