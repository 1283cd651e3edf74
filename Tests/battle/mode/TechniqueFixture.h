/*
 * Prepares a repeatable duel and steers it by button presses. A test calls Begin first, because
 * both unit pointers are empty until then, presses buttons with Enter and reads from Command which
 * slot is in use. RunUntilAtRest brings the leader back to standing before the next input.
 */
#pragma once

#include "DuelFixture.h"
#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/unit/ExciteGaugeData.h"

// The leader, with a technique of the sample in every kind of slot, looks at an enemy to her right, who stands still.
class TechniqueFixture : public DuelFixture
{
protected:
    static constexpr std::uint32_t kAttack = UnitButton::Attack;
    static constexpr std::uint32_t kSecond = UnitButton::Second;
    static constexpr std::uint32_t kGuard = UnitButton::Guard;
    static constexpr int kStart = 1000;
    static constexpr int kNear = 100;
    static constexpr int kFar = 900;

    TechniqueFixture()
    {
        // Fixed seeds for both random sources make each test run the same way.
        SeedRand(1);
        g_randomEngine.Seed(1);
    }

    void Begin(int distance, int chainPlaces = 3, int effect = 0)
    {
        MakePlain(kSmallFoe);
        Arm(chainPlaces, effect, 1);
        // The rows of the technique table are the move records.
        constexpr std::pair<int, int> kSlotsAndRows[] = {{0, 0},   {1, 1},   {2, 5},   {6, 14},  {7, 15},
                                                         {8, 8},   {14, 16}, {15, 11}, {16, 17}, {17, 6},
                                                         {18, 18}, {19, 3},  {20, 19}};
        for (const auto& [slot, row] : kSlotsAndRows)
        {
            // The pair {2, 5} puts row 5 into slot 2, here and in the battle's equipment set.
            Equip(slot, row, 20);
            CBattleCommon::SetEquipSlot(0, slot, row);
        }
        CBattleCommon::ApplyEquipmentSet(0);
        m_player.Set(&AddPlayer(kStart));
        m_foe.Set(&AddUnit(kSmallFoe, Side::Enemy, kStart + distance));
        BeginFight();
        m_foe->TurnToSide(90);
        m_foe->SelectCpuAlgorithm(-1);
        Run(10);
        m_player->SetHp(m_player->m_combat.maxHp);
        // Three of four stocks leave room to gain and enough to spend.
        m_player->m_spExcite->m_nMaximum = 4 * kGaugeStock;
        m_player->m_spExcite->Set(3 * kGaugeStock);
    }

    // Each for one frame.
    static void Enter(std::initializer_list<std::uint32_t> inputs)
    {
        for (const std::uint32_t bits : inputs)
        {
            Hold(bits);
            Run(1);
        }
        // No frame follows the release. Equal inputs in a row are one long hold; a 0 between them
        // makes two presses.
        Hold(0);
    }

    int Command() const { return m_player->IsInWaza() ? m_player->m_combat.commandSlot : -1; }

    void RunUntilAtRest() const
    {
        const auto rests = [&] { return !m_player->IsInWaza() && m_player->m_motionNo == MotionNo::Stand; };
        // A failed assertion leaves this method, not the calling test.
        ASSERT_GE(RunUntil(rests), 0);
        Run(15);
    }

    TObjectPointer<CMeka> m_player;
    TObjectPointer<CMeka> m_foe;
};
