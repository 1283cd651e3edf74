#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <string>

// What the game asks before it does something that cannot be taken back. The player can switch each question off;
// the answer is yes then.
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
    Custom = 10, // CGenericCheckWindow
};
}

// A question with yes and no. While it is open it is g_checkWindow; when that is null the answer stands in
// g_checkWindowAnswer.
//
// Left and right move between the answers, cancel is no. The focus begins on no.
class CCheckWindowBase : public CAnimeWindow
{
public:
    void Update() override;
    void Release() override;

protected:
    explicit CCheckWindowBase(const std::string& question);

    void Answer(bool isYes);
    // The answers, from left to right; the second is no.
    virtual int GetAnswerButton(int index) const = 0;

private:
    bool m_bAnswered = false;
};

// The system's questions, with a button that switches the question off for good. The game manager carries out
// what was asked for (g_pendingConfirmation); AskFirst prepares that.
class CCheckWindow final : public CCheckWindowBase
{
public:
    explicit CCheckWindow(int kind);

    // Presses of its buttons, by their ids.
    void Press(int button);

private:
    int GetAnswerButton(int index) const override;
};

// A question of a menu, which reads the answer itself.
class CGenericCheckWindow final : public CCheckWindowBase
{
public:
    explicit CGenericCheckWindow(const std::string& question);

    int OnNotify(int code, CObject* sender) override;
    void Release() override;

private:
    int GetAnswerButton(int index) const override;

    int m_nFormerState;
};

// Opens the question of that kind; after a yes the game manager carries out `confirmation` (PendingConfirmation).
void AskFirst(int checkKind, int confirmation);
// Opens a question; the caller reads g_checkWindowAnswer when g_checkWindow is null.
void Ask(const std::string& question);
