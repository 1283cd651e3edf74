#pragma once

#include "base/Geometry.h"

#include <cstdint>

class CBattleObject;
class CMeka;
struct Vector3;

// What units show beside themselves. Main thread only.

// Moves of the common move group.
namespace UnitEffectMove
{
enum : int
{
    Break = 32,
    Guard = 42,
    Armour = 43,
    RedSparks = 67,
    Cancel = 94,
    PartnerCall = 95,
    GuardCrush = 97,
    QuickGetUp = 98,
    Spark = 120,
    Dust = 138,
    Revival = 180,
    BossRemoval = 197,
    Removal = 202,
    BlueSparks = 225,
};
}

// Places in the sound table.
struct UnitSound
{
    int group;
    int number;

    static const UnitSound kLanding;
    static const UnitSound kHeavyLanding;
    static const UnitSound kDown;
    static const UnitSound kHeavyDown;
    static const UnitSound kFirstGuard; // of three
    static const UnitSound kSpecialGuard;
    static const UnitSound kWallBounce;
    static const UnitSound kDefeatingHit;
    static const UnitSound kFinishingBlow;
};

void RequestUnitSound(CBattleObject& source, const UnitSound& sound);

// A still copy of the unit behind it, whose added colour runs from one 0xRRGGBB to another until it is gone.
void SpawnGhost(CMeka& unit, int frames, std::uint32_t fromColor, std::uint32_t toColor);
// A still copy with a draw mode whose strength runs from one value to another.
void SpawnFadingCopy(CMeka& unit, int frames, std::uint32_t drawMode, int from, int to);
// What is seen of a beaten heroine stays until her record makes a new unit or goes.
void LeaveLying(CMeka& unit);
// A coin of a size, 0 to 3, that pays the player's unit. Degrees, and pixels a frame.
void SpawnCoin(CMeka& player, int size, const Vector3& position, int direction, int elevation, int speed);

// Its middle on the screen.
Point GetScreenPosition(const CMeka& unit);
// Lines flash towards the unit and die down over so many frames.
void FlashRadialLines(const CMeka& unit, int frames);
void FadeSpeedLines();

// The unit's multi-lock: made with the unit; lets go of its targets when a move ends.
void CreateMultiLock(CMeka& unit);
void ReleaseLockTargets(CMeka& unit);
