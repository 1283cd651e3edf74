/*
 * Edits one line of Shift-JIS text in a box that the game draws itself. Keys, typed text, the
 * input method and the mouse change m_line or the unfinished composition; Refresh then measures
 * the result and paints it on a surface, which Draw shows with mark and caret. Positions in the
 * text are byte offsets, those on the screen pixels. Editing ends in Finish, which hands the text
 * to the taker, or in Release alone, which drops it.
 */
#include "game/save/SaveEditBox.h"

#include "base/Sjis.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "game/MainWindow.h"
#include "host/Clock.h"
#include "host/dialog/Desktop.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "ui/DrawPriority.h"
#include "ui/text/Glyph.h"

#include <algorithm>

namespace
{

using namespace host::key;

constexpr int kPadding = 4; // between the border and the text
constexpr std::uint32_t kPaper = 0xFF1C2436;
constexpr std::uint32_t kBorder = 0xFF8FA3C8;
constexpr std::uint32_t kMark = 0xFF3C5FA8;
constexpr std::uint32_t kText = 0xFFFFFF;
constexpr std::uint32_t kCaret = 0xFFFFFFFF;
constexpr int kBlink = 500; // milliseconds

// Two-byte characters take the full width, others half, each with its spacing: at width 24 and
// spacing 2, one of each makes 26 + 14 = 40.
int GetWidth(std::string_view text, const SystemData::FontSize& size)
{
    int width = 0;
    for (std::size_t at = 0; at < text.size(); at += sjis::CharLength(text, at))
        width += (sjis::CharLength(text, at) == 2 ? size.width : size.width / 2) + size.letterSpacing;
    return width;
}

bool IsAnyHeld(std::initializer_list<std::uint8_t> keys)
{
    const auto held = host::LastInput().keys;
    return std::ranges::any_of(keys, [&](std::uint8_t key) { return held[key]; });
}

} // namespace

CSaveEditBox::CSaveEditBox(const Rect& place, const SystemData::FontSize& size, const std::string& text, int maxBytes,
                           Taker taker)
    : m_size(size), m_taker(std::move(taker)), m_line(text, maxBytes)
{
    m_nPriority = DrawPriority::EditBox;
    SetPos(place.left, place.top);
    m_nWidth = place.Width();
    m_nHeight = place.Height();
    g_bEditingComment = true;
    // Comes last, since it needs the position and size set above.
    Refresh();
}

void CSaveEditBox::Release()
{
    // A second call must not stop text input or reset the keys again, as another box may be open
    // by then.
    if (IsReleased())
        return;
    GetMainWindow().GetHostWindow().StopTextInput();
    g_bEditingComment = false;
    g_bInputReset = true; // the key that ended it has done its work
    CObject::Release();
}

void CSaveEditBox::Finish()
{
    // The box is closed before the taker runs, so the taker finds g_bEditingComment already false.
    Release();
    m_taker(m_line.GetText());
}

// Lays the text out anew and tells the input method where its window belongs.
void CSaveEditBox::Refresh()
{
    const std::string& text = m_line.GetText();
    const std::size_t start = m_line.GetSelectionStart();
    const std::size_t end = m_line.GetSelectionEnd();
    // The composition is shown in place of the selection while m_line stays as it is: "abcd" with
    // "bc" selected and "XY" being composed appears as "aXYd".
    const std::string shown = m_composition.empty() ? text : text.substr(0, start) + m_composition + text.substr(end);
    const std::string_view view = shown;
    const std::size_t caret = m_composition.empty() ? m_line.GetCaret() : start + m_nCompositionCaret;
    m_nMarkStart = GetWidth(view.substr(0, start), m_size);
    m_nMarkEnd = GetWidth(view.substr(0, m_composition.empty() ? end : start + m_composition.size()), m_size);
    m_nCaretX = GetWidth(view.substr(0, caret), m_size);

    const int room = m_nWidth - 2 * kPadding;
    // Scrolls no further than the caret needs. With room for 200 pixels, a caret at 260 moves a
    // scroll of 0 to 60; a caret at 40 then brings it back to 40.
    m_nScroll = std::clamp(m_nScroll, std::max(m_nCaretX - room, 0), m_nCaretX);
    m_spText = CreateSurfaceShared(std::max(room, 1), m_nHeight, SurfaceType::Texture);
    int x = -m_nScroll;
    for (std::size_t at = 0; m_spText && at < shown.size(); at += sjis::CharLength(shown, at))
    {
        const Glyph& glyph = GetGlyph(sjis::CharCode(shown, at), false, m_size.width, m_size.height);
        PaintGlyph(*m_spText, x + glyph.origin.x, (m_nHeight - m_size.height) / 2 + glyph.origin.y, glyph, kText);
        // Advances by the same measure as the mark and the caret, or they would drift away from
        // the glyphs.
        x += GetWidth(view.substr(at, sjis::CharLength(shown, at)), m_size);
    }

    const int caretX = m_nX + kPadding + m_nCaretX - m_nScroll;
    GetMainWindow().GetHostWindow().StartTextInput(
        GetMainWindow().ToWindow({caretX, m_nY, caretX + 1, m_nY + m_nHeight}));
}

