#pragma once

#include "ui/Object.h"

#include <array>
#include <vector>

class CBattleObject;
class CComboInfo;
class CMeka;
class CRadarMap;
class CWave;

// Owns what a battle shows beside the gauges: damage values, combo popups, lock cursor, partner button, radar,
// coming waves, the checker's banner and the practice help. It draws nothing itself, and holds what they share.
//
// Made and released with the battle mode. Scenes and walks get only damage values and the lock cursor.
class CBattleInfoManager : public CObject
{
public:
    CBattleInfoManager();

    void Update() override;
    // Everything leaves the screen; the manager stays.
    void Close() override;
    // For menus. Combo popups, damage values and the banner do not come back.
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // At a point in map pixels; without damage a mark says so.
    void AddDamageValue(Point hit, int damage);
    void ShowComboInfo(CMeka& unit);
    void CloseComboPanels(const CMeka& unit);
    void AttachLockCursor(CBattleObject& target);
    void AddPartnerAttackButton(CMeka& partner);
    void CreateEncountIcons();
    void CreateRadar();
    void AddRadarUnit(const CMeka& unit);
    void CreatePracticeMenu();
    void ReleasePracticeMenu();
    // Nothing while one is shown.
    void ShowCheckerStart();

private:
    // That of the heroines, or of the enemies; null for other units.
    TObjectPointer<CComboInfo>* FindComboPanel(const CMeka& unit);
    void DismissComboPanels();
    void SetListsVisible(bool isVisible);
    // A new one takes the place of the old.
    template <class T, class... Arguments>
    void Renew(CObjectPointer& widget, Arguments&... arguments);

    std::shared_ptr<CAnime> m_font;
    std::shared_ptr<CAnime> m_damageDigits;
    std::shared_ptr<CWave> m_lockSound;

    std::vector<CObjectPointer> m_damageValues;
    std::array<TObjectPointer<CComboInfo>, 2> m_comboPanels;
    CObjectPointer m_lockCursor;
    TObjectPointer<CRadarMap> m_radar;
    CObjectPointer m_partnerButton;
    CObjectPointer m_encountIcons;
    CObjectPointer m_practiceMenu;
    CObjectPointer m_checkerStart;
    bool m_bHidden = false;
};

inline TObjectPointer<CBattleInfoManager> m_opBattleInfoManager;
