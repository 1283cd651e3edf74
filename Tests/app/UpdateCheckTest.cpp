/*
 * Checks how versions are compared and what the update check does with the answers of a local web
 * server. A test fills g_systemData, queues what the player does in the dialogs and runs the
 * check. Then it looks at the requests, the messages, the file list in the temporary folder and
 * the arguments that a small script in place of the update program has noted. The system data, the
 * environment and the list of answered messages are global, so the fixture sets them up and clears
 * up after each test.
 */
#include "app/UpdateCheck.h"

#include "app/VersionString.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "WebServer.h"
#include "engine/platform/file/Paths.h"
#include "host/Paths.h"
#include "host/dialog/Desktop.h"
#include "host/dialog/DialogWindow.h"
#include "host/dialog/Dialogs.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <gmock/gmock.h>

#include <chrono>
#include <fcntl.h>
#include <iterator>
#include <sys/file.h>
#include <unistd.h>

namespace
{

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* kNoNetwork = "ネットワーク接続時にエラーが発生しました";

// A file that does not exist gives an empty string, which the tests use as the sign that nothing
// was written.
std::string ReadFile(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
}

// A game of version 1.2.
class UpdateCheckTest : public GameFixture
{
protected:
    UpdateCheckTest()
    {
        // Waits until no other test process holds the lock, and must come before anything touches
        // kProgram. The descriptor closes on exec, so a program started by the check cannot
        // inherit the lock and keep it.
        flock(m_programFolder, LOCK_EX);
        g_systemData.offerUpdates = 1;
        g_systemData.titleId = "Test";
        g_systemData.version = "1.2";
        g_systemData.updateFailure = "だめでした。<a href=\"https://example.org/help\">ここ</a>へ。";
        // Sends the file list, and the notes of the started script, into this test's own folder.
        setenv("TMPDIR", (folder / ".").c_str(), 1);
    }
    ~UpdateCheckTest() override
    {
        unsetenv("TMPDIR");
        // Has to happen before the descriptor is closed, since closing it gives the lock to the
        // next test process.
        fs::remove(kProgram);
        close(m_programFolder);
        host::TakeAnsweredMessages();
    }

    // A program that notes its arguments in the file "started".
    static void AddProgram(const std::string& path)
    {
        std::ofstream(path) << "#!/bin/sh\necho \"$@\" >\"$TMPDIR/started\"\n";
        fs::permissions(path, fs::perms::owner_all);
    }

