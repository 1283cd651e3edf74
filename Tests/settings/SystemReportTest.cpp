/*
 * Checks the text that BuildSystemReport makes from a full and from a nearly empty SystemReport,
 * both filled by hand so that the hardware does not matter. The last test instead asks
 * CollectSystemReport about the machine it runs on, and so needs a working OpenGL driver there.
 */
#include "settings/SystemReport.h"

#include "state/SystemData.h"

#include <gmock/gmock.h>

namespace
{

using testing::HasSubstr;

TEST(SystemReport, HasItsSectionsInOrder)
{
    // Title and version come from this global and not from the report, so they are set before
    // building.
    g_systemData = {};
    g_systemData.title = "灯りの消えた夜";
    g_systemData.version = "1.00";
    const SystemReport report{
        .system = "Linux",
        .processor = {"Some CPU", "GenuineIntel", 2400, 6, 10, 4},
        .memory = 17179869184,
        .adapters = {{"First", "i915", 0}, {"Second", "amdgpu", 8192}},
        .soundDevices = {"Speakers", "Headphones"},
        .gpu = host::Gpu::Info{"Gpu", 16384, false, "OpenGL 4.6", 512},
    };
    EXPECT_EQ(BuildSystemReport(report),
              "[Title]\n灯りの消えた夜\n\n"
              "[Version]\n1.00\n\n"
              "[OS Version]\nLinux\n\n"
              "[DirectX Version]\nOpenGL 4.6\n\n"
              "[CPUInfo]\nname:Some CPU\nvendor:GenuineIntel\nfreq:2400Mhz\nfamily:6\nstepping:4\nmodel:10\n\n"
              "[MemorySize]\n17,179,869,184 Bytes\n\n"
              "[VGA Devices]\n-0-\nchip： First\nDDI： i915\n-1-\nchip： Second\nVRAM： 8192 MB\nDDI： amdgpu\n\n"
              "[Sound Devices]\nSpeakers\nHeadphones\n\n"
              "[Direct3D Caps]\nDevice:Gpu\nMaxTextureWidth:16384\nMaxTextureHeight:16384\n"
              "AvairableTextureMemory:512MB\n");
}

TEST(SystemReport, LeavesOutWhatTheMachineDoesNotHave)
{
    SystemReport report;
    // The largest number that needs no thousands separator.
    report.memory = 999;
    const std::string text = BuildSystemReport(report);
    // Headings stay even when nothing follows them.
    EXPECT_THAT(text, HasSubstr("[DirectX Version]\nDirectX not installed\n\n[CPUInfo]\nvendor:\n"));
    EXPECT_THAT(text, HasSubstr("\n999 Bytes\n\n[VGA Devices]\n\n\n[Sound Devices]\n\n\n[Direct3D Caps]\n\n"));
}

TEST(SystemReport, KnowsThisMachine)
{
    const SystemReport report = CollectSystemReport();
    EXPECT_FALSE(report.system.empty());
    EXPECT_GT(report.processor.megahertz, 100);
    EXPECT_GT(report.memory, 1u << 28);
    ASSERT_TRUE(report.gpu);
    EXPECT_THAT(report.gpu->driver, HasSubstr("OpenGL "));
}

} // namespace
