#pragma once

#include "battle/unit/Unit.h"
#include "ui/ObjectPointer.h"

class CBattleObject;
class CMeka;

// Whom a gauge shows: a unit or a map object on the field, or else its record. Either may go at any time; the
// values are 0 without both. Side and roles stay as they were at the start.
class GaugeSubject
{
public:
    // Without a record it takes the object's own.
    explicit GaugeSubject(CBattleObject* object, CUnit* record = nullptr);

    CBattleObject* GetObject() const { return m_object.Get(); }
    CMeka* GetUnit() const;
    CUnit* GetRecord() const { return m_record.Get(); }
    bool Exists() const { return m_object || m_record; }

    // A unit or a bare record, and no map object.
    bool IsFighter() const { return m_isFighter; }
    bool IsOfPlayersSide() const { return m_isOfPlayersSide; }
    bool IsPlayer() const { return m_isPlayer; }
    // A heroine on the walk to her next fight: gauges show what it begins with.
    bool IsBetweenFights() const;

    int GetHp() const;
    int GetMaxHp() const;
    int GetRecoverableHp() const;
    int GetArmour() const;
    int GetForce() const;
    int GetMaxForce() const;
    // -1 without one.
    int GetGroup() const;
    // What to add to a HudSwitch of the player's small gauges.
    int GetMiniSwitchOffset() const;

private:
    TObjectPointer<CBattleObject> m_object;
    UnitHandle m_record;
    bool m_isFighter = true;
    bool m_isOfPlayersSide = false;
    bool m_isPlayer = false;
};

// Defeated, and only waiting to be taken off the field. False for null.
bool IsBeingRemoved(const CMeka* unit);
