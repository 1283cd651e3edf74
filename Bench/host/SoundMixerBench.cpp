#include "host/sound/SoundMixer.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace
{

// One second of sound while so many voices play; the share of one core is the time as a part of a second.
// `rate`: 44100 is the device's own, others are bent to it.
void MixOneSecond(benchmark::State& state)
{
    const int rate = static_cast<int>(state.range(1));
    auto bytes = std::make_shared<std::vector<std::uint8_t>>(4 * 44100);
    for (std::size_t i = 0; i < bytes->size(); ++i)
        (*bytes)[i] = i % 2 == 0 ? static_cast<std::uint8_t>(i)
                                 : static_cast<std::uint8_t>(3 * std::sin(static_cast<double>(i) / 50));
    const auto mixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::OnDemand);
    std::vector<std::unique_ptr<host::SoundVoice>> voices;
    for (int i = 0; i < state.range(0); ++i)
    {
        voices.push_back(std::make_unique<host::SoundVoice>(mixer, host::SoundFormat{}, bytes));
        voices.back()->SetVolume(-3000);
        voices.back()->SetRate(rate);
        voices.back()->Play(true);
    }
    std::vector<float> buffer(2 * 1024);
    for (auto _ : state)
    {
        for (int done = 0; done < 44100; done += 1024)
            mixer->Mix(buffer);
        benchmark::DoNotOptimize(buffer.data());
    }
}

BENCHMARK(MixOneSecond)
    ->ArgNames({"voices", "rate"})
    ->Args({64, 44100})
    ->Args({64, 22050})
    ->Args({64, 48000})
    ->Unit(benchmark::kMillisecond);

} // namespace
