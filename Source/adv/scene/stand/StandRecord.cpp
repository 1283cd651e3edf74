/*
 * Finds, places and restores the stands of a plane, which live in g_planeObjects and are described
 * by records in the state map. A restore reads the record into a StandEntry, has PlaceStand build
 * the object, and then applies the record's remaining values and the face overrides. During a
 * replay a stand may exist as a record only; ReadStand makes it for the time of one question and
 * releases it again.
 */
#include "adv/scene/stand/StandRecord.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "adv/scene/stand/Stand.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>

// The extra kind is the first number behind the table. A longer table would give that number two
// meanings.
static_assert(kStandExistsWait == std::size(kStandWaits));

CStand* FindStand(int position)
{
    const auto& stands = GetCurrentPlaneObjects().stands;
    const auto found = stands.find(position);
    return found != stands.end() ? found->second.Get() : nullptr;
}

CMapData* FindStandRecord(int position)
{
    return HasStand(GetCurrentPlane(), position) ? &GetStandMap(GetCurrentPlane(), position) : nullptr;
}

CStand* PlaceStand(int plane, int position, const StandEntry& entry)
{
    TObjectPointer<CStand>& stand = g_planeObjects[plane].stands[position];
    // The old stand is released before its pointer is overwritten.
    if (stand)
        stand->Release();
    stand = RegisterObject(std::make_unique<CStand>(plane, position, entry));
    return stand.Get();
}

void RecordStandRow(CMapData& record, int row)
{
    record.m_mapInt[key::Number] = row;
    // Erased keys mean that nothing is overridden; RestoreStandFromState turns them back into
    // kNoOverride.
    record.m_mapInt.erase(key::EyeNumber);
    record.m_mapInt.erase(key::MouthNumber);
}

void RestoreStandFromState(int position)
{
    CMapData& record = GetStandMap(GetCurrentPlane(), position);
    const StandEntry entry{.row = record.GetInt(key::Number),
                           .offset = {record.GetInt(key::X), record.GetInt(key::Y)},
                           .viewZoom = record.GetInt(key::ViewZoom),
                           .filter = {record.GetInt(key::Filter), record.GetInt(key::Parameter1),
                                      record.GetInt(key::Parameter2), record.GetInt(key::Parameter3)}};
    CStand* const stand = PlaceStand(GetCurrentPlane(), position, entry);
    if (!stand)
        return;
    ApplyRecord(*stand, record);
    stand->MoveToPosition(0, 0, entry.offset, false);

    const auto readOverride = [&](key::Key name) {
        // A missing key is also written into the record as kNoOverride; a value that is there
        // stays.
        return record.m_mapInt.try_emplace(name, CStand::kNoOverride).first->second;
    };
    stand->m_nEyeOverride = readOverride(key::EyeNumber);
    stand->m_nMouthOverride = readOverride(key::MouthNumber);
    if (stand->m_nEyeOverride != CStand::kNoOverride || stand->m_nMouthOverride != CStand::kNoOverride)
        stand->ComposeFace(); // it is drawn before its first update
}

void RestoreStand(int position)
{
    if (!g_bStateReplay || FindStand(position) || !FindStandRecord(position))
        return;
    const bool isVisualMade = RestoreVisual(); // it gives the stand its tone
    RestoreStandFromState(position);
    // Only a visual that was made for this goes again; one that was already there stays.
    if (isVisualMade)
        DeletePlaneVisual();
}

void ReadStand(int position, const std::function<void(const CStand& stand)>& read)
{
    RestoreStand(position);
    CStand* const stand = FindStand(position);
    if (!stand)
        return;
    if (stand->PreparePicture())
        read(*stand);
    // Released even when the picture could not be made and `read` was not called.
    if (g_bStateReplay)
        stand->Release();
}

bool HasStandWaitEnded()
{
    return std::ranges::none_of(GetCurrentPlaneObjects().stands, [](const auto& entry) {
        const auto& [position, stand] = entry;
        // An empty pointer holds nothing up. The exists kind must be tested first, since it lies
        // outside kStandWaits and must not reach HoldsWait.
        return stand && (g_wait.id < 0 || g_wait.id == position) &&
               (g_wait.kind == kStandExistsWait || HoldsWait(*stand, kStandWaits, g_wait.kind));
    });
}
