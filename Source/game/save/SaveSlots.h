#pragma once

#include "game/save/SaveFile.h"

#include <string>
#include <string_view>

// The save slots, "Save\Save000.dat" and on. 0 to 98 belong to the player, 99 to 118 are written in turn by the game,
// what follows belongs to battles, and -1 is where a challenge left its own game. CGameManager saves and loads them.
//
// A slot is written beside the old one, then takes its place: whatever happens, there is one of the two. Main thread
// only.
namespace SaveSlot
{
enum : int
{
    Session = -1,
    FirstAuto = 99,
    FirstBattle = 119,
};
}

std::string GetSlotPath(int slot);

// 1 when the slot's header could be read, 0 when it is damaged, -1 without a file.
int ReadSaveSlotHeader(int slot, SaveHeader& header);
// The player's own words in place of the saved message. False when the slot could not be written.
bool RewriteSaveSlotHeader(int slot, const std::string& comment);

// Whether the whole slot can be loaded.
bool IsSlotGood(int slot);

// The next automatic saves pass them by.
void SpareSlots(const std::vector<int>& slots);

// The player may not write over it, move or delete it: what he has protected, and all slots of the game's own.
bool IsSlotProtected(int slot);

// Hears of every slot that was written, moved or deleted.
inline void (*g_onSlotChanged)(int slot) = [](int) {};

// Slots take their protection along, and the mark of the one that was saved last.
bool ExchangeSlots(int first, int second);
bool DeleteSlot(int slot);

// The slot that was saved last, or the newest that is left and can be loaded; -1 without one.
int FindLastSlot();

// "12番", "AUTO 3番", "BATTLE 1番"
std::string GetSlotName(int slot);

// As much of a text as `limit` bytes hold, a character of the game's own (@g) counting for two. For the player to edit
// it, that becomes a blank.
std::string FormatSaveComment(std::string_view text, int limit, bool forEditing);

// The automatic save at a choice, where its script wants one.
void SaveAtChoice();

// An automatic save of a player who leaves in a fight: it begins again.
void SaveBattleStart();

// An automatic save that a jump passes: the game as it is now. It is written, with a picture of what the player sees
// next, when the jump has led to a scene.
void KeepPassedSave();
void WritePassedSave();
void ForgetPassedSave(); // of a jump that led to no scene

// The last moments of the game, for the case that it ends without its player wanting it: ten files, the newest first.
void RotateBackups();
void DeleteBackups();
// At a regular end. Only a backup stays that was there at the start and that the player has not taken up, or the
// automatic save that the disk has refused since.
void SettleBackups();

// At the start: the newest backup that can be read is from an end that was none, or that had no room.
// CGameManager::RecoverFromBackup goes on there.
void FindCrashBackup();
bool HasCrashBackup();
