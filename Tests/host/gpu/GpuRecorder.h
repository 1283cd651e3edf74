/*
 * Takes the place of a GPU in tests and appends the calls it gets to a list, in the order they
 * come, for the test to compare. Textures are plain numbers counted up from 1, with 0 for one that
 * could not be made. Pixels written are not kept, and reading gives zeros.
 */
#pragma once

#include "host/gpu/Gpu.h"

#include <algorithm>
#include <vector>

namespace host
{

// A GPU that draws nothing and writes down what it is told.
class GpuRecorder final : public Gpu
{
public:
    enum class Order
    {
        Create,
        Delete,
        Write,
        Read,
        Draw,
        Present
    };

    // pass and quads are filled for a draw and stay empty for the other orders.
    struct Call
    {
        Order order;
        GpuTexture texture; // for a draw, the target
        GpuPass pass = {};
        std::vector<GpuQuad> quads = {};
    };

    // Both limits are merely reported through m_info; CreateTexture does not compare sizes with
    // them.
    explicit GpuRecorder(int maxTextureSize = 4096, int freeMemoryMb = 0)
    {
        m_info = {.name = "recorder", .maxTextureSize = maxTextureSize, .freeMemoryMb = freeMemoryMb};
    }

    GpuTexture CreateTexture(int, int) override
    {
        // A refused texture leaves no call in the list and uses up no number.
        if (hasRoom)
            calls.push_back({Order::Create, ++m_textures});
        return hasRoom ? m_textures : 0;
    }
    void DeleteTexture(GpuTexture texture) override { calls.push_back({Order::Delete, texture}); }
    void Write(GpuTexture texture, const PictureView&) override { calls.push_back({Order::Write, texture}); }
    void Read(GpuTexture texture, std::span<std::uint32_t> pixels) override
    {
        std::ranges::fill(pixels, 0);
        calls.push_back({Order::Read, texture});
    }
    void Draw(const GpuPass& pass, std::span<const GpuQuad> quads) override
    {
        // The quads are copied, since the caller's span need not outlive the call.
        calls.push_back({Order::Draw, pass.target, pass, {quads.begin(), quads.end()}});
    }
    void Present(GpuTexture texture, const Rect&, const Rect&) override { calls.push_back({Order::Present, texture}); }

    bool hasRoom = true; // for more textures
    std::vector<Call> calls;

private:
    GpuTexture m_textures = 0;
};

} // namespace host
