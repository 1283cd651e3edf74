/*
 * Drives the comment box through window events, as a player would: typing, input method,
 * clipboard, mouse and leaving the window. Send queues events, delivers them and polls the input,
 * and the box answers by handing its text to a callback or by closing without it. The global
 * g_saveEditBox and g_bEditingComment show whether it is still open.
 */
#include "game/save/SaveEditBox.h"

#include "GameFixture.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "game/MainWindow.h"
#include "host/window/Events.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"

#include <gtest/gtest.h>

#include <optional>

namespace
{

using namespace host::event;
using namespace host::key;

constexpr Rect kPlace{100, 100, 320, 132};

// A game window in which a comment is being written.
class SaveEditBoxTest : public GameFixture
{
protected:
    // A function of its own because ASSERT_TRUE returns from where it stands, which a constructor
    // does not allow.
    static void OpenWindow()
    {
        g_systemData.title = "試験";
        g_systemData.baseWidth = 640;
        g_systemData.baseHeight = 360;
        g_systemData.windowSizes[0] = {640, 360};
        g_settings = DefaultSettings();
        ASSERT_TRUE(GetMainWindow().Create());
    }

    SaveEditBoxTest()
    {
        OpenWindow();
        Send({Activated{true, false}});
        Send({Resized{640, 360}}); // behind what the window of another test has left in the queue
        g_saveEditBox =
            RegisterObject(std::make_unique<CSaveEditBox>(kPlace, SystemData::FontSize{20, 20, 0, 4}, "灯台のふもと",
                                                          20, [this](const std::string& text) { taken = text; }));
        // New objects wait in a list until this call.
        g_objectManager->FlushNewObjects();
    }

    // Delivers everything before polling, so the effects can be checked as soon as it returns.
    static void Send(std::initializer_list<host::WindowEvent> events)
    {
        for (const host::WindowEvent& event : events)
            host::PostEvent(event);
        while (host::DispatchEvent())
            ;
        host::PollInput();
    }

    static void Press(std::uint8_t key) { Send({KeyPressed{key, false}, KeyReleased{key}}); }

    static void Click(host::MouseButton button, Point place)
    {
        Send({MousePressed{button, place}, MouseReleased{button, place}});
    }

    // Empty until the callback runs, which tells a box that was given up from one confirmed with
    // no text.
    std::optional<std::string> taken;
};

TEST_F(SaveEditBoxTest, TakesTextFromKeysAndInputMethod)
{
    EXPECT_TRUE(g_bEditingComment);
    Send({TextComposing{"あかり", 3}});
    // While text is being composed, Enter belongs to the input method and must not close the box.
    Press(Enter); // chooses what the input method offers
    ASSERT_TRUE(g_saveEditBox);
    // The typed text replaces the one the box opened with. Home, Right and Delete then leave its
    // first character, and the line break typed next is dropped.
    Send({TextComposing{}, TextTyped{"灯り"}});
    Press(Home);
    Press(Right);
    Press(Delete);
    Send({TextTyped{"台\n"}});

    g_bInputReset = false;
    Press(Enter);
    EXPECT_EQ(taken, "灯台");
    EXPECT_FALSE(g_saveEditBox);
    EXPECT_FALSE(g_bEditingComment);
    EXPECT_TRUE(g_bInputReset) << "the game does not see this Enter";
}

TEST_F(SaveEditBoxTest, CopiesAndMovesText)
{
    // Left puts the caret before the last of six characters, so Shift and Home select the first
    // five. Cut and pasted at the end, they follow the one that stayed.
    Press(Left);
    Send({KeyPressed{LeftShift, false}});
    Press(Home);
    Send({KeyReleased{LeftShift}, KeyPressed{LeftControl, false}});
    Press(X);
    Send({KeyReleased{LeftControl}});
    Press(End);
    Send({KeyPressed{LeftControl, false}});
    Press(V);
    Send({KeyReleased{LeftControl}});
    Press(PadEnter);
    EXPECT_EQ(taken, "と灯台のふも");
}

TEST_F(SaveEditBoxTest, AClickBesideItTakesTheTextAndOneInItMovesTheCaret)
{
    Click(host::MouseButton::Left, {kPlace.left + 4 + 42, 110}); // behind the second character
    Send({TextTyped{"*"}});
    EXPECT_FALSE(taken);
    Click(host::MouseButton::Left, {10, 10});
    EXPECT_EQ(taken, "灯台*のふもと");
}

TEST_F(SaveEditBoxTest, IsGivenUpByEscapeRightClickAndLeaving)
{
    // Giving up closes the box and ends editing without the callback, so taken stays empty.
    const auto isGone = [this] { return !g_saveEditBox && !g_bEditingComment && !taken; };
    Press(Escape);
    EXPECT_TRUE(isGone());
    const auto open = [this] {
        g_saveEditBox = RegisterObject(std::make_unique<CSaveEditBox>(
            kPlace, SystemData::FontSize{20, 20, 0, 4}, "", 20, [this](const std::string& text) { taken = text; }));
    };
    open();
    // These buttons leave the box open even outside it, where a left click would take the text.
    for (const host::MouseButton other : {host::MouseButton::Middle, host::MouseButton::Fourth})
        Click(other, {10, 10});
    EXPECT_TRUE(g_bEditingComment);
    Click(host::MouseButton::Right, {110, 110});
    EXPECT_TRUE(isGone());
    open();
    Send({Activated{false, false}});
    EXPECT_TRUE(isGone());
}

TEST_F(SaveEditBoxTest, StaysInItsPlaceHoweverLongTheTextGets)
{
    constexpr std::uint32_t sea = 0xFF6A8FB0;
    CMemorySurface screen(640, 360);
    screen.Clear(sea);
    // Twenty-two characters at a size of 20 need about 440 pixels, twice the 220 of the box.
    Send({TextComposing{"ながいながいおはなしがいつまでもつづいていく", 22}});
    g_saveEditBox->Draw(screen, 0, 0);
    // The right edge itself lies outside the box, so x = 320 has to keep the background, like x =
    // 99.
    for (const int x : {kPlace.left - 1, kPlace.right})
        for (int y = 0; y < 360; ++y)
            ASSERT_EQ(screen.GetPixel(x, y), sea) << x << ' ' << y;
    // Shows that the box was drawn at all; otherwise the untouched columns would prove nothing.
    EXPECT_NE(screen.GetPixel(kPlace.left, kPlace.top), sea);
}

} // namespace
