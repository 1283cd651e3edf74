#pragma once

#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeSubject.h"
#include "ui/Object.h"

#include <string>
#include <vector>

class CActionObject;
class CExciteGauge;
class CForceGauge;
class CHpGauge;
class CLibidoGauge;

// "Lv.05"
std::string FormatLevel(int level);
// 0xRRGGBB: the redder the further an enemy stands above the leader, the bluer below.
std::uint32_t GetLevelColor(int levelsAboveLeader);

// The large status block of one unit, in a top corner: the left one for the player's side, else the right.
//
// It owns and places the single gauges, which draw themselves; its own are the level and an enemy's traits. The
// gauge manager opens and closes it.
class CMainGauge : public CObject
{
public:
    struct TraitIcon
    {
        static constexpr int kMore = -1;

        int frame; // the number of the trait
        int y;
    };

    CMainGauge(const GaugeSubject& subject, bool isAnimated);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    const GaugeSubject& GetSubject() const { return m_subject; }
    // Null where it has none.
    CHpGauge* GetHpGauge() const;
    CExciteGauge* GetExciteGauge() const;
    CForceGauge* GetForceGauge() const;
    CLibidoGauge* GetLibidoGauge() const;
    const std::vector<TraitIcon>& GetTraits() const { return m_traits; }

private:
    void MakeFighterGauges(bool isAnimated);
    void MakeLevelText();
    void ListTraits(std::uint32_t traits);
    void SlideTo(int place, int alpha);
    void TakePlace();
    int FindTraitPattern(int frame) const;

    GaugeSubject m_subject;
    hud::Edge m_edge;
    TObjectPointer<CHpGauge> m_hp;
    TObjectPointer<CExciteGauge> m_excite;
    TObjectPointer<CForceGauge> m_force;
    TObjectPointer<CLibidoGauge> m_libido;
    TObjectPointer<CActionObject> m_level;
    std::vector<TraitIcon> m_traits;
    int m_nTraitWidth = 0;

    CCounter m_slide; // x and y alike
    CCounter m_fade;
    bool m_bClosing = false;
    int m_nIdleFrames = 0; // without unit and record
};
