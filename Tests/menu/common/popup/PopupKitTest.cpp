/*
 * Checks that a popup sound asked for as .ogg plays from a folder that has the name only as .wav.
 */
#include "menu/common/popup/PopupKit.h"

#include "GameFixture.h"
#include "engine/platform/sound/SoundFixture.h"

using PopupKitTest = GameFixtureOn<SoundFixture>;

TEST_F(PopupKitTest, ASoundMayHaveTheOtherEnding)
{
    m_folder.Write("Paper01.wav", sampledata::ToWave({std::vector<float>(1000, 0.5f), {}}));
    g_contentPack->OpenFolder(m_folder / "");
    const popup::Sound sound("Paper01.ogg");
    sound.Play();
    EXPECT_TRUE(sound.IsPlaying());
}
