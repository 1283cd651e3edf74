#pragma once

#include "ui/Object.h"

// The small animation in the corner while the game loads. It belongs to the loading thread and is never
// registered.
class CLoading final : public CObject
{
public:
    CLoading();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
};
