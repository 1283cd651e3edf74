/*
 * Emits sprites at random intervals, each with position, animation, motion and look drawn from the
 * group's ranges. Update first removes sprites that are done, then counts down to the next one.
 * Moving sprites end when they leave a rectangle around the screen, still ones when their fade is
 * over. Setting a draw mode can run the group ahead, so that it appears already filled. Ranges
 * affect only sprites made afterwards, while stop and draw mode also reach those that exist.
 */
#include "adv/scene/ScriptObjectGroup.h"

#include "adv/scene/ScriptObject.h"
#include "base/Random.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"

#include <algorithm>

namespace
{

using Range = CScriptObjectGroup::Range;

constexpr int kClipMargin = 100;        // pixels around the screen
constexpr int kStillFadeFrames = 100;   // life of a sprite that does not move
constexpr int kMaxPrefillFrames = 3600; // for sprites that never leave

int Pick(Range range)
{
    return g_randomEngine.Between(range.min, range.max);
}

// Tells a range that was left at its neutral value from one that has to be applied.
bool IsOnly(Range range, int value)
{
    return range.min == value && range.max == value;
}

// Whatever the ranges of its group: this one has drawn no speed.
bool StandsStill(const CScriptObject& sprite)
{
    using enum ActionTrack;
    return sprite.GetValue(VectorSpeed) == 0 && sprite.GetValue(SpeedX) == 0 && sprite.GetValue(SpeedY) == 0;
}

// Groups know no battle layer.
std::uint32_t ChooseGroupLayer(int attributes)
{
    // Both battle bits are removed before the layer is chosen, but the group's attributes keep
    // them.
    return CActionObject::ChooseLayer(attributes & ~(ActionAttribute::Battle | ActionAttribute::BattleBack));
}

} // namespace

CScriptObjectGroup::CScriptObjectGroup(int number, const std::string& file, Range animes, int attributes)
    : m_nAttributes(attributes), m_animes(animes), m_appearX{0, g_nBaseScreenWidth}, m_appearY{0, g_nBaseScreenHeight},
      m_clip{-kClipMargin, -kClipMargin, g_nBaseScreenWidth + kClipMargin, g_nBaseScreenHeight + kClipMargin}
{
    m_nId = number;
    m_nPlane = GetCurrentPlane();
    m_nLayer = ChooseGroupLayer(attributes);
    m_anime = LoadAnimeShared(file);
    if (!m_anime)
        Trace("アニメ(%s)の初期化に失敗しました", file.c_str());
}

void CScriptObjectGroup::SetAppearInterval(Range frames)
{
    m_interval = frames;
    // Draws the first wait at once. At 0 the group makes no sprites, as Update acts only on a
    // countdown of 1 or more.
    m_nCountdown = Pick(frames);
}

void CScriptObjectGroup::SetAppearArea(Range x, Range y)
{
    m_appearX = x;
    m_appearY = y;
}

void CScriptObjectGroup::SetSpeedRange(Range x, Range y)
{
    m_speedX = x;
    m_speedY = y;
}

void CScriptObjectGroup::SetVectorRange(Range speed, Range angle)
{
    m_speed = speed;
    m_angle = angle;
}

void CScriptObjectGroup::SetZoomRange(Range x, Range y)
{
    m_zoomX = x;
    m_zoomY = y;
}

void CScriptObjectGroup::SetStop(bool isStopped)
{
    m_bStopped = isStopped;
    // Stopping the group alone would halt new sprites while the existing ones moved on.
    for (const TObjectPointer<CScriptObject>& sprite : m_sprites)
        if (sprite)
            sprite->m_bStopped = isStopped;
}

void CScriptObjectGroup::SetDrawMode(int duration, int mode, int param)
{
    // The low part of the duration is a time in hundredths; the bits above 0xFFFF are flags and go
    // to each fade unchanged.
    int frames = HundredthsToFrames(duration);
    // Sprites that are gone leave null pointers, which would make the list look filled and which
    // the loop below doesn't check for.
    std::erase(m_sprites, nullptr);
    if (m_sprites.empty() && m_interval.max > 0 && HasMotion())
    {
        // Runs before the new mode is stored, so the sprites start with the old look and fade from
        // it to the new one.
        Prefill();
        if (m_bStopped)
            frames = 0; // a fade would never get anywhere
    }
    for (const TObjectPointer<CScriptObject>& sprite : m_sprites)
        sprite->Fade(frames, duration & ~0xFFFF, mode, param);
    m_nDrawMode = mode;
    m_nAlpha = param;
}

bool CScriptObjectGroup::IsFading() const
{
    return std::ranges::any_of(m_sprites, [](const auto& sprite) { return sprite && sprite->IsFadeActive(); });
}

