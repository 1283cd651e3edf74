#pragma once

#include "battle/object/BattleMath.h"
#include "ui/ObjectPointer.h"

class CBattleObject;
class CFile;

// What a battle object aims at: a point, an angle, another object, or simply ahead. Update turns that into a point,
// an angle and two distances. Points and distances are pixels, angles degrees times 1024.
class CAimTarget
{
public:
    enum class State
    {
        Point = 0,
        Angle = 1,
        Unit = 2,
        UnitLevel = 3, // the angle is to the left or right only
        MapObject = 4,
        MapObjectLevel = 5,
        MoveDirection = 6,
        Facing = 7,
        Object = 8,
        ObjectLevel = 9,
        InFront = 10,
        Behind = 11,
    };

    explicit CAimTarget(CBattleObject* owner);

    void Reset();
    // Takes over what the other one aims at.
    void Assign(const CAimTarget& other);

    void SetPoint(int x, int y);
    // Answers the angle times 1024.
    int SetAngle(int degrees, int distance = kUsualDistance);
    // These four ignore null.
    void SetObject(CBattleObject* object);
    void SetObjectHorizontal(CBattleObject* object);
    void SetFrontOfObject(CBattleObject* object);
    void SetBehindObject(CBattleObject* object);
    void SetMoveDirection() { m_state = State::MoveDirection; }
    void SetFacing() { m_state = State::Facing; }

    // Answers m_nAngle.
    int Update();

    // The object is not saved; Reattach finds a unit or map object again once all of them are loaded.
    void Save(CFile& file) const;
    void Load(CFile& file);
    void Reattach();

    State GetState() const { return m_state; }
    // Null when it is gone; it stays while a point or an angle is aimed at.
    CBattleObject* GetTarget() const;

    Vector3 m_point;
    int m_nGroundDistance = 0;
    int m_nScreenDistance = 0;
    int m_nAngle = 0; // base and offset, within one turn
    int m_nBaseAngle = 0;
    int m_nAngleOffset = 0; // degrees
    int m_nDistance = kUsualDistance;

private:
    static constexpr int kUsualDistance = 100;

    void SetTarget(CBattleObject* object, State state, bool keepsId);
    void AimAhead(const CBattleObject& owner, int angle);
    void AimAtObject(const CBattleObject& owner, const CBattleObject& target);

    CObjectPointer m_owner;
    CObjectPointer m_target;
    State m_state = State::Point;
    int m_nTargetId = -1;
};
