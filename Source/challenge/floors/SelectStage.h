#pragma once

#include "challenge/floors/FloorRecords.h"
#include "state/WaitHold.h"
#include "ui/Object.h"

#include <array>
#include <memory>
#include <optional>

class CDressUpUnit;
class CISelectStageFloorInfo;
class CISelectStageInfoWindow;
class CISelectStageSelect;
class CISelectStageWindow;
struct DUNGEONRUNSTATE;
struct DUNGEONTOTALS;

// The floor select of the dungeon, in the challenge and in the story. Before a run the player chooses where to begin;
// after a floor its result is recorded, and he goes on or suspends the run.
//
// The script waits for as long as it lives. Its result is the floor to play, which GetFloorNo answers as well, or -1.
class CISelectStage final : public CObject
{
public:
    explicit CISelectStage(bool isAfterRun);
    ~CISelectStage() override;

    bool IsFloorSelectable(int floor) const;
    // Enigmatite.
    int GetFloorStartCost(int floor) const;
    int GetSelectedFloor() const { return m_nSelected; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    // It comes back by itself when the game is played again.
    void Hide() override;
    void Release() override;
    bool CoversScreen(Point) const override { return m_surface && m_counter.GetValue() == 256; }

private:
    void RecordFloor();
    void SaveBelow();
    void LoadModel();
    void OpenPlates();
    void ClosePlates();
    void ShowWindows(bool isShown);
    void ShowSelectedRecord();

    // Steps: one runs each frame.
    void SeqBuild();
    void SeqWaitForChoice();
    void SeqFloorInput();
    void SeqStartAnswer();
    void SeqChoiceInput();
    void SeqSuspendAnswer();
    void SeqHidden();
    void SeqClosing();

    void AskToStart();
    int ReadFloorKeys() const;
    void FollowMouse();
    void ScrollBy(int distance);
    void Select(int floor);
    void Finish(int result);
    void UpdateRunState();

    // (SelectStageList.cpp)
    int GetRowY(int floor) const;
    int FindFloorAt(Point point) const; // 0 where there is none
    void DrawRow(CSurface& target, int floor, Point origin);
    void DrawFrame(CSurface& target, int anime, int frame, Point at, int alpha);

    static constexpr int kFloorPitch = 100;

    const bool m_bAfterRun;
    DUNGEONRUNSTATE& m_run;
    DUNGEONTOTALS& m_totals;
    int m_nCurrent = 1;
    int m_nBest = 1;
    int m_nSelected = 1;
    int m_nHeldFrames = 0;

    CFloorRecords m_records;
    std::optional<FloorResult> m_result; // after a run
    FLOORRECORD::Places m_places;

    void (CISelectStage::*m_pfnStep)() = &CISelectStage::SeqBuild;
    CWaitHold m_hold;
    std::unique_ptr<CDressUpUnit> m_model;
    CCounter m_slide;  // of the list, to the right
    CCounter m_scroll; // the floor in the middle, times kFloorPitch
    CCounter m_listAlpha;
    CCounter m_baseBlink;
    CCounter m_cursorBlink;

    TObjectPointer<CISelectStageFloorInfo> m_banner;
    TObjectPointer<CISelectStageSelect> m_choice;
    TObjectPointer<CISelectStageInfoWindow> m_info;
    std::array<TObjectPointer<CISelectStageWindow>, 2> m_rankings;
};

// The one that a script has opened; null without one.
inline TObjectPointer<CISelectStage> g_selectStage;
