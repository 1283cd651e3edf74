#pragma once

#include "base/Geometry.h"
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

    // Creates everything that the game needs, from the settings to the first script, and shows the window. A
    // step that fails shows its message; the answer is then false, and the game ends. With `settingsOnly` it
    // ends after the settings file, of which the settings tool needs one with all settings. Of the command line
    // "-i" (offer other games' settings) and "-u" (no update check) count here. (app/StartUp.cpp)
    bool Initialize(const std::string& commandLine, bool settingsOnly);
    // Saves what the player has changed and gives everything back; also after a start that failed.
    void Finalize();

    // A new game.
    void ApplySettings();
    // The game that was played is over: nothing of it reaches into what comes next. The player's settings, his saves
    // and what he has read and unlocked stay.
    void ForgetGame();

    // Keys and pad buttons as the player has assigned them.
    void ApplyKeySettings();

    // One frame, in this order; a late one is not drawn and presented.
    void PollInput();
    void Update();
    void DrawFrame();
    void Present();
    // A part of the screen in a part of the window. Nobody sees a hidden one.
    void Present(const Rect& target, const Rect& source);

    // Shows an animation while the main thread is busy, when the player wants it. The next drawn frame ends it.
    void CreateLoadingThread();
    void DeleteLoadingThread();
    bool IsLoading() const { return m_lpLoadingThread != nullptr; }

    // Brings the window into the mode of the settings.
    void SetWindowMode();
    // Lays the window over its monitor, in the display's own mode or in one for the game.
    void CoverScreen();
    void ClipCursorToWindow();
    // The pointer lies on the game's picture.
    bool IsPointerInWindow() const;

    // Everything that sounds, or nothing.
    void AllowSound(bool isAllowed);

    // A plain picture covers the silent game until a key or button is pressed.
    void EnterPanicMode();
    void LeavePanicMode();
    bool IsInPanicMode() const { return m_spPanicCover != nullptr; }

    // Back to the story, in auto or skip mode when the player had chosen it. At a choice those modes wait.
    void SelectPlayState();
    // Neither auto nor skip mode: the text waits for the player.
    void EndReadingModes();

    // Another definition of the game with its tables, from now on. False, and nothing has changed, when it is in
    // use already or cannot be read. The screen keeps its size and the game its title, by which it knows its files.
    bool LoadSystemFile(const std::string& name);

    // Loads a script into the main machine and starts it at a marker. False when it cannot be loaded; the one
    // that ran goes on then.
    bool LoadScript(const std::string& name, int marker);
    // Goes on at a marker of the running script, or where it last began when there is no such marker.
    void JumpToBank(int marker);
    // Lets the script answer an event of its choice buttons, at once and to the end.
    void JumpToSelectBank(int event, int object);

    // The choices at this place of the story that were taken before.
    bool GetScriptBankFlag(int choice) const;
    void SetScriptBankFlag(int choice);
    // What was read and chosen goes to the disk.
    void SaveReadFlags();

    // Clears the scene while the screen turns black.
    void ResetScene(const SceneReset& reset);
    // Makes the scene that the state map describes; the script as well, unless it has just come here by itself.
    void RebuildScene(bool isStoryThere = false);

    // Everything that lives in the scene goes at once; the screen and the records stay. For whoever puts another
    // game in place of the running one.
    void ReleaseScene();

    // Writes the whole game into a save slot (game/save/SaveSlots.h). False when it could not be written; the slot is
    // then as it was, and the player has been told.
    bool SaveSlot(int slot);
    // Puts a slot's game in place of the running one; its scene comes with RebuildScene. False, and nothing has
    // changed, when the slot is empty, damaged or of another game.
    bool LoadSlot(int slot);
    // Into the automatic slots in turn, with a backup. Nothing while the script forbids saving.
    void AutoSave();
    // Puts the game back that ended without its player wanting it. False when there is none.
    bool RecoverFromBackup();
    // The player may save now.
    bool CanSave() const;

    // Remembers this moment as one to go back to (game/save/History.h).
    void PushHistoryMark();
    void ClearHistory();

    // Ends the game, unless its quit script has something to say first.
    void Quit();
    // Ends it for good.
    void EndGame();

private:
    void ApplyInputLock();

    bool m_bReady = false; // frames can be shown
    std::unique_ptr<CLoadingThread> m_lpLoadingThread;
    std::shared_ptr<CSurface> m_spPanicCover;
};

CGameManager& GetGameManager();

// Steps of the frame.
void UpdateSkipLevel();
void UpdateScript();
void UpdateObjects();
