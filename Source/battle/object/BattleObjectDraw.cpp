// Drawing a battle object and its shadow.
#include "base/Random.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectShadow.h"
#include "battle/object/Phase.h"
#include "battle/stage/Map.h"
#include "battle/stage/ScreenEffectManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/BattleScene.h"

#include <algorithm>

namespace
{

struct FlashRow
{
    std::uint32_t mode;
    int color;
};

// By Flash; the last two take their colour from the time that is left.
constexpr FlashRow kFlashes[] = {
    {DrawMode::Tint, 0xFF0000},     {DrawMode::Tint, 0x8080FF},     {DrawMode::AddColor, 0x0000FF},
    {DrawMode::AddColor, 0xFFFF00}, {DrawMode::AddColor, 0x646464}, {DrawMode::Tint, 0xC800C8},
    {DrawMode::AddColor, 0x8080FF}, {DrawMode::Tint, 0xBEBE00},     {DrawMode::Light, 0},
    {DrawMode::AddColor, 0},
};

constexpr int kOutlineColor = 0x666666;
constexpr int kMissingMarkSize = 20;
constexpr int kMissingMarkColor = 0xFF0000;

// A shadow that is darker than this stays so however high its object flies.
constexpr int kFaintShadow = 64;
constexpr int kModelShadowDrop = 4;
constexpr int kModelShadowMargin = 32; // of its picture, beside the body

struct Blend
{
    std::uint32_t mode;
    int param;
};

// Its own draw mode, unless a phase or a flash has another.
Blend GetBlend(const CBattleObject& object)
{
    // The mirror bits are taken off first and put back last, because a flash or a phase replaces
    // the whole mode. A phase look with a mode wins over a flash.
    Blend blend{object.m_nDrawMode & ~DrawMode::MirrorMask, object.m_nAlpha};
    object.GetFlashColor(blend.mode, blend.param);
    if (const CBattleObjectPhase::Look look = object.GetPhase().GetLook(); look.mode != 0)
        blend = {look.mode, look.param};
    blend.mode |= object.m_nDrawMode & DrawMode::MirrorMask;
    return blend;
}

// `strength`: 256 is all of it.
int GetPulseColor(const ColorPulse& pulse, int strength)
{
    // One period is a full turn of 65536 steps: phase 15 of 60 gives 16384, a quarter turn. A
    // period of zero or less counts as 1, which keeps the division valid.
    const int angle = MulDiv(pulse.phase, 65536, std::max(pulse.period, 1)) & 0xFFFF;
    // Swings along a cosine from low at the start of the period to high in its middle. With low 64
    // and high 256, phase 0 gives 256 - (256 + 192 - 64) / 2 = 64, and half a period gives 256 -
    // (256 - 192 - 64) / 2 = 256.
    const int level =
        pulse.high - (pulse.high + MulDiv(pulse.high - pulse.low, g_cosTable[angle], kFixedOne) - pulse.low) / 2;
    int color = 0;
    // Each colour channel is scaled by itself and clamped, so a level above 256 can't spill into
    // its neighbour.
    for (const int shift : {16, 8, 0})
        color |= std::clamp(MulDiv(MulDiv(pulse.color >> shift & 0xFF, level, 256), strength, 256), 0, 255) << shift;
    return color;
}

// The angle of a turned sprite as it lies on the ground: half way to the nearest axis.
int FlattenAngle(int angle)
{
    constexpr int kQuarter = 16384;
    // Rounds to the nearest quarter turn. An angle of 12000 has its axis at 16384 and becomes
    // 14192; 6000 has its axis at 0 and becomes 3000.
    const int axis = (angle + kQuarter / 2) / kQuarter * kQuarter;
    return (angle + axis) / 2 & 0xFFFF;
}

// The point on a circle whose radius is kFullScale; Quake::Step scales it down to the real reach.
Point GetUnitPoint(int degrees)
{
    const int angle = DegreesToTableAngle(degrees);
    return {g_cosTable[angle] * kFullScale / kFixedOne, g_sinTable[angle] * kFullScale / kFixedOne};
}

// The first bit that matches wins, so Right goes before Left and both before Up. The result is the
// end where the first swing comes from: Right gives 180, and BeginSwing then heads for 360, the
// right side.
int ChooseSwingAngle(const Quake& quake)
{
    if (quake.mode & Quake::Right)
        return 180;
    if (quake.mode & Quake::Left)
        return 0;
    if (quake.mode & Quake::Up)
        return 90;
    if (quake.mode & Quake::Down)
        return 270;
    if (quake.mode & Quake::Random)
        return Rand() % 360;
    return quake.mode & Quake::Angled ? quake.angle - 90 : 0;
}

// Sets up the next stretch once the counter has run out. A circle needs only the counter, since
// its angle comes straight from it; a swing also needs its two ends.
void BeginSwing(Quake& quake)
{
    quake.counter = quake.period;
    if (quake.mode & (Quake::CircleRight | Quake::CircleLeft))
        return;
    const int degrees = ChooseSwingAngle(quake);
    // SetQuake leaves both ends at zero, which marks a quake that hasn't swung yet.
    if (quake.to == Point{})
    {
        // From the middle, which is half way between the two ends.
        quake.from = GetUnitPoint(degrees);
        quake.to = GetUnitPoint(degrees + 180);
        // The swing enters at its half: with a period of 10 the counter is 5, the table angle in
        // Step is 16384, and the cosine of 0 puts the point in the middle.
        quake.counter /= 2;
        return;
    }
    // The new swing starts where the last one ended, so the picture doesn't jump even when Random
    // picks another direction. swingsBack is false at first, which leads back to `degrees` after
    // the opening swing to the opposite end.
    quake.from = quake.to;
    quake.to = GetUnitPoint(quake.swingsBack ? degrees + 180 : degrees);
    quake.swingsBack = !quake.swingsBack;
}

} // namespace

