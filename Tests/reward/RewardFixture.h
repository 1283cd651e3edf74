/*
 * Sets up a fresh party and item storage for the reward tests. StartGame can be called again
 * within a test to begin another game, and m_leader and m_partner then show the new values, as
 * they refer to the global party.
 */
#pragma once

#include "GameFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "game/party/PartyRoles.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/GameRewards.h"
#include "state/ControllerState.h"
#include "state/InputState.h"

#include <cstdint>

// Heroine 0 with heroine 1 as her partner, and the small tables. There are no sprites, fonts or sounds.
class RewardFixture : public GameFixture
{
protected:
    RewardFixture()
    {
        small::LoadTables();
        StartGame();
        g_nWaitWord = WaitWord::Run;
    }

    ~RewardFixture() override { ReleaseRewards(); }

    void StartGame()
    {
        m_party.Initialize(false);
        GetItemStorage().Clear();
        // She has to be a member before she is chosen as partner.
        m_party.heroines[1].isMember = true;
        ChooseForParty(0, 1);
        PlayAsParty();
    }

    static void Press(std::uint32_t bit = InputBit::Decide)
    {
        g_inputState.trigger[0] = bit;
        RunFrames(1);
        g_inputState.trigger[0] = 0;
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    // Declared after m_party, from which both references are initialised.
    const HeroineStatus& m_leader = m_party.heroines[0];
    const HeroineStatus& m_partner = m_party.heroines[1];
    CPopupEffectManager& m_popups = CPopupEffectManager::GetInstance();
};
