/*
 * Records what CInput reports in each frame and draws it as rows of small cells that run to the
 * left. Update asks for the bits of both players and the mouse buttons and appends them to a queue
 * of limited length. Draw goes through that queue once per row, and each row brings its own rule
 * for turning a frame into a colour.
 */
#include "engine/platform/window/Input.h"
#include "scenes/Page.h"

#include <deque>

namespace
{

constexpr std::uint32_t kBackground = 0xFF1B1F2A;
constexpr std::uint32_t kPlate = 0xFF2A3040;
constexpr std::uint32_t kText = 0xFFB9C0CF;
constexpr std::uint32_t kHeld = 0xFF5C86C8;
constexpr std::uint32_t kFired = 0xFFF2B84B;

// At 6 pixels per frame this makes a row 1080 wide, from 80 to 1160.
constexpr int kHistory = 180; // frames
constexpr int kRowHeight = 16;

// The position is the number of the bit: the eight directions clockwise from up, then the buttons.
// A changed order would label the rows wrongly.
constexpr const char* kBits[] = {"上", "右上", "右", "右下", "下", "左下", "左", "左上", "A", "B", "C", "D", "St"};

// What the game makes of keys, pads and mouse: the input bits of both players over the last seconds, held and
// fired, and the states of the mouse buttons.
class ControlsPage final : public scenes::Page
{
public:
    ControlsPage()
    {
        using namespace host::key;
        for (int bit = 0; bit < CInput::kBits; ++bit)
            m_input.SetRepeatDelay(bit, bit < 8 ? 16 : 0);
        // The entries follow the order of kBits, up to D. Arrow keys have no keys for the
        // diagonals, so those stay None; the number pad has them. Player 0 has two sets of keys,
        // player 1 has one.
        m_input.SetKeyAssign(0, 0, {Up, None, Right, None, Down, None, Left, None, Z, X, C, V});
        m_input.SetKeyAssign(0, 1, {Pad8, Pad9, Pad6, Pad3, Pad2, Pad1, Pad4, Pad7, Enter, Escape, None, Tab});
        m_input.SetKeyAssign(1, 0, {W, None, D, None, S, None, A, None, F, G, H, J});
        for (int player = 0; player < CInput::kPlayers; ++player)
            m_input.CreateJoypad(player, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
    }

    void Update(const scenes::Input&) override
    {
        // Comes before the questions below, so that they get the state of this frame.
        m_input.Update();
        Frame frame;
        for (int player = 0; player < CInput::kPlayers; ++player)
            frame.players[player] = {m_input.GetState(player), m_input.GetTrigger(player)};
        for (std::size_t i = 0; i < frame.mouse.size(); ++i)
            frame.mouse[i] = m_input.GetMouseButton(static_cast<host::MouseButton>(i));
        m_frames.push_back(frame);
        // One frame is added per update, so removing one is enough to keep to kHistory.
        if (m_frames.size() > kHistory)
            m_frames.pop_front();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(kBackground);
        for (int player = 0; player < CInput::kPlayers; ++player)
        {
            // The players' parts begin at 40 and 310. Thirteen rows of 16 below a heading of 28
            // take up 236, which fits into the 270 between them.
            const int top = 40 + player * 270;
            canvas.Text(40, top, player == 0 ? "プレイヤー 1" : "プレイヤー 2", kText);
            for (int bit = 0; bit < std::ssize(kBits); ++bit)
                DrawRow(canvas, top + 28 + bit * kRowHeight, kBits[bit], [=](const Frame& frame) {
                    const Bits& bits = frame.players[player];
                    // The shift binds tighter than the &, so this tests a single bit. A fired bit
                    // is mostly held as well, so fired is asked first or it would not show.
                    return bits.fired >> bit & 1 ? kFired : bits.held >> bit & 1 ? kHeld : kPlate;
                });
        }
        canvas.Text(40, 580, "マウス", kText);
        const char* const buttons[] = {"左", "右", "中", "4"};
        for (int i = 0; i < 4; ++i)
            DrawRow(canvas, 608 + i * kRowHeight, buttons[i], [=](const Frame& frame) {
                const std::uint8_t state = frame.mouse[i];
                // A double click has a colour of its own, but only together with Pressed. Any
                // other state that is not zero counts as held.
                return state & MouseButton::Pressed ? (state & MouseButton::DoubleClick ? 0xFFE8604C : kFired)
                       : state != 0                 ? kHeld
                                                    : kPlate;
            });
    }

private:
    struct Bits
    {
        std::uint32_t held = 0;
        std::uint32_t fired = 0;
    };

    struct Frame
    {
        std::array<Bits, CInput::kPlayers> players;
        std::array<std::uint8_t, 4> mouse{};
    };

    template <class ColorOf>
    void DrawRow(scenes::Canvas& canvas, int y, const char* name, ColorOf colorOf) const
    {
        constexpr int width = 6;
        canvas.Text(40, y, name, kText, 14);
        for (int i = 0; i < kHistory; ++i)
        {
            const int x = 80 + i * width;
            // Puts the newest frame at the right edge. The sum is unsigned: with 10 frames stored,
            // column 170 gives 0, while column 169 wraps to a huge number. The comparison below
            // then fails and the cell stays empty.
            const std::size_t frame = i + m_frames.size() - kHistory;
            // Each cell is one pixel narrower and two lower than its raster, which leaves gaps
            // between frames and rows.
            canvas.Fill({x, y, x + width - 1, y + kRowHeight - 2},
                        frame < m_frames.size() ? colorOf(m_frames[frame]) : kPlate);
        }
    }

    CInput m_input;
    // The oldest frame is at the front.
    std::deque<Frame> m_frames;
};

const scenes::PageEntry<ControlsPage> entry("controls", "What the game makes of keys, pads and mouse");

} // namespace