// Gives the offset for one frame and moves the swing on by one. It doesn't touch framesLeft;
// PassMoveFrame counts that down and resets the quake when it reaches zero.
Point Quake::Step()
{
    // The reach fades evenly with the time left: amplitude 12 with 10 of 30 frames left gives 4. A
    // duration of zero means no fading and no end.
    const int reach = duration > 0 ? MulDiv(amplitude, framesLeft, duration) : amplitude;
    if (reach == 0 || period <= 0)
        return {};
    // SetQuake starts the counter at zero, so the first step always begins a swing.
    if (--counter <= 0)
        BeginSwing(*this);

    Point point;
    if (mode & (CircleRight | CircleLeft))
    {
        // The counter falls, so the angle runs backwards; negating x turns the circle the other
        // way round.
        point = GetUnitPoint(MulDiv(counter, 360, period));
        point.x = mode & CircleRight ? -point.x : point.x;
    }
    else
    {
        // Eases from one end to the other. A counter equal to the period gives half a turn, cosine
        // -1 and a way of 0, which is `from`; as the counter nears zero, the way nears kFixedOne,
        // which is `to`.
        const int way = (kFixedOne + g_cosTable[MulDiv(counter, 32768, period) & 0xFFFF]) / 2;
        point = {from.x + (to.x - from.x) * way / kFixedOne, from.y + (to.y - from.y) * way / kFixedOne};
    }
    return {MulDiv(reach, point.x, kFullScale), MulDiv(reach, point.y, kFullScale)};
}

void CBattleObject::SetQuake(int duration, std::uint32_t mode, int amplitude, int period, int degrees)
{
    // A negative duration becomes zero, which Step takes as a quake of constant strength that
    // lasts until it is replaced or reset.
    duration = std::max(duration, 0);
    m_look.quake = {duration, duration, mode, amplitude, period, degrees, 0, false, {}, {}};
}

void CBattleObject::SetFlash(Flash flash, int frames)
{
    m_look.flash = flash;
    m_look.flashFrames = frames;
}

