/*
 * Times the update and the drawing of three stands on a software surface, with or without changes
 * of expression. PlaceStand hands out the stands, and the loop then drives them directly instead
 * of going through the object manager. The globals they rely on are set up before the loop and
 * released after it, and the working folder is put back at the end.
 */
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Paths.h"
#include "state/GameData.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

// The stands of the sample game in build/game, drawn in software at 1280 x 720.

namespace
{

constexpr int kStands = 3;
constexpr int kExpressions = 4; // rows of each character
constexpr int kEveningTone = 0xFFDCBC;

// One frame of three stands that move, and whose mouths change as often as a loud voice changes them.
void TalkingStands(benchmark::State& state, bool changeExpression)
{
    host::SetWorkingFolder("build/game");
    g_contentPack = std::make_unique<CPack>();
    if (!LoadGameData("System.dat") || !g_contentPack->Open("Sprite.pac"))
        state.SkipWithError("the sample game is missing");
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(64 << 20);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
    g_objectManager = std::make_unique<CObjectManager>();

    // Splits the tone into its three bytes: 0xFF, 0xDC and 0xBC become 255, 220 and 188.
    const PictureFilter tone{FilterKind::Multiply, kEveningTone >> 16, kEveningTone >> 8 & 255, kEveningTone & 255};
    std::vector<CStand*> stands;
    // The stands start at rows 0, 4 and 8, the first of each character. A position for which
    // PlaceStand returns null is left out.
    for (int position = 0; position < kStands; ++position)
        if (CStand* const stand = PlaceStand(0, position, {.row = position * kExpressions, .filter = tone}))
            stands.push_back(stand);

    CMemorySurface screen(1280, 720);
    int frame = 0;
    for (auto _ : state)
    {
        ++frame;
        for (CStand* const stand : stands)
        {
            if (!stand->IsMoveActive())
                stand->MoveToPosition(30, 0, {frame % 100, 0}, false);
            // Flipping the lowest bit swaps rows 0 and 1, 4 and 5, or 8 and 9, so a stand keeps
            // its character.
            if (changeExpression && frame % 12 == 0)
                stand->Setup(stand->GetRow() ^ 1, 12);
            // Each mouth stays for four frames: frames 4 to 7 give 1, 8 to 11 give 2, 12 to 15
            // give 0.
            stand->m_nMouthOverride = frame / 4 % 3;
            stand->Update();
            stand->Draw(screen, 0, 0);
        }
    }

    g_objectManager.reset();
    g_planeObjects.clear();
    g_animeManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
    // Undoes the two levels of build/game; the next run enters that folder by the same relative
    // path.
    host::SetWorkingFolder("../..");
}

BENCHMARK_CAPTURE(TalkingStands, Moving, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TalkingStands, Dissolving, true)->Unit(benchmark::kMillisecond);

} // namespace
