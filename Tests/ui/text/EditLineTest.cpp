/*
 * Checks typing, selecting and erasing in a line whose limit and caret count bytes, while its
 * steps go by whole characters of one or two bytes.
 */
#include "ui/text/EditLine.h"

#include <gtest/gtest.h>

namespace
{

TEST(EditLine, TypesOverWhatIsSelected)
{
    EditLine line("古い話", 8);
    EXPECT_EQ(line.GetSelectedText(), "古い話");
    line.Insert("灯台abcde守");
    EXPECT_EQ(line.GetText(), "灯台abcd") << "8 bytes";
    line.Insert("x");
    EXPECT_EQ(line.GetText(), "灯台abcd");
    line.MoveTo(4, false);
    // Selects the two bytes of 台, from 4 back to 2, which the next Insert replaces.
    line.MoveLeft(true);
    line.Insert("ソ");
    EXPECT_EQ(line.GetText(), "灯ソabcd");
    EXPECT_EQ(line.GetCaret(), 4u);
}

// ソ is the bytes 83 5C, ア the bytes 83 41.
TEST(EditLine, StepsByCharacters)
{
    EditLine line("aソア", 20);
    line.MoveTo(5, false);
    for (const std::size_t place : {3u, 1u, 0u, 0u})
    {
        line.MoveLeft(false);
        EXPECT_EQ(line.GetCaret(), place);
    }
    for (const std::size_t place : {1u, 3u, 5u, 5u})
    {
        line.MoveRight(true);
        EXPECT_EQ(line.GetCaret(), place);
    }
    // Moving back shrinks the selection, which began at 0, from 5 to 3.
    line.MoveLeft(true);
    EXPECT_EQ(line.GetSelectedText(), "aソ");
    line.EraseBefore();
    EXPECT_EQ(line.GetText(), "ア");
    line.EraseBefore();
    line.EraseAfter();
    EXPECT_EQ(line.GetText(), "");
    line.EraseAfter();
    line.EraseBefore();
    EXPECT_EQ(line.GetText(), "");
}

} // namespace
