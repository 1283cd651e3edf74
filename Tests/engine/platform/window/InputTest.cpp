/*
 * Posts window events to the host, calls CInput::Update once for each frame and checks the state,
 * trigger and mouse values that come out. The clock stands still, so repeats count updates, while
 * double clicks look at the time. Events have to be dispatched before the Update that should see
 * them, and key tables or pads set up before their bits are read.
 */
#include "engine/platform/window/Input.h"

#include "host/Clock.h"
#include "host/window/Events.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{

using namespace host::key;

constexpr std::uint8_t kPressed = MouseButton::Pressed;
constexpr std::uint8_t kReleased = MouseButton::Released;
constexpr std::uint8_t kHeld = MouseButton::Held;
constexpr std::uint8_t kDouble = MouseButton::DoubleClick;

// Feeds events as the window would.
class InputTest : public testing::Test
{
protected:
    InputTest()
    {
        host::StopClock();
        Post(host::event::Activated{true, false});
        // Bits 0 to 7 are directions and repeat after a delay; from bit 8 on, a delay of 0 means
        // no repeat.
        for (int bit = 0; bit < CInput::kBits; ++bit)
            input.SetRepeatDelay(bit, bit < 8 ? 16 : 0);
    }

    ~InputTest() override
    {
        // The host outlives the fixture: what a test left down, such as Home or Pad7, would still
        // be held in the next one.
        for (const std::uint8_t code : {Up, Z, Home, Pad7})
            Post(host::event::KeyReleased{code});
        Post(host::event::PadChanged{0, {}});
        host::RestartClock();
    }

    static void Post(host::WindowEvent event)
    {
        host::PostEvent(std::move(event));
        while (host::DispatchEvent())
        {
        }
    }

    void MouseButton(host::MouseButton button, bool isDown, Point position)
    {
        // A click takes two ways: the host learns of it as an event, and the mouse object is told
        // directly, with the position.
        isDown ? Post(host::event::MousePressed{button, position}) : Post(host::event::MouseReleased{button, position});
        input.GetMouse().OnButtonMessage(button, isDown, position);
    }

    std::uint8_t NextLeft()
    {
        input.Update();
        return input.GetMouse().GetButton(host::MouseButton::Left);
    }

    // Frames, counted from 1, in which the bit fires while it is held for 30.
    std::vector<int> FramesOf(int bit)
    {
        std::vector<int> frames;
        for (int frame = 1; frame <= 30; ++frame)
        {
            input.Update();
            if (input.GetTrigger(0) >> bit & 1)
                frames.push_back(frame);
        }
        return frames;
    }

    CInput input;
};

TEST_F(InputTest, RepeatsDirectionsButNotButtons)
{
    input.SetKeyAssign(0, 0, {Up, None, None, None, None, None, None, None, Z});
    Post(host::event::KeyPressed{Up, false});
    Post(host::event::KeyPressed{Z, false});
    // With a delay of 16 the first repeat comes 19 frames after the press, at 20, and then each
    // fourth frame; the next, 32, lies past the 30 counted.
    EXPECT_EQ(FramesOf(0), (std::vector{1, 20, 24, 28}));
    Post(host::event::KeyReleased{Z});
    // Z was down during the first 30 frames, so one frame without it is needed before the next
    // press counts as new.
    input.Update();
    Post(host::event::KeyPressed{Z, false});
    EXPECT_EQ(FramesOf(8), (std::vector{1}));
}

TEST_F(InputTest, TablesOfAPlayerAddUpAndOthersKeepTheirs)
{
    input.SetKeyAssign(0, 0, {Up});
    input.SetKeyAssign(0, 1, {Pad8});
    input.SetKeyAssign(1, 0, {W});
    Post(host::event::KeyPressed{Pad8, false});
    input.Update();
    EXPECT_EQ(input.GetState(0), 0x01u);
    EXPECT_EQ(input.GetState(1), 0u);
    Post(host::event::KeyReleased{Pad8});
}

