#include "game/save/SaveSlots.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/save/ConfigFile.h"
#include "game/save/LastSave.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveThumbnails.h"
#include "game/save/SaveWriter.h"
#include "host/Clock.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"
#include "ui/text/TextLayout.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <utility>

namespace
{

constexpr int kBackups = 10;

std::vector<std::uint8_t> g_crashBackup; // of a game that was killed, or that the disk refused; else empty
bool g_isBackupRefused = false;          // in this run
int g_lastAutoSlot = SaveSlot::Session;  // of this run; none yet
std::vector<int> g_sparedSlots;
std::optional<SavedGame> g_passedSave;
const GlobalState kState(g_crashBackup, g_isBackupRefused, g_lastAutoSlot, g_sparedSlots, g_passedSave);

std::string GetSavePath(const char* format, int number)
{
    char name[32];
    std::snprintf(name, sizeof name, format, number);
    return g_userDataFolder + "Save\\" + name;
}

std::vector<std::uint8_t> ReadWhole(const std::string& path)
{
    CFile file;
    return file.Open(path) ? file.ReadArray<std::uint8_t>(static_cast<std::uint32_t>(file.GetSize()))
                           : std::vector<std::uint8_t>();
}

bool Write(const std::string& path, const std::vector<std::uint8_t>& bytes)
{
    return !bytes.empty() && WriteFileSafely(path, bytes, g_userDataFolder + "Save\\Save.tmp");
}

// On one line, without voices, pauses and readings. Only the codes remain that stand for a character.
std::string RemoveMarkup(const std::string& text)
{
    TextLayout layout(TextKind::Measure, text, {});
    layout.Run();
    std::string plain = layout.GetPlainText();
    for (std::size_t at = sjis::Find(plain, '@'); at != std::string::npos; at = sjis::Find(plain, '@', at + 2))
        if (plain.compare(at, 2, "@g") != 0 || !sjis::IsLead(plain[at + 2]))
            plain.insert(at, 1, '@');
    return plain;
}

// The title that the script gave this part of the story, or what is said right now.
std::string GetMessageToShow()
{
    if (std::string title = g_stateMap.GetString(key::SaveMessage); !title.empty())
        return title;
    const std::string message = g_stateMap.GetString(key::Message);
    return RemoveMarkup(message.empty() && !g_backlog.empty() ? g_backlog.back().text : message);
}

CMapData MakeHeaderTexts()
{
    CMapData texts;
    const host::LocalTime now = host::GetLocalTime();
    const bool isTitled =
        !g_stateMap.GetString(key::SaveMessage).empty() || !g_stateMap.GetString(key::SaveTag).empty();
    texts.m_mapInt = {
        {key::SaveYear, now.year},
        {key::SaveMonth, now.month},
        {key::SaveDay, now.day},
        {key::SaveHour, now.hour},
        {key::SaveMinute, now.minute},
        {key::SaveSecond, now.second},
        {key::EventNumber, g_stateMap.GetInt(key::EventNumber, -1)},
        {key::Character, g_stateMap.GetInt(isTitled ? key::SaveTagCharacter : key::Character, -1)},
    };
    texts.m_mapString = {
        {key::GameTitle, g_systemData.title},
        {key::Message, GetMessageToShow()},
        {key::SaveTag, g_stateMap.GetString(key::SaveTag)},
        {key::EventName, g_stateMap.GetString(key::EventName)},
    };
    return texts;
}

SaveThumbnails TakeScenePictures()
{
    g_bForceFieldDraw = true;
    SaveThumbnails pictures = TakeThumbnails();
    g_bForceFieldDraw = false;
    return pictures;
}

host::LocalTime GetSaveTime(const SaveHeader& header)
{
    const auto get = [&](const char* name) { return header.texts.GetInt(name); };
    return {.year = get(key::SaveYear),
            .month = get(key::SaveMonth),
            .day = get(key::SaveDay),
            .hour = get(key::SaveHour),
            .minute = get(key::SaveMinute),
            .second = get(key::SaveSecond)};
}

SavedGame TakeSavedGame()
{
    HISTORYENTRY game = TakeGame();
    return {{MakeHeaderTexts(), TakeScenePictures()}, std::move(game), g_rollbackHistory, g_restorePoints};
}

int ReadHeader(const std::string& path, SaveHeader& header)
{
    CFile file;
    if (!file.Open(path))
        return -1;
    return ReadSaveHeader(file, header);
}

bool WriteSlot(int slot, const std::vector<std::uint8_t>& bytes)
{
    if (SaveHeader former; ReadHeader(GetSlotPath(slot), former) != 1) // the player cannot see what he would lose
        KeepUnreadFile(GetSlotPath(slot));
    return Write(GetSlotPath(slot), bytes);
}

// What the running game makes of it; the answer is whether the slot was written.
bool Settle(int slot, bool isWritten)
{
    if (!isWritten)
        return ReportLoss((slot != SaveSlot::Session ? GetSlotName(slot) + "に" : "") + "セーブできませんでした");
    if (slot != SaveSlot::Session)
    {
        g_settings.lastSavedSlot = slot;
        g_crashBackup.clear(); // this game is the newer one
    }
    g_onSlotChanged(slot);
    return true;
}

// A game whose script is gone cannot go on.
bool Read(const std::vector<std::uint8_t>& bytes, SavedGame& saved)
{
    if (!ReadSaveFile(bytes, saved))
        return false;
    return g_contentPack->Exists(ReplaceExtension(saved.game.scene.GetString(key::ScriptFileName), "bin"));
}

bool Load(const std::vector<std::uint8_t>& bytes)
{
    SavedGame saved;
    if (!Read(bytes, saved) || !RestoreGame(saved.game))
        return false;
    g_rollbackHistory = std::move(saved.history);
    g_restorePoints = std::move(saved.restorePoints);
    RememberSavedParty();
    return true;
}

bool IsFilled(int slot)
{
    return host::GetFileInfo(GetSlotPath(slot)).has_value();
}

// The last automatic slot is followed by the first.
int GetAutoSlotBehind(int slot)
{
    return slot + 1 < SaveSlot::FirstBattle ? slot + 1 : int{SaveSlot::FirstAuto};
}

// Without a place left, only the times that the slots show can tell: those of the files are new where somebody has
// copied them. Of the slots from one second the last in turn is the newest.
int FindLatestAutoSlot()
{
    std::map<int, host::LocalTime> times;
    for (int slot = SaveSlot::FirstAuto; slot < SaveSlot::FirstBattle; ++slot)
    {
        SaveHeader header;
        times[slot] = ReadHeader(GetSlotPath(slot), header) == 1 ? GetSaveTime(header) : host::LocalTime();
    }
    const host::LocalTime latest = std::ranges::max(times | std::views::values);
    for (const auto& [slot, time] : times)
        if (time == latest && times[GetAutoSlotBehind(slot)] != latest)
            return slot;
    return SaveSlot::FirstBattle - 1;
}

// It lies in front of the first empty place.
int FindNewestAutoSlot()
{
    if (g_lastAutoSlot != SaveSlot::Session && IsFilled(g_lastAutoSlot))
        return g_lastAutoSlot;
    for (int slot = SaveSlot::FirstAuto; slot < SaveSlot::FirstBattle; ++slot)
        if (IsFilled(slot) && !IsFilled(GetAutoSlotBehind(slot)))
            return slot;
    g_lastAutoSlot = FindLatestAutoSlot();
    return g_lastAutoSlot;
}

int GetNextAutoSlot()
{
    int next = GetAutoSlotBehind(FindNewestAutoSlot());
    while (std::ranges::count(g_sparedSlots, next) > 0)
        next = GetAutoSlotBehind(next);
    return next;
}

bool IsPlayerSlot(int slot)
{
    return slot >= 0 && slot < SaveSlot::FirstAuto;
}

std::string GetBackupPath(int number)
{
    return GetSavePath("Backup%03d.dat", number);
}

void AddBackup(const std::vector<std::uint8_t>& bytes)
{
    for (int number = kBackups - 1; number > 0; --number)
        host::RenameFile(GetBackupPath(number - 1), GetBackupPath(number));
    Write(GetBackupPath(0), bytes);
}

bool MoveCrashBackupToFront()
{
    for (int number = 0; number < kBackups; ++number)
        if (ReadWhole(GetBackupPath(number)) == g_crashBackup)
            return host::RenameFile(GetBackupPath(number), GetBackupPath(0));
    return false;
}

// A save of the player has deleted those before it, unless the game was killed meanwhile.
bool IsBackupLeftOver(int number)
{
    const auto backup = host::GetFileInfo(GetBackupPath(number));
    SaveHeader last;
    if (!backup || !IsPlayerSlot(g_settings.lastSavedSlot) ||
        ReadHeader(GetSlotPath(g_settings.lastSavedSlot), last) != 1)
        return false;
    host::LocalTime written = backup->writeTime;
    written.weekday = 0; // headers have none
    return written < GetSaveTime(last);
}

void StartBackup(std::function<std::vector<std::uint8_t>()> getBytes)
{
    g_saveWriter.Start(
        [getBytes = std::move(getBytes)] {
            AddBackup(getBytes());
            return true;
        },
        [](bool) {});
}

// As the newest backup, and in the next automatic slot; then what the player has read so far. Wherever the game is
// killed from then on, one of the first two leads back to it.
void StartAutoSave(SavedGame game)
{
    g_saveWriter.Finish();
    RememberSavedParty();
    g_readFlags.TakeFrom(*g_mainScript);
    const int slot = GetNextAutoSlot();
    const auto bytes = std::make_shared<std::vector<std::uint8_t>>();
    g_saveWriter.Start(
        [slot, bytes, saved = std::move(game), readFlags = g_readFlags] {
            *bytes = WriteSaveFile(saved);
            AddBackup(*bytes);
            const bool isWritten = WriteSlot(slot, *bytes);
            readFlags.Save(); // when the disk refuses them, the next save has them, too
            return isWritten;
        },
        [slot, bytes](bool isWritten) {
            if (!Settle(slot, isWritten))
            {
                g_lastSave.isLost = true;
                if (g_sparedSlots.empty()) // else he goes on with another game, or goes back
                {
                    g_crashBackup = std::move(*bytes);
                    g_isBackupRefused = true;
                }
                return;
            }
            g_lastAutoSlot = slot;
            SaveConfigFileSoon(); // a game that is killed must find this slot again
        });
}

host::LocalTime GetWriteTime(int slot)
{
    const auto info = host::GetFileInfo(GetSlotPath(slot));
    return info ? info->writeTime : host::LocalTime{};
}

// The game was killed before the settings file knew of its last automatic save. One that is older than the slot saved
// last had only been loaded.
void FindUnsettledSave(const std::vector<std::uint8_t>& backup)
{
    const int slot = FindNewestAutoSlot();
    const int last = g_settings.lastSavedSlot;
    const bool isOlder = last >= 0 && GetWriteTime(slot) < GetWriteTime(last);
    if (slot == last || isOlder || ReadWhole(GetSlotPath(slot)) != backup)
        return;
    g_settings.lastSavedSlot = slot;
    SaveConfigFileSoon();
}

bool IsInSlot(const std::vector<std::uint8_t>& bytes)
{
    for (int slot = 0; slot < SaveSlot::FirstBattle; ++slot)
        if (const auto info = host::GetFileInfo(GetSlotPath(slot));
            info && info->size == bytes.size() && ReadWhole(GetSlotPath(slot)) == bytes)
            return true;
    return false;
}

} // namespace

