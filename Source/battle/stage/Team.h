#pragma once

#include "ui/ObjectPointer.h"

#include <memory>
#include <vector>

class CBattleObject;
class CFile;

// Who fights whom. The three team slots of every battle have the sides of the same numbers.
namespace Side
{
enum : int
{
    None = -1,
    MapObjects = 0,
    Player = 1,
    Enemy = 2,
};
}

// The team slots of a battle: each has a side and the objects that its members may lock on to.
//
// A target with a value above 0 can always be locked, one with 0 or less only from near by. Slots outside the
// table have no targets and take none.
class CTeam
{
public:
    static constexpr int AllSlots = -999;

    void AddSlot(int side);
    void RemoveAllSlots() { m_slots.clear(); }
    int GetSlotCount() const { return static_cast<int>(m_slots.size()); }
    // Side::None outside the table.
    int GetSide(int slot) const;

    void AddTarget(int slot, CBattleObject* object, int value);
    // Replaces the value of an object that is there already.
    void SetTarget(int slot, CBattleObject* object, int value);
    bool HasTarget(int slot, const CBattleObject* object) const;
    void RemoveTarget(int slot, const CBattleObject* object); // AllSlots is allowed, also in the next one
    void ClearSlot(int slot);
    void RemoveObject(const CBattleObject* object);
    void PurgeDead();

    // The nearest target of the object's own slot, in pixels; a negative limit is none. `distance` becomes that of
    // the nearest one even when it lies beyond the limit, and -1 without any.
    CBattleObject* FindNearest(const CBattleObject& object, int& distance, int limit) const;
    // The same, but targets behind the object count as `penalty` further away.
    CBattleObject* FindNearestWeighted(const CBattleObject& object, int& distance, int limit, int penalty,
                                       bool usesBothAxes) const;
    // Mostly the target with the best value; it becomes the unit's lock target.
    CBattleObject* ChooseTarget(CBattleObject& unit) const;

    void Save(CFile& file);
    // After all units and map objects are there. The file has failed when it is damaged.
    void Load(CFile& file);

private:
    struct Target
    {
        CObjectPointer object;
        int value = 0;
    };

    struct Slot
    {
        int side = Side::None;
        std::vector<Target> targets;
    };

    bool HasSlot(int slot) const { return slot >= 0 && slot < GetSlotCount(); }
    CBattleObject* PickTarget(const CBattleObject& unit) const;

    std::vector<Slot> m_slots;
};

// There while battles are played (InitBattleMode).
inline std::unique_ptr<CTeam> m_lpTeam;
