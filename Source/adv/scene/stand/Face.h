#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

// The speaker's face in the message window, for one row of the character table, which is its id.
//
// It keeps away while the speaker stands on the stage, as the game and the player want it, and while a line is only
// heard. One that is made while the player skips stays invisible until it is shown. Without its picture it releases
// itself. ShowFace (Expression.h) makes the current one.
class CFace final : public CObject
{
public:
    // `window`: the corner of the message window.
    CFace(int row, Point window);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;

    bool IsSuppressed() const;

private:
    enum class State
    {
        Resting, // as visible as the counter has left it
        Appearing,
        Shown,
        Disappearing,
        Closing,
    };

    State m_state = State::Appearing;
    SystemPicture m_frame;
};
