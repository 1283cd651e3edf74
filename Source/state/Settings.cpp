#include "state/Settings.h"

Settings g_settings{};

std::int32_t Settings::Word(int n) const
{
    return n >= 0 && n < WordCount ? reinterpret_cast<const std::int32_t*>(this)[n] : 0;
}

std::int32_t* Settings::FindWord(int n)
{
    return n >= 0 && n < WordCount ? reinterpret_cast<std::int32_t*>(this) + n : nullptr;
}
