#pragma once

class CBattleObject;
class CMeka;
struct CEventHit;

// How much a hit hurts a unit. None of these changes anything or draws a random number.

// The power of a hit at `rate` percent; a negative rate is for shots that are hit.
int CalcAttackPower(const CEventHit& hit, const CBattleObject& attacker, const CBattleObject& receiver, int rate);
// `percent` of the attacker's technique or move, less the receiver's defence.
int CalcStatusAttackPower(int percent, const CBattleObject& attacker, const CBattleObject& receiver);

// The power that is left of 100 percent after the combo so far, from this attacker and from others.
int GetComboRate(const CBattleObject& attacker, const CMeka& target);
// The percent of the damage that a guard lets through.
int GetGuardRate(const CEventHit& hit, const CBattleObject& attacker, const CMeka& target);

// The attacking unit is five levels or more below, or above, its target.
enum class LevelBand
{
    Even,
    Weaker,
    Stronger,
};
LevelBand GetLevelBand(const CBattleObject& attacker, const CMeka& target);

bool IsHeavy(const CEventHit& hit);
// What a unit or its shot is playing.
bool IsBurstMove(const CBattleObject& attacker);
// A heroine, a partner, or what they have fired: those whose skills count.
bool IsOfParty(const CBattleObject& object);

// The part of a damage that can be healed again, at that StatusParam::Recovery.
int GetRecoverableShare(int damage, int recovery);
