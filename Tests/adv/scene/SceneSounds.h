#pragma once

#include "GameFixture.h"
#include "engine/platform/sound/SoundFixture.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/ControllerState.h"
#include "state/LoadRows.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"

// The sounds of the story in the test's own time. Files are flat: a sound of the value 1000 is heard as 1000
// at full volume, so that what is heard tells who sounds and how loud.
class SceneSounds : public GameFixtureOn<SoundFixture>
{
protected:
    static constexpr int kSecond = 44100;

    SceneSounds()
    {
        g_settings.bgmVolume = g_settings.voiceVolume = 32;
        g_settings.voiceLowersBgm = 1;
    }

    void AddFlat(const std::string& name, int frames, int value)
    {
        m_folder.Write(name, sampledata::ToWave(MakeSound(frames, [=](int) { return value / 32768.0; })));
        OpenContent();
    }

    void OpenContent()
    {
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_folder / "");
    }

    // What is heard in the last of so many frames of the game.
    static int Run(int frames)
    {
        int heard = 0;
        for (int i = 0; i < frames; ++i)
        {
            g_objectManager->Update(0);
            g_objectManager->FlushNewObjects();
            g_objectManager->FlushDeadObjects();
            heard = Hear(kSecond / 60).back();
        }
        return heard;
    }
};
