#pragma once

#include "battle/hud/HudKit.h"
#include "ui/Object.h"

class CMeka;

// How far a unit's weak point lies open; full, it glows. The player's also shows what is left of her burst.
// A child of a main or mini gauge, which gives it place and visibility.
class CWeakPointGauge : public CObject
{
public:
    enum class Kind
    {
        Main = 0,
        Mini = 1,
    };

    // Without a unit it stays empty.
    CWeakPointGauge(CObject& parent, CMeka* unit, bool isPlayers, Kind kind);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { Release(); }
    void Refresh() override;

private:
    int FindPattern(int anime, int frame) const;
    void DrawGlowing(CSurface& target, int pattern, Point at, int end) const;

    TObjectPointer<CMeka> m_unit;
    Kind m_kind;
    bool m_bPlayers;
    hud::Edge m_edge;
    int m_nValue = 0;
};
