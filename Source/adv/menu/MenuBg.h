#pragma once

#include "ui/Object.h"

// The dimmed scene behind menus. The scene stands still meanwhile; how dark it gets, and in which colour, the player
// decides.
class CMenuBg final : public CObject
{
public:
    CMenuBg();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    bool m_bClosing = false;
};
