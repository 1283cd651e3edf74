/*
 * Numbers the objects, places and angles that a term can refer to. The enumerations are unscoped
 * over int, so their values pass as plain integers and the compiler does not tell an object number
 * from a place number held in an int. Each value is written out, so a new line does not silently
 * renumber those behind it.
 */
#pragma once

// The objects that a term can select, seen from its subject.
enum TermObject : int
{
    kObjectSelf = 0,
    kObjectTarget = 1,
    kObjectParent = 2,
    kObjectOwner = 3,
    kObjectNearestAlly = 4,
    kObjectNearestAllyOfSameGroup = 5,
    kObjectNearestAllyOfOtherGroup = 6,
    kObjectNearestEnemy = 7,
    kObjectLastHit = 8,
    kObjectLastAttacker = 9,
    kObjectFollowed = 10,
    kObjectParentsTarget = 11,
    kObjectTargetsTarget = 12,
    kObjectLaserFirst = 13,
    kObjectLaserLast = 14,
    kObjectLastFired = 15,
    kObjectPartner = 16,
    kObjectPartnersTarget = 17,
    kObjectLock = 18,
    kObjectPreviousLock = 19,
    kObjectNextLock = 20,
    // Nothing is 21 here and 31 among the places; 0 means the subject itself in both.
    kObjectNone = 21,
};

// The same for terms that need a position.
enum TermPlace : int
{
    kPlaceSelf = 0,
    kPlaceTarget = 1,
    kPlaceParent = 2,
    kPlaceOwner = 3,
    kPlaceNearestAlly = 4,
    kPlaceNearestAllyOfSameGroup = 5,
    kPlaceNearestAllyOfOtherGroup = 6,
    kPlacePreferredEnemy = 7,
    // From here on the two lists part: the last hit is 8 among the objects but 9 here, and the
    // lock 18 there but 28 here. A number is only meaningful with its own list.
    kPlaceReference = 8, // handed in by whoever reads the term
    kPlaceLastHit = 9,
    kPlaceLastAttacker = 10,
    kPlaceFollowed = 11,
    kPlaceTouched = 12,
    kPlaceParentsTarget = 13,
    kPlaceTargetsTarget = 14,
    kPlaceLastEffect = 15,
    kPlaceAttackAim = 16,
    kPlaceMoveAim = 17,
    kPlaceLaserPrevious = 18,
    kPlaceLaserFirst = 19,
    kPlaceLaserLast = 20,
    kPlaceLastFired = 21,
    kPlacePointerOnMap = 22,
    kPlacePointer = 23,
    kPlacePartner = 24,
    kPlacePartnersTarget = 25,
    kPlaceTargetPoint = 26,
    kPlaceParentsTargetPoint = 27,
    kPlaceLock = 28,
    kPlacePreviousLock = 29,
    kPlaceNextLock = 30,
    kPlaceNone = 31,
};

// Which angle of an object a direction term reads.
enum AngleSource : int
{
    kAngleFacing = 0,
    kAngleMovement = 1,
    kAngleStep = 2,
    kAngleVector = 3,
    kAngleNewInput = 4,
    kAngleLastInput = 5,
    kAngleLaserWave = 6,
    kAngleLaserSpiral = 7,
    kAngleWall = 8,
    kAngleRebound = 9,
    kAngleLock = 10,
    kAnglePreviousLock = 11,
    kAngleNextLock = 12,
    kAngleZero = 13,
};
