#pragma once

namespace sampledata
{

// The character numbers of heroines 0 to 6.
inline constexpr int kHeroineCharacters[] = {28, 29, 32, 30, 33, 31, 34};

} // namespace sampledata
