/*
 * Binds a few commands to functions that write a line into g_scriptLog, and compiles script texts
 * into a folder that m_pack opens. A test compiles, loads and executes, then compares the log. The
 * command table is filled once for the process, while log and folder start empty with each
 * fixture.
 */
#include "engine/script/ScriptFixture.h"

#include "engine/script/CommandTable.h"

#include <fstream>

namespace
{

void Log(const std::string& line)
{
    g_scriptLog.push_back(line);
}

void Message(int character, int row, const std::string& name, const std::string& text)
{
    Log("Message " + std::to_string(character) + " " + std::to_string(row) + " " + name + ": " + text);
}

void AddMessage(const std::string& text)
{
    Log(text);
}

void SetChoiceEnabled(int index, const std::string& text, bool disabled)
{
    Log("choice " + std::to_string(index) + " " + text + (disabled ? " (disabled)" : ""));
}

int Select(int first, bool cancel, bool autosave, int timeLimit)
{
    Log("select " + std::to_string(first) + std::to_string(cancel) + std::to_string(autosave) +
        std::to_string(timeLimit));
    // A time limit gives -2 and none gives 1, so the script's own arguments decide which way it
    // goes.
    return timeLimit > 0 ? -2 : 1;
}

int Random(int count)
{
    Log("random " + std::to_string(count));
    return count - 1;
}

std::string StrMid(const std::string& text, int start, int count)
{
    Log("middle of " + text);
    return text.substr(start, count);
}

// Acts only the second time.
void CrossFade(CScript& script, int time, bool)
{
    // Shared by all scripts and tests of the process, so calls must come in pairs; an odd one
    // would swap "not yet" and "fade" for whoever comes next.
    static bool busy = false;
    busy = !busy;
    Log((busy ? "not yet " : "fade ") + std::to_string(time));
    if (busy)
        script.RetryCommand();
}

void BindCommands()
{
    // AddCommands throws for a number that is bound already, so the list may be added only once
    // although each fixture calls this.
    static const bool once = [] {
        AddCommands({
            {4, Random},
            {88, SetChoiceEnabled},
            {89, Select},
            {95, Message},
            {96, AddMessage},
            {132, CrossFade},
            {440, StrMid, StrMid},
        });
        return true;
    }();
    static_cast<void>(once);
}

} // namespace

ScriptFixture::ScriptFixture()
    : m_folder(std::filesystem::path(testing::TempDir()) /
               testing::UnitTest::GetInstance()->current_test_info()->name())
{
    BindCommands();
    g_scriptLog.clear();
    // A folder left by an earlier run may still hold scripts of the same test.
    std::filesystem::remove_all(m_folder);
    std::filesystem::create_directories(m_folder);
}

void ScriptFixture::Compile(std::vector<sampledata::ScriptSource> sources, const sampledata::ScriptWorld& world)
{
    for (sampledata::ScriptSource& source : sources)
        source.text = host::ToUtf8(source.text);
    for (const auto& [name, bytes] : sampledata::CompileScripts(sources, world))
        Write(name, bytes);
}

void ScriptFixture::Write(const std::string& name, const std::vector<std::uint8_t>& bytes)
{
    std::ofstream file(m_folder / name, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    file.close();
    m_pack.Reset();
    ASSERT_TRUE(m_pack.OpenFolder(m_folder.string()));
}

std::vector<std::string> ScriptFixture::Run(const std::string& source)
{
    Compile({{"Test.txt", source}});
    CScript script;
    EXPECT_TRUE(script.Load("Test.bin", &m_pack));
    g_scriptLog.clear();
    RunToEnd(script);
    return g_scriptLog;
}

void ScriptFixture::RunToEnd(CScript& script)
{
    // Execute gives true as long as there is more to do, so a script with an endless loop never
    // leaves here.
    while (script.Execute())
    {
    }
}
