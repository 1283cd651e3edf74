#pragma once

#include "ui/Object.h"

// An object that fades in when it is made, and out before it goes: windows, plates, marks.
//
// While the game skips, it is there and gone at once. m_counter is its opacity, from 0 to 256.
class CFadingObject : public CObject
{
public:
    void Update() override;
    void Close() override;
    void Show() override;
    void Hide() override;

    // Completely faded in.
    bool IsShown() const { return m_state == State::Shown; }
    // The same, or on its way there.
    bool IsAppearing() const { return m_state == State::Shown || m_state == State::Appearing; }

protected:
    // How long a fade takes now.
    virtual int GetFadeFrames() const = 0;

private:
    enum class State
    {
        Hidden,
        Appearing,
        Shown,
        Disappearing,
        Closing,
    };

    void Start(State state, int alpha);
    void Settle();

    State m_state = State::Hidden;
};
