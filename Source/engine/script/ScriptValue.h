#pragma once

#include <cstddef>
#include <string>
#include <variant>
#include <vector>

// A value on its way into or out of a command: a number or a text. Texts turn into numbers and back
// wherever the other kind is asked for, since scripts mix them freely.
class ScriptValue
{
public:
    ScriptValue() = default; // nothing: the number 0, the empty text
    ScriptValue(int number) : m_value(number) {}
    ScriptValue(double number) : m_value(number) {}
    ScriptValue(std::string text) : m_value(std::move(text)) {}
    ScriptValue(const char* text) : m_value(std::string(text)) {}

    bool IsInt() const { return std::holds_alternative<int>(m_value); }
    bool IsText() const { return std::holds_alternative<std::string>(m_value); }

    // Of a text: "0x1F" as hexadecimal, "true" and "TRUE" as 1, otherwise the digits it begins with.
    int GetInt() const;
    std::string GetString() const;

private:
    std::variant<std::monostate, int, double, std::string> m_value;
};

// The arguments of one command call, in the order in which the script wrote them. A script may leave
// the last ones out: they read as 0 and as the empty text.
class ScriptArgs
{
public:
    static constexpr std::size_t kMaxCount = 32;

    ScriptArgs() = default;
    explicit ScriptArgs(std::vector<ScriptValue> values) : m_values(std::move(values)) {}

    const ScriptValue& At(std::size_t index) const;
    const std::vector<ScriptValue>& GetValues() const { return m_values; }

private:
    std::vector<ScriptValue> m_values;
};
