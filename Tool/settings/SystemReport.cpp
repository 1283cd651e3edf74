/*
 * Gathers facts about the machine into a SystemReport and turns them into text with bracketed
 * headings. Collecting queries the host, while building only formats the collected data and the
 * title and version from g_systemData. The helpers each describe one part as lines without a final
 * newline, so that the builder alone sets the space between sections.
 */
#include "settings/SystemReport.h"

#include "state/SystemData.h"

namespace
{

std::string Join(const std::vector<std::string>& lines)
{
    std::string text;
    // The break goes before a line, not after it, so the result does not end in one; no lines give
    // an empty text.
    for (const std::string& line : lines)
        text += (text.empty() ? "" : "\n") + line;
    return text;
}

std::string DescribeProcessor(const host::Processor& processor)
{
    std::vector<std::string> lines;
    if (!processor.name.empty())
        lines.push_back("name:" + processor.name);
    lines.push_back("vendor:" + processor.vendor);
    lines.push_back("freq:" + std::to_string(processor.megahertz) + "Mhz");
    lines.push_back("family:" + std::to_string(processor.family));
    lines.push_back("stepping:" + std::to_string(processor.stepping));
    lines.push_back("model:" + std::to_string(processor.model));
    return Join(lines);
}

// 4,294,967,296 Bytes
std::string DescribeMemory(std::uint64_t bytes)
{
    std::string text = std::to_string(bytes);
    // Works from the right, so the places still to come do not shift: ten digits get commas at 7,
    // 4 and 1, while three digits start at 0 and get none.
    for (int place = static_cast<int>(text.size()) - 3; place > 0; place -= 3)
        text.insert(place, ",");
    return text + " Bytes";
}

std::string DescribeAdapters(const SystemReport& report)
{
    std::vector<std::string> lines;
    for (const host::GraphicsAdapter& adapter : report.adapters)
    {
        // The number is the adapter's offset in the vector, from 0. This needs the loop variable
        // to be a reference; a copy would have an unrelated address.
        lines.push_back('-' + std::to_string(&adapter - report.adapters.data()) + '-');
        lines.push_back("chip： " + adapter.name);
        if (adapter.memoryMb > 0)
            lines.push_back("VRAM： " + std::to_string(adapter.memoryMb) + " MB");
        if (!adapter.driver.empty())
            lines.push_back("DDI： " + adapter.driver);
    }
    // With no adapter listed, the name of the opened GPU stands in.
    if (lines.empty() && report.gpu)
        lines.push_back(report.gpu->name);
    return Join(lines);
}

std::string DescribeGpu(const host::Gpu::Info& gpu)
{
    // One limit serves for both width and height.
    const std::string size = std::to_string(gpu.maxTextureSize);
    std::vector<std::string> lines{"Device:" + gpu.name, "MaxTextureWidth:" + size, "MaxTextureHeight:" + size};
    if (gpu.freeMemoryMb > 0)
        lines.push_back("AvairableTextureMemory:" + std::to_string(gpu.freeMemoryMb) + "MB");
    return Join(lines);
}

} // namespace

SystemReport CollectSystemReport()
{
    SystemReport report{.system = host::GetSystemName(),
                        .processor = host::GetProcessor(),
                        .memory = host::GetMemorySize(),
                        .adapters = host::GetGraphicsAdapters(),
                        .soundDevices = host::GetSoundDevices(),
                        .gpu = {}};
    std::string error;
    // When no GPU opens, the report goes on without one: `gpu` stays empty and the error text is
    // dropped.
    if (const auto gpu = host::OpenGpu(error))
        report.gpu = gpu->GetInfo();
    return report;
}

std::string BuildSystemReport(const SystemReport& report)
{
    const std::pair<const char*, std::string> sections[] = {
        {"Title", g_systemData.title},
        {"Version", g_systemData.version},
        {"OS Version", report.system},
        {"DirectX Version", report.gpu ? report.gpu->driver : "DirectX not installed"},
        {"CPUInfo", DescribeProcessor(report.processor)},
        {"MemorySize", DescribeMemory(report.memory)},
        {"VGA Devices", DescribeAdapters(report)},
        {"Sound Devices", Join(report.soundDevices)},
        {"Direct3D Caps", report.gpu ? DescribeGpu(*report.gpu) : ""},
    };
    std::string text;
    // A section without content keeps its heading, as "Direct3D Caps" does when there is no GPU. A
    // blank line separates each section from the one before.
    for (const auto& [name, content] : sections)
        text += (text.empty() ? "[" : "\n\n[") + std::string(name) + "]\n" + content;
    return text + '\n';
}
