#pragma once

#include "TempFolder.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/SoundDevice.h"
#include "sampledata/formats/SoundFile.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

// A device that the test listens to in its own time, and a folder of sounds that stands for the content.
class SoundFixture : public testing::Test
{
protected:
    SoundFixture() { m_device.InitializeOnDemand(); }

    static sampledata::Sound MakeSound(int frames, const std::function<double(int frame)>& left)
    {
        sampledata::Sound sound;
        for (int i = 0; i < frames; ++i)
            sound.left.push_back(static_cast<float>(left(i)));
        return sound;
    }

    // The files of the folder as content.
    const CPack* OpenPack()
    {
        m_pack.Reset();
        EXPECT_TRUE(m_pack.OpenFolder(m_folder / ""));
        return &m_pack;
    }

    // What the left loudspeaker gets next, in 16-bit samples.
    static std::vector<int> Hear(int frames)
    {
        std::vector<float> out(2 * frames);
        g_soundMixer->Mix(out);
        std::vector<int> left;
        for (std::size_t i = 0; i < out.size(); i += 2)
            left.push_back(static_cast<int>(std::lround(out[i] * 32768)));
        return left;
    }

    TempFolder m_folder;
    CPack m_pack;
    CSoundDevice m_device;
};
