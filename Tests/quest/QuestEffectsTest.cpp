/*
 * Counts frames to pin down when the quest effects give the wait word back and when they pay, and
 * checks that no listed way of ending a success pays twice or not at all. CQuestManager starts an
 * effect and sets g_nWaitWord to Show; the helpers then run frames, feeding input through
 * g_inputState, until the word changes. Manager, wait word and party are globals that outlive a
 * single effect, so one case can disturb the next if its state is not put back.
 */
#include "quest/QuestFixture.h"

#include "game/save/SaveParts.h"
#include "state/FieldRows.h"
#include "state/GameData.h"

#include <functional>

namespace
{

class QuestEffectsTest : public QuestFixture
{
protected:
    // Objects alone, with this input in the first frame.
    static void Frames(int count, std::uint32_t pressed = 0)
    {
        Flush();
        g_inputState.trigger[0] = pressed;
        RunFrames(1);
        g_inputState.trigger[0] = 0;
        RunFrames(count - 1);
    }

    // The limit of 1000 frames turns an effect that never gives the word back into a failed
    // comparison instead of a hang.
    static int CountFramesOfWait(std::uint32_t pressed = 0)
    {
        int frames = 0;
        for (; g_nWaitWord == WaitWord::Show && frames < 1000; ++frames)
            Frames(1, pressed);
        return frames;
    }
};

TEST_F(QuestEffectsTest, TheHappeningTakesNoInputAndGivesTheBarsBack)
{
    Quests().ShowHappeningEffect();
    EXPECT_FALSE(g_stateMap.GetInt(key::MenuShown));
    // Both bits are pressed in every one of these 230 frames and shorten nothing.
    EXPECT_EQ(CountFramesOfWait(InputBit::Decide | InputBit::Cancel), 20 + 180 + 30);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_TRUE(g_stateMap.GetInt(key::MenuShown));
}

TEST_F(QuestEffectsTest, TheScriptGoesOnWhenAnEffectBeginsToClose)
{
    // Cancel leaves a failure at its full 490 frames, yet cuts a success from 700 to 3.
    const struct
    {
        void (CQuestManager::*begin)(int);
        std::uint32_t pressed; // in every frame
        int frames;
    } cases[] = {
        {&CQuestManager::FailQuest, 0, 490},
        {&CQuestManager::FailQuest, InputBit::Cancel, 490},
        {&CQuestManager::FailQuest, InputBit::Decide, 1},
        {&CQuestManager::SucceedQuest, 0, 700},
        {&CQuestManager::SucceedQuest, InputBit::Cancel, 3},
    };
    for (const auto& effect : cases)
    {
        (Quests().*effect.begin)(0);
        EXPECT_EQ(CountFramesOfWait(effect.pressed), effect.frames);
        EXPECT_EQ(g_nWaitWord, WaitWord::Run);
        g_nWaitWord = WaitWord::Stopped; // the next command's wait is not cut short
        Frames(61);
        EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    }
}

TEST_F(QuestEffectsTest, TheRewardArrivesInItsFrame)
{
    m_party.fieldMap = FieldMapNo::Random;
    Quests().SucceedQuest(0);
    Frames(359);
    EXPECT_EQ(m_party.money, 0);
    Frames(1);
    EXPECT_EQ(m_party.money, kReward);

    Quests().SucceedQuest(0);
    // One Decide in the first frame moves the payment from frame 360 to frame 30.
    Frames(29, InputBit::Decide);
    EXPECT_EQ(m_party.money, kReward);
    Frames(1);
    EXPECT_EQ(m_party.money, 2 * kReward);
    EXPECT_EQ(m_party.dungeonRuns[GameMode::Story].floorMoney, 0); // no find on its floor
}

TEST_F(QuestEffectsTest, TheRewardIsPaidOnceHoweverTheEffectEnds)
{
    const auto press = [](int times) {
        for (; times > 0; --times)
            Frames(1, InputBit::Decide);
    };
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"watched", [] {}},
        {"skipped", [&] { press(1); }},
        {"skipped to the payment", [&] { press(2); }},
        {"pressed on and on", [&] { press(40); }},
        {"released with the scene", [] { Quests().ReleaseWindows(); }},
        {"saved", [] { CollectParts({g_questPart}); }},
        {"under another effect", [] { Quests().FailQuest(1), Quests().ReleaseWindows(); }},
    };
    for (const auto& [name, end] : ends)
        for (const int frame : {1, 31, 200, 359, 360, 699, 720})
        {
            // Each SucceedQuest pays anew, so the purse must start from zero.
            m_party.money = 0;
            Quests().SucceedQuest(0);
            Frames(frame);
            end();
            Frames(800);
            EXPECT_EQ(m_party.money, kReward) << name << " in frame " << frame;
        }
}

} // namespace
