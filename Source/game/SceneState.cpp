/*
 * Carries the main script's place, its variables and its waits between the live globals and
 * g_stateMap. StoreStory writes them, and RebuildScript and RebuildWaits bring them back in two
 * separate steps.
 */
#include "game/SceneState.h"

#include "engine/platform/file/MapData.h"
#include "engine/script/LookaheadThread.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"

namespace
{

struct WaitValue
{
    const char* name;
    int& value;
};

// Storing and rebuilding both walk this table, so a row added here works in both directions.
const WaitValue kWaitValues[] = {
    {key::WaitKind, g_wait.kind},
    {key::WaitId, g_wait.id},
    {key::WaitFrames, g_wait.frames},
    {key::WaitReturnState, g_wait.returnWord},
    {key::VoiceWaitPosition, g_wait.voicePosition},
    {key::BgmWaitPosition, g_bgmWaitPosition},
    {key::SeWaitId, g_wait.seId},
    {key::LoopVoiceWaitId, g_wait.loopVoiceId},
};

// Only the window that was open could have ended these, and it does not come back.
constexpr int kEndedByWindows = WaitWord::Menu | WaitWord::Show;

} // namespace

std::pair<int, int> GetPlace(const CMapData& scene)
{
    return {scene.GetInt(key::QuickJumpId), scene.GetInt(key::QuickJumpCounter)};
}

void StoreStory()
{
    g_stateMap.m_mapString[key::SystemFileName] = g_systemFile;
    g_stateMap.m_mapInt[key::ScriptLine] = g_mainScript->m_nLine;
    g_mainScript->SaveState(g_stateMap);
    g_mainScript->SaveGlobals(g_stateMap);
    g_mainScript->SavePosition(g_stateMap);

    g_stateMap.m_mapInt[key::WaitState] = CWaitHold::GetWordBelow();
    for (const WaitValue& wait : kWaitValues)
        g_stateMap.m_mapInt[wait.name] = wait.value;
}

void RebuildScript()
{
    const std::string name = g_stateMap.GetString(key::ScriptFileName);
    // Without a stored label this is -1; the state is still loaded, but nothing is run and the
    // lookahead does not jump.
    const int label = g_stateMap.GetInt(key::ScriptLabel, -1);
    if (!GetGameManager().LoadScript(name, g_stateMap.GetInt(key::Bank)))
        return;
    g_mainScript->JumpToLabel(label);
    // Loaded after the jump, so that the stored state, position and line have the last word.
    g_mainScript->LoadState(g_stateMap);
    g_mainScript->LoadPosition(g_stateMap);
    g_mainScript->m_nLine = g_stateMap.GetInt(key::ScriptLine);
    if (label < 0)
        return;
    g_mainScript->RunIsolated();
    if (g_lookahead)
        g_lookahead->JumpToLabel(g_mainScript->GetStoryLabel());
}

void RebuildWaits()
{
    // A key that the map lacks leaves the live value as it is.
    for (const WaitValue& wait : kWaitValues)
        wait.value = g_stateMap.GetInt(wait.name, wait.value);
    const int word = g_stateMap.GetInt(key::WaitState, g_nWaitWord);
    // One of the two bits is enough to turn the word into Run; other words come back unchanged.
    g_nWaitWord = word & kEndedByWindows ? WaitWord::Run : word;
}
