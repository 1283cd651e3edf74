/*
 * Checks that an object's offset follows the position of the music, by starting a one second tune
 * at several places and looking for a single white pixel.
 */
#include "adv/scene/action/ActionObject.h"

#include "adv/scene/SceneSounds.h"
#include "adv/scene/sound/Bgm.h"
#include "engine/graphics/MemorySurface.h"

namespace
{

using ActionMusic = SceneSounds;

} // namespace

TEST_F(ActionMusic, CarriesAPictureAlong)
{
    LoadRows(g_gameTables.bgms, "Day.ogg\tDay\t0\t100\n");
    AddFlat("Day.wav", kSecond, 1000);
    const auto dot = std::make_shared<CMemorySurface>(1, 1);
    dot->Clear(0xFFFFFFFF);
    CActionObject object(nullptr, 0, SharedPicture{dot}, 2, 0, 0);
    object.SetBgmSyncMove(250, 750, 40, 0);

    // The way of 40 lies between 250 and 750 ms. At 500 half of it is done, so the dot is at 2 +
    // 20 = 22; before and after it rests at 2 and 42.
    for (const auto& [milliseconds, x] : {std::pair{0, 2}, {250, 2}, {500, 22}, {900, 42}})
    {
        PlayBgm(0, 100, 0, 100, milliseconds);
        CMemorySurface screen(50, 1);
        object.Draw(screen, 0, 0);
        EXPECT_NE(screen.GetPixel(x, 0), 0u) << milliseconds;
    }
    object.SetBgmSyncMove(500, 500, 40, 0);
    CMemorySurface screen(50, 1);
    object.Draw(screen, 0, 0);
    EXPECT_NE(screen.GetPixel(42, 0), 0u) << "all the way at once";
}
