#pragma once

#include "adv/menu/StoryFixture.h"
#include "game/party/BattleStatus.h"
#include "quest/QuestManager.h"
#include "ui/ObjectSlots.h"

// The sample game's quests on the story screen, with a script that stands still. Quest 0 pays 120.
class QuestFixture : public StoryFixture
{
protected:
    static constexpr int kReward = 120;

    QuestFixture()
    {
        m_party.Initialize(true);
        std::ranges::fill(m_party.helpSeen, ~0u);
        m_party.money = 0;
        g_nWaitWord = WaitWord::Stopped;
    }

    static CQuestManager& Quests() { return CQuestManager::GetInstance(); }
    static int State(int id) { return Quests().GetQuestState(id); }
    static void Wait(int frames) { Play("0 wheel 0", frames); }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
};
