#pragma once

#include <array>
#include <cstdint>

// Bits of the button words of a battle object.
namespace BattleButton
{
enum : std::uint32_t
{
    Up = 0x01,
    Right = 0x04,
    Down = 0x10,
    Left = 0x40,
    Directions = 0xFF,
    A = 0x100,
    B = 0x200,
    C = 0x400,
    Boost = 0x800,
};
}

enum class ButtonPair
{
    None = -1,
    AB = 0,
    BC = 1,
};

// The buttons of the last 64 frames, for what takes more than one frame to enter: two buttons together, a double tap.
// A unit pushes its words once a frame.
class CInputHistory
{
public:
    static constexpr int kNoDirection = -1;

    // Forgets the buttons; the directions stay.
    void Clear();
    void Push(std::uint32_t pressed, std::uint32_t held);

    // The words of so many frames ago; 0 is the newest.
    std::uint32_t GetPressed(int age) const { return m_pressed[GetSlot(age)]; }
    std::uint32_t GetHeld(int age) const { return m_held[GetSlot(age)]; }

    // One of these buttons is down now, and none of them was a frame ago.
    bool IsNewlyHeld(std::uint32_t mask) const;
    // The direction as a digit of the numeric keypad; -1 without one.
    int GetKeypadDigit() const;
    // Two buttons that went down in the last three frames and are still held. A with B goes first.
    ButtonPair GetButtonPair() const;
    // A press of two buttons is one order, although it counts in three frames. Whoever else asks still hears of it.
    void TakeButtonPair() { m_takenFrames = kPairFrames; }
    bool IsButtonPairTaken() const { return m_takenFrames > 0; }
    // The direction `key` was tapped twice, the second time within the last `window` frames (20 at most).
    bool WasDoubleTapped(std::uint32_t key, int window) const;

    // Whole degrees in steps of 45: 0 down, 90 left, 180 up, 270 right.
    int direction = kNoDirection;
    int newDirection = kNoDirection;  // set when the direction changes; its reader puts it back
    int lastDirection = kNoDirection; // the last one that was entered
    bool doubleTap = false;           // the newest press is the second of a double tap

private:
    static constexpr int kLength = 64;
    static constexpr int kPairFrames = 3;

    int GetSlot(int age) const { return (m_index - age) & (kLength - 1); }
    std::uint32_t GetHeldDirections(int age) const { return GetHeld(age) & BattleButton::Directions; }
    int CountHeld(std::uint32_t key, int age, int limit) const;
    bool IsJustPressed(std::uint32_t button) const;
    bool IsSecondTap(std::uint32_t key) const;

    std::array<std::uint32_t, kLength> m_pressed{};
    std::array<std::uint32_t, kLength> m_held{};
    int m_index = kLength / 2; // of the newest
    int m_takenFrames = 0;
};
