#pragma once

#include "ui/widgets/Button.h"

// Leaves the camp for the practice battle. In free action and over the map of the locations it is dimmed and refuses.
class CTrainingModeButton final : public CButton
{
public:
    CTrainingModeButton(int x, int y);

    void Draw(CSurface& target, int x, int y) override;
    void Execute() override;
    void Close() override { Release(); }
};
