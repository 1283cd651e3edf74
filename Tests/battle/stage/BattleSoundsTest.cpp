#include "battle/stage/BattleSounds.h"

#include "battle/object/BattleObject.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleVoices.h"
#include "game/party/BattleStatus.h"
#include "ui/ObjectManager.h"
#include "waza/TableFixture.h"

namespace
{

class BattleSounds : public TableFixture
{
protected:
    struct Partner : CBattleObject
    {
        Partner() : CBattleObject({}, ObjectType::Unit) {}
        bool IsPartner() const override { return true; }
    };

    BattleSounds()
    {
        g_objectManager = std::make_unique<CObjectManager>();
        CBattleCommon::g_battleStatus.seChannelLimit = 8;
    }
    ~BattleSounds() override { g_objectManager.reset(); }

    static int CountSounds()
    {
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
        int count = 0;
        g_objectManager->ForEach([&](CObject& object) { count += dynamic_cast<CBattleSE*>(&object) != nullptr; });
        return count;
    }

    // The first heroine navigates, with files for these lines only.
    static void MakeNavigator(std::initializer_list<int> lines)
    {
        constexpr int kGroup = 64;
        while (!m_lpVoiceGroupManager->GetGroup(kGroup))
            m_lpVoiceGroupManager->InsertGroup(-1);
        for (int line = 0; line < 40; ++line)
            m_lpVoiceGroupManager->InsertVoice(kGroup, -1)->fileName = std::ranges::count(lines, line) ? "asset0" : "";
        SetNaviChar(0);
        RegisterObject(std::make_unique<Partner>());
    }

    // The priority of the line that is being said; -1 for none.
    static int Spoken()
    {
        CountSounds();
        int priority = -1;
        g_objectManager->ForEach([&](CObject& object) {
            if (const auto* voice = dynamic_cast<CBattleSE*>(&object))
                priority = voice->GetPriority();
        });
        return priority;
    }
};

TEST_F(BattleSounds, EachSoundOfAFramePlaysOnceAndOnlyForASourceThatStillExists)
{
    CObject* first = RegisterObject(std::make_unique<CObject>());
    CObject* second = RegisterObject(std::make_unique<CObject>());
    CObject* gone = RegisterObject(std::make_unique<CObject>());
    for (CObject* source : {gone, first, second})
        RequestSe(source, 0, 0, false);
    RequestSe(first, 0, 1, false);
    RequestSe(gone, 0, 2, false);
    RequestSe(first, 0, 99, false);
    RequestSe(first, -1, 0, false);
    gone->Release();
    EXPECT_EQ(CountSounds(), 0);
    FlushSeRequests(32);
    EXPECT_EQ(CountSounds(), 2);
    FlushSeRequests(32);
    EXPECT_EQ(CountSounds(), 2);
}

TEST_F(BattleSounds, AWaitingLineOfTheNavigatorGivesWayOnlyToOneAsImportant)
{
    // Situations 0, 1 and 4 have the priorities 4, 3 and 2; situation 5 has no file.
    MakeNavigator({0, 5, 14});
    SelectNaviVoice(2, 1, 0);
    SelectNaviVoice(0, 0, 0);
    SelectNaviVoice(0, 5, 0);
    SelectNaviVoice(0, 21, 0);
    for (const int expected : {-1, -1, 3})
    {
        UpdateNavi();
        EXPECT_EQ(Spoken(), expected);
    }

    SelectNaviVoice(5, 1, 0);
    SelectNaviVoice(0, 4, 0);
    UpdateNavi();
    EXPECT_EQ(Spoken(), 2);
    EXPECT_EQ(CountSounds(), 1);
}

} // namespace
