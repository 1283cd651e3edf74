#pragma once

#include <array>
#include <memory>
#include <vector>

class CFile;

// What a condition waits for. Whoever reports it passes the values named here; P and Q are the condition's own.
namespace BattleCondition
{
enum : int
{
    StepsPassed = 0,           // battle steps: at least P
    Countdown = 1,             // its new value: P
    UnitHp = 2,                // id P, percent: at most Q
    UnitRemoved = 3,           // id P, like the next ones
    UnitDown = 4,              //
    UnitDefeated = 5,          //
    AllEnemiesDefeated = 6,    // nothing
    EnemiesLeft = 7,           // on the field and to come: at most P
    UnitMotionA = 8,           // id P, like the next ones
    UnitMotionB = 9,           //
    ComboEnded = 10,           //
    UnitNear = 11,             // id P; at most Q pixels from the player
    UnitFar = 12,              // id P; at least Q pixels
    MoveUsed = 13,             // id P, move Q
    ComboReached = 14,         // id P, attacks: at least Q
    GroundHitsReached = 15,    // id P, hits: at least Q
    ComboTrialDone = 16,       // nothing
    UnitInRange = 17,          // id P; inside range Q of the map
    MapObjectHp = 18,          // id P, percent: at most Q
    MapObjectDestroyed = 19,   // id P
    MapObjectDestroyedBy = 20, // id P, id of the unit Q
    MapObjectsLeft = 21,       // at most P
    Unreported = 22,
    Count = 23,
};
}

// The conditions that decide a battle, and the events that several of them make up. Scripts register them, the battle
// reports what happens, the battle modes read the outcome. Of several the one with the lowest order counts.
class CBattleEventManager
{
public:
    struct Condition
    {
        int id = 0;
        int order = 0;
        int type = 0;    // BattleCondition
        int first = 0;   // P
        int second = 0;  // Q
        int result = -1; // frames from it to the end of the battle; -1: it ends none
        bool isMet = false;
    };

    struct Event
    {
        int id = 0;
        int order = 0;
        int result = -1;
        std::array<int, 6> conditions{}; // ids; -1 none
    };

    enum class State
    {
        Open = 0,
        ByCondition = 1,
        ByEvent = 2,
    };

    void AddCondition(int id, int order, int type, int first, int second, int result);
    void AddEvent(int id, int order, int result, const std::array<int, 6>& conditions);
    void RemoveCondition(int id);
    // It is not met any more.
    void ResetCondition(int id);
    void ResetState();
    void Clear();

    // Something has happened. Nothing is checked in scenes and walks.
    void CheckCondition(int type, int a = 0, int b = 0);

    // Of a condition or an event.
    bool IsSuccess(int id) const;
    State GetState() const { return m_state; }
    // Of what has decided the battle; -1 while it is open.
    int GetResult() const;
    int GetDecidingId() const;
    // Null without one.
    const Condition* GetFirstMetCondition() const;
    const Event* GetSuccessEvent() const;

    void Save(CFile& file) const;
    // The file has failed when it is damaged.
    void Load(CFile& file);

private:
    int FindCondition(int id) const;
    bool IsFulfilled(const Event& event) const;
    int FindSuccessEvent() const;
    void Meet(int index);

    std::vector<Condition> m_conditions;
    std::vector<Event> m_events;
    State m_state = State::Open;
    int m_nFirstMet = -1;
    int m_nSuccessEvent = -1;
};

// There while battles are played (InitBattleMode).
inline std::unique_ptr<CBattleEventManager> m_lpBattleEventManager;

// CheckCondition for whoever may run without the manager.
void ReportBattleCondition(int type, int a = 0, int b = 0);
