/*
 * Runs the floor select as a chain of steps, of which Update calls one per frame. Before a run the
 * steps lead from the list of floors to a question; after a floor they lead from the recorded
 * result to going on or suspending. m_run and m_totals are references into g_battleStatus, so a
 * change to them is at once a change to the game's state. Both ways end in Finish, which hands the
 * result to the script, and then in Close, which writes the run state and fades out until Release
 * ends the script's wait.
 */
#include "challenge/floors/SelectStage.h"

#include "adv/menu/CheckWindow.h"
#include "base/Format.h"
#include "challenge/floors/SelectStageParts.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/script/Script.h"
#include "game/FieldTables.h"
#include "game/GameManager.h"
#include "game/save/SaveSlots.h"
#include "host/Clock.h"
#include "menu/common/popup/PopupKit.h"
#include "state/InputState.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/TellObjects.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <cstdlib>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kNoFloor = -1;
constexpr int kFloorsOfStage = 5;
constexpr int kCostOfFloor = 200;
constexpr int kModelNumber = -120; // with the costume manager, where no script or battle looks

constexpr int kMoveFrames = 16;
constexpr int kSlideDistance = 240;
constexpr int kArrivalFloors = 30; // that pass by after a run
constexpr int kArrivalFrames = 128;

constexpr int kHeldFramesOfFloor = 30; // a key that is held moves one floor more after each
constexpr int kFloorsOfPage = 10;
constexpr int kFloorsOfWheelStep = 2;
constexpr int kScrollsAbove = 100; // the pointer
constexpr int kScrollsBelow = 620;

// Where the parts stand, before and after a run.
constexpr int kWindowX = 25;
constexpr int kBannerY = 40;
constexpr Point kChoicePlace{50, 670};
constexpr struct
{
    int bannerX;
    int infoY;
    int moneyY;
    int timeY;
} kLayouts[] = {{0, 90, 290, 500}, {666, 30, 235, 445}};

// The challenge and the story keep their runs apart.
int GetKind()
{
    return g_gameMode == GameMode::Diravi;
}

int ClampFloor(int floor)
{
    return std::clamp(floor, 1, CFloorRecords::kLastFloor);
}

bool TakesInput()
{
    return g_nControllerState == ControllerState::Play;
}

void SaveChallenge()
{
    if (g_gameMode == GameMode::Diravi)
        GetGameManager().SaveSlot(SaveSlot::Session);
}

} // namespace

CISelectStage::CISelectStage(bool isAfterRun)
    : m_bAfterRun(isAfterRun), m_run(g_battleStatus.dungeonRuns[GetKind()]),
      m_totals(g_battleStatus.dungeonTotals[GetKind()]), m_model(std::make_unique<CDressUpUnit>())
{
    // All floors are forced into 1 to 9999 first, and the best floor is raised to at least the
    // current one. Load then makes room up to the best floor, so Find has a record for the current
    // one when RecordFloor asks.
    m_run.startFloor = ClampFloor(m_run.startFloor);
    m_nSelected = m_nCurrent = m_run.currentFloor = ClampFloor(m_run.currentFloor);
    m_nBest = m_totals.bestFloor = ClampFloor(std::max(m_totals.bestFloor, m_nCurrent));
    if (!isAfterRun && m_run.suspendedFloor > 0)
        m_nSelected = std::min(m_run.suspendedFloor, m_nBest);
    m_records.Load(m_nBest);
    if (isAfterRun)
    {
        RecordFloor();
        SaveBelow();
    }
    else
        SaveChallenge(); // who leaves the game on the way loses what he finds there, not what he did in the camp

    m_nPriority = DrawPriority::Window;
    m_surface = LoadSurfaceByName("EsSelectStageBG.png", SurfaceType::Texture);
    m_anime = LoadSpriteOrEmpty(SelectStageSprite::kFile);
    LoadModel();
    m_counter.Start(CounterMode::Linear, kMoveFrames, 0, 256);
    m_slide.SetValue(kSlideDistance);
    m_baseBlink.Start(CounterMode::Cycle, 180, 192, 256);
    m_cursorBlink.Start(CounterMode::Cycle, 60, 128, 256);
    m_hold.Begin(WaitWord::Stopped, CWaitHold::After::GoOn);
}

// The body runs before m_model is destroyed, so the unit is unregistered while it still exists,
// also when Release was not called.
CISelectStage::~CISelectStage()
{
    GetCostumeManager().UnregisterUnit(*m_model);
}

