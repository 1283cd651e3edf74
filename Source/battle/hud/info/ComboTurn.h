#pragma once

#include "ui/Object.h"

#include <vector>

// The plate of one move of a combo trial.
class CComboTurnParts : public CObject
{
public:
    enum class State
    {
        Waiting,
        Matched,
        Missed,
        Completed,
    };

    // `position` is its place in the trial, `slot` the player's command slot.
    CComboTurnParts(int position, int slot, int x, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    void SetMatched();
    void SetMissed();
    void SetCompleted();
    // And then it goes.
    void SlideOut();

    int GetSlot() const { return m_nSlot; }
    State GetState() const { return m_state; }

private:
    int m_nPosition;
    int m_nSlot;
    State m_state = State::Waiting;
    CCounter m_slide;
    bool m_bLeaving = false;
};

// The arrow from one plate to the next.
class CComboTurnArrow : public CObject
{
public:
    enum class State
    {
        Idle,
        Next,
        Stopped,
        Completed,
    };

    CComboTurnArrow(int x, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    void SetNext();
    void SetStopped();
    void SetCompleted();

    State GetState() const { return m_state; }

private:
    State m_state = State::Idle;
    CCounter m_bob;
};

// A combo trial: moves that the player must use in order, within one combo. Doing so is a battle condition; the
// first wrong move ends the trial. A script makes and fills it, the end of the battle deletes it.
class CComboTurn
{
public:
    enum class Outcome
    {
        Running = 0,
        Completed = 1,
        Failed = 2,
    };

    CComboTurn() = default;
    ~CComboTurn() { ReleaseAll(); }
    CComboTurn(const CComboTurn&) = delete;
    CComboTurn& operator=(const CComboTurn&) = delete;

    // By command slot.
    void AddMove(int slot) { m_moves.push_back(slot); }
    // The moves that were added become the trial, in place of an earlier one. Nothing without any.
    void BuildDisplay();
    void ReleaseAll();

    // The player has begun that move as number `index` of her combo. True when it is the one that was due.
    bool Check(int index, int slot);

    Outcome GetOutcome() const { return m_outcome; }
    const std::vector<TObjectPointer<CComboTurnParts>>& GetParts() const { return m_parts; }

    bool m_bVisible = true;

private:
    CComboTurnParts* FindPending(int slot) const;
    void Complete();
    void Fail(int index, int slot);

    std::vector<int> m_moves;
    std::vector<TObjectPointer<CComboTurnParts>> m_parts;
    std::vector<TObjectPointer<CComboTurnArrow>> m_arrows; // each below the plate of its index
    Outcome m_outcome = Outcome::Running;
};

extern std::unique_ptr<CComboTurn> g_comboTurn;
