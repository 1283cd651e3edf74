#pragma once

#include "adv/scene/message/Choice.h"

#include <optional>

class CScriptObject;

// Lets the player choose among pictures that the script has placed: the buttons among the script objects of the current
// plane, by mouse, keys and pad.
//
// It owns none of them and changes none: what happens is told to the script's select handler, which runs to its end at
// once (CGameManager::JumpToSelectBank), with an event and the number of an object. The main script waits meanwhile,
// and then finds the number of the chosen object in its result, or one of ChoiceResult.
//
// One at a time, in g_choiceButtons. Main thread only.
class CSelectButtonManager final : public CChoice
{
public:
    // How the player may choose stands in the state map.
    CSelectButtonManager();

    void Update() override;
    bool MoveFocus(int move) override;
    bool HasFocus() const override { return static_cast<bool>(m_focus); }
    void ClearFocus() override;

    // For the select handler: this one is chosen.
    void Finish(int number);

private:
    // What the select handler hears of. A button tells itself of its focus.
    enum class Event
    {
        FocusGained = 0,
        FocusLost = 1,
        Chosen = 2,
        Cancelled = 3,
        TimeOut = 4,
        WheelUp = 5,
        WheelDown = 6,
        Up = 7,
        Down = 8,
        Left = 9,
        Right = 10,
    };

    void SetFocusTo(CScriptObject* button);
    void FocusUnderMouse();
    void Choose();
    void End(Event event, int object, int result);
    void Tell(Event event, int object);
    void TellKeys();
    void RecordResult();
    void RecordChoice(int number);
    void ReleaseWithResult();

    TObjectPointer<CScriptObject> m_focus;
    int m_nLast = 0; // object that had the focus last
    bool m_bCancelable;
    bool m_bTimed;
    int m_nFramesLeft;
    std::optional<int> m_result;
    bool m_bEndedByScript = false;
};

// Opens it for what the state map says, and takes the focus from the system's buttons.
void OpenButtonChoice();
// For the scene: ends it without a word to the script, and opens it again where the script waits for it.
void CloseButtonChoice();
void RebuildButtonChoice();
// Whether the script's wait is over.
bool HasButtonChoiceEnded();
