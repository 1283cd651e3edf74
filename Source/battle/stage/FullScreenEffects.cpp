/*
 * Lays pictures over the whole view, turned about its centre, with strengths taken from a counter.
 * Update advances the counter and calls the effect's own Scroll; Draw then reads both. The floor
 * effects first paint a texture in perspective into the lower half of a small surface, and draw
 * that surface twice to get floor and ceiling. Close marks an effect as ending, and Update
 * releases it once the counter is at its end.
 */
#include "battle/stage/FullScreenEffects.h"

#include "base/FixedMath.h"
#include "base/FloatRect.h"
#include "engine/graphics/SurfaceManager.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int kFadeFrames = 8;
constexpr int kExplosionFrames = 128;
constexpr int kUpsideDown = 0x8000;

constexpr int kFloorWidth = 320;
constexpr int kFloorHeight = 240;
constexpr int kTextureSize = 256;
constexpr int kCell = 8; // the perspective is exact at the corners of cells of this size
constexpr int kHorizon = -45;
constexpr int kFlameDepth = kHorizon * 100 / 8;

RectF GetScreenRect(Point offset)
{
    const Rect screen = g_objectManager->GetViewRect().Shifted(offset.x, offset.y);
    return ToFloat(screen);
}

// The point of the texture, times 256, at a corner of the floor's cells. The horizon takes that of the row below it.
Point GetFloorNode(int column, int row, Point scroll, int depth)
{
    const double distance = std::max(row, 1);
    const int side = column - kFloorWidth / kCell / 2;
    // Column 20 is the middle, where the texture is not shifted sideways. One column further
    // right, the shift is 45 texels in row 1 but 3 in row 15, which makes the texture look smaller
    // towards the horizon.
    return {Truncate((scroll.x - side * kHorizon / distance) * 256), Truncate((scroll.y - depth / distance) * 256)};
}

Point Between(Point from, Point to, int eighths)
{
    return {from.x + (to.x - from.x) / kCell * eighths, from.y + (to.y - from.y) / kCell * eighths};
}

std::uint32_t Dim(std::uint32_t color, int eighths)
{
    // Red and blue are scaled in one multiplication, green in another. The gaps between the masked
    // channels take the overflow of a factor up to 8, and the final mask removes what spilled
    // over. A channel of 200 at 4 eighths becomes 100.
    const auto share = [=](std::uint32_t channels) { return (color & channels) * eighths / kCell & channels; };
    return (color & 0xFF000000) | share(0xFF00FF) | share(0x00FF00);
}

// Both surfaces are locked. Nothing can be told apart at the horizon, so there the floor fades away.
void PaintFloorCell(CSurface& floor, const CSurface& texture, int column, int row, Point scroll, int depth)
{
    const auto node = [&](int right, int down) { return GetFloorNode(column + right, row + down, scroll, depth); };
    // Upper left, lower left, upper right, lower right: the first two span the left edge of the
    // cell, the last two the right edge.
    const Point corners[] = {node(0, 0), node(0, 1), node(1, 0), node(1, 1)};
    for (int y = 0; y < kCell; ++y)
    {
        const Point left = Between(corners[0], corners[1], y);
        const Point right = Between(corners[2], corners[3], y);
        // In the top row the eight lines get 0, 0, 0, 1, 2, 3, 4 and 6 eighths of the light; from
        // the next row on it is full.
        const int light = row == 0 ? y * y / kCell : kCell;
        std::uint32_t* pixels = floor.GetRow(kFloorHeight / 2 + row * kCell + y) + column * kCell;
        for (int x = 0; x < kCell; ++x)
        {
            const Point place = Between(left, right, x);
            // The shift drops the fraction and the mask repeats the texture every 256 texels, also
            // for negative places. Rows are taken from the bottom up.
            pixels[x] = Dim(texture.GetRow(255 - (place.y >> 8 & 255))[place.x >> 8 & 255], light);
        }
    }
}

} // namespace

CFullScreenEffect::CFullScreenEffect()
{
    m_nLayer = Layer::Battle;
    m_nPriority = DrawPriority::BattleScreenEffect;
    m_scrollRate = {0, 0};
    m_bShakes = false;
    m_counter.Start(CounterMode::Linear, kFadeFrames, 0, 256);
}

void CFullScreenEffect::Update()
{
    m_counter.Increment();
    Scroll();
    // An effect whose Close sets just the flag goes at the next update if its fade-in is over,
    // otherwise when that ends.
    if (m_isClosing && m_counter.IsAtEnd())
        Release();
}

void CFullScreenEffect::Close()
{
    // A second call must not restart the fade.
    if (!std::exchange(m_isClosing, true))
        m_counter.StartTo(CounterMode::Linear, kFadeFrames, 0);
}

void CFullScreenEffect::DrawTurned(CSurface& target, const Picture& picture, Point offset, int angle,
                                   std::uint32_t mode, int strength) const
{
    // Callers rely on this: they pass a strength of zero or less for a layer whose turn has not
    // come, and an empty picture when there is no floor.
    if (!picture || strength <= 0)
        return;
    const RectF dest = GetScreenRect(offset);
    const PointF center{(dest.left + dest.right) / 2, (dest.top + dest.bottom) / 2};
    picture->DrawRotate(target, dest, picture->GetRect(), center, {angle & 0xFFFF}, mode, strength);
}

