/*
 * Turns the polled device state into input words, one for each player, and a state for each mouse
 * button. CInput::Update() polls first, then counts how long each key has been down. From those
 * counts and the pad it builds a player's held bits, and from these the bits that fire in this
 * frame. Mouse button events arrive between frames and wait in a queue for each button, from which
 * the mouse's update takes one event a frame. The getters only read what the last update left
 * behind.
 */
#include "engine/platform/window/Input.h"

#include "host/Clock.h"

#include <bit>
#include <cstdlib>
#include <utility>

std::unique_ptr<CInput> g_input;

namespace
{

// The directions as bits, clockwise from up.
constexpr std::uint32_t kUp = 0x01;
constexpr std::uint32_t kRight = 0x04;
constexpr std::uint32_t kDown = 0x10;
constexpr std::uint32_t kLeft = 0x40;

constexpr int kFirstButton = 8;
constexpr int kRepeatPeriod = 4; // frames between the repeats

constexpr int kDoubleClickRange = 4; // pixels

// Indexed by eighths of a turn, so the order must stay clockwise from up.
constexpr std::uint32_t kHatBits[] = {kUp,   kUp | kRight,  kRight, kRight | kDown,
                                      kDown, kDown | kLeft, kLeft,  kLeft | kUp};

std::uint32_t ReadPad(const host::PadState& pad, const CInput::ButtonMap& map)
{
    std::uint32_t bits = 0;
    bits |= pad.x < 0 ? kLeft : pad.x > 0 ? kRight : 0;
    bits |= pad.y < 0 ? kUp : pad.y > 0 ? kDown : 0;
    // The hat gives an angle in hundredths of a degree: 13500 / 4500 = 3 is right and down. Values
    // outside the circle count as centred.
    if (pad.hat >= 0 && pad.hat < 36000)
        bits |= kHatBits[pad.hat / 4500];
    for (std::size_t i = 0; i < map.size(); ++i)
        if (map[i] < pad.down.size() && pad.down[map[i]])
            bits |= 1u << (kFirstButton + i);
    return bits;
}

// A diagonal also means its two neighbours.
std::uint32_t AddNeighbours(std::uint32_t bits)
{
    constexpr std::uint8_t kDiagonals = 0xAA;
    const auto diagonals = static_cast<std::uint8_t>(bits & kDiagonals);
    // The rotation stays within eight bits, so that up-left (0x80) wraps round to up (0x01) and
    // also gives left (0x40).
    return bits | std::rotl(diagonals, 1) | std::rotr(diagonals, 1);
}

} // namespace

void CMouse::OnButtonMessage(host::MouseButton button, bool isDown, Point position)
{
    m_buttons[static_cast<std::size_t>(button)].events.push_back(isDown);
    // Only the first event of a frame sets the place; later ones are queued without it.
    if (!m_clickedAt)
        m_clickedAt = position;
}

void CMouse::Update(const host::MouseState& mouse)
{
    // A click is shown where it happened, even if the pointer has moved on since. The stored place
    // serves for one frame only.
    m_position = std::exchange(m_clickedAt, std::nullopt).value_or(mouse.position);
    for (std::size_t i = 0; i < m_buttons.size(); ++i)
        m_buttons[i].Update(mouse.down[i], m_position);
}

void CMouse::ForgetEvents()
{
    m_clickedAt.reset();
    for (Button& button : m_buttons)
        button.events.clear();
}

