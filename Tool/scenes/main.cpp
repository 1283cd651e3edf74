/*
 * Command line front end for the pages: it lists them, shows them in a window, runs one for a
 * number of frames without a screen, compares two pictures or saves the display. Both ways of
 * running share one frame: NextInput, then the page's Update, then its Draw onto a canvas of fixed
 * size. Failures are thrown as exceptions and become a message and exit code 1 in main.
 */
#include "host/Text.h"
#include "host/window/Events.h"
#include "host/window/RecordedInput.h"
#include "host/window/Window.h"
#include "scenes/Page.h"
#include "scenes/Surfaces.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fstream>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <thread>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;
// The highest share that still passes; 21 fails.
constexpr int kMaxDifference = 20; // of 1000 pixels

const char* const kUsage =
    "scenes --list                 the pages\n"
    "scenes [--page NAME]          shows the pages, from this one on: Left and Right leaf, F5 halts,\n"
    "                              F6 goes one frame on, F12 writes NAME.png, Escape ends\n"
    "scenes --page NAME --frames N [--input ACTIONS | --input-file FILE] [--png FILE]\n"
    "                              shows N frames without a screen and writes the last one;\n"
    "                              actions as in Source/host/window/RecordedInput.h, with `picture FILE` too\n"
    "scenes --gpu ...              the same, drawn by the GPU where a page shows drawing\n"
    "scenes --compare FILE FILE    fails when two pictures look different\n"
    "scenes --desktop FILE         writes what the whole display shows\n";

struct Options
{
    bool isList = false;
    bool isOnGpu = false;
    std::string page;
    int frames = 0;
    std::string input;
    std::string png;
    std::string desktop;
    std::string compared[2];
};

// Returns nothing when an option is unknown or lacks its value, and main then prints the usage. An
// option given twice keeps the later value.
std::optional<Options> ParseOptions(int argc, char** argv)
{
    Options options;
    for (int i = 1; i < argc; ++i)
    {
        const std::string_view name = argv[i];
        if (name == "--list" || name == "--gpu")
        {
            (name == "--list" ? options.isList : options.isOnGpu) = true;
            continue;
        }
        // Everything from here on takes a value, so the index moves to it first.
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
        else if (name == "--desktop")
            options.desktop = value;
        else if (name == "--compare" && ++i < argc)
        {
            options.compared[0] = value;
            options.compared[1] = argv[i];
        }
        else
            return std::nullopt;
    }
    return options;
}

std::size_t FindPage(std::string_view name)
{
    // An empty name matches the first page, which makes it the default.
    const auto& pages = scenes::Pages();
    for (std::size_t i = 0; i < pages.size(); ++i)
        if (pages[i].name == name || name.empty())
            return i;
    throw std::runtime_error("no such page: " + std::string(name));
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
    // Must come before the poll: the pair of states is what tells a key just pressed from one held
    // down.
    input.before = input.now;
    input.now = host::PollInput();
}

