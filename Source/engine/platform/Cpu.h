/*
 * Processor features as single bits of one mask; ProbeCpu sets all but CpuAvx by position, so
 * their order matters.
 */
#pragma once

// What the processor can do.
enum CpuFeature : unsigned
{
    CpuMmx = 0x1,
    CpuSse = 0x2,
    CpuSse2 = 0x4,
    CpuSse3 = 0x8,
    CpuSsse3 = 0x10,
    CpuSse41 = 0x20,
    CpuSse42 = 0x40,
    CpuX2apic = 0x80,
    CpuPclmul = 0x100,
    CpuAvx = 0x200,
};

unsigned GetCpuFeatures();
