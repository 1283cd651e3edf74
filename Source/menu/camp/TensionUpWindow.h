#pragma once

#include "menu/common/StatusWindows.h"
#include "state/WaitHold.h"

#include <memory>

class CDressUpUnit;
class CWave;

// Shows a heroine and her values when her tension level has risen. The script waits until the player has clicked it
// away, which he can after a second.
class CTensionUpWindow final : public CStatusWindow
{
public:
    explicit CTensionUpWindow(int heroine);
    ~CTensionUpWindow() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;

private:
    std::unique_ptr<CDressUpUnit> m_model;
    std::shared_ptr<CWave> m_fanfare;
    CWaitHold m_hold;
    int m_nFramesLeft; // of opening or leaving
    bool m_bLeaving = false;
};

// Shows her, in place of the one who is shown.
void ShowTensionUp(int heroine);
// A step of the scene's reset.
void ReleaseTensionUp();
