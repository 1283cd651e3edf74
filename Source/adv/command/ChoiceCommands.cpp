/*
 * Puts a choice before the player, as a menu of texts or as buttons, and keeps what it needs in
 * the state map. The script first stores the texts one by one, then a select command takes them
 * up. Both select commands first ask whether the answer is already recorded; if not, they store
 * the rules and the wait word, and open something on the screen only outside a replay. For
 * buttons, a handler later reports the chosen number and ends the main script.
 */
#include "adv/command/ChoiceCommands.h"

#include "adv/command/SceneCommands.h"
#include "adv/menu/choice/SelectButtonManager.h"
#include "adv/menu/choice/SelectMenuManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/save/SaveSlots.h"
#include "state/ControllerState.h"
#include "state/RollbackHistory.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/Units.h"

#include <utility>

bool IsChoiceRecorded()
{
    // The check for an empty history must come before back(). With three values in the newest
    // entry, the indices 0 to 2 still have a recorded answer, and at 3 the player has to choose.
    return g_bReplayValues && !g_rollbackHistory.empty() &&
           g_nReplayValueIndex < std::ssize(g_rollbackHistory.back().values);
}

void StoreChoiceRules(int first, bool isCancelable, bool isRecorded, int timeLimit)
{
    g_stateMap.m_mapInt[key::ChoiceCancelable] = isCancelable;
    g_stateMap.m_mapInt[key::DefaultChoice] = first;
    // Only the low 16 bits count as time: 65736 gives 200 hundredths, the same as 200 itself.
    g_stateMap.m_mapInt[key::ChoiceTimeLimit] = HundredthsToFrames(timeLimit & 0xFFFF);
    g_stateMap.m_mapInt[key::ChoiceAutosave] = isRecorded;
}

namespace
{

void SetChoiceEnabled(int index, std::string text, bool isDisabled)
{
    const std::string name = std::to_string(index);
    g_stateMap.m_mapChild[key::Choices].m_mapString[name] = std::move(text);
    g_stateMap.m_mapChild[key::ChoicesDisabled].m_mapInt[name] = isDisabled;
}

int Select(int first, bool isCancelable, bool isRecorded, int timeLimit)
{
    if (IsChoiceRecorded())
    {
        // No menu opens to use these texts, and the next choice would otherwise find them among
        // its own.
        g_stateMap.m_mapChild.erase(key::Choices);
        return ScriptValueHook(0);
    }
    StoreChoiceRules(first, isCancelable, isRecorded, timeLimit);
    // Read and cleared in one step, so the mark holds for this choice only. It comes before the
    // return for a replay, so the state map ends up the same there.
    const bool wasInBalloons = std::exchange(g_stateMap.m_mapInt[key::IsBalloonChoice], 0);
    g_nWaitWord = WaitWord::ChoiceMenu;
    if (g_bStateReplay)
        return 0;
    // A menu that already shows the registered choices is kept and refreshed, which also skips the
    // save below. After a choice in balloons a new menu is opened in any case.
    if (CSelectMenuManager* const menu = GetChoiceMenu(); menu && !wasInBalloons && menu->MatchesRegisteredChoices())
    {
        menu->RefreshChoices();
        g_nControllerState = ControllerState::Play;
        return 0;
    }
    OpenChoiceMenu(std::make_unique<CSelectMenuManager>());
    SaveAtChoice();
    return 0;
}

int SelectButton(std::string heading, int marker, int first, bool isCancelable, bool isRecorded, int timeLimit)
{
    if (IsChoiceRecorded())
        return ScriptValueHook(0);
    // Without a heading the key has to go, or the one of an earlier choice would remain.
    if (heading.empty())
        g_stateMap.m_mapString.erase(key::ChoiceButtonName);
    else
        g_stateMap.m_mapString[key::ChoiceButtonName] = std::move(heading);
    g_stateMap.m_mapInt[key::ChoiceBank] = marker;
    StoreChoiceRules(first, isCancelable, isRecorded, timeLimit);
    g_nWaitWord = WaitWord::ChoiceButtons;
    if (g_bStateReplay)
        return 0;
    OpenButtonChoice();
    if (isRecorded)
        GetGameManager().AutoSave();
    return 0;
}

// For the select handler, which ends here.
int SetupSelectButtons(int number)
{
    // With no buttons there is nothing to finish, and the main script is not ended either.
    if (!g_choiceButtons)
        return 0;
    static_cast<CSelectButtonManager&>(*g_choiceButtons).Finish(number);
    g_mainScript->End();
    return number;
}

} // namespace

void AddChoiceCommands()
{
    AddCommands({
        {88, SetChoiceEnabled},
        {89, Select},
        {90, SelectButton},
        {91, SetupSelectButtons},
    });
}
