/*
 * Defines two separate numberings, one for the type of an event and one for what it drives, and
 * the table row that joins them. There are 95 kinds but only 51 types, so several kinds share a
 * type. Code that has a kind goes through GetEventType to learn the type, from which
 * CreateEventObject can make the event.
 */
#pragma once

#include <cstdint>

// Which class an event has, and which work plays it. Unless a line says otherwise, the class of type X is CEventX.
enum class EventType : int
{
    // CreateEventObject answers it with null, and SubEvents gives it for a slot without a row.
    None = -1,
    // From here the numbers are row indexes into the maker table of CreateEventObject, so a type
    // can't be moved or inserted without changing that table too.
    Val = 0,             // CEventVal
    ValDouble = 1,       // CEventVal
    // Types 2 to 5 create identical objects. CEventObject has no type member, so the type has to
    // be known from elsewhere, such as a slot's row.
    ValRandom = 2,       // CEventValRandom
    ValRandomDouble = 3, // CEventValRandom
    ValNoSlow = 4,       // CEventValRandom
    ValNoSlowDouble = 5, // CEventValRandom
    WazaSelect = 6,
    // Pos and PosInvalid share a class but start with terms of different groups.
    Pos = 7,        // CEventTerm
    PosInvalid = 8, // CEventTerm
    PosSpecial = 9,
    Move = 10,
    Height = 11,
    // Angle and VectorAngle start with the same term.
    Angle = 12,       // CEventTerm
    VectorAngle = 13, // CEventTerm
    AngleEx = 14,
    Param = 15, // CEventTerm
    SlipHosei = 16,
    Sprite = 17,
    Motion = 18,
    SpriteYure = 19,
    SpriteAttr = 20,
    Face = 21,
    MultiLockStart = 22,
    MultiLock = 23,
    MultiLockDraw = 24,
    Hit = 25,
    Escape = 26,
    CpuButton = 27,
    Effect = 28,
    Blink = 29,
    SlashEffect = 30,
    // Keeps number 31 occupied, so that Touch and the types after it stay in step with their rows.
    Unused = 31, // no class
    Touch = 32,
    Se = 33,
    Voice = 34,
    ScreenYure = 35,
    ScreenAttr = 36,
    ScreenEffect = 37,
    ScreenLine = 38,
    RadialLine = 39,
    Blur = 40,
    Camera = 41,
    // Its maker also sets the starting window, unlike those of the other term types.
    At = 42, // CEventTerm
    Nokezori = 43,
    Change = 44,
    Status = 45,
    WeakPoint = 46, // CEventVal
    PrecedeInput = 47,
    PartnerAttack = 48,
    ChangeWeapon = 49,
    WazaToolParam = 50,
};

// One more than the last type. It bounds the lookup in CreateEventObject, so a type added at the
// end can't be created until this is raised.
inline constexpr int kEventTypeCount = 51;

// What an event drives. A block has one event group for each kind, a battle object one work slot.
enum class EventKind : int
{
    None = -1,
    // These numbers are unrelated to EventType: Sprite is 0 here but 17 there, so casting one enum
    // to the other gives a wrong type.
    Sprite = 0,
    Motion = 1,
    Scale = 2,
    ScaleX = 3,
    ScaleY = 4,
    ScaleYSlow = 5,
    ScaleBase = 6,
    SpriteYure = 7,
    SpriteAttr = 8,
    Direction = 9,
    DirectionCorrection = 10,
    DirectionSpeed = 11,
    AttackAngle = 12,
    AttackAngleCorrection = 13,
    AttackAngleSpeed = 14,
    Rotation = 15,
    Face = 16,
    MultiLockStart = 17,
    MultiLock = 18,
    MultiLockIndex = 19,
    MultiLockDraw = 20,
    Position = 21,
    PositionInvalid = 22,
    PositionSpread = 23,
    PositionSpecial = 24,
    TargetPoint = 25,
    Move = 26,
    VectorDirection = 27,
    VectorCorrection = 28,
    VectorTurnSpeed = 29,
    Speed = 30,
    JumpPower = 31,
    HomingJump = 32,
    Gravity = 33,
    Mass = 34,
    MinimumHeight = 35,
    Inertia = 36,
    RateMove = 37,
    RateWaza = 38,
    RateRecoil = 39,
    RateMass = 40,
    RateGravity = 41,
    RateFloat = 42,
    RateSearchDash = 43,
    RateInertia = 44,
    RatePushBack = 45,
    RateJump = 46,
    PostMoveInertia = 47,
    Durability = 48,
    Variable = 49,
    ToolParam = 50,
    DodgeWindow = 51,
    Armour = 52,
    ArmourHitStopRate = 53,
    GuardPoints = 54,
    Invincible = 55,
    WeakPoint = 56,
    WeaponHurtArea = 57,
    ChangeWeapon = 58,
    ExciteCost = 59,
    HitMeka = 60,
    HitTama = 61,
    AttackShapeScale = 62,
    Status = 63,
    Escape = 64,
    CpuButton = 65,
    CancelFlag = 66,
    Effect = 67,
    Blink = 68,
    SlashEffect = 69,
    SpriteSlashFlag = 70,
    Charge = 71,
    Touch = 72,
    Se = 73,
    Voice = 74,
    ShadowDensity = 75,
    PriorityCorrection = 76,
    ForceFeedback = 77,
    LaserAmplitude = 78,
    LaserPeriod = 79,
    ScreenZoom = 80,
    ScreenYure = 81,
    ScreenAttr = 82,
    ScreenEffect = 83,
    ScreenLine = 84,
    RadialLine = 85,
    Blur = 86,
    Camera = 87,
    AttackDirection = 88,
    ScreenStop = 89,
    SlowEffect = 90,
    SlowRate = 91,
    PrecedeInput = 92,
    PartnerAttack = 93,
    Change = 94,
};

// One more than Change, the last kind; None is not counted.
inline constexpr int kEventKindCount = 95;

struct EventKindInfo
{
    EventType type;
    std::uint32_t toolColor; // 0xRRGGBB
    const char* name;
};

// The fixed size rejects a definition with too many rows, but not one with too few: the rest would
// be zeroed, which means type Val and a null name.
extern const EventKindInfo EventKindTable[kEventKindCount];

// None for what is no kind.
EventType GetEventType(EventKind kind);
