#include "app/play/RandomPlayer.h"

#include "adv/menu/bar/StoryBars.h"
#include "app/play/PlayWords.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/window/FrameTimer.h"
#include "engine/script/Script.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "host/Machine.h"
#include "host/Text.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Transition.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace
{

constexpr int kSecond = 60;
constexpr int kShortestRound = 10 * kSecond;
constexpr int kLongestRound = 180 * kSecond;
constexpr int kLongestTroubledRound = 20 * kSecond;
constexpr int kFramesBeforeTrouble = 3 * kSecond;      // until the scene stands
constexpr int kFramesPerForgery[] = {2 * kSecond, 15}; // by turns: time to use what was loaded, and many loads
constexpr int kFramesPerEscape = 20;                   // from what is in the way of trouble
constexpr int kPatience = 120 * kSecond;
constexpr int kTitleFrames = 60; // until what moves there has come to rest
constexpr int kFramesPerGesture = 5;
constexpr int kFramesPerShortCut = 5 * kSecond;
constexpr int kSlowFrameMs = 1000;
constexpr int kHangingFrameMs = 10000;
constexpr std::size_t kMegabyte = 1 << 20;
constexpr std::size_t kAllowedGrowth = 16 * kMegabyte; // caches still meet new pictures late in a run
constexpr std::size_t kRoundsToJudgeMemory = 12;

// Records that are rightly others at a later title: its picture, once the ending was seen, and the global variables of
// the scripts, which outlive a game.
constexpr const char* kOtherLater[] = {key::Visuals, "グローバル数値変数", "グローバル文字列変数"};

enum Device
{
    Keys,
    Pad,
    Mouse,
    DeviceCount,
};

// Changes with whatever a player would call getting somewhere.
std::string DescribeSituation()
{
    std::string situation;
    for (const char* word : {"state", "wait", "script", "line", "menu", "battle"})
        situation += (situation.empty() ? "" : ", ") + std::string(word) + " " + ReadPlayWord(word, "");
    return situation;
}

bool IsTitleScript(const std::string& name)
{
    return ReplaceExtension(name, "bin") == ReplaceExtension(g_systemData.titleScript.name, "bin");
}

// Or in one of its lists: they wait for an answer in a script that the title calls.
bool IsAtTitle()
{
    const CMapData* const calls = g_stateMap.FindChild(key::ScriptCall);
    const CMapData* const caller =
        calls ? calls->FindChild(std::to_string(g_stateMap.GetInt(key::ScriptCallCounter))) : nullptr;
    return IsTitleScript(g_mainScript->m_strName) ||
           (g_nWaitWord == WaitWord::ChoiceButtons && caller && IsTitleScript(caller->GetString(key::FileName)));
}

// Not where a place that is not the story's ends.
bool IsTitleBeginning()
{
    return IsTitleScript(g_mainScript->m_strName) && g_stateMap.GetInt(key::Bank) == g_systemData.titleScript.entry;
}

bool IsReading()
{
    return g_nControllerState == ControllerState::Play && g_nWaitWord == WaitWord::Message && AreBarsAllowed();
}

// In the camp or on a field map of the story. A generated floor is not saved, nor a party whose leader is being chosen:
// until then it has none.
bool IsOnJourney()
{
    const bool isAtHand = g_nControllerState == ControllerState::Play || g_nControllerState == ControllerState::Menu;
    if (!isAtHand || g_nWaitWord != WaitWord::Stopped || g_gameMode != GameMode::Story ||
        g_currentMenuType == MenuType::GameOver || g_currentMenuType == MenuType::BattleCharacter ||
        g_battleMode != BattleMode::Script)
        return false;
    return fieldmap::g_fieldMapManager ? fieldmap::IsFixedMap(fieldmap::g_fieldMapManager->GetMapNo()) : g_campStarted;
}

} // namespace

RandomPlayer::RandomPlayer(std::uint32_t seed, int frames, std::string place, Trouble trouble)
    : m_random(seed), m_mischief(seed), m_trouble(trouble), m_frames(frames), m_place(std::move(place)),
      m_settings(g_settings)
{
}

