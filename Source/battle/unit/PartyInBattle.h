#pragma once

class CMeka;

// What the party status (BATTLESTATUS) does with units and with the running battle. Main thread only.

// The unit, or with null the player's, takes the leader's values, clothes and weapon, and what she has brought along
// from her last battle.
void ApplyToUnit(CMeka* unit);

// They add to what the running battle has earned, and do nothing without one.
// Experience: the partner gets a share that grows with the trust between the two.
void AddBattleGainWithTrust(int experience);
void AddBattleGainBoosted(int libido);
// Trust; only when there is a leader and a partner.
void AddBattleBonusPoints(int trust);
void PushBattleResultItem(int id, int level);

// For the screens that list the defeated.
void PushBattleUnitRecord(const CMeka& defeated);
