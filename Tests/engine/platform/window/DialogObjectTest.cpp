/*
 * Drives a dialog with a text line and a list, once by scripted input and once through a settings
 * file. Creating the dialog runs OnInitDialog(), which ties the member objects to the items of the
 * template by their numbers. Only then can they be read, changed, saved or loaded.
 */
#include "engine/platform/file/IniFile.h"
#include "engine/platform/window/Dialog.h"
#include "engine/platform/window/DialogListView.h"

#include "TempFolder.h"

#include <gtest/gtest.h>

namespace
{

using Kind = host::DialogItemKind;

const host::DialogTemplate kLook{"試験", 300, 200, {{Kind::TextLine, 10}, {Kind::PlainList, 11}}};

class Question : public CModalDialog
{
public:
    CDialogObject name;
    CDialogListView list;
    std::vector<int> chosen;

private:
    void OnInitDialog() override
    {
        EXPECT_TRUE(name.AttachById(*this, 10, "NAME"));
        EXPECT_TRUE(list.AttachById(*this, 11));
        // The template has no item 12, so attaching must fail.
        EXPECT_FALSE(CDialogObject().AttachById(*this, 12));
        list.InsertColumn();
        for (const char* text : {"一", "三"})
            list.InsertItem().SetText(0, text);
        // Goes between the two that are there, giving 一, 二, 三. Row 2 is therefore 三.
        list.InsertItem(1).SetText(0, "二");
        list.Item(2).Select();
    }
    void OnNotify(int id, host::Notice notice) override
    {
        EXPECT_EQ(id, 11);
        EXPECT_EQ(notice, host::Notice::DoubleClick);
        chosen.push_back(list.GetSelectedItem());
    }
};

TEST(Dialog, IsAskedAndAnswered)
{
    Question question;
    // Queued beforehand, because DoModal() returns only when the dialog has closed. The double
    // click reports row 1, Up moves the selection to row 0, and Return closes the dialog.
    for (const char* action : {"type 灯", "doubleclick 11 1", "press Up", "press Return"})
        host::ActInNextDialog(action);
    EXPECT_EQ(question.DoModal(kLook), DialogButton::Cancel) << "Return belongs to no button here";
    EXPECT_EQ(question.name.GetText(), "灯");
    EXPECT_EQ(question.chosen, std::vector{1});
    EXPECT_TRUE(question.list.Item(0).IsSelected());
    EXPECT_EQ(question.list.Item(2).GetText(), "三");
}

TEST(DialogObject, KeepsItsStateInASection)
{
    const TempFolder folder;
    const CINIFile file(folder / "Layout.ini");
    Question question;
    ASSERT_TRUE(question.Create(kLook));
    // Nothing has been saved yet, and a missing section is reported rather than taken as an empty
    // state.
    EXPECT_FALSE(question.name.LoadState(file));
    const Rect first = question.name.GetRect();
    EXPECT_FALSE(first.IsEmpty());

    question.name.SetText("灯台");
    question.name.SetRect({40, 50, 140, 80});
    question.name.Enable(false);
    ASSERT_TRUE(question.name.SaveState(file));

    Question other;
    ASSERT_TRUE(other.Create(kLook));
    EXPECT_EQ(other.name.GetRect(), first);
    // The list is not part of the saved state, so moving the text line must leave it where it is.
    const Rect below = other.list.GetRect();
    EXPECT_TRUE(other.name.LoadState(file));
    EXPECT_EQ(other.name.GetText(), "灯台");
    EXPECT_FALSE(other.name.IsEnabled());
    other.GetHostWindow().Act("picture /dev/null"); // lays it out
    EXPECT_EQ(other.name.GetRect(), (Rect{40, 50, 140, 80}));
    EXPECT_EQ(other.list.GetRect(), below);
}

} // namespace
