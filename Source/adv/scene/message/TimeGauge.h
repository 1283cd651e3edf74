#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

// A thin bar beside the message that fills while a voice speaks, or while auto mode waits to turn the page. It goes by
// itself when that is over.
//
// Made by the voice and by the message, when the player wants to see it: one of each, in g_voiceGauge and g_autoGauge.
class CTimeGauge final : public CObject
{
public:
    enum class Mode
    {
        Voice = 0,
        Auto = 1,
    };

    // `length`: milliseconds of a voice, frames of auto mode.
    CTimeGauge(Mode mode, int length);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { m_state = State::Closing; }
    void Show() override { m_state = State::Shown; }
    void Hide() override { m_state = State::Hidden; }

    // What it measures has come to its end.
    void Fill() { m_nCurrent = m_nLength; }

private:
    enum class State
    {
        Shown,
        Hidden,
        Closing,
    };

    void Measure();
    bool IsRunning() const;

    const Mode m_mode;
    State m_state = State::Shown;
    SystemPicture m_frame;
    SystemPicture m_bar;
    int m_nLength;
    int m_nCurrent = 0;
};

inline TObjectPointer<CTimeGauge> g_voiceGauge;
inline TObjectPointer<CTimeGauge> g_autoGauge;
