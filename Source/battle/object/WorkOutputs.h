#pragma once

#include "battle/object/ObjectState.h"
#include "battle/object/WorkObject.h"

// The bases of the works that give more than one number. The battle object and composite works read the active work
// through them, and so need not know its class.

// CWorkSprite. A negative animation or frame leaves the object's own.
struct SpriteOutput : CWorkObject
{
    int m_group = -1;
    int m_anime = -1;
    int m_pattern = -1;
};

// CWorkMotion.
struct MotionOutput : CWorkObject
{
    int m_group = -1;
    int m_motion = -1;
    int m_keyFrame = -1;
    double m_time = 0; // frames
};

// CWorkSpriteYure.
struct ShakeOutput : CWorkObject
{
    Point m_offset;
};

// CWorkSpriteAttr: a draw mode and its parameter.
struct AttrOutput : CWorkObject
{
    virtual std::uint32_t GetAttrFlags() const = 0;
    virtual int GetAttrValue() const = 0;
};

// CWorkAngleEx.
struct CorrectionOutput : CWorkObject
{
    // Times 1024, for an object with that direction.
    virtual int GetAngle(int facing) const = 0;
    // It counts upwards for both sides.
    virtual bool IsElevation() const = 0;
};

// CWorkPos and CWorkPosSpecial.
struct PlaceOutput : CWorkObject
{
    Vector3 m_position;
    BattleObjectPointer m_object;
    int m_point = 0;
};

// CWorkMove.
struct TravelOutput : CWorkObject
{
    Vector3 m_position;
    BattleObjectPointer m_fromObject;
    BattleObjectPointer m_toObject;
    int m_fromPoint = 0;
    int m_toPoint = 0;
};

// CWorkHeight.
struct HomingOutput : CWorkObject
{
    int m_heightCorrection = 0; // pixels
    int m_maxIncrement = 0;     // hundredths, times 1024
};

// CWorkSlipHosei.
struct InertiaOutput : CWorkObject
{
    PostMoveInertia m_inertia;
};

// CWorkTouch.
struct TouchOutput : CWorkObject
{
    TouchTable m_rules{};
};

// CWorkWazaSelect.
struct MoveChoiceOutput : CWorkObject
{
    int m_group = -1;
    int m_move = -1;
};
