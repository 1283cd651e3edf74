/*
 * Builds the rows and fetchers of Rows.h with four-pixel vectors.
 */
#include "engine/graphics/kernels/Rows.h"

RowTable RowsSse2()
{
    return MakeRows();
}

RowFetchers FetchersSse2()
{
    return {FetchColumns, FetchAlong};
}
