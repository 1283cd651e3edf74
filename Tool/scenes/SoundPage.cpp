/*
 * Synthesizes two pieces of music, three effects and a spoken line into a temporary folder, then
 * plays them through the engine's sound classes. Each Update applies the keys first and then mixes
 * one sixtieth of a second into m_mixed. That same block goes to the loudspeakers, to the spectrum
 * and to the meter, so the picture does not depend on a sound device. Speakers has a mixer of its
 * own, which only plays back finished blocks. Draw reads the state that Update left and mixes
 * nothing.
 */
#include "engine/platform/file/Pack.h"

#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/sound/WaveStream.h"
#include "sampledata/sound/SoundScore.h"
#include "sampledata/sound/SoundSpeech.h"
#include "scenes/Page.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <numbers>
#include <random>

namespace
{

// Counted per channel: 44100 / 60 = 735. A mixed block holds twice as many floats, left and right
// in turn.
constexpr int kFrameSamples = 735; // of one sixtieth of a second

constexpr std::uint32_t kBackground = 0xFF14161E;
constexpr std::uint32_t kPlate = 0xFF20242F;
constexpr std::uint32_t kText = 0xFFB9C0CF;
constexpr std::uint32_t kFaint = 0xFF6A7284;
constexpr std::uint32_t kLit = 0xFFF2B84B;
constexpr std::uint32_t kWave = 0xFF7FB7D9;

// Two ways to play the same bars, equally long, and some short sounds.
const char* const kScores = R"(
[Day.ogg]
tempo 100  beats 3  intro 1  loudness -20  ring 2
chords: D | D | A/C+ | Bm7 | F+m | G | D/F+ | Em7 | Asus4 |
harp: p-25 v60 l8 [o2k0o3k1k2k3k2k1 |]9
strings: v32 [o3(k1k2k3)2. |]9
flute: p15 v62 o5 l4 r2. | f+.g8a | e2c+8d8 | d.c+8<b | a2. | b.a8b | >d.e8f+ | gf+e | e2. |

[Night.ogg]
tempo 100  beats 3  intro 1  loudness -22  ring 3.2  room 120
chords: D | D | A/C+ | Bm7 | F+m | G | D/F+ | Em7 | Asus4 |
choir: v34 [o3(k1k2k3)2. |]9
harp: p-30 v40 l4 [o3k1k2k3 |]9
musicbox: p20 v74 o5 l4 r2. | f+.g8a | e2c+8d8 | d.c+8<b | a2. | b.a8b | >d.e8f+ | gf+e | e2. |

[Bell.wav]
tempo 60  loudness -20
bell: v80 o4 l2 a

[Sparkle.wav]
tempo 120  loudness -22
glass: v50 o6 l24 af+>d<b>e r f+

[Drum.wav]
tempo 120  loudness -18
taiko: v90 o2 l8 d
)";

const char8_t* const kVoice = u8"とうだいの、あかりが、きえてる。みんな、いこう！";

// Makes the sounds into a folder that stands in for the content archive.
class Content
{
public:
    Content()
    {
        std::filesystem::create_directories(m_folder);
        std::vector<std::future<void>> players;
        // Each task takes a copy of its score, since it may still run when the loop and the list
        // it walks are gone.
        for (const sampledata::SoundScore& score : sampledata::ReadScores(kScores))
            players.push_back(std::async([this, score] { Write(score.name, PlayScore(score)); }));
        // The cast is needed because char8_t is a type of its own; the u8 prefix fixes the bytes
        // as UTF-8 whatever the compiler uses for plain literals.
        Write("Voice.wav", sampledata::Speak({262, 1.14, 6.5, 0.1, 1.2}, reinterpret_cast<const char*>(kVoice)));
        // Destroying the future of a task on its own thread blocks until that task ends, so the
        // folder is opened after those files are written.
        players.clear();
        pack.OpenFolder(m_folder.string());
    }

    ~Content() { std::filesystem::remove_all(m_folder); }

    CPack pack;

private:
    void Write(const std::string& name, const sampledata::Sound& sound) const
    {
        // The ending of the name alone picks the encoder: Ogg for ".ogg", wave data for everything
        // else.
        std::ofstream(m_folder / name, std::ios::binary) << (name.ends_with(".ogg") ? ToOgg(sound) : ToWave(sound));
    }

