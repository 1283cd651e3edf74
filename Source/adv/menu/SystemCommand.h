#pragma once

#include "ui/widgets/ButtonKind.h"

#include <vector>

class CBar;
class CButton;
struct MenuRow;

enum class Direction
{
    Up,
    Down,
    Left,
    Right,
};

// Turns keys, pad, wheel and mouse into moves of the focus, presses of buttons and scrolling of lists, on the story
// screen and in every menu.
//
// It owns no buttons: they stand in g_buttonList, the one with the focus in g_focus. Which buttons a menu joins,
// how its list scrolls and where the focus returns to is in the menu's row (MenuTable.h). A press runs the
// button's system action (SystemActions.h) and then the button's own Execute.
//
// Main thread only; the game manager updates it once a frame, before the script.
class CSystemCommand
{
public:
    void Update();

    // With `isForced` a button that has the focus already gets it anew.
    void SetFocus(int id, bool isForced = false);
    void ClearFocus();
    // Gives the focus to the button of the open menu that had it last, or to its first. The answer is the menu's row;
    // null when no menu with buttons has the input.
    const MenuRow* GetDefaultFocus();
    // The button under the mouse; none takes the focus away.
    void FocusUnderMouse();

    struct MoveRule
    {
        bool isSameLine = false; // only buttons on the very line of the focused one
        bool wraps = true;       // on at the other end
        bool isByDistance = false;
    };
    // True when it stopped at the edge.
    bool MoveFocus(Direction direction, const ButtonKinds& kinds, const MoveRule& rule);

    // Scroll the list of the open menu; false at its end. `isPaging` moves the list even when the focus still
    // has room on the page.
    bool PageUp(bool isPaging);
    bool PageDown(bool isPaging);
    void ScrollToTop();
    void ScrollToBottom();
    bool ScrollUp(bool focusesUnderMouse);
    bool ScrollDown(bool focusesUnderMouse);
    // A press on the scroll bar; false when it began to drag the thumb.
    bool OnScrollBarPress();

    // Runs the button's action; the other two are cancel or right click, and middle click, third button or Shift.
    void ExecuteAction(int id);
    void OnCancel(int id);
    void OnSubAction(int id);

    // The focused slider follows the mouse, or left and right while the decide button is held.
    void StartSliderDrag();

private:
    enum class SliderDrag
    {
        None,
        Mouse,
        Keys,
    };

    void OnVerticalInput(Direction direction);
    void OnHorizontalInput(Direction direction);
    void MoveWithoutFocus(Direction direction);
    void MoveInList(Direction direction);
    void MoveInScreen(Direction direction);
    void OnSwitchBarButton();

    void ScrollToFocus(const MenuRow& menu);
    bool DragScrollBar();
    bool DragSlider();
    void HandlePress();

    SliderDrag m_sliderDrag = SliderDrag::None;
    bool m_bScrollDrag = false;
    int m_nScrollDragPosition = 0; // of the list when the drag began
    int m_nScrollDragY = 0;        // of the mouse
};

CSystemCommand& GetSystemCommand();
