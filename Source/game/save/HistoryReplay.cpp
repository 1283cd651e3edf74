// Ways through the story that nobody sees: the script runs and only writes the state map, from which the scene at
// the end of the way is made.

#include "game/save/History.h"

#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/text/TextCode.h"

#include <algorithm>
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
    if (!g_bReplayValues && std::exchange(g_stateMap.m_mapInt[key::AddChoicePoint], 0))
    {
        g_nWaitWord = WaitWord::Message; // as for a reader
        GetGameManager().PushHistoryMark();
        g_nWaitWord = WaitWord::Run;
    }
    g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
    g_stateMap.m_mapString.erase(key::Message);
}

// The definition and the script of a restored moment; its scene is made at the end of the way.
void RebuildStory()
{
    for (const SceneRebuildStep& step : g_sceneRebuildSteps)
    {
        step.run();
        if (step.run == RebuildScript)
            return;
    }
}

// Runs the script to the first command that waits for the player to choose, to its end, or until `hasArrived`.
template <class Function>
void Replay(Function hasArrived)
{
    GetGameManager().CreateLoadingThread();
    g_bStateReplay = true;
    g_nWaitWord = WaitWord::Run;
    g_mainScript->RefillBudget();
    while (g_bStateReplay && g_nWaitWord == WaitWord::Run && !hasArrived())
    {
        TurnPage();
        if (!g_mainScript->Execute())
            break;
    }
    g_bStateReplay = false;
    g_bAutosaveRequested = false;
    if (g_nWaitWord == WaitWord::Run && IsMessageWaiting())
        g_nWaitWord = WaitWord::Message;
    StoreStory();
}

} // namespace

bool GoToBacklogLine()
{
    const JumpPoint place = g_backlogJump;
    const auto isThere = [&](const HISTORYENTRY& entry) { return entry.scene.GetInt(key::QuickJumpId) == place.id; };
    const auto entry = std::ranges::find_if(g_rollbackHistory, isThere);
    if (entry == g_rollbackHistory.end() || !RestoreGame(*entry))
        return false;
    g_rollbackHistory.erase(entry + 1, g_rollbackHistory.end());
    RebuildStory();
    if (g_stateMap.GetInt(key::WaitState) == WaitWord::ChoiceMenu)
        g_stateMap.m_mapChild.erase(key::Choices); // the way begins behind that choice

    g_bLoadReplay = true;
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    Replay([&] { return g_stateMap.GetInt(key::QuickJumpCounter) >= place.counter; });
    g_bReplayValues = false;
    g_bLoadReplay = false;
    g_rollbackHistory.back().values.resize(g_nReplayValueIndex);
    g_nControllerState = ControllerState::Loading;
    return true;
}

bool GoToNextChoice()
{
    CWaitHold::DropAll();
    TurnPage(); // only the next one can be unread
    Replay([] { return g_settings.jumpReadOnly && IsMessageWaiting() && !IsReadCheckDisabled(); });
    g_nControllerState = ControllerState::Loading;
    return true;
}
