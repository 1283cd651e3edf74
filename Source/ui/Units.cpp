/*
 * Turns the numbers of scripts and the player's speed settings into frames, counter modes and draw
 * modes. An ease word is split in two: the low half gives the duration, the high half the curve,
 * and StartEased feeds both to a counter.
 */
#include "ui/Units.h"

#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/Counter.h"
#include "ui/EaseWord.h"

#include <algorithm>
#include <iterator>

namespace
{

// Speeds run from 0 to 32.
int ScaleBySpeed(int frames, int speed)
{
    // Speed 16 keeps a duration, 0 doubles it and 32 makes it 0; 30 frames at speed 24 become 15.
    return static_cast<int>(std::int64_t{frames} * (32 - speed) / 16);
}

} // namespace

int HundredthsToFrames(int easeWord)
{
    // 150 hundredths become 90 frames. A plain 1 would round down to 0, hence its own case.
    return easeWord == 1 ? 1 : (easeWord & 0xFFFF) * 3 / 5;
}

int GetEaseMode(int easeWord)
{
    const int curve = easeWord & ~0xFFFF;
    return curve == kEaseIn    ? CounterMode::Accelerate
           : curve == kEaseOut ? CounterMode::Decelerate
                               : CounterMode::Linear;
}

void StartEased(CCounter& counter, int easeWord, int to)
{
    counter.StartTo(GetEaseMode(easeWord), HundredthsToFrames(easeWord), to);
}

int ScaleEffectDuration(int frames)
{
    return g_stateMap.GetInt(key::EffectSpeedFixed) ? frames : ScaleBySpeed(frames, g_settings.effectSpeed);
}

int ScaleWindowFrames(int frames)
{
    // At speed 32 the product is 0, and the window still gets its one frame.
    return std::max(1, ScaleBySpeed(frames, g_settings.windowSpeed));
}

int MenuFrames(int frames)
{
    return std::max(1, ScaleBySpeed(frames, g_settings.menuSpeed));
}

int ToDrawMode(int number)
{
    static constexpr std::uint32_t modes[] = {DrawMode::Normal, DrawMode::Dark, DrawMode::Light,   DrawMode::Alpha,
                                              DrawMode::Add,    DrawMode::Dec,  DrawMode::AlphaAdd};
    return static_cast<int>(number >= 0 && number < static_cast<int>(std::size(modes)) ? modes[number]
                                                                                       : DrawMode::Normal);
}
