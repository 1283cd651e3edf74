#pragma once

#include "battle/motion/MotionNo.h"
#include "ui/ObjectPointer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class CBattleObject;
class CExciteGaugeData;
class CMeka;
class CMekaWazaGroup;
class CPartnerCpu;
class CWeakPoint;
struct ReflectInfo;

// The members of a battle unit, by topic.

namespace ControlType
{
enum : int
{
    Unset = -1,
    Player = 0,
    Partner = 1,
    Computer = 2,
};
}

// What the player's three buttons do; the same bits as BattleButton::A, B and C.
namespace UnitButton
{
enum : std::uint32_t
{
    Second = 0x100,
    Attack = 0x200,
    Guard = 0x400,
};
}

// What may cut the running move short. Move files hold the numbers; all others mean closed.
namespace CancelState
{
enum : int
{
    Closed = 0,
    Free = 1,
    FreeForCpu = 2,
    Specials = 5, // the double-tap commands
};
}

// The two chains of the attack button, as bits.
namespace Chains
{
enum : int
{
    None = 0,
    Ground = 1,
    Air = 2,
    All = Ground | Air,
};
}

// Command slots 0 to 5 and 8 to 13.
constexpr bool IsChainSlot(int slot)
{
    return (slot >= 0 && slot <= 5) || (slot >= 8 && slot <= 13);
}

// Of the voice table: what a unit says when it acts.
namespace VoiceCategory
{
enum : int
{
    Relieved = 0, // by her partner
    Dodges = 5,
    JustGuard = 16,
};
}

namespace ChargeState
{
enum : int
{
    None = 0,
    Charging = 1,
    Charged = 2,
    Released = 3,
};
}

// How a unit takes a hit.
namespace ReactionKind
{
enum : int
{
    None = 0,
    Hit = 1,
    Break = 2, // on the full weak point
    Guarded = 3,
    Armoured = 4,
    Light = 5,
    GuardSpecial = 6,
    WeakHit = 7, // on an open weak point
    Never = 8,   // the unit group does not react at all
};

constexpr bool IsOnWeakPoint(int kind)
{
    return kind == Break || kind == WeakHit;
}
} // namespace ReactionKind

// The reaction that a hit asks for; the battle manager's next update starts it.
namespace MotionRequest
{
enum : int
{
    None = 0,
    Recoil = 1,
    KnockAway = 2,
    Down = 3,
    Guard = 4,
};
}

namespace LibidoState
{
enum : int
{
    Ready = 0,
    Attacking = 1,
    Charging = 2,
};
}

// Indexes of CMeka::m_nArmour.
namespace ArmourLayer
{
enum : int
{
    Skill = 0,     // while a technique runs
    Move = 1,      // from the move's events
    WakeUp = 2,    // wears off by itself
    Permanent = 3, // grows back
    Count = 4,
};
}

// Bits of MekaStatusData::flags.
namespace MekaFlag
{
enum : std::uint32_t
{
    Elite = 0x4,
    FixedWalk = 0x20,
    NoCharge = 0x40,
    Small = 0x100,
    Boss = 0x200,
    Heavy = 0x400,
    NoReaction = 0x800,
    NoSparks = 0x1000,
};
}

// Bits of the flags of a move record.
namespace WazaFlag
{
enum : std::uint32_t
{
    NotTotalled = 0x1,
    Chains = 0x4,
    BreaksChain = 0x8,
    Repeats = 0x10,
    KeepsFacing = 0x20,
    NoExcite = 0x40,
    Finisher = 0x80,
};
}

// Who steers the unit, and what it has been told.
struct MekaControl
{
    int m_nControlType = ControlType::Unset;
    int m_nInputSource = 0;   // its player slot: 0 reads the first controller, any other the second
    int m_nWeaponListNo = -1; // its row of the command-slot table

    // Carried out by the act step.
    int m_nRequestedMotion = MotionNo::None;
    int m_nPendingWaza = -1;
    int m_nNextCommand = -1;

    // Pressed and held while a hit-stop freezes it, and the commands that came of it.
    std::uint32_t m_nBufferedBits = 0;
    std::uint32_t m_nBufferedDir = 0;
    std::vector<int> m_commandBuffer;
    int m_nGuardWindow = 0; // frames in which a hit would be a just guard

