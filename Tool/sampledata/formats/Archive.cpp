/*
 * Packs files into one archive in memory: a short header, the packed entries one after another,
 * then a table with their names, offsets and sizes, and finally the length of that table. The
 * table can only follow the entries because it holds their packed sizes, so a reader starts from
 * the last four bytes. Two of the packers are written out here: one replaces repeated runs by
 * references into a sliding window, the other gives frequent bytes shorter codes and writes its
 * code tree ahead of them.
 */
#include "sampledata/formats/Archive.h"

#include "host/Text.h"

#include <array>
#include <cstring>
#include <memory>
#include <queue>
#include <stdexcept>
#include <zlib.h>

namespace sampledata
{

namespace
{

// The lowest byte comes first: 0x0102 becomes 02 01 00 00.
void AppendNumber(Bytes& bytes, std::uint32_t number)
{
    for (int shift = 0; shift < 32; shift += 8)
        bytes += static_cast<char>(number >> shift);
}

Bytes PackZlib(std::string_view bytes)
{
    // compressBound gives the greatest size the result can have. `size` goes in as the room there
    // is and comes out as the bytes used, to which the buffer is then cut.
    Bytes packed(compressBound(bytes.size()), '\0');
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    packed.resize(size);
    return packed;
}

Bytes Pack(const Bytes& bytes, PackMethod method)
{
    switch (method)
    {
    case PackMethod::Slide:
        return PackSlide(bytes);
    case PackMethod::Huffman:
        return PackHuffman(bytes);
    case PackMethod::Zlib:
        return PackZlib(bytes);
    // Stores the bytes as they are. ByName would end here as well, so MakeArchive replaces it by
    // the method for the entry's name first.
    default:
        return bytes;
    }
}

// Finds earlier places with the same three bytes.
class Matches
{
public:
    explicit Matches(std::string_view bytes) : m_bytes(bytes), m_previous(bytes.size(), kNone) { m_last.fill(kNone); }

    // Distance and length of the longest run that lies in the window; length 0 without one.
    std::pair<std::size_t, std::size_t> Longest(std::size_t at) const
    {
        std::size_t bestDistance = 0;
        // One less than the least length, so that only a run of three or more bytes counts as
        // found.
        std::size_t bestLength = kLeastLength - 1;
        const std::size_t most = std::min(kMostLength, m_bytes.size() - at);
        int tries = 64;
        // The chain leads from the newest place to older ones, so the first that is too far away
        // ends the search. The limit of tries keeps input with many repetitions fast, at the price
        // of sometimes missing a longer run.
        for (std::size_t from = Head(at); from != kNone && at - from <= kWindowSize && tries-- > 0;
             from = m_previous[from])
        {
            std::size_t length = 0;
            // Places with the same hash may differ, so all bytes are compared. The run may reach
            // past `at` itself: in "aaaa" the run at 1 has distance 1 and length 3.
            while (length < most && m_bytes[from + length] == m_bytes[at + length])
                ++length;
            if (length > bestLength)
            {
                bestLength = length;
                bestDistance = at - from;
            }
        }
        return {bestDistance, bestDistance > 0 ? bestLength : 0};
    }

    // Must be called for every place in rising order, and only after Longest for that place, which
    // would otherwise find itself at distance 0.
    void Pass(std::size_t at)
    {
        if (at + kLeastLength > m_bytes.size())
            return;
        m_previous[at] = m_last[Hash(at)];
        m_last[Hash(at)] = at;
    }

    static constexpr std::size_t kWindowSize = 4096;
    // A reference has 4 bits for the length less 3, hence 3 to 18, and 12 bits for a place in the
    // window of 4096.
    static constexpr std::size_t kLeastLength = 3;
    static constexpr std::size_t kMostLength = 18;

private:
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);

    // The last two places have no three bytes to hash and so start no run.
    std::size_t Head(std::size_t at) const { return at + kLeastLength > m_bytes.size() ? kNone : m_last[Hash(at)]; }

    std::size_t Hash(std::size_t at) const
    {
        const auto byte = [this, at](std::size_t i) { return static_cast<std::uint8_t>(m_bytes[at + i]); };
        // The mask leaves 14 bits, as many as the 0x4000 entries of m_last need.
        return (byte(0) << 10 ^ byte(1) << 5 ^ byte(2)) & 0x3FFF;
    }

    std::string_view m_bytes;
    std::vector<std::size_t> m_previous;
    std::array<std::size_t, 0x4000> m_last;
};

class BitWriter
{
public:
    // Writes the lowest `count` bits of the code, the highest of them first, and fills bytes from
    // the top: 101 in an empty writer gives 0xA0. Unused bits of the last byte stay 0.
    void Write(std::uint64_t code, int count)
    {
        while (count-- > 0)
        {
            if (m_used++ % 8 == 0)
                m_bytes += '\0';
            m_bytes.back() = static_cast<char>(m_bytes.back() | (code >> count & 1) << (7 - (m_used - 1) % 8));
        }
    }

