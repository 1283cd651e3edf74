#pragma once

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/gpu/D3DBatch.h"

// Pictures for the GPU. The batch outlives the cache and everything that came from it.
class CD3DSurfaceManager final : public CSurfaceManager
{
public:
    CD3DSurfaceManager(std::size_t budgetBytes, CD3DBatch& batch) : CSurfaceManager(budgetBytes), m_batch(batch) {}

protected:
    std::unique_ptr<CSurface> NewSurface() const override;
    std::unique_ptr<CSurface> NewHalfSurface() const override;

private:
    CD3DBatch& m_batch;
};