std::string GetSlotPath(int slot)
{
    return GetSavePath("Save%03d.dat", slot);
}

bool CGameManager::SaveSlot(int slot)
{
    g_saveWriter.Finish();
    const int formerSlot = g_settings.lastSavedSlot;
    if (!Settle(slot, WriteSlot(slot, WriteSaveFile(TakeSavedGame()))))
        return false;
    RememberSavedParty();
    if (g_settings.lastSavedSlot != formerSlot)
        SaveConfigFile(); // a game that is killed must find this slot again
    if (slot != SaveSlot::Session)
        DeleteBackups(); // they are older than what the player wants to go on with
    if (g_slotChoice.storyFlag >= 0)
        SetScriptFlag(g_slotChoice.storyFlag, 1);
    return true;
}

bool CGameManager::LoadSlot(int slot)
{
    g_saveWriter.Finish();
    std::vector<std::uint8_t> bytes = ReadWhole(GetSlotPath(slot));
    if (!Load(bytes))
        return false;
    if (slot != SaveSlot::Session)
        StartBackup([bytes = std::move(bytes)] { return bytes; }); // this game goes on now, not the one that was left
    return true;
}

void CGameManager::AutoSave()
{
    if (g_bStateReplay || g_stateMap.GetInt(key::SaveDisabled))
        return;
    StartAutoSave(TakeSavedGame());
}

