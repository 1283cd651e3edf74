#pragma once

#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeSubject.h"
#include "ui/Object.h"

#include <vector>

class CHpRestGauge;

// Where the bar of one gauge lies, and how hit points become pixels of it. Its icons and pieces keep a copy.
struct HpBar
{
    static constexpr int kHpPerBar = 2000;

    // As large as in the main gauge, or as small as above a unit.
    enum class Kind
    {
        Main = 0,
        Mini = 2,
    };

    HpBar(CObject& owner, const GaugeSubject& subject, Kind kind);

    // Gives an object the sprite, the layer and the priority of this bar.
    void Adopt(CObject& object) const;
    bool IsShown() const { return parent && parent->m_bEnabled; }
    // Of a place that lies so far from the parent.
    Point Locate(Point offset, int x, int y) const;
    Point GetOffset() const;
    // The animations of the small gauge follow those of the large one.
    int FindPattern(int anime, int frame) const;
    // Where a value ends in its own bar.
    int ToPixels(std::int64_t hp) const;
    // What lies between two values, which may run over the end of the bar and go on at its start.
    void DrawBetween(CSurface& target, int pattern, Point at, std::int64_t low, std::int64_t high,
                     hud::Paint paint) const;
    // The number of a HudSwitch for this bar, from those of the player's two gauges.
    bool IsOn(int mainSwitch, int miniSwitch) const;

    CObjectPointer parent;
    GaugeSubject subject;
    Kind kind;
    hud::Edge edge;
    std::shared_ptr<CAnime> sprite;
    Point size;
};

// The hit points of a unit, as bars of 2000 that lie over each other, with an icon for each further bar.
//
// Behind the value it shows what a combo has taken, until the combo is over; what a heal has brought; what may
// come back; and the armour. A child of a main or mini gauge, which gives it place, alpha and visibility.
class CHpGauge : public CObject
{
public:
    CHpGauge(CObject& parent, const GaugeSubject& subject, HpBar::Kind kind);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;

    void UpdateMaxHp();
    // Every layer jumps to the hit points of the moment.
    void ResetTracks();
    // Before the hit takes any hit points.
    void SetAttacker(CMeka* attacker);
    void ReleaseAttacker();
    CMeka* GetAttacker() const;
    // Armour that is gone since the last call flies off in splinters.
    void SpawnArmourShards();

    // The damage layer waits.
    bool IsHolding() const { return m_nHoldTime > 0; }
    int GetDrainedHp() const { return m_drained.GetValue(); }
    int GetHealedHp() const { return m_healed.GetValue(); }
    int GetIconCount() const { return static_cast<int>(m_icons.size()); }

private:
    void FollowHp();
    void Drain();
    void MatchIcons(bool isAnimated);
    void SpawnShard(int column);
    void DrawFrame(CSurface& target, Point at, hud::Paint flash) const;
    void DrawBars(CSurface& target, Point at, int alpha) const;
    void DrawArmourLayer(CSurface& target, Point at) const;
    void DrawEdgeMarks(CSurface& target, Point at, int alpha) const;

    HpBar m_bar;
    std::shared_ptr<CAnime> m_face;
    std::vector<TObjectPointer<CHpRestGauge>> m_icons;
    TObjectPointer<CMeka> m_attacker;

    int m_nHp = 0;       // as last seen
    CCounter m_drained;  // the damage layer reaches up to here
    CCounter m_healed;   // the heal layer begins here
    CCounter m_recovery; // the recovery layer reaches up to here
    CCounter m_pulse;
    int m_nLength = 0; // pixels of the maximum
    int m_nArmour = 0;
    int m_nHoldTime = -1;
    int m_nHoldLimit = -1; // frames that it still waits after the attacker has left; -1 no limit
    int m_nHealDelay = 0;
    bool m_bShowsArmour = false;
};

// The icon of one further bar.
class CHpRestGauge : public CObject
{
public:
    CHpRestGauge(const HpBar& bar, int index, bool isAnimated);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Refresh() override;

private:
    HpBar m_bar;
    Point m_offset;
    bool m_bClosing = false;
};

// What one hit has taken out of the bar; it fades and goes by itself.
class CHpDamageGauge : public CObject
{
public:
    CHpDamageGauge(const HpBar& bar, int oldHp);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    HpBar m_bar;
    int m_nOldHp;
    int m_nNewHp;
};
