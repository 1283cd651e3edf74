#pragma once

#include "ui/Object.h"

#include <array>
#include <vector>

class CBattleObject;
class CHpGauge;
class CLevelUpEffect;
class CMainGauge;
class CMeka;
class CMiniGauge;
class CUnit;
class GaugeSubject;

// The sprites that all gauges share.
enum class GaugeSprite
{
    Hp,
    Force,
    Libido,
    WeakPoint,
    Excite,
    Count,
};

// Owns the gauges of battles and of the field: two main gauges, a mini gauge for each unit, and the two that count
// money. It draws nothing itself, and passes on to them what happens to the units.
//
// Made with the battle mode, or by whoever needs it first (GetGaugeManager).
class CGaugeManager : public CObject
{
public:
    enum Slot : int
    {
        Player = 0,
        Target = 1,
        SlotCount = 2,
    };

    CGaugeManager();

    void Update() override;
    void Refresh() override;
    // For menus.
    void Show() override;
    void Hide() override;

    // Gauges that are made from now on take the new ones.
    void ReloadSprites();
    const std::shared_ptr<CAnime>& GetSprite(GaugeSprite sprite) const { return m_sprites[static_cast<int>(sprite)]; }

    // The player's unit takes the first slot, everybody else the second. A gauge that shows another one closes.
    void OpenMainGauge(CBattleObject& object, bool isAnimated);
    void OpenMainGaugeAt(Slot slot, CUnit& record, bool isAnimated);
    // The player's gauge after her level or her maximum has changed.
    void RefreshMainGauge();
    void CloseGaugeAt(Slot slot, bool isAnimated);
    void CloseMainGauge(bool isAnimated) { CloseGaugeAt(Player, isAnimated); }
    void CloseAllMainGauges(bool isAnimated);
    bool IsMainGaugeOpen() const { return static_cast<bool>(m_mainGauges[Player]); }
    // Null without one.
    CMainGauge* GetMainGauge(Slot slot) const;
    CBattleObject* GetGaugeUnit(Slot slot) const;
    CMiniGauge* FindMiniGauge(const CBattleObject& object) const;
    void CloseMiniGauges();

    // Not in practice.
    void OpenStockExpGauge(bool isAnimated);
    void CloseStockExpGauge(bool isAnimated);
    bool IsStockExpGaugeVisible() const;
    // A priority below 0 is its own.
    void OpenAnveltGauge(int y, int priority, bool isRight, bool isAnimated);

    // ShareExperience, which each new level announces with its sounds and voices.
    void AddExperience(int heroine, int amount);

    // The player's unit gets the first main gauge, and every unit its mini gauge.
    void RefreshUnit(CMeka& unit);
    // Before the target loses hit points. `attacker` may be null.
    void OnHit(CMeka* attacker, CBattleObject& target);
    void OnArmourHit(const CMeka& unit);
    void OnHpSet(const CBattleObject& object);
    void OnUnitLeft(const CMeka& unit);
    void SignalExciteShortage(const CMeka& unit);
    void SignalEvasionShortage(const CMeka& unit);
    void SignalForceShortage(const CMeka& unit);
    void SignalCallRefused(const CMeka& unit);

private:
    void Open(Slot slot, const GaugeSubject& subject, bool isAnimated);
    void OpenMiniGauge(CBattleObject& object);
    // Of that object; with null of all.
    std::vector<CHpGauge*> FindHpGauges(const CBattleObject* object) const;

    std::array<std::shared_ptr<CAnime>, static_cast<int>(GaugeSprite::Count)> m_sprites;
    std::array<TObjectPointer<CMainGauge>, SlotCount> m_mainGauges;
    std::vector<TObjectPointer<CMiniGauge>> m_miniGauges;
    CObjectPointer m_stockExpGauge;
    CObjectPointer m_anveltGauge;
    std::array<TObjectPointer<CLevelUpEffect>, 2> m_levelUps; // the battle's leader, anybody else
    bool m_bHidden = false;
};

inline TObjectPointer<CGaugeManager> m_opGaugeManager;

// Makes it when it is not there. Only while the game runs.
CGaugeManager& GetGaugeManager();

inline std::shared_ptr<CAnime> GetGaugeSprite(GaugeSprite sprite)
{
    return GetGaugeManager().GetSprite(sprite);
}
