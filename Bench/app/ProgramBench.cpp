// The finished program as a process of its own, with its libraries, playing recordings without a screen.

#include "RunningGame.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <thread>

#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

namespace fs = std::filesystem;

const fs::path kRoot = fs::current_path(); // before the game changes it

struct Usage
{
    double seconds = 0; // of the processor, all threads
    double peakMegabytes = 0;
};

// The peak that wait4 tells would begin with this program's own memory. 0 once the process has ended.
double ReadPeakMegabytes(pid_t process)
{
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    double kilobytes = 0;
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    return kilobytes / 1024;
}

double ToSeconds(const timeval& time)
{
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
}

// -1 when it cannot be started.
pid_t StartPlay(std::string recording)
{
    std::string folder = fs::path(kBenchHome) / "play";
    fs::remove_all(folder);
    fs::create_directories(folder);
    std::string program = kRoot / "build/game/Emberquill";
    std::string option = "--play";
    char* const arguments[] = {program.data(), option.data(), recording.data(), folder.data(), nullptr};

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, (folder + "/log.txt").c_str(), O_WRONLY | O_CREAT, 0600);
    pid_t process = -1;
    const int error = posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    return error ? -1 : process;
}

// Nothing when the play fails.
std::optional<Usage> Play(const fs::path& recording)
{
    const pid_t process = StartPlay(recording);
    if (process < 0)
        return std::nullopt;
    double peak = 0;
    int status = -1;
    rusage used{};
    while (wait4(process, &status, WNOHANG, &used) == 0)
    {
        peak = std::max(peak, ReadPeakMegabytes(process));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    if (status != 0)
        return std::nullopt;
    return Usage{ToSeconds(used.ru_utime) + ToSeconds(used.ru_stime), peak};
}

void Measure(benchmark::State& state, const fs::path& recording)
{
    for (auto _ : state)
    {
        const std::optional<Usage> usage = Play(kRoot / recording);
        if (!usage)
        {
            state.SkipWithError("the play has failed");
            break;
        }
        state.SetIterationTime(usage->seconds);
        state.counters["peak MB"] = usage->peakMegabytes;
    }
}

// A new player's start, one frame, and the end: under 500 ms.
void FirstFrame(benchmark::State& state)
{
    const fs::path recording = fs::path(kBenchHome) / "FirstFrame.txt";
    fs::create_directories(kBenchHome);
    std::ofstream(recording) << "+1 expect script = Start.bin\n";
    Measure(state, recording);
}
BENCHMARK(FirstFrame)->Name("Program/FirstFrame")->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

// Under 400 MB.
BENCHMARK_CAPTURE(Measure, , "Sample/Play/Journey.txt")
    ->Name("Program/WholeSample")
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kSecond);

} // namespace
