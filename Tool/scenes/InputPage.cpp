/*
 * Draws a keyboard, two pads and the mouse, and lights up whatever is held down. Update keeps a
 * copy of the current input state, since Draw receives only the canvas, and the drawing methods
 * read that copy. The keyboard comes from a table of rows in which each key gives its width and
 * the gap before it, and DrawButton paints keys, pad buttons and mouse buttons alike.
 */
#include "scenes/Page.h"

#include <algorithm>
#include <cstdio>

namespace
{

constexpr std::uint32_t kBackground = 0xFF1B1F2A;
constexpr std::uint32_t kPlate = 0xFF2A3040;
constexpr std::uint32_t kEdge = 0xFF444D63;
constexpr std::uint32_t kText = 0xFFB9C0CF;
constexpr std::uint32_t kLit = 0xFFF2B84B;
constexpr std::uint32_t kLitText = 0xFF2A2010;

// A key of the drawn keyboard: left and width in quarters of a key.
struct Key
{
    // Index into the key states of the input.
    std::uint8_t code;
    const char* label;
    int width = 4;
    int gap = 0; // before it
};

using namespace host::key;

// In each row the main block adds up to 60 quarters, the keys between it and the pad lie within 62
// to 74, and the number pad starts at 76. A changed width must be made up for in the same row, or
// the blocks no longer line up. The row of Caps has no keys in the middle, so Pad4 bridges 60 to
// 76 with a gap of 16.
const std::vector<std::vector<Key>> kKeyboard = {
    {{Escape, "Esc"},
     {F1, "F1", 4, 4},
     {F2, "F2"},
     {F3, "F3"},
     {F4, "F4"},
     {F5, "F5", 4, 2},
     {F6, "F6"},
     {F7, "F7"},
     {F8, "F8"},
     {F9, "F9", 4, 2},
     {F10, "F10"},
     {F11, "F11"},
     {F12, "F12"},
     {PrintScreen, "Prt", 4, 2},
     {ScrollLock, "Scr"},
     {Pause, "Pau"}},
    {{Grave, "`"},       {Digit1, "1"},   {Digit2, "2"},          {Digit3, "3"},
     {Digit4, "4"},      {Digit5, "5"},   {Digit6, "6"},          {Digit7, "7"},
     {Digit8, "8"},      {Digit9, "9"},   {Digit0, "0"},          {Minus, "-"},
     {Equals, "="},      {Yen, "\\"},     {Backspace, "BS"},      {Insert, "Ins", 4, 2},
     {Home, "Hom"},      {PageUp, "PgU"}, {NumLock, "Num", 4, 2}, {PadDivide, "/"},
     {PadMultiply, "*"}, {PadMinus, "-"}},
    {{Tab, "Tab", 6},
     {Q, "Q"},
     {W, "W"},
     {E, "E"},
     {R, "R"},
     {T, "T"},
     {Y, "Y"},
     {U, "U"},
     {I, "I"},
     {O, "O"},
     {P, "P"},
     {LeftBracket, "["},
     {RightBracket, "]"},
     {Backslash, "#", 6},
     {Delete, "Del", 4, 2},
     {End, "End"},
     {PageDown, "PgD"},
     {Pad7, "7", 4, 2},
     {Pad8, "8"},
     {Pad9, "9"},
     {PadPlus, "+"}},
    {{CapsLock, "Caps", 7},
     {A, "A"},
     {S, "S"},
     {D, "D"},
     {F, "F"},
     {G, "G"},
     {H, "H"},
     {J, "J"},
     {K, "K"},
     {L, "L"},
     {Semicolon, ";"},
     {Apostrophe, "'"},
     {Enter, "Enter", 9},
     {Pad4, "4", 4, 16},
     {Pad5, "5"},
     {Pad6, "6"}},
    {{LeftShift, "Shift", 7},
     {Oem102, "<"},
     {Z, "Z"},
     {X, "X"},
     {C, "C"},
     {V, "V"},
     {B, "B"},
     {N, "N"},
     {M, "M"},
     {Comma, ","},
     {Period, "."},
     {Slash, "/"},
     {Underscore, "_"},
     {RightShift, "Shft", 5},
     {Up, "↑", 4, 6},
     {Pad1, "1", 4, 6},
     {Pad2, "2"},
     {Pad3, "3"},
     {PadEnter, "Ent"}},
    {{LeftControl, "Ctrl", 5},
     {LeftWindows, "Win"},
     {LeftAlt, "Alt"},
     {NoConvert, "無変換", 6},
     {Space, "", 16},
     {Convert, "変換", 5},
     {Kana, "かな"},
     {RightAlt, "Alt"},
     {RightWindows, "Win"},
     {Menu, "Mnu"},
     {RightControl, "Ctrl"},
     {Left, "←", 4, 2},
     {Down, "↓"},
     {Right, "→"},
     {Pad0, "0", 8, 2},
     {PadPeriod, "."}},
};

// Keys, pads and mouse, as they are held.
class InputPage final : public scenes::Page
{
public:
    // Takes the held state rather than new presses, so a key stays lit as long as it is down.
    void Update(const scenes::Input& input) override { m_input = input.now; }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(kBackground);
        DrawKeyboard(canvas);
        for (int i = 0; i < 2; ++i)
            DrawPad(canvas, 40 + i * 420, i);
        DrawMouse(canvas);
    }

private:
    static void DrawButton(scenes::Canvas& canvas, const Rect& area, std::string_view label, bool isLit)
    {
        canvas.Fill(area, isLit ? kLit : kPlate);
        canvas.Outline(area, isLit ? kLit : kEdge);
        // An estimate that centres the label: 7 pixels for each byte, half the text size of 14.
        // Esc counts as 21 pixels and starts at 49 on a key that reaches from 40 to 80.
        const int width = static_cast<int>(label.size()) * 7;
        canvas.Text((area.left + area.right - width) / 2, (area.top + area.bottom) / 2 - 7, label,
                    isLit ? kLitText : kText, 14);
    }

