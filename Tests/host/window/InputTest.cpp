/*
 * Posts key, mouse and window events, dispatches them and compares what the next poll reports. The
 * order is post, dispatch, poll, once per frame. Recordings written as text go the same way: a
 * step for the frame takes the place of the posting.
 */
#include "host/window/Events.h"
#include "host/window/RecordedInput.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace
{

// Runs until DispatchEvent reports that nothing is left, so that the poll after it sees all events
// of the frame.
void DispatchAll()
{
    while (host::DispatchEvent())
        ;
}

// Leaves no key held for the next test.
struct InputTest : testing::Test
{
    // Losing activation releases what is held, and the poll uses up presses not yet reported. Both
    // live outside the fixture and would otherwise reach the next test.
    void TearDown() override
    {
        host::PostEvent(host::event::Activated{false, false});
        DispatchAll();
        host::PollInput();
    }
};

} // namespace

TEST_F(InputTest, ATapWithinOneFrameIsSeenOnce)
{
    host::PostEvent(host::event::KeyPressed{host::key::Enter, false});
    host::PostEvent(host::event::KeyReleased{host::key::Enter});
    host::PostEvent(host::event::MousePressed{host::MouseButton::Right, {3, 4}});
    host::PostEvent(host::event::MouseReleased{host::MouseButton::Right, {3, 4}});
    DispatchAll();
    // Both releases are already dispatched, yet this poll has to show the presses, or a quick tap
    // would vanish between two frames.
    const host::InputState first = host::PollInput();
    EXPECT_TRUE(first.keys[0x1C]);
    EXPECT_TRUE(first.mouse.down[1]);
    EXPECT_TRUE(host::LastInput().keys[0x1C]);
    const host::InputState second = host::PollInput();
    EXPECT_FALSE(second.keys[0x1C]);
    EXPECT_FALSE(second.mouse.down[1]);
    EXPECT_EQ(second.mouse.position, (Point{3, 4}));
}

TEST_F(InputTest, NothingIsHeldWhileTheWindowIsInactive)
{
    host::PostEvent(host::event::KeyPressed{host::key::A, false});
    host::PostEvent(host::event::MousePressed{host::MouseButton::Left, {}});
    // No release was posted: the loss of activation alone has to clear the key and the button.
    host::PostEvent(host::event::Activated{false, false});
    DispatchAll();
    const host::InputState state = host::PollInput();
    EXPECT_FALSE(state.keys[host::key::A]);
    EXPECT_FALSE(state.mouse.down[0]);
}

TEST_F(InputTest, ARecordingPlaysItsFrames)
{
    // +3 counts from frame 1 of the entry before, so Right is released in frame 4 and shows in 1,
    // 2 and 3. The click shows in frame 2 alone, the stick from 2 until its pad goes in 5.
    host::RecordedInput recording(R"(
        1 press Right        # held for three frames
        +3 release Right
        2 click 640 360; 2 pad 1 stick -1000 500
        5 pad 1 remove
        5 picture end of it.png
    )");
    std::string right;
    std::string left;
    std::string pad;
    std::vector<host::RecordedInput::Order> orders;
    for (int frame = 0; frame < 7; ++frame)
    {
        // True tells the recording that the order is done and it may go on.
        recording.Step([&](const auto& order) {
            orders.push_back(order);
            return true;
        });
        DispatchAll();
        const host::InputState state = host::PollInput();
        right += state.keys[host::key::Right] ? '#' : '.';
        left += state.mouse.down[0] ? '#' : '.';
        pad += state.pads[1] && state.pads[1]->x == -1000 && state.pads[1]->y == 500 ? '#' : '.';
    }
    EXPECT_EQ(right, ".###...");
    EXPECT_EQ(left, "..#....");
    EXPECT_EQ(pad, "..###..");
    EXPECT_TRUE(recording.IsFinished());
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].name, "picture");
    EXPECT_EQ(orders[0].argument, "end of it.png");
}

TEST_F(InputTest, ARecordingWaitsForAnOrderThatTakesLonger)
{
    host::RecordedInput recording("0 until ready; 0 press A; 1 release A");
    std::string held;
    for (int frame = 0; frame < 5; ++frame)
    {
        // The order is refused in frames 0 and 1 and done in frame 2, so the press due in frame 0
        // waits until then.
        recording.Step([&](const auto&) { return frame == 2; });
        DispatchAll();
        held += host::PollInput().keys[host::key::A] ? '#' : '.';
    }
    EXPECT_EQ(held, "..#..");
}

TEST_F(InputTest, ARecordingNamesTheLineThatMakesNoSense)
{
    // In turn: a misspelled key, no frame, a click without its second coordinate, pad 2, button 32
    // and a word too many.
    for (const char* line :
         {"5 press Entr", "press Enter", "5 click 10", "5 pad 2 press 1", "5 pad 0 press 32", "5 tap Enter now"})
    {
        try
        {
            host::RecordedInput recording(line);
            ADD_FAILURE() << "accepted: " << line;
        }
        catch (const std::runtime_error& error)
        {
            // Leaves out the frame number: of "5 press Entr" the message has to quote "press
            // Entr".
            EXPECT_NE(std::string(error.what()).find(std::string(line).substr(2)), std::string::npos) << error.what();
        }
    }
}
