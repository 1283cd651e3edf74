#include "sampledata/Steps.h"

#include "sampledata/StepCache.h"

#include <cstdio>
#include <deque>
#include <dlfcn.h>
#include <exception>
#include <fstream>
#include <stdexcept>

namespace sampledata
{
namespace
{

namespace fs = std::filesystem;

// Changes with the code that the step runs, and with nothing else. The build writes the list (fingerprints.sh).
std::string GetFingerprint(const Step& step)
{
    const fs::path program = fs::read_symlink("/proc/self/exe");
    Dl_info function{};
    if (dladdr(reinterpret_cast<void*>(step.write), &function) && function.dli_sname)
    {
        std::ifstream list(program.string() + ".fingerprints");
        for (std::string name, fingerprint; list >> name >> fingerprint;)
            if (name == function.dli_sname)
                return fingerprint;
    }
    // Without one, every new build of the program runs the step again.
    return std::to_string(fs::last_write_time(program).time_since_epoch().count());
}

// A step at work, or what it made the last time.
struct Job
{
    const Step& step;
    StepCache cache;
    Sources sources;
    Content content;
    bool isFresh = false;

    Job(const Step& made, const fs::path& samples, const fs::path& caches)
        : step(made), cache(caches / made.name, GetFingerprint(made)), sources(samples)
    {
    }

    void Start()
    {
        isFresh = !cache.Load(sources, content);
        if (isFresh)
            step.write(sources, content);
    }
};

void WriteGame(std::span<const Step> steps, const fs::path& samples, const fs::path& game)
{
    const fs::path caches = game.lexically_normal().string() + ".cache";
    std::deque<Job> jobs;
    std::vector<std::function<void()>> later;
    for (const Step& step : steps)
    {
        Job& job = jobs.emplace_back(step, samples, caches);
        try
        {
            job.Start();
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(std::string(step.name) + ": " + error.what());
        }
        for (auto& task : job.content.TakeLater())
            later.push_back(std::move(task));
    }
    RunAll(later);

    Content whole;
    for (Job& job : jobs)
    {
        if (job.isFresh)
            job.cache.Save(job.sources, job.content);
        whole.Merge(job.content);
    }
    whole.Write(game);
    whole.CheckRequired();
}

} // namespace

int Run(std::span<const Step> steps, int argc, char** argv)
{
    if (argc != 3)
    {
        std::fputs("sampledata SAMPLE_DIR GAME_DIR\n", stderr);
        return 2;
    }
    try
    {
        WriteGame(steps, argv[1], argv[2]);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "sampledata: %s\n", error.what());
        return 1;
    }
}

} // namespace sampledata
