#pragma once

#include "battle/hud/info/GroupIconCache.h"
#include "ui/Object.h"

#include <array>
#include <optional>

class CMeka;

// Finds places along the border of the screen for what lies outside the view: on the line from the player to it.
// Those on one edge are stacked, so one lives for one frame. Points are map pixels.
class RadarBorder
{
public:
    // With `slide` the places lie so far further out.
    RadarBorder(const Rect& view, Point screen, Point player, int slide);

    // On the screen; none when the line crosses no edge.
    std::optional<Point> Place(Point enemy);

private:
    struct Side
    {
        Point from;
        Point to;
        Point outwards;
        Point stacking;
        int count = 0;
    };

    Rect m_view;
    Point m_screen;
    Point m_player;
    int m_nSlide;
    std::array<Side, 4> m_sides; // in the order in which they are tried
};

// The icons of the enemies that stand outside the view, at the border of the screen.
class CRadarMap : public CObject
{
public:
    CRadarMap();

    void Update() override { m_counter.Increment(); }
    void Draw(CSurface& target, int x, int y) override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    void AddUnit(const CMeka& unit);

private:
    CGroupIconCache m_icons;
};
