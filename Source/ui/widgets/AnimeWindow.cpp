/*
 * Keeps the frames and texts of a window, paints them into one surface and shows that surface
 * while the window opens, stands or closes. Changes to the contents only clear m_bPainted; the
 * next Draw calls Paint, which also happens when the scroll moves or the surface is lost. One
 * counter from 0 to 256 gives the open part to drawing, clipping and hit tests. Close runs it
 * back, and Update releases the window and its buttons at the end. Windows with a content height
 * scroll their contents, others move as a whole.
 */
#include "ui/widgets/AnimeWindow.h"

#include "base/FloatRect.h"
#include "base/Sjis.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/LabelText.h"
#include "ui/widgets/MenuGauge.h"
#include "ui/widgets/PointGauge.h"
#include "ui/widgets/ScrollBar.h"

#include <ranges>
#include <string_view>
#include <utility>

namespace
{

constexpr int kOpenFrames = 8;
constexpr int kBarHeight = 25;
constexpr int kBorder = 4;
constexpr int kShadowDistance = 4;

// The lines of a text, none longer than `width` full-width characters allow.
std::vector<std::string> BreakLines(std::string_view text, int width, int advance)
{
    // One line is there from the start, so an empty text gives one empty line and a line break at
    // the end leaves an empty one behind it.
    std::vector<std::string> lines(1);
    int pen = 0;
    for (std::size_t i = 0, length = 0; (length = sjis::CharLength(text, i)) > 0; i += length)
    {
        if (text[i] == '\n')
        {
            lines.emplace_back();
            pen = 0;
            continue;
        }
        // Two-byte characters take the full advance and others half of it; `width` is in the same
        // unit.
        const int step = length == 2 ? advance : advance / 2;
        // With width 40 and advance 16, a third full character would reach 48 and wraps, while a
        // half one ends at 40 and stays. A character wider than the line is still placed at its
        // beginning, or it would leave an empty line before it.
        if (pen + step > width && pen > 0)
        {
            lines.emplace_back();
            pen = 0;
        }
        lines.back() += text.substr(i, length);
        pen += step;
    }
    return lines;
}

// Where something of that size begins when it is aligned at `position`.
int Align(int align, int position, int size)
{
    // It serves both axes: a size of 40 at position 100 begins at 80 when centred and at 60 when
    // aligned right or bottom.
    return align == TextAlign::Center                                ? position - size / 2
           : align == TextAlign::Right || align == TextAlign::Bottom ? position - size
                                                                     : position;
}

} // namespace

CAnimeWindow::CAnimeWindow(int x, int y, int width, int height)
{
    m_nX = x;
    m_nY = y;
    m_nWidth = width;
    m_nHeight = height;
    m_nPriority = DrawPriority::Window;
    m_counter.Start(CounterMode::Decelerate, ScaleWindowFrames(kOpenFrames), 0, 256);
    m_counter.Increment(); // there in the frame of the press
}

void CAnimeWindow::SetTopMost(int mode)
{
    m_bTopMost = mode == 1;
    m_nPriority = m_bTopMost ? DrawPriority::TopMostWindow : DrawPriority::Window;
}

void CAnimeWindow::AddFrame(WindowPart part, const Rect& area)
{
    m_frames.push_back({part, area});
    m_bPainted = false;
}

void CAnimeWindow::DrawInnerFrame(int x, int y, int width, int height)
{
    // The frame lies one pixel outside the given area: 10, 10 with a size of 100 by 20 becomes 9,
    // 9 to 111, 31.
    AddFrame(WindowPart::Inner, {x - 1, y - 1, x + width + 1, y + height + 1});
}

void CAnimeWindow::DrawFrame(int style, int x, int y, int width, int height)
{
    const WindowPart part = style == FrameStyle::Label   ? WindowPart::Label
                            : style == FrameStyle::Inner ? WindowPart::Inner
                                                         : WindowPart::Value;
    AddFrame(part, {x, y, x + width, y + height});
}

void CAnimeWindow::DrawBarParts(int kind, int x, int y, int width)
{
    AddFrame(kind == FrameStyle::Label ? WindowPart::LabelBar : WindowPart::ValueBar,
             {x, y, x + width, y + kBarHeight});
}

