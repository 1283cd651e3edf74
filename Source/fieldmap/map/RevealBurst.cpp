/*
 * Plays a sound and throws up particles over an area when it is revealed, in the manner of its
 * terrain. PlayRevealBurst looks up the terrain's entry in kBursts, sweeps the area's rectangle in
 * a grid and creates a particle at some of the points by chance. The entry's start function then
 * gives each particle its fade, turn and motion. PlaySound shares the volume among the areas of a
 * room.
 */
#include "adv/scene/action/ActionObject.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Terrain.h"
#include "fieldmap/object/Se.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"

namespace fieldmap
{
namespace
{

constexpr int kFullVolume = 256;
constexpr int kSweepStep = 8;
constexpr int kSweepMargin = 40; // above and below

// `count` values from `low` on.
int Draw(int low, int count)
{
    // The count must not be 0, and the upper end is left out: Draw(-800, 1600) gives -800 to 799.
    return low + g_randomEngine() % count;
}

void Begin(CActionObject& particle, int fadeFrames, int leastZoom, int angle)
{
    const int zoom = Draw(leastZoom, 64);
    // The calls with 0 frames set the starting state; the fade to 0 then runs from full alpha.
    particle.Fade(0, 0, DrawMode::Alpha, kFullAlpha);
    particle.Fade(fadeFrames, kEaseIn, DrawMode::Alpha, 0);
    particle.Zoom(0, 0, zoom, zoom);
    particle.Rotate(0, 0, angle);
}

int DrawTilt()
{
    return g_randomEngine() & 0x1999;
}

// It is tossed up and falls back.
void StartLeaf(CActionObject& particle, int)
{
    // 90 degrees points down, as for the stones, so 250 to 289 is a narrow fan around straight up.
    // The negative speed below turns the motion round along the same line.
    const int angle = FromDegrees(Draw(250, 40));
    Begin(particle, 60, 128, DrawTilt());
    particle.RotateSpeed(0, 0, Draw(-800, 1600));
    particle.MoveVector(0, 0, Draw(128, 128), angle);
    particle.MoveVector(Draw(30, 60), 0, -Draw(128, 64), angle);
}

void StartBlade(CActionObject& particle, int)
{
    const int angle = FromDegrees(Draw(40, 110));
    Begin(particle, 60, 128, DrawTilt());
    particle.MoveVector(0, 0, Draw(128, 128), angle);
    particle.MoveVector(Draw(30, 60), 0, Draw(128, 64), angle);
}

// The upper ones fall first.
void StartStone(CActionObject& particle, int depth)
{
    // Half a row down adds 15 frames to the random 0 to 29. In an area one row high the sum stays
    // below 60, so the speed below remains positive.
    const int delay = Draw(0, 30) + depth * 30 / kRowHeight;
    Begin(particle, 60, 160, DrawTilt());
    particle.MoveVector(0, 0, 0, FromDegrees(90));
    particle.MoveVector(delay, 0, kRowHeight / 10 * (60 - delay), FromDegrees(90));
}

void StartGrain(CActionObject& particle, int)
{
    Begin(particle, Draw(30, 30), 128, FromDegrees(Draw(250, 40)));
    // Shrinking and fading have separate random lengths, so a grain may vanish by either one
    // first.
    particle.Zoom(Draw(30, 30), 0, 0, 0);
    particle.RotateSpeed(0, 0, Draw(0, 1600));
    particle.MoveVector(Draw(0, 30), 0, Draw(160, 32), 0);
}

struct Burst
{
    FieldSe sound;
    const char* sprite;
    int animations;
    // A higher number means fewer particles: 4 keeps about a quarter of the points.
    int oneIn; // of the points of the sweep
    void (*start)(CActionObject& particle, int depth);
};

// By BurstKind.
constexpr Burst kBursts[] = {
    {FieldSe::ForestBurst, "FieldMapForestEffect.spm", 2, 4, StartLeaf},
    {FieldSe::GrassBurst, "FieldMapGrassEffect.spm", 8, 2, StartBlade},
    {FieldSe::RockBurst, "FieldMapRockEffect.spm", 8, 3, StartStone},
    {FieldSe::SandBurst, "FieldMapSandEffect.spm", 7, 4, StartGrain},
    {FieldSe::RuinsBurst, "FieldMapSandEffect.spm", 7, 4, StartGrain},
};

// A room is revealed at once: its areas together are as loud as one.
void PlaySound(const Burst& burst, const CArea& area)
{
    const CGroupRoom* const room = area.GetGroupRoom();
    // Four areas play at 256 / 4 = 64 each. AddArea lists an area before giving it its room, so
    // the divisor is at least 1.
    if (CSe* const sound = PlayFieldSe(burst.sound))
        sound->SetBaseVolume(kFullVolume / (room ? static_cast<int>(room->GetAreas().size()) : 1));
}

} // namespace

void PlayRevealBurst(CArea& area)
{
    // An unknown type gets neither sound nor particles.
    const Terrain* terrain = FindTerrain(area.GetType());
    if (!terrain)
        return;
    const Burst& burst = kBursts[static_cast<int>(terrain->burst)];
    PlaySound(burst, area);

    const std::shared_ptr<CAnime> sprite = LoadSpriteOrEmpty(burst.sprite);
    const Point center = GetScreenCenter();
    const Rect rect = area.GetRect().Shifted(center.x, center.y);
    // An area 200 pixels high is swept from 40 to below 160, which makes 15 rows of points.
    for (int y = rect.top + kSweepMargin; y < rect.bottom - kSweepMargin; y += kSweepStep)
    {
        for (int x = rect.left; x < rect.right; x += kSweepStep)
        {
            if (g_randomEngine() % burst.oneIn != 0)
                continue;
            const int anime = Draw(0, burst.animations);
            // Scatters the particle from 4 pixels before the point to 3 after it, which hides the
            // grid.
            const Point at{Draw(x - kSweepStep / 2, kSweepStep), Draw(y - kSweepStep / 2, kSweepStep)};
            auto* particle =
                MakeChild<CActionObject>(area, nullptr, DrawPriority::ObjectsBehindStands, SpriteAnime(sprite, anime),
                                         at.x, at.y, ActionAttribute::RandomStart);
            if (!particle)
                continue;
            // The depth counts from the top of the area, not from the first swept row, so it
            // starts at 40.
            burst.start(*particle, y - rect.top);
            particle->Delete();
        }
    }
}

} // namespace fieldmap
