/*
 * Shows the camp and field menu as a column of buttons and carries out their commands.
 * ChooseLayout picks a layout from game mode, camp, field map and save point; the constructor
 * makes one button for each command in that layout's list. The buttons report to OnNotify, which
 * opens another menu or, for leaving and going on, hands the script a result in register A: 0 for
 * back, 1 for onwards. Ending an exploration may need an answer first, so it is begun in
 * GiveUpExploration and finished by Update in a later frame.
 */
#include "menu/camp/MainMenuWindow.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/FocusMemory.h"
#include "adv/menu/MenuManager.h"
#include "base/Format.h"
#include "battle/mode/Practice.h"
#include "battle/rule/BattleRoster.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/FieldTables.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "menu/camp/CampField.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/Notices.h"

#include <vector>

using CBattleCommon::g_battleStatus;
using enum CMainMenuWindow::Command;
using Layout = CMainMenuWindow::Layout;

namespace
{

constexpr int kWidth = 282;
constexpr int kNarrowWidth = 182;
constexpr int kPitch = 25;
constexpr int kAsksBeforeExit = 15; // a system value
constexpr int kSilent = -1;

// What a button shows and opens. Leave and GoOn have no menu, as OnNotify handles them before it
// reaches OpenEntry.
struct Entry
{
    const char* label;
    int menu = MenuType::None;
    int voice = kSilent; // line of the system voice
};

// By Command.
constexpr Entry kEntries[CommandCount] = {
    {"バトルキャラ変更", MenuType::BattleCharacter, 16},
    {"武器・技", MenuType::Weapon, 17},
    {"衣装", MenuType::Costume, 18},
    {"アンヴェルタイズ", MenuType::Anveltize, 19},
    {"ステータス", MenuType::Status, 20},
    {"クエスト", MenuType::Quest, 21},
    {"ヘルプ", MenuType::Help, 22},
    {"セーブ", MenuType::Save, SystemVoiceLine::SaveMenu},
    {"ロード", MenuType::Load, SystemVoiceLine::LoadMenu},
    {"文章履歴", MenuType::Backlog},
    {"設定", MenuType::Settings, SystemVoiceLine::SettingsMenu},
    {"戻る"},
    {"次へ"},
    {"アイテム倉庫", MenuType::Storage, 17},
    {"オンラインランキング", MenuType::Ranking},
};

// By Layout.
const std::vector<CMainMenuWindow::Command> kLayouts[] = {
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Save, Load, Backlog, Settings},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Save, Load, Backlog, Settings, Leave},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Load, Backlog, Settings, Leave},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Save, Load, Backlog, Settings},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Load, Backlog, Settings},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Save, Load, Backlog, Settings, Leave, GoOn},
    {BattleCharacters, Weapons, Costumes, Anveltize, Status, Quests, Help, Load, Backlog, Settings, GoOn},
    {BattleCharacters, Weapons, Costumes, Status, Ranking, Help, Settings, Leave, GoOn},
    {Weapons, Costumes, Anveltize, Status, Help, Backlog, Settings},
    {Weapons, Costumes, Anveltize, Status, Help, Storage, Backlog, Settings},
    {Weapons, Costumes, Anveltize, Status, Help, Storage, Backlog, Settings, Leave, GoOn},
};

// The layout's value is the index, so the lists must stay in the order of the enum.
const std::vector<CMainMenuWindow::Command>& GetCommands(Layout layout)
{
    return kLayouts[static_cast<int>(layout)];
}

const char* GetLabel(CMainMenuWindow::Command command, Layout layout)
{
    const bool isExploring = layout == Layout::SavePointWithExit || layout == Layout::FieldWithExit;
    return command == Leave && isExploring ? "探索終了" : kEntries[command].label;
}

// Both refusals come before the voice and the switch, so a refused entry leaves the current menu
// as it is.
void OpenEntry(const Entry& entry)
{
    if (entry.menu == MenuType::Backlog && g_backlog.empty())
    {
        Refuse("バックログが存在しません");
        return;
    }
    if (entry.menu == MenuType::Save && g_stateMap.GetInt(key::SaveDisabled))
    {
        Refuse(g_stateMap.GetString(key::SaveDisabledMessage));
        return;
    }
    if (entry.voice != kSilent)
        PlaySystemVoice(entry.voice);
    CMenuManager::GetInstance().SwitchMenu(entry.menu, -1);
}

void LeaveBattleMode()
{
    EndPractice();
    g_battleMode = BattleMode::Script;
}

// The result is written before the script is set running, so that it is there when the script
// reads it.
void ReturnToScript(int result)
{
    CMenuManager::GetInstance().CloseAll();
    GetGameManager().SelectPlayState();
    g_mainScript->m_nRegisterA = result;
    g_nWaitWord = WaitWord::Run;
}

void GoBackFromCamp()
{
    // Leaving a camp that has begun also forgets the field map, so that the next layout is not
    // chosen as if the party were still there.
    if (g_campStarted)
    {
        g_campStarted = false;
        g_battleStatus.fieldMap = FieldMapNo::None;
    }
    ReturnToScript(0);
}

