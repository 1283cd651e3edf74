#pragma once

#include <cstdint>
#include <memory>
#include <string>

class CMekaGroup;
struct CWaza;
class CWazaGroup;
class ToolFields;

// The values of a move record that a file holds.
struct MekaWazaValues
{
    std::string name = "未定";
    std::string headerName = "0001";
    std::string comment;
    int wazaGroup = -1; // negative: the owner's
    int wazaNo = -1;
    int attackLevel = 0;
    int requiredExcite = 0; // 10000 = one stock
    int category = 0;
    int attackType = 0; // 0 with the weapon, else an ability
    int baseAttack = 10000;
    int partnerEquipNo = -1; // the command slot that it stands for when a partner uses it
    std::uint32_t flags = 0;
    int saveFlag = 1;

    bool IsStrong() const { return attackLevel > 1; }
    bool IsBurst() const { return category == 1; }
};

// A move record: one move that a unit group offers, and on which terms. The unit group shares it with the units that
// are playing it.
class CMekaWazaGroup : public MekaWazaValues
{
public:
    static constexpr const char* kTag = "Source\\CMekaWazaGroup";

    explicit CMekaWazaGroup(CMekaGroup& owner) : m_owner(&owner) {}

    void Fields(ToolFields& f);
    // Owner, `isLoaded` and the save index stay.
    void Assign(const CMekaWazaGroup& other) { static_cast<MekaWazaValues&>(*this) = other; }

    // The number of its move group, the owner's in place of a negative one.
    int GetWazaGroupNo() const;
    // Null when the table has no such group, or the group no such move in memory.
    CWazaGroup* GetWazaGroup() const;
    std::shared_ptr<const CWaza> GetWaza(int offset = 0) const;

    bool isLoaded = false; // read from a file, and no filler there
    int saveIndex = -1;

private:
    CMekaGroup* m_owner;
};
