#pragma once

#include "battle/object/BattleMath.h"
#include "battle/object/ObjectTypes.h"
#include "battle/object/SlowCounter.h"
#include "engine/collision/ShapeList.h"
#include "ui/ObjectPointer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class CBattleObject;
class CDressUpMotion;
class CDressUpUnit;
struct CTerm;

// The members of a battle object, by topic. Places and angles are held times 1024 unless pixels or degrees are said.

using BattleObjectPointer = TObjectPointer<CBattleObject>;
using TouchTable = std::array<int, Touch::Count>;
using VectorRates = std::array<int, VectorRate::Count>;

constexpr TouchTable kFloorOnly{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};
constexpr VectorRates kFullRates{100, 100, 100, 100, 100, 100, 100, 100, 100, 100};

// A place in the move data; -1 for none.
struct MoveId
{
    int group = -1;
    int move = -1;
    int entry = -1; // of the move's turns
    int block = -1;

    bool operator==(const MoveId&) const = default;
};

// How a move is changed from outside: the object carries it out when its next frame begins.
struct PendingCommand
{
    enum class Kind
    {
        None = 0,
        GoToEntry = 1,
        StartMove = 2,
        StartUnitMove = 3,
        ChangeMekaGroup = 4,
        Remove = 5,
    };

    Kind kind = Kind::None;
    std::array<int, 3> arguments{};

    // An entry that the move does not have ends the move.
    static PendingCommand GoToEntry(int entry) { return {Kind::GoToEntry, {entry}}; }
    // kKeepValue keeps the running group or move; any other negative number stops the move.
    static PendingCommand StartMove(int group, int move, int entry = 0)
    {
        return {Kind::StartMove, {group, move, entry}};
    }
    // Units only. A negative move stops the move; one that does not exist removes the unit.
    // With a group it is a move of that group, not of the unit's present one.
    static PendingCommand StartUnitMove(int move, int group = -1)
    {
        return {Kind::StartUnitMove, {0, move, group + 1}};
    }
    static PendingCommand ChangeMekaGroup(int group) { return {Kind::ChangeMekaGroup, {group}}; }
    static PendingCommand Remove() { return {Kind::Remove}; }

    explicit operator bool() const { return kind != Kind::None; }
};

// The move that runs and its clock. A tick is one update; a move frame lasts as many ticks as the slow motion says.
struct ObjectMove
{
    MoveId running;
    MoveId previous; // at the start of this frame
    MoveId parents;  // the parent's, when the running block began
    PendingCommand command;

    int gameFrames = 0;  // ticks since it was made
    int groupFrames = 0; // move frames since the group, the move and the block began
    int moveFrames = 0;
    int blockFrames = 0;

    int ticksPerFrame = 1;
    int ticksLeft = 0; // 0 on the tick that begins a move frame
    int speedDivisor = 1;
    int slowRate = 100; // percent of the battle's slow motion that it feels
    int slowEffect = 0;
    bool isScreenStopRunning = false;

    // While either is above 0 the move stands still. They count move frames.
    int holdFrames = 0; // after it hit or was hit
    int secondHoldFrames = 0;

    int countdown = -1; // for units; counts move frames down to 0
    int generalValue = 0;
    int generation = 0; // how many of its makers were made in the same frame
};

struct ObjectPlace
{
    // Where position events put it: base + offset, and the scatter while it has a radius.
    Vector3 base;
    Vector3 currentBase;
    int referencePoint = 0; // of the followed object
    Vector3 offset;         // also where a coordinate move has got to
    int moveFromPoint = 0;
    int moveToPoint = 0;
    Vector3 scatter;
    int scatterRadius = 0; // pixels

    Vector3 targetPoint;
    Vector3 firingPoint; // of the object that it fired last

    Vector3 previous;                     // at the end of the last move frame
    int distanceMoved = 0;                // in that frame, along the ground
    int minimumHeight = kNoMinimumHeight; // pixels
    int priorityBase = 0;
};

// A direction that turns towards base + correction.
struct Turning
{
    int angle = 0;
    int base = 0;
    int correction = 0;
    int speed = kUnlimitedTurn; // ten times the angle of one tick
    int defaultSpeed = kUnlimitedTurn;
    CSlowCounter slowCounter;

    void SetSpeed(int value) { speed = defaultSpeed = value; }
};

struct ObjectFacing
{
    Turning sprite;
    Turning attack; // where a model aims
    bool hasAttackAngle = false;
    int rotation = 0;    // on top of the sprite's direction
    int spriteAngle = 0; // 65536 to a turn; 0 unless the sprite is one that is drawn turned
    int attackDirection = kKeepValue;
    // What a direction event without a term of its own goes by: for the sprite, and for the vector. May be null.
    std::array<std::shared_ptr<const CTerm>, 2> terms;
};

// What is left of a move's speed when it ends.
struct PostMoveInertia
{
    static constexpr std::uint32_t kAppliesAtBlockStart = 0x4;

    bool isOn = false;
    int minSpeed = 0;
    int maxSpeed = 4 * kFixedOne;
    int minGravity = 0;
    int maxGravity = 99999;
    std::uint32_t flags = 1;
};