    // The random number gives each instance its own folder, so the destructor of one does not
    // delete the files of another.
    const std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("scenes_sound_" + std::to_string(std::random_device()()));
};

// Hands what the page has mixed to the loudspeakers, if there are any, a tenth of a second later.
class Speakers
{
public:
    Speakers()
    {
        // This mixer is separate from g_soundMixer, which the page drains by hand in Update.
        // Sharing one would feed the played blocks back into the mix.
        const auto mixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
        m_voice = std::make_unique<host::SoundVoice>(mixer, host::SoundFormat{}, kSize);
        m_isOpen = m_output.Open(mixer);
        // The voice loops over its one-second buffer, and Play keeps writing ahead of the place
        // being heard.
        m_voice->Play(true);
    }

    bool IsOpen() const { return m_isOpen; }

    void Play(std::span<const float> samples)
    {
        std::vector<std::uint8_t> bytes;
        for (const float sample : samples)
        {
            // Becomes 16 bits, low byte first: 0.5 gives 16383, or 0x3FFF, stored as FF 3F.
            const int value = static_cast<int>(sample * 32767);
            bytes.push_back(static_cast<std::uint8_t>(value));
            bytes.push_back(static_cast<std::uint8_t>(value >> 8));
        }
        // The page's clock and the device's differ a little.
        const std::size_t ahead = (m_end + kSize - m_voice->GetPosition()) % kSize;
        // Below 4410 or above 70560 bytes the lead is set anew to a tenth of a second. A voice
        // that has overtaken the writer by 100 bytes shows up as 176300 and is caught by the upper
        // limit.
        if (ahead < kDelay / 4 || ahead > kDelay * 4)
            m_end = (m_voice->GetPosition() + kDelay) % kSize;
        else
            m_voice->SetRate(44100 + (static_cast<int>(ahead) - static_cast<int>(kDelay)) / 100);
        m_voice->Write(m_end, bytes);
        m_end = (m_end + bytes.size()) % kSize;
    }

private:
    // Bytes of one second at 44100 Hz, with two channels of two bytes each.
    static constexpr std::size_t kSize = 4 * 44100;
    static constexpr std::size_t kDelay = 4 * 4410;

    host::SoundOutput m_output;
    std::unique_ptr<host::SoundVoice> m_voice;
    std::size_t m_end = kDelay;
    bool m_isOpen = false;
};

// Loudness of the pitches from 60 Hz to 12 kHz, 0 to 255.
class Spectrum
{
public:
    static constexpr int kPitches = 260;
    using Column = std::array<std::uint8_t, kPitches>;

    void Add(std::span<const float> samples) // left and right side by side
    {
        // Reads in pairs, so the number of samples must be even.
        for (std::size_t i = 0; i < samples.size(); i += 2)
            m_heard.push_back((samples[i] + samples[i + 1]) / 2);
        // Drops the oldest, so that exactly kSize samples remain. This relies on m_heard starting
        // out with kSize zeros.
        m_heard.erase(m_heard.begin(), m_heard.end() - kSize);
    }

    // Fades the last 4096 samples in and out, transforms them, and takes for each pitch the
    // loudest of the bins it covers. The fading keeps the cut ends of the block from smearing over
    // the spectrum.
    Column Measure() const
    {
        std::vector<std::complex<float>> values(kSize);
        for (std::size_t i = 0; i < kSize; ++i)
            values[i] =
                m_heard[i] * (0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * static_cast<float>(i) / kSize));
        Transform(values);
        Column result;
        for (int pitch = 0; pitch < kPitches; ++pitch)
        {
            // Pitches are spaced by equal ratios over a factor of 200. Pitch 0 lies at 60 * 4096 /
            // 44100 = 5.57 and looks at bins 5 and 6; pitch 259 looks at 1092 to 1115, still well
            // below the middle of the transform at 2048.
            const double place = 60 * std::pow(200.0, pitch / double{kPitches}) * kSize / 44100;
            const auto first = static_cast<std::size_t>(place);
            const auto last = std::max(first, static_cast<std::size_t>(place * std::pow(200.0, 1.0 / kPitches)));
            float loudest = 0;
            for (std::size_t i = first; i <= last + 1; ++i)
                loudest = std::max(loudest, std::abs(values[i]));
            // The window leaves a sine of amplitude 1 with a peak of kSize / 4, which the factor
            // brings back to 1 and so to level 1. Amplitude 0.1 gives 1 - 1 / 3.6 = 0.72, stored
            // as 184, and 72 dB below full reaches 0. The 1e-9 keeps the logarithm finite in
            // silence.
            const float level = 1 + std::log10(loudest * 4 / kSize + 1e-9f) / 3.6f;
            result[pitch] = static_cast<std::uint8_t>(std::clamp(level, 0.0f, 1.0f) * 255);
        }
        return result;
    }

