/*
 * Builds archives in memory, writes them to a temporary folder and reads them through CPack and
 * CFile, by copy and in place. The same entries are also read from a plain folder, so each packing
 * method is measured against the original bytes. Other tests settle which entry wins when names
 * collide, how names are compared, and what happens to damaged archives or ones replaced while
 * open. At the end the Slide and Huffman decoders are run on short streams written bit by bit.
 */
#include "engine/platform/file/Pack.h"

#include "TempFolder.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Huffman.h"
#include "engine/platform/file/Slide.h"
#include "host/Paths.h"
#include "host/Text.h"
#include "sampledata/formats/Archive.h"

#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace
{

using sampledata::Bytes;
using Entries = std::map<std::string, Bytes>;

std::string ReadAll(CFile& file)
{
    // The size must be known before reading, so this also tests GetSize() for packed entries.
    std::string bytes(file.GetSize(), '\0');
    file.Read(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    return bytes;
}

std::string ReadEntry(const CPack& pack, const std::string& name, bool inPlace = false)
{
    CFile file;
    // The text "(none)" tells an entry that cannot be opened from an empty one.
    return file.OpenFromPack(&pack, name, host::OpenMode::Read, inPlace) ? ReadAll(file) : "(none)";
}

// Text, noise, runs, and sizes around the ends of the coders' steps.
Entries MakeEntries()
{
    // The fixed seed gives the same entries on each run.
    std::mt19937 random(3);
    Bytes text;
    while (text.size() < 50000)
        text += "港の灯台は" + std::to_string(random() % 100) + "年前に建てられた。";
    Bytes noise(20000, '\0');
    for (char& byte : noise)
        byte = static_cast<char>(random());
    return {
        {"Text.bin", text},
        {"表示.dat", noise},
        {"run.dat", Bytes(100000, 'z')},
        {"empty.dat", ""},
        {"one.png", "x"},
        {"voice.ogg", text.substr(0, 5000)},
        {"zeros.dat", Bytes(30, '\0') + "a" + Bytes(5000, '\0')},
    };
}

// Holds the two choices that are not plain coders as well, so a loop over this covers reading
// under each value.
constexpr PackMethod kAllMethods[] = {PackMethod::Stored, PackMethod::Slide,  PackMethod::Huffman,
                                      PackMethod::Zlib,   PackMethod::ByName, PackMethod::InMemory};

} // namespace

TEST(Pack, EveryMethodGivesTheSameAsAFolder)
{
    const TempFolder folder;
    const Entries entries = MakeEntries();
    // The files lie two folders deep but are later found by their bare names, so the folder is no
    // part of an entry's name.
    for (const auto& [name, bytes] : entries)
        folder.Write("Loose/deep/" + host::ToUtf8(name), bytes);
    CPack loose;
    ASSERT_TRUE(loose.OpenFolder(folder / "Loose"));

    for (const PackMethod method : kAllMethods)
    {
        CPack pack;
        ASSERT_TRUE(pack.Open(folder.Write("a.pac", sampledata::MakeArchive(entries, method))));
        for (const auto& [name, bytes] : entries)
        {
            // Compared inside EXPECT_TRUE, because EXPECT_EQ would print both contents on a
            // mismatch, up to 100000 bytes each.
            EXPECT_TRUE(ReadEntry(pack, name) == bytes) << static_cast<int>(method) << " " << name;
            EXPECT_TRUE(ReadEntry(pack, name, true) == bytes) << static_cast<int>(method) << " " << name;
            EXPECT_TRUE(ReadEntry(loose, name) == bytes) << name;
        }
        EXPECT_EQ(ReadEntry(pack, "missing"), "(none)");
    }
}

TEST(Pack, AnEmptyFileMayTakeNoBytesWhateverTheMethod)
{
    const TempFolder folder;
    Bytes archive = sampledata::MakeArchive({{"empty.dat", ""}}, PackMethod::Stored);
    for (const PackMethod method : kAllMethods)
    {
        // Byte 8 is the method of the first entry. Only this byte changes, so each coder is handed
        // an entry that has no packed bytes at all.
        archive[8] = static_cast<char>(method);
        CPack pack;
        ASSERT_TRUE(pack.Open(folder.Write("a.pac", archive)));
        EXPECT_EQ(ReadEntry(pack, "empty.dat"), "") << static_cast<int>(method);
    }
}

TEST(Pack, NamesIgnoreTheCaseOfAsciiLetters)
{
    const TempFolder folder;
    CPack pack;
    ASSERT_TRUE(pack.Open(folder.Write("a.pac", sampledata::MakeArchive({{"Aア.PNG", "1"}}, PackMethod::Zlib))));
    EXPECT_TRUE(pack.Exists("aア.png"));
    // The wide letter Ａ is not an ASCII letter and stays different from a.
    EXPECT_FALSE(pack.Exists("Ａア.png"));
    // An entry inside an archive has no file of its own on the disk, so its path is empty.
    EXPECT_EQ(pack.GetEntryPath("aア.png"), "");
    EXPECT_TRUE(pack.IsReadOnly("aア.png"));
}

TEST(Pack, TheMethodByName)
{
    // What follows the last dot decides, in either case of letters: "a.b.avi" counts as avi. A
    // name without a dot, or with nothing after it, gets Zlib.
    const struct
    {
        const char* name;
        PackMethod method;
    } cases[] = {
        {"voice.OGG", PackMethod::Stored}, {"image.png", PackMethod::Stored}, {"a.b.avi", PackMethod::Stored},
        {"script.bin", PackMethod::Zlib},  {"image.jpg", PackMethod::Zlib},   {"ogg", PackMethod::Zlib},
        {"ogg.", PackMethod::Zlib},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetMethodByName(c.name), c.method) << c.name;
}

TEST(Pack, WhatComesFirstWins)
{
    const TempFolder folder;
    CPack pack;
    const Bytes first = sampledata::MakeArchive({{"a.txt", "1"}}, PackMethod::Stored);
    const Bytes second = sampledata::MakeArchive({{"A.txt", "2"}, {"b", "2"}}, PackMethod::Slide);
    ASSERT_TRUE(pack.Open(folder.Write("1.pac", first)));
    // A second Open() adds to the first. A.txt here is the same name as a.txt, so the earlier
    // archive hides it, while b is still found.
    ASSERT_TRUE(pack.Open(folder.Write("2.pac", second)));
    EXPECT_EQ(ReadEntry(pack, "a.txt"), "1");
    EXPECT_EQ(ReadEntry(pack, "b"), "2");

    // Folders in the order of their names, whatever the disk says; links that lead back up end.
    folder.Write("f/b/x", "second");
    folder.Write("f/A/x", "first");
    folder.Write("f/.hidden/y", "");
    // The link leads from f/b back to f, a circle that the search through the folders must leave.
    std::filesystem::create_directory_symlink("..", folder / "f/b/up");
    pack.Reset();
    EXPECT_FALSE(pack.Exists("b"));
    // The folder on disk is "f", so its case does not matter either.
    ASSERT_TRUE(pack.OpenFolder(folder / "F"));
    EXPECT_EQ(ReadEntry(pack, "X"), "first");
    EXPECT_FALSE(pack.Exists("y"));
    EXPECT_EQ(host::ToDiskPath(pack.GetEntryPath("x")), folder / "f/A/x");
}

TEST(Pack, TheProgramsOwnSettingsComeFirst)
{
    const TempFolder folder;
    const std::string own = CPack::GetModuleBaseName();
    EXPECT_EQ(own, "test_engine_platform");
    const auto before = std::filesystem::current_path();
    // The names below have no folder in front, so they are looked up in the current one. It
    // belongs to the whole process and is set back at the end.
    std::filesystem::current_path(folder / "");
    const auto open = [](const char* name) {
        CPack pack;
        return pack.Open(name) ? ReadEntry(pack, "a") : "(none)";
    };
    const auto openFolder = [](const char* name) {
        CPack pack;
        return pack.OpenFolder(name) ? ReadEntry(pack, "a") : "(none)";
    };
    folder.Write("Config.pac", sampledata::MakeArchive({{"a", "settings"}}, PackMethod::Zlib));
    folder.Write("Config/a", "settings");
    // Differs from the program's name only in case, and must not be taken for its own folder.
    folder.Write("TEST_engine_platform/a", "some other folder");
    EXPECT_EQ(open("Config.pac"), "settings");
    EXPECT_EQ(openFolder("Config"), "settings");
    folder.Write(own + ".pac", sampledata::MakeArchive({{"a", "own"}}, PackMethod::Zlib));
    folder.Write(own + "/a", "own");
    // The same name as before now gives the program's own archive, without any change in the call.
    // Only the exact spelling "Config.pac" is redirected, so "config.pac" still opens the settings
    // file.
    EXPECT_EQ(open("Config.pac"), "own");
    EXPECT_EQ(open("config.pac"), "settings");
    EXPECT_EQ(openFolder("Config"), "own");
    std::filesystem::current_path(before);
}

TEST(Pack, InPlaceReadingStaysInsideTheEntry)
{
    const TempFolder folder;
    CPack pack;
    const Bytes archive = sampledata::MakeArchive({{"a", "123"}, {"b", "456"}}, PackMethod::Stored);
    ASSERT_TRUE(pack.Open(folder.Write("a.pac", archive)));
    CFile file;
    ASSERT_TRUE(file.OpenFromPack(&pack, "a", host::OpenMode::Read, true));
    EXPECT_EQ(file.GetPosition(), 0u);
    char bytes[8];
    // Entry b lies in the same archive, but a read of 8 bytes stops after the 3 of a.
    EXPECT_EQ(file.Read(bytes, 8), 3u);
    EXPECT_EQ(file.Read(bytes, 8), 0u);
    file.Seek(-1, CFile::Origin::End);
    EXPECT_EQ(file.ReadByte(), '3');
    // Goes to the first byte of the entry, not to the archive's bytes ahead of it.
    file.Seek(-100, CFile::Origin::End);
    EXPECT_EQ(file.ReadByte(), '1');
}

// A game that is built anew while it runs.
TEST(Pack, AnOpenArchiveStaysWhenAnotherTakesItsPlace)
{
    const TempFolder folder;
    const Bytes first = sampledata::MakeArchive({{"a", "old"}, {"b", "older"}}, PackMethod::Stored);
    const Bytes second = sampledata::MakeArchive({{"longer", "new"}, {"a", "newer"}}, PackMethod::Stored);
    CPack pack;
    ASSERT_TRUE(pack.Open(folder.Write("a.pac", first)));
    // The new file takes over the name, while the open pack goes on reading the old one. The
    // contents have other lengths, so mixing the old table with the new bytes would show.
    std::filesystem::rename(folder.Write("b.pac", second), folder / "a.pac");
    EXPECT_EQ(ReadEntry(pack, "a"), "old");
    EXPECT_EQ(ReadEntry(pack, "b", true), "older");
    // Only opening the path again brings in the new archive.
    pack.Reset();
    ASSERT_TRUE(pack.Open(folder / "a.pac"));
    EXPECT_EQ(ReadEntry(pack, "a"), "newer");
}

TEST(Pack, ManyThreadsReadAtTheSameTime)
{
    const TempFolder folder;
    const Entries entries = MakeEntries();
    for (const PackMethod method : {PackMethod::Slide, PackMethod::Huffman})
    {
        CPack pack;
        ASSERT_TRUE(pack.Open(folder.Write("a.pac", sampledata::MakeArchive(entries, method))));
        std::atomic<int> good = 0;
        {
            // The threads are joined when this scope ends, so the count below is final and the
            // pack outlives its readers.
            std::vector<std::jthread> readers;
            for (int i = 0; i < 4; ++i)
            {
                readers.emplace_back([&] {
                    for (int round = 0; round < 5; ++round)
                        for (const auto& [name, bytes] : entries)
                            good += ReadEntry(pack, name) == bytes;
                });
            }
        }
        EXPECT_EQ(good, 4 * 5 * static_cast<int>(entries.size()));
    }
}

TEST(Pack, DamagedArchivesAndEntries)
{
    const TempFolder folder;
    const Bytes good = sampledata::MakeArchive({{"a", Bytes(1000, 'x')}}, PackMethod::Zlib);
    const auto opens = [&folder](Bytes bytes) {
        CPack pack;
        return pack.Open(folder.Write("a.pac", bytes));
    };
    EXPECT_TRUE(opens(good));
    EXPECT_FALSE(opens(""));
    EXPECT_FALSE(opens("PAC"));
    EXPECT_FALSE(opens("XAC" + good.substr(3)));
    // One byte less and the last entry reaches beyond the file, which is found on opening and not
    // only on reading.
    EXPECT_FALSE(opens(good.substr(0, good.size() - 1)));
    Bytes many = good;
    many[6] = 1; // 65537 entries
    EXPECT_FALSE(opens(many));
    Bytes method = good;
    method[8] = 6;
    EXPECT_FALSE(opens(method));

    Bytes broken = good;
    // All bits of one byte are turned over. The archive still opens and a is still found, so the
    // damage shows only when the entry is read.
    broken[20] = static_cast<char>(~broken[20]);
    CPack pack;
    ASSERT_TRUE(pack.Open(folder.Write("a.pac", broken)));
    EXPECT_EQ(ReadEntry(pack, "a"), "(none)");

    // An entry that claims to be huge costs nothing.
    PACKENTRY huge = *pack.FindEntry("a");
    // Almost 4 GiB for an entry of 1000 bytes. It is refused both as a zlib entry and as a stored
    // one.
    huge.m_nSize = 0xFFFFFFF0;
    EXPECT_EQ(pack.ReadEntry(huge), nullptr);
    huge.m_nMethod = PackMethod::Stored;
    EXPECT_EQ(pack.ReadEntry(huge), nullptr);
}

// Streams written by hand after the rules of the formats.
TEST(Slide, ReferencesReachIntoTheZerosBeforeTheStart)
{
    // Literal 'a'; 5 bytes from the place before the first (zero, then 'a' and what was just written); 'b'.
    const std::uint8_t packed[] = {0b101, 'a', 0xED, 0xF2, 'b'};
    // The 9s show how far the decoder writes: seven bytes, and the last three places stay.
    std::uint8_t bytes[10] = {9, 9, 9, 9, 9, 9, 9, 9, 9, 9};
    // The reference overlaps its own output, so it has to be copied one byte at a time: 0 from
    // before the start, the literal a, then the 0 and a just written, and 0 again.
    EXPECT_EQ(CSlide().Decode(bytes, packed), 7u);
    const std::uint8_t expected[10] = {'a', 0, 'a', 0, 'a', 0, 'b', 9, 9, 9};
    EXPECT_TRUE(std::equal(bytes, bytes + 10, expected));

    // With room for three bytes, decoding stops in the middle of the reference and returns 3.
    EXPECT_EQ(CSlide().Decode({bytes, 3}, packed), 3u);
    EXPECT_EQ(bytes[3], 0); // not written again
}

TEST(Huffman, ReadsATreeAndItsCodes)
{
    // Node, leaf 'a', node, leaf 'b', leaf 'c'; then a b c b = 0 10 11 10.
    // 1 0 01100001 1 0 01100010 0 01100011 0 10 11 10
    const std::uint8_t packed[] = {0b10011000, 0b01100110, 0b00100011, 0b00011010, 0b11100000};
    std::uint8_t bytes[4];
    // The tree takes 29 bits and the codes 7, which leaves 4 zero bits of padding. Each could be
    // read as an a, so the size of the destination has to end the decoding.
    EXPECT_EQ(CHuffman().Decode(bytes, packed), 4u);
    EXPECT_EQ(std::string(bytes, bytes + 4), "abcb");

    // The tree is a single leaf without a branch to choose, so the destination is simply filled
    // with a.
    const std::uint8_t single[] = {0b00110000, 0b10000000};
    EXPECT_EQ(CHuffman().Decode(bytes, single), 4u);
    EXPECT_EQ(std::string(bytes, bytes + 4), "aaaa");

    std::uint8_t more[100];
    // The stream cannot fill 100 bytes. The result is then 0, not the number of bytes decoded so
    // far.
    EXPECT_EQ(CHuffman().Decode(more, packed), 0u);
}
