/*
 * Runs numbered scripts beside the main one and keeps a record of each in the state map, from
 * which it can be made again. CreateCallObject() writes the record, makes the object and runs its
 * start section; Update() then runs the frame section, and RunScript() saves the machine's state
 * after a section that did not ask for an end. Finish() runs the last section before releasing,
 * while Release() alone skips it. DeleteCallObject() erases the record first, and
 * RebuildCallObjects() restores objects from the records that remain.
 */
#include "adv/scene/CallObject.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "game/SceneSteps.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <cstdlib>
#include <utility>

std::map<int, TObjectPointer<CCallObject>> g_callObjects;
const GlobalState kState([] { g_callObjects.clear(); });
const GlobalState kRest(g_restsCallObjects);

namespace
{

NameMap<CMapData>& GetRecords()
{
    return g_stateMap.m_mapChild[key::CallObjects].m_mapChild;
}

CCallObject* Make(int number, const CMapData& record)
{
    CCallObject* const object = RegisterObject(std::make_unique<CCallObject>(
        number, record.GetString(key::FileName), record.GetInt(key::Bank), record.GetInt(key::ReleaseBank)));
    g_callObjects[number].Set(object);
    return object;
}

void Restore(int number, const CMapData& record)
{
    if (CCallObject* const object = Make(number, record))
        object->LoadScriptState(record);
}

// While the state is being replayed, an object that was there before has only its record.
void RestoreForItsEnd(int number)
{
    // Needs the records, so it has to run before they are erased. Objects that already exist are
    // left as they are; the others get their saved state back without running a section.
    for (const auto& [name, record] : GetRecords())
        if (const int id = std::atoi(name.c_str()); (number < 0 || id == number) && !g_callObjects[id])
            Restore(id, record);
}

} // namespace

CCallObject::CCallObject(int number, const std::string& file, int runMarker, int releaseMarker)
    : CScriptObject(number, 0, Owner::Other), m_nRunMarker(runMarker), m_nReleaseMarker(releaseMarker)
{
    // A script that fails to load is only traced; the object is still made and registered.
    if (!m_script.Load(ReplaceExtension(file, "bin"), g_contentPack.get()))
        Trace("スクリプト(%s)の読み込みに失敗しました", file.c_str());
}

void CCallObject::Start(int marker, const CallParameters& parameters)
{
    m_script.SetCallParameters(marker, parameters);
    RunScript(marker);
}

void CCallObject::Update()
{
    if (g_restsCallObjects)
        return;
    // The flag is off just while this section runs; the value found before is put back for the
    // code that follows.
    const bool keepsValues = std::exchange(g_bKeepsScriptValues, false);
    RunScript(m_nRunMarker);
    g_bKeepsScriptValues = keepsValues;
}

void CCallObject::RunScript(int marker)
{
    m_bRunning = true;
    m_script.RunSection(marker);
    m_bRunning = false;

    // m_bRunning is already false here, so Finish() and Release() act now instead of only noting
    // the wish again. The record is looked up with find() because the section may have deleted it,
    // and operator[] would bring it back.
    if (m_ending == Ending::Finish)
        Finish();
    else if (m_ending == Ending::Release)
        Release();
    else if (const auto record = GetRecords().find(std::to_string(m_nId)); record != GetRecords().end())
        m_script.SaveState(record->second);
}

void CCallObject::Finish()
{
    if (m_bRunning)
    {
        // Overwrites an earlier wish for Release, so the last section still runs if the script
        // asked for both, in either order.
        m_ending = Ending::Finish;
        return;
    }
    // While the last section runs, a call of Finish() or Release() from it only sets m_ending.
    // That keeps the section from starting itself again; the release follows below in any case.
    m_bRunning = true;
    if (!IsReleased())
        m_script.RunSection(m_nReleaseMarker);
    m_bRunning = false;
    Release();
}

void CCallObject::Release()
{
    if (!m_bRunning)
        CScriptObject::Release();
    else if (m_ending == Ending::None)
        m_ending = Ending::Release;
}

void CCallObject::LoadScriptState(const CMapData& record)
{
    m_script.LoadState(record);
}

void CreateCallObject(int number, const std::string& file, int runMarker, int startMarker, int releaseMarker,
                      const CallParameters& parameters)
{
    if (HasCallObject(number))
        return TraceDetail("スクリプト呼び出しオブジェクト(%d)はすでに存在しています", number);
    // The record has to be complete before Make(), which reads the file and both markers from it,
    // and before Start(), whose RunScript() saves into it. startMarker is not recorded, so a
    // restored object does not go through its beginning again.
    CMapData& record = GetRecords()[std::to_string(number)];
    record.m_mapInt[key::Bank] = runMarker;
    record.m_mapInt[key::ReleaseBank] = releaseMarker;
    record.m_mapString[key::FileName] = file;
    if (CCallObject* const object = Make(number, record))
        object->Start(startMarker, parameters);
}

void DeleteCallObject(int number)
{
    if (number >= 0 && !HasCallObject(number))
        return;
    if (g_bStateReplay)
        RestoreForItsEnd(number);
    // Erased before the last sections run, so RunScript() finds no record to save into when an
    // object deletes itself from its own section.
    if (number < 0)
        g_stateMap.m_mapChild.erase(key::CallObjects);
    else
        GetRecords().erase(std::to_string(number));
    // Their last sections can create and delete others.
    for (const auto& [id, object] : std::map(g_callObjects))
        if (object && (number < 0 || id == number))
            object->Finish();
}

void ReleaseCallObjects(const SceneReset& reset)
{
    // Only here do the last sections run and the records go. In the other cases the loop below
    // releases the objects and their records stay.
    if (reset.clearRecords && !reset.endsGame)
        DeleteCallObject(-1);
    for (const auto& [number, object] : g_callObjects)
        if (object)
            object->Release();
}

void RebuildCallObjects()
{
    for (const auto& [name, record] : GetRecords())
    {
        const int number = std::atoi(name.c_str());
        if (CCallObject* const former = g_callObjects[number].Get())
            former->Release(); // made on the way here, while the state was replayed
        Restore(number, record);
    }
}