void CAnimeWindow::AddText(int font, const std::string& text, int x, int y, int alignX, int alignY, std::uint32_t color,
                           int wrapWidth, int linePitch)
{
    // Lines are broken once, when the text is added; painting only places them. A pitch of 0 or
    // less means the height of the font.
    m_texts.push_back({font,
                       BreakLines(text, wrapWidth, GetCharWidth(font)),
                       {x, y},
                       alignX,
                       alignY,
                       color,
                       linePitch > 0 ? linePitch : GetLabelHeight(font),
                       false});
    m_bPainted = false;
}

void CAnimeWindow::ClearTexts(bool alsoFixed)
{
    // Texts that RenderTexts has fixed stay unless `alsoFixed` is set.
    std::erase_if(m_texts, [=](const Text& text) { return alsoFixed || !text.isFixed; });
    m_bPainted = false;
}

void CAnimeWindow::ClearContents()
{
    m_frames.clear();
    ClearTexts(true);
}

void CAnimeWindow::RenderTexts()
{
    // The texts are painted, then marked to outlast ClearTexts(false). They stay in the list
    // because later paints start from a cleared surface.
    Paint();
    for (Text& text : m_texts)
        text.isFixed = true;
}

// The whole window as it looks when it is open; as large as that, not as its contents.
void CAnimeWindow::Paint()
{
    // Set before the surface is made, so a failure is not tried again in each frame, only after
    // the next change.
    m_bPainted = true;
    m_nPaintedScroll = GetContentScroll();
    // A new height makes the old surface useless, so it is replaced here and not in SetHeight.
    if (!m_surface || m_surface->GetWidth() != m_nWidth || m_surface->GetHeight() != m_nHeight)
        m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    const Rect window{0, 0, m_nWidth, m_nHeight};
    m_surface->Clear(0);
    DrawWindowPart(*m_surface, m_look, window);
    ClipScope clip(*m_surface);
    if (m_nContentHeight > 0) // what scrolls leaves the border alone
        clip.Limit(RectF(0, kBorder, m_nWidth, m_nHeight - kBorder));
    for (const Frame& frame : m_frames)
    {
        const Rect area = frame.area.Shifted(0, -m_nPaintedScroll);
        if (!area.Intersected(window).IsEmpty())
            DrawWindowPart(*m_surface, frame.part, area);
    }
    for (const Text& text : m_texts)
        PaintText(text, m_nPaintedScroll);
}

void CAnimeWindow::PaintText(const Text& text, int scroll)
{
    const int height = GetLabelHeight(text.font);
    const int count = static_cast<int>(text.lines.size());
    // The lines are aligned as one block. Three of height 16 with a pitch of 20 take 2 * 20 + 16 =
    // 56, so aligned to the bottom at 100 they begin at 44.
    int y = Align(text.alignY, text.position.y, text.linePitch * (count - 1) + height) - scroll;
    for (const std::string& line : text.lines)
    {
        // Lines outside the window are not made into labels at all, but the pen still moves past
        // them.
        if (y + height > 0 && y < m_nHeight)
        {
            if (const auto label = MakeLabel(line, text.font, text.color))
                label->DrawAll(*m_surface, float(Align(text.alignX, text.position.x, label->GetWidth())), float(y));
        }
        y += text.linePitch;
    }
}

CMenuGauge* CAnimeWindow::DrawLine(int kind, int x, int y, int width, int height, int maximum, int minimum, int value)
{
    AddFrame(WindowPart::Groove, {x - 1, y - 1, x + width + 1, y + height + 1});
    // The gauge takes the minimum before the maximum, the other way round than this method.
    auto gauge = std::make_unique<CMenuGauge>(*this, kind, x, y, width, height, minimum, maximum);
    if (value != minimum)
        gauge->SetValue(value, kind);
    return RegisterChildObject(*this, std::move(gauge));
}

CPointGauge* CAnimeWindow::DrawPoints(int kind, int x, int y, int spacing, int filled, int total)
{
    return MakeChild<CPointGauge>(*this, *this, kind, x, y, spacing, filled, total);
}

CAnimeButton* CAnimeWindow::AddButton(int kind, const std::string& label, int x, int y, int width, CObject* listener,
                                      int value)
{
    // The window is passed twice, to MakeChild and as the first argument of the button's
    // constructor. The list keeps a pointer that may become null, so its users check it.
    return m_buttons.emplace_back(MakeChild<CAnimeButton>(*this, *this, kind, label, x, y, width, listener, value))
        .Get();
}

CAnimeButton* CAnimeWindow::CreateAnimeButton(int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                                              CObject* listener, int value)
{
    return m_buttons
        .emplace_back(MakeChild<CAnimeButton>(*this, *this, kind, std::move(icon), pattern, x, y, listener, value))
        .Get();
}

