/*
 * Gathers facts about the computer and the program's own heap. Processor and graphics adapters
 * come from small text files of Linux, which ReadValues and ReadNumber turn into maps and numbers;
 * the rest is asked from Qt, SDL and the C library. A file or value that is missing becomes an
 * empty text or 0, not an error. No function keeps state of its own between calls.
 */
#include "host/Machine.h"

#include "host/Text.h"

#include <SDL.h>

#include <QString>
#include <QSysInfo>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <malloc.h>
#include <map>
#include <string_view>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__
extern "C" std::size_t __sanitizer_get_current_allocated_bytes(); // the sanitizers have their own allocator
#endif

namespace host
{
namespace
{

// Lines of a name and a value. Of a list with several parts only the first one.
std::map<std::string, std::string> ReadValues(const std::string& path, char separator)
{
    std::map<std::string, std::string> values;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line) && !line.empty();)
    {
        const std::size_t end = line.find(separator);
        if (end == line.npos)
            continue;
        const std::size_t value = line.find_first_not_of(" \t", end + 1);
        // Blanks around the separator are cut on both sides: a line with "cpu MHz", two tabs, a
        // colon and " 3400.000" gives the name "cpu MHz" and the value "3400.000". A name that
        // comes twice keeps its last value.
        values[line.substr(0, line.find_last_not_of(" \t", end - 1) + 1)] =
            value == line.npos ? "" : line.substr(value);
    }
    return values;
}

// Stops at the first character that is no digit, so "3400.000" gives 3400. Without a number in
// front, or with one too large, the result stays 0.
std::int64_t ToNumber(std::string_view text)
{
    std::int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::int64_t ReadNumber(const std::string& path)
{
    std::string text;
    std::ifstream(path) >> text;
    return ToNumber(text);
}

// "1002:73BF" by its name in the list of all devices, which most systems have; otherwise as it is.
std::string FindDeviceName(const std::string& id)
{
    // The list writes its hexadecimal digits in lower case. "1002:73BF" gives the vendor "1002"
    // and, behind a tab, the device "73bf".
    std::string key = id;
    std::ranges::transform(key, key.begin(), [](char c) { return c >= 'A' && c <= 'F' ? c - 'A' + 'a' : c; });
    const std::string vendor = key.substr(0, 4);
    const std::string device = '\t' + key.substr(std::min<std::size_t>(5, key.size()));

    std::ifstream list("/usr/share/misc/pci.ids");
    bool isVendor = false;
    for (std::string line; std::getline(list, line);)
    {
        // A vendor stands at the margin and its devices follow with one tab each. Lines with two
        // tabs describe variants of a device and do not match, because a digit is expected after
        // the first tab.
        if (isVendor && line.starts_with(device))
            return FromUtf8(line.substr(line.find_first_not_of(' ', device.size())));
        // Device lines and comments leave the vendor as it is; a new line at the margin decides it
        // again.
        if (!line.starts_with('\t') && !line.starts_with('#'))
            isVendor = line.starts_with(vendor);
    }
    return id;
}

} // namespace

std::string GetSystemName()
{
    const QString name = QSysInfo::prettyProductName() + ", " + QString::number(QSysInfo::WordSize) + "-bit (build " +
                         QSysInfo::kernelVersion() + ")";
    return FromUtf8(name.toStdString());
}

Processor GetProcessor()
{
    // Not const, because looking up a missing name with [] adds an empty text, which then counts
    // as 0.
    auto values = ReadValues("/proc/cpuinfo", ':');
    const auto number = [&values](const char* name) { return static_cast<int>(ToNumber(values[name])); };
    const std::int64_t kilohertz = ReadNumber("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
    // The file in /sys counts in kilohertz: 4700000 becomes 4700. Without it the current speed in
    // /proc/cpuinfo has to do.
    return {.name = values["model name"],
            .vendor = values["vendor_id"],
            .megahertz = kilohertz > 0 ? static_cast<int>(kilohertz / 1000) : number("cpu MHz"),
            .family = number("cpu family"),
            .model = number("model"),
            .stepping = number("stepping")};
}

std::size_t GetAllocatedBytes()
{
#ifdef __SANITIZE_ADDRESS__
    return __sanitizer_get_current_allocated_bytes();
#else
    // Large blocks are mapped one by one outside the heap's arenas and counted separately, so both
    // numbers are needed.
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
#endif
}

std::uint64_t GetMemorySize()
{
    return static_cast<std::uint64_t>(sysconf(_SC_PHYS_PAGES)) * static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
}

std::vector<GraphicsAdapter> GetGraphicsAdapters(const std::string& folder)
{
    std::vector<GraphicsAdapter> adapters;
    // Numbers may be left out; nobody has more GPUs than this.
    for (int gpu = 0; gpu < 16; ++gpu)
    {
        const std::string device = folder + "/card" + std::to_string(gpu) + "/device/";
        auto values = ReadValues(device + "uevent", '=');
        // A number without a card reads as an empty map and is passed over. Memory comes in bytes
        // and is shifted before it is narrowed to int: 17179869184 >> 20 is 16384.
        if (!values["PCI_ID"].empty())
            adapters.push_back({FindDeviceName(values["PCI_ID"]), values["DRIVER"],
                                static_cast<int>(ReadNumber(device + "mem_info_vram_total") >> 20)});
    }
    return adapters;
}

std::vector<std::string> GetSoundDevices()
{
    std::vector<std::string> devices;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return devices;
    // The 0 asks for devices that play sound, not for those that record it.
    for (int i = 0; i < SDL_GetNumAudioDevices(0); ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 0))
            devices.push_back(FromUtf8(name));
    // SDL counts how often a subsystem was started, so sound that was already running goes on.
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return devices;
}

} // namespace host
