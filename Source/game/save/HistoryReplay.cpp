// Ways through the story that nobody sees: the script runs and only writes the state map, from which the scene at
// the end of the way is made.

#include "game/save/History.h"
#include "game/save/LastSave.h"

#include "engine/script/LookaheadThread.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/SceneSteps.h"
#include "game/save/SaveParts.h"
#include "game/save/SaveSlots.h"
#include "state/Backlog.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/text/TextCode.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace
{

constexpr std::size_t kClosingBracket = 2; // bytes

bool EndsWithCode(const std::string& text, char code)
{
    std::size_t end = std::string::npos;
    for (std::size_t next = FindTextCode(text, code); next != std::string::npos; next = FindTextCode(text, code, next))
        end = next;
    return end != std::string::npos && text.size() - end <= kClosingBracket;
}

// Not one that stands for the next text to join it (@e), or beside what follows, such as a choice (@k).
bool IsMessageWaiting()
{
    const std::string text = g_stateMap.GetString(key::Message);
    return !text.empty() && !EndsWithCode(text, 'e') && !EndsWithCode(text, 'k');
}

// What a player does in front of a message.
void TurnPage()
{
    if (!IsMessageWaiting())
        return;
    if (!g_bReplayValues)
    {
        g_nWaitWord = WaitWord::Message; // as for a reader
        if (std::exchange(g_bAutosaveRequested, false))
            KeepPassedSave();
        if (std::exchange(g_stateMap.m_mapInt[key::AddChoicePoint], 0))
            GetGameManager().PushHistoryMark();
        g_nWaitWord = WaitWord::Run;
    }
    g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
    g_stateMap.m_mapString.erase(key::Message);
}

// What the script of a restored moment works on; the scene is made at the end of the way.
void RebuildStory()
{
    g_nWaitWord = WaitWord::Run;
    for (const SceneRebuildStep& step : g_sceneRebuildSteps)
        if (step.use != SceneRebuildStep::Scene)
            step.run();
}

// Runs the script to the first command that leaves the turn to the player, to its end, or until `hasArrived`.
template <class Function>
void Replay(Function hasArrived)
{
    GetGameManager().CreateLoadingThread();
    g_bStateReplay = true;
    g_mainScript->m_bMarksRead = false;
    g_nWaitWord = WaitWord::Run;
    g_mainScript->RefillBudget();
    while (g_bStateReplay && g_nWaitWord == WaitWord::Run && !hasArrived())
    {
        TurnPage();
        if (!g_mainScript->Execute())
            break;
    }
    g_mainScript->m_bMarksRead = true;
    g_bStateReplay = false;
    if (g_nWaitWord == WaitWord::Run && IsMessageWaiting())
        g_nWaitWord = WaitWord::Message;
    CollectParts(g_slotParts);
    StoreStory();
    if (g_lookahead)
        g_lookahead->JumpToLabel(g_mainScript->GetStoryLabel());
    g_nControllerState = ControllerState::Loading;
}

// The newest line of the backlog that was said there.
std::string GetLine(JumpPoint place)
{
    for (const BACKLOGRECORD& line : g_backlog | std::views::reverse)
        if (line.jumpId == place.id && line.jumpCounter == place.counter)
            return line.text;
    return {};
}

// From a moment of the history, with what was answered and drawn since then. False when it leads elsewhere: to where
// the player had the game, or into a story that has changed since.
bool ReplayLine(JumpPoint place)
{
    const std::string line = GetLine(place);
    if (!RestoreGame(g_rollbackHistory.back()))
        return false;
    RebuildStory();
    if (g_stateMap.GetInt(key::WaitState) == WaitWord::ChoiceMenu)
        g_stateMap.m_mapChild.erase(key::Choices); // the way begins behind that choice

    const auto isThere = [&] {
        return g_stateMap.GetInt(key::QuickJumpId) == place.id &&
               g_stateMap.GetInt(key::QuickJumpCounter) == place.counter;
    };
    g_bLoadReplay = true;
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    Replay([&] { return isThere() || g_stateMap.GetInt(key::QuickJumpId) != place.id; });
    g_bReplayValues = false;
    g_bLoadReplay = false;
    g_bAutosaveRequested = false; // the player has been here before
    if (g_rollbackHistory.empty() || !isThere() || GetLine(place) != line)
        return false;
    g_rollbackHistory.back().values.resize(g_nReplayValueIndex);
    return true;
}

HISTORYENTRY g_leftGame;
bool g_isLeftGameSaved = false;
const GlobalState kState(g_leftGame, g_isLeftGameSaved);

} // namespace

bool IsWayBack()
{
    return g_pendingAction == PendingAction::BackOneStep || g_pendingAction == PendingAction::BacklogLine;
}

void KeepLeftGame()
{
    g_leftGame = TakeGame();
    g_isLeftGameSaved = HasBeenSaved() && !HasUnsavedGains();
}

bool ReturnToLeftGame()
{
    if (!RestoreGame(std::exchange(g_leftGame, HISTORYENTRY())))
        return false;
    g_nCurrentAction = kNoWayBack;
    g_nControllerState = ControllerState::Loading;
    return true;
}

void ForgetLeftGame()
{
    g_leftGame = HISTORYENTRY();
    if (g_isLeftGameSaved)
        RememberFormerParty();
}

bool GoToBacklogLine()
{
    const JumpPoint place = g_backlogJump;
    std::deque<HISTORYENTRY> history = std::move(g_rollbackHistory);
    const auto entry = std::ranges::find_if(
        history, [&](const HISTORYENTRY& point) { return point.scene.GetInt(key::QuickJumpId) == place.id; });
    if (entry != history.end())
        g_rollbackHistory = {*entry};
    if (entry == history.end() || !ReplayLine(place))
    {
        g_rollbackHistory = std::move(history);
        return ReturnToLeftGame();
    }
    *entry = std::move(g_rollbackHistory.back());
    history.erase(entry + 1, history.end());
    g_rollbackHistory = std::move(history);
    ForgetLeftGame();
    return true;
}

bool GoToNextChoice()
{
    ForgetPassedSave();
    CWaitHold::DropAll();
    g_mainScript->MarkLabelRead(); // the player has seen what he leaves
    TurnPage();                    // only the next one can be unread
    Replay([] { return g_settings.jumpReadOnly && IsMessageWaiting() && !IsReadCheckDisabled(); });
    return true;
}
