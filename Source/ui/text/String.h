#pragma once

#include "ui/Object.h"
#include "ui/text/TextLayout.h"

#include <cstdint>
#include <string>

// A text on the screen: messages, names, choices, notices, menus.
//
//     RegisterObject(std::make_unique<CString>(TextKind::Help, "灯台の@r鍵@かぎ@", x, y, TextFormat{.width = 400}));
//
// Its width and height are those of the laid-out text. Characters are drawn with the player's font, edge and
// shadow; Refresh draws them anew after those, or a colour, have changed.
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

    // Goes on after what is there.
    void AppendText(const std::string& text);
    // What is appended later is part of a message that the player reads now.
    void GoOnAsMessage() { m_layout.SetKind(TextKind::Message); }
    // Types the part behind the code at which the text has stopped; false when there is none.
    bool Continue();

    // There, or gone, at once.
    void ShowAll();
    void Vanish();
    // Neither being typed nor fading in.
    bool IsComplete() const { return m_step != Step::Type && m_step != Step::FadeIn; }

    // Seen after the next Refresh.
    void SetColor(std::uint32_t color);
    void SetHidden(bool isHidden) { m_bHidden = isHidden; }

    // On the screen.
    Point GetEndPosition() const;      // of the last character
    int GetTypingLine() const;         // where the typing is now
    int GetLineBottom(int line) const; // -1 for a line of spaces; of the last line for one without characters

    // Lays the whole text over another bitmap.
    void DrawChars(CSurface& target, int x, int y);

    // Speaks the text's line again; false when it has none.
    bool PlayVoice();
    // Auto mode lets whoever speaks now finish before it leaves the text.
    void TakeVoice() { m_layout.TakeVoice(); }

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
    void Layout();
    void UpdateTyping();
    void StartFade(Step step);
    void MakePicture();
    void RenderAllChars();
    void RenderChar(std::size_t index);
    void KeepPictureWhileSeen();

    const std::uint32_t m_kind;
    const Rect m_clip;
    TextLayout m_layout;
    Step m_step = Step::None;
    int m_nFadeStep = 0;
    int m_nFadeFrames;
    bool m_bHidden = false;
    Point m_pictureOrigin; // of m_surface, from the text's position
    Rect m_inkedPart;      // of it
};