void RunWithoutScreen(const scenes::PageInfo& info, const Options& options)
{
    setenv("QT_QPA_PLATFORM", "offscreen", 1); // for dialogs
    host::RecordedInput recorded(options.input);
    scenes::Canvas canvas(kWidth, kHeight);
    scenes::Input input;
    const auto page = info.make();
    for (int frame = 0; frame < options.frames; ++frame)
    {
        // Orders arrive with the input but are carried out after Draw, so a picture shows the
        // frame its order belongs to and not the one before.
        std::vector<host::RecordedInput::Order> orders;
        recorded.Step([&orders](const auto& order) {
            orders.push_back(order);
            return true;
        });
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

// The canvas as large as the window allows, in its middle.
Rect FitCanvas(Point window)
{
    // The narrower of the two limits wins. A window of 1000 by 1000 gives a width of 1000, a
    // height of 562 and 219 free above; one of 1600 by 720 gives 1280 by 720 with 160 free on the
    // left.
    const int width = std::min(window.x, window.y * kWidth / kHeight);
    const int height = width * kHeight / kWidth;
    const int left = (window.x - width) / 2;
    const int top = (window.y - height) / 2;
    return {left, top, left + width, top + height};
}

void RunInWindow(std::size_t number)
{
    const auto& pages = scenes::Pages();
    host::Window window;
    if (!window.Create("scenes", kWidth, kHeight))
        throw std::runtime_error("no window: " + window.LastError());
    bool isOpen = true;
    window.SetHandler([&](const host::WindowEvent& event) {
        if (std::holds_alternative<host::event::CloseRequested>(event))
            isOpen = false;
    });
    window.Show();
    host::OpenPads();

    scenes::Canvas canvas(kWidth, kHeight);
    scenes::Input input;
    std::unique_ptr<scenes::Page> page;
    bool isHalted = false;
    auto next = std::chrono::steady_clock::now();
    while (isOpen)
    {
        const Rect shown = FitCanvas(window.GetClientSize());
        NextInput(input);
        Point& mouse = input.now.mouse.position;
        // From window to canvas coordinates, before the page sees them. In the window of 1000 by
        // 1000, (500, 500) becomes (640, 360). The maximum avoids a division by zero when the
        // window has no area. Points beside the canvas are not clamped and can be negative.
        mouse = {(mouse.x - shown.left) * kWidth / std::max(shown.Width(), 1),
                 (mouse.y - shown.top) * kHeight / std::max(shown.Height(), 1)};

        const bool isBack = input.IsPressed(host::key::Left);
        if (isBack || input.IsPressed(host::key::Right))
        {
            // The index is unsigned, so going back adds the size less one instead of subtracting:
            // with 5 pages, 0 leads to 4.
            number = (number + (isBack ? pages.size() - 1 : 1)) % pages.size();
            // The old page has to be gone before the next is made. Pages may own global managers,
            // and a late destructor would empty those of the new page.
            page.reset();
        }
        if (!page)
        {
            page = pages[number].make();
            // While halted the new page isn't drawn, so it stays black until F6.
            canvas.Clear(0xFF000000);
            window.SetTitle(std::string(pages[number].name) + " - " + std::string(pages[number].title));
        }
        // The window's handler may have cleared the flag during NextInput; the conjunction keeps
        // it cleared.
        isOpen = isOpen && !input.IsPressed(host::key::Escape);
        isHalted ^= input.IsPressed(host::key::F5);
        if (!isHalted || input.IsPressed(host::key::F6))
        {
            page->Update(input);
            page->Draw(canvas);
        }
        if (input.IsPressed(host::key::F12))
            WritePicture(std::string(pages[number].name) + ".png", canvas);
        window.Present(canvas.View(), {0, 0, kWidth, kHeight}, shown);

        // About 60 frames a second. A short delay is made up by sleeping less, but after a frame
        // that overruns the next time the clock restarts from now, so no burst of fast frames
        // follows.
        next = std::max(next + std::chrono::microseconds(16667), std::chrono::steady_clock::now());
        std::this_thread::sleep_until(next);
    }
}

} // namespace

// Exit codes: 0 for success, 1 for an exception or pictures that differ too much, 2 for a wrong
// command line.
int main(int argc, char** argv)
try
{
    const auto options = ParseOptions(argc, argv);
    if (!options)
    {
        std::fputs(kUsage, stderr);
        return 2;
    }
    // Set before any window or GPU is opened. The last argument 0 keeps a driver the user has
    // already chosen.
    if (options->frames > 0)
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!options->compared[0].empty())
    {
        const int share = scenes::Compare(options->compared[0], options->compared[1]);
        std::printf("%s: %d of 1000 pixels look different\n", options->compared[1].c_str(), share);
        return share > kMaxDifference;
    }
    // Before any page is made, since the first surface settles where all later ones live.
    if (options->isOnGpu)
        scenes::UseGpu();
    // If several modes are given, the list comes first, then the desktop, then the run without a
    // screen; the window is what remains.
    if (options->isList)
        for (const scenes::PageInfo& page : scenes::Pages())
            std::printf("%-20s %s\n", std::string(page.name).c_str(), host::ToUtf8(page.title).c_str());
    else if (!options->desktop.empty())
    {
        if (!host::WriteDesktopPng(options->desktop))
            throw std::runtime_error("no picture of this display");
    }
    else if (options->frames > 0)
        RunWithoutScreen(scenes::Pages()[FindPage(options->page)], *options);
    else
        RunInWindow(FindPage(options->page));
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "scenes: %s\n", error.what());
    return 1;
}
