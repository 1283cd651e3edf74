#pragma once

#include "ui/Object.h"

class CMainMenuWindow;

// The camp's home screen: its commands, the difficulties, the objectives, the members and the money. While it waits
// for the player it hands out the link bonuses.
class CPartyMenu final : public CObject
{
public:
    CPartyMenu();

    // Null when it has closed.
    CMainMenuWindow* GetMainWindow() const;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    TObjectPointer<CMainMenuWindow> m_mainWindow;
    bool m_bNewWeapons;
    bool m_bNewCostumes;
    bool m_bClosing = false;
};
