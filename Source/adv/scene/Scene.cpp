/*
 * Handles the current plane's visual and the operations that concern the whole scene. A visual is
 * built from arguments or from the plane's record, registered with the object manager and then
 * held by the plane's entry. Freezing first settles fades, effects and pending objects, then puts
 * a snap in g_snap. The waiting and hidden checks only read this state.
 */
#include "adv/scene/Scene.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Snap.h"
#include "adv/scene/Visual.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "engine/platform/file/MapData.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"

#include <algorithm>

namespace
{

void CompleteFade(const CObjectPointer& picture)
{
    // The cast is unchecked: only pointers to action objects may be passed, as visuals, stands and
    // script objects are.
    if (picture)
        static_cast<CActionObject&>(*picture).CompleteFade();
}

} // namespace

void SetPlaneVisual(int visual, const PictureFilter& filter)
{
    auto next = std::make_unique<CVisual>(visual, filter); // may be a picture of the one before
    DeletePlaneVisual();
    GetCurrentPlaneObjects().visual = RegisterObject(std::move(next));
}

void DeletePlaneVisual()
{
    if (const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual)
        visual->Release();
}

void MakeVisualFromRecord()
{
    const CMapData& record = GetPlaneVisualMap();
    SetPlaneVisual(record.GetInt(key::Number), {record.GetInt(key::Filter), record.GetInt(key::Parameter1),
                                                record.GetInt(key::Parameter2), record.GetInt(key::Parameter3)});
    // Number and filter went in with the constructor; the rest of the record is applied to the
    // finished visual.
    if (const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual)
        ApplyRecord(*visual, record);
}

void ShowThumbnailVisual(bool isOn)
{
    if (const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual)
        visual->SetThumbnailMode(isOn);
}

bool RestoreVisual()
{
    // A visual that exists already is left alone and reported as false, so that the caller doesn't
    // release one it didn't cause.
    if (!g_bStateReplay || GetCurrentPlaneObjects().visual || !HasVisualCg(GetCurrentPlane()))
        return false;
    MakeVisualFromRecord();
    return true;
}

bool IsSceneHidden()
{
    // Black is a Dark filter at 0 or below, white a Light filter at 256 or above; values between
    // still let the scene through.
    const bool isBlack = GetFilterType() == FilterType::Dark && GetFilterParam1() <= 0;
    const bool isWhite = GetFilterType() == FilterType::Light && GetFilterParam1() >= 256;
    const auto hasVisual = [](const auto& plane) { return bool(plane.second.visual); };
    // A visual that has not been shown yet counts as hidden, on whichever plane it is.
    const auto hasNewVisual = [](const auto& plane) { return plane.second.visual && !plane.second.visual->WasShown(); };
    const bool isEmpty =
        std::ranges::none_of(g_planeObjects, hasVisual) && !HasAnyScriptObject() && !g_battleScene.hasManager;
    return isEmpty || g_fillDraw.isOn || isBlack || isWhite || std::ranges::any_of(g_planeObjects, hasNewVisual);
}

void FreezeScene()
{
    // The old transition and snap go first. Fades and effects are then brought to their ends, and
    // objects waiting to be added or removed are dealt with, all before the new snap is made. A
    // later step moved ahead of these would leave the snap with a scene that is still changing.
    if (g_activeTransition)
        g_activeTransition->Release();
    if (g_snap)
        g_snap->Release();
    g_completeSceneFades();
    GetScreenEffects().FinishAll();
    g_objectManager->FlushNewObjects();
    g_objectManager->FlushDeadObjects();
    g_snap.Set(RegisterObject(std::make_unique<CSnap>()));
}

bool HasVisualWaitEnded()
{
    const TObjectPointer<CVisual>& visual = GetCurrentPlaneObjects().visual;
    // Without a visual nothing can hold the script, so the wait counts as over.
    return !visual || !HoldsWait(*visual, kVisualWaits, g_wait.kind);
}

void CompleteSceneFades()
{
    for (const auto& [number, plane] : g_planeObjects)
    {
        CompleteFade(plane.visual);
        for (const auto& [position, stand] : plane.stands)
            CompleteFade(stand);
        for (const auto& [id, object] : plane.objects)
            CompleteFade(object);
    }
}
