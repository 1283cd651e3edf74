// The main script: by which definition of the game, which file, and from where.

#include "game/GameManager.h"

#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/LookaheadThread.h"
#include "engine/script/Script.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveWriter.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/SystemSprites.h"

#include <utility>

namespace
{

// A select handler can cause events that call it again, and each of these runs ends with a new budget.
constexpr int kMaxInnerHandlers = 16;
int g_innerHandlers = -1; // that the outermost one has caused; -1 while none runs
const GlobalState kState(g_innerHandlers);

// What a select handler can change for the story behind its choice.
auto GetStoryValues(int marker)
{
    const CMapData* const flags = g_stateMap.FindChild(key::Flags);
    return std::pair(flags ? flags->m_mapInt : NameMap<std::int32_t>(), g_mainScript->GetMemory(marker));
}

// To its end, and without waiting for anything.
void RunSelectHandler()
{
    const int waitWord = g_nWaitWord;
    const bool keepsValues = std::exchange(g_bKeepsScriptValues, false);
    const bool isOutermost = g_innerHandlers++ < 0;
    while (g_innerHandlers <= kMaxInnerHandlers && g_mainScript->Execute())
        if (std::exchange(g_nWaitWord, waitWord) != waitWord)
            g_mainScript->CountSkippedWait();
    g_bKeepsScriptValues = keepsValues;
    if (isOutermost)
        g_innerHandlers = -1;
}

// A replay of the story shows nothing; the scene that it arrives at starts the look-ahead.
void ResumeLookahead()
{
    if (g_lookahead && !g_bStateReplay)
        g_lookahead->Resume();
}

// The look-ahead reads the tables that this replaces.
bool ReplaceGameData(const std::string& name)
{
    if (g_lookahead)
        g_lookahead->StopAndWait();
    const bool isLoaded = LoadGameData(name);
    if (g_lookahead)
        g_lookahead->JumpToLabel(g_mainScript->GetStoryLabel());
    ResumeLookahead();
    return isLoaded;
}

// A replay knows what was chosen, but runs no handler.
void LeaveReplayableStory()
{
    const JumpPoint place{g_stateMap.GetInt(key::QuickJumpId), g_stateMap.GetInt(key::QuickJumpCounter)};
    const bool isAtPoint = g_stateMap.GetInt(key::AtHistoryPoint, -1) == place.id;
    LeaveHistory();
    if (isAtPoint) // the player has read nothing since
        g_stateMap.m_mapInt[key::AtHistoryPoint] = place.id + 1;
    if (place.counter == 0) // the answer has just been recorded
        RedirectNewestLine({place.id, 1}, {place.id + 1, 1});
}

} // namespace

bool CGameManager::LoadSystemFile(const std::string& name)
{
    const int width = g_nBaseScreenWidth;
    const int height = g_nBaseScreenHeight;
    const std::string title = g_systemData.title;
    if (name == g_systemFile)
        return false;
    const bool wasLoading = IsLoading();
    DeleteLoadingThread(); // the loading picture shows what the definition says
    if (!ReplaceGameData(name))
    {
        if (wasLoading)
            CreateLoadingThread();
        return false;
    }
    g_nBaseScreenWidth = width;
    g_nBaseScreenHeight = height;
    g_systemData.title = title;
    LoadSystemSprites();
    CreateLoadingThread();
    return true;
}

bool CGameManager::LoadScript(const std::string& name, int marker)
{
    g_readFlags.TakeFrom(*g_mainScript);
    if (!g_mainScript->Load(ReplaceExtension(name, "bin"), g_contentPack.get()))
        return false;
    g_readFlags.GiveTo(*g_mainScript);
    g_stateMap.m_mapString[key::ScriptFileName] = name;
    g_bReturningToTitle = false;
    if (g_lookahead)
        g_lookahead->LoadScript(g_mainScript->m_strName);
    JumpToBank(marker);
    ResumeLookahead();
    return true;
}

void CGameManager::JumpToBank(int marker)
{
    std::int32_t& bank = g_stateMap.m_mapInt[key::Bank];
    if (g_mainScript->JumpToMarker(marker))
        bank = marker;
    else
        g_mainScript->JumpToMarker(bank);
    if (g_lookahead)
        g_lookahead->JumpToMarker(bank);
}

void CGameManager::JumpToSelectBank(int event, int object)
{
    const int label = g_mainScript->m_nCurrentLabel;
    const int marker = g_stateMap.GetInt(key::ChoiceBank);
    CMapData place;
    g_mainScript->SaveCallStack(place);
    g_mainScript->SavePosition(place);
    if (marker >= 0 && g_mainScript->JumpToMarker(marker))
    {
        const int counter = g_stateMap.GetInt(key::QuickJumpCounter);
        CallParameters parameters;
        parameters.fill(kOmittedParameter);
        parameters[0] = event;
        parameters[1] = object;
        g_mainScript->SetCallParameters(marker, parameters);
        const auto former = GetStoryValues(marker);
        RunSelectHandler();
        g_stateMap.m_mapInt[key::QuickJumpCounter] = counter;
        if (GetStoryValues(marker) != former)
            LeaveReplayableStory();
    }
    g_mainScript->JumpToLabel(label);
    g_mainScript->LoadCallStack(place);
    g_mainScript->LoadPosition(place);
}

bool CGameManager::GetScriptBankFlag(int choice) const
{
    return g_readFlags.IsChoiceTaken(*g_mainScript, choice);
}

void CGameManager::SetScriptBankFlag(int choice)
{
    g_readFlags.SetChoiceTaken(*g_mainScript, choice);
}

void CGameManager::SaveReadFlags()
{
    g_saveWriter.Finish(); // it writes the same file
    if (g_mainScript)
        g_readFlags.TakeFrom(*g_mainScript);
    g_readFlags.Save();
}