// Has to run before SeqBuild, because the info window made there empties battleUnits, whose size
// is the number of kills. The result is kept for the titles of the ranking windows, the places for
// the row that blinks.
void CISelectStage::RecordFloor()
{
    const host::LocalTime now = host::GetLocalTime();
    m_run.floorFrames = GetFloorFrames();
    m_result = {m_run.floorMoney, m_run.floorFrames, static_cast<int>(g_battleStatus.battleUnits.size()),
                FloorRecordDate{now.year, now.month, now.day, now.hour, now.minute, now.second}};
    m_places = m_records.Find(m_nCurrent)->Enter(*m_result);
    m_records.Save();
}

void CISelectStage::LoadModel()
{
    const int heroine = g_battleStatus.leader;
    m_model->Load(g_contentPack.get(), CCostumeManager::GetHeroineUnitFile(heroine));
    GetCostumeManager().RegisterUnit(kModelNumber, *m_model, heroine);
    GetCostumeManager().ApplyCostume(*m_model, heroine);
    m_model->ChangeMotion(0, true);
}

// With a run suspended on 37 these are 1, 5, 10 and so on, and 37. Whether the floor has been
// reached is not asked here; the selection itself stays within m_nBest.
bool CISelectStage::IsFloorSelectable(int floor) const
{
    return floor == 1 || floor % kFloorsOfStage == 0 || (m_run.suspendedFloor > 0 && floor == m_run.suspendedFloor);
}

// Floor 5 costs (5 - 1) * 200 = 800 and floor 1 nothing. The suspended floor is free as long as
// suspendedFloor still names it.
int CISelectStage::GetFloorStartCost(int floor) const
{
    return m_run.suspendedFloor > 0 && floor == m_run.suspendedFloor ? 0 : (floor - 1) * kCostOfFloor;
}

void CISelectStage::Update()
{
    // The counters move before the step runs, so SeqClosing sees the fade of this frame. A step
    // that sets m_pfnStep takes effect in the next one.
    for (CCounter* counter : {&m_counter, &m_slide, &m_scroll, &m_listAlpha, &m_baseBlink, &m_cursorBlink})
        counter->Increment();
    m_model->Update(1);
    (this->*m_pfnStep)();
}

// The parts

void CISelectStage::SeqBuild()
{
    using Table = CISelectStageWindow::Table;
    const auto& layout = kLayouts[m_bAfterRun];
    m_info = m_bAfterRun ? MakeChild<CISelectStageInfoWindow>(*this, kWindowX, layout.infoY)
                         : MakeChild<CISelectStageInfoWindow>(*this, kWindowX, layout.infoY, m_totals);
    m_rankings = {
        MakeChild<CISelectStageWindow>(*this, kWindowX, layout.moneyY, Table::Money, m_result, m_places.money),
        MakeChild<CISelectStageWindow>(*this, kWindowX, layout.timeY, Table::Time, m_result, m_places.time),
    };
    ShowSelectedRecord();
    // After a run the list rolls in from up to 30 floors before: for floor 40 from 1000 to 4000,
    // for floor 12 from 100 to 1200.
    m_scroll.Start(CounterMode::Decelerate, m_bAfterRun ? kArrivalFrames : 0,
                   std::max(m_nCurrent - kArrivalFloors, 1) * kFloorPitch, m_nCurrent * kFloorPitch);
    Show();
}

void CISelectStage::OpenPlates()
{
    ClosePlates();
    m_banner = MakeChild<CISelectStageFloorInfo>(*this, kLayouts[m_bAfterRun].bannerX, kBannerY, m_nSelected);
    if (m_bAfterRun)
        m_choice = MakeChild<CISelectStageSelect>(*this, kChoicePlace.x, kChoicePlace.y);
}

void CISelectStage::ClosePlates()
{
    if (m_banner)
        m_banner->Close();
    if (m_choice)
        m_choice->Close();
}

void CISelectStage::ShowWindows(bool isShown)
{
    // The panels are only hidden and keep their contents, while each Show makes the plates anew.
    for (CISelectStagePanel* window :
         std::initializer_list<CISelectStagePanel*>{m_info.Get(), m_rankings[0].Get(), m_rankings[1].Get()})
        if (window)
            isShown ? window->Show() : window->Hide();
}

void CISelectStage::ShowSelectedRecord()
{
    for (const auto& window : m_rankings)
        if (const FLOORRECORD* record = m_records.Find(m_nSelected); window && record)
            window->ShowRecord(*record);
    if (m_banner)
        m_banner->SetFloor(m_nSelected);
}

void CISelectStage::Show()
{
    if (m_pfnStep == &CISelectStage::SeqClosing)
        return;
    OpenPlates();
    ShowWindows(true);
    m_slide.StartTo(CounterMode::Decelerate, kMoveFrames, 0);
    m_listAlpha.StartTo(CounterMode::Linear, kMoveFrames, 256);
    m_pfnStep = m_bAfterRun ? &CISelectStage::SeqWaitForChoice : &CISelectStage::SeqFloorInput;
}