bool RandomPlayer::Step()
{
    ++m_frame;
    ++m_phaseFrames;
    TimeFrame();
    for (host::RecordedInput& gesture : m_gestures)
        gesture.Step([](const host::RecordedInput::Order&) { return true; });
    std::erase_if(m_gestures, [](const host::RecordedInput& gesture) { return gesture.IsFinished(); });

    switch (m_phase)
    {
    case Phase::GoingToTitle:
        GoToTitle();
        break;
    case Phase::TitleAppears:
        if (g_nWaitWord == WaitWord::ChoiceButtons)
            Begin(Phase::AtTitle);
        break;
    case Phase::AtTitle:
        if (m_phaseFrames < kTitleFrames)
            break;
        CompareTitle();
        return StartRound();
    case Phase::Playing:
        Play();
        break;
    case Phase::Leaving:
        Leave();
        break;
    }
    return true;
}

std::string RandomPlayer::TakeReport()
{
    return std::exchange(m_report, {});
}

// In the processor's time, so that a busy machine does not count.
void RandomPlayer::TimeFrame()
{
    const std::clock_t now = std::clock();
    const auto milliseconds = (now - std::exchange(m_lastClock, now)) / (CLOCKS_PER_SEC / 1000);
    if (milliseconds >= kSlowFrameMs)
        m_report = "slow frame: " + std::to_string(milliseconds) + " ms";
    // A script that goes on at a forged place may go in circles: he would not live to see the end of the round.
    if (milliseconds >= kHangingFrameMs && m_trouble != Trouble::None && m_phase == Phase::Playing)
    {
        ConfirmTitle();
        m_roundFrames = 0;
    }
}

void RandomPlayer::Begin(Phase phase)
{
    m_phase = phase;
    m_phaseFrames = 0;
}

// As after the question in a menu, once every key is up again.
void RandomPlayer::GoToTitle()
{
    const bool isBusy = g_nControllerState & (ControllerState::PendingAction | ControllerState::Loading);
    if (m_phaseFrames > kPatience)
        throw std::runtime_error("the title cannot be reached from " + DescribeSituation());
    // A story comes home by itself, but leaves behind what was opened without it.
    const bool isHome = m_trouble == Trouble::None || m_hasLeft;
    if (g_nControllerState == ControllerState::Play && IsTitleBeginning() && isHome && m_gestures.empty())
    {
        m_gestures.emplace_back("0 move 5 5; +2 tap LeftShift"); // so that the list has its first entry in focus
        Begin(Phase::TitleAppears);
    }
    else if (m_gestures.empty() && !isBusy)
    {
        const bool waitsForKey = g_nWaitWord == WaitWord::Movie || g_bEditingComment ||
                                 g_nControllerState == ControllerState::Confirming || GetGameManager().IsInPanicMode();
        if (waitsForKey)
        {
            if (m_trouble != Trouble::None)
                g_stateMap.m_mapInt[key::InputDisabled] = 0; // no script closes the game to input and then asks
            m_gestures.emplace_back("0 tap Escape; +10 rightclick 640 360; +10 move 640 361");
        }
        else
        {
            RestoreSettings();
            ConfirmTitle();
            m_hasLeft = true;
        }
    }
}

// Before the title is drawn, which names the keys.
void RandomPlayer::RestoreSettings()
{
    g_settings = m_settings;
    GetGameManager().ApplyKeySettings();
    GetGameManager().SetWindowMode();
}

// Nothing of the round that is over has come along.
void RandomPlayer::CompareTitle()
{
    const std::shared_ptr<const Moment> title = Moment::Take();
    if (!m_title)
        m_title = title;
    std::string differences;
    for (const std::string& line : ListDifferences(*title, *m_title))
        if (std::ranges::none_of(kOtherLater, [&](const char* name) { return line.starts_with(host::ToUtf8(name)); }))
            differences += "\n  " + line;
    if (!differences.empty())
        throw std::runtime_error("the title is another than before the first round:" + differences);
}

