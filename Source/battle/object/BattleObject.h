#pragma once

#include "battle/object/BattleObjectParam.h"
#include "ui/Object.h"

#include <string>

class CAimTarget;
class CAttack;
class CAttackResultManager;
class CBattleObjectPhase;
class CEventSlots;
class CFile;
class CInputHistory;
class CMekaWazaGroup;
class CObjAlgorithm;
class CUnit;
class CVectorManager;
class CWaza;
class CWorkObject;
class CWorkSlot;
enum class EventKind;
struct AttackMemory;

// Everything that stands on the battle field: units, shots, map objects, coins and, as this class itself, effects.
//
//     CBattleObjectParam param;
//     param.moveGroup = 0;
//     param.move = 42;
//     CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
//
// It plays a move: the events of the running block become works, whose values it takes on every tick. It flies along
// its vectors, runs into others and the floor, and draws a sprite or a layered model. A change event ends the move, and
// with it an object that is no unit. Others change the move through m_move.command.
//
// The position of CObject is in pixels, y upwards; the exact one is in GetVectors(). Main thread only.
class CBattleObject : public CObject
{
public:
    explicit CBattleObject(const CBattleObjectParam& param, ObjectType type = ObjectType::Effect, int teamSlot = 0);
    CBattleObject(const CBattleObject&) = delete;
    ~CBattleObject() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override { m_look.isVisible = true; }
    void Hide() override { m_look.isVisible = false; }
    // Leaves the lists and the teams, and ends its works and slash trails.
    void Release() override;
    // Takes up the events of the present frame without moving on: after a placement, or a command outside Update.
    void Refresh() override;

    // Load fails the file when the record is damaged. The works of the running move are not rebuilt.
    virtual void Save(CFile& file) const;
    virtual void Load(CFile& file);

    // Who it is.

    ObjectType GetType() const { return m_type; }
    bool IsUnit() const { return m_type == ObjectType::Unit; }
    bool IsShot() const { return m_type == ObjectType::Bullet || m_type == ObjectType::Laser; }
    // Counts up with every object that is made.
    std::uint64_t GetSerial() const { return m_nSerial; }
    int GetSide() const;

    bool HasFlag(std::uint32_t flags) const { return (m_nFlags & flags) != 0; } // any of them
    void SetFlag(std::uint32_t flags, bool isOn = true) { m_nFlags = isOn ? m_nFlags | flags : m_nFlags & ~flags; }

    CBattleObject* GetLink(Link link) const { return m_links[static_cast<int>(link)].Get(); }
    void SetLink(Link link, CBattleObject* object) { m_links[static_cast<int>(link)].Set(object); }
    void ClearLink(Link link) { SetLink(link, nullptr); }
    CBattleObject* GetParent() const { return GetLink(Link::Parent); }
    CBattleObject* GetTarget() const { return GetLink(Link::Target); }
    // Itself for a unit; null for what no unit has fired. Always a CMeka.
    CBattleObject* GetOwnerUnit() const { return IsUnit() ? const_cast<CBattleObject*>(this) : GetLink(Link::Owner); }

    // The record of the unit that it is or acts for, and the results that its hits count for. Null when that record
    // is gone.
    CUnit* GetUnitRecord() const { return m_unitRecord.lock().get(); }
    CAttackResultManager* GetAttackResult() const { return m_unitRecord.expired() ? nullptr : m_pAttackResult; }
    // Becomes one of the holders of the record, and gives up the former one. May be null.
    void SetAttackMemory(std::shared_ptr<AttackMemory> memory);
    const std::shared_ptr<AttackMemory>& GetAttackMemory() const { return m_attackMemory; }

    // The move. Each of these answers whether it runs.

    bool SetWazaGroup(int group, int move, int entry);
    bool ChangeWaza(int group, int move, int entry);
    bool SetWaza(int move, int entry);
    bool SetLoopEntry(int entry);
    bool SetBlock(int block);
    void StopWaza();
    // False when the object is gone afterwards.
    bool ExecPendingCommand();
    // The entry that follows the running one; it uses up a repeat of the loop that ends here.
    int TakeNextLoopEntry();
    // The data of the running move; null without one.
    const std::shared_ptr<const CWaza>& GetWaza() const { return m_waza; }
    std::string GetWazaName() const;

    // Its events (WorkSlot.h, EventSlots.h).

    CEventSlots& GetSlots() const { return *m_slots; }
    CWorkSlot& GetSlot(EventKind kind) const;
    // Updates the works of one kind at the move clock; answers the active one, or null.
    CWorkObject* UpdateSlot(EventKind kind, bool stopsAtFirst = true);
    // As of the last update of the kind; null while no move runs.
    CWorkObject* GetActiveWork(EventKind kind) const;
    std::vector<CWorkObject*> GetWorksInWindow(EventKind kind) const;
    // Changes of the move, then partner support, each only while no command is pending.
    void RunChangeEvents();
    // The sprite turns by the way it moves, so the movement comes first.
    bool IsDirectionFirst() const;

