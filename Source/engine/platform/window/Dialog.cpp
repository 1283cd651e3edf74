/*
 * Creates dialog windows and passes what the player does in them to the virtual methods of
 * CDialog. Both ways of creating one install the same handler and call OnInitDialog() only after
 * the window exists, so that controls can be attached there.
 */
#include "engine/platform/window/Dialog.h"

#include "engine/platform/window/DialogObject.h"

host::DialogWindow::Handler CDialog::GetHandler()
{
    // Keeps a plain pointer to this dialog, which must therefore stay in place as long as the
    // window can call the handler.
    return [this](int id, host::Notice notice) {
        if (notice == host::Notice::Command)
            OnCommand(id);
        else
            OnNotify(id, notice);
    };
}

bool CDialog::Create(const host::DialogTemplate& look)
{
    if (!m_window.Create(look, GetHandler()))
        return false;
    OnInitDialog();
    return true;
}

bool CDialog::CreatePage(const CDialogObject& tabs, const host::DialogTemplate& look)
{
    if (!m_window.CreatePage(tabs, look, GetHandler()))
        return false;
    OnInitDialog();
    return true;
}

int CModalDialog::DoModal(const host::DialogTemplate& look)
{
    return Create(look) ? m_window.RunModal() : DialogButton::Cancel;
}

void CModalDialog::OnCommand(int id)
{
    if (id == DialogButton::Ok || id == DialogButton::Cancel)
        EndDialog(id);
}
