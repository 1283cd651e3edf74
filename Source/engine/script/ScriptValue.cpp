/*
 * Converts script values between numbers and texts when a command asks for the other kind, and
 * answers a missing argument with an empty value. No text is refused: what cannot be read as a
 * number gives 0.
 */
#include "engine/script/ScriptValue.h"

#include <cctype>
#include <cstdint>
#include <cstdio>

namespace
{

// Reads digits up to the first other character; numbers wrap at 32 bits.
int ReadDigits(const std::string& text, std::size_t position, unsigned base)
{
    std::uint32_t number = 0;
    for (; position < text.size(); ++position)
    {
        const auto c = static_cast<unsigned char>(text[position]);
        if (base == 16 ? !std::isxdigit(c) : !std::isdigit(c))
            break;
        // For "1F" in base 16 this gives 1, then 1 * 16 + 15 = 31.
        number = number * base + (std::isdigit(c) ? c - '0' : std::tolower(c) - 'a' + 10);
    }
    return static_cast<int>(number);
}

int TextToInt(const std::string& text)
{
    // A bare "0x" falls through to the decimal digits and gives 0.
    if (text.size() > 2 && text.starts_with("0x"))
        return ReadDigits(text, 2, 16);
    if (text == "true" || text == "TRUE")
        return 1;
    if (text.starts_with('-'))
        return -ReadDigits(text, 1, 10);
    return ReadDigits(text, text.starts_with('+') ? 1 : 0, 10);
}

} // namespace

int ScriptValue::GetInt() const
{
    if (const int* number = std::get_if<int>(&m_value))
        return *number;
    if (const std::string* text = std::get_if<std::string>(&m_value))
        return TextToInt(*text);
    if (const double* number = std::get_if<double>(&m_value))
        return static_cast<int>(*number);
    return 0;
}

std::string ScriptValue::GetString() const
{
    if (const std::string* text = std::get_if<std::string>(&m_value))
        return *text;
    if (const int* number = std::get_if<int>(&m_value))
        return std::to_string(*number);
    if (const double* number = std::get_if<double>(&m_value))
    {
        char text[32];
        // Six significant digits at most, without trailing zeros: 0.5 gives "0.5", 1234567.0 gives
        // "1.23457e+06".
        std::snprintf(text, sizeof text, "%g", *number);
        return text;
    }
    return {};
}

const ScriptValue& ScriptArgs::At(std::size_t index) const
{
    // Static, since the caller gets a reference that has to outlive this call.
    static const ScriptValue missing;
    return index < m_values.size() ? m_values[index] : missing;
}