private:
    static constexpr std::size_t kSize = 4096;

    // The first half turn in kSize steps, computed once. Shorter transforms use the same table
    // with wider strides.
    static const std::vector<std::complex<float>>& Turns()
    {
        static const auto turns = [] {
            std::vector<std::complex<float>> values;
            for (std::size_t i = 0; i < kSize / 2; ++i)
                values.push_back(std::polar(1.0f, -2 * std::numbers::pi_v<float> * static_cast<float>(i) / kSize));
            return values;
        }();
        return turns;
    }

    // Splits into even and odd places, transforms each half and joins them. The size has to be a
    // power of two and at most kSize, or the halves and the stride into Turns() do not come out
    // even.
    static void Transform(std::vector<std::complex<float>>& values)
    {
        const std::size_t size = values.size();
        if (size == 1)
            return;
        std::vector<std::complex<float>> even(size / 2), odd(size / 2);
        for (std::size_t i = 0; i < size / 2; ++i)
        {
            even[i] = values[2 * i];
            odd[i] = values[2 * i + 1];
        }
        Transform(even);
        Transform(odd);
        for (std::size_t i = 0; i < size / 2; ++i)
        {
            // At size 8 the stride is 512, so i = 3 picks entry 1536, three eighths of a turn.
            const auto turned = Turns()[i * (kSize / size)] * odd[i];
            values[i] = even[i] + turned;
            values[i + size / 2] = even[i] - turned;
        }
    }

    std::vector<float> m_heard = std::vector<float>(kSize);
};

// Music that loops, two pieces that turn into each other, effects over it, and a voice at three speeds. What is
// drawn is what was mixed.
class SoundPage final : public scenes::Page
{
public:
    SoundPage()
    {
        m_device.InitializeOnDemand();
        // The first score is Day.ogg, the piece loaded below. Its loop start also serves for
        // drawing Night.ogg, which has the same tempo, beats and intro; reordering kScores would
        // break this.
        const sampledata::SoundScore score = sampledata::ReadScores(kScores).front();
        m_loopStart = score.LoopStart();
        m_music.Load(&m_content.pack, "Day.ogg");
        m_music.PlayLoopFrom(m_loopStart, 0);
    }

    ~SoundPage() override
    {
        m_music.Release();
        m_effects.clear();
    }

    void Update(const scenes::Input& input) override
    {
        using namespace host;
        // The flag flips first, and the choice after the comma goes by its new value.
        if (input.IsPressed(key::Space))
            m_isPaused = !m_isPaused, m_isPaused ? m_music.Pause() : m_music.Resume();
        // m_isNight changes only if the call returns true, so a refused change leaves the label
        // and the next target as they were.
        if (input.IsPressed(key::Enter) &&
            m_music.CrossFadeTo(&m_content.pack, m_isNight ? "Day.ogg" : "Night.ogg", 2000))
            m_isNight = !m_isNight;
        for (const Effect& effect : kEffects)
            if (input.IsPressed(effect.key))
                Play(effect);
        if (input.IsPressed(key::Up) || input.IsPressed(key::Down))
        {
            // Eight presses lead from 256 to 0. If both keys arrive in one update, Up wins.
            m_volume = std::clamp(m_volume + (input.IsPressed(key::Up) ? 32 : -32), 0, 256);
            SetMasterVolume(m_volume);
        }
        std::erase_if(m_effects, [](const auto& wave) { return !wave->IsPlaying(); });

        // One block per Update, after the keys, so a sound started above is already in this block.
        m_mixed.resize(2 * kFrameSamples);
        g_soundMixer->Mix(m_mixed);
        m_speakers.Play(m_mixed);
        m_spectrum.Add(m_mixed);
        // m_columns is a ring. After the increment m_frame points at the oldest column, which
        // DrawSpectrum relies on.
        m_columns[m_frame++ % m_columns.size()] = m_spectrum.Measure();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(kBackground);
        DrawSpectrum(canvas, {40, 40, 40 + kColumns, 430});
        DrawMusic(canvas, 40, 470);
        DrawMeter(canvas, 40, 570);
        int x = 40;
        for (const Effect& effect : kEffects)
            x = canvas.Text(x, 650, effect.label, kText) + 24;
        canvas.Text(40, 676, "スペース: 止める・続ける   Enter: もう一つの曲へ   ↑↓: 音量", kText);
        if (!m_speakers.IsOpen())
            canvas.Text(1000, 676, "音の出る機器がありません", kFaint);
    }

private:
    struct Effect
    {
        std::uint8_t key;
        const char* label;
        const char* file;
        int pan;
        // In tenths of the normal speed: 13 belongs to the label with 1.3.
        int speed;
    };

