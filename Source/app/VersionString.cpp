/*
 * Splits a version into numbers, so that versions compare by value and not as text.
 */
#include "app/VersionString.h"

#include <charconv>
#include <limits>

// Parse fills m_parts during initialization, which works because m_parts is declared before
// m_bValid.
CVersionString::CVersionString(std::string_view text) : m_bValid(Parse(text))
{
    while (!m_parts.empty() && m_parts.back() == 0)
        m_parts.pop_back();
}

bool CVersionString::Parse(std::string_view text)
{
    const char* at = text.data();
    const char* const end = at + text.size();
    while (at != end)
    {
        std::uint64_t part = std::numeric_limits<std::uint64_t>::max(); // of a number that is too long
        const auto [next, error] = std::from_chars(at, end, part);
        if (error == std::errc::invalid_argument)
            return false;
        m_parts.push_back(part);
        // Skips one dot only, so in "1..2" the second one fails as a number.
        at = next != end && *next == '.' ? next + 1 : next;
    }
    return !text.empty();
}

bool IsOlderVersion(const CVersionString& a, const CVersionString& b)
{
    // Compares part by part: 1.9 is older than 1.10, and 1.2 older than 1.2.1.
    return !a.IsValid() || (b.IsValid() && a.m_parts < b.m_parts);
}
