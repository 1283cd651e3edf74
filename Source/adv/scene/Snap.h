#pragma once

#include "ui/Object.h"

// The scene as it was, drawn in place of the live one while g_snap names it. So menus have something behind them
// that stands still, and the scene can change unseen.
class CSnap final : public CObject
{
public:
    CSnap();

    void Draw(CSurface& target, int x, int y) override;

private:
    void Capture();
};
