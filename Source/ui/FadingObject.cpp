/*
 * Drives an opacity counter through a few states: Show, Hide and Close choose the direction,
 * Update moves the counter, and Settle turns a finished fade into Shown, Hidden or a Release.
 */
#include "ui/FadingObject.h"

#include "state/ControllerState.h"

void CFadingObject::Update()
{
    if (m_state == State::Hidden || m_state == State::Shown)
        return;
    m_counter.Increment();
    Settle();
}

void CFadingObject::Close()
{
    if (m_state == State::Hidden)
        Release();
    else if (m_state != State::Closing)
        Start(State::Closing, 0);
}

// What has been told to go does not come back, nor does it stay away instead.
void CFadingObject::Show()
{
    if (m_state == State::Hidden || m_state == State::Disappearing)
        Start(State::Appearing, 256);
}

void CFadingObject::Hide()
{
    if (IsAppearing())
        Start(State::Disappearing, 0);
}

void CFadingObject::Start(State state, int alpha)
{
    m_state = state;
    // Begins at the present opacity, so a fade turned round in the middle does not jump.
    m_counter.StartTo(CounterMode::Linear, GetFadeFrames(), alpha);
    // Settle then ends the fade within this call, and Close releases the object at once.
    if (g_nSkipLevel > SkipLevel::None)
        m_counter.Finish();
    Settle();
}

void CFadingObject::Settle()
{
    if (!m_counter.IsAtEnd())
        return;
    if (m_state == State::Appearing)
        m_state = State::Shown;
    else if (m_state == State::Disappearing)
        m_state = State::Hidden;
    else if (m_state == State::Closing)
        Release();
}
