#pragma once

#include "game/SceneSteps.h"

#include <memory>
#include <string>

class CLoadingThread;
class CSurface;

// The centre of the running game: what happens in a frame, how the window shows it, which script runs.
//
// The words by which everybody knows what goes on stand in state/ControllerState.h; the frame itself is the
// list of game/FrameSteps.h. Main thread only.
class CGameManager
{
public:
    CGameManager();
    ~CGameManager();
    CGameManager(const CGameManager&) = delete;
    CGameManager& operator=(const CGameManager&) = delete;

    // Creates everything that the game needs, and gives it back. A step that fails shows its message, and the
    // answer is false. Finalize may be called twice, and after a start that failed. (app/StartUp.cpp)
    bool Initialize(const std::string& commandLine, bool defaultsOnly);
    void Finalize();

    // From the moment from which frames can be shown.
    bool IsReady() const { return m_bReady; }

    // A new game, as the settings want it.
    bool ApplySettings();

    // One frame, in this order; a late one is not drawn and presented.
    void PollInput();
    void Update();
    void DrawFrame();
    void Present();

    // The game shows an animation while the main thread is busy; the next drawn frame ends it.
    void CreateLoadingThread();
    void DeleteLoadingThread();
    bool IsLoading() const { return m_lpLoadingThread != nullptr; }

    // Brings the window into the mode of the settings.
    void SetWindowMode();
    void ClipCursorToWindow();
    bool IsPointerInWindow() const;

    // A plain picture hides the silent game until a key or button is pressed.
    void EnterPanicMode();
    void LeavePanicMode();
    bool IsInPanicMode() const { return m_spPanicCover != nullptr; }

    // Back to the story, with auto or skip mode when it was on.
    void SelectPlayState();

    // Loads a script into the main machine and starts it at a marker. False when it cannot be loaded; the one
    // that ran goes on then.
    bool LoadScript(const std::string& name, int entry, bool resumeLookahead = true);
    // Goes on at a marker of the running script.
    void JumpToBank(int marker);
    // Runs the script's answer to the highlighted choice to its end.
    void JumpToSelectBank(int value, int number);

    // What the player has read, by script: "Save\Script.dat".
    void LoadReadFlags();
    void SaveReadFlags();
    // The choices of this place in the script that were taken before.
    bool GetScriptBankFlag(int choice) const;
    void SetScriptBankFlag(int choice);

    // Clears the scene; the screen turns black.
    void ResetScene(const SceneReset& reset);
    // Makes the scene again that the state map describes.
    void RebuildScene();

private:
    bool m_bReady = false;
    std::unique_ptr<CLoadingThread> m_lpLoadingThread;
    std::shared_ptr<CSurface> m_spPanicCover;
};

CGameManager& GetGameManager();
