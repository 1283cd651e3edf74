#pragma once

#include "ui/Object.h"

// Where the keys lead within the choices of the story.
namespace ChoiceMove
{
enum : int
{
    Default = 0, // what had the focus last, or the first
    Left = 1,
    Up = 2,
    Right = 3,
    Down = 4,
    LeftMost = 5,
    First = 6,
    RightMost = 7,
    Last = 8,
};
}

// What the story lets the player choose from, as the system command sees it: the choice menu and the choice
// buttons. They keep a focus of their own, beside that of the buttons.
class CChoice : public CObject
{
public:
    // False when there is nothing that way.
    virtual bool MoveFocus(int move) = 0;
    virtual bool HasFocus() const = 0;
    virtual void ClearFocus() = 0;
    // It moves in or out, so the player's input waits.
    virtual bool IsAnimating() const { return false; }

protected:
    // Whoever asks knows that the mouse rests now.
    bool IsFocusDue() const;

    bool m_bMouseBeside = false; // it has taken the focus away, which comes back when the mouse rests
};

inline TObjectPointer<CChoice> g_choiceMenu;
inline TObjectPointer<CChoice> g_choiceButtons;