    Bytes Take() { return std::move(m_bytes); }

private:
    Bytes m_bytes;
    std::size_t m_used = 0;
};

// A node has either both sides or none; without them it is a leaf, and only then does `byte`
// count.
struct CodeNode
{
    std::size_t weight = 0;
    int byte = 0;
    std::shared_ptr<CodeNode> sides[2];
};

struct Code
{
    std::uint64_t bits = 0;
    int length = 0;
};

std::shared_ptr<CodeNode> MakeCodeTree(std::string_view bytes)
{
    std::array<std::size_t, 256> weights{};
    for (const char byte : bytes)
        ++weights[static_cast<std::uint8_t>(byte)];

    // The queue puts its greatest element on top, so the reversed comparison brings out the
    // lightest node.
    const auto heavier = [](const auto& a, const auto& b) { return a->weight > b->weight; };
    using Node = std::shared_ptr<CodeNode>;
    std::priority_queue<Node, std::vector<Node>, decltype(heavier)> nodes(heavier);
    for (int byte = 0; byte < 256; ++byte)
    {
        if (weights[byte] > 0)
            nodes.push(std::make_shared<CodeNode>(CodeNode{weights[byte], byte, {}}));
    }
    // Empty input still gets a tree, a single leaf, so that WriteCodeTree has a node to write.
    if (nodes.empty())
        return std::make_shared<CodeNode>();
    // Joining the two lightest nodes puts rare bytes deepest. If there is only one kind of byte,
    // its leaf is the root and its code has length 0.
    while (nodes.size() > 1)
    {
        const auto left = nodes.top();
        nodes.pop();
        const auto right = nodes.top();
        nodes.pop();
        nodes.push(std::make_shared<CodeNode>(CodeNode{left->weight + right->weight, 0, {left, right}}));
    }
    return nodes.top();
}

void WriteCodeTree(const CodeNode& node, Code code, std::array<Code, 256>& codes, BitWriter& writer)
{
    if (!node.sides[0])
    {
        // Nine bits for a value below 256 begin with a 0, which marks a leaf; inner nodes write a
        // 1. For "aab" the tree is 1, then the leaf of 'b', then that of 'a', and the text follows
        // as 110.
        writer.Write(static_cast<std::uint64_t>(node.byte), 9);
        codes[static_cast<std::size_t>(node.byte)] = code;
        return;
    }
    writer.Write(1, 1);
    for (std::uint64_t side = 0; side < 2; ++side)
        WriteCodeTree(*node.sides[side], {code.bits << 1 | side, code.length + 1}, codes, writer);
}

} // namespace

Bytes PackSlide(std::string_view bytes)
{
    // The packed form counts places in a ring of 4096 bytes whose first byte of output lies at
    // 4078, which is 4096 - 18.
    constexpr std::size_t kWindowStart = 4078;
    Matches matches(bytes);
    Bytes packed;
    std::size_t flags = 0; // place of the flag byte
    int steps = 0;
    for (std::size_t at = 0; at < bytes.size(); ++steps)
    {
        if (steps % 8 == 0)
        {
            flags = packed.size();
            packed += '\0';
        }
        const auto [distance, found] = matches.Longest(at);
        if (found > 0)
        {
            // The low 8 bits of the place fill the first byte; its high 4 bits share the second
            // with the length. "aaaa" becomes 01 61 EE F0: flags, the letter, then place 0xFEE
            // with length 3.
            const std::size_t place = (kWindowStart + at - distance) % Matches::kWindowSize;
            packed += static_cast<char>(place);
            packed += static_cast<char>((place >> 4 & 0xF0) | (found - Matches::kLeastLength));
        }
        else
        {
            // A set bit means a plain byte, a clear one a reference; the first of eight steps has
            // the lowest bit.
            packed[flags] = static_cast<char>(packed[flags] | 1 << steps % 8);
            packed += bytes[at];
        }
        // Bytes inside a run are passed too, so that later runs can begin there.
        for (const std::size_t end = at + std::max<std::size_t>(found, 1); at < end; ++at)
            matches.Pass(at);
    }
    return packed;
}

Bytes PackHuffman(std::string_view bytes)
{
    BitWriter writer;
    std::array<Code, 256> codes;
    WriteCodeTree(*MakeCodeTree(bytes), {}, codes, writer);
    for (const char byte : bytes)
    {
        const Code& code = codes[static_cast<std::uint8_t>(byte)];
        writer.Write(code.bits, code.length);
    }
    return writer.Take();
}

Bytes MakeArchive(const std::map<std::string, Bytes>& entries, PackMethod method)
{
    constexpr std::size_t kNameSize = 64;
    Bytes archive = "PAC";
    archive += '\0';
    AppendNumber(archive, static_cast<std::uint32_t>(entries.size()));
    AppendNumber(archive, static_cast<std::uint32_t>(method));

    Bytes table;
    for (const auto& [name, bytes] : entries)
    {
        // Leaves room for at least one zero after the name.
        if (name.size() >= kNameSize)
            throw std::runtime_error("too long for an archive: " + host::ToUtf8(name));
        const Bytes packed = Pack(bytes, method == PackMethod::ByName ? GetMethodByName(name) : method);
        table += name + Bytes(kNameSize - name.size(), '\0');
        // The offset is taken before the entry is appended; the first one is 12, the size of the
        // header.
        AppendNumber(table, static_cast<std::uint32_t>(archive.size()));
        AppendNumber(table, static_cast<std::uint32_t>(bytes.size()));
        AppendNumber(table, static_cast<std::uint32_t>(packed.size()));
        archive += packed;
    }

    table = PackHuffman(table);
    // The bits are inverted after packing; the length appended below stays plain.
    for (char& byte : table)
        byte = static_cast<char>(~byte);
    archive += table;
    AppendNumber(archive, static_cast<std::uint32_t>(table.size()));
    return archive;
}

} // namespace sampledata
