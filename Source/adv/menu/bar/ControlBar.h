#pragma once

#include "ui/widgets/Bar.h"

// A bar that rises from the lower edge of the story screen. Each way of reading has its own.
class CLowerBar : public CBar
{
protected:
    CLowerBar(int animation, int x, int firstButton, int lastButton);

    void StartShow() override;
    void StartHide() override;
};

// While the player turns the pages himself: voice, back, backlog, auto, skip, jump, and the ways into the menus.
class CControlBar final : public CLowerBar
{
public:
    CControlBar();

private:
    bool MustStayHidden() const override;
};

// Ends auto mode, and sets its speed.
class CAutoModeBar final : public CLowerBar
{
public:
    CAutoModeBar();

private:
    bool MustStayHidden() const override;
};

// The same for skip mode.
class CSkipModeBar final : public CLowerBar
{
public:
    CSkipModeBar();

private:
    bool MustStayHidden() const override;
};
