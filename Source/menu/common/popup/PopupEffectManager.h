#pragma once

#include "ui/ObjectPointer.h"

#include <array>
#include <string>

class CAddExperienceEffect;
class CGetItemEffect;
struct CommandItem;
struct CostumeItem;
struct WeaponItem;

// Knows the popups over story, field and camp: at most one of each kind. A new one closes the one before it, which
// then leaves by itself; the object manager owns them all. A priority below 0 is the popup's own. Main thread only.
class CPopupEffectManager
{
public:
    static CPopupEffectManager& GetInstance();

    // Both take the notices along. Experience that is still being counted reaches the party at once.
    void ReleaseAll();
    void CloseAll();
    // Experience and item list jump to their end.
    void FinishAll();

    // Not while the state is replayed, like the next one.
    void ShowPlaceTime(int place, int time);

    // Heroine -1 is the leader.
    void ShowGetItemRare(const std::string& title, const std::string& secondLine, const std::string& description,
                         int heroine);
    void CloseGetItemRare();
    bool HasGetItemRare() const { return static_cast<bool>(m_opGetItemRare); }

    // An empty list; lines are added afterwards.
    void ShowGetItem(int y, int priority);
    void AddWeaponLine(const WeaponItem& item);
    void AddCommandLine(const CommandItem& item);
    void AddCostumeLine(const CostumeItem& item);
    void CloseGetItem();

    // The plates of the party's leader and partner.
    void ShowExperienceTimed(int priority);
    // After a load, when they were shown.
    void ShowExperience();
    void HideExperience();
    // The partner gets half of it.
    void SetPendingExperience(int amount);
    void PauseExperience();
    void ResumeExperience();
    // Nothing is left to count; also without plates.
    bool IsExperienceIdle() const;

private:
    enum Role
    {
        Leader,
        Partner,
    };

    void MakeExperience(Role role, int heroine, int priority);
    void CloseExperience();
    void ForEachExperience(auto operation);

    CObjectPointer m_opPlaceTime;
    TObjectPointer<CGetItemEffect> m_opGetItem;
    CObjectPointer m_opGetItemRare;
    std::array<TObjectPointer<CAddExperienceEffect>, 2> m_opExperience; // by Role
};
