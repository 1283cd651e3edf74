#pragma once

#include "ui/widgets/Bar.h"

// The strip at the right edge of the story screen. The save slots lie folded into it, with only their numbers to be
// seen; its own buttons scroll them and pin the bar.
class CSaveBar final : public CBar
{
public:
    CSaveBar();

private:
    void StartShow() override;
    void StartHide() override;
    bool MustStayHidden() const override;
};
