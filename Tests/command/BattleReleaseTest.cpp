/*
 * Runs a hundred battles with displays and sound and checks that each gives back what it took. The
 * fixture leaves battle play before the test starts, so the number of objects counted first is
 * that of a game at rest. A round enters battle play, fills the field, breaks off at a changing
 * moment and compares the number again. The loads of move, unit and sprite groups are checked once
 * at the end, where a single forgotten one would still show.
 */
#include "command/BattleCommandFixture.h"

#include "battle/hud/GameHud.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/Camera.h"
#include "battle/stage/ScreenEffectManager.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/Wave.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/unit/MekaGroupManager.h"

namespace
{

// The game never asks how many objects there are. An explicit instantiation may name a private member.
std::size_t CountObjects();

template <auto List>
struct ObjectCounter
{
    // A friend defined inside the template comes to life when the template is instantiated. That
    // gives the function declared above its body, with the member pointer filled in.
    friend std::size_t CountObjects() { return (*g_objectManager.*List).size(); }
};
template struct ObjectCounter<&CObjectManager::m_objects>;

// Before battle play, in a game with its displays and with sound.
class BattleRelease : public BattleCommandFixture
{
protected:
    BattleRelease()
    {
        ReleaseBattleMode();
        Flush();
        SetBattleConfigDefaults();
        SignUpBattleHud();
        g_soundMixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
    }

    ~BattleRelease() override
    {
        // The battle goes first, while the displays and the mixer that its objects use are still
        // there.
        ReleaseBattleSystem();
        Flush();
        SetBattleHud(nullptr);
        g_soundMixer.reset();
    }

    static CObjectPointer Sound(CObject& source, bool isLooping)
    {
        // The sound does not release itself, so if it is gone after the battle, it was the end of
        // the battle that removed it.
        return RegisterObject(std::make_unique<CBattleSE>(BattleSeRequest{
            .source = &source, .isLooping = isLooping, .releasesItself = false, .wave = std::make_shared<CWave>()}));
    }
};

TEST_F(BattleRelease, AHundredBattlesLeaveNothingBehind)
{
    const std::size_t objectsBefore = CountObjects();
    for (int round = 0; round < 100; ++round)
    {
        SCOPED_TRACE(round);
        EnterBattlePlay();
        CMeka& player = AddPlayer(1000);
        if (round % 2)
            AddPartner(900);
        Spawn(1, 1120);
        Call("AddEncountB", {9, 3, Side::Enemy, 0, 1, 100, 0, kFloor, 0, 1, 1, -1});
        Call("CreateMapObj", {5, 8, 0, 700, kFloor, 0, 0});
        Call("CreateEffect", {7, 0, 15, -1, 2, 0});
        BeginFight(true);
        Run(1);
        // The move repeats after 20 rounds and the number of frames after 13. The two have no
        // common factor, so no pair comes twice in a hundred rounds.
        player.m_nPendingWaza = round % 20;
        m_opScreenEffectManager->StartFlame(0, 0, 1, 1);
        m_opScreenEffectManager->StartCutIn(0, 0);
        const CObjectPointer sounds[] = {Sound(player, false), Sound(player, true)};
        Run(2 + round % 13);
        // Up to 7 frames after the order the move must still be running, so those battles end in
        // the middle of it. Later it may be over.
        ASSERT_TRUE(player.IsInWaza() || round % 13 > 5);
        ASSERT_TRUE(sounds[0] && sounds[1]);
        // Makes sure that there was something to clean up, or the equal count below would prove
        // little.
        ASSERT_GT(CountObjects(), objectsBefore + 20);
        Call("EndBattleMode");
        Flush();

        ASSERT_FALSE(sounds[0] || sounds[1]);
        ASSERT_EQ(CountObjects(), objectsBefore);
        ASSERT_EQ(GetAllBattleObjects().GetCount(), 0);
        ASSERT_TRUE(g_unitRecords.empty());
        ASSERT_FALSE(g_battleScene.hasManager || g_battleScene.hasMap || g_bPlayOnly);
    }
    for (int group = 0; group < g_wazaGroupManager->GetCount(); ++group)
        EXPECT_EQ(g_wazaGroupManager->Get(group)->GetLoadCount(), 0) << "move group " << group;
    for (int group = 0; group < g_mekaGroupManager->GetCount(); ++group)
        for (int part = 0; part < kMekaParts; ++part)
            EXPECT_EQ(FindMekaGroup(group)->GetUseCount(MekaPart{part}), 0) << "unit group " << group << ", " << part;
    for (int group = 0; group < g_spriteGroupManager->GetCount(); ++group)
        EXPECT_FALSE(g_spriteGroupManager->GetSprite(group)) << "sprite group " << group;
}

} // namespace
