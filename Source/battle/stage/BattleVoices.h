#pragma once

// Plays the lines of the voice tables: what units say, and the navigation, with which the partner comments on the
// battle. Numbers outside the tables and missing files play nothing. Main thread.

class CBattleObject;
class CBattleSE;
class CMekaGroupVoiceManager;

// A voice of the battle voice table. It ends what `unit` (may be null) is saying; the caller keeps the answer as the
// unit's voice.
CBattleSE* PlayVoice(CBattleObject* unit, int priority, int group, int number, bool isLooping, bool followsSlow);

// A line of a unit group's own table; with a negative `line` one is drawn by chance.
CBattleSE* PlayLine(const CMekaGroupVoiceManager& table, CBattleObject* unit, int priority, int category, int emotion,
                    int line, bool isLooping, bool followsSlow);

// Loads the navigation voices of a heroine; negative: nobody navigates.
void SetNaviChar(int type);
void ReleaseNaviVoices();

// Proposes a line of one of the 21 situations, for `delay` battle frames from now. Chance, a more important line or a
// silent partner may turn it down.
void SelectNaviVoice(int delay, int situation, int line);
// Once a battle frame.
void UpdateNavi();
void PlayNavi(int priority, int first, int line);
bool IsNaviPlaying();
void StopNavi();
