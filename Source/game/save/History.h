#pragma once

#include "state/ControllerState.h"
#include "state/RollbackHistory.h"

#include <optional>

// Going back in the story.
//
// A history entry is the whole game at one moment: the state map, the backlog, party and items. Choices and scripts
// make one (CGameManager::PushHistoryMark). The newest leads one step back; from any of them the script can be run
// again, unseen, to a line of the backlog. Main thread only.

// The running game as an entry.
HISTORYENTRY TakeGame();
// Puts an entry in place of the running game; CGameManager::RebuildScene then makes its scene. False, and everything is
// as it was, when the entry is damaged.
bool RestoreGame(const HISTORYENTRY& game);

// Whether a place in the story can still be reached.
bool CanGoBackTo(const JumpPoint& place);
// Whether there is anything before what the player sees now.
bool CanGoBackOneStep();

// Moments that scripts and battles come back to, kept beside the history until the next of their kind. Whoever wants to
// go back there asks for PendingAction::RestorePoint, with CurrentAction::BattleStart or SetupScreen.
struct RestorePoints
{
    std::optional<HISTORYENTRY> battleStart;
    std::optional<HISTORYENTRY> setupScreen;
};

extern RestorePoints g_restorePoints;

// The scene is that of a restore point: what came behind it in the history belongs to the attempt that is over.
void ForgetAttempt(CMapData& scene, std::deque<HISTORYENTRY>& history);
// After a way back: what lay ahead has not happened yet.
void ForgetNewerRestorePoints();

// A camp begins, or the party sets out from it.
void TakeSessionSnapshot();
// A battle is about to begin; a scene that is made from this point begins it again.
void TakeBattleSessionSnapshot(int mode, int argument);

// The action that is or was carried out last leads there, and not to another game or ahead.
bool IsWayBack();
// Before the scene goes for a way back. When there turns out to be none, that game goes on, and the player is told.
void KeepLeftGame();
bool ReturnToLeftGame();
void ForgetLeftGame();                 // it has led there
inline constexpr int kNoWayBack = -99; // g_nCurrentAction then

// Rows of g_pendingActionSteps. False when there is nothing to go back to; otherwise the scene is made in the next step
// of the frame (ControllerState::Loading).
bool GoBackOneStep();
bool GoToRestorePoint();
bool GoToBacklogLine();
bool GoToNextChoice();
