#pragma once

#include "battle/object/ObjectState.h"

// Terms as objects, positions, angles and parameters, seen from a subject. Positions and angles are held times 1024.
// `reference` is the object that the place kPlaceReference means. Main thread.

// The object of a TermObject, or of the term's selection 0 or 1; null without one.
CBattleObject* ResolveObject(int kind, CBattleObject& subject);
CBattleObject* GetObject(const CTerm& term, int selection, CBattleObject& subject);

// The object of the selection as a TermPlace, and its position at the selection's reference point. Null, and the
// position stays, without one.
CBattleObject* FindObject(const CTerm& term, int selection, CBattleObject& subject, Vector3& position,
                          CBattleObject* reference = nullptr);
CBattleObject* FindObject(const CTerm& term, int selection, CBattleObject& subject);
// The position alone, which a lock has even without an object. False, and it stays, without one.
bool FindPosition(const CTerm& term, int selection, CBattleObject& subject, Vector3& position);

// A position term: takes the object that is followed so far and its point, and answers what to follow from now on.
void GetPosition(const CTerm& term, Vector3& position, CBattleObject& subject, BattleObjectPointer& followed,
                 int& point);

// A direction term, where 0 is down and 180 degrees up; GetAngle reads it as the angle of an object whatever its mode.
// Both may draw a random number.
int GetDirection(const CTerm& term, CBattleObject& subject, CBattleObject* reference = nullptr);
int GetAngle(const CTerm& term, CBattleObject& subject);

// True for a direction that goes by the subject's own movement.
bool IsSelfSelection(const CTerm& term, CBattleObject& subject);

// A parameter term: a number, or a measure between two objects.
int GetParameter(const CTerm& term, CBattleObject& subject);

// Moves a position from an object's place to one of its reference points.
void GetMekaPointPosition(Vector3& position, const CBattleObject& object, int point);

// Left (90 degrees) or right (270).
int SnapHorizontal(int angle);
