/*
 * Expands one block of Huffman codes. Decode() reads the code tree at the front of the source,
 * spreads it over a table indexed by the next 11 bits, joins neighbouring short codes there, and
 * then turns the remaining bits into bytes until the destination is full. Longer codes leave the
 * table at a tree node and are finished bit by bit in Walk(). Node numbers start at 256, so one
 * value holds either a byte or a node.
 */
#include "engine/platform/file/Huffman.h"

#include <cstring>

namespace
{

constexpr std::size_t kFirstNode = 256;
constexpr std::size_t kMaxNodes = 255;

} // namespace

// Beyond the end of the source all bits are 1.
class CHuffman::BitReader
{
public:
    explicit BitReader(std::span<const std::uint8_t> source) : m_source(source) {}

    // Brings 56 bits or more within reach.
    void Refill()
    {
        // Eight bytes are loaded, but just the whole ones that fit are counted: with 13 bits held,
        // (63 - 13) / 8 = 6 bytes go in and 13 | 56 = 61. Bits below the count are the same ones
        // the next refill ORs in again.
        if (m_next + sizeof m_bits <= m_source.size())
        {
            std::uint64_t word;
            std::memcpy(&word, m_source.data() + m_next, sizeof word);
            m_bits |= __builtin_bswap64(word) >> m_count;
            m_next += static_cast<std::size_t>(63 - m_count) / 8;
            m_count |= 56;
            return;
        }
        for (; m_count <= 56; m_count += 8, ++m_next)
            m_bits |= std::uint64_t{m_next < m_source.size() ? m_source[m_next] : 0xFFu} << (56 - m_count);
    }

    bool Has(int count) const { return m_count >= count; }

    unsigned Peek(int count) const { return static_cast<unsigned>(m_bits >> (64 - count)); }

    void Skip(int count)
    {
        m_bits <<= count;
        m_count -= count;
    }

    unsigned Take(int count)
    {
        if (!Has(count))
            Refill();
        const unsigned bits = Peek(count);
        Skip(count);
        return bits;
    }

    // The last byte of a source may have been left out when all its bits are 1.
    bool HasOverrun() const { return m_next * 8 > (m_source.size() + 1) * 8 + static_cast<std::size_t>(m_count); }

private:
    std::span<const std::uint8_t> m_source;
    std::size_t m_next = 0;
    std::uint64_t m_bits = 0; // the next one on top
    int m_count = 0;
};

// The tree in its own order: 1 is a node, followed by its left and its right side, 0 is a byte.
CHuffman::Target CHuffman::ReadTree(BitReader& bits)
{
    if (bits.Take(1) == 0)
        return static_cast<Target>(bits.Take(8));
    // 256 different bytes need 255 nodes. The limit also ends the recursion on an endless run of 1
    // bits, such as the padding behind a short source.
    if (m_nodes.size() == kMaxNodes)
        return 0xFF;
    const std::size_t node = m_nodes.size();
    m_nodes.emplace_back();
    const Target left = ReadTree(bits);
    const Target right = ReadTree(bits);
    // Stored by index after both sides are read, because the recursion may move the vector.
    m_nodes[node] = {left, right};
    return static_cast<Target>(kFirstNode + node);
}

void CHuffman::FillLookup(Target target, unsigned code, int length)
{
    if (target >= kFirstNode && length < kLookupBits)
    {
        for (unsigned side = 0; side < 2; ++side)
            FillLookup(m_nodes[target - kFirstNode][side], code << 1 | side, length + 1);
        return;
    }
    // The free low bits take every value: code 101 of length 3 fills 256 slots from 5 << 8 = 1280.
    // A node met at 11 bits fills one slot, with bytes = 0.
    const unsigned first = code << (kLookupBits - length);
    for (unsigned i = 0; i < 1u << (kLookupBits - length); ++i)
        m_lookup[first + i] = {target, 0, static_cast<std::uint8_t>(length), target < kFirstNode};
}

// Short codes leave room for a second one.
void CHuffman::PairLookup()
{
    // Second codes come from a copy, as slots of m_lookup may be paired already. The zeros shifted
    // in do no harm, since a pair above 11 bits is refused: 3 + 8 fits, 3 + 9 does not.
    const auto single = m_lookup;
    for (std::size_t i = 0; i < m_lookup.size(); ++i)
    {
        Lookup& first = m_lookup[i];
        const Lookup& second = single[i << first.bits & (m_lookup.size() - 1)];
        if (first.bytes != 1 || second.bytes != 1 || first.bits + second.bits > kLookupBits)
            continue;
        first.second = static_cast<std::uint8_t>(second.target);
        first.bits += second.bits;
        first.bytes = 2;
    }
}

std::size_t CHuffman::Decode(std::span<std::uint8_t> destination, std::span<const std::uint8_t> source)
{
    BitReader bits(source);
    m_nodes.clear();
    const Target root = ReadTree(bits);
    FillLookup(root, 0, 0);
    PairLookup();

    std::uint8_t* out = destination.data();
    std::uint8_t* const end = out + destination.size();
    while (out < end && !bits.HasOverrun())
    {
        bits.Refill();
        // Needs room for two, since out[1] is written even when the slot holds one byte.
        while (end - out >= 2 && bits.Has(kLookupBits))
        {
            const Lookup found = m_lookup[bits.Peek(kLookupBits)];
            bits.Skip(found.bits);
            if (found.bytes > 0)
            {
                out[0] = static_cast<std::uint8_t>(found.target);
                out[1] = found.second;
                out += found.bytes;
                continue;
            }
            *out++ = Walk(found.target, bits);
        }
        if (end - out == 1)
            *out++ = Walk(root, bits);
    }
    return bits.HasOverrun() ? 0 : destination.size();
}

std::uint8_t CHuffman::Walk(Target target, BitReader& bits) const
{
    while (target >= kFirstNode)
        target = m_nodes[target - kFirstNode][bits.Take(1)];
    return static_cast<std::uint8_t>(target);
}
