// The story and the menus of the sample game.

#include "RunningGame.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/gallery/GalleryActions.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "app/IdleFrame.h"
#include "app/play/FrameMeter.h"
#include "battle/rule/BattleRewards.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/window/FrameTimer.h"
#include "engine/script/Script.h"
#include "game/FrameSteps.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "game/SceneSteps.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "host/Clock.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuCharManager.h"
#include "reward/GameRewards.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>
#include <vector>

namespace
{

// 60 frames a second for 60 seconds: 3600.
constexpr int kFramesAMinute = 60 * 60;

// StartGame returns its time in milliseconds, while the library wants seconds.
void Start(benchmark::State& state)
{
    for (auto _ : state)
        state.SetIterationTime(StartGame() / 1000);
}

// Nothing on the screen, and without what the window's driver does.
void EmptyFrame(benchmark::State& state)
{
    StartGame();
    // Script and objects are ended before the loop, so what is left is the cost of a frame that
    // has nothing to show.
    g_mainScript->End();
    g_objectManager->ReleaseAll();
    CGameManager& game = GetGameManager();
    for (auto _ : state)
    {
        game.PollInput();
        game.Update();
        game.DrawFrame();
    }
}

// A script that steers 29 objects in every frame, without the drawing.
void SteeredFrame(benchmark::State& state)
{
    StartGame();
    CGameManager& game = GetGameManager();
    game.LoadScript("Letter", 1);
    g_nWaitWord = WaitWord::Run;
    for (auto _ : state)
    {
        game.PollInput();
        game.Update();
    }
}

// How late the frames of a minute start, in milliseconds.
void Pace(benchmark::State& state)
{
    StartGame();
    // Static, so that the lambda below can use it without a capture. It outlives the call and must
    // be cleared for each run.
    static std::vector<double> late;
    late.clear();
    // Put in front of the other steps, so the lateness is read before any of them has spent time.
    g_frameSteps.insert(g_frameSteps.begin(), {"measure", [] { late.push_back(GetFrameTimer().GetLateness()); }});
    for (auto _ : state)
    {
        GetFrameTimer().SleepFrame();
        // Counts frames that were really played, not calls: an idle call that plays none adds no
        // value.
        while (late.size() < kFramesAMinute)
        {
            HandleEvents();
            OnIdleFrame();
        }
    }
    // Removes the measuring step again. This relies on it still being the first.
    g_frameSteps.erase(g_frameSteps.begin());

    std::ranges::sort(late);
    // The share is turned into an index of the sorted values: half is 1799, 99% is 3563, 99.9% is
    // 3595 and the worst is 3599.
    for (const auto& [name, share] :
         {std::pair{"half", 0.5}, {"90%", 0.9}, {"99%", 0.99}, {"99.9%", 0.999}, {"worst", 1.0}})
        state.counters[name] = late[static_cast<std::size_t>(share * (kFramesAMinute - 1))];
}

// A page of the story with picture, music and text, and a point to go back to.
void ShowPage()
{
    // Common start of most benchmarks below. It returns once the script waits at a message, so
    // they begin from the same page.
    StartGame();
    CGameManager& game = GetGameManager();
    g_nControllerState = ControllerState::Play;
    g_nWaitWord = WaitWord::Run;
    game.LoadScript("Interlude", 1);
    while (g_nWaitWord != WaitWord::Message)
        PlayFrame();
}

// The first minute of the story at one line a second, from cold caches, in real time. The counters are the longest
// frame, and the longest part of one in which the script runs and loads; both in milliseconds, and without the first
// label of a chapter.
void ReadStory(benchmark::State& state, bool looksAhead)
{
    StartGame();
    CGameManager& game = GetGameManager();
    // The setting is the negation of the parameter. The former value is kept and put back after
    // the loop, as the settings outlive this benchmark.
    const int former = std::exchange(g_settings.noLookahead, !looksAhead);
    game.ResetScene({.fadeSounds = true, .clearRecords = true, .keepsScreen = true});
    g_objectManager->FlushDeadObjects();
    // Pictures and sounds that earlier benchmarks have loaded would otherwise hide the loading
    // that is to be measured.
    g_surfaceManager->Purge();
    g_waveManager->ReleaseAll();
    g_nControllerState = ControllerState::Play;
    g_nWaitWord = WaitWord::Run;
    game.LoadScript("Story", 1);
    // One frame before the measuring, so that the script has reached a label that can be read as
    // the first one.
    PlayFrame();

    int marker = 1;
    int firstLabel = g_mainScript->GetStoryLabel();
    double longestFrame = 0;
    double longestUpdate = 0;
    for (auto _ : state)
    {
        for (int frame = 1; frame <= kFramesAMinute; ++frame)
        {
            // Taken from the clock and not from the processor's time, so that waiting for files
            // counts too.
            const double begin = host::GetMilliseconds();
            game.PollInput();
            // Added after the polling and before the update, which would otherwise not see it. It
            // falls on frames 60, 120 and so on, one press a second.
            if (frame % 60 == 0)
                g_inputState.trigger[0] |= InputBit::Decide;
            game.Update();
            const double updated = host::GetMilliseconds();
            game.DrawFrame();
            const double drawn = host::GetMilliseconds();
            // Stores the current value and compares it with the former one. When it has changed, a
            // new chapter has begun, and its present label becomes the one to leave out.
            if (std::exchange(marker, g_stateMap.GetInt(key::Bank)) != g_stateMap.GetInt(key::Bank))
                firstLabel = g_mainScript->GetStoryLabel();
            // Frames within a chapter's first label do not count; from the next label on they do.
            if (g_mainScript->GetStoryLabel() != firstLabel)
            {
                longestUpdate = std::max(longestUpdate, updated - begin);
                longestFrame = std::max(longestFrame, drawn - begin);
            }
            // Sleeps for the rest of 16.67 ms: after a frame of 10 ms, 6.67 ms. After one of 20 ms
            // the duration is negative and the call returns at once; lost time is not made up.
            std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(begin + 1000.0 / 60 - drawn));
        }
    }
    g_settings.noLookahead = former;
    state.counters["longest frame"] = longestFrame;
    state.counters["longest update"] = longestUpdate;
}