// Whoever begins again from the camp finds it as he leaves it now.
void SetOut()
{
    // Taken while g_campStarted is still set and before the equipment is changed below, so the
    // snapshot holds the camp's own state.
    if (g_campStarted)
        TakeSessionSnapshot();
    g_campStarted = false;
    if (g_gameMode != GameMode::Story)
        CBattleCommon::ApplyEquipmentSet(0);
    ReturnToScript(1);
}

// The cost is read from the current field map, so it has to be paid before the exploration ends.
// Callers have made sure that the money is enough.
void PayAndEndExploration()
{
    g_battleStatus.money -= GetQuitCost(g_battleStatus.fieldMap);
    EndExploration();
}

} // namespace

// The height follows the number of rows: eleven commands give 32 + 11 * 25 = 307.
CMainMenuWindow::CMainMenuWindow(int x, int y, Layout layout)
    : CAnimeWindow(x, y, IsNarrow(layout) ? kNarrowWidth : kWidth,
                   32 + kPitch * static_cast<int>(GetCommands(layout).size()))
{
    DrawInnerFrame(8, 8, m_nWidth - 16, m_nHeight - 16);
    int top = 15;
    for (const Command command : GetCommands(layout))
    {
        DrawBarParts(FrameStyle::Label, 15, top, m_nWidth - 30);
        // The command is also the button's code, which OnNotify gets back; commands outside the
        // layout keep a null entry.
        m_commands[command].Set(
            AddButton(ButtonKind::PartyBonus, GetLabel(command, layout), 17, top + 2, m_nWidth - 34, this, command));
        top += kPitch;
    }
    // The remembered command may be missing from this layout, as Save is on a plain field. The id
    // is then 0 instead of that of a button.
    const CAnimeButton* last = m_commands[g_lastFocus.partyCommand].Get();
    g_lastFocus.party = last ? last->m_nId : 0;
    if (layout == Layout::Camp)
        TakeLocationFromField();
}

// The mode is tested first, so Checker and Diravi never reach the story's layouts. There a begun
// camp outranks the field, and save points matter only outside a camp.
Layout CMainMenuWindow::ChooseLayout()
{
    const bool hasLocation = g_battleStatus.fieldMap >= 0;
    if (g_gameMode == GameMode::Checker)
        return Layout::Checker;
    if (g_gameMode == GameMode::Diravi)
        return g_campStarted ? Layout::FloorCamp : IsOnSavePoint() ? Layout::FloorSavePoint : Layout::Floor;
    if (g_campStarted)
        return hasLocation ? Layout::CampAtLocation : Layout::Camp;
    if (!hasLocation)
        return Layout::Story;
    if (CanEndExploration())
        return IsOnSavePoint() ? Layout::SavePointWithExit : Layout::FieldWithExit;
    return IsOnSavePoint() ? Layout::SavePoint : Layout::Field;
}

CAnimeButton* CMainMenuWindow::GetButton(Command command) const
{
    return m_commands[command].Get();
}

int CMainMenuWindow::OnNotify(int code, CObject* sender)
{
    if (code < kButtonPressed)
    {
        // Codes below kButtonPressed are bare commands. They are remembered only from the button
        // that has the focus now, so a late message from another cannot overwrite the row.
        if (sender == g_focus.Get())
            g_lastFocus.partyCommand = code;
        return 0;
    }
    // A press arrives as kButtonPressed plus the command.
    const int command = code - kButtonPressed;
    if (command == Leave || command == GoOn)
        g_lastFocus.partyCommand = 0; // the next camp begins on its first row: decide would only leave it again
    if (command == Leave)
    {
        LeaveBattleMode();
        HasFieldMap() ? GiveUpExploration() : GoBackFromCamp();
    }
    else if (command == GoOn)
    {
        LeaveBattleMode();
        SetOut();
    }
    else if (command < CommandCount)
        OpenEntry(kEntries[command]);
    return 0;
}

void CMainMenuWindow::GiveUpExploration()
{
    // While the question is open, a further press must not ask or pay again.
    if (m_bAsks)
        return;
    const int cost = GetQuitCost(g_battleStatus.fieldMap);
    // Money equal to the cost is enough and leaves 0.
    if (g_battleStatus.money < cost)
        Refuse(Format("探索中断に必要なエニグマタイト数（%d）を所持していません", cost));
    else if (GetSystemValue(kAsksBeforeExit) == 0)
        PayAndEndExploration();
    else
    {
        Ask(Format("探索を終了しますか？（エニグマタイトを%d個消費します）", cost));
        // The window is remembered so that Update can tell this question from a later one in the
        // same global.
        m_question = g_checkWindow;
        AddChild(m_question.Get());
        m_bAsks = true;
    }
}

void CMainMenuWindow::Update()
{
    // The question counts as answered when its window is gone or another has taken its place. The
    // flag is cleared before paying, so one answer pays only once.
    if (m_bAsks && (!m_question || m_question != g_checkWindow))
    {
        m_bAsks = false;
        if (g_checkWindowAnswer)
            PayAndEndExploration();
    }
    CAnimeWindow::Update();
}
