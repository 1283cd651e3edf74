#pragma once

#include <vector>

class CMeka;
class CUnit;

// What the party status (BATTLESTATUS) does with units and with the running battle. Main thread only.

// The unit, or with null the player's, takes the leader's values, clothes and weapon, and what she has brought along
// from her last battle. A stranger keeps her own.
void ApplyToUnit(CMeka* unit);

// The party knows how its heroines are; the record of one who fights or walks on a field takes it over, and gives back
// what has happened to her. Whoever goes on has at least one hit point.
void TakeHp(CUnit& record);
void KeepHp(const CUnit& record);
// Another character plays from now on, with her own hit points.
void ChangePlayer(CUnit& record, int charNo);
// For scripts: on a field map the party hears of it at once, a fight tells at its end.
void ChangeHp(CUnit& record, int hp);

// Gives a heroine experience, with the levels and the growth that come of it. In a fight her skills add to it, and the
// leader shares with her partner. Answers who has risen, once for each new level.
std::vector<int> ShareExperience(int heroine, int amount);

// They add to what the running battle has earned, and do nothing without one.
// Experience: the partner gets a share that grows with the trust between the two.
void AddBattleGainWithTrust(int experience);
void AddBattleGainBoosted(int libido);
// Trust; only when there is a leader and a partner.
void AddBattleBonusPoints(int trust);
void PushBattleResultItem(int id, int level);

// For the screens that list the defeated.
void PushBattleUnitRecord(const CMeka& defeated);
