/*
 * Checks how values become bytes in the binary and the text form and how they are read back, then
 * how a C header with an enum is written and how its names are numbered. WriteTool runs a callback
 * on a file in memory and OpenTool reads such bytes. Neither form is searched by label, so reads
 * have to follow the order of the writes.
 */
#include "TempFolder.h"
#include "waza/ToolBytes.h"
#include "waza/file/CreateHeaderFile.h"
#include "waza/file/HeaderNames.h"
#include "waza/file/TablePaths.h"
#include "waza/move/Frame.h"

#include <gtest/gtest.h>

namespace
{

std::string WriteText(const std::function<void(CWazaToolFile&)>& write)
{
    const ToolBytes bytes = WriteTool(ToolForm::Text, write);
    return {bytes.begin(), bytes.end()};
}

TEST(ToolFile, TextFormIndentsBlocksAndLabelsFields)
{
    EXPECT_EQ(WriteText([](auto& file) {
                  SaveRecord(file, CLoop{{0, 10}, -1, 1, 0});
              }),
              "Source\\waza\\CLoop.cpp, 1,\r\n"
              "\tSource\\waza\\CFrame.cpp, 1,\r\n"
              "\t\t開始frame, 0, 終了frame, 10,\r\n"
              "\tループカウント, -1, 深さ, 1, ALLカウント, 0,\r\n");
}

TEST(ToolFile, TextFormNumbersElementsAndQuotesWhatNeedsIt)
{
    const std::uint16_t shorts[] = {1, 65535};
    const Point pair{-3, 4};
    const double third = 1.0 / 3;
    // An array of two gets numbered labels, while arrays of one do not and an empty one leaves no
    // trace. The pair repeats its label for its second half. Floats have nine digits and doubles
    // seventeen, which is enough to get the same value back.
    EXPECT_EQ(
        WriteText([&](CWazaToolFile& file) {
            file.WriteArray("S", ToolType::Short, shorts, 2);
            file.WriteArray("P", ToolType::Pair, &pair, 1);
            file.WriteArray("D", ToolType::Double, &third, 1);
            file.WriteArray("none", ToolType::Int, nullptr, 0);
            file.WriteByte("B", 200);
            file.WriteFloat("F", 0.1f);
            file.WriteString("E", "");
            file.WriteString("Q", "a,\"b\"");
        }),
        "S0, 1, S1, 65535, P, -3, P, 4, D, 0.33333333333333331, B, 200, F, 0.100000001, E, , Q, \"a,\"\"b\"\"\",");
}

TEST(ToolFile, ValuesComeBackInBothForms)
{
    // These are texts that could break the text form: an empty one, a comma, quotes and line
    // breaks. In CP932 the second byte of ソ is that of a backslash.
    const std::string texts[] = {"", "表示,ソ\\", "\"", "a\nb", "a\rb", std::string(3000, 'x')};
    for (const ToolForm form : {ToolForm::Binary, ToolForm::Text})
    {
        const ToolBytes bytes = WriteTool(form, [&](CWazaToolFile& file) {
            for (const std::string& text : texts)
                file.WriteString("text", text);
            file.WriteUInt("u", 0xFFFFFFFE);
            file.WriteInt("i", INT32_MIN);
            file.WriteFloat("f", -1.5e-7f);
            file.WriteByte("b", 255);
            file.NextLine();
        });
        const auto file = OpenTool(form, bytes);
        for (const std::string& text : texts)
            EXPECT_EQ(file->ReadString(), text);
        EXPECT_EQ(file->ReadUInt(), 0xFFFFFFFEu);
        EXPECT_EQ(file->ReadInt(), INT32_MIN);
        EXPECT_EQ(file->ReadFloat(), -1.5e-7f);
        EXPECT_EQ(file->ReadByte(), 255);
        EXPECT_FALSE(file->HasFailed());
    }
}

TEST(ToolFile, TypedTextIsStrictAndSingleValuesAreLenient)
{
    const struct
    {
        const char* text;
        ToolType type;
        // Empty where the typed reading has to fail. The lenient reading takes the same text
        // without failing: "12x" gives 12, and 2147483648 wraps round to INT32_MIN.
        std::optional<std::uint32_t> typed;
        int lenient;
    } cases[] = {
        {"+7", ToolType::Int, 7, 7},
        {"12x", ToolType::Int, {}, 12},
        {"", ToolType::Int, {}, 0},
        {"2147483648", ToolType::Int, {}, INT32_MIN},
        {"-1", ToolType::Long, 0xFFFFFFFF, -1},
        {"-1", ToolType::Short, 0xFFFF, -1},
        {"65536", ToolType::Short, {}, 65536},
        {"-0", ToolType::Bool, 0, 0},
        {"2", ToolType::Bool, {}, 2},
        {"--1", ToolType::Int, {}, 0},
    };
    for (const auto& [text, type, typed, lenient] : cases)
    {
        const ToolBytes bytes = TextBytes("L, " + std::string(text) + ",\r\n");
        const auto file = OpenTool(ToolForm::Text, bytes);
        // Starts at zero because a short or a bool fills just the low bytes, and the whole value
        // is compared.
        std::uint32_t value = 0;
        file->ReadArray(type, &value, 1);
        EXPECT_EQ(file->HasFailed() ? std::nullopt : std::optional(value), typed) << text;
        EXPECT_EQ(OpenTool(ToolForm::Text, bytes)->ReadInt(), lenient) << text;
    }
}

TEST(ToolFile, AnAbsentBlockKeepsTheDefaultsAndAnOpenQuoteFails)
{
    CLoop loop{{3, 4}};
    // The -99999 marks the inner block as absent, so the frames stay 3 and 4 while 5, 6 and 7 are
    // read. The labels a, b and c are not those that saving writes, and they do no harm.
    EXPECT_TRUE(LoadRecord(*OpenTool(ToolForm::Text, TextBytes("T, 1,\r\nT, -99999,\r\na, 5, b, 6, c, 7,\r\n")), loop));
    EXPECT_EQ(loop, (CLoop{{3, 4}, 5, 6, 7}));

    const ToolBytes open = TextBytes("L, \"never closed");
    const auto file = OpenTool(ToolForm::Text, open);
    file->ReadString();
    EXPECT_TRUE(file->HasFailed());
}

TEST(ToolFile, AShortBinaryFileIsNoError)
{
    const ToolBytes bytes = IntBytes({1, 2, 3});
    const auto file = OpenTool(ToolForm::Binary, bytes);
    CLoop loop{{}, 0, 8, 9};
    EXPECT_TRUE(LoadRecord(*file, loop));
    // Three ints fill the frames and the count; the two members behind them keep 8 and 9. The end
    // of the file is not a failure, and further reads give zero or an empty text.
    EXPECT_EQ(loop, (CLoop{{1, 2}, 3, 8, 9}));
    EXPECT_EQ(file->ReadInt(), 0);
    EXPECT_EQ(file->ReadString(), "");
}

TEST(ToolFile, CountsMustFitIntoWhatIsLeft)
{
    // Behind the count stand 16 bytes, and an element needs 8. Two fit, three would need 24. A
    // refused count comes back as 0, so that a loop over it does nothing.
    for (const auto& [count, fits] : {std::pair{2, true}, {3, false}, {-1, false}, {INT32_MAX, false}})
    {
        const ToolBytes bytes = IntBytes({count, 0, 0, 0, 0});
        const auto file = OpenTool(ToolForm::Binary, bytes);
        EXPECT_EQ(file->ReadCount(8), fits ? count : 0);
        EXPECT_EQ(file->HasFailed(), !fits);
    }
}

TEST(ToolFile, AnyByteButZeroIsTrue)
{
    bool flags[2] = {};
    OpenTool(ToolForm::Binary, {7, 0})->ReadArray(ToolType::Bool, flags, 2);
    // Compares the raw memory, since a bool that holds the byte 7 must not even be read as a bool.
    EXPECT_EQ(std::memcmp(flags, "\1\0", 2), 0);
}

TEST(ToolFile, SavingMakesFoldersAndReportsFailure)
{
    const TempFolder folder;
    const auto write = [](CWazaToolFile& file) { file.WriteInt("n", 1); };
    EXPECT_TRUE(SaveToolFile(folder / "Dat\\Waza\\A.waz", ToolForm::Binary, write));
    EXPECT_EQ(std::filesystem::file_size(folder / "Dat/Waza/A.waz"), 4u);
    // A.waz is a file by now, so no folder of that name can be made.
    EXPECT_FALSE(SaveToolFile(folder / "Dat\\Waza\\A.waz\\B.waz", ToolForm::Binary, write));
}

TEST(HeaderFile, AlignsItsComments)
{
    ToolBytes bytes;
    CCreateHeaderFile file;
    file.GetStream().OpenVector(bytes);
    file.WriteHead("Groups", true);
    // Tabs bring the comments to a common column, and a name that reaches beyond it still gets one
    // tab. The number is padded to three places, so 1234 just runs wider.
    file.WriteEntry(7, "seven", "GRP_A");
    file.WriteEntry(1234, "long", std::string(40, 'X'));
    file.WriteTail("GRP_");
    EXPECT_EQ(std::string(bytes.begin(), bytes.end()),
              "#pragma once\r\n\r\n// Groups\r\nenum\r\n{\r\n\tGRP_A,\t\t\t\t\t\t\t\t//   7 : seven\r\n\t" +
                  std::string(40, 'X') + ",\t// 1234 : long\r\n\r\n\tGRP_MAX,\r\n};\r\n\r\n\r\n");
}

TEST(HeaderNames, CountOn)
{
    EXPECT_EQ(IncrementTrailingNumber("A0009", 1), "A0010");
    EXPECT_EQ(IncrementTrailingNumber("B99", 1), "B100");
    EXPECT_EQ(IncrementTrailingNumber("C0003", -5), "C0000");
    EXPECT_EQ(IncrementTrailingNumber("X", 1), "X");
    // A02 is taken, so the count goes on to A03. A name without digits is not lengthened: the
    // search starts from 0001 instead.
    EXPECT_EQ(NextHeaderName("A01", [](const std::string& name) { return name == "A02"; }), "A03");
    EXPECT_EQ(NextHeaderName("X", [](const std::string& name) { return name == "0001"; }), "0002");
}

} // namespace
