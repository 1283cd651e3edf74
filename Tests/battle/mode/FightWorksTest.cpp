/*
 * Runs techniques written as short event texts and checks what each event does to the attacker,
 * the target, the effects and the shared attack memory. Begin has to come first, as it places the
 * leader at 1000 and her enemy at 1200 and gives both plain values. Strike then turns a text into
 * a move, starts it and already runs its frame 0, so the frames a test counts begin after that
 * one. Ranges, distances and waiting times in the texts are chosen to fit these positions and this
 * count.
 */
#include "HitFixture.h"
#include "battle/shot/AttackMemory.h"
#include "battle/shot/Shot.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "ui/ScreenAccess.h"
#include "waza/asset/MotionGroupManager.h"

#include <functional>
#include <set>
#include <sstream>

namespace
{
class FightWorks : public HitFixture
{
protected:
    // Without any reaction.
    static inline const std::string kTouch = " HitMeka 100 フラグ=1 地上/タイプ=5 ";

    // Taken as a difference, so that hits of earlier attacks in the same test drop out. The
    // technique ends at the given frame, which must therefore lie beyond the last event: a range
    // of 0-20 is given 22.
    int CountHits(const std::string& events, int frames = 5)
    {
        const int before = m_player->GetResults().m_hits.total;
        Strike(*m_player, events, 0, frames);
        RunUntil([&] { return !m_player->IsInWaza(); });
        return m_player->GetResults().m_hits.total - before;
    }
};

TEST_F(FightWorks, AHitCountsAndWaitsForEachTarget)
{
    Begin();
    // Ten frames of contact still make one hit, as the event counts each target once unless told
    // otherwise.
    EXPECT_EQ(CountHits("0-9" + kTouch, 12), 1);
    EXPECT_EQ(CountHits("0-9" + kTouch + "ヒットカウント=3", 12), 3);
    // A count of 0 sets no limit, so the waiting time alone decides: with 10 frames between them,
    // the hits fall on frames 0, 10 and 20.
    EXPECT_EQ(CountHits("0-20" + kTouch + "ヒットカウント=0 待ち時間=10", 22), 3);
    EXPECT_EQ(CountHits("0-1" + kTouch + "\n3-4" + kTouch), 2);
    // A second event normally starts afresh and hits again, as in the line above. With this field
    // at 0 it keeps the first event's record, in which the enemy has already been hit.
    EXPECT_EQ(CountHits("0-1" + kTouch + "\n3-4" + kTouch + "初期化フラグ=0"), 1);
}

TEST_F(FightWorks, AThrowHoldsItsTargetWithEachOfItsHits)
{
    Begin();
    // The enemy starts 200 to her right on the floor, so an offset of 60 and a height of 30 can
    // only come from the throw. The unlimited count renews the hold in every frame of the range,
    // and the nine checks below all fall within it.
    Strike(*m_player, "0-9" + kTouch + "ヒットカウント=0 39/位置=Beside(60,0):Self 39/高さ=30 39/方向=none", 0, 12);
    for (int frame = 0; frame < 9; ++frame, Run(1))
        EXPECT_EQ(m_foe->GetPosition(), m_player->GetPosition() + (Vector3{60, 30, 0})) << frame;
}

TEST_F(FightWorks, WhoeverStopsATechniqueLetsItsUnitGo)
{
    // Ways to break off a technique from outside. Some change the motion at once, others leave a
    // command that the unit takes up in a later frame, and several of those name something that
    // does not exist.
    const std::pair<const char*, std::function<void(CMeka&)>> cases[] = {
        {"sprite state", [](CMeka& unit) { unit.ChangeMotion(MotionNo::Sprite); }},
        {"stopped", [](CMeka& unit) { unit.m_move.command = PendingCommand::StartMove(-1, -1); }},
        {"no such move", [](CMeka& unit) { unit.m_move.command = PendingCommand::StartUnitMove(-1); }},
        {"a move that its group lacks", [](CMeka& unit) { unit.m_move.command = PendingCommand::StartUnitMove(9999); }},
        {"a move without events",
         [](CMeka& unit) {
             constexpr int kSomeGroup = 0;
             CWazaGroup& moves = *g_wazaGroupManager->Get(kSomeGroup);
             moves.SetWaza(moves.GetWazaCount(), CWaza());
             // The empty move was put one past the last, so after that the count minus one is its
             // number.
             unit.m_move.command = PendingCommand::StartUnitMove(moves.GetWazaCount() - 1, kSomeGroup);
         }},
        {"no unit group",
         [](CMeka& unit) {
             unit.m_move.command = {PendingCommand::Kind::ChangeMekaGroup, {-1}};
         }},
    };
    Begin();
    for (const auto& [what, stop] : cases)
    {
        // Lasts 99 frames and touches nobody, so an end within two frames must come from the case
        // being tried.
        Strike(*m_player, "0-99 Variable 1", 0, 99);
        ASSERT_TRUE(m_player->IsInWaza());
        stop(*m_player);
        Run(2);
        // The pointer turns empty when its unit is gone, so this makes sure that a useless command
        // ends the technique and not the unit.
        ASSERT_TRUE(m_player) << what;
        EXPECT_FALSE(m_player->IsInWaza()) << what;
        EXPECT_EQ(m_player->m_nCancelState, CancelState::Free) << what;
        m_player->ChangeMotion(MotionNo::Stand);
        Run(2);
    }
}

TEST_F(FightWorks, ARecordWithoutAMoveIsNoTechnique)
{
    Begin();
    // The number of records before the insertion is the number that the new, empty record gets.
    const int empty = m_player->m_pMekaGroup->GetWazaCount();
    m_player->m_pMekaGroup->InsertWazaRecord(-1, true);
    m_player->SelectWaza(empty);
    Run(1);
    EXPECT_FALSE(m_player->IsInWaza());

    CBattleCommon::SetCommandSlotItem(0, 0, empty, 0);
    // Slot 0 holds nothing usable, so the command falls back to slot 18, which Begin has equipped.
    // Once that slot is given the empty record too, there is no move left.
    EXPECT_EQ(m_player->ResolveCommand(0, 0), 18);
    CBattleCommon::SetCommandSlotItem(0, 18, empty, 0);
    EXPECT_EQ(m_player->ResolveCommand(0, 0), CommandResult::NoMove);
}

TEST_F(FightWorks, AHitChoosesItsTargets)
{
    Begin();
    CMeka& ally = AddUnit(kSmallFoe, Side::Player, 900);
    CMeka& behind = AddUnit(kSmallFoe, Side::Enemy, 700);
    const struct
    {
        const char* fields;
        // Where the initialiser is left empty, all four are false and nobody is hit.
        std::array<bool, 4> hits; // herself, her ally, the enemies in front and behind
    } cases[] = {
        {"", {false, false, true, true}},
        {"グループ=2", {false, true, false, false}},
        {"グループ=4", {true, false, false, false}},
        {"グループ2=6", {}},
        {"フラグ=0x101", {false, false, true, false}},
        {"フラグ=0x8001", {false, false, true, false}},
    };
    const std::array<CMeka*, 4> units{m_player.Get(), &ally, m_foe.Get(), &behind};
    for (const auto& one : cases)
    {
        // A hit is recognised by hit points below 5000, so everyone has to be refilled before each
        // case.
        for (CMeka* unit : units)
            unit->SetHp(5000);
        CountHits("0" + kTouch + one.fields);
        for (std::size_t index = 0; index < units.size(); ++index)
            EXPECT_EQ(units[index]->m_combat.hp < 5000, one.hits[index]) << &one - cases << ", " << index;
    }
    // Two enemies are in reach of this hit, as the first case shows, so a count of 1 means that
    // the protected one was passed over.
    behind.m_combat.protection = Protection::Vanishing;
    EXPECT_EQ(CountHits("0" + kTouch), 1);
}

TEST_F(FightWorks, ShapesDecideWhoIsInReach)
{
    Begin();
    int group = -1;
    int motion = -1;
    ASSERT_TRUE(g_motionGroupManager->FindMotion(MakeMotionFileName(0, 1000, 0), &group, &motion));
    // Leaves out the flag of kTouch, which would hit without shapes. The hit on frame 2 falls into
    // the motion, which runs from frame 0 to 5 and supplies the shapes.
    const std::string swing =
        "0-5 Motion " + std::to_string(group) + "," + std::to_string(motion) + ",2\n2 HitMeka 100 地上/タイプ=5";
    // She stands at 1000 and looks right: 90 in front of her is in reach, 400 is too far, and 140
    // behind her is not covered.
    for (const auto& [x, hits] : {std::pair{1090, 1}, std::pair{1400, 0}, std::pair{860, 0}})
    {
        m_foe->SetPosition(x, kFloor, 0);
        EXPECT_EQ(CountHits(swing), hits) << x;
    }
}

TEST_F(FightWorks, AHitStopsTheAttackerOpensItsCancelAndShowsItsEffect)
{
    Begin();
    // Lasts 30 frames so that it is still there to be examined, and carries 77 as a mark by which
    // it is recognised.
    const int spark = AddMove("0-30 Variable 77\n30 Change End");
    Strike(*m_player, "0" + kTouch +
                          "停止時間=6 キャンセルフラグ=5 エフェクトフラグ=0 ヒットエフェクト/グループ番号=0," +
                          std::to_string(spark));
    EXPECT_EQ(m_player->m_nCancelState, CancelState::Specials);
    const CBattleObject* effect = GetObjectsOfType(ObjectType::Effect).GetFirst();
    ASSERT_NE(effect, nullptr);
    EXPECT_EQ(effect->m_move.generalValue, 77);
    EXPECT_NEAR(effect->m_nX, m_foe->m_nX, 8);
    // Six frames of standstill, five to reach the end of the move at frame 5, and one more until
    // the unit counts as free.
    EXPECT_EQ(RunUntil([&] { return !m_player->IsInWaza(); }), 6 + 5 + 1);
}

TEST_F(FightWorks, TheZoomOfAHitIsDrawnFromARangeOfEitherSign)
{
    Begin();
    for (const std::string range : {"40", "-40"})
    {
        std::set<int> drawn;
        for (int i = 0; i < 12; ++i)
        {
            Strike(*m_player, "0" + kTouch + "拡縮時間=9 30=300~" + range + "..256");
            drawn.insert(GetZoomX());
        }
        // Twelve strikes giving more than four different values tell a draw from a fixed zoom.
        EXPECT_GT(drawn.size(), 4u) << range;
        // Holds for both signs: a range of -40 simply added to 300 would reach down to 260, well
        // below 291.
        EXPECT_GE(*drawn.begin(), 300 - 9) << range;
    }
}

TEST_F(FightWorks, AttackMemoryOutlivesItsAttackWhileAShotCarriesIt)
{
    Begin();
    m_player->SetAttackMemory(CreateAttackMemory(0, 0));
    const std::shared_ptr<AttackMemory> memory = m_player->GetAttackMemory();
    Strike(*m_player, "0" + kTouch);
    CBattleObjectParam param;
    param.parent = m_player.Get();
    param.moveGroup = 0;
    param.move = AddMove("5" + kTouch + "\n9 Change End");
    CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Player), param, false);
    // Must follow the registration of the shot, which thereby carries the former memory while the
    // leader already has a new one.
    m_player->SetAttackMemory(CreateAttackMemory(1, 1));
    EXPECT_EQ(GetAttackMemories().size(), 2u);
    Run(20);
    // One hit of 100 by her own blow and one by the shot on its frame 5, added up in the same
    // record.
    EXPECT_EQ(memory->hits, 2);
    EXPECT_EQ(memory->damage, 200);
    // The shot has ended at its frame 9, so the former memory has left the list, although the
    // pointer above still keeps it readable.
    EXPECT_EQ(GetAttackMemories().size(), 1u);
}

