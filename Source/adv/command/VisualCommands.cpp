/*
 * Registers the script commands that show, remove, change, await and measure the picture of the
 * current plane. The commands that alter the picture first write the result into the state map and
 * then, unless the state is being replayed, apply it to the live CVisual, so a replay rebuilds the
 * same state without touching the screen. Changes that run over time can end by starting a wait of
 * their own kind, the same waits that also exist as separate commands. Readers take the number
 * from the record, and a size from the table or the object.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/PreloadCommands.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/Visual.h"
#include "adv/scene/action/ActionRecord.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "game/save/ConfigFile.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ScreenEffects.h"
#include "ui/Units.h"

#include <initializer_list>
#include <utility>

namespace
{

using Values = std::initializer_list<std::pair<key::Key, int>>;

// Overwrites just the keys listed; other entries of the map keep their values.
void Record(CMapData& record, Values values)
{
    for (const auto& [name, value] : values)
        record.m_mapInt[name] = value;
}

// Null while the state is being replayed, too.
CVisual* GetLiveVisual()
{
    // It is also null when the plane has no picture, so callers have to check before they touch
    // it.
    return g_bStateReplay ? nullptr : GetCurrentPlaneObjects().visual.Get();
}

// Passed to BeginWait as a plain number, so the order of the entries is part of what a wait stands
// for.
enum VisualWait
{
    All,
    Zoom,
    Pinboke,
    Fade,
    Flash,
};

// The kind is a template argument, so that each wait is a function without parameters and fits
// into the command table as it stands.
template <VisualWait Kind>
void WaitVisual()
{
    BeginWait(WaitWord::Visual, Kind);
}

// A game can say how the screen stands whenever a picture is shown.
void RecordDefaults()
{
    // Marks a default that was left open; the map then keeps what it holds.
    constexpr int notGiven = 99999;
    // The comparison comes before the conversion, because a converted marker would no longer be
    // recognized.
    const auto take = [](CMapData& record, key::Key name, int value, int (*convert)(int)) {
        if (value != notGiven)
            record.m_mapInt[name] = convert(value);
    };
    const auto plain = [](int value) { return value; };
    const auto& defaults = g_systemData.visual;
    // Scrolling is recorded with the plane, all other defaults in the state map itself.
    CMapData& plane = GetCurrentPlaneVariables();
    take(plane, key::ScrollX, defaults.scroll.x, plain);
    take(plane, key::ScrollY, defaults.scroll.y, plain);
    take(g_stateMap, key::ZoomX, defaults.zoom.x, FromPercent);
    take(g_stateMap, key::ZoomY, defaults.zoom.y, FromPercent);
    take(g_stateMap, key::CenterX, defaults.zoomCenter.x, plain);
    take(g_stateMap, key::CenterY, defaults.zoomCenter.y, plain);
    take(g_stateMap, key::ViewZoom, defaults.viewZoom, FromPercent);
    take(g_stateMap, key::ViewCenterX, defaults.viewCenter.x, plain);
    take(g_stateMap, key::ViewCenterY, defaults.viewCenter.y, plain);
    take(g_stateMap, key::Angle, defaults.rotation, FromDegrees);
    take(g_stateMap, key::AngleX, defaults.turnX, FromDegrees);
    take(g_stateMap, key::AngleY, defaults.turnY, FromDegrees);
}

void ShowVisual(int visual, int filter, int value1, int value2, int value3)
{
    // Neutral values for everything an earlier picture may have changed, so that the new one does
    // not inherit its zoom, centre or light.
    Record(GetPlaneVisualMap(), {
                                    {key::DrawMode, 0},
                                    {key::DrawParameter, 256},
                                    {key::PinbokeValue, 0},
                                    {key::PinbokeDistance, 0},
                                    {key::PinbokeCount, 0},
                                    {key::Number, visual},
                                    {key::Filter, filter},
                                    {key::Parameter1, value1},
                                    {key::Parameter2, value2},
                                    {key::Parameter3, value3},
                                    {key::ZoomX, 256},
                                    {key::ZoomY, 256},
                                    {key::CenterX, g_nBaseScreenWidth / 2},
                                    {key::CenterY, g_nBaseScreenHeight / 2},
                                    {key::FillDrawn, 0},
                                });
    RecordDefaults();
    // Stands before the replay check, so a picture that is only passed in a replay becomes known
    // as well.
    MarkAsKnown(g_persistentTables.cgFlags, visual);
    if (g_bStateReplay)
        return;
    SetPlaneVisual(visual, {filter, value1, value2, value3});
    // RecordDefaults has only written to the maps; this brings the live screen effects in line
    // with them.
    GetScreenEffects().LoadFromStateMap(true);
}

void DelVisual()
{
    g_stateMap.m_mapInt[key::FillDrawn] = 0;
    // The entries are keyed by the plane's number as text, "2" for plane 2.
    g_stateMap.m_mapChild[key::Visuals].m_mapChild.erase(std::to_string(GetCurrentPlane()));
    if (!g_bStateReplay)
        DeletePlaneVisual();
}

// Records a change as the command `objectCommand` does for script objects, and starts it. Null without a live visual.
CVisual* StartChange(int objectCommand, std::initializer_list<int> values)
{
    // Recording comes first and happens in a replay, too; the live visual then starts from the
    // very order that was recorded.
    const ActionOrder order = RecordAction(GetPlaneVisualMap(), objectCommand, values);
    CVisual* const visual = GetLiveVisual();
    if (visual)
        visual->Start(order.group, order.arguments);
    return visual;
}

void ZoomVisual(int time, int zoomX, int zoomY, int centerX, int centerY, bool wait)
{
    // The centre applies at once; only the zoom runs over `time`. The action does not carry the
    // centre, which is why the live visual gets it separately below.
    Record(GetPlaneVisualMap(), {{key::CenterX, centerX}, {key::CenterY, centerY}});
    CVisual* const visual = StartChange(307, {time, zoomX, zoomY});
    if (!visual)
        return;
    visual->SetCenterX(centerX);
    visual->SetCenterY(centerY);
    if (wait)
        WaitVisual<Zoom>();
}

void PinbokeVisual(int time, int type, int value, int distance, int count, bool wait)
{
    // StartChange has to stand on the left: behind `wait` it would be skipped whenever the script
    // does not want to wait.
    if (StartChange(322, {time, type, value, distance, count}) && wait)
        WaitVisual<Pinboke>();
}

// Towards black or white. A change between the two begins at `Rest`, which leaves the picture as it is.
template <VisualWait Kind, std::uint32_t Mode, int Rest>
void ChangeLight(int time, int value, bool wait)
{
    // Only the final mode and strength are recorded, so a replay ends where the fade would have
    // ended.
    Record(GetPlaneVisualMap(), {{key::DrawMode, int{Mode}}, {key::DrawParameter, FromPercent(value)}});
    CVisual* const visual = GetLiveVisual();
    if (!visual)
        return;
    // Going from light to dark, the value first jumps to 256 and fades from there; from dark to
    // light it starts at 0. Within the same mode the fade continues from the present value.
    if (visual->m_nDrawMode != Mode)
        visual->SetValue(ActionTrack::Fade, Rest);
    // The upper 16 bits of `time` are handed over separately: 0x20064 gives 0x20000, a plain 100
    // gives 0.
    visual->Fade(HundredthsToFrames(time), time & ~0xFFFF, int{Mode}, FromPercent(value));
    if (wait)
        WaitVisual<Kind>();
}

// Reads the record instead of the live object, so the answer is right during a replay, too.
int GetVisual()
{
    return GetPlaneVisualMap().m_mapInt[key::Number];
}

// A size of the current plane's visual. While the state is being replayed, the table knows it or the picture is
// made for a moment.
template <std::int32_t VisualRow::*InTable, int CObject::*Size>
int GetVisualSize()
{
    // A reference to the slot, not a copy of the pointer, so that it sees the object which
    // RestoreVisual may put there.
    const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual;
    if (g_bStateReplay && !visual && HasVisualCg(GetCurrentPlane()))
    {
        const VisualRow* const row = g_gameTables.visuals.Find(GetVisual());
        // A negative size in the table means that it is not known there; then the picture itself
        // has to be made.
        if (row && row->*InTable >= 0)
            return row->*InTable;
    }
    // Only a picture made here is deleted again; one that was already there stays. Without any
    // picture the size is 0.
    const bool isMade = RestoreVisual();
    const int size = visual ? visual.Get()->*Size : 0;
    if (isMade)
        DeletePlaneVisual();
    return size;
}

} // namespace

void AddVisualCommands()
{
    AddCommands({
        {112, ShowVisual, preload::Visual},
        {113, DelVisual},
        {114, ZoomVisual},
        {115, PinbokeVisual},
        {116, ChangeLight<Fade, DrawMode::Dark, 256>},
        {117, ChangeLight<Flash, DrawMode::Light, 0>},
        {118, WaitVisual<All>},
        {119, WaitVisual<Zoom>},
        {120, WaitVisual<Pinboke>},
        {121, WaitVisual<Fade>},
        {122, WaitVisual<Flash>},
        {123, GetVisual},
        {124, GetVisualSize<&VisualRow::width, &CObject::m_nWidth>},
        {125, GetVisualSize<&VisualRow::height, &CObject::m_nHeight>},
    });
}
