#pragma once

#include "base/Geometry.h"
#include "engine/platform/window/MouseButton.h"
#include "host/window/Input.h"

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>

// Four buttons and a position.
class CMouse
{
public:
    // From the window's events. A press and its release within one frame show in two.
    void OnButtonMessage(host::MouseButton button, bool isDown, Point position);

    void Update(const host::MouseState& mouse);
    // Clicks that have not shown yet never will.
    void ForgetEvents();

    Point GetPosition() const { return m_position; }        // in the window's picture area
    std::uint8_t GetButton(host::MouseButton button) const; // MouseButton bits

private:
    struct Button
    {
        std::uint8_t state = 0;
        std::deque<bool> events; // true: down
        Point pressedAt;
        double pressTime = -1e9;

        void Update(bool isDown, Point position);
    };

    std::array<Button, 4> m_buttons;
    std::optional<Point> m_clickedAt; // where the first event since the last frame happened
    Point m_position;
};

// What keyboard, pads and mouse say, as the game understands it: one word of 32 input bits for each of two
// players. Bits 0 to 7 are the directions, clockwise from up; 8 to 19 the buttons of the pad.
//
// Update() once a frame, then ask as often as you like. Main thread only.
class CInput
{
public:
    static constexpr int kPlayers = 2;
    static constexpr int kBits = 32;
    static constexpr int kKeyTables = 4; // the tables of a player add up

    using KeyTable = std::array<std::uint8_t, kBits>; // host::key code of each input bit
    using ButtonMap = std::array<std::uint8_t, 12>;   // the pad's own button behind each of the game's

    CInput();

    // Keys of one of a player's tables.
    void SetKeyAssign(int player, int table, const KeyTable& keys) { m_players[player].keys[table] = keys; }

    // Lets the player use the pad of his number.
    void CreateJoypad(int player, const ButtonMap& map);
    void SetJoypadButtonMap(int player, const ButtonMap& map) { m_players[player].buttonMap = map; }

    // Frames after which a held bit fires again, and then every fourth one; 0 never, 1 every frame.
    void SetRepeatDelay(int bit, int frames) { m_repeatDelays[bit] = frames; }

    // Reads the devices for a new frame.
    void Update();

    std::uint32_t GetState(int player) const { return m_players[player].held; }
    std::uint32_t GetTrigger(int player) const { return m_players[player].trigger; }

    bool IsKeyHeld(std::uint8_t code) const { return m_keyFrames[code] > 0; }
    // In the frame of the press; with `repeat` again in every frame after so many.
    bool IsKeyTriggered(std::uint8_t code, int repeat = 0) const;

    CMouse& GetMouse() { return m_mouse; }
    // As the player sees them: left and right exchanged where the system is set up so.
    std::uint8_t GetMouseButton(host::MouseButton button) const;

    // The pad as it is; null for a player without one.
    const host::PadState* GetJoypadRaw(int player) const;

private:
    struct Player
    {
        std::array<KeyTable, kKeyTables> keys{};
        ButtonMap buttonMap{};
        bool usesPad = false;
        std::array<int, kBits> frames{}; // how long each bit has been held
        std::uint32_t held = 0;
        std::uint32_t trigger = 0;
    };

    std::uint32_t ReadBits(const Player& player, int number) const;
    std::uint32_t CountFrames(Player& player) const;

    host::InputState m_devices;
    std::array<Player, kPlayers> m_players;
    std::array<int, kBits> m_repeatDelays;
    std::array<int, 256> m_keyFrames{};
    CMouse m_mouse;
};

extern std::unique_ptr<CInput> g_input;