// Without a running flash it returns false and leaves both arguments alone; GetBlend relies on
// this to keep the object's own mode.
bool CBattleObject::GetFlashColor(std::uint32_t& mode, int& color) const
{
    const int kind = static_cast<int>(m_look.flash);
    const int frames = m_look.flashFrames;
    if (frames <= 0 || kind < 0 || kind >= std::ssize(kFlashes))
        return false;
    mode = kFlashes[kind].mode;
    // Brighten grows as time runs out: 30 frames left give 50, and 80 or more give 0. Flicker
    // jumps about, because only the low byte is kept: 5, 4 and 3 frames left give 144, 64 and 240.
    color = m_look.flash == Flash::Brighten  ? std::max(80 - frames, 0)
            : m_look.flash == Flash::Flicker ? frames * 80 & 0xFF
                                             : kFlashes[kind].color;
    return true;
}

// Height and depth are both subtracted, as y grows downwards on the target. The quake offset is
// the one that BeginFrame stored, so drawing twice in a frame doesn't advance the quake.
Point CBattleObject::GetDrawPoint(int x, int y) const
{
    return {x + m_nX + m_look.quakeOffset.x, y - m_nY - m_nZ + m_look.quakeOffset.y};
}

void CBattleObject::Draw(CSurface& target, int x, int y)
{
    if (!m_look.isVisible || m_isWithheld)
        return;
    if (HasDressUpModel())
        DrawModel(target, x, y);
    else
        DrawSprite(target, x, y);
}

void CBattleObject::DrawPattern(CSurface& target, Point place, std::uint32_t mode, int param) const
{
    const Point scale = m_look.drawScale;
    if (IsSpriteRotating())
        m_anime->DrawRotated(target, m_nPattern, place.x, place.y, scale.x, scale.y, {m_facing.spriteAngle}, mode,
                             param);
    else
        m_anime->DrawScaled(target, m_nPattern, place.x, place.y, scale.x, scale.y, mode | m_look.spriteFlags, param);
}

// Draws up to three layers at one place: the sprite itself, a second translucent copy when the
// phase wants it, and the colour pulse on top.
void CBattleObject::DrawSprite(CSurface& target, int x, int y)
{
    const Point place = GetDrawPoint(x, y);
    if (m_nPattern == ObjectLook::kMissingPattern)
    {
        constexpr int kSize = kMissingMarkSize;
        target.DrawLine(place.x - kSize, place.y - kSize, place.x + kSize, place.y + kSize, kMissingMarkColor);
        target.DrawLine(place.x - kSize, place.y + kSize, place.x + kSize, place.y - kSize, kMissingMarkColor);
    }
    if (!m_anime || m_nPattern < 0)
        return;

    // A slash is also mirrored when its parent unit doesn't face right. This comes before `mirror`
    // is taken, so that the later layers are turned the same way as the first.
    Blend blend = GetBlend(*this);
    if (const CBattleObject* parent = GetParent(); m_look.isSlash && parent && parent->IsUnit())
        blend.mode |= IsFacingRight(parent->GetDirection()) ? 0 : DrawMode::MirrorX;
    const std::uint32_t mirror = blend.mode & DrawMode::MirrorMask;

    const CBattleObjectPhase::Look look = m_phase->GetLook();
    if (look.jitter > 0)
        m_anime->DrawParamC(target, m_nPattern, place.x, place.y, m_look.drawScale.x, m_look.drawScale.y,
                            {.jitter = look.jitter, .jitterChance = 100}, blend.mode | m_look.spriteFlags, blend.param);
    else
        DrawPattern(target, place, blend.mode, blend.param);
    if (look.secondAlpha > 0)
        DrawPattern(target, place, mirror | DrawMode::Alpha, look.secondAlpha);

    if (ColorPulse pulse; GetColorPulse(pulse))
    {
        const std::uint32_t effect = blend.mode & ~DrawMode::MirrorMask;
        // In these modes the parameter is an opacity, so the pulse fades with the sprite: 128
        // halves it. In other modes the parameter may be a colour, and the pulse gets its full
        // strength of 256.
        const bool hasOpacity = effect == DrawMode::Normal || effect == DrawMode::Alpha || effect == DrawMode::Add;
        DrawPattern(target, place, mirror | DrawMode::AddTint, GetPulseColor(pulse, hasOpacity ? blend.param : 256));
    }
}

