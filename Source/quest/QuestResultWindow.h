#pragma once

#include "quest/QuestRows.h"
#include "state/WaitHold.h"
#include "ui/Object.h"

class CQuestResultEffect;

// Looks back on a quest. When the player confirms, the result effect shows the party's experience; the window goes
// after it, and the script goes on. Closing it does nothing. Made by CQuestManager.
class CQuestResultWindow final : public CObject
{
public:
    // `wasPaid`: its reward is shown.
    CQuestResultWindow(int id, const QUESTINFO& quest, bool wasPaid);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Release() override;

private:
    enum class Phase
    {
        Wait,
        Watch,
        End,
    };

    const int m_nQuest;
    const int m_nKind;
    Phase m_phase = Phase::Wait;
    int m_nCountdown;
    TObjectPointer<CQuestResultEffect> m_effect;
    CWaitHold m_hold;
};
