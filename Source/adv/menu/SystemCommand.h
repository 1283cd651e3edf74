#pragma once

#include "ui/ObjectPointer.h"
#include "ui/widgets/FocusSearch.h"

class ButtonKinds;
class CButton;
struct MenuRow;

// Turns keys, pad, wheel and mouse into moves of the focus, presses of buttons and scrolling of lists, on the story
// screen and in every menu.
//
// It owns no buttons: they stand in g_buttonList, the one with the focus is g_focus. Which buttons belong together in a
// menu and how its list scrolls is in MenuTable.h, which bar or choice the keys lead to on the story screen in
// SystemCommandStory.cpp, what the system's buttons do in SystemActions.h.
//
// Main thread only.
class CSystemCommand
{
public:
    // Three steps of the frame, with the message before the last: neither a hotkey nor a click on a button also turns
    // the page.
    void UpdateHotkeys();
    void FollowMouse();
    void Update();

    // With `isForced` the button with the focus gets it anew.
    void SetFocus(int id, bool isForced = false);
    void ClearFocus();
    // Gives the focus to the button of the open menu at which keys begin: the one that was named, else the one that had
    // it last, or the first. The answer is the menu; null when no menu has the input.
    const MenuRow* GetDefaultFocus();
    // A menu has opened. Keys begin at its default focus, not at the button that lies by chance under the mouse which
    // has opened it.
    void StartMenu();
    // Names it, as long as it is there.
    void SetStart(CButton* button);
    // Names what answers for the marks in the open menu's item list: down leads out of the list to it while it is
    // there.
    void SetListAnswer(CButton* button);
    // The button under the mouse gets the focus; beside all buttons nothing has it.
    void FocusUnderMouse();
    // From the focused button to another one of these kinds. True when it stopped at the edge (see FocusRule::wraps).
    bool MoveFocus(Direction direction, const ButtonKinds& kinds, const FocusRule& rule);

    // Scroll the list on screen; false at its end. The keys first lead to the edge of the page, `isPaging` always moves
    // the list.
    bool PageUp(bool isPaging);
    bool PageDown(bool isPaging);
    void ScrollToTop();
    void ScrollToBottom();
    bool ScrollUp(bool focusesUnderMouse);
    bool ScrollDown(bool focusesUnderMouse);
    // A press on the scroll bar. On the thumb it begins to drag it, and the answer is false.
    bool OnScrollBarPress();
    // The thumb jumps under the mouse.
    void MoveThumbToMouse();
    bool IsDraggingThumb() const { return m_bDragsThumb; }

    // Presses of a button: decide or left click, cancel or right click, third button, middle click or Shift.
    void ExecuteAction(int id);
    void OnCancel(int id);
    void OnSubAction(int id);

    // The focused slider follows the mouse, or left and right while the decide button is held.
    void StartSliderDrag();

    // Asks for the key or pad button that this button of the settings stands for. False when it was refused.
    bool AssignKey(int id);
    // The last frame, or the picture of the movie that plays, as the next free "ScreenShot\0001.bmp".
    void TakeScreenshot();

private:
    enum class KeyAssignment
    {
        None,
        WaitForRelease,
        Capture,
        WaitAfterwards,
    };

    // A menu moves, or the input belongs to a drag or to the key assignment.
    bool IsBusy() const;

    // keys/Hotkeys.cpp and keys/KeyAssignment.cpp. True when they have taken the input.
    bool OnHotkey();
    bool UpdateKeyAssignment();
    void WaitKeysReleased();
    void CaptureAssignedKey();
    void WaitKeyReleasedAfterAssign();

    void OnVerticalInput(Direction direction);
    void OnHorizontalInput(Direction direction);
    void OnSwitchBarButton();
    void FocusTab();
    void MoveInList(Direction direction);
    void MoveInScreen(Direction direction);

    // Story screen.
    bool MoveFromBar(Direction direction);
    void MoveWithoutFocus(Direction direction);
    void MoveFromChoice(Direction direction);
    void SwitchStoryFocus();
    static void ClearChoiceFocus();
    static bool ScrollIntoBacklog();

    void FocusEdge(const MenuRow& menu, bool isBottom);
    bool MovePage(int pages, bool isPaging);
    bool MoveToEnd(bool isBottom);
    bool MoveRows(int notches, bool focusesUnderMouse);
    void ScrollToFocus(const MenuRow& menu);

    bool DragSlider();
    bool DragThumb();
    void HandlePress();
    void HandleStoryKeys();
    void FollowAutoButton();

    // True when an arrow has led from the button under that mouse to the menu's own.
    bool LeaveRestingMouse();

    TObjectPointer<CButton> m_start;
    std::optional<Point> m_restingMouse; // it has not moved since the menu opened
    TObjectPointer<CButton> m_listAnswer;
    KeyAssignment m_keyAssignment = KeyAssignment::None;
    int m_nAssignedButton = 0;
    CObjectPointer m_keyPrompt;
    bool m_bHotkeyActed = false;   // in this frame
    bool m_bHeldSinceAuto = false; // the button that has started auto mode
    bool m_bDragsThumb = false;
    int m_nDragPosition = 0; // of the list when the drag began
    int m_nDragY = 0;        // of the mouse then
};

CSystemCommand& GetSystemCommand();

// Gives the focus to a button of a quest's announcement, counted from 1; -1 takes it away.
inline void (*g_focusQuestAnswer)(int button) = [](int) {};
