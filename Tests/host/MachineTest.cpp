/*
 * Builds a folder tree in the shape of the kernel's list of graphics cards and checks which
 * entries become adapters. card3 has no PCI_ID and card1-HDMI-A-1 is a connector of card1, so
 * neither is listed.
 */
#include "host/Machine.h"

#include "TempFolder.h"

#include <gtest/gtest.h>

TEST(Machine, ListsItsGraphicsAdapters)
{
    const TempFolder folder;
    folder.Write("card1/device/uevent", "DRIVER=amdgpu\nPCI_CLASS=30000\nPCI_ID=FFFE:0001\n");
    folder.Write("card1/device/mem_info_vram_total", "8573157376\n");
    folder.Write("card2/device/uevent", "DRIVER=i915\nPCI_ID=FFFE:0002\n");
    folder.Write("card1-HDMI-A-1/device/uevent", "PCI_ID=FFFE:0003\n");
    folder.Write("card3/device/uevent", "DRIVER=virtual\n");

    const auto adapters = host::GetGraphicsAdapters(folder / ".");
    ASSERT_EQ(adapters.size(), 2u);
    EXPECT_EQ(adapters[0].name, "FFFE:0001");
    EXPECT_EQ(adapters[0].driver, "amdgpu");
    // 8573157376 bytes / 1048576 = 8176.
    EXPECT_EQ(adapters[0].memoryMb, 8176);
    EXPECT_EQ(adapters[1].driver, "i915");
    // Without a memory file the size is 0.
    EXPECT_EQ(adapters[1].memoryMb, 0);
    EXPECT_TRUE(host::GetGraphicsAdapters("/none").empty());
}
