#pragma once

#include "adv/menu/choice/SelectMenu.h"
#include "adv/menu/choice/SelectMenuManager.h"

class CSelectBalloon;

// An answer that is shown by a balloon in place of a plate. Its width and height are those of the text.
class CSelectBalloonMenu final : public CSelectMenu
{
public:
    CSelectBalloonMenu(int index, const std::string& text, bool wasChosen);

    void AimTail(Point point, std::uint32_t flags);

    void SetFocus(bool isFocused) override;
    void SetX(int x) override;
    void SetY(int y) override;
    bool HitTestRect(int x, int y) const override;

private:
    CSelectBalloon* GetBalloon() const; // null for an empty text, and when it has closed
};

// The choice menu as balloons over somebody's head: one answer, or two side by side.
class CSelectBalloonMenuManager final : public CSelectMenuManager
{
public:
    // `anchor`: the point of the screen that the tails aim at.
    explicit CSelectBalloonMenuManager(Point anchor) : m_anchor(anchor) {}

    void Release() override;

protected:
    void LayoutEntries() override;
    bool FocusLeft() override { return FocusUp(); }
    bool FocusRight() override { return FocusDown(); }
    bool FocusLeftmost() override { return FocusFirst(); }
    bool FocusRightmost() override { return FocusLast(); }

private:
    void Place(CSelectBalloonMenu& entry, int x, std::uint32_t tailFlags) const;

    const Point m_anchor;
};