    // The steps of Update, for classes with an update of their own.

    // Move clock, battle speed and the pending command. False when the object is gone.
    virtual bool BeginFrame(bool& isHeld);
    void AdvanceMoveClock(int extraTicks = 0);
    void RunPositionEvents();
    virtual void UpdateFree(bool isHeld, bool isDirectionFirst);
    // False when the update ends here: the object is gone, or begins another move and is updated once more.
    virtual bool UpdateFollowing(bool isHeld, bool isDirectionFirst);
    void RunScreenEffectEvents();
    virtual void UpdatePosition();
    void StepAlgorithm();

    // Where it is and where it looks.

    Vector3 GetPosition() const { return {m_nX, m_nY, m_nZ}; }
    int GetCenterY() const { return m_nY + m_contact.bodyHeight / 2; }
    void SetPosition(int x, int y, int z);
    void UpdatePositionFromVectors();
    void UpdateDrawPriority();
    CVectorManager& GetVectors() const { return *m_vectorManager; }
    // For one tick; `speed` times 1024, negative to the left.
    void PushSideways(int speed);

    bool HasPositionEvent() const;
    bool IsPositionBlocked() const;
    bool IsFollowing() const;
    // Only who is followed and where; ReapplyPositionEvents also moves the object there.
    void TakeFollowedPlace();
    void ReapplyPositionEvents();

    int GetDirection() const { return m_facing.sprite.angle; }
    // At once, and it stays so.
    void SetDirection(int angle);
    CAimTarget& GetAim(Aim aim) const;
    CInputHistory& GetInputHistory() const { return *m_inputHistory; }

    // Of the last movement step; `mask` has Contact bits, and with Contact::Object only objects of `type` count.
    bool IsTouching(std::uint32_t mask, ObjectType type) const { return m_contact.touching.Meets(mask, type); }
    bool IsOverlapping(std::uint32_t mask, ObjectType type) const { return m_contact.overlapping.Meets(mask, type); }
    CBattleObject* GetTouchPartner(ObjectType type) const;
    bool IsOnScreen() const;

    // Its look and its shapes, which lie around its own place with y upwards.

    virtual void UpdateSpriteFrame();
    // Its picture is the mirror picture of another direction. Models are never mirrored so.
    bool IsSpriteMirrored() const;
    // The sprite of a group of the sprite table; none for a negative one.
    void SetSpriteGroup(int group);
    // `sources` (ShapeSource bits) is for models, `pattern` for sprites.
    collision::CShapeList GetFrameShapes(int pattern, int channel, bool rotates, int sources = ShapeSource::All) const;
    // What it stands and pushes with. Kept until the next change of its pose.
    const collision::CShapeList& GetHitShapes() const;
    const Rect& GetHitBounds() const;
    collision::CShapeList GetRotatedBodyShapes() const;
    void OnShapesChanged();

    bool HasDressUpModel() const; // with a motion
    // Poses the model by a motion of the motion table; `time` is frames times 1024.
    void ShowMotion(int group, int number, int poseKey, int time);
    void SetModelScale(double bodyScale, double scale, double ownScale = 0);
    void SetModelTime(double frames);
    // 65536 to a turn; 0 for one that stands upright.
    int GetModelAngle() const;
    void KeepMotionCopy();
    void DropMotionCopy();

    void SetFlash(Flash flash, int frames);
    // False, and nothing is written, without a flash.
    bool GetFlashColor(std::uint32_t& mode, int& color) const;
    void SetQuake(int duration, std::uint32_t mode, int amplitude, int period, int degrees);
    CBattleObjectPhase& GetPhase() const { return *m_phase; }
    void ReleaseSlashTrails();
    virtual void DrawShadow(CSurface& target, int x, int y);

    // Fighting.

    void SetHp(int hp, bool isQuiet = false);
    // Heals only out of the recoverable hit points.
    void AddHp(int delta, bool isQuiet = false);
    void AddRecoverableHp(int amount);
    bool IsDead() const { return m_combat.hp < 1; }
    // 0 only when it is dead.
    int GetHpPercent() const;

    // Entries stay where they are until the next one is added or the list is pruned.
    HitEntry& AddHitEntry(CBattleObject& target);
    HitEntry* FindHitEntry(const CBattleObject& target);
    // For shots, or for units and map objects.
    void ResetHitCounts(bool ofShots);
    void PruneHitList();

