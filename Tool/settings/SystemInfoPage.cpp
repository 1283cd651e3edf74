/*
 * Shows a report about the machine and copies it to the clipboard. The gather button fills both
 * the text box and m_report, and only success enables the copy button, so what is copied is the
 * text on show.
 */
#include "settings/SystemInfoPage.h"

#include "host/dialog/Desktop.h"
#include "settings/SystemReport.h"

#include <exception>

namespace
{

using Kind = host::DialogItemKind;

constexpr int kReport = 1015;
constexpr int kGather = 1016;
constexpr int kCopy = 1018;

const host::DialogTemplate kLook{"システム情報",
                                 0,
                                 0,
                                 {
                                     {Kind::Label, 0,
                                      "ゲーム本体に関する不具合がある場合、システム情報の取得ボタンを押し、内容のコピー"
                                      "を添えてサポートへお出しください。"},
                                     {Kind::Label, 0, "システムの情報"},
                                     {Kind::TextBox, kReport},
                                     {Kind::Row,
                                      0,
                                      {},
                                      {{Kind::Button, kGather, "システム情報を取得"},
                                       {Kind::Space},
                                       {Kind::Button, kCopy, "クリップボードにコピー"}}},
                                 }};

} // namespace

bool CSystemInfoPage::Create(const CDialogObject& tabs)
{
    return CreatePage(tabs, kLook);
}

void CSystemInfoPage::OnInitDialog()
{
    // There is nothing to copy until GatherReport() succeeds.
    m_window.GetControl(kCopy).Enable(false);
}

void CSystemInfoPage::OnCommand(int id)
{
    if (id == kGather)
        GatherReport();
    else if (id == kCopy)
        host::SetClipboardText(m_report);
}

void CSystemInfoPage::GatherReport()
{
    host::Control report = m_window.GetControl(kReport);
    // Not enabled again, even after a failure, so the page makes one attempt.
    m_window.GetControl(kGather).Enable(false);
    report.SetText("設定を取得しています。これには数十秒かかることがあります。");
    // Gathering blocks this thread, so the notice has to be painted before it starts.
    m_window.Repaint();
    try
    {
        // Assigned only once the text is complete; an exception before that leaves m_report empty
        // and the copy button disabled.
        m_report = BuildSystemReport(CollectSystemReport());
        report.SetText(m_report);
        host::Control copy = m_window.GetControl(kCopy);
        copy.Enable(true);
        copy.SetFocus();
    }
    catch (const std::exception&)
    {
        report.SetText("設定の取得に失敗しました。");
    }
}
