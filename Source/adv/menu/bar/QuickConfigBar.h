#pragma once

#include "ui/widgets/Bar.h"

// The settings that a reader changes most often. It slides in from the left, in the lower corner of the story screen.
class CQuickConfigBar final : public CBar
{
public:
    CQuickConfigBar();

private:
    void StartShow() override;
    void StartHide() override;
    bool MustStayHidden() const override;
};