    // After all objects have moved: its attacks try to hit. True when one touched something.
    virtual bool CheckHits() { return false; }
    virtual HitResult ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3& position, int& damage);
    virtual void Nokezori([[maybe_unused]] CBattleObject& attacker, CAttack&, [[maybe_unused]] int reaction) {}
    virtual void EndHitReaction() {}
    virtual bool OnDestroyed([[maybe_unused]] CBattleObject& attacker) { return true; }

    // Voices. The requests answer null when they are turned down.

    bool IsVoiceEnabled() const;
    // A line of the unit's own table.
    VoiceRequest* RequestVoice(int priority, int delay, int category, int emotion, int line, bool stopsCurrent,
                               bool loops = false);
    // A voice of the battle voice table.
    VoiceRequest* RequestListedVoice(int priority, int delay, int group, int number, bool stopsCurrent,
                                     bool loops = false);
    // -1 without a unit.
    int GetOwnerVoiceChar() const;

    // The commands that a script has lined up for it.

    CObjAlgorithm& AddAlgorithm();
    // -1 without such a command, 1 when it is done at once, else 0.
    int StartAlgorithm(int index);
    CObjAlgorithm* GetNextAlgorithm() const;
    void ClearAlgorithms();
    bool IsScriptDriven() const;

    // Back to how it began. ResetState leaves hit points, move, position and sprite alone.

    virtual void ResetState();
    void ResetScaleY();
    void ResetDirection();
    void ResetFollowing();
    void ResetCoordinateMove();
    void ResetVector();
    void ResetVectorRates();
    void ResetPostMoveInertia();
    void ResetQuake();
    void ResetDrawMode();
    virtual void ResetTouchTable();
    void ResetAttackState();

    // What anybody may ask, and mostly units know better.

    bool IsHeld() const;
    bool IsLaser() const; // or something that one has made
    bool IsAttachedToLaser() const { return HasFlag(ObjectFlag::OnLaser); }
    bool IsManuallyControlled() const { return IsPlayerControlled() && !IsScriptDriven(); }
    virtual bool IsGrounded() const { return HasFlag(ObjectFlag::Grounded); }
    virtual bool IsDown() const { return false; }
    virtual bool IsPlayerControlled() const { return false; }
    virtual bool IsMainPlayer() const { return false; }
    virtual bool IsPartner() const { return false; }
    virtual bool IsHeroine() const;
    virtual bool HasLockOnPenalty() const { return false; }
    virtual bool HasGroupLockOnPenalty() const { return false; }
    virtual bool IsPartnerAttacking() const { return false; }
    virtual bool IsPartnerPromptShown() const { return false; }
    virtual bool HasBossFlag() const { return false; }
    virtual bool IsInWaza() const { return false; }
    virtual bool IsFaceOverridden() const { return false; }
    virtual bool CanReflect() const { return false; }
    virtual bool IsUncontrollable() const { return false; }
    // Its record has the flag with which a dead unit no longer counts.
    virtual bool IsTransient() const { return false; }
    // Others cannot push it aside.
    virtual bool IsImmovable() const { return IsShot(); }

    virtual int GetInertia() const { return m_vectors.inertia; }
    virtual int GetParentValue() const { return 0; }
    virtual int GetCommandButton() const { return -1; }
    virtual int GetOwnerValue() const { return -1; }
    virtual std::shared_ptr<const CMekaWazaGroup> GetWazaData() const { return nullptr; }
    virtual int GetChargeValue() const { return m_combat.charge; }
    virtual int GetWazaGroup() const { return m_move.running.group; }
    virtual int GetPriorityBonus() const { return 0; }
    virtual int GetLockOnPenalty() const { return 0; }
    virtual int GetMoveSpeedRate() const { return 100; }
    // Percent of the speed that its own moves ask for, or that of its shots.
    virtual int GetAttackSpeedRate([[maybe_unused]] bool ofShots) const { return 100; }
    // The other unit of its pair.
    virtual CBattleObject* GetPartnerObject() const { return nullptr; }
    // False without one.
    virtual bool GetColorPulse(ColorPulse&) const { return false; }

    // What it is told.

    virtual void SelectWaza([[maybe_unused]] int number) {}
    virtual void AddArmour([[maybe_unused]] int delta) {}
    virtual void ChangeMekaGroup([[maybe_unused]] int group) {}
    // At the start of a block, when the move has asked for it.
    virtual void ApplyPostMoveInertia() {}
    // Once a move frame.
    virtual void OnFrameTick() {}
    virtual void OnLanded() {}
    virtual void OnLeftFloor() {}
    virtual void OnWallReflect() {}
    // At the end of the movement step.
    virtual void OnMoved() {}
    // Its move was stopped before it had ended.
    virtual void OnWazaStopped() {}
    // The move has ended or does not exist. False ends the object.
    virtual bool OnMoveFailed() { return false; }
    // Something that it has fired has been released, or the unit itself.
    virtual void OnOwnObjectRemoved() {}
    // A phase has let it vanish in a real fight.
    virtual void OnVanished() {}
    // A phase has ended while it has a lock-on penalty.
    virtual void RestartLockOnPenalty() {}

    // The speaking side of a unit.

    // It has a voice, and the player has not switched it off.
    virtual bool HasVoice() const { return false; }
    virtual int GetVoiceChar() const { return -1; }
    // Where the sound of its present line is kept; null for what cannot speak.
    virtual CObjectPointer* GetVoiceHolder() const { return nullptr; }
    // Plays the line and keeps its sound there.
    virtual void Speak(const VoiceRequest&) {}

    int m_nTeamSlot;
    std::uint32_t m_nFlags = ObjectFlag::Grounded;

    ObjectMove m_move;
    ObjectPlace m_place;
    ObjectFacing m_facing;
    ObjectVectors m_vectors;
    ObjectContact m_contact;
    ObjectLook m_look;
    ObjectModel m_model;
    ObjectCombat m_combat;
    ObjectInput m_input;
    VoiceRequest m_voiceRequest;

    std::vector<std::unique_ptr<CObjAlgorithm>> m_algorithms;
    int m_nAlgorithm = -1; // the running one

    std::weak_ptr<CUnit> m_unitRecord;
    CAttackResultManager* m_pAttackResult = nullptr; // belongs to that record

