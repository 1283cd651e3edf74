/*
 * Runs the host's file functions against real files, with a temporary folder for each test. Paths
 * come in two forms: as the disk holds them, in UTF-8, and as the game writes them, in CP932 with
 * backslashes and free letter case. The tests write through the folder and read back through
 * DiskFile, so both forms must lead to the same file.
 */
#include "host/Files.h"
#include "TempFolder.h"
#include "base/Sjis.h"
#include "host/Paths.h"
#include "host/Text.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace
{

// UTF-8, as the disk holds it. Literals of this program are CP932.
const std::string g_japanese = host::ToUtf8("表示ソ");

// Gives "(none)" both when the file does not open and when fewer bytes arrive than its size, so
// that a missing file differs from an empty one, which gives "".
std::string Read(const std::string& path)
{
    const auto file = host::DiskFile::Open(path, host::OpenMode::Read);
    std::string text(file ? file->GetSize() : 0, '\0');
    return file && file->Read(0, text.data(), text.size()) == text.size() ? text : "(none)";
}

} // namespace

TEST(Files, NamesComeInAnyLetterCaseAndWithBackslashes)
{
    const TempFolder folder;
    folder.Write("Data/" + g_japanese + "/System.Dat", "found");
    const std::string base = host::FromDiskPath(folder / "");
    // The second byte of 表 and of ソ is 0x5C in CP932, the code of a backslash, so splitting the
    // path byte by byte would cut these names apart.
    EXPECT_EQ(Read(base + "Data\\表示ソ\\System.Dat"), "found");
    EXPECT_EQ(Read(base + "DATA\\表示ソ/system.dat"), "found");
    EXPECT_EQ(Read(base + "DATA\\表示ソ\\other.dat"), "(none)");

    // A new file lands in the folder that is there.
    ASSERT_TRUE(host::DiskFile::Open(base + "data\\表示ソ\\New.dat", host::OpenMode::Write));
    EXPECT_TRUE(std::filesystem::exists(folder / ("Data/" + g_japanese + "/New.dat")));
}

TEST(Files, LettersThatTheGameCannotWriteSurvive)
{
    const TempFolder folder;
    folder.Write("M\xC3\xBCller \\ \xF0\x9F\x8C\x99/Save.dat", "kept");
    const auto files = host::ListFolder(host::FromDiskPath(folder / ""));
    ASSERT_TRUE(files && files->size() == 1);
    const std::string name = files->front().name;
    // The backslash is part of the name on the disk here. If it came back as a separator, the path
    // built below would lead to another folder.
    EXPECT_EQ(sjis::FindLastSeparator(name), std::string::npos);
    EXPECT_EQ(Read(host::FromDiskPath(folder / "") + name + "\\save.dat"), "kept");
}

TEST(Files, OpenModes)
{
    const TempFolder folder;
    const std::string path = folder.Write("a", "12345");
    EXPECT_EQ(host::DiskFile::Open(folder / "missing", host::OpenMode::Read), nullptr);
    {
        const auto file = host::DiskFile::Open(path, host::OpenMode::ReadWrite);
        char byte = 0;
        EXPECT_EQ(file->Read(4, &byte, 1), 1u);
        EXPECT_EQ(file->Write(1, "x", 1), 1u);
        EXPECT_EQ(file->Read(1, &byte, 1), 1u);
        EXPECT_EQ(byte, 'x');
        EXPECT_TRUE(file->Close());
    }
    EXPECT_EQ(Read(path), "1x345");
    // Write mode empties a file that exists, while ReadWrite above kept the bytes it did not
    // touch.
    EXPECT_TRUE(host::DiskFile::Open(path, host::OpenMode::Write));
    EXPECT_EQ(Read(path), "");
    EXPECT_TRUE(host::DiskFile::Open(folder / "new", host::OpenMode::ReadWrite));

    // Neither is a file, and a pipe must not hold anybody up.
    mkfifo((folder / "pipe").c_str(), 0600);
    EXPECT_EQ(host::DiskFile::Open(folder / "pipe", host::OpenMode::Read), nullptr);
    EXPECT_EQ(host::DiskFile::Open(folder / "", host::OpenMode::Read), nullptr);
}

TEST(Files, AFinishedFileReplacesTheOldOne)
{
    const TempFolder folder;
    const std::string finished = folder.Write("Save.new", "new");
    folder.Write("Save.dat", "old");
    // The target comes in other letter case and must still replace Save.dat instead of landing
    // beside it.
    EXPECT_TRUE(host::ReplaceFile(finished, folder / "SAVE.DAT"));
    EXPECT_EQ(Read(folder / "Save.dat"), "new");
    EXPECT_FALSE(host::GetFileInfo(finished));
    // The source is gone by now, and a failed replacement must leave the target as it was.
    EXPECT_FALSE(host::ReplaceFile(finished, folder / "Save.dat"));
    EXPECT_EQ(Read(folder / "Save.dat"), "new");
}

TEST(Files, FoldersAreCreatedAndListedByName)
{
    const TempFolder folder;
    ASSERT_TRUE(host::CreateFolders(folder / "a/B/c"));
    EXPECT_TRUE(host::CreateFolders(folder / "a/B/c"));
    folder.Write("a/b1", "1");
    folder.Write("a/A", "12");
    // b1 is a file, so no folder can be made below it.
    EXPECT_FALSE(host::CreateFolders(folder / "a/b1/c"));

    const auto files = host::ListFolder(folder / "a");
    ASSERT_TRUE(files && files->size() == 3);
    EXPECT_EQ((*files)[0].name, "A");
    EXPECT_EQ((*files)[0].size, 2u);
    // The folder stands between two files: the list goes by name and does not set folders apart.
    EXPECT_EQ((*files)[1].name, "B");
    EXPECT_TRUE((*files)[1].isFolder);
    EXPECT_EQ((*files)[2].name, "b1");
    EXPECT_FALSE(host::ListFolder(folder / "missing"));
}
