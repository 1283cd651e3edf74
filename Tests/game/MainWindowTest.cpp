/*
 * Drives the main window with posted host events and checks where the picture lies in the client
 * area, which size and position end up in g_settings, and when the message loop starts to quit.
 * Each test posts events or calls FitToWorkArea, then reads the window or the globals. These
 * outlive a single test, so the fixture resets the settings before it creates the window and
 * destroys the window at the end.
 */
#include "game/MainWindow.h"

#include "GameFixture.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/window/MessageLoop.h"
#include "game/GameManager.h"
#include "host/dialog/Dialogs.h"
#include "host/window/Events.h"
#include "state/ControllerState.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

namespace
{

namespace event = host::event;

// The desktop of the tests has 1024 x 768 pixels.
class MainWindowTest : public GameFixture
{
protected:
    MainWindowTest()
    {
        g_settings = DefaultSettings();
        EXPECT_TRUE(window.Create());
        HandleEvents();
        Post(event::Activated{true, false});
    }

    ~MainWindowTest() override
    {
        window.GetHostWindow().Destroy();
        if (GetMessageLoop().IsQuitting())
            GetMessageLoop().RunMessageLoop([] {});
    }

    static void HandleEvents()
    {
        while (host::DispatchEvent())
        {
        }
    }

    // Empties the queue before it returns, so a test can check the effect on its next line.
    static void Post(host::WindowEvent event)
    {
        host::PostEvent(std::move(event));
        HandleEvents();
    }

    void Drag(int width, int height)
    {
        Post(event::SizeMoveBegan{});
        EXPECT_TRUE(window.IsInSizeMove());
        Post(event::Resized{width, height});
        Post(event::SizeMoveEnded{});
    }

    // Height goes into the upper 16 bits, width into the lower: 800 x 450 gives 450 * 65536 + 800
    // = 29492000. Small plain numbers such as 2 select a fixed size instead.
    static int Pack(int width, int height) { return height << 16 | width; }

    SampleGame game;
    CMainWindow& window = GetMainWindow();
};

TEST_F(MainWindowTest, KeepsTheShapeOfThePicture)
{
    struct Case
    {
        Point client;
        Rect view;
    };
    // At 720 high the picture is 1280 wide, so 1400 leaves 120, or 60 on either side. A width of
    // 1100 asks for 618.75 lines, and 618 must count as an exact fit without margins.
    for (const auto& [client, view] : {Case{{1280, 720}, {0, 0, 1280, 720}}, Case{{1400, 720}, {60, 0, 1340, 720}},
                                       Case{{1280, 800}, {0, 40, 1280, 760}}, Case{{1100, 618}, {0, 0, 1100, 618}}})
    {
        Post(event::Resized{client.x, client.y});
        EXPECT_EQ(window.GetViewRect(), view) << client.x << " x " << client.y;
    }
}

TEST_F(MainWindowTest, TellsWhereThePointerIsOnTheGamesScreen)
{
    Post(event::Resized{700, 360}); // half the size, between margins of 30 pixels
    EXPECT_EQ(window.ToGame({30, 0}), (Point{0, 0}));
    EXPECT_EQ(window.ToGame({669, 359}), (Point{1278, 718}));
    // Points in the margin are not clamped: (29 - 30) * 2 = -2, and (670 - 30) * 2 = 1280 is one
    // past the last column.
    EXPECT_EQ(window.ToGame({29, 10}).x, -2);
    EXPECT_EQ(window.ToGame({670, 10}).x, 1280);
}

TEST_F(MainWindowTest, TakesTheNextSmallerSizeThatFitsTheDesktop)
{
    for (const auto& [wanted, found] :
         {std::pair{8, 3}, {0, 3}, {2, 2}, {Pack(2000, 1125), 3}, {Pack(800, 450), Pack(800, 450)}, {Pack(100, 50), 1}})
    {
        g_settings.windowSize = wanted;
        window.FitToWorkArea();
        EXPECT_EQ(g_settings.windowSize, found) << wanted;
    }
}

TEST_F(MainWindowTest, StaysOnTheDesktop)
{
    g_settings.windowSize = 2; // 960 x 540
    // The largest position that fits is 1024 - 960 = 64 and 768 - 540 = 228. The pair of -32768 is
    // not clamped to 0 like the others but centres the window: 64 / 2 = 32 and 228 / 2 = 114.
    for (const auto& [wanted, found] : {std::pair{Point{-50, 20}, Point{0, 20}},
                                        {{900, 700}, {64, 228}},
                                        {{-1, -1}, {0, 0}},
                                        {{-32768, -32768}, {32, 114}}})
    {
        g_settings.windowX = wanted.x;
        g_settings.windowY = wanted.y;
        window.FitToWorkArea();
        EXPECT_EQ((Point{g_settings.windowX, g_settings.windowY}), found) << wanted.x;
    }
}

TEST_F(MainWindowTest, RemembersTheSizeThatThePlayerGaveIt)
{
    g_settings.windowSize = 2;
    // 960 x 540 is what size 2 stands for, so the number stays and no packed size replaces it.
    Drag(960, 540);
    EXPECT_EQ(g_settings.windowSize, 2);
    Drag(900, 506);
    EXPECT_EQ(g_settings.windowSize, Pack(900, 506));
    Drag(600, 337);
    EXPECT_EQ(g_settings.windowSize, Pack(900, 506)) << "smaller than the smallest";
}

TEST_F(MainWindowTest, AsksBeforeItEndsTheGame)
{
    host::AnswerNextMessageBox(host::Answer::No);
    Post(event::CloseRequested{});
    EXPECT_EQ(host::TakeAnsweredMessages(), std::vector<std::string>{"ゲームを終了しますか？"});
    EXPECT_FALSE(GetMessageLoop().IsQuitting());

    g_settings.confirmExit = 0;
    g_systemData.quitScript = {};
    Post(event::CloseRequested{});
    EXPECT_TRUE(host::TakeAnsweredMessages().empty());
    EXPECT_TRUE(GetMessageLoop().IsQuitting());
}

} // namespace
