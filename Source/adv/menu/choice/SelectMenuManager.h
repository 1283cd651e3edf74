#pragma once

#include "adv/scene/message/Choice.h"
#include "state/StateMap.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CSelectMenu;

// Lets the player choose among the texts that the script has put into the state map, by mouse, keys and pad.
//
// The main script waits meanwhile, and then finds the index of the answer in its result, or one of ChoiceResult. A
// class that shows the answers in another way makes its own entries and says where left and right lead.
//
// One at a time, in g_choiceMenu. Main thread only.
class CSelectMenuManager : public CChoice
{
public:
    static constexpr int kMaxEntries = kMaxChoices;

    // Once it is registered. How the player may choose stands in the state map.
    void Open();
    // The script asks the same question again: the entries stay, and only come and go as they are disabled now.
    void RefreshChoices();
    bool MatchesRegisteredChoices() const;

    void Update() override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // The focus is gone when there is nothing that way.
    bool MoveFocus(int move) override;
    bool HasFocus() const override { return static_cast<bool>(m_focus); }
    void ClearFocus() override;
    bool IsAnimating() const override { return m_state == State::Opening || m_state == State::Closing; }
    // False when no answer lies there, or a button of the system has the focus.
    bool FocusAt(int x, int y);

    // The script has its result.
    bool HasEnded() const { return m_state == State::Closing || m_state == State::Releasing; }
    // The player had no answer to take, and has gone on.
    bool HasPassed() const { return m_bPassed; }

protected:
    // Makes an entry for each registered text, with AddEntry.
    virtual void LayoutEntries();

    // These choose the entry that gets the focus; false when there is none.
    virtual bool FocusDefault();
    virtual bool FocusLeft() { return false; }
    virtual bool FocusUp() { return FindIdleEntry(m_nFocusIndex - 1, -1); }
    virtual bool FocusRight() { return false; }
    virtual bool FocusDown() { return FindIdleEntry(m_nFocusIndex + 1, 1); }
    virtual bool FocusLeftmost() { return false; }
    virtual bool FocusFirst() { return FindIdleEntry(0, 1); }
    virtual bool FocusRightmost() { return false; }
    virtual bool FocusLast() { return FindIdleEntry(kMaxEntries - 1, -1); }

    // Null when the script has registered no text under that index.
    static const std::string* FindChoiceText(int index);
    CSelectMenu* AddEntry(std::unique_ptr<CSelectMenu> entry);

private:
    enum class State
    {
        Hidden,
        Opening,
        Waiting,
        Closing,   // has its result, and closes in the next frame
        Releasing, // waits until the entries are gone
    };

    void ReadFlags();
    bool FindIdleEntry(int first, int step);
    void TakeFocus(int index);
    void GiveFocusBack();
    void UpdateOpening();
    void UpdateWaiting();
    void Decide();
    void Pass();
    void RecordChoice() const;
    void End(int result);

    State m_state = State::Hidden;
    std::array<TObjectPointer<CSelectMenu>, kMaxEntries> m_entries; // by index
    TObjectPointer<CSelectMenu> m_focus;
    int m_nFocusIndex = 0;
    std::uint32_t m_nHeld = 0;     // InputBits, while the entries come
    std::vector<int> m_earlyMoves; // ChoiceMove, pressed meanwhile
    bool m_bCancelable = false;
    bool m_bTimed = false;
    bool m_bPassed = false;
    int m_nFramesLeft = 0;
};

// The open one; null without.
CSelectMenuManager* GetChoiceMenu();

// Puts this menu in place of the one that is open, and takes the focus from the system's buttons.
void OpenChoiceMenu(std::unique_ptr<CSelectMenuManager> menu);
// For the scene: opens it again where the script waits for it, unless it has asked in balloons.
void RebuildChoiceMenu();
// Whether the script's wait is over.
bool HasChoiceMenuEnded();