    // The program runs beside the test, so this waits up to five seconds. It waits for content,
    // because the shell creates the file before echo fills it. Deleting the file lets the next
    // start be told from this one.
    std::string GetStarted() const
    {
        const std::string path = folder / "started";
        for (int i = 0; i < 500 && ReadFile(path).empty(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        const std::string arguments = ReadFile(path);
        fs::remove(path);
        return arguments;
    }

    // The actions are queued first because RunUpdateCheck returns only when its dialogs are
    // closed. It gives true if the update program was started, and false if the player declined or
    // the start failed.
    bool Check(std::initializer_list<const char*> actions = {})
    {
        for (const char* action : actions)
            host::ActInNextDialog(action);
        return RunUpdateCheck();
    }

    std::string GetFileList() const { return ReadFile(folder / "__NovamendFileList.tmp"); }

    const std::string kProgram = host::ToDiskPath(GetProgramFolder()) + "/Novamend.exe";
    TempFolder folder;

private:
    // The same for all tests that run side by side: one at a time may have an update program there, or none.
    const int m_programFolder = open(host::ToDiskPath(GetProgramFolder()).c_str(), O_RDONLY | O_CLOEXEC);
};

TEST(VersionString, ComparesNumberByNumber)
{
    const auto isOlder = [](const char* a, const char* b) {
        return IsOlderVersion(CVersionString(a), CVersionString(b));
    };
    // Parts are compared as numbers, so 2 is older than 10, and a number beyond 64 bits still
    // counts as large. Text that is not a version, such as "1..2" or "1.2b", is older than any
    // proper version here.
    for (const auto& [older, newer] : {std::pair{"1.2", "1.10"},
                                       {"1.0", "1.0.1"},
                                       {"1.9.9", "2"},
                                       {"1", "99999999999999999999999"},
                                       {"", "0"},
                                       {"1..2", "1"},
                                       {".1", "1"},
                                       {"1.2b", "1"},
                                       {" 1", "1"},
                                       {"-1", "1"}})
    {
        EXPECT_TRUE(isOlder(older, newer)) << older << ' ' << newer;
        EXPECT_FALSE(isOlder(newer, older)) << older << ' ' << newer;
    }
    // Neither is older, so they are equal: a missing part counts as zero, and a dot at the end
    // does no harm.
    EXPECT_FALSE(isOlder("1.2", "1.2.0."));
    EXPECT_FALSE(isOlder("1.2.0.", "1.2"));
}

TEST_F(UpdateCheckTest, OffersANewerVersionAndStartsTheUpdateProgram)
{
    WebServer server({{"/new", WebServer::Ok("1.2.1\r\n\r\nhttp://host/a.pac\r\n/no.txt\r\n")}});
    // The server does not know /old, and the first address is empty, so the check must go on to
    // the third.
    g_systemData.updateUrls[1] = server.Url("/old");
    g_systemData.updateUrls[2] = server.Url("/new");
    AddProgram(kProgram);
    folder.Write("elsewhere", "precious");
    // The list must replace the link and not be written through it, or it would overwrite the file
    // called elsewhere.
    fs::create_symlink(folder / "elsewhere", folder / "__NovamendFileList.tmp");

    EXPECT_TRUE(Check({"click 1"}));
    // The version, the blank line and the text file are left out of the list.
    EXPECT_EQ(GetFileList(), "http://host/a.pac\r\n");
    EXPECT_EQ(ReadFile(folder / "elsewhere"), "precious");
    EXPECT_NE(server.GetRequests()[0].find("\r\nUser-Agent: Vostrel_Novamend for Test (1.2) @Checker\r\n"),
              std::string::npos);
    EXPECT_EQ(GetStarted(), "-n" + host::ToDiskPath(host::GetProgramPath()) + "\n");
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
}

TEST_F(UpdateCheckTest, ShowsTheReleaseNotesAndLeavesThePlayerTheChoice)
{
    WebServer server({{"/notes.txt", WebServer::Ok("灯りが明るくなりました\n波が静かになりました")}});
    // Names two texts besides the archive. The first is shown as the notes, the second is never
    // fetched, and neither gets into the file list.
    WebServer news({{"/", WebServer::Ok("2\na.pac\n" + server.Url("/notes.txt") + "\n" + server.Url("/more.txt"))}});
    g_systemData.updateUrls[0] = news.Url("/");
    // Copying to the clipboard is how the test reads the text in the dialog. The last click
    // declines, yet the list has been written by then.
    EXPECT_FALSE(Check({"press Ctrl+A", "press Ctrl+C", "click 2"}));
    EXPECT_EQ(host::GetClipboardText(), "灯りが明るくなりました\n波が静かになりました");
    EXPECT_EQ(server.GetRequests().size(), 1u) << "one text is enough";
    EXPECT_EQ(GetFileList(), "a.pac\r\n");
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
}

TEST_F(UpdateCheckTest, AsksNobodyWithoutAddressesOrANewerVersion)
{
    EXPECT_FALSE(AskUpdateCheck());
    EXPECT_FALSE(Check());

    // 1.2.0 equals the game's 1.2, so there is nothing to offer.
    WebServer server({{"/", WebServer::Ok("1.2.0\nhttp://host/a.pac")}});
    g_systemData.updateUrls[7] = server.Url("/");
    EXPECT_FALSE(Check());
    g_systemData.offerUpdates = 0;
    EXPECT_FALSE(Check());
    // The one request belongs to the check before offerUpdates was switched off.
    EXPECT_EQ(server.GetRequests().size(), 1u);
    EXPECT_EQ(GetFileList(), "");
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
}

TEST_F(UpdateCheckTest, AsksThePlayerOnce)
{
    g_systemData.updateUrls[0] = "http://host/";
    g_systemData.updateQuestion = "調べますか？";
    g_settings.autoUpdate = 0;
    host::AnswerNextMessageBox(host::Answer::Yes);
    EXPECT_TRUE(AskUpdateCheck());
    EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre("調べますか？"));
    // Consent given earlier means no further question, and the result is false.
    g_settings.autoUpdate = 1;
    EXPECT_FALSE(AskUpdateCheck());
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
}

TEST_F(UpdateCheckTest, BadAnswersLeadToTheFailureDialog)
{
    // The huge answer starts with 9, which would be a newer version, so it is its five megabytes
    // that make it fail. The redirect to a local file must not be followed.
    WebServer server({{"/page", WebServer::Ok("<html>1.3</html>")},
                      {"/empty", WebServer::Ok("")},
                      {"/huge", WebServer::Ok("9" + std::string(5 << 20, '\n'))},
                      {"/file", "HTTP/1.0 302 Found\r\nLocation: file:///etc/debian_version\r\n\r\n"}});
    for (const char* path : {"/page", "/empty", "/huge", "/file", "/missing"})
    {
        g_systemData.updateUrls[0] = server.Url(path);
        EXPECT_FALSE(Check({"press Return"})) << path;
        EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(kNoNetwork)) << path;
    }
}

TEST_F(UpdateCheckTest, TheFailureDialogLeadsToHelp)
{
    // Copied at once, since setenv may invalidate what getenv returned.
    const std::string path = std::getenv("PATH");
    AddProgram(folder / "xdg-open");
    // The script comes first in the search path, so it is started in place of the real xdg-open.
    setenv("PATH", (folder / ":" + path).c_str(), 1);
    g_systemData.updateUrls[3] = "http://127.0.0.1:1/updates/version";
    // A link is found whatever the case of its tag and whichever attributes stand before the
    // address. Without a link, help is the root of the update address, so "/updates/version" is
    // cut off.
    for (const auto& [text, address] :
         {std::pair{"<A target=\"_blank\" href=\"https://example.org/help?a=1&b=2\">助け</A>はここです",
                    "https://example.org/help?a=1&b=2\n"},
          {"助けを<求める>", "http://127.0.0.1:1\n"}})
    {
        g_systemData.updateFailure = text;
        EXPECT_FALSE(Check({"click 1024", "press Esc"}));
        EXPECT_EQ(GetStarted(), address);
    }
    // An address that is not on the web must not be opened.
    g_systemData.updateFailure = "<a href=\"file:///etc/passwd\">助け</a>";
    EXPECT_FALSE(Check({"click 1024", "press Esc"}));
    setenv("PATH", path.c_str(), 1);
    EXPECT_FALSE(fs::exists(folder / "started"));
}

TEST_F(UpdateCheckTest, SaysWhenTheFileListCannotBeWrittenOrTheProgramIsMissing)
{
    WebServer server({{"/", WebServer::Ok("2\nhttp://host/a.pac")}});
    g_systemData.updateUrls[0] = server.Url("/");
    EXPECT_FALSE(Check({"click 1", "press Return"})) << "there is no update program";
    fs::remove(folder / "__NovamendFileList.tmp");
    // A folder with something in it can be neither overwritten nor simply deleted, so the list
    // cannot be created.
    fs::create_directories(folder / "__NovamendFileList.tmp/x");
    EXPECT_FALSE(Check({"press Return"}));
    // The one message is that of the second check; the missing program was reported in a dialog.
    EXPECT_THAT(host::TakeAnsweredMessages(),
                ElementsAre("一時ファイル作成時にエラーが発生しました\nTMP環境変数をご確認ください"));
}

} // namespace