void CISelectStage::Hide()
{
    // Hiding before SeqBuild has run would replace that step, and the windows would not be made.
    // While closing it would keep SeqClosing from releasing the object.
    if (m_pfnStep == &CISelectStage::SeqClosing || m_pfnStep == &CISelectStage::SeqBuild)
        return;
    ClosePlates();
    ShowWindows(false);
    m_slide.StartTo(CounterMode::Accelerate, kMoveFrames, kSlideDistance);
    m_listAlpha.StartTo(CounterMode::Linear, kMoveFrames, 0);
    m_pfnStep = &CISelectStage::SeqHidden;
}

void CISelectStage::SeqHidden()
{
    if (TakesInput())
        Show();
}

// Before a run

void CISelectStage::SeqFloorInput()
{
    if (!TakesInput())
        return;
    m_nHeldFrames = g_inputState.IsHeld(InputBit::Up | InputBit::Down) ? m_nHeldFrames + 1 : 0;
    // The pointer comes first, so a decision in the same frame is for the floor under it.
    FollowMouse();
    if (popup::IsDecided())
        AskToStart();
    else if (g_inputState.RightClick() || g_inputState.IsTriggered(InputBit::Cancel))
    {
        PlaySystemSe(SystemSe::Cancel);
        // UpdateRunState copies m_nSelected into the run, so the floor number becomes -1 too. The
        // constructor clamps it to 1 the next time.
        m_nSelected = kNoFloor;
        Finish(kNoFloor);
    }
    else if (const int floor = ReadFloorKeys(); floor != m_nSelected)
    {
        Select(floor);
        m_scroll.StartTo(CounterMode::Decelerate, kMoveFrames, floor * kFloorPitch);
    }
}

// Floor 1 is at the top.
int CISelectStage::ReadFloorKeys() const
{
    const InputState& input = g_inputState;
    // Going down past the best floor starts again at 1, also by a page: with 42 as the best, 10
    // down from 40 gives 1. A page up stops at 1, while a step up goes round to the best.
    const auto down = [this](int floors) { return m_nSelected + floors > m_nBest ? 1 : m_nSelected + floors; };
    // A key held for 95 frames moves 1 + 95 / 30 = 4 floors at a time.
    const int stride = 1 + m_nHeldFrames / kHeldFramesOfFloor;
    if (input.IsTriggered(InputBit::Up))
        return m_nSelected - stride < 1 ? m_nBest : m_nSelected - stride;
    if (input.IsTriggered(InputBit::Down))
        return down(stride);
    if (input.IsTriggered(InputBit::Left) || input.pageUp)
        return std::max(m_nSelected - kFloorsOfPage, 1);
    if (input.IsTriggered(InputBit::Right) || input.pageDown)
        return down(kFloorsOfPage);
    return input.home ? 1 : input.end ? m_nBest : m_nSelected;
}

// The list stays under the pointer: if it went to the floor that is pointed at, it would bring the next one there.
void CISelectStage::FollowMouse()
{
    const InputState& input = g_inputState;
    if (input.wheel != 0)
        ScrollBy(-input.wheel * kFloorsOfWheelStep * kFloorPitch);
    if ((!input.mouseActive && !input.LeftClick()) || input.mouseY < 0)
        return;
    if (const int floor = FindFloorAt({input.mouseX, input.mouseY}); floor > 0 && floor != m_nSelected)
        Select(floor);
    // Outside 100 to 620 the list runs on, with the square of the distance: at y 670 by 50 * 50 /
    // 100 = 25 a frame, at 720 by 100, a whole floor. Multiplying by abs keeps the sign, and under
    // 10 pixels the division gives 0.
    if (const int beyond = input.mouseY - std::clamp(input.mouseY, kScrollsAbove, kScrollsBelow); beyond != 0)
        m_scroll.SetValue(std::clamp(m_scroll.GetValue() + beyond * std::abs(beyond) / 100, 0, m_nBest * kFloorPitch));
}

void CISelectStage::ScrollBy(int distance)
{
    // Counts from the target and not from the present value, so wheel steps made during a scroll
    // add up.
    m_scroll.StartTo(CounterMode::Decelerate, kMoveFrames,
                     std::clamp(m_scroll.GetTo() + distance, 0, m_nBest * kFloorPitch));
}

void CISelectStage::Select(int floor)
{
    m_nSelected = floor;
    PlaySystemSe(SystemSe::Cursor);
    ShowSelectedRecord();
}

