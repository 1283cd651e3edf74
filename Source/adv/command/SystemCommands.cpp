/*
 * Lets scripts load the game's definition, leave the game, and ask or set things outside the
 * scene, such as clock, mouse, settings, events and the system voice. AddSystemCommands ties small
 * functions to command numbers; what has to outlast the moment goes into g_stateMap, the rest is
 * read from the tables, settings and input when asked. RebuildDefinition takes the same path as
 * the script's own load command, with the name from the state map, so LoadSystemFile has to keep
 * that name up to date.
 */
#include "adv/command/SystemCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/menu/gallery/PlayList.h"
#include "adv/scene/Mascot.h"
#include "base/Random.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/Wave.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "host/Clock.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/MouseCursor.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

#include <array>

namespace
{

// Script numbers count from this word: 0 reads word 530, and -530 reads word 0.
constexpr int kFirstScriptSetting = 530; // word of the settings
constexpr int kColorStep = 16;
// SetEventNumber takes this value without looking for a row.
constexpr int kNoEvent = -1;

template <const char* const& Key>
void SetText(std::string text)
{
    g_stateMap.m_mapString[Key] = std::move(text);
}

bool LoadSystemFile(std::string name)
{
    // An empty name leaves everything as it is, the recorded name included, so RebuildDefinition
    // does nothing when none was recorded.
    if (name.empty())
        return false;
    const bool isLoaded = GetGameManager().LoadSystemFile(name);
    // Menu scripts, story controls, mascots and the play list depend on the definition, so they
    // are renewed after a successful load. After a failure the old ones stay.
    if (isLoaded)
    {
        CMenuManager::GetInstance().LoadScripts();
        CreateStoryControls();
        CreateMascots();
        ClearPlayList();
    }
    // The name is taken from g_systemFile and not from the argument, and it is written after a
    // failed load too.
    g_stateMap.m_mapString[key::SystemFileName] = g_systemFile;
    return isLoaded;
}

int Random(int count)
{
    // The result runs from 0 to count - 1, so 6 gives 0 to 5. A count below 1 gives 0, which also
    // keeps the remainder from dividing by zero.
    return ScriptValueHook(count < 1 ? 0 : g_randomEngine() % count);
}

// The title script itself ends the game.
void QuitGame(bool toTitle)
{
    // Saved before the ways part, so the read flags are kept whether the player goes to the title
    // or leaves.
    GetGameManager().SaveReadFlags();
    // When a return to the title is already under way, or GoToTitle fails, the game ends instead.
    // Input is switched on again because the script may have left it disabled, and the title needs
    // it.
    if (toTitle && !g_bReturningToTitle && GoToTitle())
    {
        g_stateMap.m_mapInt[key::InputDisabled] = 0;
        return;
    }
    GetGameManager().EndGame();
}

void ShowEventInfoBelow(int x, int y, int event)
{
    ShowEventInfo(x, y, event, false);
}

void StartLoading()
{
    GetGameManager().CreateLoadingThread();
}

// The flags that get year, month, day, hour, minute and second; below 0 none.
void GetDateTime(std::array<int, 6> flags)
{
    // The clock is read once, so that all parts belong to the same moment even at the turn of a
    // minute. The flags 5, -1, -1, 6, -1, -1 put the year into flag 5 and the hour into flag 6.
    const host::LocalTime now = host::GetLocalTime();
    const std::array<int, 6> parts{now.year, now.month, now.day, now.hour, now.minute, now.second};
    for (std::size_t i = 0; i < flags.size(); ++i)
        if (flags[i] >= 0)
            SetScriptFlag(flags[i], ScriptValueHook(parts[i]));
}

int GetConfigValue(int number)
{
    const bool isThere = number >= -kFirstScriptSetting && number < Settings::kWordCount;
    return ScriptValueHook(isThere ? g_settings.Word(kFirstScriptSetting + number) : 0);
}

// 0 red, 1 green, 2 blue of a character's name.
template <int Part>
int GetNameColor(int character)
{
    // Each colour takes three entries in the table, so colour 2 has its green in entry 2 * 3 + 1 =
    // 7. An entry of 15 becomes 15 * 16 = 240. A character without a row gives 0.
    const VoiceCharacterRow* const row = g_gameTables.voiceCharacters.Find(character);
    return ScriptValueHook(row ? g_persistentTables.colors.Get(row->color * 3 + Part) * kColorStep : 0);
}

void ShowMouseCursor()
{
    if (g_mouseCursor)
        g_mouseCursor->Show();
}

void HideMouseCursor()
{
    if (g_mouseCursor)
        g_mouseCursor->Hide();
}

void DisableInput(int skipMarker, bool leftClickSkips)
{
    // All three values are written together, so a marker from an earlier call cannot stay in
    // force.
    g_stateMap.m_mapInt[key::InputDisabled] = 1;
    g_stateMap.m_mapInt[key::SkipBank] = skipMarker;
    g_stateMap.m_mapInt[key::LeftClickSkips] = leftClickSkips;
}

int IsMouseActive()
{
    return ScriptValueHook(g_inputState.mouseActive);
}

int GetMouseX()
{
    return ScriptValueHook(g_inputState.mouseX);
}

int GetMouseY()
{
    return ScriptValueHook(g_inputState.mouseY);
}

int IsMouseButtonDown(int button)
{
    // 0 is the left button, 1 the right and 2 the middle one; any other number answers 0.
    const std::array<bool, 3> clicks{g_inputState.LeftClick(), g_inputState.RightClick(), g_inputState.MiddleClick()};
    return ScriptValueHook(button >= 0 && button < std::ssize(clicks) && clicks[button]);
}

// Replaying a loaded game ends in front of the setup menu, which the player has to see again.
void SetSaveMessage(std::string message)
{
    // The text has to match exactly. If the script's wording changes, this has to change with it,
    // or the replay would run on past the menu. Wait and script flag are set here because the
    // replay stops in the middle of the script.
    if (g_bStateReplay && message == "セットアップメニュー")
    {
        g_bStateReplay = false;
        g_nCurrentAction = CurrentAction::SetupScreen;
        g_wait.kind = 0;
        g_stateMap.m_mapInt[key::ScriptFlag] = 128;
    }
    g_stateMap.m_mapString[key::SaveMessage] = std::move(message);
}

void SetSaveTag(std::string tag, int character)
{
    g_stateMap.m_mapString[key::SaveTag] = std::move(tag);
    g_stateMap.m_mapInt[key::SaveTagCharacter] = character;
}

void SetEventNumber(int event)
{
    // A missing event is only traced; its number is stored regardless, and GetEventTableValue then
    // answers -1 for it.
    if (event != kNoEvent && !g_gameTables.events.Find(event))
        TraceMissingRow("Event", event);
    g_stateMap.m_mapInt[key::EventNumber] = event;
}

int GetEventNumber()
{
    return g_stateMap.GetInt(key::EventNumber);
}

int GetEventTableValue(int event)
{
    const EventRow* const row = g_gameTables.events.Find(event);
    return row ? row->value : -1;
}

int GetEventCharacter(int event, int slot)
{
    const EventRow* const row = g_gameTables.events.Find(event);
    // A missing event and a slot outside the list give the same -1.
    return row && slot >= 0 && slot < std::ssize(row->characters) ? row->characters[slot] : -1;
}

void PlayVoiceLine(int character, int line)
{
    // The order is turned round: scripts name the character first, PlaySystemVoice wants the line
    // first.
    PlaySystemVoice(line, character);
}

void PlayVoiceFile(std::string file)
{
    PlaySystemVoice(file);
}

void StopVoice()
{
    if (g_systemVoice)
        g_systemVoice->Stop();
}

void WaitVoice()
{
    // Only the wait word is set here; no id is needed, as there is a single system voice.
    g_nWaitWord = WaitWord::SystemVoice;
}

int GetVoiceCharacter()
{
    return ScriptValueHook(g_settings.systemVoiceCharacter);
}

} // namespace