void CMouse::Button::Update(bool isDown, Point position)
{
    using namespace MouseButton;
    // Queued events go before the polled state. A press and release that both came since the last
    // frame thus give Pressed now and Released in the next frame.
    if (!events.empty())
    {
        isDown = events.front();
        events.pop_front();
    }
    const bool wasDown = state & (Pressed | Held);
    const std::uint8_t doubleClick = state & DoubleClick;
    if (!isDown)
    {
        // Released lasts one frame. The next one without a press finds wasDown false and gives 0,
        // which also ends DoubleClick.
        state = wasDown ? Released | doubleClick : 0;
        return;
    }
    if (wasDown)
    {
        state = Held | doubleClick;
        return;
    }
    const double now = host::GetMilliseconds();
    // The offset must stay below 4 pixels on both axes. A double click leaves pressTime and
    // pressedAt alone, so with a limit of 500 ms, presses at 0, 200 and 600 ms give single,
    // double, single.
    if (now - pressTime < host::DoubleClickTime() && std::abs(position.x - pressedAt.x) < kDoubleClickRange &&
        std::abs(position.y - pressedAt.y) < kDoubleClickRange)
    {
        state = Pressed | DoubleClick;
        return;
    }
    state = Pressed;
    pressTime = now;
    pressedAt = position;
}

std::uint8_t CMouse::GetButton(host::MouseButton button) const
{
    return m_buttons[static_cast<std::size_t>(button)].state;
}

CInput::CInput()
{
    // With a delay of 1 a held bit fires in every frame until SetRepeatDelay() says otherwise.
    m_repeatDelays.fill(1);
}

void CInput::CreateJoypad(int player, const ButtonMap& map)
{
    host::OpenPads();
    m_players[player].usesPad = true;
    SetJoypadButtonMap(player, map);
}

void CInput::Update()
{
    m_devices = host::PollInput();
    // Code 0 is left out and its count stays 0, so that an empty place in a key table never counts
    // as held.
    for (std::size_t code = 1; code < m_keyFrames.size(); ++code)
        m_keyFrames[code] = m_devices.keys[code] ? m_keyFrames[code] + 1 : 0;
    for (int number = 0; number < kPlayers; ++number)
    {
        Player& player = m_players[number];
        // Needs the key counts of this frame, and CountFrames() in turn needs the new held bits.
        player.held = ReadBits(player, number);
        player.trigger = CountFrames(player);
    }
    m_mouse.Update(m_devices.mouse);
}

std::uint32_t CInput::ReadBits(const Player& player, int number) const
{
    std::uint32_t bits = 0;
    for (const KeyTable& table : player.keys)
        for (int bit = 0; bit < kBits; ++bit)
            if (IsKeyHeld(table[bit]))
                bits |= 1u << bit;
    if (const host::PadState* pad = GetJoypadRaw(number))
        bits |= ReadPad(*pad, player.buttonMap);
    // Comes last, so that diagonals from any key table are spread as well.
    return AddNeighbours(bits);
}

std::uint32_t CInput::CountFrames(Player& player) const
{
    std::uint32_t fired = 0;
    for (int bit = 0; bit < kBits; ++bit)
    {
        int& frames = player.frames[bit];
        const int delay = m_repeatDelays[bit];
        frames = player.held >> bit & 1 ? frames + 1 : 0;
        // With a delay of 20 a bit fires in frame 1, then in 24, 28 and so on; with 0 only in
        // frame 1.
        if (frames == 1 || (frames > 1 && delay == 1) || (delay > 0 && frames > delay && frames % kRepeatPeriod == 0))
            fired |= 1u << bit;
    }
    return fired;
}

bool CInput::IsKeyTriggered(std::uint8_t code, int repeat) const
{
    const int frames = m_keyFrames[code];
    // With a repeat of 10 this holds in frame 1 and in every frame from 11 on.
    return frames == 1 || (repeat > 0 && frames > repeat);
}

std::uint8_t CInput::GetMouseButton(host::MouseButton button) const
{
    if (host::AreMouseButtonsSwapped())
    {
        if (button == host::MouseButton::Left)
            button = host::MouseButton::Right;
        else if (button == host::MouseButton::Right)
            button = host::MouseButton::Left;
    }
    return m_mouse.GetButton(button);
}

const host::PadState* CInput::GetJoypadRaw(int player) const
{
    const auto& pad = m_devices.pads[player];
    // The pointer leads into m_devices, whose contents the next Update() replaces.
    return m_players[player].usesPad && pad ? &*pad : nullptr;
}
