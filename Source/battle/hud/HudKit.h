#pragma once

#include "base/Geometry.h"
#include "engine/graphics/DrawMode.h"

#include <cstdint>

// What the gauges and overlays of a battle share. Main thread only.

class CAnime;
class CBattleObject;
class CSurface;

// Numbers of g_hudSwitch.
namespace HudSwitch
{
enum : int
{
    // The main gauge of the player's side; Enemy more is the other one's.
    MainGauge = 0,
    Hp = 1,
    HpIcons = 2,
    Force = 4,
    Armour = 6,
    Excite = 7,
    Level = 8,
    WeakPoint = 9,
    Enemy = 10,
    EnemyWeakPoint = 17,

    // The small gauges of the player's unit; MiniAlly and MiniEnemy more are those of the others.
    MiniWeakPoint = 36,
    MiniHp = 37,
    MiniHpIcons = 38,
    MiniArmour = 42,
    MiniAlly = 7,
    MiniEnemy = 14,

    Money = 59,
    LockCursor = 68,
    LockLabel = 69,
    LockDistance = 70,
    LockSound = 71,
    ComboPopup = 72,
    ComboDamage = 74,
};
} // namespace HudSwitch

bool IsHudOn(int number);

namespace hud
{

constexpr int kFullAlpha = 256;

// Widgets leave the screen by so many pixels, in so many frames.
constexpr int kSlideWay = 200;
constexpr int kSlideFrames = 16;

// A draw mode and its parameter.
struct Paint
{
    std::uint32_t mode = DrawMode::Alpha;
    int param = kFullAlpha;
};

// The colour that a unit flashes in; otherwise, and for null, plain `alpha`.
Paint GetFlashPaint(const CBattleObject* unit, int alpha);

// The edge of the screen that a gauge stands at: the left one, or mirrored the right one.
struct Edge
{
    bool isRight = false;

    // The x that lies so far from the edge.
    int At(int distance) const;
    // So far towards the other edge.
    int Inwards(int distance) const { return isRight ? -distance : distance; }
    std::uint32_t Mirror() const { return isRight ? DrawMode::MirrorX : 0; }
};

// The columns `from` to `to` of a pattern; nothing when that is no span.
void DrawSpan(CAnime& sprite, CSurface& target, int pattern, Point at, int from, int to, Paint paint);

// The middle of a unit's body, in map pixels.
Point GetBodyCenter(const CBattleObject& unit);

} // namespace hud
