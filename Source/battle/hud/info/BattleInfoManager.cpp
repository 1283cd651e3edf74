#include "battle/hud/info/BattleInfoManager.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/CheckerStartEffect.h"
#include "battle/hud/info/ComboInfo.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/hud/info/ComboTurn.h"
#include "battle/hud/info/DamageValue.h"
#include "battle/hud/info/EncountIcon.h"
#include "battle/hud/info/LockCursor.h"
#include "battle/hud/info/PartnerAttackButton.h"
#include "battle/hud/info/PracticeMenu.h"
#include "battle/hud/info/RadarMap.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/Settings.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <utility>

using namespace hud;

namespace
{

enum ComboPanel
{
    OfHeroines,
    OfEnemies,
};

void Dismiss(CObjectPointer& widget)
{
    Tell(&CObject::Close, widget);
    widget.Set(nullptr);
}

} // namespace

CBattleInfoManager::CBattleInfoManager()
    : m_font(std::make_shared<CAnime>()), m_damageDigits(LoadSpriteWithPictures("DamageValue.spm")),
      m_lockSound(LoadSoundForLater("LockOn"))
{
    m_anime = LoadSpriteWithPictures("BattleInfo.spm");
    m_font->CreateFromGrid(LoadSurfaceByName("BFont01.png", SurfaceType::Texture));
}

template <class T, class... Arguments>
void CBattleInfoManager::Renew(CObjectPointer& widget, Arguments&... arguments)
{
    Tell(&CObject::Release, widget);
    widget.Set(MakeChild<T>(*this, arguments...));
    if (m_bHidden)
        Tell(&CObject::Hide, widget);
}

void CBattleInfoManager::Update()
{
    std::erase(m_damageValues, nullptr);
}

void CBattleInfoManager::DismissComboPanels()
{
    for (auto& panel : m_comboPanels)
        Dismiss(panel);
}

void CBattleInfoManager::Close()
{
    DismissComboPanels();
    Tell(&CObject::Release, m_lockCursor, m_radar, m_encountIcons, m_practiceMenu);
    for (const CObjectPointer& value : m_damageValues)
        Tell(&CObject::Release, value);
    m_damageValues.clear();
}

void CBattleInfoManager::SetListsVisible(bool isVisible)
{
    if (g_comboInfoList)
        g_comboInfoList->m_bVisible = isVisible;
    if (g_comboTurn)
        g_comboTurn->m_bVisible = isVisible;
}

void CBattleInfoManager::Show()
{
    SetListsVisible(true);
    if (std::exchange(m_bHidden, false))
        Tell(&CObject::Show, m_radar, m_encountIcons, m_practiceMenu);
}

void CBattleInfoManager::Hide()
{
    DismissComboPanels();
    Tell(&CObject::Close, m_checkerStart);
    for (const CObjectPointer& value : std::exchange(m_damageValues, {}))
        Tell(&CObject::Close, value);
    SetListsVisible(false);
    if (!std::exchange(m_bHidden, true))
        Tell(&CObject::Hide, m_radar, m_encountIcons, m_practiceMenu);
}

void CBattleInfoManager::Refresh()
{
    Tell(&CObject::Refresh, m_lockCursor, m_radar, m_encountIcons);
}

void CBattleInfoManager::AddDamageValue(Point hit, int damage)
{
    m_damageValues.emplace_back(MakeChild<CDamageValue>(*this, *m_damageDigits, hit, damage));
}

TObjectPointer<CComboInfo>* CBattleInfoManager::FindComboPanel(const CMeka& unit)
{
    if (unit.IsHeroine())
        return &m_comboPanels[OfHeroines];
    return unit.GetSide() == Side::Enemy ? &m_comboPanels[OfEnemies] : nullptr;
}

void CBattleInfoManager::ShowComboInfo(CMeka& unit)
{
    TObjectPointer<CComboInfo>* panel = FindComboPanel(unit);
    const bool isWanted = CBattleCommon::g_battleStatus.comboDisplayUnlocked && IsHudOn(HudSwitch::ComboPopup);
    if (!panel || !isWanted || !IsHudBattle() || !m_opGaugeManager || !m_opGaugeManager->IsMainGaugeOpen())
        return;
    if (*panel && !(*panel)->IsCounting())
        Dismiss(*panel);
    if (!*panel)
        panel->Set(MakeChild<CComboInfo>(*this, unit, m_anime));
}

void CBattleInfoManager::CloseComboPanels(const CMeka& unit)
{
    if (const TObjectPointer<CComboInfo>* panel = FindComboPanel(unit); panel && *panel)
        (*panel)->Finish();
}

void CBattleInfoManager::AttachLockCursor(CBattleObject& target)
{
    if (m_lockCursor && m_lockSound && IsHudOn(HudSwitch::LockCursor) && IsHudOn(HudSwitch::LockSound))
    {
        m_lockSound->SetVolume(GetVolume(GetBattleEffectSetting()));
        m_lockSound->Play();
    }
    Dismiss(m_lockCursor);
    m_lockCursor.Set(MakeChild<CLockCursor>(*this, target, m_font));
    Dismiss(m_comboPanels[OfEnemies]);
    if (const CMeka* player = GetPlayerUnit())
        player->CountStatistic(&ATTACKRESULT::lockOns);
}

void CBattleInfoManager::AddPartnerAttackButton(CMeka& partner)
{
    if (IsHudBattle())
        Renew<CPartnerAttackButton>(m_partnerButton, partner);
}

void CBattleInfoManager::CreateEncountIcons()
{
    if (IsHudBattle())
        Renew<CEncountIcon>(m_encountIcons);
}

void CBattleInfoManager::CreateRadar()
{
    if (IsHudBattle())
        Renew<CRadarMap>(m_radar);
}

void CBattleInfoManager::AddRadarUnit(const CMeka& unit)
{
    if (m_radar)
        m_radar->AddUnit(unit);
}

void CBattleInfoManager::CreatePracticeMenu()
{
    Renew<CPracticeMenu>(m_practiceMenu);
}

void CBattleInfoManager::ReleasePracticeMenu()
{
    Tell(&CObject::Release, m_practiceMenu);
}

void CBattleInfoManager::ShowCheckerStart()
{
    if (!m_checkerStart)
        m_checkerStart.Set(MakeChild<CCheckerStartEffect>(*this));
}
