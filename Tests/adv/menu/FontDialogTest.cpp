/*
 * Opens the font dialog with a given font in the settings, plays prepared actions in it and checks
 * which name is left there. Choose does all of this for both tests.
 */
#include "adv/menu/FontDialog.h"

#include "GameFixture.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

// With the Gothic and Mincho fonts of every Japanese installation, in this order.
class FontDialogTest : public GameFixture
{
protected:
    FontDialogTest() { g_systemData.fontSizes[3] = {26, 26, 0, 14}; }

    static std::string Choose(const std::string& current, std::initializer_list<const char*> actions)
    {
        // The copy brings no end mark, so the zeros must be there first.
        std::ranges::fill(g_settings.fontFace, '\0');
        std::ranges::copy(current, g_settings.fontFace);
        // Prepared beforehand, because Run does not return until the dialog is closed.
        for (const char* action : actions)
            host::ActInNextDialog(action);
        CFontDialog().Run();
        return g_settings.fontFace;
    }
};

TEST_F(FontDialogTest, StartsFromTheFontInUse)
{
    EXPECT_EQ(Choose("IPAゴシック", {"press Return"}), "IPAゴシック");
    EXPECT_EQ(Choose("IPAゴシック", {"press Down", "press Return"}), "IPA明朝");
    EXPECT_EQ(Choose("IPA", {"press Return"}), "IPA") << "no font has this name";
}

TEST_F(FontDialogTest, TakesADoubleClickAndLeavesTheFontWhenCancelled)
{
    // Row 1 is the second font.
    EXPECT_EQ(Choose("IPAゴシック", {"doubleclick 1020 1"}), "IPA明朝");
    EXPECT_EQ(Choose("IPAゴシック", {"click 1020 1", "press Esc"}), "IPAゴシック");
}

} // namespace
