/*
 * Sends key and pad input while an assignment is waiting for its answer, and checks what the
 * settings hold afterwards, including the keys that had to be given away in exchange. It also
 * covers the keys that open menus and the numbering of screenshots. Assign leaves the focus
 * cleared, so several assignments can follow each other in one test, each building on the map that
 * the former left.
 */
#include "adv/menu/StoryFixture.h"
#include "engine/graphics/Draw.h"

#include <csignal>
#include <sys/resource.h>

namespace
{

namespace code = host::key;

class Keys : public StoryFixture
{
protected:
    // As a button of the settings does it, which keeps the focus.
    static void Assign(int button, const std::string& input)
    {
        // The assignment needs a focused button; the action then starts waiting, and the input
        // played next is its answer.
        Tap({"Down"});
        GetSystemCommand().ExecuteAction(button);
        Play(input);
        GetSystemCommand().ClearFocus();
    }

    void TakeScreenshot()
    {
        CMemorySurface screen;
        screen.Create(64, 64, SurfaceType::Plain);
        // The global points to a local surface, so it has to be cleared before the function
        // returns.
        g_screenSurface = &screen;
        GetSystemCommand().TakeScreenshot();
        g_screenSurface = nullptr;
    }

    bool HasScreenshot(const std::string& name) const
    {
        return std::filesystem::exists(m_game.GetUserFile("ScreenShot/" + name));
    }
};

} // namespace

TEST_F(Keys, AKeyThatIsInUseIsExchanged)
{
    // Button 245 belongs to keyMap[9] and 244 to keyMap[8]. B held X and takes V from keyMap[11],
    // which gets X for it.
    Assign(245, "5 tap V"); // B takes the key of D
    EXPECT_EQ(g_settings.keyMap[9], code::V);
    EXPECT_EQ(g_settings.keyMap[11], code::X);
    Assign(253, "5 tap F12"); // panic takes that of the screenshot
    EXPECT_EQ(g_settings.panicKey, code::F12);
    EXPECT_EQ(g_settings.screenshotKey, code::F8);
    // The key that was just assigned must not act as the panic key in the same press.
    EXPECT_FALSE(GetGameManager().IsInPanicMode());
    Assign(244, "5 tap F10"); // A takes that of the cheer voice
    EXPECT_EQ(g_settings.cheerVoiceKey, code::Z);
    Assign(259, "5 tap V"); // the settings menu takes that of B
    EXPECT_EQ(g_settings.keyMap[9], code::F7);

    // F7 came to B through the last exchange, so it now hides the windows instead of opening the
    // settings.
    Tap({"F7"});
    EXPECT_EQ(g_nControllerState, ControllerState::WindowsHidden);
}

TEST_F(Keys, PadButtonsAreExchangedButForStart)
{
    Play("0 pad 0 remove");
    Assign(248, "5 tap Escape");
    EXPECT_EQ(GetFocus(), -1); // refused, so that the key has left the bar

    Play("0 pad 0 hat -1");
    // Button 2 was on the third place; the first takes it and hands over its own 0.
    Assign(248, "5 pad 0 press 2; 7 pad 0 release 2");
    EXPECT_THAT(std::vector<int>(g_settings.joypadMap, g_settings.joypadMap + 5), testing::ElementsAre(2, 1, 0, 3, 4));
    // The fifth place stays out of exchanges in both directions: it keeps its 4 here, and below it
    // takes 3 without giving the fourth place anything.
    Assign(249, "5 pad 0 press 4; 7 pad 0 release 4");
    EXPECT_THAT(std::vector<int>(g_settings.joypadMap, g_settings.joypadMap + 5), testing::ElementsAre(2, 4, 0, 3, 4));
    Assign(252, "5 pad 0 press 3; 7 pad 0 release 3");
    EXPECT_THAT(std::vector<int>(g_settings.joypadMap, g_settings.joypadMap + 5), testing::ElementsAre(2, 4, 0, 3, 3));
}

TEST_F(Keys, AnAssignmentCanBeGivenUp)
{
    for (const char* input :
         {"5 tap Escape; 9 tap Q", "5 rightclick 9 9; 9 tap Q", "5 pad 0 press 1; 7 pad 0 release 1"})
    {
        Assign(244, input);
        EXPECT_EQ(g_settings.keyMap[8], code::Z) << input;
        EXPECT_EQ(g_nControllerState, ControllerState::Play) << input;
    }
}

TEST_F(Keys, TheKeyThatAskedIsNotTheAnswer)
{
    // Q is still down when the assignment begins. Its release is passed over, and W is the first
    // new press.
    Play("0 press Q");
    Assign(244, "10 release Q; 15 tap W");
    EXPECT_EQ(g_settings.keyMap[8], code::W);
}

TEST_F(Keys, MenuKeysStandForTheirButtons)
{
    // The key works just when the script shows the menu and the wait is one for a message; the
    // first two presses each break one of these conditions.
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    Tap({"F7"});
    EXPECT_FALSE(g_bMenuOpen);
    g_stateMap.m_mapInt[key::MenuShown] = 1;
    g_nWaitWord = WaitWord::Effect;
    Tap({"F7"});
    EXPECT_FALSE(g_bMenuOpen);
    g_nWaitWord = WaitWord::Message;
    Tap({"F7"});
    EXPECT_EQ(g_currentMenuType, MenuType::Settings);
}

TEST_F(Keys, AScreenshotTakesTheFirstFreeNumberAndLeavesNothingWhenItFails)
{
    TakeScreenshot();
    TakeScreenshot();
    EXPECT_TRUE(HasScreenshot("0001.bmp") && HasScreenshot("0002.bmp"));
    // Frees number 1 while 2 is still there, so that the next screenshot has a gap to fill.
    std::filesystem::remove(m_game.GetUserFile("ScreenShot/0001.bmp"));

    rlimit former;
    getrlimit(RLIMIT_FSIZE, &former);
    // With 100 bytes as the limit the bitmap of 64 by 64 breaks off while it is written. The hard
    // limit stays as it was, so the soft one can be raised again.
    const rlimit full{100, former.rlim_max};
    // Going over the limit raises SIGXFSZ, which would end the process; ignored, it lets the write
    // fail with an error.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    TakeScreenshot();
    setrlimit(RLIMIT_FSIZE, &former);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(HasScreenshot("0001.bmp") || HasScreenshot("0003.bmp"));

    TakeScreenshot();
    EXPECT_TRUE(HasScreenshot("0001.bmp"));
}
