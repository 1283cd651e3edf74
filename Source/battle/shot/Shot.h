#pragma once

#include "battle/object/BattleObject.h"

// What bullets and lasers share. A shot acts for the unit that fired it, also through other shots, so that its hits
// count as that unit's. It can be hit itself: its hit points are its durability. It ends with its move.
class CShot : public CBattleObject
{
public:
    HitResult ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3& position, int& damage) override;
    void Nokezori(CBattleObject& attacker, CAttack& attack, int reaction) override;

    // As they were when it was fired.
    int GetParentValue() const override { return m_nParentValue; }
    int GetCommandButton() const override { return m_nCommandButton; }
    int GetOwnerValue() const override { return m_nOwnerValue; }
    std::shared_ptr<const CMekaWazaGroup> GetWazaData() const override { return m_wazaData; }

    // These go to its unit.
    int GetChargeValue() const override;
    void AddArmour(int delta) override;
    bool IsPlayerControlled() const override;
    bool IsPartner() const override;

protected:
    // Without `countsForUnit` it knows its unit, but takes no part in that one's attack.
    CShot(const CBattleObjectParam& param, ObjectType type, int teamSlot, bool countsForUnit);

private:
    int m_nParentValue = 0;
    int m_nCommandButton = -1;
    int m_nOwnerValue = -1;
    std::shared_ptr<const CMekaWazaGroup> m_wazaData;
};

// A bullet, or a segment of a laser.
class CTama : public CShot
{
public:
    CTama(const CBattleObjectParam& param, int teamSlot) : CShot(param, ObjectType::Bullet, teamSlot, true) {}

    // A laser checks for its segments.
    bool CheckHits() override { return !IsAttachedToLaser() && CheckOwnHits(); }
};
