/*
 * Lets text commands look into the running story and act on it. The two tables at the end pair a
 * word with a function that gets the rest of the command as one string: readers answer with text,
 * often "none" where there is nothing to tell, and orders answer whether they were taken. Nearly
 * all of them work directly on the global state of the game; only the kept pictures and the
 * reading time live here. Numbers read with std::stoi or std::stoul throw when the argument does
 * not start with one.
 */
#include "app/play/PlayWords.h"

#include "adv/balloon/Balloon.h"
#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/ScriptSequenceManager.h"
#include "adv/menu/MenuManager.h"
#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/sound/Bgm.h"
#include "adv/scene/sound/SceneSound.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/graphics/Draw.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/window/FrameTimer.h"
#include "engine/script/Script.h"
#include "game/FrameSteps.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/save/History.h"
#include "game/save/SaveActions.h"
#include "game/save/SaveSlots.h"
#include "host/Files.h"
#include "host/Text.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"
#include "ui/widgets/Button.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>

namespace
{

// Takes "x y" and answers with six hex digits. The mask drops the top byte, which would otherwise
// make eight digits, more than the buffer holds.
std::string ReadPixel(const std::string& argument)
{
    int x = 0;
    int y = 0;
    std::istringstream(argument) >> x >> y;
    char text[8];
    std::snprintf(text, sizeof text, "%06X", g_screenSurface->GetPixel(x, y) & 0xFFFFFF);
    return text;
}

std::string ReadMap(const std::string& argument)
{
    // Keys and texts of the map are not in UTF-8, so both are converted on the way. A text hides a
    // number stored under the same key.
    const std::string key = host::FromUtf8(argument);
    const auto text = g_stateMap.m_mapString.find(key);
    return text != g_stateMap.m_mapString.end() ? host::ToUtf8(text->second) : std::to_string(g_stateMap.GetInt(key));
}

std::string ReadSlotComment(const std::string& slot)
{
    // The header is only used when the result is above zero; any other result counts as a slot
    // without a comment.
    SaveHeader header;
    return ReadSaveSlotHeader(std::stoi(slot), header) > 0 ? host::ToUtf8(header.texts.GetString(key::Message))
                                                           : "none";
}

bool StartScript(const std::string& argument)
{
    std::string name;
    int marker = 0;
    std::istringstream(argument) >> name >> marker;
    // Reads the flag and clears it in one go, so the old scene and game are dropped just once
    // after a closing, and before the new script is loaded.
    if (std::exchange(g_bQuitting, false)) // the window was closed: this is the next evening
    {
        GetGameManager().ReleaseScene();
        GetGameManager().ForgetGame();
    }
    // Set before the load and not put back here if that fails. A marker that is left out is 0.
    g_nControllerState = ControllerState::Play;
    g_nWaitWord = WaitWord::Run;
    return GetGameManager().LoadScript(name, marker);
}

bool ChangeFlag(const std::string& argument)
{
    int flag = 0;
    int value = 0;
    // Both numbers are needed: "12" alone changes no flag and answers false, unlike ChangeSetting,
    // which takes a missing value as 0.
    if (!(std::istringstream(argument) >> flag >> value))
        return false;
    SetScriptFlag(flag, value);
    return true;
}

bool ChangeSetting(const std::string& argument)
{
    int number = -1;
    int value = 0;
    std::istringstream(argument) >> number >> value;
    // The pointer leads into the settings themselves, so writing through it changes them at once.
    // Null means that the number has no word, and nothing is written.
    std::int32_t* const word = g_settings.FindWord(number);
    if (word)
        *word = value;
    return word != nullptr;
}

bool SetWindowMode(const std::string& argument)
{
    // Stored first, because SetWindowMode is not handed the mode.
    g_settings.windowMode = std::stoi(argument);
    GetGameManager().SetWindowMode();
    return true;
}

std::string ReadMusic(const std::string&)
{
    // No music and music whose number is missing in the table both end as "none"; otherwise the
    // answer is the file and the volume.
    const BgmRow* const row = g_currentBgm ? g_gameTables.bgms.Find(g_currentBgm->GetNumber()) : nullptr;
    return row ? host::ToUtf8(row->file) + " " + std::to_string(g_currentBgm->GetVolume()) : "none";
}

// "Soriha.spm smile 640 720": who stands at a position, how she looks and where she is now.
std::string ReadStandLook(const std::string& position)
{
    const CStand* const stand = FindStand(std::stoi(position));
    // An empty position and a stand whose row is not in the table give the same answer.
    const CharacterRow* const row = stand ? g_gameTables.characters.Find(stand->GetRow()) : nullptr;
    if (!row)
        return "none";
    return host::ToUtf8(row->stand + " " + row->expression) + " " + std::to_string(stand->GetX()) + " " +
           std::to_string(stand->GetY());
}

std::string ReadStandPattern(const std::string& position)
{
    const CStand* const stand = FindStand(std::stoi(position));
    return stand ? std::to_string(stand->m_nPattern) : "none";
}

// The picture of the face that can be seen.
std::string ReadFace(const std::string&)
{
    const bool isSeen = g_currentFace && g_currentFace->m_counter.GetValue() > 0;
    return isSeen ? host::ToUtf8(g_gameTables.characters.Find(g_currentFace->m_nId)->face) : "none";
}

// The balloons of a character, the oldest first; what is written in them.
std::string ReadBalloonTexts(const std::string& character)
{
    // Two balloons read as "Hello | Wait". The separator only comes once there is text before it,
    // and balloons without any text give "none", as if there were no balloon.
    std::string texts;
    for (const CBalloon* const balloon : CBalloonManager::GetInstance().GetBalloonsOfChar(std::stoi(character)))
        texts += (texts.empty() ? "" : " | ") + balloon->GetText()->GetLayout().GetPlainText();
    return texts.empty() ? "none" : host::ToUtf8(texts);
}

// How loud the sound of that id is heard, of 256.
template <SoundTable& Sounds>
std::string ReadLoudness(const std::string& id)
{
    // The table is a template argument, so that one function serves both the effects and the
    // looping voices.
    const CSceneSound* const sound = Sounds.Find(std::stoi(id));
    return sound ? std::to_string(sound->GetHeardVolume()) : "none";
}

// How many quarters of the screen, counted from its top, hold sprites of a group.
std::string ReadGroupSpread(const std::string& number)
{
    const CScriptObjectGroup* const group = FindObjectGroup(std::stoi(number));
    if (!group)
        return "none";
    // A set, so sprites in the same quarter count once. On a screen 720 high, y = 500 gives 2000 /
    // 720 = 2, the third quarter. Sprites above the screen have to be left out first, as -100
    // would be rounded to quarter 0. A group without visible sprites answers 0, not "none".
    std::set<int> quarters;
    for (const TObjectPointer<CScriptObject>& sprite : group->GetSprites())
        if (sprite && sprite->GetY() >= 0 && sprite->GetY() < g_nBaseScreenHeight)
            quarters.insert(sprite->GetY() * 4 / g_nBaseScreenHeight);
    return std::to_string(quarters.size());
}

// Pictures of the scene that an order has put aside.
std::map<std::string, std::vector<std::uint32_t>> g_keptPictures;

// Empty when no last picture exists; KeepPicture and ReadLikeness both take that as a failure.
std::vector<std::uint32_t> TakePicture()
{
    std::vector<std::uint32_t> pixels;
    if (const auto& picture = g_objectManager->GetLastPicture())
        picture->CopyFromPixels(pixels);
    return pixels;
}

bool KeepPicture(const std::string& name)
{
    // Replaces what was kept under this name, even if the new picture is empty.
    g_keptPictures[name] = TakePicture();
    return !g_keptPictures[name].empty();
}

// Percent of the pixels that are as they were; only all of them are 100.
std::string ReadLikeness(const std::string& name)
{
    const std::vector<std::uint32_t> now = TakePicture();
    // An unknown name makes an empty entry here, which the next check turns into "none". That
    // check also keeps the index within both pictures and the division away from zero.
    const std::vector<std::uint32_t>& before = g_keptPictures[name];
    if (now.size() != before.size() || now.empty())
        return "none";
    std::size_t same = 0;
    for (std::size_t i = 0; i < now.size(); ++i)
        same += now[i] == before[i];
    // Rounded down: 921599 equal pixels of 921600 are 99.
    return std::to_string(same * 100 / now.size());
}

// Everything live goes and is made again from the records, as after a load.
bool RebuildScene(const std::string&)
{
    // The order matters: the story is stored while the scene still lives, and what the reset has
    // ended is flushed before the new objects are made, so that old and new never stand side by
    // side.
    StoreStory();
    GetGameManager().ResetScene({.fadeSounds = true, .keepsScreen = true});
    g_objectManager->FlushDeadObjects();
    GetGameManager().RebuildScene();
    return true;
}

bool SaveGame(const std::string& slot)
{
    return GetGameManager().SaveSlot(std::stoi(slot));
}

bool SaveAutomatically(const std::string&)
{
    GetGameManager().AutoSave();
    return true;
}

// As the player does it, without the question before.
bool LoadGame(const std::string& slot)
{
    g_slotChoice.slot = std::stoi(slot);
    ConfirmLoadFromStory();
    // True means that the load has been accepted and is pending, not that the saved scene is
    // already there.
    return g_nControllerState == ControllerState::PendingAction;
}

bool StepBack(const std::string&)
{
    if (!CanGoBackOneStep())
        return false;
    ConfirmStepBack();
    return true;
}

// To a line of the backlog; 1 is the one before the newest.
bool ReturnToLine(const std::string& linesBack)
{
    const std::size_t distance = std::stoul(linesBack);
    if (distance >= g_backlog.size())
        return false;
    const BACKLOGRECORD& line = *(g_backlog.end() - 1 - static_cast<std::ptrdiff_t>(distance));
    // ConfirmBacklogLine takes no argument, so the goal is handed over in this global. It stays
    // set even when the way back is refused.
    g_backlogJump = {line.jumpId, line.jumpCounter};
    if (!CanGoBackTo(g_backlogJump))
        return false;
    ConfirmBacklogLine();
    return true;
}

bool JumpToNextChoice(const std::string&)
{
    // Answers true whether or not a choice lies ahead.
    ConfirmNextChoice();
    return true;
}

bool OpenMenu(const std::string& argument)
{
    CMenuManager::GetInstance().OpenMenu(std::stoi(argument));
    return true;
}

// Frames that a reader looks at a message, a notice or a page of help before he taps it away; 0 without one.
int g_readingFrames = 0;

void TurnPages()
{
    // Counts the frames in a row in which something waits to be read; one frame without it starts
    // again at 0. With 30 reading frames the press comes in frames 30, 60 and so on, so a page
    // that follows without a break gets its full time, too.
    static int frames = 0;
    constexpr int kReadings[] = {WaitWord::Message, WaitWord::MessagePage, WaitWord::Show, WaitWord::MessageBox};
    const bool isShown = g_nControllerState == ControllerState::HelpPage || std::ranges::count(kReadings, g_nWaitWord);
    frames = isShown && g_readingFrames > 0 ? frames + 1 : 0;
    if (frames > 0 && frames % g_readingFrames == 0)
        g_inputState.trigger[0] |= InputBit::Decide;
}

bool SetReading(const std::string& frames)
{
    // The static makes this happen on the first order only; later ones just change the number. The
    // step goes in front of the others, so that its press is there before they run. With 0 it
    // stays in place but presses nothing.
    [[maybe_unused]] static const bool isReading =
        (g_frameSteps.insert(g_frameSteps.begin(), {"reading", TurnPages}), true);
    g_readingFrames = std::stoi(frames);
    return true;
}

} // namespace

