#include "engine/platform/Cpu.h"

#include <cpuid.h>
#include <initializer_list>

namespace
{

// Bits of `cpuid` leaf 1, in the order of CpuFeature.
unsigned ProbeCpu()
{
    unsigned eax = 0;
    unsigned ebx = 0;
    unsigned ecx = 0;
    unsigned edx = 0;
    if (!__get_cpuid(1, &eax, &ebx, &ecx, &edx))
        return 0;

    unsigned features = 0;
    int next = 0;
    for (const int bit : {23, 25, 26})
        features |= (edx >> bit & 1) << next++;
    for (const int bit : {0, 9, 19, 20, 21, 1})
        features |= (ecx >> bit & 1) << next++;

    // The wide registers count when the system saves them, too.
    if (__builtin_cpu_supports("avx"))
        features |= CpuAvx;
    return features;
}

} // namespace

unsigned GetCpuFeatures()
{
    static const unsigned features = ProbeCpu();
    return features;
}
