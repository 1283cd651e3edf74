#pragma once

#include "state/WaitHold.h"
#include "ui/LoadAhead.h"
#include "ui/Object.h"

// A page of help: a framed picture of "HelpWindow.spm" that grows from its middle and shrinks away again.
class CHelpInfoWindow final : public CObject
{
public:
    enum class Use
    {
        Reading,     // in the help menu: it stays until it is closed
        FirstTime,   // the game waits for a click or key; the next page of the topic follows
        HoldsScript, // the same, and the script goes on behind the last page
    };

    CHelpInfoWindow(int page, int centerX, int centerY, Use use);

    int GetPage() const { return m_nId; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;

private:
    enum class Step
    {
        Opening,
        Open,
        Closing,
    };

    void SeqWaitInput();
    void Paint();

    const Use m_use;
    CLoadAhead m_pictures;
    Step m_step = Step::Opening;
    CCounter m_width; // 256 is all of it
    CCounter m_height;
    CWaitHold m_hold;
};

// The page that is shown; null without one.
inline TObjectPointer<CHelpInfoWindow> g_helpWindow;

// Shows a page in the middle of the screen, in place of the one that is there. The player knows it from now on.
void ShowHelpPage(int page, CHelpInfoWindow::Use use);
// The same, unless he knows it already. Pages go from 0 to 66; others do nothing.
void UnlockHelp(int page);
// At once, since the game that it was about is over.
void ReleaseHelpPage();
