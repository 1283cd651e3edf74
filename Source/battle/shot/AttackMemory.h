#pragma once

#include <memory>
#include <vector>

// The hits and the damage of one attack, however many objects carry it. The combo list reads it, also when
// they are gone.
struct AttackMemory
{
    int commandSlot = -1;
    int serial = 0;  // the attack's place in its combo
    int holders = 0; // battle objects that carry it
    int hits = 0;
    int damage = 0;

    void AddHit(int hitDamage);
};

// The registry keeps a record until its last holder lets go; while the combo display is a rolling list, until
// its line is gone.
std::shared_ptr<AttackMemory> CreateAttackMemory(int commandSlot, int serial);
void RemoveAttackMemory(const std::shared_ptr<AttackMemory>& memory);
void ClearAttackMemories();
const std::vector<std::shared_ptr<AttackMemory>>& GetAttackMemories();

// A battle object lets go of the record in `carried` and takes another, or none.
void CarryAttackMemory(std::shared_ptr<AttackMemory>& carried, std::shared_ptr<AttackMemory> next);
