#pragma once

#include "ui/Object.h"
#include "ui/widgets/HighlightPulse.h"
#include "ui/widgets/PieceFrame.h"

#include <cstdint>
#include <string>

// One answer of the choice menu: a plate with a text. Its id is the answer's index.
//
// The answers fade in one after the other. One that the script has disabled keeps its place, but stays hidden. A child
// of CSelectMenuManager, which tells it of the focus.
class CSelectMenu : public CObject
{
public:
    CSelectMenu(int index, const std::string& text, int x, int y, int width, bool wasChosen);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void SetFocus(bool isFocused) override;
    void Refresh() override;

    // Its text takes the colour of answers that were given before.
    virtual void MarkChosen();

    // Begins to fade in, unless it still has to wait for its turn.
    void ShowWhenDue();

    const std::string& GetText() const { return m_strText; }
    bool IsIdle() const { return m_state == State::Idle; } // it can be chosen
    bool IsFading() const { return m_state == State::Opening || m_state == State::Disabling; }
    bool IsHidden() const { return m_state == State::Hidden || m_state == State::Disabling; }

protected:
    // What shows the words; it fades in and out with the entry. Without one, a text is made when the entry first opens.
    CObjectPointer m_label;
    bool m_bHasPlate = true;
    bool m_bFocused = false;
    bool m_bChosen;

private:
    enum class State
    {
        Delay,
        Opening,
        Idle,
        Disabling,
        Hidden,
        Closing,
    };

    void StartFade(State state, int alpha);
    void CreateLabel();

    const std::string m_strText;
    const PieceFrame m_background;
    const PieceFrame m_highlight;
    State m_state = State::Delay;
    HighlightPulse m_pulse;
};

// Of an answer's text, 0xRRGGBB.
std::uint32_t GetChoiceTextColor(bool wasChosen);
