/*
 * Carries out the button presses of the story bars. An action first checks whether it makes sense
 * now and otherwise returns what Refuse gives for the message. What remains either switches the
 * controller state together with the flag of its mode, opens a menu over the game, or puts a
 * question to the player.
 */
#include "adv/menu/bar/StoryActions.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/scene/message/Choice.h"
#include "adv/scene/message/Message.h"
#include "engine/script/Script.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "state/Backlog.h"
#include "state/InputState.h"
#include "state/RollbackHistory.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/SystemSounds.h"
#include "ui/text/String.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"

namespace
{

bool IsChoiceShown()
{
    return g_choiceMenu || g_choiceButtons;
}

// The press that changes the way of reading does nothing else.
void ChangeState(int state)
{
    g_bInputReset = true;
    g_nControllerState = state;
    GetSystemCommand().ClearFocus();
}

// Only asks. Stepping back or jumping ahead does not happen here, yet the button counts as carried
// out.
bool AskAndCloseHelp(int checkKind, int confirmation)
{
    AskFirst(checkKind, confirmation);
    CloseHelpChip();
    return true;
}

bool OpenMenu(int type, int voiceLine)
{
    CMenuManager::GetInstance().OpenOverGame(type);
    PlaySystemVoice(voiceLine);
    return true;
}

} // namespace

bool ToggleBarPin(int button)
{
    // A button that is none of the three named here ends up at the skip bar.
    const TObjectPointer<CBar>& bar = button == SystemButton::ControlBarPin ? g_controlBar
                                      : button == SystemButton::SaveBarPin  ? g_saveBar
                                      : button == SystemButton::AutoBarPin  ? g_autoBar
                                                                            : g_skipBar;
    if (bar)
        bar->TogglePin();
    return true;
}

bool HideWindows(int)
{
    CMenuManager::GetInstance().HideGameWindows();
    if (g_choiceMenu)
        g_choiceMenu->Hide();
    ChangeState(ControllerState::WindowsHidden);
    return true;
}

bool ReplayVoice(int)
{
    // PlayVoice is tried only while there is a message text. Without one, or when it returns
    // false, the player gets the refusal.
    return (g_messageText && g_messageText->PlayVoice()) || Refuse("ボイスがありません");
}

bool AskToStepBack(int)
{
    if (!CanGoBackOneStep())
        return Refuse("これ以上戻れません");
    return AskAndCloseHelp(CheckKind::BackOneStep, PendingConfirmation::BackOneStep);
}

bool OpenBacklog(int)
{
    if (g_backlog.empty())
        return Refuse("バックログが存在しません");
    CMenuManager::GetInstance().OpenOverGame(MenuType::Backlog);
    return true;
}

bool StartAutoMode(int)
{
    if (IsChoiceShown())
        return Refuse("選択肢では使用できません");
    // What an earlier run of auto mode left in the counter must not count for this one.
    g_nAutoCounter = 0;
    g_bAutoMode = true;
    ChangeState(ControllerState::Auto);
    return true;
}

bool EndAutoMode(int)
{
    g_bAutoMode = false;
    ChangeState(ControllerState::Play);
    CMenuManager::GetInstance().ShowGameWindows();
    return true;
}

bool StartSkipMode(int)
{
    if (IsChoiceShown())
        return Refuse("選択肢では使用できません");
    // Either is enough to let skipping start: the setting is off, or IsReadCheckDisabled says yes.
    // Jumping ahead follows the same pattern with its own setting.
    if (g_settings.skipReadOnly && !IsReadCheckDisabled())
        return Refuse("未読文はスキップできません");
    g_bSkipMode = true;
    ChangeState(ControllerState::Skip);
    return true;
}

bool EndSkipMode(int)
{
    g_bSkipMode = false;
    ChangeState(ControllerState::Play);
    return true;
}

bool AskToJumpAhead(int)
{
    // The order decides which reason the player is told when several apply: the choice first, free
    // movement last.
    if (IsChoiceShown())
        return Refuse("選択肢ではジャンプできません");
    if (g_settings.jumpReadOnly && !IsReadCheckDisabled())
        return Refuse("未読文はジャンプできません");
    // Map 0 counts as a field map too; only a negative number means that there is none.
    if (CBattleCommon::g_battleStatus.fieldMap >= 0)
        return Refuse("フィールドマップでは使用できません");
    if (g_stateMap.GetInt(key::PanelsHidden))
        return Refuse("自由行動中は使用できません");
    return AskAndCloseHelp(CheckKind::NextChoice, PendingConfirmation::NextChoice);
}

// One flag locks saving and loading alike, and the words of the refusal come from the state map. A
// button other than SaveMenu opens the load menu.
bool OpenSaveOrLoadMenu(int button)
{
    if (g_stateMap.GetInt(key::SaveDisabled))
        return Refuse(g_stateMap.GetString(key::SaveDisabledMessage));
    return button == SystemButton::SaveMenu ? OpenMenu(MenuType::Save, SystemVoiceLine::SaveMenu)
                                            : OpenMenu(MenuType::Load, SystemVoiceLine::LoadMenu);
}

bool OpenSettingsMenu(int)
{
    return OpenMenu(MenuType::Settings, SystemVoiceLine::SettingsMenu);
}
