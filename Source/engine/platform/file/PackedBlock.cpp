/*
 * Holds a compressed block in a shared future, so that one given ready and one still being packed
 * are read the same way.
 */
#include "engine/platform/file/PackedBlock.h"

#include "engine/platform/file/File.h"

#include <utility>

CPackedBlock::CPackedBlock(Bytes packed)
{
    std::promise<Bytes> bytes;
    bytes.set_value(std::move(packed));
    m_bytes = bytes.get_future();
}

CPackedBlock CPackedBlock::Pack(Bytes plain)
{
    CPackedBlock block;
    block.m_bytes = std::async([plain = std::move(plain)] {
        Bytes packed;
        CFile(packed).WriteCompressed(plain.data(), static_cast<std::uint32_t>(plain.size()));
        return packed;
    });
    return block;
}

CPackedBlock::operator std::span<const std::uint8_t>() const
{
    // The span points into the shared bytes, so a copy of the block must outlive it.
    return m_bytes.valid() ? std::span<const std::uint8_t>(m_bytes.get()) : std::span<const std::uint8_t>();
}