CSpeedEffect::CSpeedEffect(Picture base, Picture streaks, int angle, int speed)
    : m_nSpeed(speed), m_base(std::move(base)), m_streaks(std::move(streaks))
{
    SetAngle(angle);
    m_nX = -256;
}

// Stays within -256 to 255: one width of the screen to either side.
void CSpeedEffect::Scroll()
{
    // The mask also wraps negative speeds. From 250 with speed 10, the sum 516 becomes 4, and the
    // position -252.
    m_nX = ((m_nX + m_nSpeed + 256) & 511) - 256;
}

void CSpeedEffect::Draw(CSurface& target, int x, int y)
{
    // 256 units are one width of the view, so at -256 the streaks lie a full width away and at 0
    // they cover the screen. The base does not move.
    const Point shift = MoveAlong(m_nX * g_objectManager->GetViewRect().Width() / 256, GetAngle());
    DrawTurned(target, m_base, {x, y}, GetAngle(), DrawMode::Alpha, m_counter.GetValue());
    DrawTurned(target, m_streaks, {x + shift.x, y + shift.y}, GetAngle(), DrawMode::Add, m_counter.GetValue());
}

CFloorEffect::CFloorEffect(Picture base, Picture texture, int depth)
    : m_base(std::move(base)), m_texture(std::move(texture)), m_nDepth(depth)
{
    if (!m_texture)
        return;
    m_texture->Prepare();
    // PaintFloorCell reads rows and columns 0 to 255 without asking for the size. With a smaller
    // texture m_floor stays null, and no floor is drawn.
    if (m_texture->GetPhysicalWidth() >= kTextureSize && m_texture->GetPhysicalHeight() >= kTextureSize)
        m_floor = CreateSurfaceShared(kFloorWidth, kFloorHeight, SurfaceType::Texture);
}

const CFloorEffect::Picture& CFloorEffect::PaintFloor()
{
    if (!m_floor)
        return m_floor;
    const SurfaceLock source(*m_texture, LockFor::Reading);
    const SurfaceLock target(*m_floor);
    if (!source || !target)
        return m_floor;
    // The texture repeats every 256 texels, so the low bits are enough, and Scroll may let the
    // positions run on; -1 becomes 255.
    const Point scroll{m_nX & (kTextureSize - 1), m_nZ & (kTextureSize - 1)};
    for (int row = 0; row < kFloorHeight / 2 / kCell; ++row)
        for (int column = 0; column < kFloorWidth / kCell; ++column)
            PaintFloorCell(*m_floor, *m_texture, column, row, scroll, m_nDepth);
    return m_floor;
}

CFlameEffect::CFlameEffect(Picture base, Picture texture, int angle, int speedX, int speedZ)
    : CFloorEffect(std::move(base), std::move(texture), kFlameDepth), m_nSpeedX(speedX), m_nSpeedZ(speedZ)
{
    SetAngle(angle);
}

void CFlameEffect::Scroll()
{
    m_nX += m_nSpeedX;
    m_nZ += m_nSpeedZ;
}

// The base comes in during the first half of the fade, the flames during the second.
void CFlameEffect::Draw(CSurface& target, int x, int y)
{
    // At a counter of 64 the base has strength 128 and the flames -128, so they are skipped; at
    // 192 the base is full and the flames have 128.
    const int twice = 2 * m_counter.GetValue();
    const Picture& floor = PaintFloor();
    DrawTurned(target, m_base, {x, y}, GetAngle(), DrawMode::Alpha, std::min(twice, 256));
    DrawTurned(target, floor, {x, y}, GetAngle(), DrawMode::Add, twice - 256);
    DrawTurned(target, floor, {x, y}, GetAngle() + kUpsideDown, DrawMode::Add, twice - 256);
}

// With depth 0 all nodes get the same texture row, so the floor shows streaks running out from the
// horizon instead of a surface.
CExplosionEffect::CExplosionEffect(Picture base, Picture texture, Picture overlay, int speed)
    : CFloorEffect(std::move(base), std::move(texture), 0), m_nSpeed(speed), m_overlay(std::move(overlay))
{
    // Replaces the short fade-in that the base class has started.
    m_counter.Start(CounterMode::Decelerate, kExplosionFrames, 0, 256);
}

void CExplosionEffect::Draw(CSurface& target, int x, int y)
{
    const int value = m_counter.GetValue();
    // 0 at a counter of 16, where the base picture reaches full strength, and 256 at 256.
    const int floorStrength = (value - 16) * 16 / 15;
    const Picture& floor = PaintFloor();
    DrawTurned(target, m_base, {x, y}, 0, DrawMode::Alpha, std::min(16 * value, 256));
    DrawTurned(target, floor, {x, y}, 0, DrawMode::Add, floorStrength);
    DrawTurned(target, floor, {x, y}, 0, DrawMode::Add | DrawMode::MirrorMask, floorStrength);
    DrawTurned(target, m_overlay, {x, y}, 0, DrawMode::Add, value);
}
