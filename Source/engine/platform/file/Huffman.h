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
    class BitReader;

    static constexpr int kLookupBits = 11;

    // A node number, or below 256 the byte that a code stands for.
    using Target = std::uint16_t;

    // Where the next bits lead, and how many of them are used up: to a node, or to one or two bytes.
    struct Lookup
    {
        Target target = 0;
        std::uint8_t second = 0;
        std::uint8_t bits : 6 = 0;
        std::uint8_t bytes : 2 = 0;
    };

    Target ReadTree(BitReader& bits);
    void FillLookup(Target target, unsigned code, int length);
    void PairLookup();
    std::uint8_t Walk(Target target, BitReader& bits) const;

    std::vector<std::array<Target, 2>> m_nodes;
    std::array<Lookup, 1 << kLookupBits> m_lookup;
};
