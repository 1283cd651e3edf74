// Library headers come first: only the code of this file may use the larger instruction set.
#include <array>
#include <cstdint>
#include <cstring>
#include <immintrin.h>
#include <type_traits>

#pragma GCC target("avx2")
#include "engine/graphics/kernels/Rows.h"

RowTable RowsAvx2()
{
    return MakeRows();
}
