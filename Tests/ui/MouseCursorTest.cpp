/*
 * Checks the game's own mouse pointer and the loading sign by drawing them on a black surface and
 * reading pixels. The fixture puts a white 10 by 10 sprite into the global system sprites, the
 * mouse at (40, 30) and a real window behind it. A test then changes the input state or the
 * settings and lets the cursor update, which also switches the system's pointer on or off.
 */
#include "ui/MouseCursor.h"

#include "GameFixture.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/sprite/Anime.h"
#include "host/window/Window.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/Loading.h"
#include "ui/SystemSprites.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace
{

// All animations show a white square.
class MouseCursorTest : public GameFixture
{
protected:
    MouseCursorTest()
    {
        const auto picture = std::make_shared<CMemorySurface>(10, 10);
        picture->Clear(0xFFFFFFFF);
        const auto sprite = std::make_shared<CAnime>();
        sprite->AddChip(sprite->AddPattern(), picture, {0, 0, 10, 10}, {0, 0, 10, 10}, 0, 256);
        sprite->AddFrame(sprite->AddAnime("pointer"), 0, 5);
        g_systemSprites[SystemSprite::Cursor] = sprite;
        g_nBaseScreenWidth = 100;
        g_nBaseScreenHeight = 80;
        g_settings = {};
        g_bWindowActive = true;
        g_inputState = {};
        g_inputState.mouseX = 40;
        g_inputState.mouseY = 30;
        g_inputState.mouseActive = true;
        EXPECT_TRUE(window.Create("pointer", 100, 80));
    }

    // The sprites are global and would otherwise stay for the next test.
    ~MouseCursorTest() override { ReleaseSystemSprites(); }

    // How bright the pointer is after some frames, of 255.
    static int RunFrames(CMouseCursor& cursor, int count)
    {
        for (int i = 0; i < count; ++i)
            cursor.Update();
        CMemorySurface screen(100, 80);
        screen.Clear(0xFF000000);
        cursor.Draw(screen, 0, 0);
        // White over opaque black makes the blue channel equal to the opacity of the pointer.
        return screen.GetPixel(40, 30) & 0xFF;
    }

    static bool IsSystemCursorShown() { return SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE; }

    host::Window window;
};

TEST_F(MouseCursorTest, FadesWhileTheMouseRests)
{
    CMouseCursor cursor(window);
    cursor.SetShape(0);
    EXPECT_EQ(RunFrames(cursor, 0), 0);
    EXPECT_GT(RunFrames(cursor, 5), 64);
    // The calls add up: this is the tenth update, and by then the pointer is fully there.
    EXPECT_EQ(RunFrames(cursor, 5), 255);

    g_inputState.mouseActive = false;
    EXPECT_EQ(RunFrames(cursor, 20), 255) << "the player does not want it";
    g_settings.hideIdleCursor = 1;
    EXPECT_EQ(RunFrames(cursor, 20), 0);
    g_inputState.mouseActive = true;
    EXPECT_EQ(RunFrames(cursor, 20), 255);

    cursor.Hide();
    EXPECT_EQ(RunFrames(cursor, 20), 0);
}

TEST_F(MouseCursorTest, GivesWayToTheSystemsPointer)
{
    CMouseCursor cursor(window);
    cursor.SetShape(0);
    RunFrames(cursor, 20);
    EXPECT_FALSE(IsSystemCursorShown());
    g_inputState.mouseX = -1;
    EXPECT_EQ(RunFrames(cursor, 1), 0);
    EXPECT_TRUE(IsSystemCursorShown()) << "outside of the picture";
    g_inputState.mouseX = 40;
    // Coming back into the picture needs no new fade: one update is enough for full brightness.
    EXPECT_EQ(RunFrames(cursor, 1), 255);
    EXPECT_FALSE(IsSystemCursorShown());

    cursor.SetShape(CMouseCursor::kSystemShape);
    EXPECT_EQ(RunFrames(cursor, 1), 0);
    EXPECT_TRUE(IsSystemCursorShown()) << "the player's choice";
}

TEST_F(MouseCursorTest, LoadingShowsInTheCorner)
{
    CLoading loading(g_systemSprites[SystemSprite::Cursor]);
    CMemorySurface screen(100, 80);
    screen.Clear(0xFF000000);
    loading.Draw(screen, 0, 0);
    EXPECT_EQ(screen.GetPixel(90, 70), 0xFFFFFFFF);
    EXPECT_EQ(screen.GetPixel(99, 79), 0xFFFFFFFF);
    // The sprite is flush with the corner: 100 - 10 = 90 and 80 - 10 = 70 are its first column and
    // row, so column 89 stays black.
    EXPECT_EQ(screen.GetPixel(89, 70), 0xFF000000);
}

TEST_F(MouseCursorTest, LoadingKeepsItsPointerWhateverBecomesOfTheGames)
{
    CMouseCursor cursor(window);
    cursor.SetShape(0);
    RunFrames(cursor, 20);
    // The cursor has to be known before the loading sign is built. The sign then shows the pointer
    // at (40, 30), although the sprites are released, the mouse has moved to 10 and the cursor is
    // released.
    g_mouseCursor.Set(&cursor);
    CLoading loading(g_systemSprites[SystemSprite::Cursor]);
    ReleaseSystemSprites();
    g_inputState.mouseX = 10;
    cursor.Release();
    loading.Update();
    CMemorySurface screen(100, 80);
    screen.Clear(0xFF000000);
    loading.Draw(screen, 0, 0);
    EXPECT_EQ(screen.GetPixel(40, 30), 0xFFFFFFFF);
    EXPECT_EQ(screen.GetPixel(10, 30), 0xFF000000);
}

} // namespace
