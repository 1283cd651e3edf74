/*
 * Starts other programs, keeps names locked between processes and measures how the calling thread
 * fares. A NamedLock is an flock on a file in a folder of the user, held as long as its descriptor
 * m_file is open; -1 means that nothing is held. StartProgram and RunProgram share Start and
 * differ in who waits for the child: a detached thread or the caller.
 */
#include "host/Process.h"

#include "host/Text.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <spawn.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

extern char** environ;

namespace host
{
namespace
{

constexpr std::chrono::seconds kTimeToEnd{4};
constexpr std::chrono::milliseconds kBetweenLooks{50};

// Names of locks may hold anything; file names may not. Every user has locks of their own.
int OpenLockFile(const std::string& name)
{
    std::string file = "/" + ToUtf8(name) + ".lock";
    // The first slash parts folder and name and must stay: "a/b" becomes "/a_b.lock".
    std::replace(file.begin() + 1, file.end(), '/', '_');

    const std::string fallback = "/tmp/emberquill-" + std::to_string(getuid());
    mkdir(fallback.c_str(), 0700);
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    // O_CLOEXEC matters here: a started program that inherited the descriptor would keep the lock
    // after its holder has ended.
    for (const std::string& folder : {std::string(runtime ? runtime : ""), fallback})
        if (!folder.empty())
            if (const int opened = open((folder + file).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
                opened >= 0)
                return opened;
    return -1;
}

// 0 when it cannot be started.
pid_t Start(const std::string& program, const std::vector<std::string>& arguments)
{
    std::vector<char*> texts{const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments)
        texts.push_back(const_cast<char*>(argument.c_str()));
    // posix_spawnp finds the end of the arguments by this null.
    texts.push_back(nullptr);

    pid_t child = 0;
    return posix_spawnp(&child, texts[0], nullptr, nullptr, texts.data(), environ) == 0 ? child : 0;
}

void ForgetAtEnd(pid_t child)
{
    // An ended child stays in the process table until somebody waits for it.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
}

} // namespace

NamedLock::~NamedLock()
{
    Release();
}

NamedLock::NamedLock(NamedLock&& other) noexcept : m_file(std::exchange(other.m_file, -1)) {}

NamedLock& NamedLock::operator=(NamedLock&& other) noexcept
{
    // What this lock held goes to the other one and is released with it, not at once.
    std::swap(m_file, other.m_file);
    return *this;
}

bool NamedLock::Acquire(const std::string& name)
{
    // Must come first: flock sees two openings of one file as rivals even within a process, so
    // taking the same name again would fail.
    Release();
    m_file = OpenLockFile(name);
    // Without a lock file m_file stays -1: the result is true, yet IsHeld() says false.
    if (m_file >= 0 && flock(m_file, LOCK_EX | LOCK_NB) != 0)
    {
        Release();
        return false;
    }
    return true;
}

bool NamedLock::Await(const std::string& name)
{
    const auto end = std::chrono::steady_clock::now() + kTimeToEnd;
    // Tries at least once, then about every 50 ms.
    while (!Acquire(name))
    {
        if (std::chrono::steady_clock::now() >= end)
            return false;
        std::this_thread::sleep_for(kBetweenLooks);
    }
    return true;
}

void NamedLock::Release()
{
    // Closing the descriptor ends the lock; the file itself stays on the disk.
    if (m_file >= 0)
        close(std::exchange(m_file, -1));
}

bool StartProgram(const std::string& program, const std::vector<std::string>& arguments)
{
    const pid_t child = Start(program, arguments);
    if (child != 0)
        ForgetAtEnd(child);
    return child != 0;
}

bool RunProgram(const std::string& program, const std::vector<std::string>& arguments)
{
    const pid_t child = Start(program, arguments);
    // A signal can interrupt the wait before the child has ended.
    while (child != 0 && waitpid(child, nullptr, 0) < 0 && errno == EINTR)
        ;
    return child != 0;
}

long CountPageFaults()
{
    rusage usage{};
    getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_minflt;
}

double GetQueuedMilliseconds()
{
    double worked = 0;
    double queued = 0;
    // The second number is the time spent waiting for a processor: 2500000 gives 2.5. If the file
    // cannot be read, both stay 0.
    std::ifstream("/proc/thread-self/schedstat") >> worked >> queued; // nanoseconds
    return queued / 1e6;
}

} // namespace host
