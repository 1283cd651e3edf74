/*
 * Starts the practice battle from the weapon menu, or says why it cannot. FindRefusal is the one
 * test behind both the dimmed look, which is fixed when the button is made, and the press, which
 * asks again because the state may have changed since.
 */
#include "menu/equip/weapon/TrainingModeButton.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "engine/graphics/DrawMode.h"
#include "menu/equip/items/EquipKit.h"
#include "state/BattleScene.h"
#include "state/WaitHold.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

namespace
{

constexpr MenuPart kPlate{3, 0};
constexpr MenuPart kCaption{3, 1};
constexpr int kRefusingLight = 96;
constexpr int kGlow = 32;
constexpr int kVoiceLine = 26;

// The script waits for something else than the camp or the walk, which practice would take away from it.
bool IsSceneRunning()
{
    return CWaitHold::GetWordBelow() != WaitWord::Stopped;
}

// Null when training is possible.
const char* FindRefusal()
{
    // The first condition that holds gives the message, so free action is named even when the
    // location menu is open as well.
    return g_battleMode == BattleMode::FreeAction ? "自由行動中はトレーニングを行えません"
           : GetMenuObject(MenuType::Location)    ? "拠点選択中はトレーニングを行えません"
           : IsSceneRunning()                     ? "話の途中ではトレーニングを行えません"
                                                  : nullptr;
}

void StartTraining()
{
    // This closes the button's own menu too, so what follows uses globals only and must not touch
    // the button.
    CMenuManager::GetInstance().CloseAll(false);
    g_nControllerState = ControllerState::PendingAction;
    g_pendingAction = PendingAction::EnterPractice;
    g_nWaitWord = WaitWord::Stopped;
    PlaySystemVoice(kVoiceLine);
}

} // namespace

CTrainingModeButton::CTrainingModeButton(int x, int y) : CButton(ButtonKind::Equipment)
{
    m_nPriority = DrawPriority::MenuBar + 1;
    SetPos(x, y);
    TakePartSize(*this, kPlate);
    if (FindRefusal())
    {
        m_nDrawMode = DrawMode::Dark;
        m_nAlpha = kRefusingLight;
    }
}

void CTrainingModeButton::Draw(CSurface& target, int x, int y)
{
    for (const MenuPart part : {kPlate, kCaption})
        DrawMenuPart(target, part, x + m_nX, y + m_nY, m_nDrawMode, m_nAlpha);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
}

void CTrainingModeButton::Execute()
{
    if (const char* refusal = FindRefusal())
        Refuse(refusal);
    else
        StartTraining();
}