bool RandomPlayer::StartRound()
{
    GetFrameTimer().SetPaced(true);
    g_surfaceManager->Purge(); // what is only kept in case it is wanted again has not been left behind
    g_waveManager->ReleaseIdle();
    g_objectManager->GetPicturePool() = {};
    m_memory.push_back(host::GetAllocatedBytes());
    m_report = "round " + std::to_string(m_memory.size()) + ": " + std::to_string(m_restores) +
               " loads and steps back so far, " + std::to_string(m_memory.back() / 1024) + " KB in use";
    if (m_frame >= m_frames)
    {
        CheckMemory();
        return false;
    }
    GetGameManager().ResetScene(kLeaveScene);
    GetGameManager().ForgetGame(); // the place would return into the title's list
    RunPlayOrder("start", m_place);
    m_hasLeft = false;
    m_mischief.BeginRound();
    const int longest = m_trouble == Trouble::None ? kLongestRound : kLongestTroubledRound;
    m_roundFrames = std::min(m_random.Between(kShortestRound, longest), m_frames - m_frame);
    Begin(Phase::Playing);
    return true;
}

void RandomPlayer::Play()
{
    if (IsAtTitle() && g_nControllerState == ControllerState::Play)
    {
        RestoreSettings();
        Begin(Phase::GoingToTitle); // its list would let him end the game
        return;
    }
    const bool isRestoring = g_nControllerState == ControllerState::PendingAction;
    m_restores += isRestoring && !m_wasRestoring;
    m_wasRestoring = isRestoring;

    UseDevices();
    if (m_random() % kFramesPerShortCut == 0)
        TakeShortCut();
    else if (m_trouble != Trouble::None && m_phaseFrames > kFramesBeforeTrouble)
        MakeTrouble();
    if (m_phaseFrames >= m_roundFrames)
    {
        m_situation = DescribeSituation();
        if (m_trouble != Trouble::None)
            EndTransition(); // one with an odd duration may last for months, and what a script asks for waits for it
        Begin(m_trouble == Trouble::None ? Phase::Leaving : Phase::GoingToTitle);
    }
}

void RandomPlayer::MakeTrouble()
{
    const bool isPlaying = g_nControllerState == ControllerState::Play && g_nWaitWord != WaitWord::Movie;
    const bool isInMenu = g_nControllerState == ControllerState::Menu;
    const bool wantsOut = !isPlaying && !(isInMenu && m_trouble == Trouble::Saves);
    if (wantsOut && m_random() % kFramesPerEscape == 0)
        m_gestures.emplace_back("0 rightclick 640 360");
    if (!isPlaying && !isInMenu)
        return;
    if (m_trouble == Trouble::Commands)
        m_mischief.CallCommand();
    else if (m_random() % kFramesPerForgery[m_memory.size() % std::size(kFramesPerForgery)] == 0)
        m_mischief.LoadForgedSave();
}

void RandomPlayer::Leave()
{
    if (DescribeSituation() != m_situation)
        Begin(Phase::GoingToTitle);
    else if (m_phaseFrames > kPatience)
        throw std::runtime_error("no input leads out of " + m_situation);
    else
        UseDevices();
}

// What is lost for good adds up, from each third of a run to the next. A menu that is opened late, or one scene with
// more objects than any before, only does so once. Rounds may end with more than the others, since loaders hold what
// they are decoding: the least of them counts. The first has seen nothing yet.
void RandomPlayer::CheckMemory() const
{
    if (m_memory.size() < kRoundsToJudgeMemory)
        return;
    const auto third = (std::ssize(m_memory) - 1) / 3;
    const auto getLeast = [&](int thirdsToEnd) {
        const auto end = m_memory.end() - thirdsToEnd * third;
        return *std::min_element(end - third, end);
    };
    const std::size_t first = getLeast(2);
    const std::size_t second = getLeast(1);
    const std::size_t last = getLeast(0);
    if (second > first + kAllowedGrowth && last > second + kAllowedGrowth)
        throw std::runtime_error("memory grew by " + std::to_string((last - first) / kMegabyte) + " MB");
}

