#pragma once

#include "engine/graphics/DrawMode.h"
#include "ui/Counter.h"
#include "ui/ObjectManager.h"

#include <cstdint>
#include <memory>
#include <string>

// What the gauges and overlays of a battle share. Main thread only.

class CAnime;
class CBattleObject;
class CWave;

namespace DrawPriority
{
enum : int
{
    UnitMarks = 50114, // lock cursor, partner button
    MiniGauges = 50136,
    ComboLists = 180142,
    ComboHits = 180145, // its digits lie behind it
    ComboHitLabel = 180146,
    ComboDamage = 180147, // the same
    ComboDamageLabel = 180148,
    Gauges = 180165,
    GaugeIcons = 180166, // a range, up to the next
    LastGaugeIcon = 180177,
    Radar = 180178,
    CheckerStart = 180179,
    DamageValues = 180180,
    AnveltGauge = 180207,
    MenuMoney = 200224,
};
} // namespace DrawPriority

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

// 65536 to a turn.
constexpr int ToAngle(int degrees)
{
    return degrees * 0x10000 / 360;
}

// With its pictures. A missing file gives an empty sprite, which draws nothing and measures 0.
std::shared_ptr<CAnime> LoadSprite(const std::string& name);

// A line of a SystemFont on a transparent picture of its own, as high as the text; null without the font.
std::shared_ptr<CSurface> RenderLine(int font, const std::string& text, std::uint32_t colour);

// From its start, as loud as the system sounds; nothing for a sound that is missing.
void PlaySound(const std::shared_ptr<CWave>& sound);

// From one value to the other and back, for ever.
CCounter MakePulse(int period, int from, int to);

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

// Limits a surface to a part of its clip rectangle for as long as it lives.
class ClipScope
{
public:
    ClipScope(CSurface& target, const Rect& area);
    ~ClipScope();
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

private:
    CSurface& m_target;
    RectF m_saved;
};

// The middle of a unit's body, in map pixels.
Point GetBodyCentre(const CBattleObject& unit);

// A new object that goes with `parent`; null when it has released itself.
template <class T, class... Arguments>
T* MakeChild(CObject& parent, Arguments&&... arguments)
{
    return RegisterChildObject(parent, std::make_unique<T>(std::forward<Arguments>(arguments)...));
}

// Calls an operation of each of these objects that is there: Tell(&CObject::Hide, m_radar, m_icons).
template <class... Pointers>
void Tell(void (CObject::*operation)(), const Pointers&... pointers)
{
    for (CObject* object : {static_cast<CObject*>(pointers.Get())...})
    {
        if (object)
            (object->*operation)();
    }
}

} // namespace hud
