#include "state/UserFiles.h"

#include "TempFolder.h"

#include <csignal>
#include <functional>
#include <iterator>

#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

std::string ReadAll(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
}

std::vector<std::uint8_t> Repeat(char c)
{
    return std::vector<std::uint8_t>(20000, c);
}

// Runs `action` in a process of its own and kills it before its n-th call of the system. False when it
// was through before.
bool RunAndKill(int n, const std::function<void()>& action)
{
    const pid_t child = fork();
    if (child == 0)
    {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        action();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    for (int stops = 0; WIFSTOPPED(status); ++stops)
    {
        if (stops == 2 * n) // a call stops twice: before and after
        {
            kill(child, SIGKILL);
            waitpid(child, &status, 0);
            return true;
        }
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    return false;
}

} // namespace

TEST(UserFiles, AKilledWriteLeavesTheOldFileOrTheNewOne)
{
    const TempFolder folder;
    const std::string path = folder / "Save/Config.dat";
    const std::string before(20000, 'o');
    const std::string after(20000, 'n');
    int old = 0;
    int fresh = 0;
    bool killed = true;
    for (int n = 0; killed; ++n)
    {
        ASSERT_TRUE(WriteFileSafely(path, Repeat('o')));
        killed = RunAndKill(n, [&path] { WriteFileSafely(path, Repeat('n')); });
        const std::string content = ReadAll(path);
        ASSERT_TRUE(content == before || content == after) << "killed before call " << n;
        (content == before ? old : fresh) += 1;
    }
    EXPECT_GT(old, 5); // it was ended in the middle, and it did get through
    EXPECT_GT(fresh, 0);
}

TEST(UserFiles, AWriteThatFailsIsReportedAndLeavesTheOldFile)
{
    const TempFolder folder;
    const std::string path = folder / "Save/Config.dat";
    ASSERT_TRUE(WriteFileSafely(path, Repeat('o')));
    folder.Write("Save/Config.tmp/in the way", "");
    EXPECT_FALSE(WriteFileSafely(path, Repeat('n')));
    EXPECT_EQ(ReadAll(path).front(), 'o');
}
