/*
 * Hands out new surfaces that share one batch; they get their size and pixels later, through
 * Create.
 */
#include "engine/graphics/gpu/D3DSurfaceManager.h"

#include "engine/graphics/gpu/D3DSurface.h"

std::unique_ptr<CSurface> CD3DSurfaceManager::NewSurface() const
{
    return std::make_unique<CD3DSurface>(m_batch);
}

std::unique_ptr<CSurface> CD3DSurfaceManager::NewHalfSurface() const
{
    return std::make_unique<CD3DHalfSurface>(m_batch);
}
