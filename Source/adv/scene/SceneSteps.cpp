/*
 * Contains the steps that take a scene down and those that build it again from g_stateMap. The
 * rebuilding steps walk the records of one kind and hand each number to the function that makes
 * the object. Those functions work on the current plane, so the plane in the state map is switched
 * for the length of the walk. Pictures can also be put away and brought back, for which their
 * records must stay untouched in between.
 */
#include "adv/scene/SceneSteps.h"

#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "adv/scene/Visual.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/sound/Bgm.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/platform/file/MapData.h"
#include "game/SceneSteps.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"
#include "ui/Transitions.h"
#include "ui/Units.h"

#include <cstdlib>

namespace
{

constexpr int kFadeTime = 50;

// In the calls below, type 0 uncovers the scene, 2 covers it in black and 3 is for a fill colour
// other than 0.
void StartPlainFade(int type, int time)
{
    StartFade(type, time, 0, 100, 100, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, false);
}

// The keys are numbers in text form. The function is called while the live records are being
// walked, so it must not erase the record it is given.
template <class Function>
void ForEachRecord(const char* kind, Function function)
{
    if (const CMapData* const records = g_stateMap.FindChild(kind))
        for (const auto& [number, record] : records->m_mapChild)
            function(std::atoi(number.c_str()), record);
}

// The same with each plane as the current one.
template <class Function>
void OnEachPlane(const char* kind, Function function)
{
    // Remembered because the walk overwrites the current plane, which scripts expect to find
    // unchanged afterwards.
    const int current = GetCurrentPlane();
    ForEachRecord(kind, [&](int plane, const CMapData& records) {
        g_stateMap.m_mapInt[key::CurrentPlane] = plane;
        function(records);
    });
    g_stateMap.m_mapInt[key::CurrentPlane] = current;
}

} // namespace

void CoverScene(const SceneReset& reset)
{
    if (reset.keepsScreen)
        return;
    FreezeScene();
    StartPlainFade(2, reset.duration);
    // As a child of the transition the snap stays beneath the fade. If no transition came about,
    // nothing would take it away again, so it is released here.
    if (g_activeTransition)
        g_activeTransition->AddChild(g_snap.Get());
    else if (g_snap)
        g_snap->Release();
}

void FadeOutMusic(const SceneReset& reset)
{
    // Only the low 16 bits of the duration are the time; anything above them must not reach the
    // scaling.
    if (reset.fadeSounds)
        FadeOutBgm(ScaleEffectDuration(reset.duration & 0xFFFF));
}

void ReleasePlanes(const SceneReset&)
{
    DeleteScriptObjects(true);
    DeleteAllStands();
    // Each call takes its plane out of the map, so the first entry is a new one every time and the
    // loop must not keep an iterator.
    while (!g_planeObjects.empty())
        ReleasePlaneObjects(g_planeObjects.begin()->first);
    g_objectManager->DeletePlane(-1);
}

void ClearSceneRecords(const SceneReset& reset)
{
    if (!reset.clearRecords)
        return;
    for (const char* kind : {key::Planes, key::Visuals, key::Stands, key::Objects, key::ObjectGroups, key::Buffers,
                             key::CallObjects, key::Se, key::LoopVoices, key::Choices})
        g_stateMap.m_mapChild.erase(kind);
    // A cleared state still needs a plane to work on: plane 0 becomes the current one and is
    // shown, both in the records and in the object manager.
    g_stateMap.m_mapInt[key::CurrentPlane] = 0;
    g_stateMap.m_mapChild[key::Planes].m_mapChild["0"].m_mapInt[key::Shown] = 1;
    g_objectManager->ShowPlane(0, true);
    g_stateMap.m_mapInt.erase(key::WindowType);
    g_stateMap.m_mapString.erase(key::Message);
    // A negative number means no music; RebuildMusic stops the music when it reads one.
    g_stateMap.m_mapInt[key::BgmNumber] = -1;
    // Drawn with colour 0, the fill makes RebuildFill cover the scene in black until a script
    // uncovers it.
    g_stateMap.m_mapInt[key::FillDrawn] = 1;
    g_stateMap.m_mapInt[key::FillColor] = 0;
    GetScreenEffects().ClearRecords();
}

void RebuildPlanes()
{
    ForEachRecord(key::Planes, [](int plane, const CMapData& record) {
        // The plane has to exist before it can be shown or hidden.
        g_objectManager->CreatePlane(plane);
        if (record.GetInt(key::Shown))
            g_objectManager->ShowPlane(plane, true);
        else
            g_objectManager->HidePlane(plane, true);
    });
    GetScreenEffects().LoadFromStateMap(false);
}

void RebuildVisuals()
{
    OnEachPlane(key::Visuals, [](const CMapData&) {
        // A plane can have a visual record without a picture to show; it gets no visual.
        if (HasVisualCg(GetCurrentPlane()))
            MakeVisualFromRecord();
    });
}

void RebuildStands()
{
    OnEachPlane(key::Stands, [](const CMapData& records) {
        for (const auto& [position, record] : records.m_mapChild)
            RestoreStandFromState(std::atoi(position.c_str()));
    });
}

void RebuildObjects()
{
    OnEachPlane(key::Objects, [](const CMapData& records) {
        for (const auto& [number, record] : records.m_mapChild)
            MakeScriptObject(std::atoi(number.c_str()));
    });
}

void RebuildObjectGroups()
{
    OnEachPlane(key::ObjectGroups, [](const CMapData& records) {
        for (const auto& [number, record] : records.m_mapChild)
            RestoreObjectGroup(std::atoi(number.c_str()));
    });
}

void PutPicturesAway()
{
    CloseMessageScreen();
    DeleteScriptObjects(true);
    // Only the visuals are released. The plane entries stay, and with them the stands and groups.
    for (const auto& [number, plane] : g_planeObjects)
        if (plane.visual)
            plane.visual->Release();
}

void BringPicturesBack()
{
    DeleteScriptObjects(true); // scripts may have made some meanwhile, which the records know, too
    // Comes before the objects, in the same order as a full rebuild. A visual that is still there
    // is replaced, not doubled.
    RebuildVisuals();
    RebuildObjects();
    RebuildMessageScreen();
}

void RebuildMusic()
{
    const auto recorded = [](const char* name) { return g_stateMap.GetInt(name); };
    // The default of -1 treats a state that never recorded any music like one where it was
    // stopped.
    const int bgm = g_stateMap.GetInt(key::BgmNumber, -1);
    if (bgm < 0)
    {
        StopBgm();
        return;
    }
    PlayBgmFadeIn(bgm, kFadeTime, recorded(key::BgmVolume), 0, recorded(key::BgmPan), recorded(key::BgmSpeed), 0);
    // Loop points belong to the music that is playing, so they can be set only once it has
    // started, and not at all if it failed to start.
    if (g_currentBgm)
        g_currentBgm->SetLoopPoints(recorded(key::BgmLoopStart), recorded(key::BgmLoopEnd));
}

void RebuildFill()
{
    if (!g_stateMap.GetInt(key::FillDrawn))
    {
        StartPlainFade(0, kFadeTime);
        return;
    }
    g_fillDraw.isOn = true; // nothing of the scene shines through
    StartPlainFade(g_stateMap.GetInt(key::FillColor) ? 3 : 2, kFadeTime);
}
