/*
 * Reads and changes ini files on disk and compares the results, including the exact bytes left
 * after a write. Defaults are returned when a key, its section or the whole file is missing. The
 * last test reads version values of the running program.
 */
#include "engine/platform/file/IniFile.h"

#include "TempFolder.h"
#include "engine/platform/file/VersionInfo.h"
#include "host/Paths.h"

#include <gtest/gtest.h>

TEST(IniFile, ReadsWhatOthersWrote)
{
    const TempFolder folder;
    const CINIFile file(folder.Write("a.ini", "; note\r\n[First]\r\nLeft = 1\r\n[ second ]\r\n LEFT = \" two \" \r\n"
                                              "Width=-30px\nEmpty=\r\n[Third]\nLeft=3"));
    EXPECT_EQ(file.GetString("SECOND", "left"), " two ");
    // The number ends where the digits do, so "-30px" gives -30.
    EXPECT_EQ(file.GetInt("Second", "Width", 7), -30);
    EXPECT_EQ(file.GetString("second", "Empty", "x"), "");
    // The key is present but empty, so the result is 0 and not the default 7.
    EXPECT_EQ(file.GetInt("second", "Empty", 7), 0);
    EXPECT_EQ(file.GetInt("Third", "Left", 0), 3);
    EXPECT_EQ(file.GetInt("Third", "Width", 7), 7);
    EXPECT_EQ(file.GetString("Fourth", "Left", "x"), "x");
    EXPECT_EQ(CINIFile(folder / "missing").GetString("a", "b", "x"), "x");
}

TEST(IniFile, WritesKeepTheRest)
{
    const TempFolder folder;
    const CINIFile file(folder.Write("a.ini", "; note\r\n[A]\r\nx=1\r\n\r\n[B]\r\ny=2\r\n"));
    // WriteInt() takes value, key, section, the reverse of WriteString(). The new line goes behind
    // the last entry of [A], ahead of the blank line.
    EXPECT_TRUE(file.WriteInt(-5, "z", "a"));
    // The line break becomes a space. Otherwise the value would open a section of its own.
    EXPECT_TRUE(file.WriteString("B", "Y", "表=示\n[C]"));
    EXPECT_TRUE(file.WriteString("C", "ITEM:0", ""));
    EXPECT_EQ(file.GetString("B", "y"), "表=示 [C]");
    std::ifstream text(folder / "a.ini", std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator(text), {}),
              "; note\r\n[A]\r\nx=1\r\nz=-5\r\n\r\n[B]\r\nY=表=示 [C]\r\n[C]\r\nITEM:0=\r\n");
    EXPECT_FALSE(CINIFile(folder / "missing/a.ini").WriteInt(1, "a", "b"));
}

TEST(VersionInfo, OnlyTheProgramHasOne)
{
    EXPECT_EQ(CVersionInfo(host::GetProgramPath()).GetValue("ProductName"), "Emberquill");
    EXPECT_EQ(CVersionInfo(host::GetProgramPath()).GetValue("Comments"), "");
    EXPECT_EQ(CVersionInfo("/etc/passwd").GetValue("ProductName"), "");
}
