/*
 * Drives dialogs by scripted actions and checks their answers, their notices and what their
 * controls hold afterwards. The fixture's Create adds a row with the buttons 1 and 2 to the items
 * and installs a handler that records notices and ends the dialog on those ids. Run queues its
 * actions first and then enters the modal loop, which carries them out and returns the id given to
 * End. Controls keep their contents from one Run to the next, and several tests build on that.
 */
#include "host/dialog/DialogWindow.h"

#include "host/dialog/Dialogs.h"
#include "host/window/Events.h"

#include <gtest/gtest.h>

#include <chrono>

namespace
{

using Kind = host::DialogItemKind;
using host::Notice;

const host::DialogItem kButtons{
    Kind::Row, 0, {}, {{Kind::Space}, {Kind::DefaultButton, 1, "OK"}, {Kind::Button, 2, "キャンセル"}}};

// A dialog that notes what happens and ends with its two buttons.
class DialogWindowTest : public testing::Test
{
protected:
    void Create(std::vector<host::DialogItem> items)
    {
        items.push_back(kButtons);
        ASSERT_TRUE(dialog.Create({"試験", 300, 200, items}, [this](int id, Notice notice) {
            // Recorded before the hook runs, because the hook of the pad test looks at
            // notices.back() and needs an entry there.
            notices.emplace_back(id, notice);
            if (notice == Notice::DoubleClick)
                onDoubleClick();
            // Ids up to 2 end the dialog, so the tests number their own controls from 10 on.
            if (id <= 2)
                dialog.End(id);
        }));
    }

    int Run(std::initializer_list<const char*> actions)
    {
        // RunModal does not return before the dialog ends, so the actions have to be waiting when
        // it starts.
        for (const char* action : actions)
            host::ActInNextDialog(action);
        return dialog.RunModal();
    }