TEST_F(FightWorks, AStatusEventChangesItsOwnUnitOrTheOneItHits)
{
    Begin();
    const std::string change = "使用フラグ[13]=1 パラメータ[13]=50 挿入タイプ=3 終了時間=10 データタイプ=1 待ち時間=-1";
    Strike(*m_player, "0 Status ターゲットタイプ=1 " + change);
    // 50 percent on top of a dash speed of 5 gives 7.5, which the integer division cuts to 7.
    EXPECT_EQ(m_player->GetMotionSpeed(MotionNo::Dash), 5 * 150 / 100);
    EXPECT_EQ(RunUntil([&] { return m_player->GetMoveSpeed() == 100; }), 11);

    std::string fields = "38/ヒット時フラグ=1 38/ターゲットタイプ=2";
    std::istringstream words(change);
    // Splits the text at its spaces, since in a hit event each field needs the prefix 38/ of its
    // own.
    for (std::string word; words >> word;)
        fields += " 38/" + word;
    Strike(*m_player, "0" + kTouch + fields);
    Run(1);
    EXPECT_EQ(m_foe->GetMoveSpeed(), 150);
    // The leader's own change has run out by now, so 100 shows that the hit altered only its
    // target.
    EXPECT_EQ(m_player->GetMoveSpeed(), 100);
}

