#include "sampledata/Steps.h"

#include "sampledata/Mistakes.h"
#include "sampledata/StepCache.h"

#include <cstdio>
#include <deque>
#include <dlfcn.h>
#include <exception>
#include <fstream>
#include <mutex>
#include <set>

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
    std::set<std::string> mistakes = {};
    std::mutex lock = {}; // of the mistakes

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

    // Any thread. The others go on, so that an author sees all mistakes at once.
    void Try(const std::function<void()>& work)
    {
        std::string mistake;
        try
        {
            return work();
        }
        catch (const SourceMistake& error)
        {
            mistake = error.what();
        }
        catch (const std::exception& error)
        {
            mistake = std::string(step.name) + ": " + error.what();
        }
        const std::lock_guard guard(lock);
        mistakes.insert(mistake);
    }
};

// One line for each mistake; several steps may have stumbled over the same.
void CheckMistakes(const std::deque<Job>& jobs)
{
    std::set<std::string> mistakes;
    for (const Job& job : jobs)
        mistakes.insert(job.mistakes.begin(), job.mistakes.end());
    std::string all;
    for (const std::string& mistake : mistakes)
        all += (all.empty() ? "" : "\n") + mistake;
    if (!all.empty())
        throw SourceMistake(all);
}

void WriteGame(std::span<const Step> steps, const fs::path& samples, const fs::path& game)
{
    const fs::path caches = game.lexically_normal().string() + ".cache";
    std::deque<Job> jobs;
    std::vector<std::function<void()>> later;
    for (const Step& step : steps)
    {
        Job& job = jobs.emplace_back(step, samples, caches);
        job.Try([&] { job.Start(); });
        for (auto& task : job.content.TakeLater())
            later.push_back([&job, task = std::move(task)] { job.Try(task); });
    }
    RunAll(later);

    // What is good is kept, whatever became of the others.
    Content whole;
    for (Job& job : jobs)
    {
        if (job.isFresh && job.mistakes.empty())
            job.cache.Save(job.sources, job.content);
        job.Try([&] { whole.Merge(job.content); });
    }
    CheckMistakes(jobs);
    whole.Complete();
    whole.CheckRequired();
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
    catch (const SourceMistake& mistakes)
    {
        std::fprintf(stderr, "%s\n", mistakes.what());
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "sampledata: %s\n", error.what());
    }
    return 1;
}

} // namespace sampledata
