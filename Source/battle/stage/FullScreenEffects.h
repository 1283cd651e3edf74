#pragma once

#include "ui/Object.h"

#include <cstdint>
#include <memory>

// The effects that fill the screen behind the fighters. CScreenEffectManager makes them; Close starts the end of one,
// after which it releases itself. Angles count 65536 a turn.
class CFullScreenEffect : public CObject
{
public:
    using Picture = std::shared_ptr<CSurface>;

    void Update() override;
    // Fades out.
    void Close() override;
    bool IsClosing() const { return m_isClosing; }

    void SetAngle(int angle) { m_nAngle = angle & 0xFFFF; }
    int GetAngle() const { return m_nAngle; }

protected:
    CFullScreenEffect();

    virtual void Scroll() = 0;
    // The picture over the whole screen, turned about its centre; both moved by `offset`.
    void DrawTurned(CSurface& target, const Picture& picture, Point offset, int angle, std::uint32_t mode,
                    int strength) const;

    bool m_isClosing = false;

private:
    int m_nAngle = 0;
};

// Streaks that rush past.
class CSpeedEffect final : public CFullScreenEffect
{
public:
    CSpeedEffect(Picture base, Picture streaks, int angle, int speed);

    void Draw(CSurface& target, int x, int y) override;
    // It goes without fading.
    void Close() override { m_isClosing = true; }

    int m_nSpeed;

private:
    void Scroll() override;

    Picture m_base;
    Picture m_streaks;
};

// A floor and a ceiling of a texture that run towards the horizon, over a base picture.
class CFloorEffect : public CFullScreenEffect
{
protected:
    // `depth`: how far the texture reaches from the viewer to the horizon.
    CFloorEffect(Picture base, Picture texture, int depth);

    // The floor as it lies now, in the lower half of a small picture; null without a texture.
    const Picture& PaintFloor();

    Picture m_base;

private:
    Picture m_texture;
    Picture m_floor;
    const int m_nDepth;
};

class CFlameEffect final : public CFloorEffect
{
public:
    CFlameEffect(Picture base, Picture texture, int angle, int speedX, int speedZ);

    void Draw(CSurface& target, int x, int y) override;

    int m_nSpeedX;
    int m_nSpeedZ;

private:
    void Scroll() override;
};

class CExplosionEffect final : public CFloorEffect
{
public:
    CExplosionEffect(Picture base, Picture texture, Picture overlay, int speed);

    void Draw(CSurface& target, int x, int y) override;

    int m_nSpeed;

private:
    void Scroll() override { m_nX -= m_nSpeed; }

    Picture m_overlay;
};
