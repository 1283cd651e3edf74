#pragma once

#include "waza/term/CpuCheckCollision.h"
#include "waza/term/TermObjects.h"

#include <memory>

// What a task of the computer does, and when it may begin and must end. These are the records; battle/cpu acts on them.
struct CCpuEvent
{
    static constexpr int kOpen = -999; // an end of a window, or a number, that is not set

    enum class DataType : std::uint16_t
    {
        None = 0,
        Move = 1,
        Attack = 2,
        JumpGroup = 8,
    };

    // States of a unit. To begin, all that are asked for must hold, of the motions one; any of them ends the task.
    enum Condition : std::uint32_t
    {
        kStanding = 0x1,
        kWalking = 0x2,
        kDashing = 0x4,
        kEvading = 0x8,
        kJumping = 0x10,
        kLanding = 0x20,
        kReeling = 0x40,
        kKnockedAway = 0x80,
        kSlammedDown = 0x100,
        kDown = 0x200,
        kGettingUp = 0x400,
        kGuarding = 0x800,
        kStunnedInWeakState1 = 0x1000,
        kStunnedInWeakState3 = 0x2000,
        kMotions = 0x3FFF,
        kOnGround = 0x4000,
        kInAir = 0x8000,
        kInMove = 0x10000,
        kNotInMove = 0x20000,
        kCanCancel = 0x40000,
        kCannotCancel = 0x80000,
        kWeakPointEmpty = 0x100000,
        kWeakPointPartly = 0x200000,
        kWeakPointFull = 0x400000,
        kWeakStateOther = 0x800000,
        kWeakState1 = 0x1000000,
        kWeakState3 = 0x2000000,
    };

    CTerm target = CTerm(kTermPosition, {kPositionFollowObject}, {}, {kPlaceTarget});
    int priority = 8; // the lower number wins
    int cpuLevel = 0;
    int probability = 100;      // of 10000, at each try
    int nonLockProbability = 0; // percent of that, while the player aims at somebody else
    CCpuCheckCollision range;
    int minAngle = kOpen; // degrees between the unit's facing and the target
    int maxAngle = kOpen;
    int minHp = kOpen; // percent
    int maxHp = kOpen;
    CCpuCheckCollision endRange;
    int endMinAngle = kOpen;
    int endMaxAngle = kOpen;
    std::uint32_t ownCondition = 0x3F;
    std::uint32_t enemyCondition = 0;
    std::uint32_t endOwnCondition = 0x37C0;
    std::uint32_t endEnemyCondition = 0;
    std::uint16_t counterFlag = 0; // only stored

    CCpuEvent();
    virtual ~CCpuEvent() = default;

    // The class of the event.
    virtual DataType GetDataType() const { return DataType::None; }
    virtual std::unique_ptr<CCpuEvent> Clone() const { return std::make_unique<CCpuEvent>(*this); }

    // Its block; that of a subclass holds this one.
    virtual void Walk(ToolFields& f);
};

struct CCpuEventMove : CCpuEvent
{
    enum class MoveType : int
    {
        Stand = 0,
        Walk = 1,
        Dash = 2,
        Unchanged = 3,
        Evade = 4,
        Roll = 5,
        Guard = 6,
    };

    // Any other value leaves the aim as it is, in these two.
    enum class MoveAim : int
    {
        Target = 0,
        Random = 1,
    };

    enum class ViewAim : int
    {
        Reset = 0,
        Target = 1,
    };

    enum class JumpType : int
    {
        Ground = 0,
        Unchanged = 1,
        Jump = 2,
        Hover = 3,
        HoverOverTarget = 4,
    };

    enum Flag : std::uint32_t
    {
        kMoveAimFollows = 0x1,
        kViewAimFollows = 0x2,
        kAvoidsWalls = 0x4,
        kRandomMoveSide = 0x8,
        kRandomViewSide = 0x10,
        kJitters = 0x20,
        kPassesMapLimits = 0x40,
        kPassesEnemies = 0x80,
    };

    MoveType moveType = MoveType::Dash;
    int speedRate = 100; // percent
    int inertia = 0;
    MoveAim moveAim = MoveAim::Target;
    int angleCorrection = 0; // degrees
    ViewAim viewAim = ViewAim::Target;
    int viewCorrection = 0;
    JumpType jumpType = JumpType::Unchanged;
    int jumpPower = kOpen; // or the height of hovering
    int weight = kOpen;
    std::uint32_t flags = kMoveAimFollows | kViewAimFollows | kAvoidsWalls | kRandomMoveSide;
    int attackProbability = 100; // only stored

    DataType GetDataType() const override { return DataType::Move; }
    std::unique_ptr<CCpuEvent> Clone() const override { return std::make_unique<CCpuEventMove>(*this); }
    void Walk(ToolFields& f) override;
};

struct CCpuEventAttack : CCpuEvent
{
    int wazaNumber = 0; // among the unit's move records

    CCpuEventAttack();
    DataType GetDataType() const override { return DataType::Attack; }
    std::unique_ptr<CCpuEvent> Clone() const override { return std::make_unique<CCpuEventAttack>(*this); }
    void Walk(ToolFields& f) override;
};

// Goes on with another top-level task.
struct CCpuEventJumpGroup : CCpuEvent
{
    int jumpPosition = kOpen;

    DataType GetDataType() const override { return DataType::JumpGroup; }
    std::unique_ptr<CCpuEvent> Clone() const override { return std::make_unique<CCpuEventJumpGroup>(*this); }
    void Walk(ToolFields& f) override;
};
