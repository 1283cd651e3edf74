/*
 * Clicks through the system information page and watches its report field and the clipboard.
 * Button 1016 fills field 1015, and button 1018 copies that field.
 */
#include "settings/SystemInfoPage.h"

#include "engine/platform/window/DialogObject.h"
#include "host/dialog/Desktop.h"

#include <gmock/gmock.h>

namespace
{

using Kind = host::DialogItemKind;
using testing::HasSubstr;

TEST(SystemInfoPage, GathersOnceAndCopies)
{
    CDialog dialog;
    ASSERT_TRUE(dialog.Create({"", 0, 0, {{Kind::Tabs, 1}}}));
    CDialogObject tabs;
    tabs.AttachById(dialog, 1);
    CSystemInfoPage page;
    ASSERT_TRUE(page.Create(tabs));
    dialog.Show();
    host::DialogWindow& window = page.GetHostWindow();
    // A known text shows that copying an empty report leaves the clipboard alone.
    host::SetClipboardText("before");

    window.Act("click 1018");
    EXPECT_EQ(host::GetClipboardText(), "before") << "there is nothing to copy";
    window.Act("click 1016");
    const std::string report = window.GetControl(1015).GetText();
    EXPECT_THAT(report, HasSubstr("[CPUInfo]\n"));
    window.Act("click 1018");
    EXPECT_EQ(host::GetClipboardText(), report);

    // With the field emptied by hand, a second gathering would fill it again; it stays empty.
    window.GetControl(1015).SetText("");
    window.Act("click 1016");
    EXPECT_EQ(window.GetControl(1015).GetText(), "");
}

} // namespace