TEST_F(FightWorks, AMoveChangesWeaponAndForm)
{
    Begin();
    Strike(*m_player, "0-2 ChangeWeapon 9\n0-2 ToolParam 1");
    EXPECT_EQ(m_player->m_model.unit->GetSlotItem(9), 4500);
    RunUntil([&] { return !m_player->IsInWaza(); });
    // The weapon is borrowed for the technique and goes back with its end, whereas the form stays
    // changed.
    EXPECT_NE(m_player->m_model.unit->GetSlotItem(9), 4500);
    EXPECT_EQ(m_player->m_nAlternateForm, 1);
}

TEST_F(FightWorks, AnEarlyPressIsDeliveredOnceAfterItsWindow)
{
    Begin();
    Strike(*m_player, "2-6 PrecedeInput 指定キー=1", 0, 20);
    // Strike has run frame 0 and this runs frames 1 to 3, so the press falls on frame 4, inside
    // the window from 2 to 6.
    Run(3);
    Hold(InputBit::Cancel);
    Run(1);
    Hold(0);
    std::vector<int> frames;
    for (int frame = 5; frame < 15; ++frame)
    {
        Run(1);
        if ((m_player->m_input.pressed & UnitButton::Attack) != 0)
            frames.push_back(frame);
    }
    // One entry only: the stored press arrives after the window has closed and is not repeated.
    EXPECT_EQ(frames, std::vector{8});
}

