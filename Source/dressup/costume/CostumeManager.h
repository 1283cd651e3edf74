#pragma once

#include "base/Geometry.h"
#include "dressup/model/CostumeModel.h"

#include <map>
#include <memory>
#include <string>

// A model that the game shows. The model belongs to whoever shows it and outlives its registration.
struct CostumeUnit
{
    CostumeModel* model = nullptr;
    int heroine = -1; // whom it shows, -1 nobody of the party
    bool facesRight = false;
    Point position;        // on the ground, in the scene: before scroll and zoom
    int height = 0;        // above it
    bool isActive = false; // it stands there at the moment
};

// Which models show whom, and what they wear: a heroine's models follow her weapon and costumes wherever
// they are shown. Scripts, balloons and marks find a model by its character number here. Main thread only.
class CCostumeManager
{
public:
    // By character number or unit id. Battle units of the player's team take the place of others of the
    // same number for as long as they are there.
    std::shared_ptr<CostumeUnit> RegisterUnit(int number, CostumeModel& model, int heroine, bool isPlayersTeam = false);
    void UnregisterUnit(const CostumeModel& model);
    std::shared_ptr<CostumeUnit> FindUnit(int number) const; // null without one
    int GetUnitHeroine(const CostumeModel& model) const;     // -1 when it is not registered

    static const std::string& GetHeroineUnitFile(int heroine); // empty outside 0 to 6

    // Dresses a model in what the heroine wears; without a heroine, the one whose unit file it shows.
    void ApplyHeroineCostume(CostumeModel& model) const;
    void ApplyCostume(CostumeModel& model, int heroine) const;

    // The steps of it, for figures that wear somebody else's things. Rows of the costumes.
    void LoadHeroineUnit(CostumeModel& model) const;
    void ApplyCostumeSet(CostumeModel& model, int row) const;

    // After her costume slots have changed.
    void RefreshHeroineUnits(int heroine) const;

    // Gives her a weapon and shows it. False outside 0 to 6.
    bool SetHeroineWeapon(int heroine, int itemId);

    // Which add-on archives are there (g_addOnBits).
    void CheckBonusPacks() const;

private:
    using Registry = std::map<int, std::shared_ptr<CostumeUnit>>;

    Registry m_players;
    Registry m_others;
};

CCostumeManager& GetCostumeManager();

// Where the feet of a figure are in the scene, before scroll and zoom; (0, 0) when it is not there.
Point GetFieldUnitScreenPos(int number);
