#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Huffman codes behind their own code tree, the highest bit first.
class CHuffman
{
public:
    // Bytes written; 0 when the source ends early.
    std::size_t Decode(std::span<std::uint8_t> destination, std::span<const std::uint8_t> source);

private:
    static constexpr int LookupBits = 11;

    struct Node
    {
        // A node number, or below 256 the byte that the code stands for.
        std::array<std::uint16_t, 2> children{};
    };

    // Where the next bits lead: `bits` of them are used up.
    struct Lookup
    {
        std::uint16_t node = 0;
        std::uint8_t bits = 0;
    };

    std::uint16_t ReadTree();
    void FillLookup(std::uint16_t node, unsigned code, int bits);

    // The next bits, the first one on top. Beyond the source all are 1.
    void Refill();
    unsigned Take(int count);
    bool HasOverrun() const;

    std::span<const std::uint8_t> m_source;
    std::size_t m_next = 0;
    std::uint64_t m_bits = 0;
    int m_bitCount = 0;

    std::vector<Node> m_nodes;
    std::array<Lookup, 1 << LookupBits> m_lookup;
};
