#pragma once

#include "ui/ObjectPointer.h"

#include <array>
#include <vector>

class CFile;
class CUnit;

// The status parameters of a unit, in the order of the master data.
namespace StatusParam
{
enum : int
{
    All = -1,
    Trust = 0, // stocks of the excite gauge
    MaxHp = 1,
    ForceStocks = 2,
    Recovery = 3,
    WeaponAttack = 4,
    AbilityAttack = 5,
    Evasion = 6,
    WeaponDefence = 7, // percent of the damage that gets through, like the other defences
    AbilityDefence = 8,
    WeaponSpeed = 9,
    AbilitySpeed = 10,
    CounterAttack = 11,
    CounterDefence = 12,
    MoveSpeed = 13,
    GaugeSpeed = 14,
    Guts = 15,
    Radicalness = 16,
    Elation = 17,
    Count = 18,
};
}

// The arrays of a status, in the order in which they are saved.
namespace StatusLayer
{
enum : int
{
    Base = 0,
    Difficulty = 1, // percentages, like the next two; added for trust and force stocks
    Second = 2,
    Heroine = 3,
    Adder = 4,
    Value = 5, // computed from the above
    ModifierSum = 6,
    Final = 7, // value and modifiers
    Count = 8,
};
}

// A change of one parameter for a time. Move files hold the numbers.
struct StatusModifier
{
    enum : int // end type
    {
        EndsByCount = 0,
        EndsOutsideBattle = 1,
        EndsByExcite = 2, // when the excite gauge reaches the end count
        EndsByFirings = 3,
    };
    enum : int // mode
    {
        Sets = 0,
        Accumulates = 1,
    };
    enum : int // stacking
    {
        Stacks = 0,
        HidesLater = 1,
        PausesLater = 2,
    };

    CObjectPointer source;
    int endType = EndsByCount;
    int endCount = 0;
    int mode = Sets;
    int value = 0; // percent
    int current = 0;
    int delay = 0; // frames
    int repeatCounter = 0;
    int reload = -1; // frames between two firings; -1 never fires
    int priority = 0;
    int stacking = Stacks;
};

// How a modifier joins a list.
namespace ModifierInsert
{
enum : int
{
    Never = 0,
    Overwrite = 1,
    KeepOld = 2,
    Always = 3,
};
}

// The eighteen status parameters of a unit record, which owns it: each has a base, three layers, an adder and
// timed modifiers. Indexes outside the tables are ignored and read as 0.
class CUnitStatus
{
public:
    using Layer = std::array<int, StatusParam::Count>;

    // Without a record everything is 0 and nothing ticks.
    explicit CUnitStatus(CUnit* unit);

    void Init();
    // The bases of the record's unit group, at its level.
    void LoadBase();
    void ApplyDifficulty();

    int Get(int layer, int index) const;
    int GetValue(int index) const { return Get(StatusLayer::Value, index); }
    int GetFinal(int index) const { return Get(StatusLayer::Final, index); }
    void SetParam(int layer, int index, int value);
    void AddParam(int layer, int index, int delta);

    void RecalcLayers(int index);
    void Recalc(int index);
    void RecalcAll();
    void ResetLayer3();
    static void DefaultLayer(Layer& layer);

    void AddModifier(int index, const StatusModifier& modifier, int insert);
    // The final values follow at the next Recalc.
    void TickModifiers();
    void ClearModifiers(int index);
    void DestroyModifiers() { ClearModifiers(StatusParam::All); }

    // The modifiers are not saved.
    void SaveStatus(CFile& file) const;
    void LoadStatus(CFile& file);

private:
    int TickList(std::vector<StatusModifier>& list) const;
    bool CountDown(StatusModifier& modifier) const;

    CUnit* m_unit;
    std::array<std::vector<StatusModifier>, StatusParam::Count> m_modifierLists;
    std::array<Layer, StatusLayer::Count> m_layers{};
};

// A value that grows by `percent` of itself with each level above 1.
int GrowByLevel(int value, int percent, int level);

// The attack power of a move for a unit of a level.
inline int ScaledAttackPower(int power, int level)
{
    return GrowByLevel(power, 4, level);
}