    static constexpr Effect kEffects[] = {
        {host::key::Digit1, "1: 鐘", "Bell.wav", -120, 10},
        {host::key::Digit2, "2: きらめき", "Sparkle.wav", 120, 10},
        {host::key::Digit3, "3: 太鼓", "Drum.wav", 0, 10},
        {host::key::Digit4, "4: 声", "Voice.wav", 0, 10},
        {host::key::Digit5, "5: 声 1.3 倍", "Voice.wav", 0, 13},
        {host::key::Digit6, "6: 声 1.8 倍", "Voice.wav", 0, 18},
    };
    static constexpr int kColumns = 1200;

    void Play(const Effect& effect)
    {
        m_waves.ReleaseIdle(); // the speed is no part of the name
        const auto wave = m_waves.Load(&m_content.pack, effect.file, effect.speed);
        wave->SetPan(effect.pan);
        wave->Play();
        // Holds the wave while it sounds; Update lets go of it once it has stopped.
        m_effects.push_back(wave);
    }

    // From night blue over violet to lamplight.
    static const std::array<std::uint32_t, 256>& Colors()
    {
        static const auto colors = [] {
            std::array<std::uint32_t, 256> values;
            for (std::size_t i = 0; i < values.size(); ++i)
            {
                const double level = static_cast<double>(i) / 255;
                // Even at level 1 the parts stay below 256 (red 248, green 218, and blue peaks at
                // 130 near the middle), so none spills into its neighbour when shifted.
                const auto red = static_cast<std::uint32_t>(24 + 224 * std::pow(level, 1.5));
                const auto green = static_cast<std::uint32_t>(28 + 190 * std::pow(level, 2.4));
                const auto blue = static_cast<std::uint32_t>(40 + 90 * std::sin(level * 3));
                values[i] = 0xFF000000 | red << 16 | green << 8 | blue;
            }
            return values;
        }();
        return colors;
    }

    // Time runs to the right, pitch upwards.
    void DrawSpectrum(scenes::Canvas& canvas, const Rect& area) const
    {
        for (int y = area.top; y < area.bottom; ++y)
        {
            // With an area 390 high the lowest row gives pitch 0 and the highest 389 * 260 / 390 =
            // 259, so the index stays inside a column.
            const int pitch = (area.bottom - 1 - y) * Spectrum::kPitches / area.Height();
            std::uint32_t* const row = canvas.Row(y) + area.left;
            // Draws kColumns pixels whatever area.right says, so the area must be that wide. x = 0
            // is the oldest column and x = 1199 the one just measured.
            for (int x = 0; x < kColumns; ++x)
                row[x] = Colors()[m_columns[(m_frame + x) % kColumns][pitch]];
        }
        for (const int hertz : {100, 1000, 10000})
        {
            // The inverse of the spacing in Spectrum::Measure, and it has to change with it. 1000
            // Hz lies at 0.531 of the height, 207 pixels above the bottom.
            const int y = area.bottom - static_cast<int>(std::log(hertz / 60.0) / std::log(200.0) * area.Height());
            canvas.Fill({area.left, y, area.right, y + 1}, 0x30FFFFFF);
            canvas.Text(area.left + 4, y - 16, std::to_string(hertz) + " Hz", kFaint, 14);
        }
    }

