/*
 * Shows the entries in a modal list and returns the index of the chosen one. The rows are inserted
 * in the order of m_entries, so the number of a row is also the index of its entry. OnCommand
 * stores the choice before the base class handles the button, and Choose returns it once DoModal
 * is over.
 */
#include "app/InportDialog.h"

#include "host/dialog/Dialogs.h"

namespace
{

using Kind = host::DialogItemKind;

constexpr int kList = 1021;
constexpr int kDateWidth = 140;

const host::DialogTemplate kLook{"設定ファイル選択",
                                 480,
                                 400,
                                 {
                                     {Kind::List, kList},
                                     {Kind::Label, 0, "※特定のバージョンにのみ対応しています"},
                                     {Kind::Row,
                                      0,
                                      {},
                                      {{Kind::Space},
                                       {Kind::DefaultButton, DialogButton::Ok, "決定"},
                                       {Kind::Button, DialogButton::Cancel, "キャンセル"}}},
                                 }};

} // namespace

int CInportDialog::Choose()
{
    // Forgets the choice of an earlier call, so that a dialog closed without a command also gives
    // -1.
    m_nChosen = -1;
    DoModal(kLook);
    return m_nChosen;
}

void CInportDialog::OnInitDialog()
{
    m_list.AttachById(*this, kList);
    CListViewColumn title = m_list.InsertColumn();
    title.SetText("タイトル");
    title.SetWidth(0);
    CListViewColumn date = m_list.InsertColumn();
    date.SetText("更新日");
    date.SetWidth(kDateWidth);
    for (const Entry& entry : m_entries)
    {
        CListViewItem row = m_list.InsertItem();
        row.SetText(0, entry.title);
        row.SetText(1, entry.date);
    }
}

void CInportDialog::OnCommand(int id)
{
    if (id == DialogButton::Ok && m_list.GetSelectedItem() < 0)
    {
        // Returns before the base class hears of the button, so the dialog stays open for another
        // try.
        host::MessageBox("インポートするゲームを選択して下さい");
        return;
    }
    m_nChosen = id == DialogButton::Ok ? m_list.GetSelectedItem() : -1;
    CModalDialog::OnCommand(id);
}

void CInportDialog::OnNotify(int, host::Notice)
{
    // Whatever notice a control sends counts as the Ok button, and passes the same check for a
    // selected row.
    OnCommand(DialogButton::Ok);
}
