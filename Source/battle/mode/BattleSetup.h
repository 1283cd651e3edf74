#pragma once

// Battles are set up on three levels, each inside the one before. Main thread only.

// The program's: the tables that stay.
void InitBattleSystem();
void ReleaseBattleSystem();

// Battle play: what lasts from one battle to the next. Doing either twice changes nothing.
void InitBattleMode();
void ReleaseBattleMode();

// One battle.
void InitBattle();
void ReleaseBattle();

// A battle of a BattleMode in place of the running one; the script waits for its end. Nothing outside battle play.
void BeginBattle(int mode, int argument);

// The background loaders of battle play: once a frame; and all that is queued, here and now.
void PollBattleLoaders();
void FlushBattleLoaders();

// Tells the engineer what is being set up or released.
void BattleLog(const char* format, ...) __attribute__((format(printf, 1, 2)));

namespace CBattleCommon
{

// Ends practice; nothing in other modes.
void ReleasePractice();

// Another character takes the role; a running battle is cleared of its objects.
void SetLeaderCharacter(int charNo);
void SetPartnerCharacter(int charNo);

} // namespace CBattleCommon
