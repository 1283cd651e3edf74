/*
 * Connects the battle's reward interface to the result screen and the popups. Prepare loads ahead,
 * Show opens a result or feeds the running one, IsBusy reports whether anything is still on show,
 * and Finish ends it early. The current result and the preloaded assets are shared by all of these
 * and by the scene's reset.
 */
#include "reward/GameRewards.h"

#include "battle/rule/BattleRewards.h"
#include "engine/platform/file/MapData.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/effect/PhaseEffect.h"
#include "reward/result/BattleResultEffect.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/LoadAhead.h"
#include "ui/ObjectManager.h"

namespace
{

TObjectPointer<CBattleResultEffect> g_result;

// What the result shows and plays, from the start of a battle to the end of its scene.
std::unique_ptr<CLoadAhead> g_assets;
const GlobalState kState([] { g_assets.reset(); });

// The popups are released even without a result, as they can be on show without one.
void ReleaseDisplay()
{
    if (g_result)
        g_result->Release();
    CPopupEffectManager::GetInstance().ReleaseAll();
}

class GameRewards final : public BattleRewards
{
public:
    void Prepare() override
    {
        // Assets already held are kept, so repeated calls load nothing again.
        if (g_assets)
            return;
        g_assets = std::make_unique<CLoadAhead>();
        for (const char* sprite : {"Result.spm", "ResultTrust.spm", "ResultPointColumn.spm", "PointGauge.spm"})
            g_assets->AddPictures(sprite);
        for (const char* sound :
             {"Result_Start", "Pickup_HolyCross", "Menu_Enter03", "ResultLibidoUp", "ResultTrust_Levelup", "Paper01"})
            g_assets->AddSound(sound);
    }

    // Two results at once would write over each other's gauges.
    void Show(const BattleGains& gains) override
    {
        // While the result still counts, new gains join it; later, it is replaced by a new one.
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

    void Finish() override
    {
        // Leave has to come before the release, which lets go of the result.
        if (g_result)
            g_result->Leave();
        ReleaseDisplay();
    }
};

} // namespace

void SignUpBattleRewards()
{
    // Static, because only its address is handed over and it has to outlive this call.
    static GameRewards rewards;
    SetBattleRewards(&rewards);
}

void ReleaseRewards()
{
    g_assets.reset();
    ReleaseDisplay();
    CPhaseEffect::ReleaseAll();
}

void RebuildExperience()
{
    if (g_stateMap.GetInt(key::ExperienceShown))
        CPopupEffectManager::GetInstance().ShowExperience();
}