void CSaveEditBox::Draw(CSurface& target, int x, int y)
{
    const float left = static_cast<float>(x + m_nX);
    const float top = static_cast<float>(y + m_nY);
    const float right = left + m_nWidth;
    const float bottom = top + m_nHeight;
    // From a place in the text to one on the target. Clamping keeps a mark that reaches into
    // scrolled-out text inside the padding.
    const auto place = [&](int textX) {
        return std::clamp(left + kPadding + textX - m_nScroll, left + kPadding, right - kPadding);
    };
    target.FillRect({left, top, right, bottom}, kPaper);
    target.FrameRect({left, top, right, bottom}, kBorder);
    // A selection is marked over nearly the full height, a composition by a thin line below it,
    // from bottom - 4 to bottom - 2.
    const float lineTop = m_composition.empty() ? top + kPadding / 2 : bottom - kPadding;
    target.FillRect({place(m_nMarkStart), lineTop, place(m_nMarkEnd), bottom - kPadding / 2}, kMark);
    if (m_spText)
        m_spText->DrawAll(target, left + kPadding, top);
    // Shown in every other half second: 1200 / 500 is 2, so it is visible; 700 / 500 is 1, so it
    // is not.
    if (static_cast<int>(host::GetMilliseconds()) / kBlink % 2 == 0)
        target.FillRect({place(m_nCaretX), top + kPadding, place(m_nCaretX) + 2, bottom - kPadding}, kCaret);
}

void CSaveEditBox::OnKeyDown(std::uint8_t key)
{
    if (!m_composition.empty())
        return; // the input method's
    switch (key)
    {
    case Enter:
    case PadEnter:
        // Returns past the Refresh below, which would start text input again after Release has
        // stopped it.
        return Finish();
    case Escape:
        return Release();
    default:
        // With Control held, keys such as the arrows never reach Edit.
        IsAnyHeld({LeftControl, RightControl}) ? EditWithControl(key) : Edit(key);
    }
    Refresh();
}

void CSaveEditBox::Edit(std::uint8_t key)
{
    const bool selects = IsAnyHeld({LeftShift, RightShift});
    switch (key)
    {
    case Left:
        return m_line.MoveLeft(selects);
    case Right:
        return m_line.MoveRight(selects);
    case Home:
        return m_line.MoveTo(0, selects);
    case End:
        return m_line.MoveTo(m_line.GetText().size(), selects);
    case Backspace:
        return m_line.EraseBefore();
    case Delete:
        return m_line.EraseAfter();
    default:
        return;
    }
}

void CSaveEditBox::EditWithControl(std::uint8_t key)
{
    if (key == A)
        m_line.SelectAll();
    // Without a selection the clipboard keeps what it has. Copying comes before the cut, which
    // takes the selected text away.
    if ((key == C || key == X) && !m_line.GetSelectedText().empty())
        host::SetClipboardText(m_line.GetSelectedText());
    if (key == X)
        m_line.Insert({});
    // Pasted text goes the way of typed text, so its line breaks are dropped as well.
    if (key == V)
        OnText(host::GetClipboardText());
}

void CSaveEditBox::OnText(const std::string& text)
{
    std::string line = text;
    // Where char is signed, the bytes of two-byte characters from 0x80 up are negative; without
    // the first test they would be erased as control characters.
    std::erase_if(line, [](char c) { return c >= 0 && c < ' '; }); // there is only one line
    // The finished text replaces the composition, which Refresh would otherwise still show beside
    // it.
    m_composition.clear();
    m_line.Insert(line);
    Refresh();
}

void CSaveEditBox::OnComposition(const std::string& text, int caret)
{
    m_composition = text;
    m_nCompositionCaret = 0;
    // The caret arrives in characters and is kept in bytes: 2 behind two-byte characters becomes
    // 4.
    while (caret-- > 0)
        m_nCompositionCaret += sjis::CharLength(text, m_nCompositionCaret);
    Refresh();
}

std::size_t CSaveEditBox::FindPosition(int x) const
{
    const std::string_view text = m_line.GetText();
    std::size_t at = 0;
    while (at < text.size())
    {
        const std::size_t next = at + sjis::CharLength(text, at);
        // Left edge plus right edge is twice the middle, so this compares without halves. For a
        // character from 20 to 44, x = 30 stops before it (64 > 60), and x = 35 goes on behind it
        // (64 < 70).
        if (GetWidth(text.substr(0, at), m_size) + GetWidth(text.substr(0, next), m_size) > 2 * x)
            break;
        at = next;
    }
    return at;
}

void CSaveEditBox::OnMousePress(bool isLeft, Point position)
{
    if (!isLeft)
        return Release();
    // A left click beside the box accepts the text, whereas the other button drops it.
    if (!Rect{m_nX, m_nY, m_nX + m_nWidth, m_nY + m_nHeight}.Contains(position.x, position.y))
        return Finish();
    // Undoes the offsets of Draw: box and padding come off, and the scrolled part is added.
    m_line.MoveTo(FindPosition(position.x - m_nX - kPadding + m_nScroll), IsAnyHeld({LeftShift, RightShift}));
    Refresh();
}
