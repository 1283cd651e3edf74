/*
 * Decodes bytes from a bit stream that begins with its own code tree. Decode has ReadTree build
 * the nodes and FillLookup spread them over a table indexed by the next 11 bits, so that a short
 * code takes one look and just the longer ones walk on through the tree. Take and Refill feed both
 * steps from the 64-bit window m_bits.
 */
#include "engine/platform/Huffman.h"

namespace
{

constexpr std::size_t FirstNode = 256;
constexpr std::size_t MaxNodes = 255;

} // namespace

void CHuffman::Refill()
{
    while (m_bitCount <= 56)
    {
        // Padding bytes are counted in m_next too, which is how HasOverrun notices them.
        const std::uint64_t byte = m_next < m_source.size() ? m_source[m_next] : 0xFF;
        m_bits |= byte << (56 - m_bitCount);
        m_bitCount += 8;
        ++m_next;
    }
}

unsigned CHuffman::Take(int count)
{
    if (m_bitCount < count)
        Refill();
    const unsigned bits = static_cast<unsigned>(m_bits >> (64 - count));
    m_bits <<= count;
    m_bitCount -= count;
    return bits;
}

// The tree in its own order: 1 is a node with its left and its right side, 0 is a byte.
std::uint16_t CHuffman::ReadTree()
{
    if (Take(1) == 0)
        return static_cast<std::uint16_t>(Take(8));
    // Past the source the bits are all 1, so a cut tree would open nodes without end; this limit
    // stops the recursion with a byte.
    if (m_nodes.size() == MaxNodes)
        return 0xFF;
    const std::size_t node = m_nodes.size();
    m_nodes.emplace_back();
    for (int side = 0; side < 2; ++side)
    {
        // Read before m_nodes is indexed, because the recursion can move the vector's storage.
        const std::uint16_t child = ReadTree();
        m_nodes[node].children[side] = child;
    }
    return static_cast<std::uint16_t>(FirstNode + node);
}

void CHuffman::FillLookup(std::uint16_t node, unsigned code, int bits)
{
    if (node >= FirstNode && bits < LookupBits)
    {
        for (unsigned side = 0; side < 2; ++side)
            FillLookup(m_nodes[node - FirstNode].children[side], code << 1 | side, bits + 1);
        return;
    }
    // The 3-bit code 101 fills the 256 entries from 1280 to 1535, whatever the 8 bits behind it
    // are.
    const unsigned first = code << (LookupBits - bits);
    for (unsigned i = 0; i < 1u << (LookupBits - bits); ++i)
        m_lookup[first + i] = {node, static_cast<std::uint8_t>(bits)};
}

std::size_t CHuffman::Decode(std::span<std::uint8_t> destination, std::span<const std::uint8_t> source)
{
    m_source = source;
    m_next = 0;
    m_bits = 0;
    m_bitCount = 0;
    m_nodes.clear();
    FillLookup(ReadTree(), 0, 0);

    std::size_t written = 0;
    for (; written < destination.size(); ++written)
    {
        if (m_bitCount < LookupBits)
        {
            Refill();
            if (HasOverrun())
                return 0;
        }
        const Lookup found = m_lookup[m_bits >> (64 - LookupBits)];
        m_bits <<= found.bits;
        m_bitCount -= found.bits;
        std::uint16_t node = found.node;
        while (node >= FirstNode)
            node = m_nodes[node - FirstNode].children[Take(1)];
        destination[written] = static_cast<std::uint8_t>(node);
    }
    return HasOverrun() ? 0 : written;
}

// The last byte of a source may have been left out when all its bits are 1.
bool CHuffman::HasOverrun() const
{
    // Compares the bits used up, m_next * 8 - m_bitCount, with one byte more than the source: 10
    // bytes allow 88 bits.
    return m_next * 8 > (m_source.size() + 1) * 8 + m_bitCount;
}