    host::DialogWindow dialog;
    std::function<void()> onDoubleClick = [] {};
    std::vector<std::pair<int, Notice>> notices;
};

TEST_F(DialogWindowTest, EndsByKeysAndButtons)
{
    Create({{Kind::TextLine, 10}});
    EXPECT_EQ(Run({"press Return"}), 1);
    EXPECT_EQ(Run({"press Esc"}), 2);
    EXPECT_EQ(Run({"click 2"}), 2);
    // Tab goes from the text line to OK and on to キャンセル, which Space then presses.
    EXPECT_EQ(Run({"click 10", "press Tab", "press Tab", "press Space"}), 2);
    // With no action left the dialog must end as cancelled instead of waiting for ever.
    EXPECT_EQ(Run({}), 2) << "nobody there to answer";
}

// The button that has opened the dialog is still held, and the one that ends it is not any more.
TEST_F(DialogWindowTest, APadLeadsThroughIt)
{
    Create({{Kind::List, 20}});
    host::Control list = dialog.GetControl(20);
    list.InsertColumn(0);
    for (int row = 0; row < 5; ++row)
        list.InsertItem(row, "行");
    // Posts a complete state of pad 0. A hat of -1 is centred, and a negative button means that
    // none is down.
    const auto post = [](int hat, int button) {
        host::PadState pad{.hat = hat};
        if (button >= 0)
            pad.down[button] = true;
        host::PostEvent(host::event::PadChanged{0, pad});
    };
    const auto play = [&](int button) {
        // Button 0 goes down before the dialog opens, and the loop handles that event first. The
        // dialog therefore starts with the button held and must not take it for an answer.
        post(-1, 0);
        while (host::DispatchEvent())
            ;
        onDoubleClick = [&, button] {
            // The double click has selected row 0. The first two 18000 are steps down, 13500
            // together with the 18000 after it makes one more, and 0 is a step up: 0 + 3 - 1 = row
            // 2.
            for (const int hat : {-1, 18000, -1, 18000, 13500, 18000, -1, 0, -1})
                post(hat, -1);
            post(-1, button);
            post(-1, -1);
            // The hook runs inside the dialog's handler, so it has to keep events moving itself
            // until a notice from button 1 or 2 arrives. The ten seconds keep a failure from
            // hanging the test.
            const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
            while (notices.back().first > 2 && std::chrono::steady_clock::now() < end)
                dialog.Repaint(); // which handles what waits
        };
        return Run({"doubleclick 20 0"});
    };
    EXPECT_EQ(play(0), 1);
    EXPECT_EQ(list.GetSelectedItem(), 2);
    EXPECT_EQ(play(1), 2);
    // With the two buttons exchanged, button 1 now gives OK where it gave キャンセル before.
    host::SetDialogButtons(1, 0);
    EXPECT_EQ(play(1), 1);
    // The buttons and the pad are not part of this dialog, so both are put back here, and the last
    // event is handled before another test opens a dialog.
    host::SetDialogButtons(0, 1);
    host::PostEvent(host::event::PadChanged{0, std::nullopt});
    while (host::DispatchEvent())
        ;
}

TEST_F(DialogWindowTest, TakesNoMoreTextThanTheGameCanKeep)
{
    Create({{Kind::TextLine, 10}});
    host::Control line = dialog.GetControl(10);
    line.SetTextLimit(9);
    // The limit counts CP932 bytes. 灯台の takes 6 of the 9, so of abcde typed in front three letters
    // still fit.
    Run({"type 灯台の", "press Home", "type abcde", "press Return"});
    EXPECT_EQ(line.GetText(), "abc灯台の") << "what was there stays";
    // Backspace takes の away and leaves 7 bytes, and x makes 8. 守 needs two bytes where one is
    // left, so it is refused whole.
    Run({"press End", "press Backspace", "type x", "type 守", "press Return"});
    EXPECT_EQ(line.GetText(), "abc灯台x") << "no half characters";
}

TEST_F(DialogWindowTest, ListWorksByKeyboardAndMouse)
{
    Create({{Kind::List, 20}});
    host::Control list = dialog.GetControl(20);
    list.InsertColumn(0, "タイトル");
    list.InsertColumn(1, "更新日");
    for (int row = 0; row < 100; ++row)
    {
        list.InsertItem(row, "行" + std::to_string(row));
        list.SetCellText(row, 1, "2024/01/02");
    }
    EXPECT_EQ(list.GetSelectedItem(), -1);
    // With nothing selected, Down begins at the first row.
    Run({"press Down", "press Esc"});
    EXPECT_EQ(list.GetSelectedItem(), 0);
    notices.clear();

    EXPECT_EQ(Run({"click 20 3", "press Down", "press Return"}), 1);
    EXPECT_EQ(list.GetSelectedItem(), 4);
    // The one notice is that of OK: selecting a row by mouse or key sends none, and Return in the
    // list goes to the default button.
    EXPECT_TRUE(notices.size() == 1);

    Run({"doubleclick 20 2"});
    // notices[0] is still the OK from the run before.
    EXPECT_EQ(notices[1], std::pair(20, Notice::DoubleClick));
    EXPECT_EQ(list.GetSelectedItem(), 2);

    list.InsertItem(0, "新しい行");
    EXPECT_EQ(list.GetSelectedItem(), 3) << "the same row";
    // Row 3 is the selected 行2, moved down by the new row. Removing it brings the count from 101
    // back to 100 and moves 行3 up into its place.
    list.RemoveItem(3);
    EXPECT_EQ(list.GetItemCount(), 100);
    EXPECT_EQ(list.GetCellText(3, 0), "行3");
    list.SelectItem(-1);
    EXPECT_EQ(list.GetSelectedItem(), -1);
}

TEST_F(DialogWindowTest, CellsCanBeWrittenInto)
{
    Create({{Kind::PlainList, 20}});
    host::Control list = dialog.GetControl(20);
    list.InsertColumn(0);
    list.InsertItem(0, "古い");
    list.EditCell(0, 0);
    // The first Return ends the writing in the cell, the second presses OK.
    Run({"type 新しい", "press Return", "press Return"});
    EXPECT_EQ(list.GetCellText(0, 0), "新しい");
    EXPECT_EQ(notices.front(), std::pair(20, Notice::CellEdited));

    list.EditCell(0, 0);
    // Esc drops the new text and closes the cell, not the dialog, so Return is still there to
    // press OK.
    Run({"type 違う", "press Esc", "press Return"});
    EXPECT_EQ(list.GetCellText(0, 0), "新しい");
}

TEST_F(DialogWindowTest, ChoicesAreToldWhenThePlayerMakesThem)
{
    Create({{Kind::Group, 0, "画面モード", {{Kind::RadioButton, 31, "全画面"}, {Kind::RadioButton, 32, "ウィンドウ"}}},
            {Kind::Group, 0, "描画モード", {{Kind::RadioButton, 33, "速い"}}},
            {Kind::CheckBox, 34, "自動"},
            {Kind::DropDown, 35},
            {Kind::Link, 36, "これを<見る>"}});
    host::Control choice = dialog.GetControl(35);
    for (const char* text : {"デフォルト", "60", "75"})
        choice.InsertItem(choice.GetItemCount(), text);
    dialog.GetControl(31).SetChecked(true);
    dialog.GetControl(33).SetChecked(true);
    choice.SelectItem(1);
    // Changes made by the program send no notice, so a handler can set controls without being
    // called for it.
    EXPECT_TRUE(notices.empty());

    // Tab leads from the check box to the drop-down list, where Down goes from 60 to 75.
    Run({"click 32", "click 34", "press Tab", "press Down", "click 36", "click 1"});
    EXPECT_FALSE(dialog.GetControl(31).IsChecked());
    EXPECT_TRUE(dialog.GetControl(33).IsChecked()) << "a group of its own";
    EXPECT_TRUE(dialog.GetControl(34).IsChecked());
    EXPECT_EQ(choice.GetText(), "75");
    EXPECT_EQ(notices, (std::vector<std::pair<int, Notice>>{{32, Notice::Command},
                                                            {34, Notice::Command},
                                                            {35, Notice::Command},
                                                            {36, Notice::Link},
                                                            {1, Notice::Command}}));
}

TEST_F(DialogWindowTest, TheInnermostDialogHasTheInput)
{
    int answer = 0;
    host::DialogWindow outer;
    ASSERT_TRUE(outer.Create({"外", 200, 0, {{Kind::Button, 40, "もう一つ"}, kButtons}}, [&](int id, Notice) {
        if (id != 40)
            return outer.End(id);
        Create({});
        answer = Run({});
    }));
    // All three actions are queued before the outer dialog runs. It takes the click, whose handler
    // opens the inner dialog. That one takes Return and answers 1, and Esc is left for the outer
    // one, which answers 2.
    for (const char* action : {"click 40", "press Return", "press Esc"})
        host::ActInNextDialog(action);
    EXPECT_EQ(outer.RunModal(), 2);
    EXPECT_EQ(answer, 1);
}

TEST_F(DialogWindowTest, PagesStandInTabs)
{
    Create({{Kind::Tabs, 50}});
    std::vector<int> pressed;
    host::DialogWindow pages[2];
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(pages[i].CreatePage(dialog.GetControl(50), {"頁", 0, 0, {{Kind::CheckBox, 51 + i, "入"}}},
                                        [&](int id, Notice) { pressed.push_back(id); }));
    // Control 1 is a button, and a page can be made in tabs alone.
    EXPECT_FALSE(host::DialogWindow().CreatePage(dialog.GetControl(1), {}, {}));
    // The dialog is shown without a modal loop, so Act carries out each action directly and tells
    // whether it could.
    dialog.Show();
    EXPECT_TRUE(pages[0].Act("click 51"));
    // 52 belongs to the other page. Act looks among its own page's controls, so it fails and sends
    // no notice.
    EXPECT_FALSE(pages[0].Act("click 52"));
    EXPECT_EQ(pressed, std::vector{51});
    EXPECT_TRUE(pages[0].GetControl(51).IsChecked());
}

} // namespace