TEST_F(FightWorks, TheComputerPressesButtonsByWhoIsNear)
{
    Begin();
    // The two stand 200 apart. A reach of 250 includes the leader and presses the button for near,
    // 150 leaves her out and presses the other.
    for (const auto& [reach, bits] : {std::pair{"250", 0x100u}, std::pair{"150", 0x800u}})
    {
        Strike(*m_foe, std::string("0-4 CpuButton フラグ=1 範囲内ボタン=1 範囲外ボタン=2 サイズ=") + reach + ",200");
        Run(1);
        EXPECT_EQ(m_foe->m_input.held, bits);
    }
}

TEST_F(FightWorks, TheMoreUrgentWarningStays)
{
    Begin();
    const std::string warning = "0-4 Escape フラグ=1 サイズ=300,300 回避方向=Fixed(10) ";
    // The enemy is updated after the leader, so his warning is still with her when the frame is over.
    Strike(*m_foe, warning + "プライオリティ=5 回避角度=180\n" + warning + "プライオリティ=5 回避角度=0");
    EXPECT_TRUE(m_player->m_bAttackWarning);
    // Both warnings have priority 5, so the first one stays: 180 plus the fixed 10. The second
    // would have left 10.
    EXPECT_EQ(m_player->m_nCounterAngle, 190);
    EXPECT_EQ(m_player->m_opClaimTarget.Get(), m_foe.Get());
    RunUntil([&] { return !m_foe->IsInWaza(); });
    EXPECT_FALSE(m_player->m_bAttackWarning);
}
} // namespace
