#pragma once

#include "menu/common/popup/PopupKit.h"
#include "reward/effect/PhaseEffect.h"

class CAnveltizeMoney;

// A quest has succeeded: its title sweeps in, and the reward joins the party's money. Input first skips ahead, then
// closes it; the script goes on when it begins to close.
//
// The reward is paid once, however the effect ends.
class CQuestSucceededEffect final : public CPhaseEffect
{
public:
    explicit CQuestSucceededEffect(int reward);

    // Now and silently, unless it is paid already.
    void Pay();

    void Close() override;
    void Release() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    enum class Phase
    {
        Flash,
        Money,
        Waiting,
        Closing,
    };

    void TakeInput() override;
    void Step() override;
    void StepMoney();
    void StepMoneyAlpha();
    void FinishTitle();
    void PayWithSparks();
    void DrawPart(CSurface& target, int part, int x, int y);

    const int m_nReward;
    bool m_bPaid = false;
    Phase m_phase = Phase::Flash;
    int m_nFrame = 0;
    CCounter m_backdropGap; // what its alpha still lacks
    CCounter m_sweep;
    CCounter m_lift;
    CCounter m_moneyAlpha;
    CCounter m_fadeOut;
    TObjectPointer<CAnveltizeMoney> m_money;
    popup::Sound m_sound{"k_succeed01.ogg"};
};
