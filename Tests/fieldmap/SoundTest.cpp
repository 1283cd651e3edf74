/*
 * Listens to the field's sounds by mixing them into a buffer. The tests add a wave of one constant
 * value, so the last sample of each side shows directly how loud a sound is. Each frame runs the
 * field first and the mixer after it, which lets positions, fades and ends take effect as in play.
 */
#include "engine/platform/sound/SoundDevice.h"
#include "fieldmap/FieldFixture.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "sampledata/formats/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace fieldmap
{
namespace
{

// Before the fixture's caches, so that it outlasts their sounds.
struct Listener
{
    Listener() { device.InitializeOnDemand(); }

    CSoundDevice device;
};

class FieldSound : protected Listener, public FieldFixture
{
protected:
    // Two seconds of one value.
    void AddSound(const std::string& name)
    {
        sampledata::Sound sound;
        // 88200 samples at 735 for each frame last 120 frames; the tests choose their waits around
        // that number.
        sound.left.assign(88200, 0.5f);
        const sampledata::Bytes file = sampledata::ToWave(sound);
        AddFile(name + ".wav", {file.begin(), file.end()});
    }

    // Left and right after so many frames, in percent of that value.
    static std::pair<int, int> Hear(int frames = 2)
    {
        // One frame is 735 samples for each of two sides, taken in turn. The buffer is cleared
        // each time, so only the last frame is measured.
        std::vector<float> out(2 * 735);
        for (; frames > 0; --frames)
        {
            Run();
            std::ranges::fill(out, 0.0f);
            g_soundMixer->Mix(out);
        }
        // The value is 0.5, so times 200 gives 100 for full loudness. The last two samples are
        // left and right.
        return {std::lround(out[out.size() - 2] * 200), std::lround(out.back() * 200)};
    }
};

TEST_F(FieldSound, ASourceIsHeardFromItsSideAndItsDistance)
{
    g_settings.systemSeVolume = 32;
    AddSound("FieldMapEnemyActive");
    Enter("row 0000011111\n row 22........", {10, 0});
    const auto hearFrom = [](GridPlace place) {
        const CObjectPointer sound = PlayFieldSe(FieldSe::EnemyActive, &AddUnit(place, 5, 1, UnitKind::Script));
        const std::pair<int, int> heard = Hear();
        // Stops this source before the next is measured, or both would be heard. A sound that has
        // already gone leaves the pointer empty.
        if (sound)
            sound->Release();
        return heard;
    };
    EXPECT_EQ(hearFrom({10, 0}), std::pair(100, 100));
    // Eight columns of 40 pixels are 320, to the right; the next source lies as far to the left.
    EXPECT_EQ(hearFrom({18, 0}), std::pair(0, 69));
    EXPECT_EQ(hearFrom({2, 0}), std::pair(69, 0));
    EXPECT_EQ(hearFrom({9, 1}).first, 61); // a row counts as 400 pixels
    EXPECT_EQ(hearFrom({40, 0}), std::pair(0, 0));
    // No file was added for this one, so there is no sound to return.
    EXPECT_EQ(PlayFieldSe(FieldSe::Encount), nullptr);
}

TEST_F(FieldSound, WithItsSkillASecretWayHumsUntilItIsFound)
{
    g_settings.systemSeVolume = 32;
    AddSound("FieldMapSearchSecretLink");
    const std::string plan = "row 01\n way 0 1 secret";
    Enter(plan, {4, 0});
    EXPECT_EQ(Hear().second, 0);

    LoadRows(g_gameTables.weapons, "Rod\t0\t100\t20\t2\t1\t2\t0\t1\t0\t20\t100\t1\t30\n");
    const WeaponItem rod = CreateWeaponItem(0, 1, false);
    GetItemStorage().AddWeapon(rod);
    CBattleCommon::g_battleStatus.heroines[0].weapon = rod.id;
    // Works out the heroine's values again, which brings in the weapon's skill before the field is
    // entered anew.
    CBattleCommon::g_battleStatus.RecalcHeroine(0);
    Enter(plan, {4, 0});
    // 200 frames are longer than the wave's 120, so the hum has to repeat.
    EXPECT_GT(Hear(200).second, 80);
    Step(InputBit::Right);
    EXPECT_EQ(Hear(16).second, 0);
}

TEST_F(FieldSound, ALargeRoomIsRevealedAsLoudlyAsASmallOne)
{
    g_settings.systemSeVolume = 32;
    AddSound("FieldMapForestEffect");
    Enter("row 01234\n way 0 1\n room 1 2 3 4", {4, 0});
    // Waits past the 120 frames of the sound from the start, so that the next one is measured
    // alone.
    Hear(130); // the first area has its own
    EXPECT_EQ(Hear(), std::pair(0, 0));
    Step(InputBit::Right);
    // Four areas are revealed at once. Four sounds together would be louder than 100.
    EXPECT_EQ(Hear(), std::pair(100, 100));
}

TEST_F(FieldSound, ASoundGoesWhenItHasEndedOrFaded)
{
    AddSound("FieldMapEnemyActive");
    Enter("row 0");
    const CObjectPointer once = PlayFieldSe(FieldSe::EnemyActive);
    const TObjectPointer<CSe> loop = PlayFieldSe(FieldSe::EnemyActive, nullptr, true);
    // 100 frames are still within the wave, and 30 more go past its 120. The pointers become empty
    // by themselves when their sound goes.
    Hear(100);
    EXPECT_TRUE(once);
    Hear(30);
    EXPECT_TRUE(!once && loop);
    loop->FadeOut(16);
    // A fade of 16 frames keeps the sound through the fifteenth and ends it with the next.
    Hear(15);
    EXPECT_TRUE(loop);
    Hear(1);
    EXPECT_FALSE(loop);
}

} // namespace
} // namespace fieldmap