    void DrawKeyboard(scenes::Canvas& canvas) const
    {
        int y = 40;
        for (const auto& row : kKeyboard)
        {
            int x = 40;
            for (const Key& key : row)
            {
                // The gap comes before the key and isn't painted. F1 follows Esc, which ends at
                // 84, with a gap of 4 quarters, so it starts at 84 + 44 = 128.
                x += key.gap * kQuarter;
                const int right = x + key.width * kQuarter;
                // Painted 4 pixels narrower than its share, while x moves on by the full width.
                // This leaves the space between keys without upsetting the columns.
                DrawButton(canvas, {x, y, right - 4, y + 40}, key.label, m_input.keys[key.code]);
                x = right;
            }
            y += 44;
        }
    }

    void DrawPad(scenes::Canvas& canvas, int x, int number) const
    {
        constexpr int y = 360;
        const auto& pad = m_input.pads[number];
        canvas.Text(x, y, number == 0 ? "パッド 1" : "パッド 2", kText);
        // A pad that isn't connected has no state to read, so the method ends here, before the
        // first access through pad.
        if (!pad)
        {
            canvas.Text(x, y + 32, "つながっていません", kEdge);
            return;
        }
        const Rect field{x, y + 32, x + 120, y + 152};
        canvas.Fill(field, kPlate);
        canvas.Outline(field, kEdge);
        // A reading of 1000 moves the mark 52 pixels from the centre. With its own half size of 6
        // it reaches 58 and stays inside the field, which ends at 60. Multiplying first matters,
        // since pad->x / 1000 would be 0 for smaller readings.
        const Point stick{x + 60 + pad->x * 52 / 1000, y + 92 + pad->y * 52 / 1000};
        canvas.Fill({stick.x - 6, stick.y - 6, stick.x + 6, stick.y + 6}, pad->x || pad->y ? kLit : kText);
        char text[64];
        std::snprintf(text, sizeof text, "%5d %5d  hat %d", pad->x, pad->y, pad->hat);
        canvas.Text(x, y + 164, text, kText, 14);
        for (int i = 0; i < 32; ++i)
        {
            // Eight buttons to a row: button 13 is in column 5 of row 1. They are numbered from 0,
            // as in the array.
            const int left = x + 140 + i % 8 * 30;
            const int top = y + 32 + i / 8 * 30;
            DrawButton(canvas, {left, top, left + 26, top + 26}, std::to_string(i), pad->down[i]);
        }
    }

    void DrawMouse(scenes::Canvas& canvas) const
    {
        constexpr int x = 900;
        constexpr int y = 360;
        const host::MouseState& mouse = m_input.mouse;
        canvas.Text(x, y, "マウス", kText);
        // The order follows the indices of mouse.down.
        const char* const labels[] = {"左", "右", "中", "4"};
        for (int i = 0; i < 4; ++i)
            DrawButton(canvas, {x + i * 60, y + 32, x + i * 60 + 54, y + 72}, labels[i], mouse.down[i]);
        char text[64];
        // One notch of the wheel counts as 120, so smaller movements show as 0.
        std::snprintf(text, sizeof text, "%d, %d  wheel %d", mouse.position.x, mouse.position.y, mouse.wheel / 120);
        canvas.Text(x, y + 84, text, kText, 14);
        const Point at = mouse.position;
        // Right and bottom edges are exclusive, so 13 on that side and 12 on the other make a
        // cross of 25 pixels centred on the pointer.
        canvas.Fill({at.x - 12, at.y, at.x + 13, at.y + 1}, kLit);
        canvas.Fill({at.x, at.y - 12, at.x + 1, at.y + 13}, kLit);
    }

    static constexpr int kQuarter = 11;

    // Holds the state of the last Update.
    host::InputState m_input;
};

const scenes::PageEntry<InputPage> entry("input", "Keys, pads and mouse");

} // namespace
