#pragma once

#include "battle/object/BattleObjectParam.h"
#include "battle/object/SubSlots.h"
#include "battle/object/WorkOutputs.h"
#include "waza/event/show/EventEffect.h"
#include "waza/event/show/EventWazaSelect.h"

class CLaser;

// Fires bullets, lasers or plain effects: on the first frame of its window and then at its interval. Its sub-events say
// how many, from where, and what they begin with; they run in the event's own time.
class CWorkEffect : public CompositeWorkOf<CEventEffect>
{
public:
    void Attach(const CEventObject& played) override;
    void Start() override;
    bool Update(int frame, int total, int remaining) override;

private:
    // A value, and how much more each object may get by chance.
    struct Spread
    {
        int value = 0;
        int range = 0;

        int Draw() const;
        int DrawFixed() const; // the range counts in pixels or degrees
    };

    // What all objects of one firing share; it stays as it is where the event has no track.
    struct Firing
    {
        int count = 1;
        int maxSegments = 10;
        int fanAngle = 0;
        Spread directionOffset;

        int offsetDirection = 0;
        Spread offsetCorrection;
        Spread offsetDistance;
        Spread offsetHeight;
        Spread scatterRadius;

        Spread scaleX{kFullScale};
        Spread scaleY{kFullScale}; // kNoValue: as x
        Spread slowScaleY{100};
        Spread turnSpeed{kUnlimitedTurn};
        Spread vectorTurnSpeed{kUnlimitedTurn};
        Spread speed;
        Spread jumpPower;
        Spread mass;
        Spread minimumHeight{kNoMinimumHeight};
        Spread inertia;
        Spread durability{100};
    };

    bool IsChain() const;
    CLaser* GetOwnerLaser() const;
    bool MayFire() const;
    int CountSegmentsToFire(CLaser& laser) const;

    void ReadNumber(int slot, int& value) const;
    void Read(int slot, Spread& spread, int unit = 1) const;
    void ReadFiring();
    void ReadStartValues(CBattleObjectParam& param) const;
    void PlayFiringSound() const;
    CBattleObjectParam MakeSharedParam() const;

    void Fire(int count);
    bool ChooseObjects(CBattleObjectParam& param) const;
    void ChoosePlace(CBattleObjectParam& param) const;
    void ChooseDirections(CBattleObjectParam& param, int fanOffset) const;
    int DrawCorrection(int slot, int direction) const;
    void ChooseValues(CBattleObjectParam& param) const;
    bool Create(const CBattleObjectParam& param) const;
    void Remember(CBattleObject& shot) const;
    bool StepThroughLocks() const;

    Firing m_firing;
    int m_nWait = 0; // updates until the next firing
    int m_nMoveGroup = -1;
    int m_nMove = -1;
    CCounter m_angle; // turns from one firing to the next
};

// Keeps one of the object's slash trails going.
class CWorkSlashEffect : public WorkOf<CEventSlashEffect>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

class CWorkWazaSelect : public WorkOf<CEventWazaSelect, MoveChoiceOutput>
{
public:
    bool Update(int frame, int total, int remaining) override;
};
