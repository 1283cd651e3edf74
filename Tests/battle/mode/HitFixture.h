#pragma once

#include "DuelFixture.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/unit/WeakPoint.h"

// The leader, at level 1 with a technique of attack 100 in her first slot, looks at an enemy to her right. Both have
// attack and defence values that change nothing, and 5000 hit points.
class HitFixture : public DuelFixture
{
protected:
    // For Strike: hits without shapes, and makes the other reel for 20 frames.
    static inline const std::string kBlow = "0 HitMeka 100 フラグ=1 地上/ヒットバック時間=20,20";

    void Begin()
    {
        MakePlain(kLeaderGroup);
        MakePlain(kSmallFoe);
        for (const int slot : {0, 1, 6, 8, 14, 16, 18, 19, 20})
            Equip(slot, 0, 100);
        m_player.Set(&AddPlayer(1000));
        m_foe.Set(&AddUnit(kSmallFoe, Side::Enemy, 1200));
        BeginFight();
        Run(2);
        for (CMeka* unit : {m_player.Get(), m_foe.Get()})
        {
            Set(*unit, StatusParam::MaxHp, 5000);
            Set(*unit, StatusParam::WeaponDefence, 0);
            Set(*unit, StatusParam::AbilityDefence, 0);
            Set(*unit, StatusParam::Recovery, 0);
            unit->LoadUnitStatus();
            unit->SetHp(5000);
        }
        // (90 + 10) / 100 against an enemy, (170 + 30) / 200 against the player's side.
        Set(*m_player, StatusParam::WeaponAttack, 0, -10);
        Set(*m_player, StatusParam::AbilityAttack, 0, -10);
        Set(*m_foe, StatusParam::WeaponAttack, 70);
        m_foe->TurnToSide(90);
    }

    static void Set(CMeka& unit, int parameter, int base, int adder = 0)
    {
        unit.GetRecord().m_pStatus->SetParam(StatusLayer::Base, parameter, base);
        unit.GetRecord().m_pStatus->SetParam(StatusLayer::Adder, parameter, adder);
    }

    // Starts a move with these events as an attack of the unit, with m_waza as its record, and runs its first frame.
    void Strike(CMeka& unit, const std::string& events, int slot = 0, int frames = 5)
    {
        if (unit.IsInWaza())
            unit.EndWaza(false);
        const auto record = std::make_shared<CMekaWazaGroup>(*unit.m_pMekaGroup);
        static_cast<MekaWazaValues&>(*record) = m_waza;
        unit.m_pWazaData = record;
        unit.m_nWazaNo = 0;
        unit.m_nCancelState = CancelState::Closed;
        unit.m_combat.commandSlot = slot;
        unit.GetResults().Attack(slot);
        unit.m_move.command =
            PendingCommand::StartUnitMove(AddMove(events + "\n" + std::to_string(frames) + " Change End"), 0);
        Run(1);
    }

    // What the other one loses by it.
    int Damage(CMeka& unit, const std::string& events, int slot = 0)
    {
        const CMeka& other = &unit == m_player.Get() ? *m_foe : *m_player;
        const int before = other.m_combat.hp;
        Strike(unit, events, slot);
        return before - other.m_combat.hp;
    }

    TObjectPointer<CMeka> m_player;
    TObjectPointer<CMeka> m_foe;
    MekaWazaValues m_waza{.comment = {}, .attackLevel = 2, .baseAttack = 100000};
};
