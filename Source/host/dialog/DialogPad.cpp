/*
 * Turns the first pad's state into keys for a modal dialog. Follow reads the pad, compares it with
 * what the last call kept, and sends keys through PressInDialog. The constructor stores the state
 * at opening to compare with and starts the background reading, which the destructor ends.
 */
#include "host/dialog/DialogPad.h"

#include "host/Clock.h"
#include "host/dialog/Dialogs.h"
#include "host/dialog/QtApp.h"
#include "host/window/EventQueue.h"

#include <QApplication>
#include <QWidget>

#include <utility>

namespace host
{
namespace
{

constexpr double kFirstRepeat = 400; // milliseconds
constexpr double kNextRepeat = 60;

constexpr int kNoArrow = -1;
constexpr const char* kArrows[] = {"Up", "Right", "Down", "Left"}; // clockwise, as a hat turns
constexpr const char* kKeys[] = {"Return", "Esc"};

std::array<int, 2> g_buttons{0, 1}; // of the pad, by kKeys

PadState GetPad()
{
    return GetPads()[0].value_or(PadState{});
}

// A hat between two arrows keeps to neither.
int GetArrow(const PadState& pad)
{
    // A quarter turn is 9000: 18000 gives 2, Down, 4500 gives no arrow, and 36000 wraps round to
    // 0, Up.
    if (pad.hat != PadState::kHatCentered)
        return pad.hat % 9000 == 0 ? pad.hat / 9000 % 4 : kNoArrow;
    if (pad.x == 0 && pad.y == 0)
        return kNoArrow;
    // The stronger axis wins, the vertical one on a tie: x 300 with y -200 is Right.
    return std::abs(pad.x) > std::abs(pad.y) ? (pad.x > 0 ? 1 : 3) : (pad.y > 0 ? 2 : 0);
}

bool IsDown(const PadState& pad, int key)
{
    // A negative number becomes a huge one here and fails the range check, so it means no button.
    const auto button = static_cast<std::size_t>(g_buttons[key]);
    return button < pad.down.size() && pad.down[button];
}

} // namespace

void SetDialogButtons(int enter, int escape)
{
    g_buttons = {enter, escape};
}

DialogPad::DialogPad(QWidget& dialog)
    : m_dialog(dialog), m_arrow(GetArrow(GetPad())), m_isHeld{IsDown(GetPad(), 0), IsDown(GetPad(), 1)}
{
    ReadPadsInBackground(true);
}

DialogPad::~DialogPad()
{
    ReadPadsInBackground(false);
}

void DialogPad::Follow()
{
    const PadState pad = GetPad();
    FollowArrows(GetArrow(pad));
    for (int key = 0; key < 2; ++key)
        FollowButton(key, IsDown(pad, key));
}

void DialogPad::FollowArrows(int arrow)
{
    const double now = GetMilliseconds();
    const bool isNew = std::exchange(m_arrow, arrow) != arrow;
    if (arrow == kNoArrow || (!isNew && now < m_repeatTime))
        return;
    // Counted from now, so a late call sends one key and does not catch up.
    m_repeatTime = now + (isNew ? kFirstRepeat : kNextRepeat);
    PressInDialog(m_dialog, kArrows[arrow]);
}

void DialogPad::FollowButton(int button, bool isDown)
{
    if (std::exchange(m_isHeld[button], isDown) == isDown)
        return;
    // Yields the old value: false on a press, true on the release of a press seen here.
    if (!std::exchange(m_wasPressedHere[button], isDown))
        return;
    PressInDialog(m_dialog, kKeys[button]);
}

} // namespace host
