#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// A version in numbers with dots: 1.2.10. Trailing zeros mean nothing, so 1.2 and 1.2.0 are the same.
class CVersionString
{
public:
    explicit CVersionString(std::string_view text);

    // The text held numbers with single dots between them, and nothing else.
    bool IsValid() const { return m_bValid; }

    // What is no version is older than everything, and nothing is older than it.
    friend bool IsOlderVersion(const CVersionString& a, const CVersionString& b);

private:
    bool Parse(std::string_view text);

    std::vector<std::uint64_t> m_parts;
    bool m_bValid;
};