// The last first: whoever stands behind it in the list of buttons would have to move up.
void CAnimeWindow::ReleaseButtons()
{
    // The list is emptied before the first release, so nothing reached from there finds
    // half-released buttons in it. The view owns the vector taken out and keeps it alive through
    // the loop.
    for (const auto& button : std::exchange(m_buttons, {}) | std::views::reverse)
        if (button)
            button->Release();
}

void CAnimeWindow::SetHeight(int height)
{
    m_nHeight = height;
    m_bPainted = false;
}

void CAnimeWindow::SetContentHeight(int height)
{
    m_nContentHeight = height;
    m_bPainted = false;
}

int CAnimeWindow::GetContentScroll() const
{
    // Topmost windows and those without a content height do not scroll their contents.
    return m_nContentHeight > 0 && !m_bTopMost && g_scrollBar ? g_scrollBar->GetPosition() : 0;
}

// Without a scroll bar, while menus change, everything stays where it is.
void CAnimeWindow::FollowScroll()
{
    if (m_bTopMost || m_nContentHeight > 0 || !g_scrollBar)
        return;
    const int position = g_scrollBar->GetPosition();
    // Only the change since the last call counts: from 10 to 30 the window moves up by 20.
    m_nY -= position - m_nFollowed;
    m_nFollowed = position;
}

void CAnimeWindow::SetY(int y)
{
    m_nY = y;
    // `y` is meant for a bar at 0: after SetY(100) with the bar at 30, the next FollowScroll puts
    // the window at 70.
    m_nFollowed = 0;
}

Rect CAnimeWindow::GetOpenRect(int x, int y) const
{
    // The open part grows from the middle: at 128 a window 200 wide shows 100, beginning 50 from
    // its left edge.
    const int width = m_nWidth * m_counter.GetValue() / 256;
    const int height = m_nHeight * m_counter.GetValue() / 256;
    const int left = x + GetX() + (m_nWidth - width) / 2;
    const int top = y + GetY() + (m_nHeight - height) / 2;
    return {left, top, left + width, top + height};
}

ClipScope CAnimeWindow::SetClipToWindow(CSurface& target, int x, int y) const
{
    Rect inside = GetOpenRect(x, y);
    inside = {inside.left + kBorder, inside.top + kBorder, inside.right - kBorder, inside.bottom - kBorder};
    return ClipScope(target, ToFloat(inside));
}

void CAnimeWindow::Update()
{
    m_counter.Increment();
    // The counter is also at its end once the window is fully open, so the end alone must not
    // release it.
    if (m_bClosing && m_counter.IsAtEnd())
        Release();
    else
        FollowScroll();
}

void CAnimeWindow::Draw(CSurface& target, int x, int y)
{
    const Rect open = GetOpenRect(x, y);
    if (open.IsEmpty())
        return;
    if (!m_bPainted || m_nPaintedScroll != GetContentScroll() || (m_surface && m_surface->IsContentLost()))
        Paint();
    DrawWindowPart(target, WindowPart::Shadow, open.Shifted(kShadowDistance, kShadowDistance));
    const PointF corner{float(x + GetX()), float(y + GetY())};
    if (m_surface && IsOpen())
    {
        // The surface already holds the window's own frame, so nothing else is drawn.
        m_surface->DrawAll(target, corner.x, corner.y);
        return;
    }
    // While the size changes, the frame is drawn at its present size and the surface stays at its
    // final place, so the contents are uncovered and not stretched.
    DrawWindowPart(target, m_look, open);
    const ClipScope clip = SetClipToWindow(target, x, y);
    if (m_surface)
        m_surface->DrawAll(target, corner.x, corner.y);
}

void CAnimeWindow::Close()
{
    // A second call would start the closing again and put off the release.
    if (m_bClosing)
        return;
    m_bClosing = true;
    m_counter.StartTo(CounterMode::Accelerate, ScaleWindowFrames(kOpenFrames), 0);
    // The buttons leave the list of buttons at once but are released only with the window, so they
    // stay visible while it shrinks. The order is the same as in ReleaseButtons.
    for (const auto& button : m_buttons | std::views::reverse)
        if (button)
            button->RemoveFromButtonList();
}

void CAnimeWindow::Release()
{
    // The buttons go before the window itself, and only on the first call.
    if (!IsReleased())
        ReleaseButtons();
    CObject::Release();
}