// A script may ask what nobody can answer again and again, and would soon fill all automatic slots with that.
void SaveAtChoice()
{
    const bool hasAnswer = g_nWaitWord != WaitWord::ChoiceMenu || !IsChoiceWithoutAnswer();
    if (g_stateMap.GetInt(key::ChoiceAutosave) && (hasAnswer || !HasBeenSaved() || HasPartyChangedSinceSave()))
        GetGameManager().AutoSave();
}

void SaveBattleStart()
{
    if (g_stateMap.GetInt(key::SaveDisabled) || !g_restorePoints.battleStart)
        return;
    SavedGame saved = TakeSavedGame();
    saved.game = *g_restorePoints.battleStart;
    ForgetAttempt(saved.game.scene, saved.history);
    StartAutoSave(std::move(saved));
}

void KeepPassedSave()
{
    if (g_stateMap.GetInt(key::SaveDisabled))
        return;
    g_passedSave = {{MakeHeaderTexts(), {}}, TakeGame(), g_rollbackHistory, g_restorePoints};
}

void ForgetPassedSave()
{
    g_passedSave.reset();
}

void WritePassedSave()
{
    if (!g_passedSave)
        return;
    g_passedSave->header.thumbnails = TakeScenePictures();
    StartAutoSave(*std::exchange(g_passedSave, std::nullopt));
}

