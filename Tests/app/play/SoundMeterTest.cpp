/*
 * Feeds the meter with sine tones and compares loudness, the lead of voices over music and clashes
 * of music with values worked out by hand. The names of the sounds decide what counts as music,
 * voice or effect. The meter and the frame number carry on from one Play to the next, so the order
 * of the calls matters.
 */
#include "app/play/SoundMeter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numbers>

namespace
{

// What one sound adds to a frame of the game: a tone in both channels.
struct Tone
{
    double amplitude;
    double pitch = 997;
};

class SoundMeterTest : public testing::Test
{
protected:
    void Play(const std::map<std::string, Tone>& tones, int frames)
    {
        for (; frames > 0; --frames, ++m_frame)
        {
            // 735 pairs of samples are a sixtieth of a second at 44100 Hz.
            std::vector<float> mixed(2 * 735);
            for (const auto& [name, tone] : tones)
            {
                std::vector<float> samples(mixed.size());
                for (std::size_t i = 0; i < samples.size(); ++i)
                {
                    const double time = (735.0 * m_frame + static_cast<double>(i / 2)) / 44100;
                    samples[i] =
                        static_cast<float>(tone.amplitude * std::sin(2 * std::numbers::pi * tone.pitch * time));
                    mixed[i] += samples[i];
                }
                // Hands over each sound in two pieces, which must count as one. 700 is even, so no
                // pair is split.
                m_meter.Hear(name, 0, std::span(samples).first(700));
                m_meter.Hear(name, 700, std::span(samples).subspan(700));
            }
            m_meter.EndFrame(m_frame, mixed);
        }
    }

    SoundMeter m_meter;
    int m_frame = 1;
};

TEST_F(SoundMeterTest, LoudnessIsThatOfTheStandard)
{
    // A full tone of 997 Hz in one channel is -3.01 LUFS, by definition; two channels add 3.01.
    Play({{"se_hit.wav", {0.1}}}, 60);
    EXPECT_NEAR(m_meter.GetLoudest(), -20, 0.05);
    Play({{"se_hit.wav", {0.4, 10}}}, 60); // the ear hears little of a deep one
    EXPECT_NEAR(m_meter.GetLoudest(), -20, 0.2);
    Play({{"se_hit.wav", {0.2}}}, 12); // as long as half a moment
    // Twelve loud frames fill half of 0.4 seconds and the deep tone adds almost nothing: -14 less
    // 3 is -17.
    EXPECT_NEAR(m_meter.GetLoudest(), -17, 0.5);
}

TEST_F(SoundMeterTest, AVoiceIsHeldAgainstTheMusicOfItsTime)
{
    Play({{"bgminn.ogg", {0.1}}}, 100);
    Play({{"bgminn.ogg", {0.02}}}, 30);
    Play({{"bgminn.ogg", {0.02}}, {"soriha_001.ogg", {0.1, 900}}}, 100);
    // 0.1 is five times 0.02, which is 14 dB.
    EXPECT_NEAR(m_meter.GetLeastLead(), 14, 1);
    Play({{"bgminn.ogg", {0.02}}}, 100);
    Play({{"bgminn.ogg", {0.05}}, {"uro_system08.ogg", {0.1, 900}}, {"se_hit.wav", {0.5}}}, 100);
    EXPECT_NEAR(m_meter.GetLeastLead(), 6, 1);
}

TEST_F(SoundMeterTest, PiecesOfMusicClashForAsLongAsBothAreHeard)
{
    Play({{"bgminn.ogg", {0.1}}, {"se_fire.ogg", {0.1}}, {"soriha_001.ogg", {0.1}}}, 100);
    EXPECT_EQ(m_meter.GetLongestClash(), 0);
    Play({{"bgminn.ogg", {0.1}}, {"jinglevictory.ogg", {0.1}}}, 40);
    // 60 dB lower, the first piece is no longer heard, so the clash stays at 40 frames.
    Play({{"bgminn.ogg", {0.0001}}, {"jinglevictory.ogg", {0.1}}}, 40);
    EXPECT_EQ(m_meter.GetLongestClash(), 40);
}

} // namespace
