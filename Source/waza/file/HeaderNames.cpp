/*
 * Finds a free name by counting up the number at the end of a given one. Each attempt adds its own
 * offset to the same start, and the caller's test decides whether the result is taken.
 */
#include "waza/file/HeaderNames.h"

#include "base/Format.h"

std::string IncrementTrailingNumber(const std::string& text, int delta)
{
    constexpr std::size_t kMostDigits = 18; // further ones count as text
    // For a text of digits alone, npos + 1 wraps to 0, so all of it is the number: "0042" has four
    // digits.
    const std::size_t digits = std::min(text.size() - (text.find_last_not_of("0123456789") + 1), kMostDigits);
    if (digits == 0)
        return text;
    const std::size_t start = text.size() - digits;
    const long long number = std::max(std::stoll(text.substr(start)) + delta, 0LL);
    return text.substr(0, start) + Format("%0*lld", static_cast<int>(digits), number);
}

std::string NextHeaderName(const std::string& start, const std::function<bool(const std::string&)>& isUsed)
{
    for (int attempt = 1;; ++attempt)
    {
        std::string name = IncrementTrailingNumber(start, attempt);
        if (name == start)
            name = Format("%04d", attempt);
        if (!isUsed(name))
            return name;
    }
}