protected:
    virtual void DrawSprite(CSurface& target, int x, int y);
    virtual void DrawModel(CSurface& target, int x, int y);
    // Its own place on the target, shaken.
    Point GetDrawPoint(int x, int y) const;

    void DrawPattern(CSurface& target, Point place, std::uint32_t mode, int param) const;
    bool IsSpriteRotating() const;

    // Picks the pattern of the sprite's frame for its direction; false when there is none.
    bool ChooseSpritePattern();
    // The hit check of an object that attacks with its own shapes.
    bool CheckOwnHits(bool againstShots = true);
    // For what simply breaks: takes the hit points, and calls OnDestroyed when they were the last.
    HitResult LoseHp(int damage, CBattleObject& attacker);
    // What a shot or a coin takes over from the object that fired it, as far as the results of attacks go.
    void InheritAttack(const CBattleObject& parent);
    // The second look that a follower takes at its changes, after it has moved. False when a command has run.
    bool RunLateChanges();

private:
    void TakeParam(const CBattleObjectParam& param);
    void InheritFrom(CBattleObject& parent);
    void LeaveLists();

    bool RunCommand(const PendingCommand& command);
    bool StartWaza(int group, int move, int entry);
    bool StartCommandedMove(int group, int move, int entry);
    void RestartMoveCounts();
    void ClearWorks();
    void PassMoveFrame();
    void RunMoveEvents(bool isDirectionFirst);
    void RunSpriteEvents();
    void RefreshSprite();
    void TickVoice();
    void FinishUpdate();
    void StartNextAlgorithms();
    void ResetAims();

    void UpdateFacing();
    void UpdateVectorDirection();
    void UpdateDrawScale();
    void UpdateAttackPose();
    void UpdateSlashTrails();
    void MeasureBodyHeight();
    void AddBlades(Point place);
    Point GetShapeScale(int channel) const;

    const ObjectType m_type;
    const std::uint64_t m_nSerial;
    std::array<BattleObjectPointer, kLinkCount> m_links;
    const int m_nRemoveMargin;

    std::shared_ptr<const CWaza> m_waza;
    std::shared_ptr<const CWaza> m_playedWaza; // the one that the works are of
    const std::unique_ptr<CEventSlots> m_slots;
    const std::unique_ptr<CVectorManager> m_vectorManager;
    const std::unique_ptr<CInputHistory> m_inputHistory;
    std::array<std::unique_ptr<CAimTarget>, kAimCount> m_aims;
    std::unique_ptr<CBattleObjectPhase> m_phase;
    std::shared_ptr<AttackMemory> m_attackMemory;
    CObjectPointer m_shadow;
    bool m_isAlgorithmDone = false; // the next one starts in the next frame
    bool m_isWithheld = false;      // not drawn: the unit that it follows is about to change its move

    // The copy that ShowMotion has made last, and the angle that SetModelTime has added to the model's root.
    std::shared_ptr<CDressUpMotion> m_shownMotion;
    std::pair<int, int> m_shownMotionId{-1, -1};
    int m_nRootAngle = 0;

    // Of the sprite, when its body shapes and height were last taken.
    struct ShapeKey
    {
        const CAnime* sprite = nullptr;
        int pattern = ObjectLook::kNoPattern;
        std::uint32_t flags = 0;
        Point scale;
        int angle = 0;

        bool operator==(const ShapeKey&) const = default;
    };
    ShapeKey m_shapeKey;
    const CAnime* m_measuredSprite = nullptr;
    mutable collision::CShapeList m_hitShapes;
    mutable Rect m_hitBounds;
    mutable bool m_hasHitShapes = false;
};
