#include "sampledata/Steps.h"

#include "sampledata/StepCache.h"

#include <cstdio>
#include <deque>
#include <exception>
#include <stdexcept>

namespace sampledata
{
namespace
{

namespace fs = std::filesystem;

// Changes with every build of this program.
std::string GetProgramStamp()
{
    const fs::path program = fs::read_symlink("/proc/self/exe");
    return program.string() + ' ' + std::to_string(fs::file_size(program)) + ' ' +
           std::to_string(fs::last_write_time(program).time_since_epoch().count());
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
        : step(made), cache(caches / made.name, GetProgramStamp()), sources(samples)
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
