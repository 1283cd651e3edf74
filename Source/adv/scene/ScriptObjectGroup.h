#pragma once

#include "ui/Object.h"

#include <string>
#include <vector>

class CScriptObject;

// An emitter of short-lived sprites on a plane: rain, petals, sparks. It draws nothing itself.
//
// Every so many frames it spawns one sprite, whose values are drawn from the group's ranges. Sprites that move go when
// they leave the clip rectangle; those that stand still fade away. A change of a range holds for sprites to come. The
// sprites are its children, and go with it. Without its file it stays, and spawns nothing that can be seen.
//
// Units are those of CActionObject. Main thread only.
class CScriptObjectGroup final : public CObject
{
public:
    // Both ends included. One that runs backwards is its first value.
    struct Range
    {
        int min = 0;
        int max = 0;
    };

    // On the current plane. `attributes` are those of its sprites.
    CScriptObjectGroup(int number, const std::string& file, Range animes, int attributes);

    void Update() override;

    // Frames from one sprite to the next. Nothing comes before the first call, nor after a draw of 0.
    void SetAppearInterval(Range frames);
    void SetClipRect(const Rect& clip) { m_clip = clip; }
    void SetAppearArea(Range x, Range y);
    void SetSpeedRange(Range x, Range y);
    void SetVectorRange(Range speed, Range angle);
    // With a bound of `y` below 0 the sprites keep their proportions.
    void SetZoomRange(Range x, Range y);
    void SetRotateRange(Range angle) { m_rotation = angle; }
    void SetRotateSpeedRange(Range speed) { m_rotateSpeed = speed; }
    void SetShake(int type, int amplitude, int period) { m_shake = {type, amplitude, period}; }
    // Freezes the group with its sprites.
    void SetStop(bool isStopped);

    // Fades the sprites over an ease word; new ones begin so. An empty group of moving sprites first fills the screen.
    void SetDrawMode(int duration, int mode, int param);
    bool IsFading() const;

    // In the order in which they came. Those that somebody else has released read as null.
    const std::vector<TObjectPointer<CScriptObject>>& GetSprites() const { return m_sprites; }

    bool m_bAngleLinked = false; // sprites look where they go

private:
    struct Shake
    {
        int type = 0;
        int amplitude = 0;
        int period = 0;
    };

    bool HasMotion() const;
    bool IsOutside(const CScriptObject& sprite) const;
    void Cull();
    void Spawn();
    void StartMotion(CScriptObject& sprite) const;
    void StartLook(CScriptObject& sprite) const;
    void Prefill();

    int m_nAttributes;
    std::vector<TObjectPointer<CScriptObject>> m_sprites;
    int m_nCountdown = -1; // frames to the next sprite
    bool m_bStopped = false;

    Range m_animes;
    Range m_interval{-1, -1};
    Range m_appearX;
    Range m_appearY;
    Rect m_clip;
    Range m_speedX;
    Range m_speedY;
    Range m_speed;
    Range m_angle;
    Range m_zoomX{256, 256};
    Range m_zoomY{256, 256};
    Range m_rotation;
    Range m_rotateSpeed;
    Shake m_shake;
};
