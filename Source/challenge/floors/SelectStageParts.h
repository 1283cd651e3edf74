#pragma once

#include "battle/hud/info/GroupIconCache.h"
#include "challenge/floors/FloorRecords.h"
#include "game/party/BattleStatus.h"
#include "ui/widgets/AnimeWindow.h"

#include <optional>
#include <vector>

// The banner, the choice and the windows of the floor select, which owns them.

// Animations of "EsSelectStage.spm".
namespace SelectStageSprite
{
inline constexpr char kFile[] = "EsSelectStage.spm";

enum : int
{
    Title = 1, // before a run, after a floor
    Banner = 2,
    BannerDigits = 3,
    GoOn = 4, // this and the next: plain, chosen
    Suspend = 5,
    List = 8, // a locked floor, the frame, the base
    Row = 9,  // plain, one that a run may begin at
    Cursor = 10,
    RowDigits = 11,
};
} // namespace SelectStageSprite

// A number from the ten frames of an animation; each digit lies `pitch` from the one before.
void DrawFloorNumber(CAnime& sprite, CSurface& target, int anime, int floor, Point at, Point pitch, int alpha);

// What slides in from the left and fades away when it is closed.
class CISelectStagePlate : public CObject
{
public:
    CISelectStagePlate(int x, int y);

    bool HasAppeared() const { return m_slide.IsAtEnd(); }

    void Update() override;
    void Close() override;

protected:
    Point GetOrigin(int x, int y) const { return {x + m_nX + m_slide.GetValue(), y + m_nY}; }
    void DrawFrame(CSurface& target, int anime, int frame, Point at);

private:
    CCounter m_slide;
    bool m_bClosing = false;
};

// The number of the selected floor.
class CISelectStageFloorInfo final : public CISelectStagePlate
{
public:
    CISelectStageFloorInfo(int x, int y, int floor) : CISelectStagePlate(x, y), m_nFloor(floor) {}

    void SetFloor(int floor) { m_nFloor = floor; }

    void Draw(CSurface& target, int x, int y) override;

private:
    int m_nFloor;
};

// After a floor: on to the next one, or stop here.
class CISelectStageSelect final : public CISelectStagePlate
{
public:
    enum Choice : int
    {
        GoOn,
        Suspend,
        Count,
    };

    using CISelectStagePlate::CISelectStagePlate;

    Choice GetChoice() const { return m_choice; }
    // By the keys or the pointer.
    void FollowInput();

    void Draw(CSurface& target, int x, int y) override;

private:
    Choice m_choice = GoOn;
};

// A dark window that can be put out of sight.
class CISelectStagePanel : public CAnimeWindow
{
public:
    CISelectStagePanel(int x, int y, int width, int height);

    void Show() override { m_bEnabled = true; }
    void Hide() override { m_bEnabled = false; }
    void Draw(CSurface& target, int x, int y) override;

protected:
    // What lies over the texts while the window is open; `corner` is its own.
    virtual void DrawOver(CSurface& target, Point corner) = 0;
};

// The totals of all runs, or the enemies that were defeated on the floor. Either empties the party's list of those.
class CISelectStageInfoWindow final : public CISelectStagePanel
{
public:
    CISelectStageInfoWindow(int x, int y, const DUNGEONTOTALS& totals);
    CISelectStageInfoWindow(int x, int y);

private:
    void DrawOver(CSurface& target, Point corner) override;

    std::vector<DefeatedUnit> m_defeated;
    CGroupIconCache m_icons;
};

// One of the two tables of a floor's record.
class CISelectStageWindow final : public CISelectStagePanel
{
public:
    enum class Table
    {
        Money,
        Time,
    };

    // With a result the title shows that, and the row of its `place` blinks.
    CISelectStageWindow(int x, int y, Table table, std::optional<FloorResult> result, int place);

    void ShowRecord(const FLOORRECORD& record);

    void Update() override;

private:
    void WriteTitle();
    void WriteRow(int row, const std::string& rank, const std::string& value, const std::string& kills,
                  const std::string& date, std::uint32_t color);
    void DrawOver(CSurface& target, Point corner) override;

    const Table m_table;
    const std::optional<FloorResult> m_result;
    const int m_nPlace;
    CCounter m_blink;
};
