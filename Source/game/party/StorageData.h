#pragma once

#include "game/party/ItemRecords.h"

#include <vector>

class CFile;

// The warehouse: items that the party has put away, in the order in which they came.
//
// Ids that are not there, and places outside a list, give the empty record, all zeros. Main thread only.
class CStorageData
{
public:
    const WeaponItem& GetWeapon(int index) const;
    const CommandItem& GetCommand(int index) const;
    const CostumeItem& GetCostume(int index) const;

    const WeaponItem& FindWeapon(int id) const;
    const CommandItem& FindCommand(int id) const;
    const CostumeItem& FindCostume(int id) const;

    bool AddWeapon(const WeaponItem& item);
    bool AddCommand(const CommandItem& item);
    bool AddCostume(const CostumeItem& item);

    // The others keep their order.
    bool RemoveWeapon(const WeaponItem& item);
    bool RemoveCommand(const CommandItem& item);
    bool RemoveCostume(const CostumeItem& item);

    const std::vector<WeaponItem>& ListWeapons() const { return m_weapons; }
    const std::vector<CommandItem>& ListCommands() const { return m_commands; }
    const std::vector<CostumeItem>& ListCostumes() const { return m_costumes; }

    void Clear();

    // Three counted lists. Reading answers false, and nothing has changed, when a list is damaged.
    void Write(CFile& file) const;
    bool Read(CFile& file);

private:
    std::vector<WeaponItem> m_weapons;
    std::vector<CommandItem> m_commands;
    std::vector<CostumeItem> m_costumes;
};

CStorageData& GetStorageData();
