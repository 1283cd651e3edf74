/*
 * Checks that a named lock holds between processes, and that programs can be run to their end or
 * started with their arguments unchanged. The lock test needs a second process, so it forks one
 * and talks to it through a pipe.
 */
#include "host/Process.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

TEST(NamedLock, OneHolderAtATimeUntilItEnds)
{
    const std::string name = "Vostrel 試験/" + std::to_string(getpid());
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t other = fork();
    if (other == 0)
    {
        host::NamedLock lock;
        // The answer goes through the pipe after the attempt, so the parent cannot try the lock
        // first. The child then keeps it until it is killed.
        const char isHeld = lock.Acquire(name) ? 1 : 0;
        if (write(ready[1], &isHeld, 1) == 1)
            pause();
        _exit(0);
    }
    char isHeld = 0;
    ASSERT_EQ(read(ready[0], &isHeld, 1), 1);
    EXPECT_EQ(isHeld, 1);

    host::NamedLock lock;
    EXPECT_FALSE(lock.Acquire(name));
    EXPECT_TRUE(host::NamedLock().Acquire(name + " Brightgate"));
    // SIGKILL lets no destructor run, so the lock has to come free through the end of the process
    // alone. waitpid makes sure that this end has come before the next attempt.
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    EXPECT_TRUE(lock.Acquire(name));
    lock.Release();
    EXPECT_TRUE(host::NamedLock().Acquire(name));
}

TEST(RunProgram, WaitsForTheEnd)
{
    EXPECT_FALSE(host::RunProgram("./no such program", {}));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(host::RunProgram("sleep", {"0.05"}));
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(50));
}

TEST(StartProgram, HandsArgumentsOverAsTheyAre)
{
    EXPECT_FALSE(host::StartProgram("./no such program", {}));

    // A shell would take this name apart at the blank, the semicolon, the $( ) and the quote.
    const auto file = std::filesystem::temp_directory_path() / ("a b; $(echo c) \"" + std::to_string(getpid()));
    // cp copies its own command line, in which a zero byte ends each argument.
    ASSERT_TRUE(host::StartProgram("cp", {"/proc/self/cmdline", file.string()}));
    std::string got;
    // Nothing waits for the started program, so its file is polled for up to 500 * 10 ms = 5 s.
    for (int i = 0; i < 500 && got.empty(); ++i)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::ifstream stream(file);
        got.assign(std::istreambuf_iterator(stream), {});
    }
    std::filesystem::remove(file);
    // The length is given because the literal holds zero bytes: 3 for cp and 19 for the path, both
    // with their zero.
    EXPECT_EQ(got, std::string("cp\0/proc/self/cmdline\0", 22) + file.string() + '\0');
}
