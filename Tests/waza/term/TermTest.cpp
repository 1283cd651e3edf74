/*
 * Checks the table of terms and the terms that point into it by number. A term holds a start
 * group, a path of item choices, values and objects; each chosen item's jump leads to the group
 * for the next path entry. The tests cover describing a term along that path, storing the table,
 * and renumbering terms after the table was edited. They share g_termManager, which the fixture
 * rebuilds for each test.
 */
#include "Damage.h"
#include "waza/ToolBytes.h"
#include "waza/term/TermChange.h"
#include "waza/term/TermManager.h"

#include <gtest/gtest.h>

namespace
{

class Terms : public testing::Test
{
protected:
    // The root, the three menus of objects, and a quantity that is compared.
    void SetUp() override
    {
        g_termManager = std::make_unique<CTermManager>();
        // The last number of an item is its jump: hp and gap both lead to group 4, compare. The
        // number before it tells which objects the item shows: 1 takes one from group 1, -2 a pair
        // of places with a point, 0 none.
        Table().groups = {
            {"root01", "0001", {{"always"}, {"hp", "$s", "001", 1, 4}, {"gap", "$s", "002", -2, 4}}},
            {"objects", "A", {{"self"}, {"target"}}},
            {"places", "B", {{"here"}, {"there"}}},
            {"points", "C", {{""}, {"head"}}},
            {"compare", "D", {{"<", "$s$v1", "001", -9, -1}, {"in", "$s $v1$w2", "002", 0, -2}}},
        };
    }
    void TearDown() override { g_termManager.reset(); }

    static CTermManager& Table() { return *g_termManager; }

