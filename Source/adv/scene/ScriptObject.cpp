/*
 * Makes numbered script objects and keeps account of those that the scene owns. Each constructor
 * ends in Join, which sets number, plane and priority and enters the object into the live set;
 * Leave undoes the entry on release or destruction. DeleteScriptObjects works from that set, so
 * objects owned by others are not touched by it.
 */
#include "adv/scene/ScriptObject.h"

#include "engine/graphics/DrawMode.h"
#include "engine/platform/Trace.h"
#include "game/GameManager.h"
#include "state/BattleScene.h"
#include "state/DataTables.h"
#include "state/StateMap.h"
#include "ui/DrawPriority.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace
{

// The scene's own, until their release.
std::unordered_set<CScriptObject*> g_liveScriptObjects;

struct Place
{
    int attribute;
    int priority; // of object 0
};

// The first that is set counts.
constexpr Place kPlaces[] = {
    {ActionAttribute::Ui, DrawPriority::UiObjects},
    {ActionAttribute::Message, DrawPriority::MessageObjects},
    {ActionAttribute::SceneFront, DrawPriority::ObjectsInFront},
    {ActionAttribute::BeforeStands, DrawPriority::ObjectsBeforeStands},
    {ActionAttribute::AmongStands, DrawPriority::ObjectsAmongStands},
    {ActionAttribute::BattleBack, DrawPriority::BattleBackObjects},
};

} // namespace

CScriptObject::CScriptObject(int number, const ActionSource& source, int x, int y, int attributes,
                             const PictureFilter& filter, Owner owner)
    : CActionObject(nullptr, 0, source, x, y, attributes, filter)
{
    Join(number, owner);
}

CScriptObject::CScriptObject(int number, int visual, int x, int y, int attributes, const PictureFilter& filter)
    : CActionObject(nullptr, 0, attributes | ActionAttribute::Opaque)
{
    SetX(x);
    SetY(y);
    m_filter = filter;
    const VisualRow* const row = g_gameTables.visuals.Find(visual);
    // An overlay is loaded only if the row names one. Failure of either picture gives up the whole
    // object.
    if (!row || !LoadPicture(row->picture, 0, 0, DrawFamily::Blt) ||
        (!row->overlay.empty() && !LoadPicture(row->overlay, row->overlayX, row->overlayY, DrawFamily::Draw)))
    {
        if (row)
            Trace("ビジュアルCG(%s)の初期化に失敗しました", row->picture.c_str());
        else
            TraceMissingRow("Visual", visual);
        // This has to happen before Join, which then sees a released object and neither lists nor
        // counts it.
        CActionObject::Release();
    }
    Join(number, Owner::Scene);
}

CScriptObject::CScriptObject(int number, int attributes, Owner owner) : CActionObject(nullptr, 0, attributes)
{
    Join(number, owner);
}

CScriptObject::~CScriptObject()
{
    // Covers an object that is destroyed without having been released.
    Leave();
}

void CScriptObject::Join(int number, Owner owner)
{
    m_nId = number;
    m_nPlane = GetCurrentPlane();
    // Needs the number set above, which is part of the priority.
    SetPriorityByAttribute();
    if (owner != Owner::Scene || IsReleased())
        return;
    g_liveScriptObjects.insert(this);
    // Adds 1 only for the scene layer. Leave tests the layer again, so it must not change while
    // the object is listed, or the count goes wrong.
    g_nScriptObjects += m_nLayer == Layer::Scene;
}

void CScriptObject::Leave()
{
    // Erasing succeeds only once, so release followed by destruction lowers the count a single
    // time. Objects that were never listed change nothing.
    if (g_liveScriptObjects.erase(this))
        g_nScriptObjects -= m_nLayer == Layer::Scene;
}

void CScriptObject::SetPriorityByAttribute()
{
    // Object 5 with both Ui and Message gets UiObjects + 5, since the Ui row comes first. Without
    // a matching attribute it lies behind the stands.
    const auto place =
        std::ranges::find_if(kPlaces, [this](const Place& row) { return m_nAttributes & row.attribute; });
    m_nPriority = m_nId + (place != std::end(kPlaces) ? place->priority : DrawPriority::ObjectsBehindStands);
}

void CScriptObject::SetFocus(bool isFocused)
{
    GetGameManager().JumpToSelectBank(isFocused ? 0 : 1, m_nId);
}

void CScriptObject::Release()
{
    Leave();
    CActionObject::Release();
}

void DeleteScriptObjects(bool all)
{
    const int plane = GetCurrentPlane();
    // Walks a copy, because each release takes its object out of the set and would invalidate the
    // iterator.
    for (CScriptObject* const object : std::vector(g_liveScriptObjects.begin(), g_liveScriptObjects.end()))
        if (all || object->m_nPlane == plane)
            object->Release();
}
