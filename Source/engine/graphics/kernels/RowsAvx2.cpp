// Library headers come first: only the code of this file may use the larger instruction set.
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <immintrin.h>
#include <type_traits>

// In C++ the pragma does not define __AVX2__.
#pragma GCC target("avx2")
#define ROWS_USE_AVX2
#include "engine/graphics/kernels/Rows.h"

static_assert(kPixelsAtOnce == 8);

RowTable RowsAvx2()
{
    return MakeRows();
}

RowFetchers FetchersAvx2()
{
    return {FetchColumns, FetchAlong};
}