void CScriptObjectGroup::Update()
{
    if (m_bStopped)
        return;
    Cull();
    // With an interval of 3 the countdown goes 3, 2, 1, and the third update makes the sprite and
    // draws the next wait.
    if (m_nCountdown > 1)
        --m_nCountdown;
    else if (m_nCountdown == 1)
        Spawn();
}

bool CScriptObjectGroup::HasMotion() const
{
    return !IsOnly(m_speed, 0) || !IsOnly(m_speedX, 0) || !IsOnly(m_speedY, 0);
}

bool CScriptObjectGroup::IsOutside(const CScriptObject& sprite) const
{
    return !m_clip.Contains(sprite.GetX(), sprite.GetY());
}

void CScriptObjectGroup::Cull()
{
    const bool hasMotion = HasMotion();
    // Even in a group with motion a sprite may have drawn speed 0. It could never cross the
    // border, so it is judged by its fade like the sprites of a still group.
    for (const TObjectPointer<CScriptObject>& sprite : m_sprites)
        if (sprite && (hasMotion && !StandsStill(*sprite) ? IsOutside(*sprite) : !sprite->IsFadeActive()))
            sprite->Release();
    std::erase(m_sprites, nullptr);
}

void CScriptObjectGroup::Spawn()
{
    // Drawn before the sprite is made, so that a failure costs one sprite and not the whole
    // sequence.
    m_nCountdown = Pick(m_interval);
    const int x = Pick(m_appearX);
    const int y = Pick(m_appearY);
    const SpriteAnime source(m_anime, Pick(m_animes));
    CScriptObject* const sprite = MakeChild<CScriptObject>(*this, m_nId, source, x, y, m_nAttributes, PictureFilter{},
                                                           CScriptObject::Owner::Other);
    if (!sprite)
        return;
    // The constructor took the plane that is current now, which may no longer be the group's.
    sprite->m_nPlane = m_nPlane;
    sprite->m_bAngleLinked = m_bAngleLinked;
    StartMotion(*sprite);
    StartLook(*sprite);
    // Such a sprite fades out over 100 frames, and Cull releases it when the fade ends. This has
    // to follow StartMotion, which sets the speeds tested here, and StartLook, whose own fade
    // would otherwise replace this one.
    if (StandsStill(*sprite) || (m_speed.max == 0 && m_speedX.max == 0 && m_speedY.max == 0))
        sprite->Fade(kStillFadeFrames, 0, m_nDrawMode, 0);
    m_sprites.emplace_back(sprite);
}

void CScriptObjectGroup::StartMotion(CScriptObject& sprite) const
{
    if (m_speed.max > 0)
    {
        // Drawn in a statement of its own: C++ leaves the order of argument evaluation open, and
        // the random numbers would be used in a different order.
        const int speed = Pick(m_speed);
        sprite.MoveVector(0, 0, speed, Pick(m_angle));
    }
    if (!IsOnly(m_speedX, 0) || !IsOnly(m_speedY, 0))
    {
        const int speedX = Pick(m_speedX);
        sprite.MoveSpeed(0, 0, speedX, Pick(m_speedY));
    }
}

void CScriptObjectGroup::StartLook(CScriptObject& sprite) const
{
    if (!IsOnly(m_zoomX, 256) || !IsOnly(m_zoomY, 256))
    {
        const int zoomX = Pick(m_zoomX);
        // A negative bound in the vertical range means the same zoom both ways: 128 across then
        // gives 128 down, which keeps the proportions.
        sprite.Zoom(0, 0, zoomX, m_zoomY.min < 0 || m_zoomY.max < 0 ? zoomX : Pick(m_zoomY));
    }
    if (!IsOnly(m_rotation, 0))
        sprite.Rotate(0, 0, Pick(m_rotation));
    if (!IsOnly(m_rotateSpeed, 0))
        sprite.RotateSpeed(0, 0, Pick(m_rotateSpeed));
    if (m_shake.amplitude > 0)
        sprite.Shake(0, m_shake.type, m_shake.amplitude, m_shake.period, 0);
    sprite.Fade(0, 0, m_nDrawMode, m_nAlpha);
}

// Runs ahead until the first sprite has crossed the whole rectangle.
void CScriptObjectGroup::Prefill()
{
    const bool wasStopped = m_bStopped;
    // Update returns at once for a stopped group, so the flag is lifted while running ahead.
    m_bStopped = false;
    bool isFull = false;
    // The limit ends the run when motion never carries a sprite out, for instance when it turns
    // back or is too slow.
    for (int frame = 0; frame < kMaxPrefillFrames && !isFull; ++frame)
    {
        Update();
        for (const TObjectPointer<CScriptObject>& sprite : m_sprites)
        {
            // The group's Update only makes and removes sprites; moving them by a frame is done
            // here.
            sprite->Update();
            isFull = isFull || IsOutside(*sprite);
        }
    }
    // Also stops the sprites just made, if the group was stopped before.
    SetStop(wasStopped);
}
