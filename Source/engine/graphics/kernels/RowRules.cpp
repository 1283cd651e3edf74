/*
 * Picks the AVX2 or SSE2 forms by asking the processor once, at the first call of each function.
 */
#include "engine/graphics/kernels/RowRules.h"

RowFunction GetRow(Rule rule)
{
    static const RowTable rows = __builtin_cpu_supports("avx2") ? RowsAvx2() : RowsSse2();
    return rows[static_cast<int>(rule)];
}

const RowFetchers& GetFetchers()
{
    static const RowFetchers fetchers = __builtin_cpu_supports("avx2") ? FetchersAvx2() : FetchersSse2();
    return fetchers;
}
