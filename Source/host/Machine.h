#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// What the machine is made of, for the player's letter to the support. Texts and numbers that the system does not
// tell are empty and 0.
namespace host
{

struct Processor
{
    std::string name;
    std::string vendor;
    int megahertz = 0;
    int family = 0;
    int model = 0;
    int stepping = 0;
};

struct GraphicsAdapter
{
    std::string name;
    std::string driver;
    int memoryMb = 0;
};

// "Debian GNU/Linux 12 (bookworm), 64-bit (build 6.1.0-18-amd64)"
std::string GetSystemName();
Processor GetProcessor();
std::uint64_t GetMemorySize(); // in bytes
// What this program has allocated and not freed.
std::size_t GetAllocatedBytes();

// The folder is the one in which Linux lists them.
std::vector<GraphicsAdapter> GetGraphicsAdapters(const std::string& folder = "/sys/class/drm");

// Where sound can be heard. Main thread.
std::vector<std::string> GetSoundDevices();

} // namespace host