void CBattleObject::DrawModel(CSurface& target, int x, int y)
{
    CDressUpUnit& model = *m_model.unit;
    const Point place = GetDrawPoint(x, y);
    const Point scale = m_look.drawScale;
    Blend blend = GetBlend(*this);
    blend.mode &= ~DrawMode::MirrorX;

    const int outline = HasBossFlag() && m_phase->IsNormal() ? 0 : 1;
    model.Draw(target, place.x, place.y, scale.x, scale.y, 0, blend.mode, blend.param, outline, DrawMode::ColorHalf,
               kOutlineColor);
    if (const int alpha = m_phase->GetLook().secondAlpha; alpha > 0)
        model.DrawParts(target, place.x, place.y, scale.x, scale.y, 0, DrawMode::Alpha, alpha);

    const bool showsPulse = g_battleMode == BattleMode::Adventure || g_battleMode == BattleMode::Practice ||
                            g_battleMode == BattleMode::FieldMap;
    // The pulse is laid only over a model that isn't translucent; Alpha passes only with its full
    // parameter of 256.
    const bool isSolid = blend.mode == DrawMode::Normal || blend.mode == DrawMode::Add ||
                         (blend.mode == DrawMode::Alpha && blend.param == 256);
    if (ColorPulse pulse; showsPulse && isSolid && GetColorPulse(pulse))
        model.DrawParts(target, place.x, place.y, scale.x, scale.y, 0, DrawMode::AddTint,
                        GetPulseColor(pulse, blend.param));
}

// The shadow stays at floor height while the object rises, and only grows fainter. Models share
// one shadow picture, stretched to the body; sprites cast their own pattern, flattened.
void CBattleObject::DrawShadow(CSurface& target, int x, int y)
{
    const int density = m_look.shadowDensity;
    const bool isGroundCovered = m_opScreenEffectManager && m_opScreenEffectManager->GetActiveCount() > 0;
    if (density <= 0 || !m_look.isVisible || isGroundCovered)
        return;

    const int floor = GetFloorHeight();
    // Loses 1 for each 2 units above the floor. Density 128 gives 78 at height 100, and at height
    // 200 the 28 is raised to 64. Density 40 isn't above kFaintShadow, so at height 100 it goes
    // down to 0 and vanishes.
    const int alpha = std::clamp(density - (m_nY - floor) / 2, density > kFaintShadow ? kFaintShadow : 0, 256);
    const std::uint32_t mode = m_look.spriteFlags | DrawMode::Shadow;
    const Point scale = m_look.drawScale;
    if (m_model.unit)
    {
        CAnime* const shadow = GetModelShadowSprite();
        const int pattern = shadow ? shadow->GetPatternIndex(0, 0) : -1;
        if (pattern < 0)
            return;
        const int width = shadow->Pattern(pattern).m_nWidth;
        // The picture keeps its margin whatever the body's width: a body of 32 leaves it at full
        // scale, and a body of 60 with a picture 64 wide gives (60 + 64 - 32) / 64, about 1.44
        // times.
        const int stretch = MulDiv(m_contact.bodyShapes.GetWidth() + width - kModelShadowMargin, kFullScale, width);
        shadow->DrawScaled(target, pattern, x + m_nX, y - floor + kModelShadowDrop,
                           MulDiv(stretch, scale.x, kFullScale), kFullScale, mode, alpha);
        return;
    }
    if (!m_anime || m_nPattern < 0)
        return;

    const Point place{x + m_nX + m_look.quakeOffset.x, y - floor + m_look.quakeOffset.y};
    // A turned sprite is pressed to half its height after turning, with its angle drawn towards
    // the nearest axis. One that isn't turned is simply drawn at two thirds of its height.
    if (IsSpriteRotating())
        m_anime->DrawRotatedScaledClipped(target, m_nPattern, place.x, place.y, scale.x, scale.y, kFullScale,
                                          kFullScale / 2, FlattenAngle(m_facing.spriteAngle), mode, alpha);
    else
        m_anime->DrawScaled(target, m_nPattern, place.x, place.y, scale.x, MulDiv(scale.y, 2, 3), mode, alpha);
}
