#pragma once

#include "battle/hud/info/GroupIconCache.h"
#include "ui/Object.h"

#include <vector>

// The enemies that are still to come, in a row at the bottom right, each with the time until it arrives.
class CEncountIcon : public CObject
{
public:
    struct Wave
    {
        int group;
        int pattern;
        int place; // counted from the right
        bool hasTime;
        int minutes;
        int seconds;
    };

    CEncountIcon();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // As they are drawn now.
    std::vector<Wave> ListWaves() const;

private:
    void DrawTime(CSurface& target, const Wave& wave, Point at) const;

    CGroupIconCache m_icons;
    std::size_t m_nKnown = 0; // encounters whose icons it has looked for
};