    // An attack is coming; forgotten at the end of each update.
    bool m_bAttackWarning = false;
    int m_nWarningPriority = 0;                    // the lower wins
    std::uint32_t m_nWarningKinds = 0;             // of the dodge event
    int m_nCounterAngle = 0;                       // degrees; where to dodge
    TObjectPointer<CBattleObject> m_opClaimTarget; // the attacker
};

// Its motion, and the attack move that runs. The moves of the motion states do not count as one.
struct MekaMove
{
    int m_motionNo = MotionNo::Stand;
    int m_nAnimKey = -1; // a walk motion of the unit group

    int m_nWazaNo = -1; // entry of the unit group's move records
    std::shared_ptr<const CMekaWazaGroup> m_pWazaData;
    int m_nWazaGroup = -1;
    int m_nWazaFrames = -1;
    int m_nCancelState = CancelState::Free;
    bool m_bCancelHold = false; // by the cancel event
    int m_nChargeState = ChargeState::None;
    CObjectPointer m_opChargeEffect;
    int m_nSlotItem = -1;                   // shown in place of its weapon
    std::array<int, 2> m_ownWeapon{-1, -1}; // what it had in the two weapon slots before that
    int m_nAlternateForm = 0;

    int m_nInertia = 0;
    int m_nFlyHeight = 0;
    int m_nAirFrames = 0;
    int m_nAirActions = 0;
    int m_nAirActionMax = 1;
};

struct MekaReaction
{
    // m_nDownTimer.
    static constexpr int kReadyForRemoval = -999;
    static constexpr int kRemoveAtOnce = -998;

    int m_nMotionRequest = MotionRequest::None;
    int m_nStunFrames = 0;
    int m_nHitRepeat = 0;    // repeated attacks that it has taken in this combo
    bool m_bAltDown = false; // face down
    int m_nRecoverFrames = 0;
    int m_nSlowExempt = 0;
    std::shared_ptr<ReflectInfo> m_spReflect; // how it bounces off walls
    int m_nReflectCount = 0;

    int m_nDownTimer = 0;
    int m_nDefeatCount = 0;
};

struct MekaGauges
{
    std::shared_ptr<CExciteGaugeData> m_spExcite;
    std::shared_ptr<CWeakPoint> m_spWeakPoint;
    int m_nForce = 0;
    int m_nForceStocks = 0;
    std::array<int, ArmourLayer::Count> m_nArmour{};
    int m_nArmour4Max = 0;
    int m_nArmour4Delay = 0;
    int m_nDefence = 0; // hundredths of a percent
};

// A heroine and her partner.
struct MekaPair
{
    static constexpr int kLibidoCharge = 3600000;
    static constexpr int kLibidoPerPoint = 500;
    // m_nPriorityBonus of a partner.
    static constexpr int kBehindLeader = -10;
    static constexpr int kInFrontOfLeader = 10;

    TObjectPointer<CMeka> m_opPartner; // the other of the two
    bool m_bPartnerSide = false;
    std::shared_ptr<CPartnerCpu> m_spPartnerCpu;
    bool m_bPartnerAttacking = false;
    int m_nPartnerAttacks = 0; // in this combo
    int m_nPriorityBonus = 0;

    bool m_bPartnerPrompt = false;
    int m_nPartnerPromptKind = -1;
    int m_nPartnerPromptPos = 0;
    int m_nPartnerPromptLen = 0;

    int m_nLibidoState = LibidoState::Ready;
    int m_nLibidoTimer = 0;
};

// An expression in place of the motion's own: eyes, mouth and lashes.
struct MekaFace
{
    bool m_bFaceOverride = false;
    int m_nFaceAttr2 = -1;
    int m_nFaceAttr3 = -1;
    int m_nFaceAttr4 = 1;
};

// The clip that a motion state shows on the model.
struct DisplayClip
{
    int group = -1; // of the motion table
    int item = -1;
    int start = -1;
    int time = 1024;

    bool operator==(const DisplayClip&) const = default;
};