void Save(benchmark::State& state)
{
    ShowPage();
    for (auto _ : state)
        GetGameManager().SaveSlot(0);
}

// The longest frame of half a second at the game's pace, in milliseconds of the processor. `begin` is in the first.
template <class Function>
double FindLongestFrame(Function begin)
{
    constexpr int kFrames = 30;
    double longest = 0;
    for (int frame = 0; frame < kFrames; ++frame)
    {
        // Fixed before the work starts, so the sleep at the end shrinks by what the frame has
        // taken.
        const double due = host::GetMilliseconds() + 1000.0 / 60;
        const double start = GetThreadMilliseconds();
        // Runs inside the first frame's measurement, so the call and the frame after it count as
        // one. The 29 frames that follow show work that is spread out or put off.
        if (frame == 0)
            begin();
        PlayFrame();
        longest = std::max(longest, GetThreadMilliseconds() - start);
        host::SleepUntil(due);
    }
    return longest;
}

// Makes the next frames read their pictures and sounds again, as if they were shown for the first
// time.
void ForgetFiles()
{
    g_surfaceManager->Purge();
    g_waveManager->ReleaseAll();
}

void AutoSave(benchmark::State& state)
{
    ShowPage();
    // A reference into the counters' map; it stays valid as long as the entry is not erased. The
    // value starts at 0.
    double& longest = state.counters["longest frame"].value;
    for (auto _ : state)
        longest = std::max(longest, FindLongestFrame([] { GetGameManager().AutoSave(); }));
}

void ShowFirstHelpPage(benchmark::State& state)
{
    ShowPage();
    double& longest = state.counters["longest frame"].value;
    for (auto _ : state)
    {
        ForgetFiles();
        longest = std::max(longest, FindLongestFrame([] { ShowHelpPage(0, CHelpInfoWindow::Use::FirstTime); }));
        // The window is released and one frame played, so that the next round opens it afresh.
        g_helpWindow->Release();
        PlayFrame();
    }
}

// Behind a fight that has lasted for half a second.
void ShowResult(benchmark::State& state)
{
    ShowPage();
    BattleGains gains;
    gains.expLeader = 500;
    double& longest = state.counters["longest frame"].value;
    for (auto _ : state)
    {
        ForgetFiles();
        GetBattleRewards().Prepare();
        // Called for its half second alone: it plays 30 frames at the game's pace between
        // preparing and showing, and its result is dropped.
        FindLongestFrame([] {});
        longest = std::max(longest, FindLongestFrame([&] { GetBattleRewards().Show(gains); }));
        // Takes the result away again, so that each round shows a new one.
        ReleaseRewards();
        PlayFrame();
    }
}

