#pragma once

#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>

#include <unistd.h>

#include <gtest/gtest.h>

#include "engine/platform/Pack.h"
#include "engine/platform/SoundDevice.h"
#include "sampledata/SoundFile.h"

// A device that the test listens to in its own time, and a folder of sounds that stands for the content.
class SoundFixture : public testing::Test
{
protected:
    SoundFixture()
    {
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder);
        m_device.InitializeOnDemand();
    }

    ~SoundFixture() override { std::filesystem::remove_all(m_folder); }

    static sampledata::Sound MakeSound(int frames, const std::function<double(int frame)>& left)
    {
        sampledata::Sound sound;
        for (int i = 0; i < frames; ++i)
            sound.left.push_back(static_cast<float>(left(i)));
        return sound;
    }

    // Files of the content are there after OpenPack().
    void AddFile(const std::string& name, const sampledata::Bytes& bytes)
    {
        std::ofstream(m_folder / name, std::ios::binary) << bytes;
    }

    const CPack* OpenPack()
    {
        m_pack.Reset();
        EXPECT_TRUE(m_pack.OpenFolder(m_folder.string()));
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

    const std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("vostrel_sound_" + std::to_string(getpid()));
    CPack m_pack;
    CSoundDevice m_device;
};
