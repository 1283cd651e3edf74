#pragma once

#include "host/Picture.h"
#include "host/dialog/DialogControl.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

enum class DialogItemKind
{
    // Arrangements, which give the items in them their places.
    Row,
    Column,
    Group, // a column in a frame, under the text as its title
    Tabs,  // pages that come later (DialogWindow::CreatePage)
    Space, // takes the room that the others leave over

    Label,
    CenteredLabel,
    Link, // a text with <a href="address">words</a> in it, or a text that is a link as a whole
    Button,
    DefaultButton, // pressed by Enter
    CheckBox,
    RadioButton, // one of those in the same group is checked

    // A label in front of one of these belongs to it.
    DropDown,
    TextLine,
    TextBox,  // several lines to read
    List,     // rows of one or more columns, one of which can be selected
    PlainList // the same without titles of the columns
};

struct DialogItem
{
    DialogItemKind kind;
    int id = 0; // by which the dialog knows it; 0 when it is only to be seen
    std::string text = {};
    std::vector<DialogItem> items = {}; // of an arrangement
};

// How a dialog looks. Its items stand below each other and find their places by themselves.
//
//     const host::DialogTemplate kQuestion{"名前", 300, 0, {
//         {Kind::Label, 0, "灯台守の名前"},
//         {Kind::TextLine, 10},
//         {Kind::Row, 0, {}, {{Kind::Space}, {Kind::DefaultButton, 1, "OK"}, {Kind::Button, 2, "キャンセル"}}},
//     }};
struct DialogTemplate
{
    std::string title;
    int width = 0; // at first, in pixels of a display of ordinary density; the items may need more
    int height = 0;
    std::vector<DialogItem> items;
};

// A dialog of the desktop. Main thread.
class DialogWindow
{
public:
    // What closing the dialog means: the same as its cancel button.
    static constexpr int kCancel = 2;

    using Handler = std::function<void(int id, Notice notice)>;

    DialogWindow();
    ~DialogWindow();
    DialogWindow(const DialogWindow&) = delete;
    DialogWindow& operator=(const DialogWindow&) = delete;

    // Builds it, hidden. False when there is no display to show it on.
    bool Create(const DialogTemplate& look, Handler handler);
    // Builds it as a further page of a dialog's tabs, with the template's title on the tab.
    bool CreatePage(Control tabs, const DialogTemplate& look, Handler handler);

    Control GetControl(int id) const;
    void SetTitle(const std::string& title);

    // Shows it beside a program that goes on.
    void Show();
    void Hide();
    // Shows at once what has changed, before the program is busy for a while.
    void Repaint();
    // Shows it over the program's window, which takes no input meanwhile, until somebody calls End().
    int RunModal();
    void End(int result);

    // Acts in it as a player would, for tests and recorded play. False when the action makes no sense.
    //
    //     press Down               also Return, Esc, Tab, Space, Ctrl+A, Alt+S for the button with (&S), ...
    //     type こんにちは
    //     click 1                  the control of this id; `click 1020 3` the fourth row of a list
    //     doubleclick 1020 3
    //     picture dialog.png       writes what it looks like
    bool Act(std::string_view action);

private:
    QWidget* GetWidget() const;

    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

// What the player will do in the modal dialogs to come, one action after the other: what one dialog leaves over
// belongs to the next. Without a screen a dialog is closed when nothing is left to do in it.
void ActInNextDialog(std::string action);

// The icon that the desktop shows with every dialog; asked for when the first one opens.
void SetDialogIcon(PictureView (*getIcon)());

// Waits until something happens in a dialog, for programs that are nothing but dialogs.
void WaitForDialogs();

} // namespace host
