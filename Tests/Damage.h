#pragma once

#include <cstdint>
#include <random>
#include <string>

// Feeds a reader damaged copies of a good file: cut, with wrong bytes, with impossible numbers, with parts
// left out or doubled. The reader may refuse or accept them; the sanitizers see to the rest, and the tests
// allow no single block of memory above 512 MB.
template <class Bytes, class Read>
void ReadDamaged(const Bytes& good, Read read, int copies = 3000)
{
    std::mt19937 random(1);
    for (int i = 0; i < copies; ++i)
    {
        Bytes bytes = good;
        for (int faults = 1 + static_cast<int>(random() % 3); faults > 0 && !bytes.empty(); --faults)
        {
            const std::size_t place = random() % bytes.size();
            const std::size_t length = std::min<std::size_t>(1 + random() % 16, bytes.size() - place);
            const auto at = bytes.begin() + static_cast<std::ptrdiff_t>(place);
            switch (random() % 5)
            {
            case 0:
                bytes.resize(place);
                break;
            case 1:
                bytes[place] = static_cast<typename Bytes::value_type>(random());
                break;
            case 2:
            {
                // A number that is too large, negative or zero, where numbers often stand.
                const std::uint32_t values[] = {0xFFFFFFFF, 0x7FFFFFFF, 0x80000000, 0x10000, 0};
                const std::uint32_t value = values[random() % 5];
                for (std::size_t byte = 0; byte < 4 && place / 4 * 4 + byte < bytes.size(); ++byte)
                    bytes[place / 4 * 4 + byte] = static_cast<typename Bytes::value_type>(value >> 8 * byte);
                break;
            }
            case 3:
                bytes.erase(at, at + static_cast<std::ptrdiff_t>(length));
                break;
            default:
                const Bytes part(at, at + static_cast<std::ptrdiff_t>(length));
                bytes.insert(at, part.begin(), part.end());
                break;
            }
        }
        read(std::move(bytes));
    }
}
