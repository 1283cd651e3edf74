#pragma once

class CBattleObject;
struct CEventHit;
struct HitRecord;
struct HitTally;

// What follows for the attacker when a hit check has hit.

// Hit-stop, slow motion, zoom and shake.
void ApplyHitResults(CBattleObject& attacker, const CEventHit& hit, const HitRecord& record, const HitTally& tally);
// Its unit may go on to the next command.
void ApplyCancelState(CBattleObject& attacker, const CEventHit& hit);
