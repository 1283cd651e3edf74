/*
 * Turns away sizes that the memory surface would raise to 1.
 */
#include "engine/graphics/DIBSurface.h"

bool CDIBSurface::Create(int width, int height, std::uint32_t type)
{
    return width >= 1 && height >= 1 && CMemorySurface::Create(width, height, type);
}
