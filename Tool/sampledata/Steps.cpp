#include "sampledata/Steps.h"

#include <cstdio>
#include <exception>
#include <fstream>
#include <iterator>
#include <sstream>

namespace sampledata
{
namespace
{

namespace fs = std::filesystem;

// Changes whenever a source or the program itself does.
std::string Fingerprint(const fs::path& samples)
{
    std::ostringstream text;
    const auto add = [&](const fs::path& path) {
        text << path.string() << ' ' << fs::file_size(path) << ' ' << fs::last_write_time(path).time_since_epoch().count() << '\n';
    };
    add(fs::read_symlink("/proc/self/exe"));
    for (const auto& entry : fs::recursive_directory_iterator(samples))
        if (entry.is_regular_file())
            add(entry.path());
    return text.str();
}

} // namespace

int Run(std::span<const Step> steps, int argc, char** argv)
{
    if (argc != 3)
    {
        std::fputs("sampledata SAMPLE_DIR GAME_DIR\n", stderr);
        return 2;
    }
    const char* doing = "sources";
    try
    {
        const fs::path game = argv[2];
        const Sources sources(argv[1]);
        const fs::path stampFile = game / ".content";
        const std::string fingerprint = Fingerprint(argv[1]);
        if (std::ifstream stamp(stampFile); stamp && std::string(std::istreambuf_iterator(stamp), {}) == fingerprint)
            return 0;

        Content content;
        for (const Step& step : steps)
        {
            doing = step.name;
            step.write(sources, content);
        }
        doing = "writing";
        content.Write(game);
        std::ofstream(stampFile) << fingerprint;
        return 0;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "sampledata: %s: %s\n", doing, error.what());
        return 1;
    }
}

} // namespace sampledata