// Answers are always text: yes and no come as 1 and 0, and no focus as -1.
const std::vector<PlayWord> g_storyPlayWords = {
    {"state", [](const std::string&) { return GetStateName(g_nControllerState); }},
    {"wait", [](const std::string&) { return GetWaitName(g_nWaitWord); }},
    {"skip", [](const std::string&) { return std::to_string(g_nSkipLevel); }},
    {"script", [](const std::string&) { return host::ToUtf8(g_mainScript->m_strName); }},
    {"line", [](const std::string&) { return std::to_string(g_mainScript->m_nLine); }},
    {"result", [](const std::string&) { return std::to_string(g_mainScript->m_nRegisterA); }},
    {"flag", [](const std::string& number) { return std::to_string(GetScriptFlag(std::stoi(number))); }},
    {"map", ReadMap},
    {"setting", [](const std::string& number) { return std::to_string(g_settings.Word(std::stoi(number))); }},
    {"mouse",
     [](const std::string&) {
         return std::to_string(g_inputState.mouseX) + " " + std::to_string(g_inputState.mouseY);
     }},
    {"pixel", ReadPixel},
    {"slot", ReadSlotComment},
    {"file",
     [](const std::string& name) { return std::to_string(host::GetFileInfo(g_userDataFolder + name).has_value()); }},
    {"paced", [](const std::string&) { return std::to_string(GetFrameTimer().IsPaced()); }},
    {"music", ReadMusic},
    {"stand", ReadStandLook},
    {"pattern", ReadStandPattern},
    {"face", ReadFace},
    {"balloon", ReadBalloonTexts},
    {"objective",
     [](const std::string&) { return std::to_string(CScriptSequenceManager::GetInstance().GetCurrentSequenceNo()); }},
    {"effect", ReadLoudness<g_ses>},
    {"loopvoice", ReadLoudness<g_loopVoices>},
    {"group", ReadGroupSpread},
    {"likeness", ReadLikeness},
    {"menu", [](const std::string&) { return std::to_string(g_currentMenuType); }},
    {"focus", [](const std::string&) { return std::to_string(g_focus ? g_focus->m_nId : -1); }},
};

// Some words are in both tables with different meanings: "flag" reads or changes a flag, "menu"
// tells or opens one, and "line" is the line of the script there but a line of the backlog here.
const std::vector<PlayOrder> g_storyPlayOrders = {
    {"start", StartScript},  {"set", ChangeSetting},          {"flag", ChangeFlag},        {"window", SetWindowMode},
    {"keep", KeepPicture},   {"rebuild", RebuildScene},       {"save", SaveGame},          {"load", LoadGame},
    {"back", StepBack},      {"line", ReturnToLine},          {"ahead", JumpToNextChoice}, {"menu", OpenMenu},
    {"reading", SetReading}, {"autosave", SaveAutomatically},
};
