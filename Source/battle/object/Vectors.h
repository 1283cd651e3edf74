#pragma once

#include "battle/object/BattleMath.h"
#include "battle/object/SlowCounter.h"

#include <cstdint>

class CBattleObject;
class CVectorManager;
struct Recoil;

// One of the movements that add up to the way of a battle object: a speed along a direction that may die down.
// Speeds are pixels a frame and angles degrees, both times 1024. Whoever writes speed or angles calls Recalc.
class CVectorObject
{
public:
    explicit CVectorObject(CVectorManager& manager) : m_manager(manager) {}
    CVectorObject(const CVectorObject&) = delete;
    virtual ~CVectorObject() = default;

    // One tick of a frame that has `ticks` of them.
    virtual void Update(int ticks);
    // Stands still; the direction and the deceleration stay.
    virtual void Reset();
    void Set(int speed, int angle, int elevation);
    // The velocity from speed and angles; here the angle lies in the ground plane.
    virtual void Recalc();

    void SetDeceleration(int deceleration) { m_nDeceleration = deceleration; }
    void SetVelocityY(int velocity) { m_velocity.y = velocity; }
    void CopyFrom(const CVectorObject& other);

    Vector3 m_velocity;
    int m_nSpeed = 0;
    int m_nDeceleration = 0;
    int m_nAngle = 0;
    int m_nElevation = 0;

protected:
    CBattleObject& GetOwner() const;
    bool BeginsFrame() const;
    // What the speed loses in this tick: all of a frame's deceleration on its last one.
    int TakeDeceleration(int ticks);

    CVectorManager& m_manager;

private:
    CSlowCounter m_slowCounter;
};

// To the left or right, and up by its elevation: walking, dashing, being pushed.
class CVectorKey : public CVectorObject
{
public:
    using CVectorObject::CVectorObject;
    void Recalc() override;
};

// Along any angle of the screen: what a move makes the object fly at.
class CVectorWaza : public CVectorObject
{
public:
    using CVectorObject::CVectorObject;
    void Recalc() override;
};

// Falling and being thrown up. Its velocity is its own, not that of a speed.
class CVectorGravity : public CVectorObject
{
public:
    static constexpr int kUsualGravity = 100 * kFixedOne; // half a pixel a frame, each frame

    using CVectorObject::CVectorObject;
    void Update(int ticks) override;

    int m_nGravity = kUsualGravity;

private:
    CSlowCounter m_gravityCounter;
};

// How a unit that was knocked away bounces off a wall.
struct KnockBack
{
    enum Kind : int
    {
        None = 0,
        Reverse = 1,
        Upwards = 2,
        Level = 3,
        Downwards = 4,
        Drop = 5,
    };
    enum Flag : std::uint8_t
    {
        ToAttacker = 0x1,
        ByCombo = 0x2,
    };

    int kind = None;
    std::uint8_t flags = 0;
    int rate = 100;
    // kNoValue leaves each of these out; speeds in pixels.
    int holdFrames = kNoValue;
    int maxSpeed = kNoValue;
    int minSpeed = kNoValue;
    int deceleration = kNoValue;
    const CBattleObject* attacker = nullptr;
};

// The recoil from a hit: keeps its speed for a while, then tends to a target speed.
class CVectorNokezori : public CVectorKey
{
public:
    using CVectorKey::CVectorKey;
    void Update(int ticks) override;

    // For what is no unit: straight along the recoil's direction.
    void Start(const Recoil& recoil);
    // It comes to a stop, however little deceleration it had.
    void SetMinDeceleration();
    void ApplyKnockBack(const KnockBack& knockBack, int comboCount);

    int m_nTargetSpeed = 0; // pixels
    int m_nHoldFrames = 0;

private:
    void TurnBack(int kind);
    void LimitSpeed(const KnockBack& knockBack, int comboCount);
    void FlyToAttacker(const CBattleObject& attacker);
};

// The arc of a jump, which slows down near its top.
class CVectorJump : public CVectorWaza
{
public:
    using CVectorWaza::CVectorWaza;
    void Update(int ticks) override;
    void Reset() override;

    // Speed and elevation from pixels a frame along the ground and upwards.
    void SetComponents(double horizontal, double vertical);

    int m_nVerticalSpeed = 0;
    int m_nInitialSpeed = 0; // upwards
    int m_nHorizontalSpeed = 0;
    int m_nMinGravity = 50;
    int m_nWeight = 100;

private:
    CSlowCounter m_weightCounter;
};
