#pragma once

#include "ui/widgets/AnimeWindow.h"
#include "ui/widgets/Button.h"

#include <cstdint>
#include <string>

// What the game asks before it does something that cannot be taken back. The player can switch each question off; the
// answer is yes then.
namespace CheckKind
{
enum : int
{
    Save = 0,
    Load = 1,
    MoveSave = 2,
    DeleteSave = 3,
    RestoreDefaults = 4,
    BackOneStep = 5,
    NextChoice = 6,
    BacklogLine = 7,
    ToTitle = 8,
    Quit = 9,
};
}

// A question with yes and no. Until it is answered it is g_checkWindow; once that is null, the answer stands in
// g_checkWindowAnswer.
//
// The focus begins on no, unless nothing can be lost. Left and right choose the answer, down leads to an option below
// the two and up back again; cancel and right click are no. After a no the focus returns to the button that it came
// from, after a yes when ReturnsAfterYes says so.
class CQuestionWindow : public CAnimeWindow
{
public:
    void Update() override;
    // Unanswered it is a no.
    void Release() override;

protected:
    explicit CQuestionWindow(const std::string& question);

    void SetAnswers(CButton* yes, CButton* no, CButton* option = nullptr, bool isHarmless = false);
    void Answer(bool isYes);
    virtual void OnAnswered() {}
    virtual bool ReturnsAfterYes() const { return false; }

private:
    const CButton* FindNextFocus() const;

    TObjectPointer<CButton> m_yes;
    TObjectPointer<CButton> m_no;
    TObjectPointer<CButton> m_option;
    TObjectPointer<CButton> m_formerFocus;
    bool m_bAnswered = false;
};

// The system's own questions, with a button that switches the question off: from then on the answer is yes, so it only
// counts with a yes.
class CCheckWindow final : public CQuestionWindow
{
public:
    explicit CCheckWindow(int kind, bool isHarmless = false);

    // `button`: SystemButton.
    void Press(int button);

private:
    void OnAnswered() override;
    bool ReturnsAfterYes() const override;

    std::int32_t& m_setting; // the player wants to be asked
    std::int32_t m_isWanted; // as the button shows it
};

// A question of a menu or of the script. The game waits in ControllerState::Confirming meanwhile.
class CGenericCheckWindow final : public CQuestionWindow
{
public:
    explicit CGenericCheckWindow(const std::string& question);

    int OnNotify(int code, CObject* sender) override;

private:
    void OnAnswered() override;

    const int m_nFormerState;
};

// Asks; after a yes the game manager carries out what `confirmation` (PendingConfirmation) stands for.
void AskFirst(int checkKind, int confirmation, bool isHarmless = false);
// Asks; the caller looks for the answer.
void Ask(const std::string& question);
