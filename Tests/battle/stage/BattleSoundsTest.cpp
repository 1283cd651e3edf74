/*
 * Checks when battle sounds start. A listener gets the name of each sound that starts, and the
 * fixture keeps one character of it, so that a test can compare strings such as "01". Requests and
 * navigator lines only wait until FlushSeRequests or UpdateNavi runs, so a test asks first, runs
 * one of these, and then reads what was heard, which also empties the record.
 */
#include "battle/stage/BattleSounds.h"

#include "battle/object/BattleObject.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleVoices.h"
#include "engine/platform/sound/SoundDevice.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "ui/ObjectManager.h"
#include "waza/TableFixture.h"

#include <cstring>

namespace
{

class BattleSounds : public TableFixture
{
protected:
    struct Partner : CBattleObject
    {
        Partner() : CBattleObject({}, ObjectType::Unit) {}
        bool IsPartner() const override { return true; }
        bool HasVoice() const override { return true; }
    };

    BattleSounds()
    {
        g_objectManager = std::make_unique<CObjectManager>();
        CBattleCommon::g_battleStatus.seChannelLimit = 8;
        g_soundMixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
        s_heard.clear();
        // Keeps only the character after "asset", so sound numbers must stay below ten to be told
        // apart.
        g_soundListener = [](const std::string& name) { s_heard += name[std::strlen("asset")]; };
    }

    ~BattleSounds() override
    {
        g_soundListener = nullptr;
        g_objectManager.reset();
        g_soundMixer.reset();
    }

    // The first heroine navigates, with files for these lines only: sound 0 for the first of them, and so on.
    static void MakeNavigator(std::initializer_list<int> lines)
    {
        constexpr int kGroup = 64;
        while (!m_lpVoiceGroupManager->GetGroup(kGroup))
            m_lpVoiceGroupManager->InsertGroup(-1);
        // Leaves forty lines without a file, so the lines passed in must lie between 0 and 39.
        for (int line = 0; line < 40; ++line)
            m_lpVoiceGroupManager->InsertVoice(kGroup, -1)->fileName.clear();
        for (int sound = 0; const int line : lines)
            m_lpVoiceGroupManager->GetVoice(kGroup, line)->fileName = "asset" + std::to_string(sound++);
        g_battleMode = BattleMode::Adventure;
        SetNaviChar(0);
        RegisterObject(std::make_unique<Partner>());
    }

    // The sounds that have started since it was last asked, as "02".
    static std::string Heard() { return std::exchange(s_heard, {}); }

    static inline std::string s_heard;
};

TEST_F(BattleSounds, EachSoundOfAFramePlaysOnceAndOnlyForASourceThatStillExists)
{
    CObject* first = RegisterObject(std::make_unique<CObject>());
    CObject* second = RegisterObject(std::make_unique<CObject>());
    CObject* gone = RegisterObject(std::make_unique<CObject>());
    // The source that is released asks for sound 0 first, so the sound must survive through the
    // requests of the two others. Sound 2 has no other source and is dropped.
    for (CObject* source : {gone, first, second})
        RequestSe(source, 0, 0, false);
    RequestSe(first, 0, 1, false);
    RequestSe(gone, 0, 2, false);
    RequestSe(first, 0, 99, false);
    RequestSe(first, -1, 0, false);
    gone->Release();
    EXPECT_EQ(Heard(), "");
    FlushSeRequests(32);
    EXPECT_EQ(Heard(), "01");
    FlushSeRequests(32);
    EXPECT_EQ(Heard(), "");
}

TEST_F(BattleSounds, AWaitingLineOfTheNavigatorGivesWayOnlyToOneAsImportant)
{
    // Situations 0, 1 and 4 have the priorities 4, 3 and 2; situation 5 has no file.
    MakeNavigator({0, 5, 14});
    // The lower number wins: situation 1 (3) holds out against situation 0 (4) and starts on the
    // third update, after its delay of 2.
    SelectNaviVoice(2, 1, 0);
    SelectNaviVoice(0, 0, 0);
    SelectNaviVoice(0, 5, 0);
    SelectNaviVoice(0, 21, 0);
    for (const char* expected : {"", "", "1"})
    {
        UpdateNavi();
        EXPECT_EQ(Heard(), expected);
    }

    SelectNaviVoice(5, 1, 0);
    SelectNaviVoice(0, 4, 0);
    UpdateNavi();
    EXPECT_EQ(Heard(), "2");
}

} // namespace
