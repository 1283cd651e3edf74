#pragma once

#include "host/Machine.h"
#include "host/gpu/Gpu.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// What the support asks a player for.
struct SystemReport
{
    std::string system;
    host::Processor processor;
    std::uint64_t memory = 0;
    std::vector<host::GraphicsAdapter> adapters;
    std::vector<std::string> soundDevices;
    std::optional<host::Gpu::Info> gpu; // what the game can draw with
};

// Asks the machine. Main thread.
SystemReport CollectSystemReport();

// The report as a text, with the game's title and version, which g_systemData holds.
std::string BuildSystemReport(const SystemReport& report);
