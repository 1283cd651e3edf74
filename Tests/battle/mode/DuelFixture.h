#pragma once

#include "BattleFixture.h"
#include "battle/object/VectorManager.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/UnitStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "host/Text.h"
#include "waza/unit/MekaGroupManager.h"

#include <functional>

// A fight between the leader and a small enemy whose numbers are the test's own, not those of the sample's balance.
class DuelFixture : public BattleFixture
{
protected:
    static BATTLESTATUS& Party() { return CBattleCommon::g_battleStatus; }

    // Loads a unit group and makes it plain: level 1, no moves for its motions but those of getting up, and the
    // speeds of a new status record.
    static MekaStatusData& MakePlain(int number)
    {
        m_lpScriptManager->RequestUnitGroup(number, {MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kFirst});
        m_lpMekaLoader->LoadNow(number);
        CMekaGroup& group = *FindMekaGroup(number);
        for (int slot = 0; slot < MotionSlot::FrontRolling; ++slot)
        {
            if (slot != MotionSlot::WakeUpFaceUp && slot != MotionSlot::WakeUpFaceDown)
                group.m_motionSlots[slot] = {};
        }
        MekaStatusData& data = *group.m_pStatusData;
        data = {.comment = {},
                .wazaGroup = data.wazaGroup,
                .spriteGroup = data.spriteGroup,
                .strengthLevel = 1,
                .baseHp = 5000};
        data.parameters.fill(0);
        return data;
    }

    // The labels of a move source are UTF-8.
    static int AddMove(const std::string& text) { return BattleFixture::AddMove(host::ToUtf8(text)); }

    // Frames until it holds; -1 when it does not within the limit.
    static int RunUntil(const std::function<bool()>& holds, int limit = 600)
    {
        for (int frames = 0; frames <= limit; ++frames, Run(1))
        {
            if (holds())
                return frames;
        }
        return -1;
    }

    // The motions that a unit goes through, until it is gone or has stood for a frame after another one.
    static std::vector<int> TraceMotions(CMeka& unit, int limit = 600)
    {
        const TObjectPointer<CMeka> watched(&unit);
        std::vector<int> motions;
        RunUntil(
            [&] {
                if (watched && watched->m_motionNo != (motions.empty() ? MotionNo::Stand : motions.back()))
                    motions.push_back(watched->m_motionNo);
                return !watched || (!motions.empty() && motions.back() == MotionNo::Stand);
            },
            limit);
        return motions;
    }

    // Puts a new technique into a command slot of the leader.
    static void Equip(int slot, int row, int attack)
    {
        CommandItem item = CreateCommandItem(row, 1, false);
        item.attack = attack;
        item.effects = {};
        GetItemStorage().AddCommand(item);
        Party().SetEquipCommand(0, slot, item.id);
        CBattleCommon::ApplyEquipmentSet(0);
    }

    // A weapon with so many places in its chain, and one skill effect.
    static void Arm(int places, int effect = 0, int value = 0, int row = 0)
    {
        WeaponItem item = CreateWeaponItem(row, 1, false);
        item.commandSlots = places;
        item.effects[0] = {effect, 0, value, 0};
        GetItemStorage().AddWeapon(item);
        Party().heroines[0].weapon = item.id;
        Party().RecalcAllHeroines();
    }
};
