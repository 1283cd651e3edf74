#pragma once

#include "host/dialog/Dialogs.h"
#include "host/window/Events.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

// What a player does, written down beforehand, so that a program can be played without one.
//
// One action is one line; ';' also ends a line, '#' begins a remark. Each line starts with the frame in
// which it happens, counted from 0, or with '+' and the frames since the line before:
//
//     30 press Enter           any name that host::KeyFromName knows
//     +5 release Enter
//     +10 tap Right            pressed, and released in the next frame
//     +10 move 640 360         the mouse, in the client area
//     +0 click 640 360         also rightclick, middleclick; released in the next frame
//     +5 mouse press left      also right, middle; `mouse release left`
//     +5 wheel -1              notches, away from the player is positive
//     +5 pad 0 stick -1000 0   also `pad 0 hat 9000`, `pad 0 press 3`, `pad 0 release 3`, `pad 0 remove`
//     +5 type こんにちは        finished text, as from an input method
//     +5 close                 the window's close button
//     +0 answer yes            the next message box, before it comes; also no, ok, cancel
//     +0 dialog press Down     in the next dialog, before it comes: an action of host/dialog/DialogWindow.h
//
// Every other word is an order to the program that plays; what follows is its argument:
//
//     +30 picture title.png
class RecordedInput
{
public:
    struct Order
    {
        std::string name;
        std::string argument;
    };

    RecordedInput() = default;
    // `text` is UTF-8. Throws std::runtime_error that shows the line which makes no sense.
    explicit RecordedInput(std::string_view text);

    // Posts the events of the next frame and has its orders carried out, all in the order of the lines. An
    // order that answers false is not done yet: it comes again in the next frame, and what follows waits for it.
    void Step(const std::function<bool(const Order&)>& carryOut);
    bool IsFinished() const { return m_next == m_actions.size(); }

    // All that the program will have to carry out.
    std::vector<Order> GetOrders() const;

    // Its frames stand still meanwhile.
    void SetPaused(bool isPaused) { m_isPaused = isPaused; }

private:
    struct DialogAction
    {
        std::string text;
    };

    struct Action
    {
        int frame;
        std::variant<WindowEvent, Answer, DialogAction, Order> what;
    };

    void Parse(std::string_view line, int frame, InputState& devices);

    std::vector<Action> m_actions; // by frame
    std::size_t m_next = 0;
    int m_frame = 0;
    bool m_isPaused = false;
};

// Lets the recording, which lives as long as the program, play it: each PollInput() is one frame. The program
// carries out its orders, and `end` comes in the frame after the last line.
void Play(RecordedInput& recording, std::function<bool(const RecordedInput::Order&)> carryOut);

// Both before anything else of this system is used. The player's files lie in this folder (a name of this
// system), whoever he is; and there is no screen, no message box, and a clock that only frames move.
void SetHome(const std::string& folder);
void LeaveScreen();

} // namespace host
