/*
 * Stores the button words of each frame in a ring and derives directions, button pairs and double
 * taps from them. Push writes the newest slot and refreshes the direction members; the queries
 * then look backwards by age, where 0 is what Push stored last. Taps are measured by counting
 * frames in a row with exactly the same directions.
 */
#include "battle/object/InputHistory.h"

#include <algorithm>

namespace
{

using namespace BattleButton;

// A tap, and the pause between two, are shorter than this.
constexpr int kTapFrames = 12;

struct DirectionRow
{
    std::uint32_t buttons;
    int degrees;
    int digit;
};

// The first row whose buttons are all held counts.
constexpr DirectionRow kDirections[] = {
    {Up | Left, 135, 7},    {Up | Right, 225, 9}, {Up, 180, 8},  {Down | Left, 45, 1},
    {Down | Right, 315, 3}, {Down, 0, 2},         {Left, 90, 4}, {Right, 270, 6},
};

int GetDirectionOf(std::uint32_t held)
{
    // Diagonals stand first, or Up with Left would already match the row for Up.
    for (const DirectionRow& row : kDirections)
        if ((held & row.buttons) == row.buttons)
            return row.degrees;
    return CInputHistory::kNoDirection;
}

} // namespace

void CInputHistory::Clear()
{
    m_pressed = {};
    m_held = {};
}

void CInputHistory::Push(std::uint32_t pressed, std::uint32_t held)
{
    m_index = (m_index + 1) % kLength;
    m_pressed[m_index] = pressed;
    m_held[m_index] = held;
    m_takenFrames = std::max(m_takenFrames - 1, 0);

    const int former = direction;
    direction = GetDirectionOf(held);
    if (direction != kNoDirection && direction != former)
        newDirection = lastDirection = direction;
    // Has to follow the store, since the ages looked at count back from the new slot.
    doubleTap = IsSecondTap(pressed & Directions);
}

bool CInputHistory::IsNewlyHeld(std::uint32_t mask) const
{
    return (GetHeld(0) & mask) && !(GetHeld(1) & mask);
}

int CInputHistory::GetKeypadDigit() const
{
    for (const DirectionRow& row : kDirections)
        if (row.degrees == direction)
            return row.digit;
    return -1;
}

bool CInputHistory::IsJustPressed(std::uint32_t button) const
{
    // Stops at the first frame without the button, so a press that has been let go since does not
    // count.
    for (int age = 0; age < kPairFrames && (GetHeld(age) & button); ++age)
        if (GetPressed(age) & button)
            return true;
    return false;
}

ButtonPair CInputHistory::GetButtonPair() const
{
    if (!IsJustPressed(B))
        return ButtonPair::None;
    return IsJustPressed(A) ? ButtonPair::AB : IsJustPressed(C) ? ButtonPair::BC : ButtonPair::None;
}

// Frames in a row, from `age` backwards, in which exactly these directions were held; `limit` at most.
int CInputHistory::CountHeld(std::uint32_t key, int age, int limit) const
{
    int count = 0;
    while (count < limit && GetHeldDirections(age + count) == key)
        ++count;
    return count;
}

bool CInputHistory::IsSecondTap(std::uint32_t key) const
{
    if (key == 0)
        return false;
    const int pause = CountHeld(0, 1, kTapFrames - 1);
    // The pause must last 1 to 10 frames; a count of 11 means that the limit was reached. Right
    // held for 3 frames, released for 5 and pressed again gives pause 5 and tap 3, which passes.
    if (pause == 0 || pause == kTapFrames - 1)
        return false;
    const int tap = CountHeld(key, 1 + pause, kTapFrames);
    return tap > 0 && tap < kTapFrames;
}

bool CInputHistory::WasDoubleTapped(std::uint32_t key, int window) const
{
    key &= Directions;
    if (key == 0)
        return false;

    int age = 0;
    while (age < window && GetHeldDirections(age) != key)
        ++age;
    for (int held = 0; age < window && held < kTapFrames && GetHeldDirections(age) != 0; ++held)
        ++age;
    if (age >= window)
        return false;

    // Bounds the reading: with a window of 20 this is 32, and the oldest age looked at is 31 + 31
    // = 62, inside the ring of 64.
    const int reach = window + kTapFrames;
    age += CountHeld(0, age, reach - age);
    if (age >= reach)
        return false;
    const int tap = CountHeld(key, age, reach);
    return tap > 0 && tap < reach;
}
