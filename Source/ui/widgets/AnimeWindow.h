#pragma once

#include "base/Geometry.h"
#include "engine/graphics/ClipScope.h"
#include "ui/Object.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/WindowParts.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CAnimeButton;
class CMenuGauge;
class CPointGauge;

// How texts stand at their point.
namespace TextAlign
{
enum : int
{
    Left = 0,
    Right = 1,
    Top = 0,
    Bottom = 3,
    Center = 4, // both ways
};
}

// Looks of the frames inside a window.
namespace FrameStyle
{
enum : int
{
    Value = 0,
    Label = 1,
    Inner = 9,
};
}

// A menu window: it opens from its middle, closes the same way and ends itself then.
//
//     CAnimeWindow* window = RegisterObject(std::make_unique<CAnimeWindow>(40, 80, 400, 300));
//     window->DrawInnerFrame(8, 8, 384, 284);
//     window->DrawFrame(FrameStyle::Label, 15, 17, 132, 21);
//     window->AddText(SystemFont::System14, "攻撃", 142, 36, TextAlign::Right, TextAlign::Bottom);
//     window->AddButton(ButtonKind::Party, "もどる", 20, 250, 120, window, 3);
//
// Frames, bars and texts are its contents: kept, and painted into one picture whenever they have changed. Places
// inside are relative to the window; its buttons and gauges move with it and are released with it.
//
// A window scrolls with the current scroll bar. One that was given a content height stays and moves its contents,
// another one moves as a whole, a topmost one does neither.
class CAnimeWindow : public CObject
{
public:
    static constexpr std::uint32_t kTextColor = 0x283C50;
    static constexpr int kNoWrap = 1280;

    CAnimeWindow(int x, int y, int width, int height);

    // 1 lays it over the other windows.
    void SetTopMost(int mode);
    bool IsOpen() const { return !m_bClosing && m_counter.IsAtEnd(); }
    bool IsClosing() const { return m_bClosing; }

    void DrawInnerFrame(int x, int y, int width, int height);
    void DrawFrame(int style, int x, int y, int width, int height);
    // A strip; `kind` is Value or Label.
    void DrawBarParts(int kind, int x, int y, int width);
    // `font`: SystemFont. A new line, and a line longer than `wrapWidth`, goes on below; a pitch of 0 is the font's.
    // The whole text stands at its point as aligned.
    void AddText(int font, const std::string& text, int x, int y, int alignX = TextAlign::Left,
                 int alignY = TextAlign::Top, std::uint32_t color = kTextColor, int wrapWidth = kNoWrap,
                 int linePitch = 0);
    // Texts that RenderTexts has painted are fixed: they stay unless `alsoFixed`.
    void ClearTexts(bool alsoFixed);
    // Frames, bars and all texts.
    void ClearContents();
    void RenderTexts();

    // Gauges and buttons are null when the window is gone already. `listener` hears of focus and press with `value`
    // (CObject::OnNotify).
    CMenuGauge* DrawLine(int kind, int x, int y, int width, int height, int maximum, int minimum = 0, int value = 0);
    CPointGauge* DrawPoints(int kind, int x, int y, int spacing, int filled, int total);
    CAnimeButton* AddButton(int kind, const std::string& label, int x, int y, int width, CObject* listener, int value);
    CAnimeButton* CreateAnimeButton(int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                                    CObject* listener, int value);
    // In the order in which they were added; those that are gone read as null.
    const std::vector<TObjectPointer<CAnimeButton>>& GetButtons() const { return m_buttons; }
    void ReleaseButtons();

    void SetHeight(int height);
    void SetContentHeight(int height);
    void FollowScroll();

    // Its Y without scrolling, and how far its buttons are scrolled up.
    int GetRestY() const { return m_nY + m_nFollowed; }
    int GetButtonScroll() const { return m_nContentHeight > 0 ? GetContentScroll() : m_nFollowed; }
    // How far the contents are scrolled up inside the window.
    int GetContentScroll() const;

    // What can be seen of it at the present opening, on a target whose origin is drawn at (x, y).
    Rect GetOpenRect(int x = 0, int y = 0) const;
    // Limits drawing to the inside of that, as long as the answer lives.
    [[nodiscard]] ClipScope SetClipToWindow(CSurface& target, int x, int y) const;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;
    void SetY(int y) override;

protected:
    WindowPart m_look = WindowPart::Window;

private:
    struct Frame
    {
        WindowPart part;
        Rect area;
    };

    struct Text
    {
        int font;
        std::vector<std::string> lines;
        Point position;
        int alignX;
        int alignY;
        std::uint32_t color;
        int linePitch;
        bool isFixed;
    };

    void AddFrame(WindowPart part, const Rect& area);
    void Paint();
    void PaintText(const Text& text, int scroll);

    std::vector<Frame> m_frames;
    std::vector<Text> m_texts;
    std::vector<TObjectPointer<CAnimeButton>> m_buttons;
    int m_nContentHeight = 0;
    int m_nPaintedScroll = 0;
    int m_nFollowed = 0; // scroll position that its place already contains
    bool m_bPainted = false;
    bool m_bTopMost = false;
    bool m_bClosing = false;
};

using WindowPointer = TObjectPointer<CAnimeWindow>;
