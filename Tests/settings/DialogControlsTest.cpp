/*
 * Saves a combo box and a three-state check box to an INI file through one dialog and loads them
 * through another. The file in a temporary folder is the only link between the two dialogs. What
 * the second one shows after LoadState must therefore have gone through SaveState.
 */
#include "settings/DialogCheckBox.h"
#include "settings/DialogComboBox.h"

#include "TempFolder.h"
#include "engine/platform/file/IniFile.h"
#include "engine/platform/window/Dialog.h"

#include <gtest/gtest.h>

namespace
{

using Kind = host::DialogItemKind;

class Controls : public CDialog
{
public:
    Controls()
    {
        // Create comes first, because AttachById looks up controls 10 and 11 in the finished
        // dialog.
        Create({"試験", 300, 100, {{Kind::DropDown, 10}, {Kind::CheckBox, 11}}});
        list.AttachById(*this, 10, "LIST");
        box.AttachById(*this, 11, "BOX");
    }

    CDialogComboBox list;
    CDialogCheckBox box;
};

TEST(DialogComboBox, KeepsItemsAndChoice)
{
    const TempFolder folder;
    const CINIFile file(folder / "Layout.ini");
    // A leftover of a longer list. After three items are saved, loading must still count 3.
    file.WriteString("LIST", "ITEM:4", "left over");
    Controls first;
    for (const char* text : {"デフォルト", "1280x720", "表示"})
        first.list.AddString(text);
    first.list.SelectItem(1);
    EXPECT_TRUE(first.list.SaveState(file));

    Controls second;
    // Loading replaces the items already there; if it appended, the count would be 4.
    second.list.AddString("other");
    EXPECT_TRUE(second.list.LoadState(file));
    EXPECT_EQ(second.list.GetItemCount(), 3);
    EXPECT_EQ(second.list.GetCellText(2, 0), "表示");
    EXPECT_EQ(second.list.GetText(), "1280x720");

    // Saving no choice (-1) must overwrite the stored 1, which the first list still has selected.
    second.list.SelectItem(-1);
    second.list.SaveState(file);
    first.list.LoadState(file);
    EXPECT_EQ(first.list.GetSelectedItem(), -1);
}

TEST(DialogCheckBox, KeepsAllThreeStates)
{
    const TempFolder folder;
    const CINIFile file(folder / "Layout.ini");
    Controls controls;
    for (const host::CheckState state : {host::CheckState::On, host::CheckState::Undecided, host::CheckState::Off})
    {
        controls.box.SetCheckState(state);
        EXPECT_TRUE(controls.box.SaveState(file));
        EXPECT_EQ(file.GetInt("BOX", "CHECK", -1), static_cast<int>(state));
        Controls other;
        other.box.LoadState(file);
        EXPECT_EQ(other.box.GetCheckState(), state);
        // Undecided does not count as checked.
        EXPECT_EQ(other.box.IsChecked(), state == host::CheckState::On);
    }
}

} // namespace