    // Takes the term by value, so the caller's original keeps its old numbers.
    static CTerm Relinked(CTerm term)
    {
        Table().RelinkTerm(term);
        return term;
    }
};

TEST_F(Terms, AreDescribedAlongTheirPath)
{
    CTerm term(0, {1, 0}, {30}, {1});
    // The object is written for hp and again for the comparison.
    EXPECT_EQ(term.GetDescription(), "targethptarget<30");
    term.invert = term.angleCorrection = 1;
    EXPECT_TRUE(term.GetDescription().starts_with("【反】【角度補正】target"));
    EXPECT_EQ(CTerm(0, {2, 1}, {5, 0}, {0}, {1, 1}).GetDescription(), "here→there(head)gapin 5");
    // hp still jumps to group 4, but the path has no entry left to choose there.
    EXPECT_EQ(CTerm(0, {1}).GetDescription(), "ERROR:リンク途切れ");
    EXPECT_EQ(CTerm().GetDescription(), "");
}

TEST_F(Terms, FormatsStopAtMarksWithoutADigit)
{
    const CTerm term(0, {}, {7});
    // Marks inside the inserted name are not expanded again.
    EXPECT_EQ(CTermManager::FormatItem({"a$sb", "$s$s"}, term), "a$sba$sb");
    // A missing value reads as 0. At $vx expansion stops for good, so even the valid $v1 after it
    // stays as written.
    EXPECT_EQ(CTermManager::FormatItem({"", "$v1 $v2 $w1 $vx $v1 $w"}, term), "7 0 (7) $vx $v1 $w");
}

TEST_F(Terms, TheTableComesBackFromBothFormsAndSurvivesDamage)
{
    for (const ToolForm form : {ToolForm::Binary, ToolForm::Text})
    {
        CTermManager loaded;
        EXPECT_TRUE(LoadRecord(*OpenTool(form, ToBytes(Table(), form)), loaded));
        EXPECT_EQ(ToBytes(loaded), ToBytes(Table()));
        const auto read = [form](const ToolBytes& bytes) {
            CTermManager damaged;
            LoadRecord(*OpenTool(form, bytes), damaged);
            // The load result is ignored on purpose: a table read only in part must still survive
            // a walk along its jumps.
            damaged.GetDescription(CTerm(0, {1, 0}, {30}, {1}));
        };
        ReadDamaged(ToBytes(Table(), form), read, 1000);
    }
    Table().groups = {{"g", "h", {{"n", "f", "i", 2, -1}}}};
    // Counts precede groups and items, and strings end in a zero byte. The lengths 4 and 6 are
    // given because a plain C string would stop at the first zero.
    EXPECT_EQ(ToBytes(Table()), IntBytes({1}) + TextBytes({"g\0h\0", 4}) + IntBytes({1}) + TextBytes({"n\0f\0i\0", 6}) +
                                    IntBytes({2, -1}));
}

TEST_F(Terms, InsertedGroupsMoveTheJumpsAndAreNamedAfterTheirNeighbour)
{
    // The new group lands at index 1 and pushes compare from 4 to 5, so the jumps must follow.
    Table().InsertGroup(1, {}, true, true);
    EXPECT_EQ(Table().groups[1].name, "root02");
    EXPECT_EQ(Table().groups[1].headerName, "0002");
    EXPECT_EQ(Table().GetItem(0, 1)->jump, 5);
    EXPECT_EQ(Table().GetItem(0, 0)->jump, TermItem::kEnd);

    // Group 5 is the one hp and gap jump to, and the deletion is refused.
    EXPECT_FALSE(Table().DeleteGroup(5, true));
    EXPECT_TRUE(Table().DeleteGroup(1, true));
    EXPECT_EQ(Table().GetItem(0, 1)->jump, 4);
    // With false the group goes and the jumps stay untouched, although only groups 0 to 3 remain.
    EXPECT_TRUE(Table().DeleteGroup(4, false));
    EXPECT_EQ(Table().GetItem(0, 1)->jump, 4);
}

TEST_F(Terms, AreSavedWithTheNumbersOfTheEditedTable)
{
    CTermChange list;
    list.Add(CTerm(0, {1, 0, 9}, {30, 31}, {1}, {1}));
    Table().BeginEdit();
    Table().InsertItem(4, 0, {}, false);
    Table().InsertItem(1, 1, {}, true);
    Table().InsertGroup(0, {}, false, true);

    // Saving twice shows that renumbering does not pile up. The start group goes from 0 to 1, <
    // from item 0 to 1 and target from 1 to 2; the surplus 9 and 31 are dropped.
    for (int save = 0; save < 2; ++save)
    {
        CTermChange loaded;
        LoadRecord(*OpenTool(ToolForm::Binary, ToBytes(list)), loaded);
        EXPECT_EQ(loaded.terms.at(0), CTerm(1, {1, 1}, {30}, {2, 0}));
    }
}

TEST_F(Terms, LoseWhatWasDeleted)
{
    const CTerm gap(0, {2, 1}, {5, 6}, {0}, {1, 1});
    const CTerm near(0, {2, 0}, {5}, {0}, {1, 1});
    Table().BeginEdit();
    Table().DeleteItem(2, 0);
    Table().DeleteItem(3, 1);
    Table().DeleteItem(4, 1);
    // There moves from place 1 to 0, while the deleted here and head fall back to defaults.
    EXPECT_EQ(Relinked(near), CTerm(0, {2, 0}, {5}, {}, {0}));
    // The deleted item "in" becomes -1 in the path, and its values go with it.
    EXPECT_EQ(Relinked(gap), CTerm(0, {2, -1}, {}, {}, {0}));
}

TEST(TermList, KnowsItsEndingActions)
{
    CTermChange list;
    for (const auto& [path, ends] :
         {std::pair<std::vector<int>, bool>{{0, 2}, true}, {{0, 1}, false}, {{4}, true}, {{}, false}})
    {
        list.action.path = path;
        EXPECT_EQ(list.IsEndingAction(), ends);
    }
    // The last case above left the path empty, so writing entry 2 fills the gap with -1; index -1
    // then appends.
    list.action.SetPathEntry(2, 7);
    list.action.SetPathEntry(-1, 8);
    EXPECT_EQ(list.action.path, (std::vector{-1, -1, 7, 8}));
}

} // namespace
