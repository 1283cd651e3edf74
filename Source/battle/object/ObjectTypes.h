#pragma once

#include "dressup/model/ShapeChannel.h"

#include <cstdint>

// The small vocabulary of battle objects. The numbers are those of move files, scripts and saves.

enum class ObjectType
{
    Unit = 0,      // CMeka
    Bullet = 1,    // CTama
    Laser = 2,     // CLaser
    Effect = 3,    // a plain CBattleObject
    Scenery = 5,   // CMapObject
    MapObject = 6, // CMapObject2: can be hit and broken
    Coin = 7,      // CExpEffect
    Parts = 8,     // CParts: a still copy of a unit
};
constexpr int kObjectTypeCount = 9;
// For searches.
constexpr ObjectType kAnyObjectType{-1};

// Whom an object knows.
enum class Link
{
    Parent = 0, // made it
    Target = 1, // lock-on
    Owner = 2,  // the unit that it acts for; a unit is its own
    LastHit = 3,
    LastAttacker = 4,
    Followed = 5,
    MoveFrom = 6,
    MoveTo = 7,
    LastFired = 10,
};
constexpr int kLinkCount = 12;

// The three aim targets.
enum class Aim
{
    General = 0, // where it goes
    Facing = 1,
    Attack = 2,
};
constexpr int kAimCount = 3;

namespace ObjectFlag
{
enum : std::uint32_t
{
    IgnoresHitStop = 0x1, // passed on to what it makes
    FrameBegun = 0x2,     // BeginFrame has run in this frame
    Frozen = 0x4,         // by a hit-stop or a pause, for this frame
    StopsScreen = 0x8,    // goes on during a pause; passed on to what it makes
    Grounded = 0x10,
    OnLaser = 0x20,         // a segment of its parent
    Active = 0x40,          // not held in this frame
    WeaponHurts = 0x200000, // its attack shapes take hits too

    // Units.
    BurstMoveStarted = 0x10000,
    ScreenEffectOn = 0x20000,
    DefeatCounted = 0x40000,
    HitByBurst = 0x80000,
    HitWithoutReaction = 0x100000,
    AirMoveStarted = 0x400000,
    BurstMode = 0x800000,
    CounterMode = 0x2000000,
    GuardBroken = 0x4000000,
    SupportUsed = 0x8000000,

    // Map objects.
    Mesh = 0x10000000, // only kept
    TakesHits = 0x20000000,
    TouchesAsEnemy = 0x40000000,
};
}

// Any of them keeps an object from being hit.
namespace Protection
{
enum : std::uint32_t
{
    Invincible = 0x1, // by its move
    Evading = 0x2,
    Vanishing = 0x8,
};
}

// What an object ran into.
namespace Contact
{
enum : std::uint32_t
{
    Object = 0x1,
    Wall = 0x4,
    MapEdge = 0x10,
    Floor = 0x20,
    AnyButObjects = 0x3E,
    Any = 0xFFFF,
};
}

// Entries of the touch table. A rule of 0 passes through; a touch rule of 1 also ends the sideways way for the frame.
namespace Touch
{
enum : int
{
    EnemyUnit = 0,
    OwnUnit = 1,
    EnemyShot = 2,
    OwnShot = 3,
    MapObject = 4,
    MapEdge = 8,
    Push = 9, // plus one of the first five: 1 blocks from above and below, 2 from below, 3 from above
    Floor = 14,
    Count = 15,
};
}

// How much of each movement vector takes effect, in percent.
namespace VectorRate
{
enum : int
{
    Move, // walking and dashing
    MoveAttack,
    Recoil,
    Mass,
    Gravity,
    Float,
    SearchDash,
    Inertia,
    PushBack,
    JumpPower,
    Count,
};
}

// The other sets of collision shapes of a sprite pattern or a model.
namespace ShapeChannel
{
constexpr int Main = 0;   // the body of a shot or map object, and the first of the four that attack
constexpr int Height = 4; // of a shot or map object
constexpr int Length = 5; // of a laser segment
constexpr int Hurt = 11;  // and 12
} // namespace ShapeChannel

namespace ShapeSource
{
constexpr int SlashTrails = 4;
constexpr int All = Motion | Parts | SlashTrails;
} // namespace ShapeSource

// What became of an attack.
enum class HitResult
{
    Hit = 0,
    Defeated = 1,        // by this hit
    AlreadyDefeated = 2, // it had no hit points left
    Other = 3,
};

// The colour that an object flashes in.
enum class Flash
{
    None = -1,
    Damage = 0,
    PaleBlue = 1,
    AddBlue = 2,
    AddYellow = 3,
    AddGray = 4,
    Purple = 5,
    AddPaleBlue = 6,
    Yellow = 7,
    Brighten = 8,
    Flicker = 9,
};
