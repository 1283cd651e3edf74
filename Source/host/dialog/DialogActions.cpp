// A player's hands in a dialog, written down.

#include "host/dialog/DialogWindow.h"

#include "host/dialog/QtApp.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QKeySequence>
#include <QMouseEvent>
#include <QPixmap>

#include <algorithm>
#include <sstream>

// Of Qt's own test library: lets the shortcuts of buttons and tabs have a key first.
Q_GUI_EXPORT bool qt_sendShortcutOverrideEvent(QObject* target, ulong time, int key, Qt::KeyboardModifiers modifiers,
                                               const QString& text, bool isRepeated, ushort count);

namespace host
{
namespace
{

// A shortcut holds its button down for a moment.
void WaitForButton(QWidget* window)
{
    // A button's action may close and delete the dialog while events run; this pointer then turns
    // null and ends the wait.
    const QPointer<QWidget> dialog = window;
    const auto isHeld = [&dialog] {
        return dialog && std::ranges::any_of(dialog->findChildren<QAbstractButton*>(), &QAbstractButton::isDown);
    };
    // Sleeps until an event arrives, such as the timer that lets the button up again, so the wait
    // does not spin.
    while (isHeld())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// Offers the key to shortcuts first and to the focused widget only if none took it. True means
// that the name was understood, not that something reacted to it.
bool Press(QWidget& focus, const std::string& name)
{
    const QKeySequence keys = QKeySequence::fromString(QString::fromStdString(name));
    if (keys.isEmpty() || keys[0].key() == Qt::Key_unknown)
        return false;
    // A key that a shortcut took must not reach the widget as well, or it would act twice.
    if (qt_sendShortcutOverrideEvent(&focus, 0, keys[0].key(), keys[0].keyboardModifiers(), {}, false, 1))
    {
        WaitForButton(focus.window());
        return true;
    }
    // The press alone can delete the widget, as Escape may do by closing the dialog; the release
    // is then left out.
    const QPointer<QWidget> target = &focus;
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease})
    {
        QKeyEvent event(type, keys[0].key(), keys[0].keyboardModifiers());
        if (target)
            QApplication::sendEvent(target, &event);
    }
    return true;
}

// As an input method does it.
void Type(QWidget& focus, const std::string& text)
{
    // The text arrives whole, as committed input, so characters that have no key of their own can
    // be typed too.
    QInputMethodEvent event;
    event.setCommitString(ToQt(text));
    QApplication::sendEvent(&focus, &event);
}

// The kind of press is a parameter because the second press of a double click is an event type of
// its own in Qt, followed by an ordinary release.
void Click(QWidget* widget, QPoint place, QEvent::Type press)
{
    const QPointer<QWidget> target = widget;
    for (const QEvent::Type type : {press, QEvent::MouseButtonRelease})
    {
        if (!target)
            return; // the press has ended it
        // Qt wants the buttons that are down after the event: the left one for a press, none for
        // its release.
        const auto buttons = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, place, target->mapToGlobal(place), Qt::LeftButton, buttons, Qt::NoModifier);
        QApplication::sendEvent(target, &event);
    }
}

} // namespace

void PressInDialog(QWidget& dialog, const std::string& key)
{
    // The key is dropped while another modal window lies over this dialog or the player is in a
    // different window.
    if (QApplication::activeModalWidget() != &dialog || !dialog.isActiveWindow())
        return;
    QWidget* const focus = dialog.focusWidget();
    Press(focus ? *focus : dialog, key);
}

// Carries out one line such as "press Return", "type abc" or "doubleclick 5 2", where 5 is a
// control's id and 2 a row. False for an unknown verb or key, a missing control or a picture that
// could not be saved.
bool DialogWindow::Act(std::string_view action)
{
    // In "press Esc" the space is at 5 and the rest starts at 6. Without a space both limits stop
    // at the size, so the verb is the whole action and the rest is empty.
    const std::size_t space = std::min(action.find(' '), action.size());
    const std::string_view verb = action.substr(0, space);
    const std::string rest(action.substr(std::min(space + 1, action.size())));

    QWidget* const dialog = GetWidget();
    if (!dialog->isActiveWindow())
        QCoreApplication::processEvents(); // it was shown a moment ago
    QWidget* const focus = dialog->window()->focusWidget();
    if (verb == "press")
        return Press(focus ? *focus : *dialog, rest);
    if (verb == "type")
        Type(focus ? *focus : *dialog, rest);
    else if (verb == "picture")
        return dialog->grab().save(ToQt(rest));
    else if (verb == "click" || verb == "doubleclick")
    {
        int id = 0;
        int row = -1;
        std::istringstream(rest) >> id >> row;
        QWidget* control = GetControl(id).GetWidget();
        if (!control)
            return false;
        QPoint place(12, std::min(12, control->height() / 2)); // where its words begin
        if (auto* list = qobject_cast<QAbstractItemView*>(control); list && row >= 0)
        {
            // A view draws its rows in its viewport, and visualRect counts from there, so the
            // receiver has to change together with the place.
            place = list->visualRect(list->model()->index(row, 0)).center();
            control = list->viewport();
        }
        // A later "type" or "press" goes to the widget with the focus, so the click brings the
        // focus along.
        control->setFocus();
        Click(control, place, QEvent::MouseButtonPress);
        if (verb == "doubleclick")
            Click(control, place, QEvent::MouseButtonDblClick);
    }
    else
        return false;
    return true;
}

} // namespace host
