#pragma once

#include "battle/shot/Shot.h"

enum class EventKind;

// A chain of segments, which its own effect events fire and which carry its attack. A piercing laser hits all along the
// chain. Any other is cut where it first touches something, and grows again from there.
class CLaser : public CShot
{
public:
    CLaser(const CBattleObjectParam& param, int teamSlot);

    bool CheckHits() override;

    // Segment 0 is the oldest, the tip the newest. Null, or -1, for one that it does not have.
    int AttachObject(CBattleObject& segment);
    int GetAttachedCount() const { return static_cast<int>(m_attached.size()); }
    CBattleObject* GetAttached(int index) const;
    CBattleObject* GetTip() const { return GetAttached(GetAttachedCount() - 1); }
    int IndexOfAttached(const CBattleObject* segment) const;

    void ReleaseFromTip(int count);
    // Forgets a segment that was released.
    void PruneAttached();
    // Lets go of all; they stay until their own moves end.
    void ClearAttached();

    // The direction of a segment in degrees: in a wave that runs along the laser, and in a curl.
    int WaveAngle(int index) const;
    int SpiralAngle(int index) const;

    int m_nAmplitude = 0; // degrees
    int m_nPeriod = 10;   // degrees of the wave from one segment to the next
    Vector3 m_origin;     // where the chain begins while it has no segment; times 1024

private:
    bool CheckPiercing(EventKind kind);
    int FindFirstHit(EventKind kind, int count);
    void CutAt(int index);

    std::vector<BattleObjectPointer> m_attached;
    const bool m_pierces;
};

// Null for null, and for any other object.
inline CLaser* AsLaser(CBattleObject* object)
{
    return object && object->GetType() == ObjectType::Laser ? static_cast<CLaser*>(object) : nullptr;
}
