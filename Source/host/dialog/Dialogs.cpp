/*
 * Asks the player with a message box, or settles the question without showing one. ChoicesOf turns
 * the buttons into a list whose order matters: Ask gives the first choice to Enter and the last to
 * Escape. MessageBox shows a box only if no prepared answer waits and there is a screen; otherwise
 * it takes the next prepared answer or the last choice, and keeps the text for
 * TakeAnsweredMessages.
 */
#include "host/dialog/Dialogs.h"

#include "host/Text.h"
#include "host/dialog/QtApp.h"

#include <QMessageBox>
#include <QPushButton>

#include <cstdio>
#include <deque>
#include <utility>

namespace host
{
namespace
{

std::deque<Answer> g_answers;
std::vector<std::string> g_answeredMessages;

struct Choice
{
    Answer answer;
    const char* text;
    QMessageBox::ButtonRole role;
};

// The first is what Enter means, the last what closing the box means.
std::vector<Choice> ChoicesOf(Buttons buttons)
{
    const Choice ok{Answer::Ok, "OK", QMessageBox::AcceptRole};
    switch (buttons)
    {
    case Buttons::OkCancel:
        return {ok, {Answer::Cancel, "キャンセル", QMessageBox::RejectRole}};
    case Buttons::YesNo:
        return {{Answer::Yes, "はい(&Y)", QMessageBox::YesRole}, {Answer::No, "いいえ(&N)", QMessageBox::NoRole}};
    default:
        // As first and last at once, Ok is also what closing the box gives.
        return {ok};
    }
}

// Indexed by Icon, so the order must follow that enum: Icon::Warning is 2 and picks
// QMessageBox::Warning.
constexpr QMessageBox::Icon kIcons[] = {QMessageBox::NoIcon, QMessageBox::Information, QMessageBox::Warning,
                                        QMessageBox::Critical};

Answer Ask(const std::string& text, const std::string& caption, const std::vector<Choice>& choices, Icon icon)
{
    QMessageBox box(GetOpenDialog());
    box.setWindowTitle(ToQt(caption));
    box.setTextFormat(Qt::PlainText);
    box.setText(ToQt(text));
    box.setIcon(kIcons[static_cast<std::size_t>(icon)]);
    // Runs parallel to `choices`, so an index found here picks the answer there. ChoicesOf never
    // returns an empty list, which front() and back() rely on.
    std::vector<QAbstractButton*> buttons;
    for (const Choice& choice : choices)
        buttons.push_back(box.addButton(ToQt(choice.text), choice.role));
    box.setDefaultButton(static_cast<QPushButton*>(buttons.front()));
    box.setEscapeButton(buttons.back());

    const ModalScope scope(box);
    box.exec();
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (box.clickedButton() == buttons[i])
            return choices[i].answer;
    // Reached when the box ended without a click on one of its buttons; that counts as closing it.
    return choices.back().answer;
}

} // namespace

Answer MessageBox(const std::string& text, const std::string& caption, Buttons buttons, Icon icon)
{
    const std::vector<Choice> choices = ChoicesOf(buttons);
    // The queue is asked first, so prepared answers do not make HasScreen start Qt.
    if (g_answers.empty() && HasScreen())
        return Ask(text, caption, choices, icon);

    // With YesNo, no prepared answer and no screen, this stays No.
    Answer answer = choices.back().answer;
    if (g_answers.empty())
        std::fprintf(stderr, "%s\n", ToUtf8(caption.empty() ? text : caption + ": " + text).c_str());
    else
    {
        answer = g_answers.front();
        g_answers.pop_front();
    }
    g_answeredMessages.push_back(text);
    return answer;
}

void AnswerNextMessageBox(Answer answer)
{
    g_answers.push_back(answer);
}

std::vector<std::string> TakeAnsweredMessages()
{
    return std::exchange(g_answeredMessages, {});
}

} // namespace host
