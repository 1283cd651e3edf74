/*
 * Translates between party numbers, menu places and character numbers through one table, as the
 * character numbers run from 28 in menu order.
 */
#include "game/party/Heroines.h"

#include "state/ControllerState.h"

#include <algorithm>
#include <iterator>

namespace
{

constexpr int kMenuOrder[kHeroineCount] = {0, 1, 3, 5, 2, 4, 6};
constexpr int kFirstCharacter = 28;
constexpr int kDiraviCharacter = 63; // the only one in the dungeon-floor challenge

} // namespace

int HeroineOrderA(int place)
{
    return IsHeroine(place) ? kMenuOrder[place] : -1;
}

int HeroineOrderB(int heroine)
{
    const auto place = std::ranges::find(kMenuOrder, heroine);
    return place == std::end(kMenuOrder) ? -1 : static_cast<int>(place - std::begin(kMenuOrder));
}

int HeroineIndexFromCharNo(int character)
{
    if (g_gameMode == GameMode::Diravi && character == kDiraviCharacter)
        return 0;
    // Character 30 is place 2, so heroine 3. Numbers outside 28 to 34 fail the range check there
    // and give -1.
    return HeroineOrderA(character - kFirstCharacter);
}

int CharNoFromHeroineIndex(int heroine)
{
    const int place = HeroineOrderB(heroine);
    return place < 0 ? -1 : kFirstCharacter + place;
}
