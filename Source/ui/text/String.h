#pragma once

#include "ui/Object.h"
#include "ui/text/TextLayout.h"

#include <cstdint>
#include <string>

// A text on the screen: messages, names, choices, notices, menus.
//
//     RegisterObject(std::make_unique<CString>(TextKind::Help, "@iNN colours, @rbase@reading@ ...", x, y,
//                                              TextFormat{.width = 400}));
//
// Its width and height are those of the laid-out text. It is drawn with the player's font, edge, shadow and
// colours; Refresh draws it anew after they have changed.
class CString : public CObject
{
public:
    CString(std::uint32_t kind, const std::string& text, int x, int y, const TextFormat& format = {});

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // Typed after what is there.
    void AppendText(const std::string& text);

    // All of it is there at once.
    void ShowAll();
    // Neither typed nor fading in.
    bool IsComplete() const { return m_step != Step::Type && m_step != Step::FadeIn; }

    // The player goes on, or the wait is over. True when nothing of the text is left; false when this only
    // finished the typing or brought the next part.
    bool AdvanceAfterWait();

    // Takes effect with the next Refresh.
    void SetColor(std::uint32_t color);
    void SetHidden(bool isHidden) { m_isHidden = isHidden; }

    // Places on the screen.
    Point GetEndPosition() const;          // of the last character
    int GetLineBottom(int line) const;     // -1 for a line of spaces
    int GetTypingLine() const;             // where the typing is now

    // Copies the whole text into another picture, hidden or not yet typed parts as well.
    void DrawChars(CSurface& target, int x, int y);

    // Speaks the text's line again; false when it has none.
    bool PlayVoice();

    const TextLayout& GetLayout() const { return m_layout; }

private:
    enum class Step
    {
        None,
        Type,
        FadeIn,
        FadeOut,
        FadeOutAndRelease,
    };

    bool IsInvisible() const { return m_step == Step::None && m_nFadeStep == 0; }
    bool SkipsFades() const;
    void UpdateSize();
    void UpdateTyping();
    void MakePicture();
    void RenderChars();
    void RenderChar(std::size_t index);
    void KeepPictureOnScreenOnly();

    const std::uint32_t m_kind;
    const Rect m_clip;
    TextLayout m_layout;
    Step m_step = Step::None;
    int m_nFadeStep = 0;
    int m_nFadeFrames;
    bool m_isHidden = false;
    Point m_pictureOrigin; // of the surface, from the text's position
    Rect m_picturePart;    // of the surface that holds characters
};
