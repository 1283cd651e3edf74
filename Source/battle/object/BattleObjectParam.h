#pragma once

#include "battle/object/ObjectState.h"

// What a battle object is made from. The maker sets what it cares about and hands the record to the constructor and
// then to RegisterBattleObject, which starts the move. Nobody keeps it.
struct CBattleObjectParam
{
    CBattleObject* parent = nullptr;
    CBattleObject* target = nullptr;

    // The move that it starts with.
    int moveGroup = -1;
    int move = -1;
    int loopEntry = 0;

    // Lasers.
    bool pierces = false;
    bool isEffectOnly = true;     // its hits do not count for its unit
    bool attachesToLaser = false; // it is a segment of its parent
    // It is removed when it gets further than this many pixels out of view; below 0 never.
    int removeMargin = -1;

    Vector3 position; // pixels
    CBattleObject* followed = nullptr;
    int referencePoint = 0;
    Vector3 scatter;
    int scatterRadius = 0;
    Vector3 offset;
    CBattleObject* moveFrom = nullptr;
    CBattleObject* moveTo = nullptr;
    int moveFromPoint = 0;
    int moveToPoint = 0;
    TouchTable touchRules = kFloorOnly;
    int minimumHeight = kNoMinimumHeight; // pixels above the floor
    int priorityBase = 0;

    int spriteGroup = 0;
    int anime = 0;
    int frame = 0;
    Point scale{kFullScale, kFullScale};
    int slowScaleY = 100;
    std::uint32_t drawMode = 0;
    int drawParam = 256;
    Point quakeOffset;
    int shadowDensity = 0;

    int motionGroup = -1;
    int motionNumber = -1;
    int poseKey = -1;
    int motionTime = kFixedOne;

    // Of the sprite. The turn speed is the angle of one frame.
    int direction = 0;
    int directionCorrection = 0;
    int turnSpeed = kUnlimitedTurn;

    // Of its flight: `vectorDegrees` + `vectorDirection`.
    int vectorDegrees = 0;
    int vectorDirection = 0;
    int vectorCorrection = 0;
    int vectorTurnSpeed = kUnlimitedTurn;
    int speed = 0;
    int jumpPower = 0;
    int mass = 0;
    int inertia = 0;
    VectorRates rates = kFullRates;
    PostMoveInertia postMoveInertia;

    int generalValue = 0;
    int dodgeWindow = -1;
    int charge = 0;
    int hp = 0;
    int exciteCost = 0;
    int armour = 0;
    std::uint32_t protection = 0;
    int weakPoint = 0;
    int attackShapeScale = -1;
    int hitLimit = 0;
    int slowEffect = 0;
    int slowRate = 100;
};
