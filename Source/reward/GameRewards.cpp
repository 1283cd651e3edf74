#include "reward/GameRewards.h"

#include "battle/rule/BattleRewards.h"
#include "engine/platform/file/MapData.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/effect/PhaseEffect.h"
#include "reward/result/BattleResultEffect.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

namespace
{

TObjectPointer<CBattleResultEffect> g_result;

class GameRewards final : public BattleRewards
{
public:
    // Two results at once would write over each other's gauges.
    void Show(const BattleGains& gains) override
    {
        if (g_result && g_result->IsCounting())
            return g_result->AddGains(gains);
        if (g_result)
            g_result->Release();
        g_result.Set(RegisterObject(std::make_unique<CBattleResultEffect>(gains)));
    }

    bool IsBusy() const override
    {
        const CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
        return g_result || !popups.IsExperienceIdle() || popups.HasGetItemRare();
    }
};

} // namespace

void SignUpBattleRewards()
{
    static GameRewards rewards;
    SetBattleRewards(&rewards);
}

void ReleaseRewards()
{
    if (g_result)
        g_result->Release();
    CPopupEffectManager::GetInstance().ReleaseAll();
    CPhaseEffect::ReleaseAll();
}

void RebuildExperience()
{
    if (g_stateMap.GetInt(key::ExperienceShown))
        CPopupEffectManager::GetInstance().ShowExperience();
}
