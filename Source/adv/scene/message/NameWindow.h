#pragma once

#include "adv/scene/message/MessageWindow.h"

// The plate behind the name of who speaks. It stands beside the face when one is shown.
class CNameWindow final : public CMessageWindow
{
public:
    explicit CNameWindow(bool hasFace);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    bool HasFace() const { return m_bHasFace; }

    static Point GetPlace(bool hasFace);
    // Message windows of kind 1 can do without names. Then the name itself is not shown either.
    static bool IsNameHidden();

private:
    const bool m_bHasFace;
};