    void DrawMusic(scenes::Canvas& canvas, int x, int y) const
    {
        // At least 1, because place() divides by it.
        const int length = std::max(m_music.GetLength(), 1);
        // The product needs 64 bits: times 1200, a frame number above 1,789,569 no longer fits
        // into an int.
        const auto place = [&](int frame) { return x + static_cast<int>(std::int64_t{frame} * kColumns / length); };
        char text[100];
        std::snprintf(text, sizeof text, "%s   %5.1f 秒   %d 回くり返した", m_isNight ? "夜" : "昼",
                      m_music.GetPositionMs() / 1000.0, m_music.GetWraps());
        canvas.Text(x, y, text, m_isPaused ? kFaint : kLit, 20);
        canvas.Fill({x, y + 30, x + kColumns, y + 54}, kPlate);
        // Shades the part that repeats, from the loop start to the end.
        canvas.Fill({place(m_loopStart), y + 30, x + kColumns, y + 54}, 0x507FB7D9);
        canvas.Fill({place(m_music.GetPosition()) - 1, y + 26, place(m_music.GetPosition()) + 2, y + 58}, kLit);
    }

    void DrawMeter(scenes::Canvas& canvas, int x, int y) const
    {
        // Starting above zero keeps the logarithm finite: silence reads -100 dB and gives an empty
        // bar.
        float peaks[2] = {1e-5f, 1e-5f};
        canvas.Fill({x, y, x + kFrameSamples, y + 60}, kPlate);
        // Before the first Update m_mixed is empty and only the plate is drawn.
        for (int i = 0; i < kFrameSamples && !m_mixed.empty(); ++i)
        {
            // The line follows the left channel alone. A sample of 0.5 already reaches the edge of
            // the plate, and louder ones are clamped to it.
            const int from = y + 30 - static_cast<int>(m_mixed[2 * i] * 60);
            const int to = y + 30 - static_cast<int>(m_mixed[2 * std::min(i + 1, kFrameSamples - 1)] * 60);
            // Each pixel column spans from one sample to the next, so steep waves stay connected;
            // the extra pixel keeps a flat one visible.
            canvas.Fill({x + i, std::clamp(std::min(from, to), y, y + 59), x + i + 1,
                         std::clamp(std::max(from, to) + 1, y + 1, y + 60)},
                        kWave);
            for (int side = 0; side < 2; ++side)
                peaks[side] = std::max(peaks[side], std::abs(m_mixed[2 * i + side]));
        }
        for (int side = 0; side < 2; ++side)
        {
            const Rect bar{x + 780, y + 4 + side * 30, x + kColumns, y + 26 + side * 30};
            const double decibels = 20 * std::log10(peaks[side]);
            canvas.Fill(bar, kPlate);
            // The bar covers 60 dB. A peak of 0.5 is -6.02 dB and fills 0.9 of the 420 pixels,
            // which is 377.
            canvas.Fill({bar.left, bar.top, bar.left + static_cast<int>(std::max(0.0, 1 + decibels / 60) * bar.Width()),
                         bar.bottom},
                        kWave);
            char text[32];
            std::snprintf(text, sizeof text, "%s %5.1f dB", side == 0 ? "左" : "右", decibels);
            canvas.Text(bar.left + 8, bar.top + 3, text, 0xFFFFFFFF);
        }
    }

    // Declared first, so the files exist before the constructor loads them, and the folder goes
    // only after the stream and the waves are destroyed.
    Content m_content;
    CSoundDevice m_device;
    CWaveManager m_waves{1 << 24};
    CWaveStream m_music;
    std::vector<std::shared_ptr<CWave>> m_effects;
    int m_loopStart = 0;
    int m_volume = 256;
    bool m_isNight = false;
    bool m_isPaused = false;

    std::vector<float> m_mixed;
    Speakers m_speakers;
    Spectrum m_spectrum;
    // An int does not convert to a Column, so the braces mean 1200 zeroed columns, which is 20
    // seconds of sound, and not a list of one.
    std::vector<Spectrum::Column> m_columns{kColumns};
    std::size_t m_frame = 0;
};

const scenes::PageEntry<SoundPage> entry("sound", "Music, effects and voices as they are mixed");

} // namespace
