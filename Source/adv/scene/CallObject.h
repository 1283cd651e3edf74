#pragma once

#include "adv/scene/ScriptObject.h"
#include "engine/script/Script.h"

#include <map>
#include <string>

class CMapData;
struct SceneReset;

// A script that runs beside the main one and steers what is on the scene: one section when it begins, one in every
// frame, one at its end.
//
// It has a machine and variables of its own, which its record in the state map keeps; flags are common to all. Nothing
// that it does makes itself or the main script wait.
class CCallObject final : public CScriptObject
{
public:
    CCallObject(int number, const std::string& file, int runMarker, int releaseMarker);

    void Update() override;

    // The section at its beginning.
    void Start(int marker, const CallParameters& parameters);
    // Ends it for good, with its last section. Release() alone is for what comes back with the scene.
    // Its own script can ask for both; they happen when the section is over.
    void Finish();
    void Release() override;

    void LoadScriptState(const CMapData& record);

private:
    enum class Ending
    {
        None,
        Release,
        Finish,
    };

    void RunScript(int marker);

    CScript m_script;
    int m_nRunMarker;
    int m_nReleaseMarker;
    bool m_bRunning = false;
    Ending m_ending = Ending::None; // asked for while it ran
};

// By number; all planes have the same. The records tell which numbers are taken.
extern std::map<int, TObjectPointer<CCallObject>> g_callObjects;

// They rest behind an open menu, and also while this is set: the player practises from there.
inline bool g_restsCallObjects = false;

void CreateCallObject(int number, const std::string& file, int runMarker, int startMarker, int releaseMarker,
                      const CallParameters& parameters);
// A number below 0 ends all of them.
void DeleteCallObject(int number);

// Steps of the end of a scene, and of its return.
void ReleaseCallObjects(const SceneReset& reset);
void RebuildCallObjects();
