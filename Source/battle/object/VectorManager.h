#pragma once

#include "battle/object/Vectors.h"

#include <array>

// The seven movement vectors of a battle object, and its exact position. Each tick it adds them up, each at the rate
// that the object keeps for it, to the displacement that the object then tries to move by. All times 1024.
class CVectorManager
{
public:
    static constexpr int kVectorCount = 7;

    explicit CVectorManager(CBattleObject& owner) : m_owner(owner) {}
    CVectorManager(const CVectorManager&) = delete;

    // One tick of a frame that has `ticks` of them.
    void Update(int ticks);
    void ResetVectors();
    // Recoil and fall become a slide along the ground; the flatter the fall, the faster. `rate` in percent.
    void Slide(int rate);
    // One step from `current` towards `target`: the sharper the turn and the higher the inertia, the smaller.
    Vector3 BlendVelocity(const Vector3& current, const Vector3& target, int inertia);

    // In the order of the members; null for other numbers.
    CVectorObject* GetVector(int index);
    CBattleObject& GetOwner() const { return m_owner; }

    CVectorWaza m_waza{*this}; // by the events of a move
    CVectorKey m_key{*this};   // walking and dashing
    CVectorKey m_searchDash{*this};
    CVectorNokezori m_recoil{*this};
    CVectorGravity m_gravity{*this};
    CVectorKey m_impulse{*this}; // lasts one tick
    CVectorJump m_jump{*this};

    Vector3 m_position;
    Vector3 m_steered;      // key and jump, after inertia
    Vector3 m_moveVelocity; // with the move's vector
    Vector3 m_totalVelocity;
    Vector3 m_displacement;         // of this tick
    Vector3 m_previousDisplacement; // when this frame began

    // Of the displacement. The directions stay while it is 0.
    int m_nGroundLength = 0;
    int m_nLength = 0;
    int m_nGroundDirection = 0;
    int m_nDirection = 0; // on the screen

private:
    Vector3 AddUpOwnMovement(int ticks);
    Vector3 AddUpOutsideForces();
    void SetDisplacement(int ticks);

    CBattleObject& m_owner;
    std::array<CSlowCounter, 3> m_axisCounters;
    int m_nLastTurn = 0; // degrees
};