TEST_F(InputTest, DiagonalKeysMeanTheirNeighbours)
{
    // 0x07 is bits 0, 1 and 2. The ring closes at bit 7, whose neighbours are 6 and 0: 0x80 + 0x40
    // + 0x01 = 0xC1.
    for (const auto& [bit, expected] : {std::pair{1, 0x07u}, {3, 0x1Cu}, {5, 0x70u}, {7, 0xC1u}})
    {
        CInput::KeyTable keys{};
        keys[bit] = Pad7;
        input.SetKeyAssign(0, 0, keys);
        Post(host::event::KeyPressed{Pad7, false});
        input.Update();
        EXPECT_EQ(input.GetState(0), expected) << bit;
    }
}

TEST_F(InputTest, PadsSetTheSameBits)
{
    const auto readPad = [this](host::PadState pad) {
        Post(host::event::PadChanged{0, pad});
        input.Update();
        return input.GetState(0);
    };
    EXPECT_EQ(readPad({.x = -1}), 0u) << "the player does not use pads";

    CInput::ButtonMap map{3, 0, 255};
    input.CreateJoypad(0, map);
    ASSERT_TRUE(input.GetJoypadRaw(0));
    // Left is bit 6 and down is bit 4, 0x40 + 0x10; x = -1 is enough, so a small tilt counts in
    // full.
    EXPECT_EQ(readPad({.x = -1, .y = 700}), 0x50u);
    // Hat angles are hundredths of a degree: 315 degrees is up and left, bits 0 and 6.
    EXPECT_EQ(readPad({.hat = 31500}), 0x41u) << "a hat sets two directions, not the diagonal";
    EXPECT_EQ(readPad({.hat = 9000}), 0x04u);
    host::PadState pad;
    pad.down[3] = true;
    EXPECT_EQ(readPad(pad), 0x100u) << "the third entry names a button that no pad has";

    Post(host::event::PadChanged{0, {}});
    input.Update();
    EXPECT_FALSE(input.GetJoypadRaw(0));
    EXPECT_EQ(input.GetState(0), 0u);
}

TEST_F(InputTest, KeysTriggerOnceOrRepeat)
{
    Post(host::event::KeyPressed{Home, false});
    std::string once;
    std::string repeated;
    for (int i = 0; i < 6; ++i)
    {
        input.Update();
        once += input.IsKeyTriggered(Home) ? 'x' : '-';
        repeated += input.IsKeyTriggered(Home, 3) ? 'x' : '-';
    }
    EXPECT_EQ(once, "x-----");
    // Repeats with a delay of 3 start in frame 4 and then come in every frame, unlike the
    // directions of a player.
    EXPECT_EQ(repeated, "x--xxx");
}

TEST_F(InputTest, AClickWithinOneFrameShowsInTwo)
{
    Post(host::event::MouseMoved{{500, 500}});
    MouseButton(host::MouseButton::Left, true, {10, 20});
    MouseButton(host::MouseButton::Left, false, {10, 21});
    Post(host::event::MouseMoved{{90, 90}});
    // Press and release both lie before the first Update; the release is held back for one frame
    // so that neither is lost.
    EXPECT_EQ(NextLeft(), kPressed);
    EXPECT_EQ(input.GetMouse().GetPosition(), (Point{10, 20})) << "where it was clicked";
    EXPECT_EQ(NextLeft(), kReleased);
    EXPECT_EQ(input.GetMouse().GetPosition(), (Point{90, 90}));
    EXPECT_EQ(NextLeft(), 0);
}

TEST_F(InputTest, TellsDoubleClicks)
{
    const auto click = [this](Point position) {
        MouseButton(host::MouseButton::Left, true, position);
        const std::uint8_t pressed = NextLeft();
        const std::uint8_t held = NextLeft();
        MouseButton(host::MouseButton::Left, false, position);
        return std::array{pressed, held, NextLeft()};
    };
    const std::array<std::uint8_t, 3> single{kPressed, kHeld, kReleased};
    const std::array<std::uint8_t, 3> twofold{kPressed | kDouble, kHeld | kDouble, kReleased | kDouble};
    EXPECT_EQ(click({100, 100}), single);
    EXPECT_EQ(click({103, 100}), twofold);
    EXPECT_EQ(click({106, 100}), single) << "too far from the first press";
    host::SetMilliseconds(host::GetMilliseconds() + host::DoubleClickTime() + 1);
    // Same place as the press before, so the time alone, 1 ms past the limit, keeps this click
    // single.
    EXPECT_EQ(click({106, 100}), single);
}

} // namespace