// Up to the first frame.
void Load(benchmark::State& state)
{
    ShowPage();
    // Gives the loop a save to load, whatever the slot held before.
    GetGameManager().SaveSlot(0);
    for (auto _ : state)
    {
        GetGameManager().LoadSlot(0);
        // Loading alone does not complete the scene; the time covers loading, rebuilding and one
        // frame.
        GetGameManager().RebuildScene();
        PlayFrame();
    }
}

void StepBack(benchmark::State& state)
{
    ShowPage();
    for (auto _ : state)
    {
        // Setting the mark is not timed. Each round gets its own, so there is a point to go back
        // to however many rounds are run.
        state.PauseTiming();
        GetGameManager().PushHistoryMark();
        state.ResumeTiming();
        GoBackOneStep();
        PlayFrame();
    }
}

// As long as the player can make it; every second line has a face and a voice.
void FillBacklog()
{
    g_settings.backlogSize = 500;
    for (int line = 0; line < g_settings.backlogSize; ++line)
    {
        const std::string text =
            "灯りがないと、海はこんなに広いんだね。@n" + std::to_string(line) + "まで数えても、岬は暗いままだった。";
        // Odd lines have the face and the voice, so line % 4 is 1 or 3 here. The line's number
        // makes each text different.
        line % 2 ? AddBacklogEntry(28, line % 4, {}, "【ソリハ】@n@vSoriha_001" + text)
                 : AddBacklogEntry(-1, -1, {}, text);
    }
}

// Twelve slots with a full backlog and history each: headers, thumbnails and the rows' texts.
void ReadSlotPage(benchmark::State& state)
{
    ShowPage();
    FillBacklog();
    // Fills the history up to its limit before saving, so that each slot carries the full amount.
    for (int point = 0; point < g_settings.historySize; ++point)
        GetGameManager().PushHistoryMark();
    for (int slot = 0; slot < GetSaveSlotsPerPage(); ++slot)
        GetGameManager().SaveSlot(slot);
    // The loop only reads: the slots were written once, before it.
    for (auto _ : state)
        RefreshSaveSlots();
}

void OpenBacklog(benchmark::State& state)
{
    ShowPage();
    FillBacklog();
    for (auto _ : state)
    {
        CMenuManager::GetInstance().OpenMenu(MenuType::Backlog);
        // Only the opening is timed. Closing takes several frames, and the state must be back at
        // Play before the menu can be opened again.
        state.PauseTiming();
        CMenuManager::GetInstance().GoBack();
        while (g_nControllerState != ControllerState::Play)
            PlayFrame();
        state.ResumeTiming();
    }
}

// A whole frame, a notch of the wheel in each.
void ScrollBacklog(benchmark::State& state)
{
    ShowPage();
    FillBacklog();
    CMenuManager::GetInstance().OpenMenu(MenuType::Backlog);
    // Waits until the menu has finished opening, so the loop times scrolling alone.
    while (g_nControllerState != ControllerState::Menu)
        PlayFrame();
    for (auto _ : state)
    {
        // When it cannot scroll up any further, the list jumps back to the bottom, so the loop can
        // run for any number of iterations.
        if (!GetSystemCommand().ScrollUp(false))
            GetSystemCommand().ScrollToBottom();
        PlayFrame();
    }
    CMenuManager::GetInstance().GoBack();
    state.SetLabel(g_settings.useDirect3D ? "GPU" : "software");
}

// The frame in which a page of pictures is turned; those that are new to it are read from their files.
void TurnGalleryPage(benchmark::State& state)
{
    ShowPage();
    // Marks the pictures as seen, so that the gallery has pages to fill and to turn.
    std::ranges::fill(g_persistentTables.cgFlags.GetValues(), 1);
    OpenExtraMode(1, 1);
    // One and a half seconds at 60 frames a second for the gallery to open.
    for (int frame = 0; frame < 90; ++frame)
        PlayFrame();
    double longestFrame = 0;
    for (auto _ : state)
    {
        // Before the clock is read, so the purge is not in the counter, though it is in the
        // benchmark's own time.
        g_surfaceManager->Purge();
        const double begin = GetThreadMilliseconds();
        // At the last page it turns back instead, so a page is turned in each round.
        if (!GetSystemCommand().PageDown(true))
            GetSystemCommand().PageUp(true);
        PlayFrame();
        longestFrame = std::max(longestFrame, GetThreadMilliseconds() - begin);
    }
    state.counters["longest frame"] = longestFrame;
    CMenuManager::GetInstance().CloseAll();
    state.SetLabel(g_settings.useDirect3D ? "GPU" : "software");
}

