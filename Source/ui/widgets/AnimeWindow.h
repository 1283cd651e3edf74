#pragma once

#include "engine/graphics/Surface.h"
#include "ui/Object.h"
#include "ui/widgets/AnimeButton.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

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
//     auto* window = RegisterObject(std::make_unique<CAnimeWindow>(40, 80, 400, 300));
//     window->DrawInnerFrame(8, 8, 384, 284);
//     window->DrawFrame(FrameStyle::Label, 15, 17, 132, 21);
//     window->AddText(SystemFont::System14, "攻撃", 142, 36, TextAlign::Right, TextAlign::Bottom);
//     window->AddButton(ButtonKind::Party, "もどる", 20, 250, 120, window, 3);
//
// Frames, bars and texts are contents: they are kept, painted once into a picture and again when they change.
// Places inside are relative to the window; buttons and gauges are its children and go where it goes. A refresh
// begins with ClearContents.
//
// A window scrolls with the list's scroll bar: one with a content height of its own stays and moves its contents,
// another moves as a whole. A topmost window never does.
class CAnimeWindow : public CObject
{
public:
    CAnimeWindow(int x, int y, int width, int height);
    ~CAnimeWindow() override;

    static constexpr std::uint32_t kTextColor = 0x283C50;
    static constexpr int kNoWrap = 1280;

    // 1 lays the window over the others.
    void SetTopMost(int mode);
    bool IsTopMost() const { return m_bTopMost; }
    // Fully open.
    bool IsOpen() const;
    bool IsClosing() const { return m_bClosing; }

    // Contents.
    void DrawInnerFrame(int x, int y, int width, int height);
    void DrawFrame(int style, int x, int y, int width, int height);
    void DrawBarParts(int kind, int x, int y, int width);
    // `font`: SystemFont. A new line, and a line longer than `wrapWidth`, goes on below; a pitch of 0 is the font's.
    void AddText(int font, const std::string& text, int x, int y, int alignX = TextAlign::Left,
                 int alignY = TextAlign::Top, std::uint32_t color = kTextColor, int wrapWidth = kNoWrap,
                 int linePitch = 0);
    // Texts that were painted already are fixed: they stay unless `alsoFixed`.
    void ClearTexts(bool alsoFixed);
    // Frames, bars and texts.
    void ClearContents();
    // Paints what has changed; otherwise the next draw does.
    void RenderTexts();

    // Gauges and buttons. `listener` hears of focus and press (CObject::OnNotify) with `value`.
    CMenuGauge* DrawLine(int kind, int x, int y, int width, int height, int maximum, int minimum, int value);
    CPointGauge* DrawPoints(int kind, int x, int y, int spacing, int filled, int total);
    CAnimeButton* AddButton(int kind, const std::string& label, int x, int y, int width, CObject* listener, int value);
    CAnimeButton* CreateAnimeButton(int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                                    CObject* listener, int value);
    const std::vector<TObjectPointer<CAnimeButton>>& GetButtons() const { return m_buttons; }
    void ReleaseButtons();

    void SetHeight(int height);
    void SetContentHeight(int height);
    // Goes where the scroll bar has it now.
    void FollowScroll();
    // How far the contents are scrolled up inside the window.
    int GetContentScroll() const;

    // The window at its present opening, in screen pixels.
    Rect GetOpenRect() const;
    // Limits drawing to that; the answer is the old clip rectangle, for the caller to put back.
    RectF SetClipToWindow(CSurface& target, int x, int y) const;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;
    // Takes the place without scrolling.
    void SetY(int y) override;
    bool HitTestRect(int x, int y) const override;

private:
    struct Frame
    {
        int style;
        Rect area;
        bool isBar;
    };

    struct Text
    {
        int font;
        std::string text;
        Point position;
        int alignX;
        int alignY;
        std::uint32_t color;
        int wrapWidth;
        int linePitch;
        bool isFixed;
    };

    void Paint();
    void PaintText(const Text& text, int scroll);

    std::vector<Frame> m_frames;
    std::vector<Text> m_texts;
    std::vector<TObjectPointer<CAnimeButton>> m_buttons;
    std::shared_ptr<CSurface> m_contents;
    int m_nContentHeight = 0; // 0: it moves as a whole
    int m_nPaintedScroll = 0;
    int m_nFollowedScroll = 0;
    bool m_bPainted = false;
    bool m_bTopMost = false;
    bool m_bClosing = false;
};

using WindowPointer = TObjectPointer<CAnimeWindow>;
