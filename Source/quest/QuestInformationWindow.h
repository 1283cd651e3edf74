#pragma once

#include "quest/QuestRows.h"
#include "state/WaitHold.h"
#include "ui/Object.h"

#include <array>
#include <memory>

class CButton;
class CDressUpUnit;

// The sheet of one quest: title, kind, description, place, reward, and who is involved. The script waits for it.
//
// With buttons it announces the quest, and the player accepts or declines. Without, any key closes it, which accepts
// the quest unless it was only read in the quest menu. Made by CQuestManager.
class CQuestInformationWindow final : public CObject
{
public:
    enum Answer : int
    {
        Accept = 1,
        Decline = 2,
    };

    CQuestInformationWindow(int id, const QUESTINFO& quest, bool withButtons);
    ~CQuestInformationWindow() override;

    // The first answer counts.
    void Choose(int answer);
    // For what is no Answer, neither button has the focus.
    void SetButtonFocus(int answer);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;

private:
    struct Model
    {
        std::unique_ptr<CDressUpUnit> unit;
        Point place;
    };

    void LoadModels(const QUESTINFO& quest);
    void ComposeSheet(const QUESTINFO& quest);
    void AskForAnswer();
    void TakeButtonInput();
    // 0 when neither button has the focus.
    int GetFocusedAnswer() const;
    void DrawFrameOf(CSurface& target, int anime, int frame, int x, int y);

    const int m_nQuest;
    const int m_nKind;
    const bool m_bWithButtons;
    const bool m_bMenuWasShown; // the bars of the story screen
    const bool m_bFromQuestMenu;
    bool m_bAnswered = false;
    int m_nInputDelay;
    std::array<Model, 2> m_models;
    std::array<TObjectPointer<CButton>, 2> m_buttons;
    CWaitHold m_hold;
};

// The state of the quest and the result of the main script, as the player has answered.
void AnswerQuest(int id, bool isAccepted);
