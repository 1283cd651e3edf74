#include "game/GameManager.h"

#include "engine/graphics/Draw.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/window/MessageLoop.h"
#include "engine/script/Script.h"
#include "game/FrameSteps.h"
#include "game/LoadingThread.h"
#include "game/MainWindow.h"
#include "game/ScriptWait.h"
#include "game/party/StartItems.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveEditBox.h"
#include "game/save/SaveParts.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/Transition.h"

std::vector<FrameStep> g_frameSteps;
std::vector<SceneResetStep> g_sceneResetSteps;
std::vector<SceneRebuildStep> g_sceneRebuildSteps;

CGameManager& GetGameManager()
{
    static CGameManager manager;
    return manager;
}

CGameManager::CGameManager() = default;
CGameManager::~CGameManager() = default;

void CGameManager::ApplySettings()
{
    ResetStateMap();
    StartPartsAnew(g_slotParts);
    GiveStartItems();
}

void CGameManager::ForgetGame()
{
    ApplySettings();
    ClearBacklog();
    ClearHistory();
    EndReadingModes();
    g_bAutosaveRequested = false;
    if (g_mouseCursor)
        g_mouseCursor->Show();
}

void CGameManager::Update()
{
    if (IsInPanicMode())
    {
        if (g_inputState.anyTrigger || g_inputState.LeftClick() || g_inputState.RightClick() ||
            g_inputState.MiddleClick())
            LeavePanicMode();
        return;
    }
    for (const FrameStep& step : g_frameSteps)
    {
        step.run();
        if (g_stepListener)
            g_stepListener(step.name);
    }
}

void CGameManager::DrawFrame()
{
    if (!m_bReady)
        return;
    DeleteLoadingThread();
    if (g_currentMovie || GetMainWindow().IsInSizeMove() || !g_draw->IsReady() || !g_draw->BeginScene())
        return;
    if (m_spPanicCover)
        m_spPanicCover->BltAll(*g_screenSurface, 0, 0);
    else
        g_objectManager->DrawScreen(*g_screenSurface);
    g_draw->EndScene();
    if (g_mainScript)
        g_mainScript->m_bFrameDrawn = true;
}

void CGameManager::Present()
{
    if (m_bReady && !g_currentMovie)
        Present(GetMainWindow().GetViewRect(), {0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight});
}

void CGameManager::Present(const Rect& target, const Rect& source)
{
    if (g_draw && GetMainWindow().GetHostWindow().IsVisible())
        g_draw->Present(target, source);
}

void CGameManager::CreateLoadingThread()
{
    if (!m_lpLoadingThread && g_settings.loadingAnimation)
        m_lpLoadingThread = std::make_unique<CLoadingThread>();
}

void CGameManager::DeleteLoadingThread()
{
    if (!m_lpLoadingThread)
        return;
    m_lpLoadingThread.reset();
    g_bInputReset = true; // what was typed meanwhile was meant for nobody
}

void CGameManager::SelectPlayState()
{
    const bool isChoosing = g_nWaitWord & (WaitWord::ChoiceMenu | WaitWord::ChoiceButtons);
    if (g_bPlayOnly || g_questWindow || isChoosing)
        g_nControllerState = ControllerState::Play;
    else if (g_bAutoMode && !g_settings.autoEndsAtChoice)
        g_nControllerState = ControllerState::Auto;
    else if (g_bSkipMode && !g_settings.skipEndsAtChoice)
        g_nControllerState = ControllerState::Skip;
    else
    {
        g_nControllerState = ControllerState::Play;
        g_bAutoMode = false;
        g_bSkipMode = false;
    }
}

void CGameManager::EndReadingModes()
{
    g_bAutoMode = g_bSkipMode = g_bSkippingRead = false;
    if (g_nControllerState & (ControllerState::Auto | ControllerState::Skip))
        g_nControllerState = ControllerState::Play;
}

void CGameManager::ResetScene(const SceneReset& reset)
{
    for (const SceneResetStep& step : g_sceneResetSteps)
        step.run(reset);
}

void CGameManager::RebuildScene(bool isStoryThere)
{
    for (const SceneRebuildStep& step : g_sceneRebuildSteps)
        if (!isStoryThere || step.use != SceneRebuildStep::Story)
            step.run();
    DeleteLoadingThread();
}

void CGameManager::Quit()
{
    if (g_currentMovie)
        g_currentMovie->Release();
    if (!g_bQuitting)
        g_mainWindowEvents->OnQuit();
    const SystemData::Script& script = g_systemData.quitScript;
    if (g_bQuitting || script.name.empty() || !LoadScript(script.name, script.entry))
    {
        EndGame();
        return;
    }
    host::Window& window = GetMainWindow().GetHostWindow();
    window.Restore();
    window.Activate();
    LeavePanicMode();
    if (g_saveEditBox)
        g_saveEditBox->Release(); // the game would stand still
    g_mainWindowEvents->OnQuitScript();
    g_stateMap.m_mapInt[key::InputDisabled] = 0;
    g_bAutosaveRequested = false; // the last word is nothing to go on with
    g_nControllerState = ControllerState::Play;
    g_nWaitWord = WaitWord::Run;
    g_bQuitting = true;
}

void CGameManager::EndGame()
{
    ResetScene({.fadeSounds = true, .clearRecords = true, .releaseField = true, .endsGame = true});
    GetMessageLoop().Quit();
}

void UpdateSkipLevel()
{
    const bool isKeyHeld = !g_bSkipKeysLocked && g_inputState.actions & ActionBit::AnySkip;
    const bool isStory = g_nControllerState & (ControllerState::Play | ControllerState::Auto | ControllerState::Skip);
    g_nSkipLevel = SkipLevel::None;
    if (!isStory || g_stateMap.GetInt(key::SkipDisabled) || (g_settings.skipReadOnly && !IsReadCheckDisabled()))
        return;
    if (isKeyHeld || g_bSkippingRead)
        g_nSkipLevel = SkipLevel::Forced;
    else if (g_nControllerState == ControllerState::Skip)
        g_nSkipLevel = g_settings.skipSpeed + 1;
}

void UpdateScript()
{
    g_mainScript->RefillBudget();
    for (int i = 0; i <= g_nSkipLevel; ++i)
    {
        UpdateWait();
        UpdateSkipLevel(); // the script may have forbidden it
    }
}

void UpdateObjects()
{
    // What the player cannot see stands still.
    std::uint32_t excluded = 0;
    if (g_snap)
        excluded = Layer::AnyScene;
    else if (g_activeTransition || HasAnyScriptObject())
        excluded = Layer::Battle;
    g_objectManager->Update(excluded);
}
