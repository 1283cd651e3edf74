#pragma once

#include "host/dialog/DialogWindow.h"

class CDialogObject;

// Ids that mean the same in every dialog.
namespace DialogButton
{
enum : int
{
    Ok = 1,
    Cancel = host::DialogWindow::kCancel, // also what closing the dialog means
};
}

// A dialog beside the program's window, or a page in the tabs of another one.
//
// Derive from it, attach the controls (DialogObject.h) in OnInitDialog, and answer the player in OnCommand and
// OnNotify. Main thread only.
class CDialog
{
public:
    virtual ~CDialog() = default;

    // Builds it and prepares it with OnInitDialog. It is hidden until Show(). False without a display.
    bool Create(const host::DialogTemplate& look);
    bool CreatePage(const CDialogObject& tabs, const host::DialogTemplate& look);

    void Show() { m_window.Show(); }
    void Hide() { m_window.Hide(); }
    void SetTitle(const std::string& title) { m_window.SetTitle(title); }

    host::DialogWindow& GetHostWindow() { return m_window; }

protected:
    virtual void OnInitDialog() {}
    // A button was pressed, a box checked, another item of a drop-down chosen.
    virtual void OnCommand([[maybe_unused]] int id) {}
    // Everything else that the player does to a control.
    virtual void OnNotify([[maybe_unused]] int id, [[maybe_unused]] host::Notice notice) {}

    host::DialogWindow m_window;

private:
    host::DialogWindow::Handler GetHandler();
};

// A dialog that the program waits for.
class CModalDialog : public CDialog
{
public:
    // Shows it until EndDialog, whose result it answers; DialogButton::Cancel when there is no display.
    int DoModal(const host::DialogTemplate& look);

protected:
    // Its two buttons end it.
    void OnCommand(int id) override;
    void EndDialog(int result) { m_window.End(result); }
};
