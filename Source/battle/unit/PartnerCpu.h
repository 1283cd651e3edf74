#pragma once

#include "ui/ObjectPointer.h"

class CMeka;

// Why a heroine calls her partner: the trigger types of the partner list.
namespace SupportKind
{
enum : int
{
    None = -1,
    MoveStart = 0,
    Hit = 1,
    WeakHit = 2,
    Rescue = 4,
    Recoil = 5,
    KnockAway = 6,
    JustGuard = 8,
    Finish = 9,
    Chord = 14,
    Burst = 15,
};
}

// Holds and times the support request that a unit has from its leader. Every unit has one.
class CPartnerCpu
{
public:
    explicit CPartnerCpu(CMeka* owner);

    // False when it is refused.
    bool Start(int kind, int slot, int task, int delay);
    // Every frame of a partner.
    void Update();
    // Forgets the request.
    void Reset();
    void ClearUses() { m_nUses = 0; }
    bool HasRequest() const { return m_nDelay >= 0; }

    TObjectPointer<CMeka> m_opOwner;
    int m_nKind = SupportKind::None;
    int m_nSlot = -1;
    int m_nTask = 0;
    int m_nDelay = -1; // frames until the task starts
    int m_nFrame = 0;
    bool m_bEnabled = true;
    int m_nLockout = 0;
    int m_nUses = 0;             // in this combo
    bool m_bLeaderFreed = false; // its attack has opened the leader's cancel
};
