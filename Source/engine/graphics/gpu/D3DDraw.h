#pragma once

#include "engine/graphics/Draw.h"
#include "engine/graphics/gpu/D3DBatch.h"

#include <memory>

// Draws with the GPU.
//
// Between BeginScene and EndScene the GPU belongs to the thread that draws the frame.
class CD3DDraw final : public CDraw
{
public:
    // The window's own GPU, unless another one is given.
    explicit CD3DDraw(host::Window& window, std::unique_ptr<host::Gpu> gpu = nullptr);
    ~CD3DDraw() override;

    bool Init(int width, int height) override;

    // Whether the GPU can run the game, after Init. Software renderers are slower than CDIBDraw.
    bool CheckCaps() const;

    std::unique_ptr<CSurfaceManager> CreateSurfaceManager(std::size_t budgetBytes) override;

    bool BeginScene() override;
    bool EndScene() override;
    void SetFilter(bool linear) override { m_batch->SetFilter(linear); }
    bool Present(const Rect& dest, const Rect& source) override;

private:
    std::unique_ptr<host::Gpu> m_gpu;
    std::unique_ptr<CD3DBatch> m_batch;
    int m_nScenes = 0;
};
