#include "game/party/Heroines.h"

#include "state/ControllerState.h"

#include <algorithm>
#include <iterator>

namespace
{

constexpr int MenuOrder[HeroineCount] = {0, 1, 3, 5, 2, 4, 6};
constexpr int FirstCharacter = 28;
constexpr int DiraviCharacter = 63; // the only one in the dungeon-floor challenge

} // namespace

int HeroineOrderA(int place)
{
    return IsHeroine(place) ? MenuOrder[place] : -1;
}

int HeroineOrderB(int heroine)
{
    const auto place = std::ranges::find(MenuOrder, heroine);
    return place == std::end(MenuOrder) ? -1 : static_cast<int>(place - std::begin(MenuOrder));
}

int HeroineIndexFromCharNo(int character)
{
    if (g_gameMode == GameMode::Diravi && character == DiraviCharacter)
        return 0;
    return HeroineOrderA(character - FirstCharacter);
}

int CharNoFromHeroineIndex(int heroine)
{
    const int place = HeroineOrderB(heroine);
    return place < 0 ? -1 : FirstCharacter + place;
}