void RandomPlayer::UseDevices()
{
    if (g_pendingConfirmation == PendingConfirmation::Quit)
    {
        g_pendingConfirmation = PendingConfirmation::None; // whatever he answers, he has not finished
        return;
    }
    if (m_random() % (10 * kSecond) == 0)
        m_favouriteDevice = m_random() % DeviceCount;
    if (m_random() % kFramesPerGesture == 0)
        m_gestures.emplace_back(MakeGesture());
}

// What the bars of the story and the camp offer: by chance alone he would seldom get through their questions.
void RandomPlayer::TakeShortCut()
{
    if (!(IsReading() || IsOnJourney()) || GetGameManager().IsInPanicMode())
    {
        m_gestures.emplace_back(MakeMenuVisit());
        return;
    }
    const std::string slot = Pick({"0", "0", "0", "1"});
    const int choice = ReadPlayWord("slot", slot) == "none" ? 0 : m_random() % 4;
    if (choice < 2 && (!IsReading() || GetGameManager().CanSave()))
        RunPlayOrder("save", slot);
    else if (choice == 2 || !IsReading())
        RunPlayOrder("load", slot);
    else if (choice == 3 && CanGoBackOneStep())
        RunPlayOrder("back", "");
}

// A few lines of recorded input.
std::string RandomPlayer::MakeGesture()
{
    const int device = m_random() % 5 == 0 ? m_random() % DeviceCount : m_favouriteDevice;
    const int kind = m_random() % 100;
    if (device == Keys)
    {
        const std::string key =
            kind < 45   ? Pick({"Up", "Down", "Left", "Right", "Right"})
            : kind < 80 ? Pick({"Enter", "Z"})
            : kind < 97 ? Pick({"X", "C", "V", "Escape", "Space", "A", "S", "D", "Q", "W", "LeftShift", "Tab"})
                        : Pick({"LeftControl", "PageUp", "PageDown", "Home", "End", "Backspace", "Delete", "F1", "F2",
                                "F3", "F4", "F5", "F6", "F7", "F8", "F10"});
        return Hold("press " + key, "release " + key);
    }
    if (device == Pad)
    {
        if (kind < 25)
            return Hold("pad 0 stick " + Pick({"-1000 0", "1000 0", "0 -1000", "0 1000", "700 -700", "-700 700"}),
                        "pad 0 stick 0 0");
        if (kind < 45)
            return Hold("pad 0 hat " + Pick({"0", "9000", "18000", "27000"}), "pad 0 hat -1");
        const std::string button = kind < 75 ? "0" : std::to_string(m_random() % 12);
        return kind < 99 ? Hold("pad 0 press " + button, "pad 0 release " + button) : "0 pad 0 remove";
    }
    if (kind < 15)
        return "0 move " + MakePlace();
    if (kind < 70)
        return "0 move " + MakePlace() + "; +2 mouse press left; +1 mouse release left";
    if (kind < 80)
        return "0 move " + MakePlace() + "; +2 mouse press left; +5 move " + MakePlace() + "; +9 mouse release left";
    if (kind < 90)
        return "0 wheel " + Pick({"1", "-1", "-3"});
    const std::string button = Pick({"right", "right", "middle", "fourth"});
    return "0 move " + MakePlace() + "; +1 mouse press " + button + "; +1 mouse release " + button;
}

// Into the save or load menu, and yes to everything.
std::string RandomPlayer::MakeMenuVisit()
{
    return "0 tap " + Pick({"F5", "F6"}) + "; +30 tap Down; +3 tap Enter; +15 tap Left; +3 tap Enter";
}

// Mostly a tap, sometimes for a second or two.
std::string RandomPlayer::Hold(const std::string& press, const std::string& release)
{
    const int frames = m_random() % 8 == 0 ? m_random.Between(10, 2 * kSecond) : m_random.Between(1, 4);
    return "0 " + press + "; +" + std::to_string(frames) + " " + release;
}

std::string RandomPlayer::MakePlace()
{
    const int x = m_random() % g_nBaseScreenWidth;
    const int y = m_random() % g_nBaseScreenHeight;
    return std::to_string(x) + " " + std::to_string(y);
}

std::string RandomPlayer::Pick(std::initializer_list<const char*> words)
{
    return words.begin()[m_random() % words.size()];
}
