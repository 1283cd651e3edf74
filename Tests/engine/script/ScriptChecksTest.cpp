/*
 * Builds a small sample folder around one script, lets the sample tool write it and compares the
 * complaint, which names file and line, or expects an empty text when the tool takes the script.
 */
#include "TempFolder.h"
#include "host/Text.h"
#include "sampledata/script/ScriptStep.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <string>
#include <utility>

namespace
{

// What the sample tool says to one script (UTF-8) beside the sample's tables; empty when it takes it.
std::string GetComplaint(const std::string& script)
try
{
    const TempFolder folder;
    // The tables are linked from Sample/Tables below the working directory, so the tests have to
    // start in the folder that holds Sample.
    std::filesystem::create_directory_symlink(std::filesystem::absolute("Sample/Tables"), folder / "Tables");
    folder.Write("Scripts/Test.txt", script);
    sampledata::Content content;
    // The one sprite and the one voice that the scripts below may name without a complaint.
    content.Add(sampledata::archive::kSprite, "Gull.spm", "-");
    content.Add(sampledata::archive::kSound, "Soriha_001.ogg", "-");
    sampledata::WriteScripts(sampledata::Sources(folder / ""), content);
    content.Write(folder / "game");
    content.CheckRequired();
    return "";
}
catch (const std::runtime_error& error)
{
    return error.what();
}

std::string Repeat(const std::string& text, int count)
{
    return count == 0 ? "" : text + Repeat(text, count - 1);
}

TEST(ScriptChecks, TheToolNamesWhatAPlayerWouldStumbleOver)
{
    // A window takes 4 lines of 31 characters, 124 in all. Behind an opening bracket the other
    // three lines lose one place: 31 + 3 * 30 = 121, which is the bracket, 119 characters and the
    // closing one. Of each "@w0010@rあ@いいいい@" just the あ counts, so 124 of them fit.
    const std::string line = Repeat("あ", 31);
    const std::pair<std::string, std::string> cases[] = {
        {"Jump(\"Test\")\nCreateObjectAnime(1, \"Gull.spm\")\nソリハ「@vSoriha_001はい」", ""},
        {"FileExists(\"Anything.txt\")", ""},
        {"Wait(1)\nJump(\"Tset\")", "Test.txt:2: nobody makes Tset"},
        {"CreateObjectAnime(1, \"Gul.spm\")", "Test.txt:1: nobody makes Gul.spm"},
        {"ソリハ「@vSoriha_002はい」", "Test.txt:1: nobody makes Soriha_002"},
        {"看板には「休み」とある。", ""},
        {Repeat(line, 4), ""},
        {Repeat("@w0010@rあ@いいいい@", 31 * 4), ""},
        {Repeat(line, 4) + "あ", "Test.txt:1: the message runs out of its window"},
        {"「" + Repeat("あ", 119) + "」", ""}, // its lines hang behind the bracket
        {"「" + Repeat("あ", 120) + "」", "Test.txt:1: the message runs out of its window"},
        {"あ\nい\nう\nえ\nお", "Test.txt:1: the message runs out of its window"},
        {"@s4040" + Repeat(line, 2) + "あ", "Test.txt:1: the message runs out of its window"},
    };
    for (const auto& [script, complaint] : cases)
        EXPECT_EQ(GetComplaint(host::ToUtf8(script)), complaint) << host::ToUtf8(script);
}

TEST(ScriptChecks, AByteOrderMarkIsPassedOverAndAnEmojiIsBlamedOnItsLine)
{
    EXPECT_EQ(GetComplaint("\xEF\xBB\xBFmarker 1\n    Wait(1)"), "");
    // The emoji stands in the second line of one message, and the complaint names that line, not
    // the first.
    const std::string paragraph = host::ToUtf8("あ\nい") + "\xF0\x9F\x98\x80\n" + host::ToUtf8("う");
    EXPECT_THAT(GetComplaint(paragraph), testing::StartsWith("Test.txt:2: no CP932 form"));
}

} // namespace