struct ObjectVectors
{
    Turning direction;
    int speed = 0;
    int jumpPower = 0;
    int homingJumpPower = 0;
    int mass = 0; // percent of the usual gravity
    int inertia = 0;
    int gravityOffFrames = 0;
    VectorRates rates = kFullRates;
    PostMoveInertia postMoveInertia;
};

// What one movement step ran into.
struct ContactSet
{
    std::uint32_t flags = 0;                  // Contact bits
    std::vector<BattleObjectPointer> objects; // in the order of their creation; those that are gone read as null

    void Add(CBattleObject& object);
    void Clear();
    CBattleObject* Find(ObjectType type) const;
    // With Contact::Object in the mask, objects of that type count.
    bool Meets(std::uint32_t mask, ObjectType type) const;
};

struct ObjectContact
{
    TouchTable rules = kFloorOnly;
    ContactSet touching;
    ContactSet overlapping;
    int groundValue = 0;
    int groundAttribute = 0;

    // Around the object's own place, y upwards. Whoever writes the body calls OnShapesChanged.
    collision::CShapeList bodyShapes;
    collision::CShapeList frameShapes;
    int bodyHeight = 0;        // pixels
    int attackShapeScale = -1; // below 0: as it is drawn
    // Around all that it can be hit in. Hit tests find it when they need it; it holds for one pose in one frame.
    std::optional<Rect> hurtBounds;
};

// A shaking of the picture that fades away.
struct Quake
{
    enum Mode : std::uint32_t
    {
        Random = 0x1,
        Right = 0x2,
        Left = 0x4,
        Up = 0x8,
        Down = 0x10,
        CircleRight = 0x20,
        CircleLeft = 0x40,
        Angled = 0x80,
    };

    int duration = 0;
    int framesLeft = 0;
    std::uint32_t mode = 0;
    int amplitude = 0; // pixels
    int period = 0;
    int angle = 0; // degrees

    int counter = 0;
    bool swingsBack = false;
    Point from; // 256 to 1
    Point to;

    // One tick; the offset in pixels.
    Point Step();
};

// The sprite itself, its pattern, the draw mode and its parameter are those of CObject.
struct ObjectLook
{
    static constexpr int kNoPattern = -1;
    static constexpr int kMissingPattern = -2; // the sprite has no such frame

    bool isVisible = true;
    int spriteGroup = 0;
    int anime = 0;
    int frame = 0;
    std::uint32_t spriteFlags = 0; // mirror bits of the pattern

    Point scale{kFullScale, kFullScale};     // by events
    int slowScaleY = 100;                    // percent; shrinks in slow motion
    Point bodyScale{100, 100};               // percent
    Point drawScale{kFullScale, kFullScale}; // all of them together

    Flash flash = Flash::None;
    int flashFrames = 0;
    Quake quake;
    Point quakeOffset;
    int shadowDensity = 0;
    bool isSlash = false; // it is the slash of its parent's blow: mirrored and stopped with it
};

struct SlashTrailState
{
    CObjectPointer trail;
    int frames = 0;
    bool isVisible = false;
};

// For objects that are drawn as a layered model.
struct ObjectModel
{
    std::shared_ptr<CDressUpUnit> unit;
    std::shared_ptr<CDressUpMotion> motion; // the one that a move asked for
    int motionGroup = -1;
    int motionNumber = -1;
    int poseKey = -1;
    int time = kFixedOne; // frames
    int previousTime = kFixedOne;
    bool hasRestarted = false;
    PointF offset; // of the point that it turns around

    std::shared_ptr<CDressUpMotion> keptMotion; // the pose in which a phase freezes it
    double keptTime = 0;
    std::array<SlashTrailState, 2> slashTrails;
};

// What the running attack has done to one target.
struct HitEntry
{
    BattleObjectPointer target;
    int hits = 0;
    int wait = 0; // move frames until it can be hit again
    Vector3 position;
};

struct ObjectCombat
{
    int hp = 0;
    int maxHp = 0;
    int recoverableHp = 0; // healing comes out of this
    int recoveryDelay = 60;
    int durability = 0; // as an event last set it

    std::uint32_t protection = 0; // Protection bits
    std::array<int, 3> dodgeWindows{-1, -1, -1};
    int armour = 0; // of the running move, times 100
    int armourHitStopRate = 100;
    int weakPoint = 0;
    int charge = 0;
    int exciteCost = 0;
    int hitLimit = 0;
    int commandSlot = -1; // the equipped command whose skills count

    std::vector<HitEntry> hits;
};

struct ObjectInput
{
    std::uint32_t pressed = 0; // BattleButton bits
    std::uint32_t held = 0;
    int preInput = -1;         // pressed too early, and kept
    int previousPreInput = -1; // the same, in the one frame in which it is handed over
};

// A line that a unit is about to speak.
struct VoiceRequest
{
    int priority = -1; // the lower wins
    int delay = -1;    // move frames
    int category = -1; // of the unit's own voices; with an emotion of -1 a group of the battle voice table
    int emotion = -1;
    int line = -1; // -1: the table chooses
    bool loops = false;
    bool survivesStun = true; // is spoken even when the unit has lost control by then
};

// A colour that throbs over a unit.
struct ColorPulse
{
    int phase = 0;
    int period = 1;
    int low = 0; // 256 = the whole colour
    int high = 0;
    std::uint32_t color = 0;
};