void CISelectStage::AskToStart()
{
    if (!IsFloorSelectable(m_nSelected))
        return;
    const int cost = GetFloorStartCost(m_nSelected);
    if (cost > 0 && g_battleStatus.money < cost)
    {
        Refuse(Format("再開に必要なエニグマタイト数（%d）を所持していません", cost));
        return;
    }
    Ask("このフロアからプレイを開始しますか？" + (cost > 0 ? Format("（エニグマタイトを%d個消費します）", cost) : ""));
    // Keeps the press that opened the question from answering it as well.
    UseUpInput();
    m_pfnStep = &CISelectStage::SeqStartAnswer;
}

void CISelectStage::SeqStartAnswer()
{
    if (g_checkWindow)
        return;
    // Set first, so that a no leads back to the list; on a yes Finish replaces it by SeqClosing.
    m_pfnStep = &CISelectStage::SeqFloorInput;
    if (!g_checkWindowAnswer)
        return;
    ++m_totals.starts;
    // The price has to be taken while suspendedFloor is still set: for a run suspended on 37 it is
    // 0, afterwards it would be 36 * 200 = 7200. Starting on another floor gives up the suspended
    // run too.
    g_battleStatus.money -= GetFloorStartCost(m_nSelected);
    m_run.suspendedFloor = 0;
    Finish(m_nSelected);
}

// After a floor

// Whoever leaves the game before he has chosen finds the run suspended.
void CISelectStage::SaveBelow()
{
    // Puts the run for a moment into the state of a suspension, saves it and puts it back. After
    // floor 12 the save holds 13 as current and suspended floor and no floorMoney, while the game
    // stays on 12. UpdateRunState also sets the floor number, so that is restored as well.
    const DUNGEONRUNSTATE run = m_run;
    const int floor = GetFloorNo();
    m_run.suspendedFloor = ClampFloor(m_nCurrent + 1);
    UpdateRunState();
    SaveChallenge();
    m_run = run;
    SetFloorNo(floor);
}

void CISelectStage::SeqWaitForChoice()
{
    if (m_choice && m_choice->HasAppeared())
        m_pfnStep = &CISelectStage::SeqChoiceInput;
}

void CISelectStage::SeqChoiceInput()
{
    if (!TakesInput() || !m_choice)
        return;
    m_choice->FollowInput();
    if (!popup::IsDecided())
        return;
    PlaySystemSe(SystemSe::Select);
    if (m_choice->GetChoice() == CISelectStageSelect::GoOn)
    {
        m_run.suspendedFloor = 0;
        SaveChallenge();
        Finish(ClampFloor(m_nCurrent + 1));
        return;
    }
    SaveBelow();
    Ask("中断しますか？");
    UseUpInput();
    m_pfnStep = &CISelectStage::SeqSuspendAnswer;
}

void CISelectStage::SeqSuspendAnswer()
{
    if (g_checkWindow)
        return;
    m_pfnStep = &CISelectStage::SeqChoiceInput;
    if (!g_checkWindowAnswer)
        return;
    // SaveBelow has put the old value back, so the suspension is set again here. The script gets
    // -1, yet UpdateRunState still moves currentFloor to the next floor.
    m_run.suspendedFloor = ClampFloor(m_nCurrent + 1);
    Finish(kNoFloor);
}

// The end

void CISelectStage::Finish(int result)
{
    g_mainScript->m_nRegisterA = result;
    UseUpInput();
    Close();
}

void CISelectStage::Close()
{
    if (m_pfnStep == &CISelectStage::SeqClosing)
        return;
    CloseChildren(*this);
    m_counter.StartTo(CounterMode::Linear, kMoveFrames, 0);
    m_listAlpha.StartTo(CounterMode::Linear, kMoveFrames, 0);
    // Reads suspendedFloor and m_nSelected, so callers set these before they close.
    UpdateRunState();
    m_pfnStep = &CISelectStage::SeqClosing;
}

void CISelectStage::UpdateRunState()
{
    if (m_bAfterRun)
    {
        // The run goes on: the floor moves up and the counts of the floor are cleared, the other
        // fields stay. Floor 9999 is followed by itself.
        m_run.currentFloor = ClampFloor(m_nCurrent + 1);
        m_run.floorMoney = m_run.floorFrames = 0;
    }
    else
    {
        // The run begins from an empty state, and only the suspended floor outlives it.
        // SeqStartAnswer has set that to 0 by now, while a cancel leaves it.
        const int suspended = m_run.suspendedFloor;
        m_run = {};
        m_run.suspendedFloor = suspended;
        m_run.startFloor = m_run.currentFloor = m_nSelected;
    }
    SetFloorNo(m_run.currentFloor);
}

void CISelectStage::SeqClosing()
{
    if (m_counter.IsAtEnd())
        Release();
}

void CISelectStage::Release()
{
    if (IsReleased())
        return;
    GetCostumeManager().UnregisterUnit(*m_model);
    m_hold.End();
    CObject::Release();
}
