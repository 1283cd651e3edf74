/*
 * Shows the two dialogs of the update check. Their layout lies in constant templates, and each
 * dialog class fills in the text that is known only at run time, finding its control by the number
 * given in the template. DoModal returns the button that closed the dialog, which ShowUpdate turns
 * into a yes or no.
 */
#include "app/UpdateDialogs.h"

#include "engine/platform/window/Dialog.h"
#include "host/dialog/Desktop.h"
#include "state/SystemData.h"

#include <algorithm>

namespace
{

using Kind = host::DialogItemKind;

// These numbers tie the template items to the GetControl calls below, so both sides have to use
// the same ones.
constexpr int kReleaseNotes = 1023;
constexpr int kFailure = 1024;

const host::DialogTemplate kUpdate{"自動アップデート",
                                   450,
                                   296,
                                   {
                                       {Kind::CenteredLabel, 0, "新しいアップデートファイルがあります"},
                                       {Kind::TextBox, kReleaseNotes},
                                       {Kind::Row,
                                        0,
                                        {},
                                        {{Kind::Space},
                                         {Kind::Button, DialogButton::Ok, "ダウンロードしてインストール"},
                                         {Kind::Button, DialogButton::Cancel, "キャンセル"}}},
                                   }};

const host::DialogTemplate kUpdateFailure{
    "自動アップデート",
    340,
    120,
    {
        {Kind::Link, kFailure},
        {Kind::Space},
        {Kind::Row, 0, {}, {{Kind::Space}, {Kind::DefaultButton, DialogButton::Ok, "OK"}, {Kind::Space}}},
    }};

class UpdateDialog : public CModalDialog
{
public:
    explicit UpdateDialog(const std::string& releaseNotes) : m_releaseNotes(releaseNotes) {}

private:
    void OnInitDialog() override
    {
        host::Control notes = m_window.GetControl(kReleaseNotes);
        notes.SetText(m_releaseNotes);
        notes.SetFocus();
    }

    // Only a reference: the caller's string has to live until DoModal has returned, as it does in
    // ShowUpdate.
    const std::string& m_releaseNotes;
};

// Somebody can help where the updates come from, too.
std::string GetSupportAddress()
{
    // Needs at least one address that is not empty, or the end of the list would be read.
    // RunUpdateCheck ensures it: without such an address there is no failure to show.
    const std::string url = *std::ranges::find_if_not(g_systemData.updateUrls, &std::string::empty);
    // Keeps the scheme and the host, up to the first slash after "//". Without such a slash the
    // whole address stays.
    return url.substr(0, url.find('/', url.find("//") + 2));
}

class UpdateFailureDialog : public CModalDialog
{
    void OnInitDialog() override { m_window.GetControl(kFailure).SetText(g_systemData.updateFailure); }
    void OnNotify(int, host::Notice) override
    {
        // The text from the definition may bring its own link address; only without one is the
        // update server opened.
        const std::string address = m_window.GetControl(kFailure).GetLinkAddress();
        host::OpenWebAddress(address.empty() ? GetSupportAddress() : address);
    }
};

} // namespace

bool ShowUpdate(const std::string& releaseNotes)
{
    return UpdateDialog(releaseNotes).DoModal(kUpdate) == DialogButton::Ok;
}

void ShowUpdateFailure()
{
    UpdateFailureDialog().DoModal(kUpdateFailure);
}
