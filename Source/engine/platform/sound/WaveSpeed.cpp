/*
 * Shortens a voice by melting neighbouring periods into one. ChangeWaveSpeed fixes the length of
 * the result first, then unpacks each channel into ints, lets SpeedUp shorten it and packs it
 * back. SpeedUp asks FindPeriod anew at each step, because the pitch of a voice moves.
 */
#include "engine/platform/sound/WaveSpeed.h"

namespace
{

// One channel as plain numbers around 0.
std::vector<int> TakeChannel(std::span<const std::uint8_t> samples, const host::SoundFormat& format, int channel)
{
    std::vector<int> result(samples.size() / format.FrameBytes());
    for (std::size_t i = 0; i < result.size(); ++i)
    {
        const std::uint8_t* const at = samples.data() + i * format.FrameBytes() + channel * format.bits / 8;
        result[i] = format.bits == 8 ? *at - 128 : static_cast<std::int16_t>(at[0] | at[1] << 8);
    }
    return result;
}

void PutChannel(std::span<std::uint8_t> samples, const host::SoundFormat& format, int channel,
                std::span<const int> values)
{
    for (std::size_t i = 0; i < values.size(); ++i)
    {
        std::uint8_t* const at = samples.data() + i * format.FrameBytes() + channel * format.bits / 8;
        at[0] = static_cast<std::uint8_t>(format.bits == 8 ? values[i] + 128 : values[i]);
        if (format.bits == 16)
            at[1] = static_cast<std::uint8_t>(values[i] >> 8);
    }
}

// How far the voice has to move to look like itself again: 5 to 20 ms, judged over one.
std::size_t FindPeriod(const int* voice, int rate)
{
    // At 22050 Hz the lags run from 110 to 441 and the window is 22 samples, so the furthest read
    // is voice[462]. SpeedUp keeps 882 samples ahead for this.
    const std::size_t shortest = rate / 200;
    const std::size_t longest = rate / 50;
    const std::size_t window = rate / 1000;
    std::size_t period = shortest;
    // Starting from 0 makes silence, where no product is positive, fall back to the shortest
    // period.
    std::int64_t best = 0;
    for (std::size_t lag = shortest; lag <= longest; ++lag)
    {
        std::int64_t likeness = 0;
        for (std::size_t i = 0; i < window; ++i)
            likeness += static_cast<std::int64_t>(voice[i]) * voice[lag + i];
        if (likeness > best)
        {
            best = likeness;
            period = lag;
        }
    }
    return period;
}

std::vector<int> SpeedUp(const std::vector<int>& voice, std::size_t length, int rate, int speed)
{
    std::vector<int> result(length);
    // Melting reads up to two of the longest periods ahead, so the loop ends that far before the
    // end. What is not written by then stays 0.
    const std::size_t reach = 2 * (rate / 50);
    std::size_t out = 0;
    for (std::size_t in = 0; in + reach < voice.size();)
    {
        // Two periods melt into one, and the next ones are taken over until the speed is right.
        const std::size_t period = FindPeriod(&voice[in], rate);
        const int count = static_cast<int>(period);
        for (int i = 0; i < count && out + i < length; ++i)
            result[out + i] = voice[in + i] * (count - i) / count + i * voice[in + period + i] / count;
        // With a period of 100 and speed 15, kept is 200: 300 samples go in and 200 come out. At
        // speed 30 kept is 50, so the next round writes over the second half of this one, and 150
        // become 50.
        const std::size_t kept = period * 10 / (speed - 10);
        for (std::size_t i = period; i < kept && out + i < length && in + period + i < voice.size(); ++i)
            result[out + i] = voice[in + period + i];
        out += kept;
        in += period + kept;
    }
    return result;
}

} // namespace

std::vector<std::uint8_t> ChangeWaveSpeed(std::span<const std::uint8_t> samples, const host::SoundFormat& format,
                                          int speed)
{
    if (speed <= 10)
        return {samples.begin(), samples.end()};
    const std::size_t length = samples.size() / format.FrameBytes() * 10 / speed;
    std::vector<std::uint8_t> result(length * format.FrameBytes());
    for (int channel = 0; channel < format.channels; ++channel)
        PutChannel(result, format, channel, SpeedUp(TakeChannel(samples, format, channel), length, format.rate, speed));
    return result;
}
