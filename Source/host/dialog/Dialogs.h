#pragma once

#include <string>
#include <vector>

namespace host
{

enum class Buttons
{
    Ok,
    OkCancel,
    YesNo
};

enum class Icon
{
    None,
    Information,
    Warning,
    Error
};

enum class Answer
{
    Ok,
    Cancel,
    Yes,
    No
};

// Shows a message over the program's window and waits for the answer; the window goes on handling its
// events meanwhile. Closing the box means Cancel or No, and Ok where there is nothing else.
//
// Without a display the message goes to the standard error output, with the answer of a closed box. Main thread.
Answer MessageBox(const std::string& text, const std::string& caption = {}, Buttons buttons = Buttons::Ok,
                  Icon icon = Icon::None);

// The pad's own buttons that mean Enter and Escape in all dialogs; at first 0 and 1.
void SetDialogButtons(int enter, int escape);

// Answers a coming message box at once, without showing it; several are used in their order. For tests and
// recorded play.
void AnswerNextMessageBox(Answer answer);

// The texts of the message boxes that were answered so, in their order; asking empties the list.
std::vector<std::string> TakeAnsweredMessages();

} // namespace host