void RebuildDefinition()
{
    // The name is handed over by value, so that LoadSystemFile can write the same key at its end
    // without touching its argument.
    LoadSystemFile(g_stateMap.GetString(key::SystemFileName));
}

// Scripts call by these numbers, so an existing number has to keep its meaning and its parameters.
void AddSystemCommands()
{
    AddCommands({
        {0, LoadSystemFile},
        {2, QuitGame},
        {4, Random},
        {6, StartLoading},
        {7, SetSwitch<key::EffectSpeedFixed, 0>},
        {8, SetSwitch<key::EffectSpeedFixed, 1>},
        {9, GetDateTime},
        {27, SetSaveMessage},
        {28, SetSaveTag},
        {30, GetConfigValue},
        {52, GetNameColor<0>},
        {53, GetNameColor<1>},
        {54, GetNameColor<2>},
        {55, ShowMouseCursor},
        {56, HideMouseCursor},
        {57, SetSwitch<key::InputDisabled, 0>},
        {58, DisableInput},
        {59, IsMouseActive},
        {60, GetMouseX},
        {61, GetMouseY},
        {62, IsMouseButtonDown},
        {69, SetEventNumber},
        {70, GetEventNumber},
        {71, GetEventTableValue},
        {72, GetEventCharacter},
        {73, SetText<key::EventName>},
        {74, ShowEventInfoBelow},
        {75, CloseHelpChip},
        {433, PlayVoiceLine},
        {434, PlayVoiceFile},
        {435, StopVoice},
        {436, WaitVoice},
        {437, GetVoiceCharacter},
    });
}
