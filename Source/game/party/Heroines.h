#pragma once

// The seven heroines are numbered 0 to 6 in the party; -1 is nobody, AllHeroines everybody.
// Scripts and battles know them by character numbers, menus show them in an order of their own.
inline constexpr int kHeroineCount = 7;
inline constexpr int kAllHeroines = -999;

constexpr bool IsHeroine(int heroine)
{
    return heroine >= 0 && heroine < kHeroineCount;
}

// -1 for anybody else.
int HeroineIndexFromCharNo(int character);
int CharNoFromHeroineIndex(int heroine);

// Who stands at a place of the menus, and where a heroine stands; -1 outside.
int HeroineOrderA(int place);
int HeroineOrderB(int heroine);
