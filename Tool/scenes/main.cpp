#include "host/Events.h"
#include "host/RecordedInput.h"
#include "scenes/Page.h"

#include <cstdio>
#include <cstring>
#include <exception>
#include <fstream>
#include <iterator>
#include <optional>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

const char* const kUsage =
    "scenes --list                 the pages\n"
    "scenes --page NAME            opens a page\n"
    "scenes --page NAME --frames N [--input ACTIONS | --input-file FILE] [--png FILE]\n"
    "                              shows N frames without a screen and writes the last one;\n"
    "                              actions as in Source/host/RecordedInput.h, with `picture FILE` too\n";

struct Options
{
    bool isList = false;
    std::string page;
    int frames = 0;
    std::string input;
    std::string png;
};

std::optional<Options> ParseOptions(int argc, char** argv)
{
    Options options;
    for (int i = 1; i < argc; ++i)
    {
        const std::string_view name = argv[i];
        if (name == "--list")
        {
            options.isList = true;
            continue;
        }
        if (++i == argc)
            return std::nullopt;
        const std::string value = argv[i];
        if (name == "--page")
            options.page = value;
        else if (name == "--frames")
            options.frames = std::atoi(value.c_str());
        else if (name == "--input")
            options.input = value;
        else if (name == "--input-file")
        {
            std::ifstream file(value);
            if (!file)
                throw std::runtime_error("cannot read " + value);
            options.input.assign(std::istreambuf_iterator(file), {});
        }
        else if (name == "--png")
            options.png = value;
        else
            return std::nullopt;
    }
    return options;
}

const scenes::PageInfo* FindPage(std::string_view name)
{
    for (const scenes::PageInfo& page : scenes::Pages())
        if (page.name == name)
            return &page;
    return nullptr;
}

void WritePicture(const std::string& path, const scenes::Canvas& canvas)
{
    if (!host::WritePng(path, canvas.View()))
        throw std::runtime_error("cannot write " + path);
}

// Handles all waiting events and reads the devices for the next frame.
void NextInput(scenes::Input& input)
{
    while (host::DispatchEvent())
        ;
    input.before = input.now;
    input.now = host::ReadInput();
}

void RunWithoutScreen(const scenes::PageInfo& info, const Options& options)
{
    host::RecordedInput recorded(options.input);
    scenes::Canvas canvas(kWidth, kHeight);
    scenes::Input input;
    const auto page = info.make();
    for (int frame = 0; frame < options.frames; ++frame)
    {
        const auto orders = recorded.Step();
        NextInput(input);
        page->Update(input);
        page->Draw(canvas);
        for (const auto& order : orders)
        {
            if (order.name != "picture")
                throw std::runtime_error("unknown action: " + order.name);
            WritePicture(order.argument, canvas);
        }
    }
    if (!options.png.empty())
        WritePicture(options.png, canvas);
}

} // namespace

int main(int argc, char** argv)
try
{
    const auto options = ParseOptions(argc, argv);
    if (!options || (!options->isList && options->page.empty()))
    {
        std::fputs(kUsage, stderr);
        return 2;
    }
    if (options->isList)
    {
        for (const scenes::PageInfo& page : scenes::Pages())
            std::printf("%s\n", std::string(page.name).c_str());
        return 0;
    }
    const scenes::PageInfo* page = FindPage(options->page);
    if (!page)
        throw std::runtime_error("no such page: " + options->page);
    RunWithoutScreen(*page, *options);
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "scenes: %s\n", error.what());
    return 1;
}
