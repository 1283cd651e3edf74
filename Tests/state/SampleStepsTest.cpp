/*
 * Runs the sample data builder on a small source folder and counts how often each step does its
 * work. Run gets the steps and a command line with the source and game folders, and the finished
 * archives are read back through CPack. The test is one sequence: each build starts from what the
 * builds before it left on disk, and the counters keep adding up.
 */
#include "sampledata/Steps.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "host/Paths.h"

#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <unistd.h>

namespace
{

namespace fs = std::filesystem;

int g_storyRuns = 0;
int g_soundRuns = 0;

void WriteStory(const sampledata::Sources& sources, sampledata::Content& content)
{
    ++g_storyRuns;
    for (const std::string& name : sources.List("Story", ".txt"))
        content.Add("Story", name.substr(6), sources.Read(name));
}

void WriteSound(const sampledata::Sources& sources, sampledata::Content& content)
{
    ++g_soundRuns;
    // The file is read when the entry is made and not here, so the sources must outlive this call.
    content.AddLater("Sound", "tune", [&sources] { return sources.Read("Sound/tune") + "!"; });
}

void WriteText(const fs::path& path, const std::string& text)
{
    fs::create_directories(path.parent_path());
    std::ofstream(path) << text;
    static int seconds = 0;
    // Every write gets a time a second further ahead than the one before. Changes in quick
    // succession thus differ in time, even when the length stays the same, as with "la" and "lo".
    // The stream is closed by then, so it cannot reset the time.
    fs::last_write_time(path, fs::file_time_type::clock::now() + std::chrono::seconds(++seconds));
}

std::string ReadEntry(const fs::path& archive, const std::string& name)
{
    CPack pack;
    pack.Open(host::FromDiskPath(archive));
    CFile file;
    if (!file.OpenFromPack(&pack, name))
        return "nothing";
    std::string text(file.GetSize(), '\0');
    file.Read(text.data(), static_cast<std::uint32_t>(text.size()));
    return text;
}

} // namespace

TEST(SampleSteps, OnlyAStepWithOtherSourcesRunsAgain)
{
    // The process number keeps test runs at the same time apart.
    const fs::path folder = fs::temp_directory_path() / ("steps" + std::to_string(getpid()));
    const fs::path samples = folder / "Sample";
    const fs::path game = folder / "game";
    WriteText(samples / "Story/one.txt", "one");
    WriteText(samples / "Sound/tune", "la");
    const sampledata::Step steps[] = {{"story", WriteStory}, {"sound", WriteSound}};
    const auto run = [&] {
        // Run takes writable arguments as main does, so these strings own the memory and live
        // until it returns.
        std::string words[] = {"sampledata", samples.string(), game.string()};
        char* arguments[] = {words[0].data(), words[1].data(), words[2].data()};
        return sampledata::Run(steps, 3, arguments);
    };

    ASSERT_EQ(run(), 0);
    // Nothing changed since the first build, so both counters must stay at 1.
    ASSERT_EQ(run(), 0);
    EXPECT_EQ(g_storyRuns, 1);
    EXPECT_EQ(g_soundRuns, 1);
    EXPECT_EQ(ReadEntry(game / "Story.pac", "one.txt"), "one");
    EXPECT_EQ(ReadEntry(game / "Sound.pac", "tune"), "la!");

    WriteText(samples / "Story/two.txt", "two"); // a new file of a folder that was listed
    WriteText(samples / "Sound/tune", "lo");     // read only when the sound was made
    ASSERT_EQ(run(), 0);
    EXPECT_EQ(ReadEntry(game / "Story.pac", "two.txt"), "two");
    EXPECT_EQ(ReadEntry(game / "Sound.pac", "tune"), "lo!");

    WriteText(samples / "Story/one.txt", "uno");
    ASSERT_EQ(run(), 0);
    EXPECT_EQ(ReadEntry(game / "Story.pac", "one.txt"), "uno");
    // Story ran for the first build, the new file and the changed one; sound only for the first
    // build and "lo".
    EXPECT_EQ(g_storyRuns, 3);
    EXPECT_EQ(g_soundRuns, 2);

    // A refused build leaves the game as it was, and keeps what was good for the next one.
    WriteText(samples / "Story/one.txt", "eins");
    // The sound step now lacks its source and fails the build, although the story step has already
    // run with "eins".
    fs::remove(samples / "Sound/tune");
    ASSERT_EQ(run(), 1);
    EXPECT_EQ(ReadEntry(game / "Story.pac", "one.txt"), "uno");
    EXPECT_EQ(g_storyRuns, 4);
    WriteText(samples / "Sound/tune", "li");
    ASSERT_EQ(run(), 0);
    EXPECT_EQ(ReadEntry(game / "Story.pac", "one.txt"), "eins");
    EXPECT_EQ(ReadEntry(game / "Sound.pac", "tune"), "li!");
    // Still 4: the story made during the refused build is used now without running the step again.
    EXPECT_EQ(g_storyRuns, 4);
    fs::remove_all(folder);
}