bool CGameManager::RecoverFromBackup()
{
    g_saveWriter.Finish();
    std::vector<std::uint8_t> backup = std::exchange(g_crashBackup, {});
    if (!Load(backup))
        return false;
    FindUnsettledSave(backup);
    if (IsInSlot(backup))
        return true;
    g_lastSave.isLost = true; // that of a killed game goes when this one ends
    if (g_isBackupRefused)
        g_crashBackup = std::move(backup); // a fight may follow, and whoever leaves that has nothing else to go on with
    return true;
}

bool CGameManager::CanSave() const
{
    return !g_stateMap.GetInt(key::PanelsHidden) && g_settings.saveEnabled && !g_stateMap.GetInt(key::SaveDisabled);
}

int ReadSaveSlotHeader(int slot, SaveHeader& header)
{
    g_saveWriter.Finish();
    return ReadHeader(GetSlotPath(slot), header);
}

bool RewriteSaveSlotHeader(int slot, const std::string& comment)
{
    g_saveWriter.Finish();
    const std::vector<std::uint8_t> bytes = ReadWhole(GetSlotPath(slot));
    SaveHeader header;
    if (!ReadSaveHeader(bytes, header))
        return false;
    header.texts.m_mapString[key::Message] = comment;
    return Write(GetSlotPath(slot), ReplaceSaveHeader(bytes, header));
}

bool IsSlotGood(int slot)
{
    g_saveWriter.Finish();
    SavedGame saved;
    return Read(ReadWhole(GetSlotPath(slot)), saved);
}

void SpareSlots(const std::vector<int>& slots)
{
    g_sparedSlots = slots;
}

bool IsSlotProtected(int slot)
{
    return !IsPlayerSlot(slot) || g_settings.slotProtected[slot];
}

bool ExchangeSlots(int first, int second)
{
    if (!IsPlayerSlot(first) || !IsPlayerSlot(second))
        return false;
    g_saveWriter.Finish();
    const std::string path = GetSlotPath(first);
    const std::string other = GetSlotPath(second);
    const bool isFilled = host::GetFileInfo(path).has_value();
    const bool isOtherFilled = host::GetFileInfo(other).has_value();
    const bool isDone = isFilled && isOtherFilled ? host::ExchangeFiles(path, other)
                        : isFilled                ? host::RenameFile(path, other)
                                                  : host::RenameFile(other, path);
    if (!isDone)
        return false;
    std::swap(g_settings.slotProtected[first], g_settings.slotProtected[second]);
    if (std::int32_t& last = g_settings.lastSavedSlot; last == first || last == second)
        last = last == first ? second : first;
    SaveConfigFileSoon();
    g_onSlotChanged(first);
    g_onSlotChanged(second);
    return true;
}

