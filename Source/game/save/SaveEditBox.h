#pragma once

#include "state/SystemData.h"
#include "ui/Object.h"
#include "ui/text/EditLine.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class CSurface;

// A line of text that the player writes in the game's screen, over what it replaces: the comment of a save.
//
//     g_saveEditBox = RegisterObject(std::make_unique<CSaveEditBox>(place, size, comment, 40, takeComment));
//
// It opens with all of the text selected and keeps the game waiting until it is gone. Enter, or a click beside it,
// hands the text over; Escape, a right click or leaving the window give it up. The main window passes on what the
// player does.
class CSaveEditBox final : public CObject
{
public:
    using Taker = std::function<void(const std::string& text)>;

    // `place` on the game's screen, `size` of its characters.
    CSaveEditBox(const Rect& place, const SystemData::FontSize& size, const std::string& text, int maxBytes,
                 Taker taker);

    void Draw(CSurface& target, int x, int y) override;
    // Gives the text up.
    void Release() override;

    void OnKeyDown(std::uint8_t key);
    void OnText(const std::string& text);
    // What the input method still holds, and where in it the player is (characters).
    void OnComposition(const std::string& text, int caret);
    void OnMousePress(bool isLeft, Point position);

    void Refresh() override;

private:
    void Finish();
    void Edit(std::uint8_t key);
    void EditWithControl(std::uint8_t key);
    // The byte between two characters that lies nearest to a place in the text.
    std::size_t FindPosition(int x) const;

    const SystemData::FontSize m_size;
    const Taker m_taker;
    EditLine m_line;
    std::string m_composition;
    std::size_t m_nCompositionCaret = 0; // in bytes
    int m_nScroll = 0;                   // pixels of the text that lie left of the box
    int m_nCaretX = 0;                   // in the text, like these two, which mark what is selected or composed
    int m_nMarkStart = 0;
    int m_nMarkEnd = 0;
    std::shared_ptr<CSurface> m_spText;
};

inline TObjectPointer<CSaveEditBox> g_saveEditBox;
