/*
 * Tests the commands that scripts use for texts, files, number tables and opening documents. Most
 * go through Call and compare a number; CallForText is for those that answer a text. Files are
 * written to the fixture's folder first and OpenContent comes after them, so that the commands
 * find them. The last test puts a program of its own in the PATH and reads back what it was asked
 * to open.
 */
#include "adv/command/CommandFixture.h"
#include "host/Paths.h"
#include "sampledata/formats/Table.h"
#include "state/UserFiles.h"

#include <thread>

namespace
{

class UtilityCommands : public CommandFixture
{
protected:
    static std::string CallForText(int id, std::vector<ScriptValue> arguments)
    {
        // Goes by the command's id and reads the result as text.
        return FindCommand(id)->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetString();
    }
};

constexpr int kGetFolderPath = 38;
constexpr int kStrInsert = 438;
constexpr int kStrDelete = 439;
constexpr int kStrMid = 440;

} // namespace

TEST_F(UtilityCommands, CutTextsAtCharactersAndStayInsideThem)
{
    // Places and counts are in characters. A start of -3 is taken as 0, a start past the end gives
    // nothing or appends, and a count of -1 deletes nothing. The count 0x7FFFFFFF must not
    // overflow when the start is added. The last case inserts a lead byte without its second byte,
    // which is dropped.
    const struct
    {
        int id;
        std::vector<ScriptValue> arguments;
        const char* text;
    } cases[] = {
        {kStrMid, {"あいうえお", 1, 2}, "いう"}, {kStrMid, {"aソb", 1, 0x7FFFFFFF}, "ソb"},
        {kStrMid, {"あい", -3, 1}, "あ"},        {kStrMid, {"あい", 5, 1}, ""},
        {kStrDelete, {"あいう", 1, 1}, "あう"},  {kStrDelete, {"あいう", 1, -1}, "あいう"},
        {kStrDelete, {"あいう", 2, 9}, "あい"},  {kStrInsert, {"あい", 1, "x"}, "あxい"},
        {kStrInsert, {"あい", 9, "x"}, "あいx"}, {kStrInsert, {"あい", 1, std::string{'x', char(0x82)}}, "あxい"},
    };
    for (const auto& [id, arguments, text] : cases)
        EXPECT_EQ(CallForText(id, arguments), text);

    // Joined, the two would have 80,000 bytes; the answer stays at 40,000.
    const std::string half(40'000, 'x');
    EXPECT_EQ(CallForText(kStrInsert, {half, 0, half}).size(), half.size());
}

TEST_F(UtilityCommands, CountAndFindCharactersNotBytes)
{
    EXPECT_EQ(Call("StrLen", {"あいa"}), 3);
    EXPECT_EQ(Call("StrFind", {"あいうい", "い"}), 1);
    // In Shift-JIS the second byte of ソ is 0x5C, the backslash. A search by bytes would find it
    // inside the character.
    EXPECT_EQ(Call("StrFind", {"ソァ", "\\"}), -1);
    EXPECT_EQ(Call("StrFind", {"ァ@", "@"}), 1);
    EXPECT_EQ(Call("StrFind", {"", ""}), 0);
    EXPECT_EQ(Call("StrFind", {"あ", "あい"}), -1);
    // Unlike the others this one answers a byte: 0x83 is the first of the two in ソ. Outside the
    // text it answers 0.
    EXPECT_EQ(Call("GetChar", {"ソ", 0}), 0x83);
    EXPECT_EQ(Call("GetChar", {"a", 1}), 0);
    EXPECT_EQ(Call("GetChar", {"a", -1}), 0);
    // In printf, %n stores a count through a pointer, and the 1 given here is none.
    EXPECT_EQ(Call("Format", {"%n%s%s%s%s", 1, 1, 1, 1, 1}), 0);
}

TEST_F(UtilityCommands, AskAboutFilesInFourPlaces)
{
    constexpr int crc = 0x352441C2;
    const std::string onDisk = m_folder.Write("Save/Letters.txt", "abc");
    m_folder.Write("ScreenShot/Long.bin", std::string(100'000, 'a'));
    OpenContent();
    g_userDataFolder = m_folder / "";
    EXPECT_EQ(Call("FileExists", {"letters.txt"}), 1);
    EXPECT_EQ(Call("FileExists", {"Missing.txt"}), 0);
    EXPECT_EQ(Call("FileSize", {"Long.bin"}), 100'000);
    // The last number picks the place: 0 is the game's content, 1 a path as it stands, 2 the Save
    // folder and 3 the ScreenShot folder.
    EXPECT_EQ(Call("GetFileHash", {"Letters.txt", 0}), crc);
    EXPECT_EQ(Call("GetFileHash", {onDisk, 1}), crc);
    EXPECT_EQ(Call("GetFileHash", {"Letters.txt", 2}), crc);
    EXPECT_EQ(Call("GetFileHash", {"Long.bin", 3}), 0x1BE2FA87);
    // Letters.txt is not among the screenshots, and -1 and 4 are no places; all three answer 0.
    for (const int place : {-1, 3, 4})
        EXPECT_EQ(Call("GetFileHash", {"Letters.txt", place}), 0);

    // Text 3 is asked for as folder 4, because 0 is the program's own folder.
    g_systemData.scriptTexts[3] = "fourth";
    EXPECT_TRUE(host::GetProgramPath().starts_with(CallForText(kGetFolderPath, {0}) + "test_"));
    EXPECT_EQ(CallForText(kGetFolderPath, {4}), "fourth");
    EXPECT_EQ(CallForText(kGetFolderPath, {5}), "");
}

TEST_F(UtilityCommands, TablesKeepTheirNumbersAndTheirSlot)
{
    // An int, a text and an int; only the numbers have bytes.
    std::string mixed;
    // Three columns of the kinds 2, 1 and 2, then the rows 1, -2 and 3, 4. The text column is not
    // counted, so row 0, column 1 is -2.
    for (const int value : {3, 2, 1, 2, 1, -2, 3, 4})
        mixed.append(reinterpret_cast<const char*>(&value), sizeof value);
    m_folder.Write("Mixed.dat", mixed);
    // One byte short, so the second row is incomplete: row 0 is kept and row 1 reads as 0.
    m_folder.Write("Cut.dat", mixed.substr(0, mixed.size() - 1));
    m_folder.Write("Odd.dat", std::string("\1\0\0\0\7\0\0\0rest", 12));
    OpenContent();
    const auto cell = [](int slot, int row, int column) { return Call("GetIntTableValue", {slot, row, column}); };

    Call("LoadIntTable", {63, "Mixed.dat"});
    // A slot in use keeps its table, so this load changes nothing until the slot is freed.
    Call("LoadIntTable", {63, "Cut.dat"});
    EXPECT_EQ((Point{cell(63, 0, 1), cell(63, 1, 0)}), (Point{-2, 3}));
    // Joined with |, the four are 0 only if each of them is.
    EXPECT_EQ(cell(63, 2, 0) | cell(63, 0, 2) | cell(63, -1, 0) | cell(63, 0, -1), 0);
    Call("FreeIntTable", {63});
    Call("LoadIntTable", {63, "Cut.dat"});
    EXPECT_EQ((Point{cell(63, 0, 1), cell(63, 1, 0)}), (Point{-2, 0}));

    for (const auto& [slot, file] : {std::pair{0, "Odd.dat"}, {1, "Missing.dat"}, {64, "Mixed.dat"}, {-1, "Mixed.dat"}})
    {
        Call("LoadIntTable", {slot, file});
        Call("LoadIntTable", {slot, "Mixed.dat"});
        // Mixed.dat has a 1 in this cell, so 0 means it was not loaded: a file that failed still
        // takes up slots 0 and 1, while 64 and -1 are no slots.
        EXPECT_EQ(cell(slot, 0, 0), 0) << slot;
    }
}

TEST_F(UtilityCommands, OpenOnlyWebPagesAndTheGamesOwnDocuments)
{
    // In place of the desktop's opener, one that writes down what it is given.
    const std::string log = m_folder / "opened";
    // Writes the number of arguments and the first one, so that arguments passed on by mistake
    // would show.
    const std::string opener = m_folder.Write("bin/xdg-open", "#!/bin/sh\necho \"$#:$1\" >> " + log + "\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    // Copied into a string, because setenv may invalidate the pointer from getenv.
    const std::string path = std::getenv("PATH");
    setenv("PATH", (m_folder / "bin").c_str(), 1);

    g_userDataFolder = m_folder / "User/";
    const std::string manual = m_folder.Write("User/Read me.txt", "");
    const std::string outside = m_folder.Write("User2/Secret.txt", "");
    const std::string program = m_folder.Write("User/Run.desktop", "");
    // Both links lie in the user folder under a harmless name; what they lead to decides.
    std::filesystem::create_symlink(outside, m_folder / "User/Away.txt");
    std::filesystem::create_symlink(program, m_folder / "User/Disguised.txt");
    for (const std::string& refused :
         {outside, program, "file://" + manual, m_folder / "User/../User2/Secret.txt", m_folder / "User/Away.txt",
          m_folder / "User/Disguised.txt", m_folder / "User/Missing.txt", std::string("/bin/sh")})
        Call("ShellExecute", {refused, "-c true", ""});
    g_bStateReplay = true;
    Call("ShellExecute", {manual, "", ""});
    g_bStateReplay = false;
    // The name is found whatever its case, and the further arguments are dropped: the log has just
    // one.
    Call("ShellExecute", {"read me.TXT", "--more", g_userDataFolder});
    Call("ShellExecute", {"https://example.invalid/?a;b", "", ""});
    setenv("PATH", path.c_str(), 1);

    std::vector<std::string> opened;
    // The opener runs on its own, so the log is read again every 20 ms, for at most 10 seconds.
    // The order of its lines is not fixed.
    for (int tries = 0; tries < 500 && opened.size() < 2; ++tries)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        opened.clear();
        std::ifstream lines(log);
        for (std::string line; std::getline(lines, line);)
            opened.push_back(line);
    }
    EXPECT_THAT(opened, testing::UnorderedElementsAre("1:" + manual, "1:https://example.invalid/?a;b"));
}