bool DeleteSlot(int slot)
{
    g_saveWriter.Finish();
    if (!IsPlayerSlot(slot) || !host::RemoveFile(GetSlotPath(slot)))
        return false;
    if (!HasUnsavedGains())
        RememberKeptParty(); // he may be clearing up: loading one slot after the other makes no saves
    g_lastSave.isLost = true;
    g_settings.slotProtected[slot] = 0;
    if (g_settings.lastSavedSlot == slot)
        g_settings.lastSavedSlot = -1;
    SaveConfigFileSoon();
    g_onSlotChanged(slot);
    return true;
}

int FindLastSlot()
{
    g_saveWriter.Finish();
    if (g_settings.lastSavedSlot >= 0 && IsSlotGood(g_settings.lastSavedSlot))
        return g_settings.lastSavedSlot;
    std::vector<std::pair<host::LocalTime, int>> slots;
    for (int slot = 0; slot < SaveSlot::FirstBattle; ++slot)
        if (SaveHeader header; ReadSaveSlotHeader(slot, header) == 1)
            slots.emplace_back(GetSaveTime(header), slot);
    std::ranges::sort(slots, std::greater());
    const auto newest = std::ranges::find_if(slots, IsSlotGood, &std::pair<host::LocalTime, int>::second);
    return newest != slots.end() ? newest->second : -1;
}

std::string GetSlotName(int slot)
{
    if (slot >= SaveSlot::FirstBattle)
        return "BATTLE " + std::to_string(slot - SaveSlot::FirstBattle + 1) + "番";
    if (slot >= SaveSlot::FirstAuto)
        return "AUTO " + std::to_string(slot - SaveSlot::FirstAuto + 1) + "番";
    return std::to_string(slot + 1) + "番";
}

std::string FormatSaveComment(std::string_view text, int limit, bool forEditing)
{
    constexpr std::string_view ownCharacter = "@g"; // and the character that stands for it
    std::string shown;
    int width = 0;
    for (std::size_t position = 0; position < text.size();)
    {
        const bool isOwn = text.substr(position).starts_with(ownCharacter);
        const std::size_t ownLength = std::min(text.size() - position, ownCharacter.size() + 2);
        const std::size_t length = isOwn ? ownLength : sjis::CharLength(text, position);
        width += isOwn ? 2 : static_cast<int>(length);
        if (width > limit)
            break;
        shown += isOwn && forEditing ? "　" : text.substr(position, length);
        position += length;
    }
    return shown;
}

void RotateBackups()
{
    if (!HasBeenSaved())
        return;
    StartBackup([saved = TakeSavedGame()] { return WriteSaveFile(saved); });
}

void DeleteBackups()
{
    g_saveWriter.Finish();
    for (int number = 0; number < kBackups; ++number)
        host::RemoveFile(GetBackupPath(number));
}

void SettleBackups()
{
    g_saveWriter.Finish();
    if (g_crashBackup.empty())
        return DeleteBackups();
    if (!MoveCrashBackupToFront())
        for (int oldest = kBackups - 1; !Write(GetBackupPath(0), g_crashBackup) && oldest >= 0; --oldest)
            host::RemoveFile(GetBackupPath(oldest)); // a full disk has room for it then
    for (int number = 1; number < kBackups; ++number)
        host::RemoveFile(GetBackupPath(number));
}

void FindCrashBackup()
{
    g_saveWriter.Finish();
    for (int number = 0; number < kBackups && g_crashBackup.empty(); ++number)
    {
        if (IsBackupLeftOver(number))
            continue;
        SavedGame saved;
        std::vector<std::uint8_t> bytes = ReadWhole(GetBackupPath(number));
        if (Read(bytes, saved))
            g_crashBackup = std::move(bytes);
    }
}

bool HasCrashBackup()
{
    g_saveWriter.Finish();
    return !g_crashBackup.empty();
}
