#pragma once

#include "ui/Object.h"

#include <array>

// The three lines of help at the right edge of the practice battle. They come while the mouse is in use, and go
// after a quiet spell or when a button is pressed.
class CPracticeMenu : public CObject
{
public:
    CPracticeMenu();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;

    bool IsHidden() const { return m_step == Step::Hidden; }

private:
    enum class Step
    {
        Arriving, // for the first time
        Returning,
        Staying,
        Hidden,
    };

    void SlideTo(int offset);
    void Stay();

    std::array<CCounter, 3> m_offsets;
    Step m_step = Step::Arriving;
    int m_nIdleFrames = 0; // left
};