// The longest frame while the camp's screens open and the status goes through the seven, in milliseconds of the
// processor. A first round has filled the caches.
void VisitCamp(benchmark::State& state)
{
    constexpr int kSlideFrames = 35;
    ShowPage();
    // Sets every bit, so that no help for first-time visitors comes up between the screens.
    std::ranges::fill(CBattleCommon::g_battleStatus.helpSeen, ~0u);
    // Makes the change in the first of 35 frames and keeps the longest of them under the given
    // name. The entry is looked up in each call, so clearing the counters between rounds does no
    // harm.
    const auto measure = [&](const char* name, const auto& change) {
        double& longest = state.counters[name].value;
        for (int frame = 0; frame < kSlideFrames; ++frame)
        {
            const double begin = GetThreadMilliseconds();
            if (frame == 0)
                change();
            PlayFrame();
            longest = std::max(longest, GetThreadMilliseconds() - begin);
        }
    };
    const auto goRound = [&] {
        for (const auto& [name, type] : {std::pair<const char*, int>{"party", MenuType::Party},
                                         {"roles", MenuType::BattleCharacter},
                                         {"help", MenuType::Help},
                                         {"status", MenuType::Status}})
            measure(name, [&] { CMenuManager::GetInstance().SwitchMenu(type, -1); });
        // From the last heroine to the first, so each step changes the selection. They share one
        // counter, which therefore holds the worst of them.
        for (int heroine = kHeroineCount - 1; heroine >= 0; --heroine)
            measure("heroine", [&] { GetCharacterBar().Select(heroine); });
        // Ends on the screen where the round began, so the next one starts from the same place.
        measure("map", [] { CMenuManager::GetInstance().SwitchMenu(MenuType::Location, -1); });
    };
    GetGameManager().LoadScript("Outing", 1);
    g_nWaitWord = WaitWord::Run;
    // The script opens this screen itself; the round must not start before.
    while (g_currentMenuType != MenuType::Location)
        PlayFrame();
    goRound();
    // Drops the times of the first round, in which files were still being loaded.
    state.counters.clear();
    for (auto _ : state)
        goRound();
    CMenuManager::GetInstance().CloseAll();
    state.SetLabel(g_settings.useDirect3D ? "GPU" : "software");
}

BENCHMARK(Start)->Name("Game/Start")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Pace)->Name("Game/LateFramesOfAMinute")->Iterations(1)->Unit(benchmark::kSecond);
// A single iteration, as it already lasts a minute.
BENCHMARK_CAPTURE(ReadStory, , false)->Name("Game/Story/without look-ahead")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(ReadStory, , true)->Name("Game/Story/with look-ahead")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(SteeredFrame)->Name("Game/SteeredFrame")->Unit(benchmark::kMillisecond);
BENCHMARK(Save)->Name("Game/Save")->Unit(benchmark::kMillisecond);
// A fixed count, since each iteration plays half a second in real time.
BENCHMARK(AutoSave)->Name("Game/AutoSave")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(ShowFirstHelpPage)->Name("Game/FirstHelpPage")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(ShowResult)->Name("Game/Result")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Load)->Name("Game/Load")->Unit(benchmark::kMillisecond);
BENCHMARK(StepBack)->Name("Game/StepBack")->Unit(benchmark::kMillisecond);
BENCHMARK(ReadSlotPage)->Name("Game/ReadSlotPage")->Unit(benchmark::kMillisecond);
BENCHMARK(OpenBacklog)->Name("Game/OpenBacklog")->Unit(benchmark::kMillisecond);
BENCHMARK(ScrollBacklog)->Name("Game/ScrollBacklog")->Unit(benchmark::kMillisecond);
BENCHMARK(TurnGalleryPage)->Name("Game/TurnGalleryPage")->Unit(benchmark::kMillisecond);
BENCHMARK(VisitCamp)->Name("Game/VisitCamp")->Iterations(2)->Unit(benchmark::kMillisecond);
BENCHMARK(EmptyFrame)->Name("Game/EmptyFrame")->Unit(benchmark::kMillisecond);

} // namespace
