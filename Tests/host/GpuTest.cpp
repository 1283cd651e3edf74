/*
 * Opens a GPU on a real window, draws a small texture into a larger one and prints the pixels that
 * come back, for a person to compare. What it checks by itself is that the window and the GPU
 * open.
 */
#include "host/Gpu.h"

#include "host/Window.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

TEST(Gpu, X)
{
    host::Window window;
    ASSERT_TRUE(window.Create("gpu", 320, 200)) << window.LastError();
    std::string error;
    auto gpu = host::OpenGpu(window, error);
    ASSERT_TRUE(gpu) << error;
    std::printf("%s %d\n", gpu->GetInfo().name.c_str(), gpu->GetInfo().maxTextureSize);
    // The GPU is its own lock and stays held for the texture calls below.
    const std::lock_guard guard(*gpu);
    auto a = gpu->CreateTexture(4, 2);
    auto b = gpu->CreateTexture(6, 4);
    std::uint32_t p[] = {0xFF112233, 0x80445566, 3, 4, 5, 6, 7, 0xFFFFFFFF};
    gpu->Write(a, {p, 4, 2, 4});
    host::GpuQuad q;
    q.corners = {PointF{1, 1}, PointF{5, 1}, PointF{5, 3}, PointF{1, 3}};
    q.source = {0, 0, 4, 2};
    gpu->Draw({b, {0, 0, 6, 4}, a, host::GpuPaint::TextureAlpha}, {&q, 1});
    std::vector<std::uint32_t> r(24);
    gpu->Read(b, r);
    for (int i = 0; i < 24; ++i)
        std::printf("%08X%s", r[i], i % 6 == 5 ? "\n" : " ");
    gpu->Present(b, {0, 0, 6, 4}, {0, 0, 320, 200});
}
