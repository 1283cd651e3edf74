#pragma once

#include <cstdint>
#include <future>
#include <span>
#include <vector>

// A compressed block as CFile::WriteCompressed leaves it, which is packed while the game goes on: whoever reads it
// waits until it is there. Copies share their bytes. Any thread.
class CPackedBlock
{
public:
    using Bytes = std::vector<std::uint8_t>;

    CPackedBlock() = default; // no bytes at all
    CPackedBlock(Bytes packed);

    // Begins at once, on a thread of its own.
    static CPackedBlock Pack(Bytes plain);

    operator std::span<const std::uint8_t>() const;

private:
    std::shared_future<Bytes> m_bytes;
};
