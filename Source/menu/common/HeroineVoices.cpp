#include "menu/common/HeroineVoices.h"

#include "adv/scene/sound/Voice.h"
#include "base/Random.h"
#include "game/party/Heroines.h"

namespace
{

// Her files end in 1 to 9.
constexpr const char* kFileStems[kHeroineCount] = {"SorihaGrowth_", "MiruseGrowth_", "TavinaGrowth_", "YomeliGrowth_",
                                                   "KaseriGrowth_", "RinohaGrowth_", "UroGrowth_"};

std::string DrawVoiceName(int heroine, int first, int count)
{
    if (!IsHeroine(heroine) || !IsVoiceSwitchedOn(CharNoFromHeroineIndex(heroine)))
        return {};
    return kFileStems[heroine] + std::to_string(first + Rand() % count);
}

} // namespace

std::string GetAttackVoiceName(int heroine)
{
    return DrawVoiceName(heroine, 1, 6);
}

std::string GetBattleVoiceName(int heroine)
{
    return DrawVoiceName(heroine, 7, 3);
}
