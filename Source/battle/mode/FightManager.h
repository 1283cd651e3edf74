#pragma once

#include "battle/rule/BattleManager.h"

// A fight that is won or lost. It brings the encounters, waits until the conditions have decided it, lets some
// frames pass, shows what was earned, and then gives way to a script battle.
class CFightManager : public CBattleManager
{
public:
    void Update() override;
    // Ends the battle, too (ReleaseBattle).
    void Release() override;
    void EndBattle() override;
    bool SkipResult() override;
    bool IsDecided() const override { return m_isDecided; }

protected:
    // Makes the units on the field ready to fight; the last step of a constructor.
    void BeginFight();

    // One frame while the fight is open. Answers the frames until its end; -1 while it goes on.
    virtual int Decide();
    // Each frame after the result, until the popups have gone.
    virtual void AfterResult();

private:
    enum class State
    {
        Fighting,
        Ending,
        Over,
    };

    int GetDelayOfCondition();
    void ShowResult();
    bool HasEnded();
    void TakeControls();

    State m_state = State::Fighting;
    int m_nWaitFrames = 0;
    bool m_isResultShown = false;
    bool m_isDecided = false;
};

// A fight of the story.
class CAdvBattle final : public CFightManager
{
public:
    CAdvBattle();

    // It stands still under menus.
    void Update() override;
    void Release() override;

private:
    int Decide() override;
};

// A stage of the stage challenge, which has a result screen of its own.
class CCheckerBattle final : public CFightManager
{
public:
    CCheckerBattle();

    void EndBattle() override;

private:
    int Decide() override;
    void AfterResult() override {}
};

// How the player has left a stage of the challenge through the battle menu.
struct BattleMenuEndFlags
{
    bool isEndRequested = false;
    bool isTimeUp = false;
};

inline BattleMenuEndFlags g_battleMenuEndFlags;

// The outcomes that these give.
namespace BattleOutcome
{
enum : int
{
    GivenUp = 99998,
    TimeUp = 99999,
};
}

// One of them, or the id of what has decided the last fight; -1 nothing has.
int GetBattleOutcome();
